/*
 * Follows features from an entity in two directions: to those it belongs to and to those that
 * stand on it. Rigid features are recorded with frame rules, and their topology, frame entities
 * and supports are followed further. Complex ones go to FollowComplexFeature, whose failure ends
 * the step. One set notes features handled as a whole and another those handled from their
 * supports, so topology is not gathered again when a feature is reached the other way. Coordinate
 * systems and coincident supports feed the same walk.
 */
#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"

namespace VOVERAD019 {

// A rigid feature moves as a whole. A complex one is made anew by the host, which is asked about it later.
QOR::ResultType ConfigureManager::AddProceduralFeatureData(const Walk& walk, const RefDefPair& pair) {
  const int entity = pair.entity;
  const bool isThicknessChange = HasOperationOfType(QOR::OperationTypeChangeSheetMetalThickness);
  // A thickness change overrides the fixed test here and again for the dependent features below,
  // so features on fixed entities are still followed then.
  if (!isThicknessChange && fixedReferences_.IsFixed({entity})) return {};
  // An entity with several references in the map is left out altogether, including the features
  // that stand on it.
  if (interaction_->FindAllInReferenceMap(entity, pair.instance).size() > 1) return {};

  for (const int feature : FindFeaturesOfEntity(pair)) {
    if (KYMUtils::IsFeatureOfType(GetVersion(), feature, KYM::FeatureType::Rigid)) {
      AddRigidFeatureData(walk, feature);
    } else if (interaction_->Model()->TopolIsRemainVariational(entity)) {
      // The plates are released now, because while propagating the feature is only queued and the
      // host is asked later.
      if (isPropagating_) FreePlatesOfFeature(feature);
      if (const QOR::ResultType result = FollowComplexFeature(walk, feature)) return result;
    }
  }

  std::vector<int> dependents;
  interaction_->EntityGetDependentFeatures(entity, dependents);
  for (const int feature : dependents) {
    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), unders);
    // An empty list also counts as all fixed, so a feature without supports is skipped unless the
    // thickness changes.
    const bool areFixed = std::ranges::all_of(unders, [this](int under) { return fixedReferences_.IsFixed({under}); });
    if (areFixed && !isThicknessChange) continue;
    if (KYMUtils::IsFeatureOfType(GetVersion(), feature, KYM::FeatureType::Rigid))
      AddDependentRigidFeatureData(walk, feature, unders);
    else if (KYMUtils::IsFeatureOfType(GetVersion(), feature, KYM::FeatureType::Complex))
      if (const QOR::ResultType result = FollowComplexFeature(walk, feature)) return result;
  }
  AddFeatureCoincidentUndersData(walk, entity);
  return {};
}

// On the entity, and those whose frame rests on it.
std::vector<int> ConfigureManager::FindFeaturesOfEntity(const RefDefPair& pair) {
  std::vector<int> features;
  if (const int feature = interaction_->Model()->TopolGetFeature(pair.entity)) features.push_back(feature);

  std::vector<CoordinateSystem*> systems = GetCoordinateSystemsOfRefDefPair(pair);
  // Several systems on one pair leave it open which one is meant, so none is used. Those on the
  // auxiliary body are added afterwards and do not count towards this limit.
  if (systems.size() != 1) systems.clear();
  if (interaction_->GetBXUtils().EntityIsFace(pair.entity))
    std::ranges::copy(GetCoordinateSystemsOnAuxiliaryBodyOfEntity(pair.entity), std::back_inserter(systems));
  for (const CoordinateSystem* const system : systems) {
    CoordinateSystem::EntityType type{};
    const int feature = system->GetCoordinateSystemEntity();
    if (system->GetUpdatedCSysEntityType(type) && type == CoordinateSystem::EntityType::RigidFeature &&
        KYMUtils::IsFeatureOfType(GetVersion(), feature, KYM::FeatureType::Rigid)) {
      // A feature may be listed twice, by its topology and by its frame. The set of handled
      // features drops the second one.
      features.push_back(feature);
    }
  }
  return features;
}

