#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/FeatureChecks.h"
#include "api/HostGeometry.h"
#include "features/FeatureEditOptions.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Features.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {
namespace {

bool IsOnFace(int face, const Vec& position) {
  BXUtils kernel;
  double distance = -1;
  return kernel.EntityIsFace(face) &&
         kernel.GeometryGetDistanceToVector(kernel.EntityGetGeometry(face), position, distance) &&
         IsZeroLinear(distance);
}

// Segments as they are seen from the far end cannot be given.
ResultType CheckSegment(const HoleSignatureComponent& segment) {
  switch (segment.type) {
    case HoleSignatureComponentTypeStraight:
    case HoleSignatureComponentTypeBlend:
    case HoleSignatureComponentTypeSecondBlend:
    case HoleSignatureComponentTypeEnd:
      if (IsZeroLinear(segment.radius)) return ResultTypeNotFound;
      break;
    case HoleSignatureComponentTypeTapered:
      if (IsZeroAngular(segment.angle)) return ResultTypeNotFound;
      break;
    case HoleSignatureComponentTypeTaperedFlip:
    case HoleSignatureComponentTypeBlendFlip:
    case HoleSignatureComponentTypeSecondBlendFlip:
    case HoleSignatureComponentTypeEndFlip:
      return ResultTypeNotAllowed;
    default:
      return ResultTypeNotFound;
  }
  return IsZeroLinear(segment.depth) ? ResultTypeNotFound : ResultTypeSuccess;
}

ResultType CheckHole(Interaction& interaction, const HoleFeatureData& hole) {
  if (hole.unders.GetSize() != 1 || !IsOnFace(hole.unders[0], FromHost(hole.origin)) || hole.identifier < 1) {
    return ResultTypeNotFound;
  }
  std::vector<int> faces;
  for (const HoleSignatureComponent& segment : hole.holeSignature.holeSignatureComponentArray) {
    if (const ResultType result = CheckSegment(segment)) return result;
    faces.insert(faces.end(), segment.faces.begin(), segment.faces.end());
  }
  const std::vector<int> unders = FromHost(hole.unders);
  if (const ResultType result = CheckFeatureFaces(interaction, KYM::FeatureType::Rigid, 0, faces)) return result;
  if (const ResultType result = CheckRigidFeatureUnder(interaction, KYM::FeatureType::Rigid, 0, unders)) return result;
  std::set<int> entities(faces.begin(), faces.end());
  entities.insert(unders[0]);
  return CheckBodiesInOnePart(interaction, entities);
}

// The faces whose labels stay variational are free to be anything.
ResultType CheckMadeFeature(Interaction& interaction, const std::vector<int>& faces, const std::vector<int>& labels,
                            const MakeFeatureSettings& settings) {
  const bool isRigid = settings.type == KYM::FeatureType::Rigid;
  std::set<int> allowed;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (std::ranges::count(settings.variationalLabels, labels[i])) {
      allowed.insert(faces[i]);
    } else if (!isRigid && BaseOf(interaction).Model()->EntityHasLaminarEdgeControl(faces[i])) {
      return ResultTypeNotFound;
    }
  }
  if (const ResultType result = CheckRigidFeatureUnder(interaction, settings.type, 0, settings.unders)) return result;
  if (faces.empty() && !isRigid) return ResultTypeFailed;

  const bool isComplex = settings.type == KYM::FeatureType::Plain && !settings.unders.empty();
  const int type = isComplex ? KYM::FeatureType::Complex : settings.type;
  if (const ResultType result = CheckFeatureFaces(interaction, type, 0, faces, &allowed)) return result;
  if (!isRigid) return ResultTypeSuccess;
  std::set<int> entities(faces.begin(), faces.end());
  entities.insert(settings.unders.begin(), settings.unders.end());
  if (const ResultType result = CheckBodiesInOnePart(interaction, entities)) return result;
  return settings.variationalLabels.empty() ? ResultTypeSuccess : ResultTypeComplexFeatureInTheWay;
}

bool AreDifferentIndices(const Array<int>& indices, int count) {
  std::set<int> seen;
  return std::ranges::all_of(indices,
                             [&](int index) { return index >= 0 && index < count && seen.insert(index).second; });
}

// Whether each feature is the only one on the body with its identifier.
bool AreFeaturesOfBody(Interaction& interaction, const QORBody& body, const Array<int>& features) {
  const Version version = BaseOf(interaction).GetInterfaceVersion();
  return std::ranges::all_of(features, [&](int feature) {
    const int identifier = KYMUtils::IsFeature(version, feature) ? KYMUtils::AskFeatureIdentifier(feature) : 0;
    std::vector<int> found;
    return identifier &&
           body.FindFeatures(identifier, *BaseOf(interaction).GetFeatureMultipleBodyParameters(body), found) &&
           found == std::vector<int>{feature};
  });
}

