// Whether references, loops and joints can be handed to a call. Each entry answers with its result alone.

#include <algorithm>
#include <map>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "common/Lists.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/CoplaxisPlane.h"
#include "relations/ReferenceAnalyser.h"
#include "sheetmetal/ConnectorProperties.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019::Implementation {
namespace {

// Edges of one profile that are in no loop yet, each once.
ResultType CheckLoopReferences(Interaction& interaction, const Array<int>& tags, std::vector<Reference*>& edges) {
  // The profile of the edges passed so far. It is null until one edge has passed, so the first
  // edge is compared with nothing and sets the profile that each later one must share.
  Profile* first = nullptr;
  for (const int tag : tags) {
    auto* const reference = Find<Reference>(interaction, tag);
    if (!reference) return ResultTypeNotFound;
    // The test is by reference, so two tags count as a repeat only if they find the same one. Tags
    // 5, 7, 5 stop at the third with ResultTypeRepeated.
    if (Contains(edges, reference)) return ResultTypeRepeated;
    const int edge = reference->GetEntityTag();
    Profile* profile = nullptr;
    // The order matters here: IsProfileEntity fills profile, which the last test then compares
    // with the profile of the earlier edges.
    if (!BaseOf(interaction).GetBXUtils().EntityIsEdge(edge) || !BaseOf(interaction).IsProfileEntity(edge, &profile) ||
        (first && profile != first)) {
      return ResultTypeNoSuchGeometry;
    }
    // Tested last, so an edge in a loop that is also on another profile is reported for its
    // geometry.
    if (reference->GetOwningLoop()) return ResultTypeAlreadyInLoop;
    first = profile;
    // The order of the tags is kept, because the topology is computed from the list as it stands.
    // After a failure the list holds just the edges that passed before it.
    edges.push_back(reference);
  }
  return ResultTypeSuccess;
}

// Bodies that instances show must show in the same ones.
bool AreShownTogether(const Interaction& interaction, const std::vector<QORBody>& bodies) {
  // The tags of the instances that show each body. A body that no instance shows gets no entry and
  // so cannot make the comparison fail.
  std::map<QORBody, std::set<int>> instances;
  for (const Instance* const instance : BaseOf(interaction).GetInstances()) {
    for (const QORBody& body : instance->GetQORPart().GetParentBodies()) {
      if (Contains(bodies, body)) instances[body].insert(instance->GetTag());
    }
  }
  // Each set is compared with the first. Bodies shown in {3, 4} and {3, 4} pass, {3, 4} and {3} do
  // not. With no entries all_of is true without calling the lambda, so begin() is not read on an
  // empty map.
  return std::ranges::all_of(instances, [&](const auto& entry) { return entry.second == instances.begin()->second; });
}

// One thickness for all its plates, which the model keeps.
ResultType CheckPlatesOfBody(Interaction& interaction, const QORBody& body) {
  const Version version = BaseOf(interaction).GetInterfaceVersion();
  ResultType result = ResultTypeSuccess;
  const std::vector<int> plates = body.FindPlatesById(version, 0, &result);
  if (result) return result;
  if (plates.empty()) return ResultTypeNotFound;
  // The first plate sets the measure for the body. Its result is not tested here, since the loop
  // begins with the same plate and tests it there.
  const double thickness = KYMUtils::AskPlateThickness(version, plates.front(), &result);
  for (const int plate : plates) {
    const double own = KYMUtils::AskPlateThickness(version, plate, &result);
    if (result) return result;
    std::vector<int> faces;
    KYMUtils::AskPlateFaces(version, plate, faces);
    // Thicknesses match within the linear tolerance, so plates of 1.5 and 2 in one body give
    // ResultTypeNotFound. The test for empty faces must stay before faces.front().
    if (!IsEqualLinear(own, thickness) || faces.empty() ||
        !BaseOf(interaction).Model()->FaceIsInOffset(faces.front())) {
      return ResultTypeNotFound;
    }
  }
  return ResultTypeSuccess;
}

}  // namespace

