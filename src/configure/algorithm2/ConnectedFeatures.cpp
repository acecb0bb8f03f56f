#include "configure/algorithm2/ConnectedFeatures.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/Orderings.h"
#include "sheetmetal/BendConstruction.h"

namespace VOVERAD019 {

bool ConnectedFeatures::AddConnectedComplexProceduralFeatureData(int entity) {
  if (!processedForComplexFeatures_.insert(entity).second) return true;
  const EntityClass entityClass = kernel_.EntityGetClass(entity);
  if (entityClass == EntityClass::Edge || entityClass == EntityClass::Vertex) return true;
  if (manager_.IsEntityOnBodyWithCoordinateSystem(entity)) return true;

  const int own = interaction_.Model()->TopolGetComplexFeature(entity);
  const bool isFollowed =
      own && interaction_.Model()->TopolIsRemainVariational(entity) && !interaction_.IsCornerThicknessFace(entity);
  if (isFollowed && !ProcessCPF(own)) return false;

  const auto process = [this](int feature) { return ProcessCPF(feature); };
  std::vector<int> dependent;
  interaction_.EntityGetDependentComplexFeatures(entity, dependent);
  std::ranges::sort(dependent, FeatureLessThanById());
  if (!std::ranges::all_of(dependent, process)) return false;
  for (BendConstruction* const bend : manager_.GetBendConstructionsOfRefDefPair({entity, nullptr})) {
    const int feature = bend->DetermineCPF();
    if (feature && !ProcessCPF(feature)) return false;
  }
  const bool hasPlates = !manager_.GetPlateConstructionsOfRefDefPair({entity, nullptr}).empty();
  return (!hasPlates || AddConnectedPlateConstructionCPFData(entity)) && AddAllCPFsThatShareSeedGeometry(entity);
}

bool ConnectedFeatures::AddAllCPFsThatShareSeedGeometry(int entity) {
  return std::ranges::all_of(Reference::FindInteractionReferences(&interaction_, entity), [&](const auto* reference) {
    return std::ranges::all_of(reference->GetUsingFeatures(),
                               [&](int identifier) { return ProcessCPFOfIdentifier(entity, identifier); });
  });
}

// Rigid features.

void ConnectedFeatures::AddConnectedRigidRPFData(const RefDefPair& pair, RigidTies* ties) {
  if (const int feature = interaction_.Model()->TopolGetRigidFeature(pair.entity))
    FollowRPF(feature, pair.entity, ties);
  if (!manager_.GetCoordinateSystemsOfRefDefPair(pair).empty()) FollowRPFsOfCoordinateSystems(pair, ties);
  if (ties) return;
  std::vector<int> dependent;
  interaction_.EntityGetDependentRigidFeatures(pair.entity, dependent);
  for (const int feature : dependent) ProcessRPF(feature);
}

bool ConnectedFeatures::AddConnectedBodyCoordinateSystem(const RefDefPair& pair, RigidTies* ties) {
  CoordinateSystem* system = nullptr;
  return !manager_.IsEntityOnBodyWithCoordinateSystem(pair.entity, &system) || !system ||
         AddBodyCoordinateSystem(*system, ties);
}

}  // namespace VOVERAD019
