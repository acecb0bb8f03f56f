/*
 * Runs a configure from start to end and answers afterwards what it reached, connected and fixed.
 * Configure prepares the finder, the solver and the operations, builds found data outwards from
 * the operations and hands data and rules to the solver. ConfigureFromExistingData takes the
 * present relations as seeds for a single walk instead. Both refuse to start while
 * configureResult_ says that a corner is invalid, and otherwise reset it to success before failing
 * steps write their reason there. The queries read the fixed caches, the processed pairs and the
 * connections, so they mean something only after a run.
 */
#include "configure/algorithm1/ConfigureManager.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/TangentFaces.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "common/StringHelpers.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "os/System.h"
#include "relations/ChangedRelation.h"
#include "relations/FoundDataManager.h"
#include "relations/Lugs.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

void InitialiseFinder(Interaction& interaction, QOR::GeometricFindAlgorithm algorithm, bool findsObjects) {
  // For any other algorithm the finder is left as it is, so callers need not ask first.
  if (algorithm != QOR::GeometricFindAlgorithmEquivalenceClassBased) return;
  interaction.GetRelationshipFinder().Initialise(*interaction.GetGeometricFindOptions(), findsObjects);
}

// Where drawn edges end that a relation holds by their ends, or drawn corners that it holds.
std::vector<int> GetHeldCorners(Interaction& interaction, const Relation& relation, const RefDefPair& held) {
  if (held.instance || !interaction.IsProfileEntity(held.entity)) return {};
  if (interaction.GetBXUtils().EntityIsVertex(held.entity)) return {held.entity};
  const bool isLength = relation.GetRelationType() == QOR::RelationTypeLength;
  // A length on an edge with ends 11 and 12 gives both; another relation on the same edge gives
  // none. Ends may be 0, which the caller sorts out.
  return isLength ? interaction.GetBXUtils().EdgeGetVertices(held.entity) : std::vector<int>();
}

bool IsOfPlacedParts(const Relation* relation) {
  return std::ranges::any_of(relation->GetReferences(),
                             [](const ReferenceBase* end) { return end->GetRefDefPair().instance != nullptr; });
}

// Who reaches a placed part first says whether it is shaped. So what can only be had by shaping it comes before what
// places it: relations of what the operations change, and those in the part that are to come true.
std::vector<Relation*> GetRelationsInOrder(const Interaction& interaction, const OperationsManager& operations,
                                           const std::vector<RefDefPair>& seeds) {
  std::vector<Relation*> relations = interaction.GetRelations();
  // Without placed parts the order has no bearing on shaping, so the relations stay as they come.
  if (std::ranges::none_of(relations, IsOfPlacedParts)) return relations;
  const auto isSeed = [&](const ReferenceBase* end) {
    // Only the entity is compared, not the instance, so a seed also matches references to it in
    // other instances.
    return std::ranges::find(seeds, end->GetEntityTag(), &RefDefPair::entity) != seeds.end();
  };
  // Stable, so each half keeps its order. Take A of a placed part, B in the part and changed, C of
  // a placed part but on a seed, and D in the part and unchanged: the result is B, C, A, D.
  std::ranges::stable_partition(relations, [&](Relation* relation) {
    return std::ranges::any_of(relation->GetReferences(), isSeed) ||
           (!IsOfPlacedParts(relation) && IsChanged(operations, relation));
  });
  return relations;
}

}  // namespace

ConfigureManager::ConfigureManager(Interaction* interaction, UpdateManager* updateManager,
                                   OperationsManager* operationsManager, ConfigureConnectionArray* connections)
    : ConfigureManagerBase(interaction, updateManager, operationsManager),
      fixedReferences_(*interaction, *this, QOR::RelationSubtypeBoundary),
      fixedAxisReferences_(*interaction, *this, QOR::RelationSubtypeAxis),
      connections_(connections),
      thicknessFaces_(*interaction) {
  // The pointers passed in may be null. Objects of its own then take their place, so the other
  // methods use operationsManager_ and connections_ without asking.
  if (!operationsManager_) {
    noOperations_ = std::make_unique<OperationsManager>(interaction);
    operationsManager_ = noOperations_.get();
  }
  if (!connections_) {
    ownConnections_ = std::make_unique<ConfigureConnectionArray>();
    connections_ = ownConnections_.get();
  }
  if (solver_) solver_->SetConfigureAlgorithm(QOR::ConfigureAlgorithm1);
  InitialiseCachedData();
  // This clears an array of the caller as well. Who still wants the connections of an earlier
  // configure must copy them before making a new manager on the same array.
  connections_->Clear();
}

