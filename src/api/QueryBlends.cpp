/*
 * Answers whether blend data handed in by the host can be used, and whether faces and other
 * entities count as blends or may be used at all. The three blend data queries differ in the Care
 * they pass to QueryBlends, which finds the interaction and gives the list to CheckBlends. There
 * each blend goes through checks of place, usage and values in that order, and the first failure
 * ends the walk. The remaining queries go straight to the kernel, the model or the usage checks. A
 * nonzero ResultType is a failure, which is why results are tested as conditions.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/FeatureChecks.h"
#include "api/InputChecks.h"
#include "features/ModelDataCache.h"
#include "host/Features.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019::Implementation {
namespace {

// How well the host must describe blends: roughly, so that all may be used, or so that all may be used and unders may
// also be edges or unknown.
enum class Care { Basic, Usable, UsableWithEdges };

bool IsOneOf(int value, int count) { return value >= 0 && value < count; }

QORBody MainBodyOf(Version version, int entity) { return QORBody::GetMainBodyOfEntity(version, entity); }

bool AreUndersValid(const Array<int>& unders, const QORBody& body, Version version, Care care) {
  // all_of would pass an empty list, so the case is settled here: a side without unders is
  // accepted by Basic alone.
  if (unders.GetSize() == 0) return care == Care::Basic;
  BXUtils kernel;
  return std::ranges::all_of(unders, [&](int under) {
    // Tag 0 passes for Basic and UsableWithEdges. Usable refuses it, so no 0 reaches the partition
    // check in CheckUsage.
    if (under == 0) return care != Care::Usable;
    const bool isKnown = kernel.EntityIsFace(under) || (care == Care::UsableWithEdges && kernel.EntityIsEdge(under));
    return isKnown && MainBodyOf(version, under) == body;
  });
}

ResultType CheckUsage(int interaction, const BlendData& blend, Care care) {
  if (care == Care::Basic) return ResultTypeSuccess;
  if (const ResultType result = InterfaceManager::CheckEntityForInteractionUsage(interaction, blend.blendFace)) {
    return result;
  }
  // The unders of all sides are joined in one list. Usable has their partitions judged in a single
  // call, while UsableWithEdges asks about one entity at a time and skips the zeros.
  std::vector<int> all;
  for (const Array<int>& unders : blend.blendUnders) all.insert(all.end(), unders.begin(), unders.end());
  if (care == Care::Usable) return CheckPartitionUsage(interaction, all);
  for (const int under : all) {
    const ResultType result =
        under ? InterfaceManager::CheckEntityForInteractionUsage(interaction, under) : ResultTypeSuccess;
    if (result) return result;
  }
  return ResultTypeSuccess;
}

bool AreValuesValid(const BlendData& blend, Care care) {
  const int sides = blend.blendUnders.GetSize();
  const Array<BlendOrientationType>& orientations = blend.blendOrientationTypes;
  const Array<double>& parameters = blend.blendParameters;
  if (care != Care::Basic) {
    // Two sides need two orientations, three sides need none. Basic skips this count and the
    // radius test, but the ranges below hold for it too.
    if (orientations.GetSize() != (sides == 2 ? 2 : 0)) return false;
    if (!IsBlendRadius(FromHost(parameters))) return false;
  }
  // IsOneOf counts from zero, so orientation and parameter types may be 0 or 1 and convexity 0 to
  // 2. An empty orientation list passes.
  return blend.blendCrossSectionType == BlendCrossSectionTypeConic &&
         std::ranges::all_of(orientations, [](BlendOrientationType type) { return IsOneOf(type, 2); }) &&
         IsOneOf(blend.blendParameterType, 2) && AreSizes(parameters) && IsOneOf(blend.blendConvexityType, 3);
}

// All blends lie on one body.
ResultType CheckBlends(Interface& iface, const Interaction& interaction, const Array<BlendData>& blends, Care care) {
  if (blends.GetSize() == 0) return ResultTypeNotFound;
  // Basic looks up bodies under the interaction's own version throughout. The stricter levels use
  // the caller's version for the common body and the unders, while blend faces are still looked up
  // under own.
  const Version own = BaseOf(interaction).GetInterfaceVersion(),
                version = care == Care::Basic ? own : iface.GetVersion();
  // The first blend sets the body for the whole list, so the empty test above has to come first.
  const QORBody body = MainBodyOf(version, blends[0].blendFace);
  for (const BlendData& blend : blends) {
    const int sides = blend.blendUnders.GetSize();
    const bool isInPlace = BXUtils().EntityIsFace(blend.blendFace) && MainBodyOf(own, blend.blendFace) == body &&
                           (sides == 2 || sides == 3) &&
                           std::ranges::all_of(blend.blendUnders, [&](const Array<int>& unders) {
                             return AreUndersValid(unders, body, version, care);
                           });
    if (!isInPlace) return ResultTypeNotFound;
    // Usage is asked before values, so a blend that fails both reports the usage result and not
    // ResultTypeNotFound.
    if (const ResultType result = CheckUsage(iface.GetTag(), blend, care)) return result;
    if (!AreValuesValid(blend, care)) return ResultTypeNotFound;
  }
  return ResultTypeSuccess;
}

void QueryBlends(Interface& iface, const Array<BlendData>& blends, Care care, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = CheckBlends(iface, *interaction, blends, care);
  // A nonzero flag turns a pass into ResultTypeNotFound, but a failure from CheckBlends keeps its
  // own code.
  if (!result && flag) result = ResultTypeNotFound;
}

}  // namespace

void QueryBlendDataPassBasicCheck(Interface& iface, const Array<BlendData>& blends, int flag, ResultType& result) {
  QueryBlends(iface, blends, Care::Basic, flag, result);
}

void QueryBlendDataPassUsageCheck(Interface& iface, const Array<BlendData>& blends, int flag, ResultType& result) {
  QueryBlends(iface, blends, Care::Usable, flag, result);
}

void QueryBlendDataAreValid(Interface& iface, const Array<BlendData>& blends, ResultType& result) {
  QueryBlends(iface, blends, Care::UsableWithEdges, 0, result);
}

void QueryBlendCapDataAreValid(Interface& iface, const Array<BlendCapData>& caps, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  BXUtils kernel;
  // An empty list of caps passes. Otherwise each cap needs a face, an edge or vertex that caps it,
  // and a deleteType of 0 or 1.
  const bool isValid = std::ranges::all_of(caps, [&](const BlendCapData& cap) {
    return kernel.EntityIsFace(cap.blendTag) &&
           (kernel.EntityIsEdge(cap.cappingEntityTag) || kernel.EntityIsVertex(cap.cappingEntityTag)) &&
           IsOneOf(cap.deleteType, 2);
  });
  result = isValid ? ResultTypeSuccess : ResultTypeBlendCapUnfit;
}

void QueryFacesAreLabelledBlends(Interface& iface, const Array<int>& faces, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // The size test is needed because all_of passes an empty list. A nonzero flag fails the query
  // without asking the model.
  const bool isValid = !flag && faces.GetSize() > 0 && std::ranges::all_of(faces, [&](int face) {
    return BaseOf(interaction)->Model()->EntityIsBlendLabelledOnly(face);
  });
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryEntityIsBlend(Interface& iface, bool labelledOnly, bool anyBlend, int entity, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  // Each switch opens one way to pass, and either is enough. With both false the answer is
  // ResultTypeNotFound whatever the entity is.
  const bool isBlend = (labelledOnly && BaseOf(interaction)->Model()->EntityIsBlendLabelledOnly(entity)) ||
                       (anyBlend && BaseOf(interaction)->Model()->EntityIsBlend(entity));
  result = isBlend ? ResultTypeSuccess : ResultTypeNotFound;
}

// Whether the host lets the interaction use some entities.

void QueryEntityIsUsable(Interface& iface, int entity, ResultType& result) {
  if (FindInteraction(iface, result)) {
    result = InterfaceManager::CheckEntityForInteractionUsage(iface.GetTag(), entity);
  }
}

void QueryEntityPartitionsAreUsable(Interface& iface, const Array<int>& entities, ResultType& result) {
  if (FindInteraction(iface, result)) result = CheckPartitionUsage(iface.GetTag(), FromHost(entities));
}

void QueryEntityListPartitionsAreUsable(Interface& iface, const Array<Array<int>>& lists, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  // The lists are flattened so that the entities of all of them are judged together in one
  // partition check, not list by list.
  std::vector<int> entities;
  for (const Array<int>& list : lists) entities.insert(entities.end(), list.begin(), list.end());
  result = CheckPartitionUsage(iface.GetTag(), entities);
}

}  // namespace VOVERAD019::Implementation
