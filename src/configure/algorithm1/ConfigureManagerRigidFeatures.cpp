/*
 * Answers two questions about a feature: whether, for a given set of entities, what lies under it
 * may count as potentially fixed, and whether it is pure, judged by its faces, the extra faces of
 * its coordinate system and all their edges and vertices.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"

namespace VOVERAD019 {

// A feature that is dragged by itself takes what it stands on along, one that is placed does not.
bool ConfigureManager::ShouldMakeRPFUnderPotentiallyFixed(int feature, const std::vector<int>& entities) {
  // Outside such a drag the answer is true whatever the entities are; within one, an empty list
  // also gives true.
  if (!HasOperationOfType(QOR::OperationTypeDragByTransform)) return true;
  const QORBody body = BaseOf(interaction_)->EntityGetParentBody(feature);
  return std::ranges::none_of(entities, [&](int entity) {
    // Modelling is the starting value, so an entity for which the lookup sets nothing counts as
    // modelling and makes the answer false.
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    if (!selectedEntities_.contains(entity) || BaseOf(interaction_)->EntityGetParentBody(entity) != body) return false;
    Reference::FindBehaviourForEntity(interaction_, entity, behaviour);
    return behaviour == QOR::ReferenceBehaviourModelling;
  });
}

bool ConfigureManager::IsRigidFeaturePure(int feature) {
  std::vector<int> faces;
  KYMUtils::AskFeatureTopolList(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature), faces);
  if (const CoordinateSystem* const system = BaseOf(interaction_)->FindCoordinateSystem(feature)) {
    if (!IsPureCoordinateSystemObjectCheck(system)) return false;
    system->AppendAuxiliaryBodyFaces(faces);
  }

  // A set, since neighbouring faces share edges and vertices and each needs the check just once.
  std::set<int> entities(faces.begin(), faces.end());
  for (const int face : faces) {
    for (const int part : BaseOf(interaction_)->GetBXUtils().FaceGetEdgesAndVertices(face)) entities.insert(part);
  }
  return std::ranges::all_of(entities, [this](int entity) {
    return !IsInitialSeedEntity(entity) && IsPureQOREntityObjectCheck(entity, false, nullptr, false);
  });
}

}  // namespace VOVERAD019
