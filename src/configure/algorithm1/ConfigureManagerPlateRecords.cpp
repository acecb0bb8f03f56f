// What has been done with each plate, and which ones may have to stay.

#include <algorithm>
#include <iterator>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Plates that a joint or a feature ties to the plate. For a thickness face only what rests on that face counts.
void ConfigureManager::AddUnprocessedPlateNeighboursOntoPotentialFixList(int plate, int level, int thicknessFace) {
  const std::set<int> joined = GetAdjacentUnprocessedPlates(plate, true);
  std::set<int> neighbours;
  if (!thicknessFace) neighbours = joined;

  std::map<int, bool> plates;  // whether the feature rests on a layer face
  for (const int under : FindUndersBeside(plate, thicknessFace)) {
    const int other = BaseOf(interaction_)->Model()->FaceGetPlate(under);
    if (other && other != plate) plates[other] |= BaseOf(interaction_)->Model()->FaceIsLayerFace(under);
  }
  std::vector<int> besides;
  for (const auto& [other, hasLayerFace] : plates) {
    if (joined.contains(other))
      neighbours.insert(other);
    else if (hasLayerFace && !IsPlateLayerProcessed(other) &&
             !KYMUtils::IsJointBetweenPlatesParallel(GetVersion(), plate, other))
      besides.push_back(other);
  }
  for (const int other : neighbours) AddToPotentialFixList(other, level);
  for (const int other : besides) AddToPotentialFixList(other, level);
}

// All that complex features rest on which also rest on a layer face of the plate, or on the one thickness face.
std::set<int> ConfigureManager::FindUndersBeside(int plate, int thicknessFace) {
  std::set<int> features;
  const std::vector<int> faces =
      thicknessFace ? std::vector<int>{thicknessFace} : KYMUtils::AskPlateLayerFaces(GetVersion(), plate);
  for (const int face : faces) {
    std::vector<int> dependents;
    BaseOf(interaction_)->EntityGetDependentComplexFeatures(face, dependents);
    features.insert(dependents.begin(), dependents.end());
  }
  std::set<int> all;
  for (const int feature : features) {
    std::vector<int> unders;
    KYMUtils::AskFeatureUnders(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature), unders);
    all.insert(unders.begin(), unders.end());
  }
  return all;
}

std::set<int> ConfigureManager::GetAdjacentUnprocessedPlates(int plate, bool skipParallel) {
  std::set<int> adjacent;
  for (const int joint : KYMUtils::AskPlateJoints(GetVersion(), plate)) {
    int plates[2] = {};
    KYMUtils::AskJointPlates(GetVersion(), joint, &plates[0], &plates[1]);
    if (skipParallel && KYMUtils::IsJointBetweenPlatesParallel(GetVersion(), plates[0], plates[1])) continue;
    for (const int other : plates)
      if (other && other != plate && !IsPlateLayerProcessed(other)) adjacent.insert(other);
  }
  return adjacent;
}

void ConfigureManager::AddToPotentialFixList(int plate, int level) {
  if (!fixedPlates_.contains(plate) && !featurePlates_.contains(plate)) potentialFixedPlates_.AddPlate(plate, level);
}

void ConfigureManager::RemoveFromPotentialFixList(int plate) {
  if (!isAddingComplexFeature_) potentialFixedPlates_.RemovePlate(plate);
}

bool ConfigureManager::PlateHasFixedLayerFace(int plate) {
  return std::ranges::any_of(KYMUtils::AskPlateLayerFaces(GetVersion(), plate),
                             [this](int face) { return fixedReferences_.IsFixed({face}); });
}

bool ConfigureManager::IsPlateLayerProcessed(int plate) const {
  const auto found = plateRecords_.find(plate);
  return found != plateRecords_.end() && found->second.isLayerProcessed;
}

bool ConfigureManager::IsPlateThicknessFaceProcessed(int plate, int face) const {
  const auto found = plateRecords_.find(plate);
  return found != plateRecords_.end() && found->second.processedThicknessFaces.contains(face);
}

void ConfigureManager::SetPlateLayerProcessed(int plate, int level) {
  GetOrMakePlateRecord(plate, level).isLayerProcessed = true;
}

void ConfigureManager::SetPlateThicknessFacesProcessed(int plate, const std::vector<int>& faces, int level) {
  GetOrMakePlateRecord(plate, level).processedThicknessFaces.insert(faces.begin(), faces.end());
}

// It remembers when the plate was met first, also if that was as the support of something else.
ProcessedPlateData& ConfigureManager::GetOrMakePlateRecord(int plate, int level) {
  const auto [record, isNew] = plateRecords_.try_emplace(plate);
  if (isNew) {
    const auto support = supportingPlates_.find(plate);
    const auto [foundLevel, step] =
        support != supportingPlates_.end() ? support->second : std::pair(level, propagationStep_);
    record->second.foundLevel = foundLevel;
    record->second.propagationStep = step;
  }
  return record->second;
}

// Plates compare by when they were met; one that was not is the last.
std::pair<int, int> ConfigureManager::GetPlateOrder(int plate) const {
  const auto found = plateRecords_.find(plate);
  if (found == plateRecords_.end()) return {propagationLevel_ + 1, 0};
  return {found->second.foundLevel, found->second.propagationStep};
}

}  // namespace VOVERAD019
