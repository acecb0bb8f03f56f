#include "configure/purity/PurityManager.h"

#include <algorithm>
#include <iterator>

#include "configure/ConfigureConnectionArray.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PureConnectionSearcher.h"
#include "configure/purity/PureEntityKind.h"
#include "configure/purity/PureExpansion.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

PurityManager::PurityManager(ConfigureManager2& manager, ConfigureConnectionArray* connections)
    : manager_(manager),
      ownConnections_(connections ? nullptr : std::make_unique<ConfigureConnectionArray>()),
      connections_(connections ? connections : ownConnections_.get()),
      laminarEdgeControls_(std::make_unique<LaminarEdgeControlDataUnitArray>()),
      expansion_(std::make_unique<PureExpansion>(*this)),
      searcher_(std::make_unique<PureConnectionSearcher>(*this)),
      tests_(std::make_unique<ImpurityTests>(*this)) {
  connections_->Clear();
}

PurityManager::~PurityManager() = default;

void PurityManager::InitialiseFromOperationSeeds() {
  OperationsManager& operations = *manager_.GetOperationsManager();
  impureSeeds_.clear();
  operations.GetImpureOperationSeeds(impureSeeds_);
  for (const RefDefPair& face : operations.GetAdaptiveLiftPotentialTippingFaces()) impureSeeds_.insert(face.entity);
  impureSeeds_.merge(manager_.GetPreviewConfigureEntities());
  Pairs seeds;
  operations.GetSeedData(seeds);
  for (const RefDefPair& seed : seeds) {
    if (!IsImpureSeed(seed.entity)) pureSeeds_.insert(seed.entity);
  }
}

bool PurityManager::ExpandPure(const Pairs& seeds) {
  return std::ranges::all_of(seeds, [this](const RefDefPair& seed) { return ExpandPure(seed.entity); });
}

bool PurityManager::ExpandPure(int entity) {
  if (expanded_.contains(entity)) return true;
  const bool hasConnections = !manager_.IsEntityOnBodyWithCoordinateSystem(entity) &&
                              PureEntityKind(*manager_.GetInteraction(), entity).HasConnections();
  bool isImpure = false;
  if (hasConnections) {
    bool hasMirrors = false;
    if (!expansion_->Propagate(entity, hasMirrors)) return false;
    if (hasMirrors) searcher_->SetConnectionRedundancies(entity);
    const std::optional<bool> found = searcher_->Search(entity);
    if (!found) return false;
    isImpure = *found;
  }
  expanded_.emplace(entity, isImpure);
  return true;
}

// After the library has configured.

void PurityManager::SetConfigureConnectionsConfiguredStatus(bool isConfigured) {
  connections_->SetConfiguredStatusFromSolver(manager_.GetSolver(), manager_.GetOperationsManager());
  configuredOutsideSolver_.clear();
  if (!isConfigured) return;
  std::ranges::copy_if(connections_->GetAllConfiguredEntities(), std::back_inserter(configuredOutsideSolver_),
                       [this](int entity) {
                         return !manager_.GetSolver()->IsEffectivelyInSolver({entity, nullptr});
                       });
  manager_.MergeDependentReblendChains();
}

void PurityManager::SetConnectionRigidity() {
  connections_->SetRigidityFromEntityCollections(manager_.GetExpansion().GetRigidCollections(),
                                                 manager_.GetInteraction());
}

void PurityManager::MarkConnectionsConnectedToConfiguredEntities() {
  connections_->MarkConnectionsConnectedToConfiguredEntities(manager_.GetSolver(),
                                                             manager_.GetPreviewConfigureEntities());
}

std::vector<int> PurityManager::GetAllDependentEntities(int entity) const {
  std::vector<int> entities;
  for (const ConfigureConnection* const connection : connections_->GetDependentObjects(entity)) {
    std::ranges::copy(connection->ConfigureConnectionGetAllFaces(), std::back_inserter(entities));
  }
  return entities;
}

std::set<int> PurityManager::CollectDependentEntitiesOfSeeds(const std::set<int>& seeds) const {
  std::set<int> visited = seeds;
  for (std::vector<int> wave(seeds.begin(), seeds.end()); !wave.empty();) {
    std::vector<int> next;
    for (const int entity : wave) {
      for (const ConfigureConnection* const connection : connections_->GetDependentObjects(entity)) {
        if (connection->IsRedundant() || !connection->IsPure()) continue;
        std::ranges::copy_if(connection->ConfigureConnectionGetNextSteps(entity, *manager_.GetInteraction()),
                             std::back_inserter(next), [&](int reached) { return visited.insert(reached).second; });
      }
    }
    wave = std::move(next);
  }
  for (const int seed : seeds) visited.erase(seed);
  return visited;
}

// The answers.

bool PurityManager::QueryEntityImpurity(int entity) {
  return tests_->EntityIsImpureIncludingConfigureConnections(entity).value_or(false);
}

bool PurityManager::QueryEntityImpurityOfEnds(int entity) { return tests_->AreEndsImpure(entity); }

std::optional<bool> PurityManager::EntityIsImpure(int entity) { return tests_->EntityIsImpure(entity, {}); }

bool PurityManager::IsChamferHeld(int face) {
  return tests_->EntityIsImpure(face, {.allowEndData = true}).value_or(false);
}

bool PurityManager::IsPureOffsetRelation(Relation& relation) { return tests_->IsPureOffsetRelation(relation); }

bool PurityManager::IsScaledEdgeConnectionImpure(int edge) const {
  const ConfigureConnection* const connection = connections_->GetConfigureConnectionRepresentingScaledEdge(edge);
  return connection && !connection->IsPure();
}

// It is settled by following the entity through which the relation was reached.
bool PurityManager::IsOffsetRelationConnectionImpure(const Relation& relation, const int* seed) {
  const ConfigureConnection* const connection =
      connections_->GetConfigureConnectionRepresentingOffsetRelation(&relation);
  if (!connection) return false;
  const bool isOpen = connection->GetPurity() == ConfigureConnectionPurityStatusUndetermined;
  if (isOpen && seed && !ExpandPure(*seed)) return false;
  return !connection->IsPure();
}

}  // namespace VOVERAD019