// Defined here because the unique_ptr members need complete types to be destroyed, and this source
// includes their headers.
ConfigureManager::~ConfigureManager() = default;

// Configuring.

bool ConfigureManager::Configure() {
  const Stopwatch stopwatch;
  if (configureResult_ == QOR::ResultTypeCornerInvalid) return false;  // it would not follow
  configureResult_ = QOR::ResultTypeSuccess;
  ClearRecordsOfLastConfigure();
  if (!interaction_->DeleteOrphanUnderOnlyFeatures()) return false;

  InitialiseFinder(*interaction_, GetGeometricFindAlgorithm(), true);
  MapExistingFoundDataAndRules();
  solver_->CreateBodyStars(interaction_->GetInstances());
  operationsManager_->CalculateDominantPlateSides(*this);
  operationsManager_->AddSolverData(*solver_);
  // The early returns above are not counted. A configure without valid operations is, as one that
  // failed.
  const bool isConfigured = HasOperationsToConfigure() && ConfigureOperations();
  CountInTest(isConfigured, stopwatch.TimeElapsedSeconds());
  return isConfigured;
}

bool ConfigureManager::HasOperationsToConfigure() {
  if (operationsManager_->HaveValidRigidGroups()) return true;
  const bool isNothingSelected = interaction_->IsSelectionEmpty();
  // Tells an empty selection from one that holds something but gives no valid rigid group.
  configureResult_ = isNothingSelected ? QOR::ResultTypeNothingSelected : QOR::ResultTypeNotSelectable;
  return false;
}

bool ConfigureManager::ConfigureOperations() {
  selectedEntities_ = GetSelectedEntityTags();
  ReadOperationBlendData();
  // The answer is kept rather than returned at once: the steps after FollowOperations run for an
  // unsupported or failed configure too, so that found data is written and unused references go.
  const bool isSupported = IsSupported();
  AddOperationEntitiesToSolver();
  // The ids above this one, up to lastEntityId_, mark what the walk makes. Both ends must enclose
  // FollowOperations closely.
  firstEntityId_ = interaction_->GetLastEntityId();
  interaction_->ModelDataCacheSetAllowAdditionalExpansion(true);
  const bool isConfigured = isSupported && FollowOperations();
  propagationLevel_ = -1;
  // Taken before found data and rules are written, so that what is made there does not count as
  // made by the walk.
  lastEntityId_ = interaction_->GetLastEntityId();
  CreateOrUpdateFoundDataAndRules();
  // Only after the found data is written, since a reference that is taken up by then has objects
  // and must stay.
  DestroyUnusedReferences();
  ReportConfigureResultsForTest();
  // The check can turn a success into a failure, but not the reverse.
  const bool isChecked = isConfigured && StringsEqual(GetEnv("QOR_CHECK_C2_COMPATIBILITY"), "1");
  return isChecked ? IsCompatibleWithSecondAlgorithm() : isConfigured;
}

// Not with what only the second algorithm can do.
bool ConfigureManager::IsSupported() {
  const bool isChangingBlendRadii = interaction_->GetUseBlendRadiusChangeBehaviourControl();
  // BuildBlendRadiusChangeData runs only when the host controls such changes and the solver type
  // has passed. Its failure counts against the configure only then.
  const bool isSupported =
      interaction_->GetProfileSolverType() != QOR::ProfileSolverType2D &&
      !(isChangingBlendRadii && !BuildBlendRadiusChangeData()) && interaction_->GetBendConstructions().empty() &&
      interaction_->GetPlateConstructions().empty() && bodyCoordinateSystems_.empty() &&
      interaction_->GetConfigureOptions()->GetOrthoLockingMode() != QOR::OrthoLockingModeLocalXYZRelationshipBased;
  if (!isSupported) configureResult_ = QOR::ResultTypeNotAllowed;
  return isSupported;
}

