/*
 * Sorts the seeds of an edit into impure and pure ones, expands entities on demand and remembers
 * for each whether something impure was found. An expansion first lets PureExpansion add
 * connections to the shared array, then lets a searcher settle their purity, so the search relies
 * on the propagation before it. Questions about purity are handed on to ImpurityTests, which works
 * on this same object. Once the solver is done, the connections take over its status, and the
 * entities configured without it are gathered from them.
 */
#include "configure/purity/PurityManager.h"

#include <algorithm>
#include <iterator>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/CurvePointConnections.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/purity/ImpurityTests.h"
#include "configure/purity/PureConnectionSearcher.h"
#include "configure/purity/PureEntityKind.h"
#include "configure/purity/PureExpansion.h"
#include "diagnostics/ExpansionTimer.h"
#include "diagnostics/StageTimer.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// Members are initialised in the order in which the class declares them, so ownConnections_ has to
// stand before connections_, which takes its pointer. The expansion and the tests come last, as
// they receive this object while it is still being built.
PurityManager::PurityManager(ConfigureManager2& manager, ConfigureConnectionArray* connections)
    : manager_(manager),
      ownConnections_(connections ? nullptr : std::make_unique<ConfigureConnectionArray>()),
      connections_(connections ? connections : ownConnections_.get()),
      laminarEdgeControls_(std::make_unique<LaminarEdgeControlDataUnitArray>()),
      expansion_(std::make_unique<PureExpansion>(*this)),
      tests_(std::make_unique<ImpurityTests>(*this)) {
  connections_->Clear();
}

// Defined here because the header only declares the types that the unique pointers hold, and
// destroying them needs the full types.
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
    // The impure set must be complete by now, as it decides here: an entity named by both sources
    // is impure only. With seed data 4 and 7 and 7 already impure, just 4 becomes a pure seed.
    if (!IsImpureSeed(seed.entity)) pureSeeds_.insert(seed.entity);
  }
}

// Stops at the first seed that fails and leaves the rest unexpanded. An empty list succeeds.
bool PurityManager::ExpandPure(const Pairs& seeds) {
  return std::ranges::all_of(seeds, [this](const RefDefPair& seed) { return ExpandPure(seed.entity); });
}

bool PurityManager::ExpandPure(int entity) {
  using Times = InfoCollector;
  // True means that the expansion is settled, not that the entity is pure; that result is the
  // value kept in the map.
  if (expanded_.contains(entity)) return true;
  const ExpansionTimer timer(manager_, Times::kExpandPureTime);
  Interaction& interaction = *manager_.GetInteraction();
  // An entity that fails this test is still recorded below, as one with nothing impure, without
  // any propagation or search.
  const bool hasConnections = !manager_.IsEntityOnBodyWithCoordinateSystem(entity) &&
                              PureEntityKind(interaction, entity).HasConnections(interaction, entity);
  bool isImpure = false;
  if (hasConnections) {
    bool hasMirrors = false;
    const bool isDone = TimeExpansion(manager_, Times::kExpandPurePropagationTime,
                                      [&] { return expansion_->Propagate(entity, hasMirrors); });
    // A failure leaves no entry in expanded_, so the entity does not pass for settled.
    if (!isDone) return false;
    PureConnectionSearcher searcher(*this);  // of its own: what it asks can lead to further searches
    // Redundancies among the connections are set only where mirrors were met, and before the
    // search, which then finds them in place.
    if (hasMirrors) {
      const ExpansionTimer setting(manager_, Times::kExpandSetConnectionRedundanciesTime);
      searcher.SetConnectionRedundancies(entity);
    }
    const std::optional<bool> found =
        TimeExpansion(manager_, Times::kExpandPureConnectionSearchTime, [&] { return searcher.Search(entity); });
    // No value means that the configure failed, which must not be mistaken for a search that found
    // nothing impure.
    if (!found) return false;
    isImpure = *found;
  }
  // Should a nested search have settled this entity meanwhile, emplace keeps that entry.
  expanded_.emplace(entity, isImpure);
  return true;
}

// Seeds count as reached without any propagation. For others the second pass decides; having been
// met in the first pass alone is not enough.
bool PurityManager::HasReached(int entity) const {
  return manager_.IsInitialSeedEntity(entity) || expansion_->HasReached(entity);
}

// After the library has configured.

