// The way of a configure: what is prepared, what the library does, and what is learnt from it.

#include "configure/algorithm2/ConfigureManager2.h"

#include <algorithm>
#include <set>
#include <utility>

#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/OrtholockFaceExcluder.h"
#include "configure/algorithm2/AngleRules.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConicsWithChangeableRho.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/DetachMode.h"
#include "configure/algorithm2/Expansion.h"
#include "configure/algorithm2/FixedLinePlanarDragAdjudicator.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/TippingRulePrioritiser.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "features/patterns/MirrorManager.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Runs one configure from start to end. Configure calls ConfigurePreVRM to turn the staged
// operations into seeds and solver data, then the solver's own VRMConfigure, then ConfigurePostVRM
// to gather what came of it. The seed pairs are collected once, given to the behaviour graph, and
// completed and expanded in ExpandSeeds. A preparation step that fails ends the preparation, and
// configureResult_ holds the reason where a step has one to give. The steps are built with a
// reference to this manager and in the order in which the header declares them, so the graph has
// to be declared before the prioritiser that takes it.
ConfigureManager2::ConfigureManager2(Interaction* interaction, UpdateManager* updateManager,
                                     OperationsManager* operationsManager, ConfigureConnectionArray* connections)
    : ConfigureManagerBase(interaction, updateManager, operationsManager),
      mirrorManager_(std::make_unique<MirrorManager>(*interaction)),
      graph_(std::make_unique<BehaviourGraph>(*this)),
      prioritiser_(std::make_unique<TippingRulePrioritiser>(*graph_)),
      expansion_(std::make_unique<Expansion>(*this)),
      find_(std::make_unique<ConfigureFind>(*this)),
      relations_(std::make_unique<ConnectedRelations>(*this)),
      topology_(std::make_unique<ConnectedTopology>(*this)),
      features_(std::make_unique<ConnectedFeatures>(*this)),
      structures_(std::make_unique<ConnectedStructures>(*this)),
      sheetMetalSteps_(std::make_unique<ConnectedSheetMetal>(*this)),
      profiles_(std::make_unique<ConnectedProfiles>(*this)),
      generators_(std::make_unique<RuleGenerators>(*this)),
      tipping_(std::make_unique<TippingRules>(*this)),
      angles_(std::make_unique<AngleRules>(*this)),
      detachMode_(std::make_unique<DetachMode>(*this)),
      purity_(std::make_unique<PurityManager>(*this, connections)) {
  // A manager can be built without a solver, so the algorithm is set only where there is one.
  if (solver_) solver_->SetConfigureAlgorithm(QOR::ConfigureAlgorithm2);
  InitialiseCachedData();
  ReleaseReshapedBodies();
}

// Defaulted here and not in the header, which only forward declares the steps: a unique_ptr needs
// the complete type to delete what it holds.
ConfigureManager2::~ConfigureManager2() = default;

// A coordinate system holds its body together, unless the edit is to give that another shape: new surfaces, or a
// relation between places of its own.
void ConfigureManager2::ReleaseReshapedBodies() {
  // Called from the constructor, where the operations manager may still be null.
  if (bodyCoordinateSystems_.empty() || !operationsManager_) return;
  std::vector<int> reshaped;
  operationsManager_->GetNonBlendFaces(reshaped);
  for (const Relation* const relation : operationsManager_->GetRelationsAdded()) {
    // The instance is part of the key. A relation with both ends on one body in one instance gives
    // one owner, so that body is released; the same body in two instances gives two owners, and
    // the body keeps its coordinate system.
    std::set<std::pair<QORBody, const Instance*>> owners;
    for (const ReferenceBase* const end : relation->GetReferences()) {
      owners.emplace(interaction_->EntityGetParentBody(end->GetEntityTag()), end->GetInstance());
    }
    if (owners.size() == 1) reshaped.push_back(relation->GetReferences().front()->GetEntityTag());
  }
  // Several faces can lie on one body; erasing it again does nothing.
  for (const int face : reshaped) bodyCoordinateSystems_.erase(interaction_->EntityGetParentBody(face));
}