// Finds what moves with the staged operations and what holds them, and makes the model of it.
bool ConfigureManager::FollowOperations() {
  InfoCollector& collector = interaction_->GetInfoCollector();
  {
    // The block ends this timer before data goes to the solver, so the building is measured by
    // itself.
    const StageTimer timer(collector, InfoCollectorType::BuildFoundDataFromOperation);
    if (!BuildFoundDataFromOperation()) return false;
  }
  // One skipped offset relation is enough to refuse the whole, as the model would lack something
  // that holds the operation.
  if (skippedOffsetRelationCount_ > 0) {
    configureResult_ = QOR::ResultTypeNotAllowed;
    return false;
  }
  if (!AddFoundDataToSolver(false)) return false;
  // The order of adding matters: the anchors come after the rules found so far, and the carried
  // sizes after the anchors. Whether there are anchors is of no interest here, as the rules go to
  // the solver in any case.
  AddOperationAnchors();
  for (const ConfigureRule& rule : carriedSizes_) AddFoundRule(rule);
  const StageTimer timer(collector, InfoCollectorType::AddFoundRulesToSolver);
  return AddFoundRulesToSolver();
}

void ConfigureManager::DestroyUnusedReferences() {
  for (ReferenceBase* const reference : createdReferences_) {
    // Both conditions are needed: a reference that something uses stays, and so does an unused one
    // from before the walk.
    if (reference->GetObjectCount() == 0 && TestCreatedTaggedEntityDuringPropagation(*reference)) reference->Destroy();
  }
  createdReferences_.clear();
}

bool ConfigureManager::TestCreatedTaggedEntityDuringPropagation(const TaggedEntity& entity) const {
  // With 100 as the first id and 120 as the last, 101 to 120 count, while 100 and 121 do not.
  return entity.GetId() > firstEntityId_ && entity.GetId() <= lastEntityId_;
}

bool ConfigureManager::IsCompatibleWithSecondAlgorithm() {
  const bool isCompatible =
      GetCoincidentControlDataArray().GetAllCoincidentControlData().empty() &&
      std::ranges::all_of(interaction_->GetSeenBodies(false, false, true), [&](const QORBody& body) {
        std::vector<int> constructions;
        // A nonzero return counts against the body just as a listed construction does.
        return !KYMUtils::BodyAskConstruction(GetVersion(), body.tag(), false, constructions) && constructions.empty();
      });
  if (!isCompatible) configureResult_ = QOR::ResultTypeCurvatureBroken;
  return isCompatible;
}