void PurityManager::SetConfigureConnectionsConfiguredStatus(bool isConfigured) {
  {
    // The inner block ends the timer, so that only the transfer of the status is measured.
    const StageTimer timer(BaseOf(manager_.GetInteraction())->GetInfoCollector(),
                           InfoCollectorType::ConfigureConnectionsConfiguredStatus);
    connections_->SetConfiguredStatusFromSolver(manager_.GetSolver(), manager_.GetOperationsManager());
  }
  // Cleared before the early return, so that a failed configure does not leave the list of an
  // earlier one behind.
  configuredOutsideSolver_.clear();
  if (!isConfigured) return;
  // Keeps what the connections report as configured but the solver does not effectively hold: of
  // 3, 5 and 8 with 5 in the solver, 3 and 8 remain.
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

// Goes one step only and takes every connection, whatever its purity. The result can name an
// entity several times, and can include the one asked about.
std::vector<int> PurityManager::GetAllDependentEntities(int entity) const {
  std::vector<int> entities;
  for (const ConfigureConnection* const connection : connections_->GetDependentObjects(entity)) {
    std::ranges::copy(connection->ConfigureConnectionGetAllFaces(), std::back_inserter(entities));
  }
  return entities;
}

// Walks outwards in waves until one brings nothing new. From seed 1, with pure connections leading
// 1 to 2, 2 to 3 and 3 back to 1, the waves are 1, 2 and 3, and the result is 2 and 3. Redundant
// or impure connections are not followed, though an entity behind them can still be reached
// another way.
std::set<int> PurityManager::CollectDependentEntitiesOfSeeds(const std::set<int>& seeds) const {
  std::set<int> visited = seeds;
  for (std::vector<int> wave(seeds.begin(), seeds.end()); !wave.empty();) {
    std::vector<int> next;
    for (const int entity : wave) {
      for (const ConfigureConnection* const connection : connections_->GetDependentObjects(entity)) {
        if (connection->IsRedundant() || !connection->IsPure()) continue;
        // The filter also does the recording: insert succeeds once per entity, which keeps repeats
        // out of the next wave and ends the walk on cycles.
        std::ranges::copy_if(connection->ConfigureConnectionGetNextSteps(entity, *manager_.GetInteraction()),
                             std::back_inserter(next), [&](int reached) { return visited.insert(reached).second; });
      }
    }
    wave = std::move(next);
  }
  // Seeds were entered as visited from the start and are taken out here, even those that another
  // seed leads to.
  for (const int seed : seeds) visited.erase(seed);
  return visited;
}

std::vector<int> PurityManager::GetDependentBlends(int entity) const { return expansion_->GetDependentBlends(entity); }

// Known to be pure.

void PurityManager::AddControlPointConnection(ControlPoint& point) {
  auto connection = std::make_unique<ConfigureConnectionControlPoint>(&point);
  // The purity is stated outright, without asking the tests, and has to be set before the
  // connection is moved away.
  connection->SetPurity(true);
  connections_->AddConfigureConnection(std::move(connection));
}

void PurityManager::AddIdenticalECConnection(EquivalenceClass& members) {
  auto connection = std::make_unique<ConfigureConnectionIdenticalEC>(&members);
  connection->SetPurity(true);
  connections_->AddConfigureConnectionIdenticalEquivalenceClass(std::move(connection));
}

void PurityManager::AddInterpolationPointConnection(InterpolationPoint& point) {
  auto connection = std::make_unique<ConfigureConnectionInterpolationPoint>(&point);
  connection->SetPurity(true);
  connections_->AddConfigureConnection(std::move(connection));
}

// The answers.

bool PurityManager::QueryEntityImpurity(int entity) {
  // When it cannot be told, the entity passes for not impure. IsEntityPureForRule leans the other
  // way and does not call such an entity pure.
  return tests_->EntityIsImpureIncludingConfigureConnections(entity).value_or(false);
}

bool PurityManager::QueryEntityImpurityOfEnds(int entity) { return tests_->AreEndsImpure(entity); }

// The empty braces leave all options of the test at their defaults, unlike the call for rules
// below.
std::optional<bool> PurityManager::EntityIsImpure(int entity) { return tests_->EntityIsImpure(entity, {}); }

bool PurityManager::IsPureOffsetRelation(Relation& relation) { return tests_->IsPureOffsetRelation(relation); }

bool PurityManager::IsIdenticalECPureCandidate(EquivalenceClass& members) {
  return tests_->IsIdenticalECPureCandidate(members);
}

bool PurityManager::IsMirrorSymmetryPairPure(const Mirror::SymmetryPair& pair) {
  return tests_->IsMirrorSymmetryPairPure(pair);
}

// What the find has found on the way does not count against a rule.
bool PurityManager::IsEntityPureForRule(int entity, int plate) {
  const auto isImpure = tests_->EntityIsImpure(entity, {.countFound = false, .plate = plate, .followPure = false});
  // Both parts are needed: without an answer the entity is not pure for the rule, just as when it
  // is impure.
  return isImpure && !*isImpure;
}

bool PurityManager::IsVirtualVertexPointPure(VirtualVertex& vertex) { return tests_->IsVirtualVertexPointPure(vertex); }

bool PurityManager::GetReblendPurity(int face, double* radius) { return tests_->GetReblendPurity(face, radius); }

bool PurityManager::GetChamferPurity(int face) { return tests_->GetChamferPurity(face); }

bool PurityManager::IsDependentChamferPure(const ChamferDataUnit& chamfer) {
  return tests_->IsDependentChamferPure(chamfer);
}

bool PurityManager::IsChamferHeld(int face) { return tests_->IsChamferHeld(face); }

bool PurityManager::IsFirstEntityListOnlyPure(const std::vector<int>& first, const std::vector<int>& second) {
  return tests_->IsFirstEntityListOnlyPure(first, second);
}

bool PurityManager::IsRigidFeatureImpure(int feature) { return tests_->IsRigidFeatureImpure(feature); }

bool PurityManager::IsSharedDependentBlendImpure(int face, int other) {
  return tests_->IsSharedDependentBlendImpure(face, other);
}

bool PurityManager::IsFacePureBetweenEdges(int face, int firstEdge, int secondEdge) {
  return tests_->IsFacePureBetweenEdges(face, firstEdge, secondEdge);
}

bool PurityManager::ShouldHeightLockProfileBcurve(int edge) { return tests_->ShouldHeightLockProfileBcurve(edge); }

// The header declares this enumeration without its values, so callers that compare the result need
// its definition as well.
ThicknessFacesRigidity PurityManager::DetermineThicknessFacesRigidity(const std::vector<int>& faces, int plate) {
  return tests_->DetermineThicknessFacesRigidity(faces, plate);
}

}  // namespace VOVERAD019