// Blends that can be made anew: they join their body to one of its construction bodies.
ResultType CheckBlendToMake(Interaction& interaction, Version version, const BlendData& blend, const QORBody& body) {
  const auto isInBody = [&](int face) { return QORBody::GetMainBodyOfEntity(version, face) == body; };
  if (!isInBody(blend.blendFace)) return ResultTypeNotFound;
  if (BaseOf(interaction).Model()->TopolHasNonVariationalComplexFeature(blend.blendFace))
    return ResultTypeTopologyExcluded;
  const int sides = blend.blendUnders.GetSize();
  if (sides != 2 && sides != 3) return ResultTypeNotFound;
  std::vector<int> unders;  // one of each side
  for (const Array<int>& side : blend.blendUnders) {
    if (side.GetSize() < 1 || side.GetSize() > 3 || !BXUtils().EntityIsFace(side[0])) return ResultTypeNotFound;
    if (BaseOf(interaction).Model()->TopolHasNonVariationalComplexFeature(side[0])) return ResultTypeTopologyExcluded;
    unders.push_back(side[0]);
  }
  const Array<double>& parameters = blend.blendParameters;
  const bool hasRadius = parameters.GetSize() == 2 && IsEqualLinear(parameters[0], parameters[1]) && parameters[0] > 0;
  const bool isShaped = blend.blendParameterType == BlendParameterTypeFaceOffset ? hasRadius
                        : blend.blendParameterType == BlendParameterTypeNone     ? parameters.GetSize() == 0
                                                                                 : false;
  const QORBody owner = QORBody::QORBodyOfEntity(blend.blendFace);
  const auto isElsewhere = [&](int under) { return QORBody::QORBodyOfEntity(under) != owner; };
  const bool isValid = blend.blendCrossSectionType == BlendCrossSectionTypeConic && isShaped &&
                       std::ranges::all_of(unders, isInBody) && std::ranges::count_if(unders, isElsewhere) == 1;
  return isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

}  // namespace

void QueryBlendDataArrayIsValid(Interface& iface, const Array<BlendData>& blends, int flag, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (blends.GetSize() == 0 || !BXUtils().EntityIsFace(blends[0].blendFace)) return;
  const QORBody body = QORBody::GetMainBodyOfEntity(iface.GetVersion(), blends[0].blendFace);
  for (const BlendData& blend : blends) {
    result = CheckBlendToMake(*interaction, iface.GetVersion(), blend, body);
    if (result) return;
  }
  if (flag) result = ResultTypeNotFound;
}

void QueryIdentifyBlendsInputIsValid(Interface& iface, const Array<int>& faces, int mode, int options,
                                     ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const TaggedEntity* const found = BaseOf(interaction)->GetTagManager()->FindTaggedEntityFromTag(options);
  const bool hasOptions = options == 0 || (found && found->GetType() == ObjectTypeIdentifyBlendsOptions);
  const bool isKnownMode = mode >= 1 && mode <= 6 && mode != 4;
  const bool isValid = hasOptions && isKnownMode && faces.GetSize() > 0 && !CheckAllAreFaces(FromHost(faces));
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryFacesShareMainBody(Interface& iface, const Array<int>& faces, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction || result) return;
  if (flag || faces.GetSize() < 2 || CheckAllAreFaces(FromHost(faces))) {
    result = ResultTypeNotFound;
    return;
  }
  const Version version = BaseOf(interaction)->GetInterfaceVersion();
  const QORBody body = QORBody::GetMainBodyOfEntity(version, faces[0], nullptr, &result);
  const bool isShared = body.IsNotNull() && std::ranges::all_of(faces, [&](int face) {
                          return QORBody::GetMainBodyOfEntity(version, face) == body;
                        });
  if (!result && !isShared) result = ResultTypeNotFound;
}

void QueryHoleFeatureDataIsValid(Interface& iface, const HoleFeatureData& hole, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (interaction) result = CheckHole(*interaction, hole);
}

void QueryMakeFeatureDataIsValid(Interface& iface, const Array<int>& faces, const Array<int>& labels, int options,
                                 ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found =
      dynamic_cast<MakeFeatureOptions*>(BaseOf(interaction)->GetTagManager()->FindTaggedEntityFromTag(options));
  result = faces.GetSize() != labels.GetSize() ? ResultTypeNotFound
           : found ? CheckMadeFeature(*interaction, FromHost(faces), FromHost(labels), found->GetSettings())
                   : ResultTypeSuccess;
}

void QueryFeatureListIsValid(Interface& iface, const Array<int>& features, int flag, ResultType& result) {
  const Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  result = ResultTypeNotFound;
  if (features.GetSize() == 0) return;
  std::set<int> seen;
  for (const int feature : features) {
    const int type = KYMUtils::IsFeature(iface.GetVersion(), feature)
                         ? KYMUtils::AskFeatureType(iface.GetVersion(), feature)
                         : KYM::FeatureType::Plain;
    if (type == KYM::FeatureType::Plain || !seen.insert(feature).second) return;
  }
  result = CheckPartitionUsage(iface.GetTag(), FromHost(features));
  if (!result && flag) result = ResultTypeNotFound;
}

void QueryFeaturesMatchEntityBody(Interface& iface, int reference, const Array<int>& features, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const found =
      dynamic_cast<Reference*>(BaseOf(interaction)->GetTagManager()->FindTaggedEntityFromTag(reference));
  const int entity = found ? found->GetRefDefPair().entity : 0;
  const QORBody body = QORBody::QORBodyOfEntity(entity);
  const bool isValid = found && BXUtils().GeometryIsSupported(entity, true) && body.IsNotNull() &&
                       AreFeaturesOfBody(*interaction, body, features);
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

void QueryFeatureDataIndicesAreValid(Interface& iface, int, const Array<FeatureData>& features, const Array<int>& a,
                                     const Array<int>& b, ResultType& result) {
  if (!FindInteraction(iface, result)) return;
  const bool isValid =
      features.GetSize() > 0 &&
      std::ranges::all_of(
          features, [](const FeatureData& feature) { return feature.type == FindGeometricFeatureTypeAssemblyClone; }) &&
      AreDifferentIndices(a, features.GetSize()) && AreDifferentIndices(b, features.GetSize());
  result = isValid ? ResultTypeSuccess : ResultTypeNotFound;
}

}  // namespace VOVERAD019::Implementation