// With what is selected already.
void QueryAxisReferenceIsValid(Interface& iface, int reference, ResultType& result) {
  Answer(iface, result, [reference](Interaction& interaction) {
    const auto* const axis = Find<Reference>(interaction, reference);
    // A tag that finds no reference gets the class None, which the next test refuses, so the
    // analyser below never gets a null axis.
    const EntityClass shape = axis ? BXUtils().EntityGetGeometryClass(axis->GetEntityTag()) : EntityClass::None;
    if (shape != EntityClass::Line && shape != EntityClass::Circle && shape != EntityClass::Cylinder) return false;
    const std::vector<Reference*> selected = BaseOf(interaction).GetSelectionManager().GetSelectedReferences();
    // With nothing selected there is nothing to agree with, and the shape alone decides.
    if (selected.empty()) return true;
    // The selected references and the axis are judged as one set: they pass if the analyser finds
    // a single part or no bodies.
    const ReferenceAnalyser together(&interaction, selected, axis);
    return together.IsSinglePart() || together.HasNoBodies();
  });
}

void QueryCoplaxisPlaneReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result) {
  // Runs first as a gate. Its failure stays in result and ends the call before any combination is
  // looked at.
  QueryReferencesArePlanesOrLines(iface, references, result);
  Interaction* const interaction = result ? nullptr : FindInteraction(iface, result);
  if (!interaction) return;
  std::vector<Reference*> found;
  // A missing reference counts as neither plane nor line in the query above, so each tag that gets
  // here finds one.
  for (const int tag : references) found.push_back(Find<Reference>(*interaction, tag));
  CoplaxisPlane::IsReferenceCombinationValid(interaction, found, result);
}

// One for each body, or one for all.
ResultType CheckPlateThicknesses(const Array<int>& bodies, const Array<double>& thicknesses) {
  const int count = thicknesses.GetSize();
  if (bodies.GetSize() == 0 || count == 0) return ResultTypeNotFound;
  // Three bodies take one thickness or three; two give ResultTypeCountsDiffer.
  return count == 1 || count == bodies.GetSize() ? ResultTypeSuccess : ResultTypeCountsDiffer;
}

// Equal ones alone. With one for all the bodies must go together.
void QueryPlateThicknessChangeIsValid(Interface& iface, const Array<int>& bodies, const Array<double>& thicknessValues,
                                      int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto isFirst = [&](double value) { return IsEqualLinear(value, thicknessValues[0]); };
  // A flag other than 0 is refused before the lists are read.
  result = flag ? ResultTypeNotFound : CheckPlateThicknesses(bodies, thicknessValues);
  // Each value is compared with the first and not with its neighbour, so small differences cannot
  // add up along the list.
  if (!result && !std::ranges::all_of(thicknessValues, isFirst)) result = ResultTypeCountsDiffer;
  // With a thickness for each body the answer is final here, and the bodies themselves are not
  // examined. One body with one thickness ends here too.
  if (result || thicknessValues.GetSize() == bodies.GetSize()) return;
  // The answer for both early returns below: a tag that is no body, and bodies not shown together.
  result = ResultTypeNotFound;
  std::vector<QORBody> all;
  for (const int body : bodies) {
    if (!BXUtils().EntityIsBody(body)) return;
    all.push_back(QORBody::FromTag(body));
  }
  if (!AreShownTogether(*interaction, all)) return;
  result = ResultTypeSuccess;
  for (const QORBody& body : all) {
    // The first failure is kept, and the bodies after it are passed over. Thickness is compared
    // within a body, not from one body to the next.
    if (!result) result = CheckPlatesOfBody(*interaction, body);
  }
}

void QueryReferencesArePlanesOrLines(Interface& iface, const Array<int>& references, ResultType& result) {
  Answer(iface, result, [&references](const Interaction& interaction) {
    // An empty list passes, since all_of holds for nothing.
    return std::ranges::all_of(references, [&interaction](int tag) {
      const auto* const reference = Find<Reference>(interaction, tag);
      // This asks for the class of the entity itself, where the axis query asks for the class of
      // its geometry.
      const EntityClass kind = reference ? BXUtils().EntityGetClass(reference->GetEntityTag()) : EntityClass::None;
      return kind == EntityClass::Plane || kind == EntityClass::Line;
    });
  });
}

