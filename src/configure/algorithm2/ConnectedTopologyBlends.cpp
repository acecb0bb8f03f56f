// Blends and chamfers: which faces are none, and those whose size something else than the face change decides.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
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
  if (!breakers.empty()) GenerateRibbonBreakers(breakers);
  if (ModelDataCache* const cache = interaction_.GetModelDataCache()) {
    cache->PrePopulateCacheWithFalse(inner, true, true);
    cache->PrePopulateCacheWithFalse(outer, true, false);
  }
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
