/*
 * Spreads a configure from a fixed set of entities through the solver and turns what was reached
 * into found data and rules. Configure prepares, hands the entities to the solver, and lets it run
 * with this object as its callback handler. Only then are connections marked and depths counted in
 * the behaviour graph, as both build on what the run reached. The stored entities serve as start,
 * as seeds and as preview, and staged operations can supply the seeds when there are none.
 */
#include "configure/algorithm2/ConfigureExhaustivePropagationManager.h"

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "relations/redundancy/RedundantCondition.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

ConfigureExhaustivePropagationManager::ConfigureExhaustivePropagationManager(
    Interaction* interaction, UpdateManager* updateManager, OperationsManager* operationsManager,
    ConfigureConnectionArray* connections, const Pairs& entities, bool forChangeableEntities)
    : ConfigureManager2(interaction, updateManager, operationsManager, connections), entities_(entities) {
  // Set in the body because the member belongs to the base class and cannot stand in this
  // initialiser list.
  isPropagatingOnly_ = forChangeableEntities;
}

// Having nothing to do counts as success, and only a failed preparation or a failed run gives
// false.
bool ConfigureExhaustivePropagationManager::Configure() {
  const Stopwatch stopwatch;
  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::Configure);
  const Prepared prepared = ConfigurePreVRM();
  if (prepared != Prepared::Failed) AddEntitiesToSolver();
  collector.SetConfigurePreVRMTime(stopwatch.TimeElapsedSeconds());
  if (prepared != Prepared::Ready) {
    // The solver's configure is ended on this path both after a failure and when there is nothing
    // to do.
    solver_->EndVRMConfigure();
    return prepared == Prepared::Nothing;
  }

  const DimSysConfigureResult result = solver_->EmulateVRMConfigure(*this);
  const StageTimer whole(collector, InfoCollectorType::PostConfigureModel);
  const StageTimer finishing(collector, InfoCollectorType::PostVRMConfigure);
  Purity().MarkConnectionsConnectedToConfiguredEntities();
  // A copy, as the stored entities are constant and the seeds may have to be filled from the
  // operations.
  Pairs seeds = entities_;
  if (seeds.empty()) GetSeedData(seeds);
  // The depths are counted from the seeds, and have to be complete before the next line copies
  // them out for diagnostics.
  GetBehaviourGraph().CompleteGraphDepthsWithBFS(&seeds);
  interaction_->GetUnitAccessData().behaviourGraphEntityDepths = GetBehaviourGraph().DebugGetEntitiesDepth();
  // The found data comes first in the condition, so it is built even if the solver's result was no
  // success.
  return CreateOrUpdateFoundDataAndRules() && Solver::IsConfigureResultSuccess(result);
}

void ConfigureExhaustivePropagationManager::AddEntitiesToSolver() {
  for (const RefDefPair& entity : entities_) {
    if (Geometry* const geometry = solver_->GetOrMakeGeometry(entity, true, false)) geometry->AddToQuaSen();
  }
}

// Operations and stored entities exclude each other. Both together are a conflict, with the seeds
// of the base left in place, and neither is no operation. If just one of them is there, it gives
// the seeds.
void ConfigureExhaustivePropagationManager::GetSeedData(Pairs& seeds) {
  ConfigureManager2::GetSeedData(seeds);
  if (!seeds.empty() && !entities_.empty()) {
    configureResult_ = QOR::ResultTypeConflict;
  } else if (seeds.empty() && entities_.empty()) {
    configureResult_ = QOR::ResultTypeNoOperation;
  } else if (seeds.empty()) {
    seeds = entities_;
  }
}

std::set<int> ConfigureExhaustivePropagationManager::GetPreviewConfigureEntities() {
  std::set<int> entities;
  // The instance is dropped, so one entity seen in two instances appears once.
  for (const RefDefPair& pair : entities_) entities.insert(pair.entity);
  return entities;
}

bool ConfigureExhaustivePropagationManager::IsRefDefPairFixedForSubtype(const RefDefPair& pair,
                                                                        QOR::RelationSubtype subtype) {
  return interaction_->IsRefDefPairFixed(pair, subtype);
}

bool ConfigureExhaustivePropagationManager::GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver,
                                                                     bool* isImpure) {
  *isImpure = true;
  *isInSolver = data.IsEffectivelyInSolver(*solver_);
  // The connections are asked only if the solver does not have the data. What it does have stays
  // marked impure.
  if (!*isInSolver) Purity().GetConnections().GetFoundDataConnectionStatus(data, *isImpure, *isInSolver);
  // Comes last so that it overrides both answers above. A reblend is never reported as in the
  // solver, but its impurity stands.
  if (data.type == ConfigureFoundDataType::Reblend) *isInSolver = false;
  return true;
}

bool ConfigureExhaustivePropagationManager::IsRedundantConditionTypeIgnored(RedundantConditionType type) {
  switch (type) {
    case RedundantConditionType::OffsetFaces:
    case RedundantConditionType::Fixed:
    case RedundantConditionType::FixedAxis:
    case RedundantConditionType::RigidRelation:
    case RedundantConditionType::OffsetRelationship:
    case RedundantConditionType::LoopOffsetRelation:
      return true;
    default:
      return false;
  }
}

bool ConfigureExhaustivePropagationManager::IsPersistentRuleWanted(const ConfigureRule& rule, bool isApplied) {
  // A rule that is not applied is never wanted, whatever its status.
  const ConfigureRule::RuleSolverStatus status = rule.GetConfigureRuleStatus(solver_);
  return isApplied && (status == ConfigureRule::Built || status == ConfigureRule::Taken);
}

// A type not listed does not propagate, so a new one has to be added here if anything should
// follow from it.
bool ConfigureExhaustivePropagationManager::IsPropagatingFoundDataType(ConfigureFoundDataType type) const {
  switch (type) {
    case ConfigureFoundDataType::ProceduralFeature:
    case ConfigureFoundDataType::Reblend:
    case ConfigureFoundDataType::Topological:
    case ConfigureFoundDataType::Plate:
    case ConfigureFoundDataType::CoincidentControl:
    case ConfigureFoundDataType::ScaledEdgeOrVertex:
      return true;
    default:
      return false;
  }
}

}  // namespace VOVERAD019
