// Blends and chamfers: which faces are none, and those whose size something else than the face change decides.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Faces amid others that the edit moves, of patterns that it keeps, and those that the operations name.
void ConnectedTopology::DetermineBlendExclusionsAndRibbonBreakers() {
  std::set<int> others = manager_.TakeOperationBlendData();
  if (interaction_.GetConfigureOptions()->GetPatternBehaviourType() != QOR::PatternBehaviourTypeAutomatic) {
    for (Pattern* const pattern : interaction_.GetPatterns()) {
      if (!pattern->GetRigidOccurrences()) continue;
      std::vector<Reference*> faces;
      pattern->GetFilteredFaces(faces);
      for (const Reference* const face : faces) others.insert(face->GetEntityTag());
    }
  }
  const Stopwatch stopwatch;
  const OperationsManager::RefDefPairSet rigid = manager_.GetOperationsManager()->GetRDPsWithOperationRigidity();
  std::set<int> breakers;
  std::vector<int> inner;
  for (const RefDefPair& pair : manager_.IdentifyEntitiesNotOnBoundary({rigid.begin(), rigid.end()})) {
    if (breakers.insert(pair.entity).second) inner.push_back(pair.entity);
  }
  interaction_.GetInfoCollector().SetPreProcessSelectionGroupTime(stopwatch.TimeElapsedSeconds());
  std::vector<int> outer;
  std::ranges::copy_if(others, std::back_inserter(outer), [&](int face) { return breakers.insert(face).second; });
  GenerateRibbonBreakers(breakers);
  if (ModelDataCache* const cache = interaction_.GetModelDataCache()) {
    cache->PrePopulateCacheWithFalse(inner, true, true);
    cache->PrePopulateCacheWithFalse(outer, true, false);
  }
}

// Blends that lean on each other are told apart where the edit begins: what it changes is no blend.
void ConnectedTopology::GenerateRibbonBreakers(const std::set<int>& group) {
  const Stopwatch stopwatch;
  std::set<int> radii;
  for (const Relation* const relation : manager_.GetOperationsManager()->GetRelationsToChange()) {
    if (relation->GetRelationType() == QOR::RelationTypeRadius) radii.insert(relation->GetReference(0)->GetEntityTag());
  }
  std::set<int> breakers;
  bool isSizeChanged = false;
  for (const int seed : GetSeedsWithoutAdaptiveLift()) {
    const bool isOpen = !group.contains(seed) && interaction_.Model()->EntityIsBlend(seed);
    if (manager_.IsOperationSuppliedEntity(seed)) {
      isSizeChanged = AddUndersOfChangedBlend(seed, group, breakers) || isSizeChanged;
    } else if ((kernel_.EntityIsFace(seed) || kernel_.EntityIsEdge(seed)) && !isOpen) {
      breakers.insert(seed);
      isSizeChanged = radii.contains(seed);
    }
  }
  if (isSizeChanged) {
    FindRibbonBreakers(group, breakers);
  } else if (!breakers.empty()) {
    for (const int face : std::set<int>(breakers)) {
      for (const int other : KYMUtils::FindOffsetOrCoincidentFaces(manager_.GetVersion(), face, true, true)) {
        breakers.insert(other);
      }
    }
    interaction_.DeleteModelDataCache();
    interaction_.MakeModelDataCache(true);
  }
  interaction_.GetModelDataCache()->SetMutuallyDependentRibbonBreakers(breakers);
  interaction_.GetInfoCollector().SetGenerateRibbonBreakersTime(stopwatch.TimeElapsedSeconds());
}

std::set<int> ConnectedTopology::GetSeedsWithoutAdaptiveLift() {
  const bool isLifting = interaction_.GetAdaptiveLiftMode();
  if (isLifting) interaction_.SetAdaptiveLiftMode(false);
  Pairs pairs;
  manager_.GetSeedData(pairs);
  if (isLifting) interaction_.SetAdaptiveLiftMode(true);
  std::set<int> seeds;
  for (const RefDefPair& pair : pairs) seeds.insert(pair.entity);
  return seeds;
}

void ConnectedTopology::AddConnectedBlendData(int face) {
  if (manager_.IsEntityOnBodyWithCoordinateSystem(face) || manager_.IsBeingReplaced(face)) return;
  PurityManager& purity = manager_.Purity();
  double radius = 0;
  if (manager_.IsOperationSuppliedEntity(face)) {
    if (purity.QueryEntityImpurity(face)) AddBlendOfRadiusOperation(face);
  } else if (manager_.IsReblend(face, &radius) &&
             (manager_.IsInitialSeedEntity(face) || purity.QueryEntityImpurity(face))) {
    AddBlend(face, radius);
  }
  for (ConfigureConnection* const connection :
       purity.GetConnections().GetDependentObjectsOfType(face, ConfigureConnectionTypeDependentBlend)) {
    const int blend = static_cast<const ReblendFace*>(connection)->GetEntity();
    if (connection->IsPure() || connection->IsUsedInConfigurePropagation() || blend == face) continue;
    connection->SetUsedInConfigurePropagation(true);
    if (manager_.IsReblend(blend, &radius)) AddBlend(blend, radius);
  }
}

bool ConnectedTopology::AddConnectedChamferData(int entity) {
  const bool isEdited = manager_.GetOperationsManager()->GetFirstOperationType() == QOR::OperationTypeEditChamfers &&
                        manager_.IsInitialSeedEntity(entity);
  return !isEdited || AddEditedChamfer(entity);
}

}  // namespace VOVERAD019