// True when the library succeeded, its results were recorded and configureResult_ is still unset.
// Also true when nothing is seeded, and then the library is not called at all.
bool ConfigureManager2::Configure() {
  const Stopwatch stopwatch;
  InfoCollector& collector = interaction_->GetInfoCollector();
  const StageTimer timer(collector, InfoCollectorType::Configure);
  if (updateManager_) updateManager_->SetState(UpdateManagerState::Configuring);
  // Provisional: ConfigurePostVRM replaces it with what the library's result allows.
  solver_->SetVRMConfigureStatusIsAvailable(true);
  ClearRecordsOfLastConfigure();

  // This object lives until the method returns, so it spans the preparation, the library's run and
  // the recording, early returns included.
  const DetachMode::SettingsScope settings(*detachMode_);
  const Prepared prepared = ConfigurePreVRM();
  collector.SetConfigurePreVRMTime(stopwatch.TimeElapsedSeconds());
  // VRMConfigure is not reached on this path, so the solver is told here that the configure is
  // over. Failed and Nothing both come this way, and only Nothing counts as a success.
  if (prepared != Prepared::Ready) {
    solver_->EndVRMConfigure();
    return prepared == Prepared::Nothing;
  }

  const DimSysConfigureResult result = solver_->VRMConfigure();
  if (result == DimSysConfigureResultAborted) configureResult_ = QOR::ResultTypeAborted;
  const bool isRecorded = ConfigurePostVRM(result);
  // The outcome of the trial step is not looked at: success is still judged by the result that the
  // library gave before it.
  if (result == DimSysConfigureResultFailedOverDefined) operationsManager_->SolveTrialStep(*solver_);
  // A callback can set configureResult_ while the library runs, for instance when the host stops
  // it, so success from the library alone is not enough.
  const bool isConfigured = isRecorded && Solver::IsConfigureResultSuccess(result) && !configureResult_;
  ReportConfigureResultsForTest();
  CountInTest(isConfigured, stopwatch.TimeElapsedSeconds());
  return isConfigured;
}

// Before the library: the solver gets the staged operations and all that their seeds hang on.
ConfigureManager2::Prepared ConfigureManager2::ConfigurePreVRM() {
  // IsSupported has to come first: it is the test for a null operations manager, which all that
  // follows uses without asking again.
  if (!IsSupported() || !PrepareSolver()) return Prepared::Failed;
  SetOperationSeeds();
  Pairs seeds;
  GetSeedData(seeds);
  AddInitialSeedEntities(seeds);
  operationsManager_->GetChangeableRhoConics(excludedFromSolverRules_);
  if (!AreOperationsReady()) return Prepared::Failed;

  std::vector<int> seedFeatures;
  operationsManager_->GetSeedCPFs(seedFeatures);
  // Both lists must be empty. An operation may seed only a feature and no entity, and that is
  // still something to configure.
  if (initialSeedEntities_.empty() && seedFeatures.empty()) return Prepared::Nothing;

  purity_->InitialiseFromOperationSeeds();
  // The graph gets the seeds as they are now. What ExpandSeeds appends to its own copy later does
  // not reach it through this call.
  graph_->AddInitialSeeds(seeds);
  if (!PrepareModelData()) return Prepared::Failed;
  // Stops at the first feature that cannot be followed; without seed features the answer is true.
  const bool isFollowed = std::ranges::all_of(
      seedFeatures, [this](int feature) { return features_->ProcessComplexProceduralFeature(feature); });
  if (!isFollowed) return Prepared::Failed;
  profiles_->GetConicsWithChangeableRho().PopulateFromOperationSeeds();
  // Detach mode replaces the whole of ExpandSeeds, so mirrors, scaled entities and the rules for
  // changed angles are not prepared there. The seeds are moved away and must not be used after
  // this line.
  const bool isExpanded = detachMode_->IsOn() ? detachMode_->AddDetachModeData() : ExpandSeeds(std::move(seeds));
  return isExpanded ? Prepared::Ready : Prepared::Failed;
}

bool ConfigureManager2::IsSupported() {
  if (configureResult_ || !operationsManager_) return false;
  const QOR::GeometricFindAlgorithm find = GetGeometricFindAlgorithm();
  // The 2D profile solver works with just two settings, no geometric find or the one based on
  // equivalence classes; with any other it ends as not allowed. Other solver types take every
  // setting.
  const bool isSupported = interaction_->GetProfileSolverType() != QOR::ProfileSolverType2D ||
                           find == QOR::GeometricFindAlgorithmNone ||
                           find == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  if (!isSupported) configureResult_ = QOR::ResultTypeNotAllowed;
  return isSupported;
}