// What the lists hold is for the call itself to say.
void QueryReferencePairAndListsAreValid(Interface& iface, const Array<Array<int>>& first,
                                        const Array<Array<int>>& second, int firstReference, int secondReference, int,
                                        ResultType& result) {
  Answer(iface, result, [&](const Interaction& interaction) {
    // Only the outer sizes are compared: two lists of three groups match whatever the size of each
    // group.
    return first.GetSize() == second.GetSize() && Find<Reference>(interaction, firstReference) &&
           Find<Reference>(interaction, secondReference);
  });
}

void QueryObjectsAreReferencesOrLoopReferences(Interface& iface, int, const Array<int>& tags, ResultType& result) {
  Answer(iface, result, [&tags](const Interaction& interaction) {
    return std::ranges::all_of(tags, [&interaction](int tag) {
      const auto* const object = Find<ReferenceBase>(interaction, tag);
      // The null test comes first because the loop test reads the object. Being a Reference is
      // enough; any other kind must be a loop reference.
      return object && (dynamic_cast<const Reference*>(object) || object->IsLoopReference());
    });
  });
}

// They must chain in the order in which they stand.
void QueryLoopReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  std::vector<Reference*> edges;
  result = CheckLoopReferences(*interaction, references, edges);
  // The topology is computed only for edges that passed, so it gets no nulls and no repeats, and
  // edges of one profile. Its own result becomes the answer.
  if (!result) result = BaseOf(interaction)->GetProfileModelUtils().ComputeLoopTopology(edges).result;
}

// A loop of one edge has no other end.
void QueryLoopEndReferenceIsValid(Interface& iface, int loop, int reference, int end, int, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found = Find<VOVERAD019::Loop>(*interaction, loop);
  const auto* const edge = Find<Reference>(*interaction, reference);
  // An unknown loop is treated as one without edges, so it is refused in the same way as an edge
  // that is at neither end.
  const std::vector<Reference*> edges = found ? found->GetReferences() : std::vector<Reference*>();
  const bool isFirst = edge && !edges.empty() && edge == edges.front();
  const bool isLast = edge && !edges.empty() && edge == edges.back();
  if ((!isFirst && !isLast) || (end != 0 && end != 1)) {
    result = ResultTypeNotFound;
  } else {
    // For edges A, B, C: A fits end 0 and C fits end 1, the other way round is a conflict, and B
    // was refused above. With a single edge isFirst and isLast both hold, but isFirst decides, so
    // only end 0 passes.
    result = isFirst == (end == 0) ? ResultTypeSuccess : ResultTypeConflict;
  }
}

void QueryWrapCutReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  std::vector<Reference*> cutFaces;
  // The list keeps one entry for each tag, in the same order, and the answer is that of the check
  // below.
  for (const int tag : references) cutFaces.push_back(Find<Reference>(*interaction, tag));
  result = WrapCut::CheckReferencesForInvalidities(*interaction, cutFaces);
}

// Joints are checked before factors, so a joint without a neutral factor is reported even when a
// factor is also out of range.
ResultType CheckNeutralFactors(Interaction& interaction, const Array<int>& joints, const Array<double>& factors) {
  if (joints.GetSize() == 0 || joints.GetSize() != factors.GetSize()) return ResultTypeNotFound;
  for (const int joint : joints) {
    if (!KYMUtils::IsJoint(BaseOf(interaction).GetInterfaceVersion(), joint)) return ResultTypeNotFound;
    double factor = 0;
    // The value read is not used. What counts is that the joint has a neutral factor at all.
    if (!ConnectorProperties(&interaction, joint).GetConnectorNeutralFactor(factor)) return ResultTypeNoNeutralFactor;
  }
  // From 0 to 1 with the linear tolerance at both ends: 0, 0.44 and 1 pass, 1.2 and -0.1 do not.
  const auto isFactor = [](double factor) { return factor >= -LinearTolerance && factor <= 1 + LinearTolerance; };
  return std::ranges::all_of(factors, isFactor) ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryJointNeutralFactorsAreValid(Interface& iface, const Array<int>& joints, const Array<double>& factors,
                                      int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  // Without an interaction result stays as FindInteraction left it. A flag other than 0 is refused
  // without a look at the lists.
  if (interaction) result = flag ? ResultTypeNotFound : CheckNeutralFactors(*interaction, joints, factors);
}

}  // namespace VOVERAD019::Implementation
