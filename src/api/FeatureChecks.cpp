/*
 * Decides whether faces, unders and bodies may be used for a feature before anything is changed.
 * The checks return a result code and don't refuse by themselves, so the caller has to act on it.
 * CheckFeatureFaces is the way in for faces and hands over to the rigid or the complex rules by
 * feature type. Whether several bodies may take part hangs on the interaction's multibody flag.
 */
#include "api/FeatureChecks.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "host/Interface.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {
namespace {

// Relies on the order of the EntityClass values: whatever lies between the two ends is accepted,
// apart from the foreign surface.
bool IsUnderSurfaceClass(EntityClass surface) {
  return surface >= EntityClass::Surface && surface <= EntityClass::BlendSurface &&
         surface != EntityClass::ForeignSurface;
}

QOR::ResultType CheckRigidFeatureFaces(Interaction& interaction, int feature, const std::vector<int>& faces) {
  if (std::ranges::any_of(faces, [&](int face) { return BaseOf(interaction).Model()->TopolHasComplexFeature(face); })) {
    return QOR::ResultTypeComplexFeatureInTheWay;
  }
  // Without multibody support, parts aren't compared at all. The test for an empty list also
  // protects the faces.front() below.
  if (!BaseOf(interaction).GetRPFFeaturesMultibodySupportFlag() || faces.empty()) return QOR::ResultTypeSuccess;
  std::set<int> bodies;
  for (const int face : faces) bodies.insert(QORBody::BodyTagOfEntity(face));
  const QORPart part = QORPart::EntityGetQORPart(&interaction, faces.front());
  const bool isOnePart =
      std::ranges::all_of(bodies, [&](int body) { return QORPart::EntityGetQORPart(&interaction, body) == part; });
  // The first face sets the part that all bodies must share. The feature's own part is compared
  // only if a feature is given, so 0 skips it, and only if the faces have a part.
  if (!isOnePart || (feature && part.IsNotNull() && !(QORPart::FeatureGetQORPart(&interaction, feature) == part))) {
    return QOR::ResultTypeSeveralParts;
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType CheckComplexFeatureFace(Interaction& interaction, int feature, int face, bool isAllowed,
                                        bool hasAllowed) {
  if (KYMUtils::TopolHasFeaturesOtherThan(face, feature, *BaseOf(interaction).GetFeatureMultipleBodyParameters(face))) {
    return QOR::ResultTypeComplexFeatureInTheWay;
  }
  if (isAllowed) return QOR::ResultTypeSuccess;
  // Reached only by faces outside the allowed set. If a set was given, dependent rigid features
  // and plates rule the face out; with no set, only the blend test below remains.
  if (hasAllowed) {
    std::vector<int> dependents;
    if (BaseOf(interaction).EntityGetDependentRigidFeatures(face, dependents))
      return QOR::ResultTypeComplexFeatureInTheWay;
    if (BaseOf(interaction).Model()->FaceGetPlate(face)) return QOR::ResultTypeTopologyExcluded;
  }
  const bool belongsToLabelledBlend = BaseOf(interaction).Model()->EntityIsBlendLabelledOnly(face) ||
                                      BaseOf(interaction).Model()->EntityIsBlendUnderLabelledOnly(face);
  return belongsToLabelledBlend ? QOR::ResultTypeTopologyExcluded : QOR::ResultTypeSuccess;
}

}  // namespace

FeatureMultipleBodyParameters& SiblingsOf(Interaction* interaction, int feature) {
  return *BaseOf(interaction)->GetFeatureMultipleBodyParameters(feature);
}

QOR::ResultType CheckFeatureFaces(Interaction& interaction, int type, int feature, const std::vector<int>& faces,
                                  const std::set<int>* allowed) {
  BXUtils kernel;
  // Edges and vertices pass as well as faces, in spite of the parameter's name. Types other than
  // rigid and complex need nothing more than this.
  if (!std::ranges::all_of(faces, [&](int face) { return kernel.EntityIsFaceEdgeOrVertex(face); })) {
    return QOR::ResultTypeNotFound;
  }
  if (type == KYM::FeatureType::Rigid) return CheckRigidFeatureFaces(interaction, feature, faces);
  if (type != KYM::FeatureType::Complex) return QOR::ResultTypeSuccess;
  for (const int face : faces) {
    // Null and an empty set differ: null means no restriction was given, whereas an empty set
    // makes each face face the stricter tests.
    const bool isAllowed = allowed && allowed->contains(face);
    const QOR::ResultType result = CheckComplexFeatureFace(interaction, feature, face, isAllowed, allowed != nullptr);
    if (result) return result;
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType CheckBodiesInOnePart(Interaction& interaction, const std::set<int>& entities) {
  std::set<QORBody> bodies;
  for (const int entity : entities) bodies.insert(QORBody::QORBodyOfEntity(entity));
  if (bodies.size() < 2) return QOR::ResultTypeSuccess;
  if (!BaseOf(interaction).GetRPFFeaturesMultibodySupportFlag()) return QOR::ResultTypeSeveralBodies;
  std::set<const Part*> parts;
  for (const QORBody& body : bodies) parts.insert(BaseOf(interaction).GetPart(body, false));
  // A single entry isn't enough, since it may be null when no body has a part. Two bodies in the
  // same part pass; bodies in two parts, or one with a part and one without, don't.
  return parts.size() == 1 && *parts.begin() ? QOR::ResultTypeSuccess : QOR::ResultTypeSeveralParts;
}

QOR::ResultType CheckRigidFeatureUnder(Interaction& interaction, int type, int feature,
                                       const std::vector<int>& unders) {
  if (type != KYM::FeatureType::Rigid || unders.empty()) return QOR::ResultTypeSuccess;
  BXUtils kernel;
  const int under = unders.front();
  // A rigid feature may have no under, which passed above, or exactly one, which must be a face on
  // an accepted surface.
  if (unders.size() > 1 || !kernel.EntityIsFace(under) || !IsUnderSurfaceClass(kernel.TopolGetGeometryClass(under))) {
    return QOR::ResultTypeNotFound;
  }
  if (BaseOf(interaction).Model()->TopolHasNonVariationalComplexFeature(under))
    return QOR::ResultTypeComplexFeatureInTheWay;
  // With feature 0 there is no part to compare with yet, so this test is skipped.
  const bool isElsewhere =
      feature && !(QORPart::EntityGetQORPart(&interaction, under) == QORPart::FeatureGetQORPart(&interaction, feature));
  return isElsewhere ? QOR::ResultTypeSeveralParts : QOR::ResultTypeSuccess;
}

QOR::ResultType CheckAllAreFaces(const std::vector<int>& entities) {
  BXUtils kernel;
  // An empty list passes, as all_of is true for it.
  return std::ranges::all_of(entities, [&](int entity) { return kernel.EntityIsFace(entity); })
             ? QOR::ResultTypeSuccess
             : QOR::ResultTypeNotFound;
}

QOR::ResultType CheckPartitionUsage(int interaction, const std::vector<int>& entities) {
  std::set<int> seen;
  for (const int entity : entities) {
    const int partition = BXUtils().EntityGetPartition(entity);
    if (!partition) return QOR::ResultTypeFailed;
    // Each partition is put to the host once: entities in partitions 4, 4 and 7 lead to two calls.
    // The first one refused ends the check with the host's own code.
    if (!seen.insert(partition).second) continue;
    const QOR::ResultType result = QOR::InterfaceManager::CheckPartitionForInteractionUsage(interaction, partition);
    if (result) return result;
  }
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