void ConfigureManager::AddRigidFeatureData(const Walk& walk, int feature) {
  if (!handledFeatures_.insert(feature).second) return;
  AddFoundData({.type = ConfigureFoundDataType::ProceduralFeature,
                .foundLevel = walk.level,
                .entity = feature,
                .skipRigidFeatureCoordinateSystem = impliedNCSRPFs_.contains(feature)});

  std::vector<int> entities;
  KYMUtils::AskFeatureTopolList(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), entities);
  // Comes before the support is examined, because that test is given the topology and the frame
  // entities together.
  AppendFrameEntities(feature, entities);
  int under = 0;
  if (interaction_->GetRigidFeatureSingleUnder(feature, under)) {
    if (ShouldMakeRPFUnderPotentiallyFixed(feature, entities)) AddPotentialFixedEntity(under, walk.level);
    AddRPFCsysRules(feature, MakeRigidFeatureFrameRules(feature, under, walk.level));
  }
  for (const int entity : entities) Follow(walk, entity);
}

// It stands on the entity.
void ConfigureManager::AddDependentRigidFeatureData(const Walk& walk, int feature, const std::vector<int>& unders) {
  int singleUnder = 0;
  // Marked before the support is looked up, so a feature without a single support is not examined
  // again.
  if (!processedRigidFeatures_.insert(feature).second) return;
  if (!interaction_->GetRigidFeatureSingleUnder(feature, singleUnder)) return;

  std::vector<int> entities;
  // If the feature was handled before, its topology is not gathered again and only the supports
  // and frame entities are followed. The insert also keeps AddRigidFeatureData from recording the
  // feature later on.
  if (handledFeatures_.insert(feature).second)
    KYMUtils::AskFeatureTopolList(feature, *interaction_->GetFeatureMultipleBodyParameters(feature), entities);
  std::ranges::copy(unders, std::back_inserter(entities));
  // One support that fails the test switches the rigidity off for the feature as a whole.
  const bool isRigidWithUnders =
      std::ranges::all_of(unders, [&](int under) { return CanDefineRPFUnderRigidity(under, feature, true, false); });
  AddFoundData({.type = ConfigureFoundDataType::RPFUnder,
                .foundLevel = walk.level,
                .entity = feature,
                .defineRPFUnderRigidity = isRigidWithUnders,
                .skipRigidFeatureCoordinateSystem = impliedNCSRPFs_.contains(feature)});
  AddRPFCsysRules(feature, MakeRigidFeatureFrameRules(feature, singleUnder, walk.level));
  AppendFrameEntities(feature, entities);
  for (const int entity : entities) Follow(walk, entity);
}

void ConfigureManager::AppendFrameEntities(int feature, std::vector<int>& entities) {
  // Without a coordinate system the list stays as it is, so callers need no check of their own.
  const CoordinateSystem* const system = interaction_->FindCoordinateSystem(feature);
  if (!system) return;
  system->AppendReferenceEntities(entities);
  system->AppendAuxiliaryBodyFaces(entities);
}

void ConfigureManager::AddCoordinateSystemData(const Walk& walk, const RefDefPair& pair) {
  if (fixedReferences_.IsFixed(pair)) return;
  for (CoordinateSystem* const system : GetCoordinateSystemsOfRefDefPair(pair)) {
    CoordinateSystem::EntityType type{};
    if (!system->GetUpdatedCSysEntityType(type)) continue;
    // For a rigid feature the pair is handed on, not the feature: the feature step finds it again
    // through the frame of the pair and also takes in what stands on the entity.
    if (type == CoordinateSystem::EntityType::Joint)
      AddConnectorData(walk, system->GetCoordinateSystemEntity(), 0, system);
    else if (type == CoordinateSystem::EntityType::RigidFeature)
      AddProceduralFeatureData({walk.level, walk.next, walk.reached, walk.countFound}, pair);
  }
}

// Faces on one surface that features rest on together.
void ConfigureManager::AddFeatureCoincidentUndersData(const Walk& walk, int entity) {
  // The group is recorded as one item, and then each of its faces is followed, so reaching one of
  // them brings in the others.
  const std::vector<int> unders = TakeCoincidentUnders(entity);
  if (unders.empty()) return;
  AddFoundData({.type = ConfigureFoundDataType::CoincidentFeatureUnders, .foundLevel = walk.level, .entities = unders});
  for (const int under : unders) Follow(walk, under);
}

}  // namespace VOVERAD019
