// The walk through all that ties one entity to another. It goes in waves: each pair is followed once in a configure, by
// a fixed sequence of steps, and what these reach is the next wave.

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Seeds form the first wave. Each pair's steps get `next` through `walk`, and the loop ends when a
// wave brings nothing new or a pair fails. A false return means configureResult_ holds the reason.
// The closing steps after the loop run in either case.
bool ConfigureManager::BuildFoundDataFromRefDefPairs(int level, const Pairs& seeds, Pairs& reached, bool countFound,
                                                     std::vector<int>* features) {
  inWave_ = {};
  Pairs wave;
  for (const RefDefPair& seed : seeds) AddToWave(seed, wave);
  bool isWalked = true;
  while (isWalked && !wave.empty()) {
    Pairs next;
    const Walk walk{level, next, reached, countFound, features};
    // all_of stops at the first false, so the pairs behind a failed one in this wave are not
    // followed.
    isWalked = std::ranges::all_of(wave, [&](const RefDefPair& pair) { return FollowRefDefPairOnce(walk, pair); });
    wave = std::move(next);
    ++propagationStep_;
  }
  inWave_ = {};  // lists that are filled between walks are wanted whole
  MergeDependentReblendChains();
  FixPotentialFixedEntities(level);
  return isWalked;
}

bool ConfigureManager::FollowRefDefPairOnce(const Walk& walk, const RefDefPair& pair) {
  // This comes before the look at processedPairs_, so a stop is noticed even while a wave holds
  // nothing but pairs already followed.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionPropagationPair)) {
    configureResult_ = QOR::ResultTypeAborted;
    return false;
  }
  // A pair met again counts as success. Relations that lead back to their start therefore end here
  // instead of going round.
  if (processedPairs_.contains(pair)) return true;
  if (const QOR::ResultType result = FollowRefDefPair(walk, pair)) {
    configureResult_ = result;
    return false;
  }
  if (!fixedReferences_.IsFixed(pair)) rules_.SetUserDefinedRulesFound(pair, propagationLevel_);
  // Entered after the steps have succeeded, so a pair that failed is not marked as done, and its
  // own steps run while it is still missing from the set.
  processedPairs_.insert(pair);
  return true;
}

// Four of the steps can fail, and a nonzero result from one of them skips the rest. What earlier
// steps have added by then is not taken back.
QOR::ResultType ConfigureManager::FollowRefDefPair(const Walk& walk, const RefDefPair& pair) {
  // A followed entity is reached, so it must leave the list that FixPotentialFixedEntities fixes
  // at the end.
  RemovePotentialFixedEntity(pair.entity);
  AddRelationData(walk, pair);
  AddRuleData(walk, pair);
  AddVirtualVertexData(walk, pair);
  AddOwnedPointData(walk, pair);
  AddTopologyData(walk, pair);
  AddSectionData(walk, pair);
  AddEquivalenceClassData(walk, pair);
  AddPatternData(walk, pair);
  if (const QOR::ResultType result = AddProceduralFeatureData(walk, pair)) return result;
  AddOffsetData(walk, pair);
  if (const QOR::ResultType result = AddCoincidentControlData(walk, pair)) return result;
  AddBlendChainData(walk, pair, false);
  if (const QOR::ResultType result = AddDependentBlendData(walk, pair)) return result;
  AddDependentChamferData(walk, pair);
  AddDependentBlendLaminarData(pair);
  if (const QOR::ResultType result = AddPlateData(walk, pair)) return result;
  AddCoordinateSystemData(walk, pair);
  AddTippingDataFromFixedVertices(walk.level, pair);
  return QOR::ResultTypeSuccess;
}

// What could have moved and was never reached stays.
void ConfigureManager::FixPotentialFixedEntities(int level) {
  // The exchange empties the member before the loop, so nothing called in the body can disturb the
  // iteration, and the next walk doesn't see these entities again.
  for (const int entity : std::exchange(potentialFixedEntities_, {})) {
    if (KYMUtils::IsPlate(GetVersion(), entity)) {
      FixPotentialFixedPlate(entity, level);
      continue;
    }
    std::vector<int> features;
    BaseOf(interaction_)->EntityGetDependentRigidFeatures(entity, features);
    // If a rigid feature that depends on the entity was handled already, the found data names the
    // first such feature instead of the entity. The entity itself becomes a fixed reference either
    // way.
    const auto known = std::ranges::find_if(features, [&](int feature) { return handledFeatures_.contains(feature); });
    AddFixedReference({entity, nullptr});
    if (known != features.end()) {
      foundData_->AddData(
          {.type = ConfigureFoundDataType::RPFUnder, .foundLevel = level, .entity = *known, .isFixedEntity = true});
    } else {
      foundData_->AddData({.type = ConfigureFoundDataType::FixedEntity, .foundLevel = level, .entity = entity});
    }
  }
}

void ConfigureManager::FixPotentialFixedPlate(int plate, int level) {
  if (fixedPlates_.contains(plate)) return;
  foundData_->AddData({.type = ConfigureFoundDataType::Plate,
                       .foundLevel = level,
                       .entity = plate,
                       .isFixedEntity = true,
                       .plate = {.wasFoundViaLayerFace = true}});
  FixPlateLayerFaces(plate);
  SetPlateLayerProcessed(plate, level);
  ++propagationStep_;
}

void ConfigureManager::FixPlateLayerFaces(int plate) {
  for (const int face : KYMUtils::AskPlateLayerFaces(GetVersion(), plate)) AddFixedReference({face, nullptr});
  // The insert succeeds once for a plate, which keeps the recorded list free of duplicates. It
  // also arms the early return in FixPotentialFixedPlate.
  if (fixedPlates_.insert(plate).second) BaseOf(interaction_)->GetUnitAccessData().fixedPlates.push_back(plate);
}

}  // namespace VOVERAD019