// The relations that there are already tie the operation to the rest: no find looks for more.
bool ConfigureManager::ConfigureFromExistingData() {
  if (configureResult_ == QOR::ResultTypeCornerInvalid) return false;
  configureResult_ = QOR::ResultTypeSuccess;
  // LooksForIntent gives this back, so whoever asks during the walk learns that nothing new is
  // wanted.
  isPropagating_ = false;
  // Sizes ask it what is alike. What it has found stays, as nothing is looked for anew.
  if (!interaction_->GetRelationshipFinder().IsInitialised()) {
    InitialiseFinder(*interaction_, GetGeometricFindAlgorithm(), false);
  }
  solver_->CreateBodyStars(interaction_->GetInstances());
  operationsManager_->AddSolverData(*solver_);
  if (!HasOperationsToConfigure()) return false;

  ReadOperationBlendData();
  // This list grows throughout: first the seeds, then what the relations hold, the eyes that stay
  // and the edges at held corners. All of it seeds the walk.
  Pairs pairs;
  GetSeedData(pairs);
  AddInitialSeedEntities(pairs);
  AddOperationFixedReferences();
  std::set<int> corners;
  // The order is worked out once, from the bare seeds. Pairs added inside the loop no longer
  // change it.
  for (Relation* const relation : GetRelationsInOrder(*interaction_, *operationsManager_, pairs)) {
    if (relation->GetIsDangling() || !relation->IsReferenceCombinationValid()) continue;
    if (interaction_->GetUpdateManager()->IsLeftOpen(relation)) continue;
    foundData_->AddData({.type = ConfigureFoundDataType::Relation, .object = relation});
    for (const ReferenceBase* const reference : GetHeldReferences(*relation)) {
      const RefDefPair held = reference->GetRefDefPair();
      pairs.push_back(held);
      reachedEntities_.insert(held.entity);
      const std::vector<int> ends = GetHeldCorners(*interaction_, *relation, held);
      // A set, so that a corner held by two relations gives one topological record. An end of 0 is
      // no vertex and is left out.
      std::ranges::copy_if(ends, std::inserter(corners, corners.end()), [](int corner) { return corner != 0; });
      const bool isFixed = relation->GetRelationType() == QOR::RelationTypeFixed &&
                           relation->GetRelationSubtype(reference) == QOR::RelationSubtypeBoundary;
      if (isFixed) AddFixedReference(held);
      // Only a radius that the operations change goes on to the eyes; for other relations the end
      // is done here.
      if (relation->GetRelationType() != QOR::RelationTypeRadius || !IsChanged(*operationsManager_, relation)) continue;
      for (const int eye : FindEyesThatStay(interaction_->GetBXUtils(), held.entity)) {
        pairs.push_back({eye, nullptr});
        eyesThatStay_.insert(eye);
      }
    }
  }
  for (const int corner : corners) {
    std::vector<int> group = GetEdgesThatACornerHolds(corner);
    for (const int edge : group) pairs.push_back({edge, nullptr});
    reachedEntities_.insert(group.begin(), group.end());
    // The corner goes to the front only after its edges are marked as reached. Corner 5 with edges
    // 8 and 9 is recorded as {5, 8, 9}, while only 8 and 9 become seeds here.
    group.insert(group.begin(), corner);
    foundData_->AddData({.type = ConfigureFoundDataType::Topological, .entities = group});
  }
  Pairs reached;
  // A single walk at level 0. The null says that nobody wants the complex features that it meets.
  if (!BuildFoundDataFromRefDefPairs(0, pairs, reached, true, nullptr) || !AddFoundDataToSolver(false)) return false;
  std::ranges::copy(reached, std::back_inserter(pairs));
  // The anchors are added first, then the eyes, which also look at the pairs that the walk has
  // just reached.
  const bool isAnchored = AddOperationAnchors(), areEyesKept = KeepDrawnEyes(pairs);
  // The flag is read only now, after KeepDrawnEyes has asked for bores to stay.
  const bool isAnyHeld = isAnchored || isAnyKeptInPlace_;
  if (!isAnyHeld && !areEyesKept) return true;
  // With neither anchors nor anything kept, no rules are sent. If only sizes of eyes are kept, the
  // rules are tried but their failure is forgiven; with anything held in place it fails the
  // configure.
  return AddFoundRulesToSolver() || !isAnyHeld;  // eyes give way
}

// The sides of a link or of a plate with lugs lean for its new size, and all bores stay that can. Where the host locks
// radii, the other eye of a link stays as round as it is, unless something is said of the directions of its sides. Else
// it gives way, with its bore.
bool ConfigureManager::KeepDrawnEyes(const Pairs& pairs) {
  if (!operationsManager_->IsUpdateOfAll()) return false;
  const auto isDirectionTold = [this](int side) {
    const auto has = [&](QOR::RelationType type) { return HasUnrelaxedRelationOfType(side, type); };
    return has(QOR::RelationTypeAngle) || has(QOR::RelationTypeParallel) || has(QOR::RelationTypePerpendicular);
  };
  const bool areRadiiLocked = BaseOf(interaction_)->GetConfigureOptions()->GetLockCircleRadius();
  bool isAnyKept = false;
  std::set<int> bores;  // of two that cannot both stay, the one drawn first does
  for (const RefDefPair& pair : pairs) {
    if (!interaction_->EntityIsProfileEdge(pair.entity)) continue;
    const std::optional<SmoothArc> end = FindRoundEnd(pair.entity);
    // Leaves out the bore of this end as well, so that both give way together. An edge that is no
    // round end goes on and may still have its bore kept.
    if (end && !areRadiiLocked) continue;
    if (const int bore = FindBoreThatStays(*interaction_, pair.entity)) bores.insert(bore);
    // The size is kept only between two straight sides that are not parallel and whose directions
    // no unrelaxed relation settles.
    if (!end || !end->areLines || end->areParallel || std::ranges::any_of(end->sides, isDirectionTold)) continue;
    for (const ConfigureRule& rule : MakeSizeRules(pair)) {
      AddFoundRule(rule);
      isAnyKept = true;
    }
  }
  // Bores come after all size rules, and one shared by several edges is kept once. They do not
  // show in the return value, which speaks of sizes alone.
  for (const int bore : bores) KeepInPlace({bore});
  return isAnyKept;
}