// What the library is to drive comes last: without it nothing would move, and that counts as a success.
bool ConfigureManager2::PrepareSolver() {
  interaction_->GetRelationshipFinder().Initialise(*interaction_->GetGeometricFindOptions());
  solver_->TestResetSolverResult();
  // No result is set here on failure, unlike the refusal of late data below.
  if (!solver_->PreVRMConfigure(*this)) return false;
  solver_->CreateBodyStars(interaction_->GetInstances());
  operationsManager_->CalculateDominantPlateSides(*this);

  LendNotchBlendLabels();
  operationsManager_->AddSolverData(*solver_);
  // Late data follows the ordinary data of the operations, and a refusal is reported to the host
  // as an edit that is not allowed.
  if (!operationsManager_->AddLateSolverData(*solver_)) {
    configureResult_ = QOR::ResultTypeNotAllowed;
    return false;
  }
  return interaction_->DeleteOrphanUnderOnlyFeatures();
}

namespace {

// Each seed of these moves by itself.
bool IsSeededByList(QOR::OperationType type) {
  // For these types SetOperationSeeds marks nothing as rigidly selected; their seeds still come
  // through GetSeedData. A new operation type that is not listed is treated as moving one rigid
  // group.
  switch (type) {
    case QOR::OperationTypeDragCircularFacePatternSpacing:
    case QOR::OperationTypeDragRectangularFacePatternXSpacing:
    case QOR::OperationTypeDragRectangularFacePatternYSpacing:
    case QOR::OperationTypeDragOffsetFaces:
    case QOR::OperationTypeDragShellThickness:
    case QOR::OperationTypeChangeSheetMetalThickness:
    case QOR::OperationTypeEditFacePattern:
      return true;
    default:
      return false;
  }
}

}  // namespace

void ConfigureManager2::LendNotchBlendLabels() {
  if (!updateManager_) return;
  // The cache is given an address and not a copy, so the labels have to stay where the update
  // manager keeps them while the cache uses them.
  interaction_->GetModelDataCache()->SetTemporaryNotchBlendLabelManager(&updateManager_->GetNotchBlendLabels());
}

void ConfigureManager2::SetOperationSeeds() {
  // The type of the first operation decides all that follows, so without one there is nothing to
  // set.
  if (!operationsManager_->GetFirstOperation()) return;
  Pairs pairs;
  // A scale edit marks its seeds as effectively selected, not as rigid: they change size and do
  // not move as one.
  if (operationsManager_->GetFirstOperationType() == QOR::OperationTypeDragScaleValue) {
    operationsManager_->GetSeedData(pairs);
    SetEffectivelySelectedRefDefPairs(pairs);
  } else if (!IsSeededByList(operationsManager_->GetFirstOperationType())) {
    operationsManager_->GetRigidGroupRefDefPairs(pairs);
    TestSetEntitiesAsRigidlySelected(pairs);
  }
}

bool ConfigureManager2::AreOperationsReady() {
  if (operationsManager_->HaveValidRigidGroups()) return true;
  // Only chooses the reason: an empty selection is told apart from one that cannot be used. The
  // configure fails either way.
  const bool isNothingSelected = interaction_->IsSelectionEmpty();
  configureResult_ = isNothingSelected ? QOR::ResultTypeNothingSelected : QOR::ResultTypeNotSelectable;
  return false;
}

// Blends and plates that the edit changes, and what was found before.
bool ConfigureManager2::PrepareModelData() {
  if (!topology_->DetermineBlendExclusionsAndRibbonBreakers()) return false;
  LendNotchBlendLabels();  // the cache may be a new one
  structures_->PrePopulateModelDataCacheForPatternSpacingEdits();
  interaction_->GetProfileModelUtils().Clear();
  interaction_->GetFoundDataManager().ReInitialise();
  MapInteractionRules();
  selectedEntities_ = GetSelectedEntityTags();

  if (interaction_->GetUseBlendRadiusChangeBehaviourControl()) {
    const Stopwatch stopwatch;
    const bool isBuilt = BuildBlendRadiusChangeData();
    // Noted before the outcome is tested, so that a build that fails is timed as well.
    interaction_->GetInfoCollector().SetBuildBlendRadiusChangeDataTime(stopwatch.TimeElapsedSeconds());
    if (!isBuilt) {
      configureResult_ = QOR::ResultTypeAborted;
      return false;
    }
  }
  return features_->SetPlatesChangingRadius();
}