std::vector<ReferenceBase*> ConfigureManager::GetHeldReferences(const Relation& relation) {
  if (!relation.IsLoopOffsetRelation()) return relation.GetReferences();
  std::vector<ReferenceBase*> edges;
  // The pairs (a, b) and (c, d) become a, b, c, d, so each edge of both loops is followed like an
  // ordinary end.
  for (const auto& [first, second] : relation.GetAllOffsetLoopEdgePairs()) edges.insert(edges.end(), {first, second});
  return edges;
}

// What it has found.

OffsetDataArray& ConfigureManager::GetOffsetDataArray() { return connections_->GetOffsetDataArray(); }

// A reference into connections_, which may belong to the caller: changes made through it show
// there. Only GetConfigureConnectionsArray gives a copy.
CoincidentControlDataArray& ConfigureManager::GetCoincidentControlDataArray() {
  return connections_->GetCoincidentControlDataArray();
}

const ReblendChainArray& ConfigureManager::GetReblendChainData() { return connections_->GetReblendChainArray(); }

ChamferChainArray& ConfigureManager::GetChamferChainArray() { return connections_->GetChamferChainArray(); }

void ConfigureManager::GetConfigureConnectionsArray(ConfigureConnectionArray& copy) { copy = *connections_; }

void ConfigureManager::MergeDependentReblendChains() {
  for (const std::vector<int>& chain : coincidentUnders_) connections_->MergeDependentChains(chain);
}

// Which entities it reached.

void ConfigureManager::CollectConfiguredEntities(std::set<int>& entities) {
  // The assignment drops what the caller had in the set. The position given to insert below is a
  // mere hint, and an entity processed in several instances appears once.
  entities = fixedReferences_.GetEntitiesInFixedCache();
  for (const RefDefPair& pair : processedPairs_) entities.insert(entities.end(), pair.entity);
}

void ConfigureManager::CollectUnfixedConfiguredRefDefPairs(PairSet& pairs) {
  pairs.clear();
  std::ranges::copy_if(processedPairs_, std::inserter(pairs, pairs.end()),
                       [&](const RefDefPair& pair) { return !IsRefDefPairFixed(pair); });
}

void ConfigureManager::CollectUnfixedConfiguredEntityRefDefPairs(PairSet& pairs) {
  CollectUnfixedConfiguredRefDefPairs(pairs);
  // Leaves the entities of the part itself, without those seen in an instance.
  std::erase_if(pairs, [](const RefDefPair& pair) { return pair.instance; });
}

bool ConfigureManager::IsFoundDataRelaxed(const ConfigureFoundData& data) const {
  return interaction_->GetFoundDataManager().IsRelaxed(data);
}

// Fixed.

bool ConfigureManager::IsRefDefPairFixed(const RefDefPair& pair) { return fixedReferences_.IsFixed(pair); }

bool ConfigureManager::IsRefDefPairAxisFixed(const RefDefPair& pair) { return fixedAxisReferences_.IsFixed(pair); }

bool ConfigureManager::IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) {
  if (subtype == QOR::RelationSubtypeBoundary) return IsRefDefPairFixed(pair);
  // What is fixed as a whole has its axis fixed too, but not the reverse: a pair in the axis cache
  // alone gives true for the axis and false for the boundary. Other subtypes give false.
  return subtype == QOR::RelationSubtypeAxis && (IsRefDefPairAxisFixed(pair) || IsRefDefPairFixed(pair));
}

void ConfigureManager::GetFixedRefDefPairs(Pairs& pairs) {
  // Held in a local so that begin and end belong to the same set. The assign then replaces what
  // the caller had in the list.
  const PairSet fixed = fixedReferences_.GetFixedRefDefPairs();
  pairs.assign(fixed.begin(), fixed.end());
}

void ConfigureManager::GetFixedAxisRefDefPairs(Pairs& pairs) {
  // Asks the axis cache alone, whereas IsRefDefPairFixedForSubtype also asks the other one for an
  // axis.
  const PairSet fixed = fixedAxisReferences_.GetFixedRefDefPairs();
  pairs.assign(fixed.begin(), fixed.end());
}

// Goes into the boundary cache only, which is enough for the axis as well when asked by subtype.
void ConfigureManager::AddFixedReference(const RefDefPair& pair) { fixedReferences_.AddFixedByConfigure(pair); }

}  // namespace VOVERAD019