bool ConfigureManager2::ExpandSeeds(Pairs seeds) {
  ortholockFaceExcluder_->RequestRebuildAndClearExcludedList();
  // Done before scaled entities are appended, so the excluder starts from the seeds of the
  // operations alone.
  if (interaction_->GetConfigureOptions()->GetOrthoLockingMode() == QOR::OrthoLockingModeLocalXYZRelationshipBased) {
    InitialiseOrtholockExcluderSeeds(seeds);
  }
  sheetMetalSteps_->DetermineContourFlangeEdits();
  // The order counts: when the mirrors fail, the effective selection is not computed.
  if (!find_->FindGeometricMirrors() || !expansion_->ComputeEffectivelySelectedEntities()) return false;
  if (operationsManager_->GetFirstOperationType() == QOR::OperationTypeDragScaleValue) {
    // All that scales along is expanded too. With 2 seeds and 3 scaled entries the list becomes 5
    // long; an entry in both is not removed.
    seeds.insert(seeds.end(), effectivelyScaled_.begin(), effectivelyScaled_.end());
  }
  // Takes the completed list, so it must stay below the insertion above.
  profiles_->CollectAndSetHeightLockedBcurveEntities(seeds);
  if (!sheetMetalSteps_->ProcessSelectedWrapCuts()) return false;

  // Emptied before the expansion, so that no points of an earlier configure stay among those of
  // this one.
  interaction_->GetUnitAccessData().planarAngleRelationRotationPoints.clear();
  interaction_->ModelDataCacheSetAllowAdditionalExpansion(true);
  profiles_->AddCylinderHeightConstructions();
  // The list can be empty when only features were seeded; that is no failure, and the rules below
  // are still defined.
  if (!seeds.empty() && !expansion_->ExpandData(seeds)) return false;

  Pairs rigidGroup;
  operationsManager_->GetRigidGroupRefDefPairs(rigidGroup);
  FixedLinePlanarDragAdjudicator adjudicator(*this);
  // The rigid collections belong to the expansion, so this check has to follow ExpandData. Both
  // conditions are needed to fail: the case must call for a decision, and the decision must go
  // against the fixed line.
  if (adjudicator.IsAdjudicationRequired(expansion_->GetRigidCollections(), rigidGroup) &&
      adjudicator.IsFixedLineSelectionFailure(rigidGroup)) {
    return false;
  }
  angles_->DefineRulesForChangedAngles();
  relations_->DefineRulesForNewOperationRelationsAndECs();
  structures_->KeepAnchors();
  return true;
}

// After the library. What it has found stays for the host even when it failed.
bool ConfigureManager2::ConfigurePostVRM(DimSysConfigureResult result) {
  const StageTimer whole(interaction_->GetInfoCollector(), InfoCollectorType::PostConfigureModel);
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::PostVRMConfigure);
  // Accepted and success are two separate tests. This status decides further down whether the
  // rigidity of thickness faces is recorded, while the reached entities and the purity of
  // connections go by success.
  solver_->SetVRMConfigureStatusIsAvailable(Solver::IsConfigureResultAccepted(result));
  const bool isConfigured = Solver::IsConfigureResultSuccess(result);
  purity_->SetConfigureConnectionsConfiguredStatus(isConfigured);
  if (isConfigured) CollectReached();
  interaction_->GetRelationshipFinder().GetGeometricFinder()->ClearFoundObjects();
  tipping_->UpdateTippingVerticesAfterConfigure();
  operationsManager_->SetNodesForBetweenStatusCheck(*solver_);
  solver_->ProcessNonconfiguredBonds();

  // Kept and returned at the end, not acted on at once, so that the remaining records are still
  // made when this one fails.
  const bool isRecorded = CreateOrUpdateFoundDataAndRules();
  if (solver_->GetVRMConfigureStatusIsAvailable()) RecordThicknessFaceRigidity();
  interaction_->GetUnitAccessData().behaviourGraphEntityDepths = graph_->DebugGetEntitiesDepth();
  angles_->RecordRotationPoints();
  purity_->SetConnectionRigidity();
  return isRecorded;
}

}  // namespace VOVERAD019
