// The configure step: from staged operations to a model of constraints, and what later steps need of it.

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureManagerFactory.h"
#include "configure/ConfigureOptions.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/CurrentModelDataCache.h"
#include "features/FeatureCycles.h"
#include "features/FeatureSort.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/LostAnchors.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/ThreeDSketch.h"
#include "solver/Solver.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/bodies/ReplacementLookup.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/intent/OpenIntent.h"
#include "update/intent/OverdefiningRelationsAndECs.h"
#include "update/intent/Refusals.h"
#include "update/patterns/RepeatedReplacements.h"
#include "update/patterns/UnlikeOccurrences.h"

namespace VOVERAD019 {

// A started operation keeps its model. The light form, for updates without a configure of their own, finds nothing new
// and starts at once.
bool UpdateManager::PrepareAndConfigure(OperationsManager* operations, bool full, QOR::ResultType& result) {
  const AnswerScope answers;
  const Stopwatch stopwatch;
  // Stays at -1 while the configure runs; the measured time replaces it afterwards, on failure
  // too.
  times_.build = -1;
  times_.library = 0;
  result = QOR::ResultTypeSuccess;
  // An edit that has started skips the configure, and the result stays at success.
  bool isConfigured = IsStarted() || ConfigureAnew(operations, full, result);
  // Overrules a configure that reported success, because it may have worked on incomplete answers.
  // An abort keeps its own code, so that it is not taken for a failure.
  if (!answers.AreAllAnswered()) {
    if (result != QOR::ResultTypeAborted) result = QOR::ResultTypeFailed;
    isConfigured = false;
    SetClearGeometricFinderCacheBeforeConfigure(true);  // what was found meanwhile may be less than there is
  }
  times_.build = stopwatch.TimeElapsedSeconds();
  CallStatusHook();
  if (!isConfigured) {
    // A set result is the reason itself. Without one the solver is asked why, and where no solver
    // exists an empty outcome is passed on.
    if (result) {
      TellOfRefusal({RefusedToConfigure(result), result});
    } else {
      TellOfRefusal(edit_ && edit_->solver ? WhyNotConfigured(*edit_->solver) : StepOutcome());
    }
    return false;
  }

  // Solving already here turns an edit that has no solution into a refusal, before any later step
  // runs.
  if (full && interaction_->GetConfigureSolveChecking()) {
    const CurrentModelDataCache cache(*interaction_);  // the solver asks of each face what lies beside it
    if (edit_->solver->BringSolutionUpToDate() != SolvedStatus::Solved) {
      TellOfRefusal(WhyNotSolved(*edit_->solver));
      return false;
    }
  }
  if (operations && !operations->IsAnyOperationDrivenByBonds()) edit_->solver->RemoveDrivingDimensionsFromQSN();
  return true;
}

// Creates the solver and a manager, runs the full or the light configure, lets the relax passes
// try again and hands what was learnt to TakeOver. On false, a result of zero means that the
// caller has to ask the solver for the reason.
bool UpdateManager::ConfigureAnew(OperationsManager* operations, bool full, QOR::ResultType& result) {
  // The features of corners are no features to make again.
  const FilterCornerCPFs withoutCorners(*interaction_, true);
  InfoCollector& collector = interaction_->GetInfoCollector();
  // The light form uses the first algorithm whatever the host's options say.
  const QOR::ConfigureAlgorithm algorithm =
      full ? interaction_->GetConfigureOptions()->GetConfigureAlgorithm() : QOR::ConfigureAlgorithm1;
  // Declared outside the block, so that the preparing timers end with the block while the manager
  // lives on.
  std::unique_ptr<ConfigureManagerBase> manager;
  {
    const StageTimer preparing(collector, InfoCollectorType::PreConfigure);
    interaction_->GetProfileModelUtils().Clear();
    RenewLostAnchors(*interaction_);  // the configure looks for references where the model has them
    CreateSolver();
    edit_->overdefining.leftOpen = FindOpenIntent(*interaction_);
    const StageTimer creating(collector, InfoCollectorType::CreateConfigureManager);
    // The manager is given the address of the edit's connections and not a copy, so the edit must
    // stay in place while the manager works.
    manager = CreateConfigureManager(interaction_, this, operations, algorithm, &edit_->connections);
  }
  if (!manager) {  // the host's options name no algorithm
    result = QOR::ResultTypeFailed;
    return false;
  }

  bool isConfigured = false;
  if (full) {
    // The chain stops at the first step that fails, and the steps after it leave their maps
    // unfilled.
    const bool isPrepared =
        ConstructReplacementLookup(operations) && InitialiseProfileData(result) && InitialiseSketchData(result);
    // The replacement lookup reports failure without a code, so one is put in here. The profile
    // and sketch steps set their own.
    if (!isPrepared && !result) result = QOR::ResultTypeFailed;
    state_ = State::Configuring;
    isConfigured = isPrepared && manager->Configure();
  } else {
    // Only a model with patterns has to begin its marks and leave out unlike occurrences; without
    // patterns the light form goes straight to the configure.
    const bool hasPatterns = !BaseOf(interaction_)->GetPatterns().empty();
    const bool isPrepared = !hasPatterns || marks_.BeginConfigure();
    if (!isPrepared) result = QOR::ResultTypeFailed;
    if (isPrepared && hasPatterns && LeaveUnlikeOccurrences(*interaction_, nullptr)) marks_.SetHasForgotten();
    isConfigured = isPrepared && manager->ConfigureFromExistingData();
  }

  const StageTimer finishing(collector, InfoCollectorType::PostConfigure);
  // Taken only where no code is set yet, so that an earlier reason is not overwritten.
  if (!result) result = manager->GetConfigureResult();
  if (full && algorithm == QOR::ConfigureAlgorithm2 && interaction_->GetAutoRelaxOverdefined()) {
    // Set before the relax whether or not the configure succeeded.
    state_ = State::ConfigureFailed;
    // The relax passes receive the owning pointer itself, so code after them must go through it
    // again and not through a reference taken earlier.
    isConfigured = AutoRelaxOverdefinedSystem(operations, manager, isConfigured, result);
  }
  interaction_->GetUnitAccessData().foundDataAffectedByAutoRelax.clear();
  // Stands outside the branch above, so the second algorithm can come here with the host's option
  // for relaxing the whole system switched off.
  if (algorithm == QOR::ConfigureAlgorithm2 && ShouldPerformAutoRelax(*manager)) {
    isConfigured = AutoRelaxOverdefinedRelationsAndECs(manager, isConfigured);
  }
  if (!isConfigured || !TakeOver(*manager, result)) return false;

  if (interaction_->GetBetweenStatusChecking()) {
    // In the light form, relations without found data are made driving here, before the start
    // below.
    if (!full) {
      for (Relation* const relation : interaction_->GetRelations()) {
        if (!relation->GetFoundData()) edit_->solver->SetRelationDriving(relation);
      }
    }
    if (operations) operations->SetNodesForBetweenStatusCheck(*edit_->solver);
  }
  // The light form has no separate start, so the outcome of starting decides its result.
  if (!full) result = Start();
  // A full configure that has come this far counts as done even if the result carries a code.
  return full || !result;
}

// What the manager has learnt and the update needs: the manager ends with the configure. While the host makes tool
// bodies it asks for some of that already.
bool UpdateManager::TakeOver(ConfigureManagerBase& manager, QOR::ResultType& result) {
  // Comes first, so that a cycle among features ends the step before a configured model is stored.
  if (!result && !OrderRecreateFeatures(manager.GetRecreateFeatures(), result)) return false;
  auto configured = std::make_unique<ConfiguredModel>();
  const bool isFirstAlgorithm = edit_->solver->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1;
  // With a code already set, the entity lists stay empty, but the sheet metal data below is still
  // collected.
  if (!result) {
    manager.CollectConfiguredEntities(configured->entities);
    configured->alternateTopologyGroups = manager.GetCoincidentUnders();
    manager.CollectUnfixedConfiguredRefDefPairs(configured->notFixedPairs);
    // The first algorithm hands on its fixed pairs. For the second, the moving entities are worked
    // out from the seeds and the behaviour graph.
    if (isFirstAlgorithm) {
      std::vector<RefDefPair> fixed, fixedAxes;
      manager.GetFixedRefDefPairs(fixed);
      manager.GetFixedAxisRefDefPairs(fixedAxes);
      configured->fixedBoundaryPairs.insert(fixed.begin(), fixed.end());
      configured->fixedAxisPairs.insert(fixedAxes.begin(), fixedAxes.end());
    } else {
      ComputeUpdatedEntities(manager, *configured);
    }
  }
  if (!edit_->solver->GetRigidFeatures().empty()) BuildPureConfiguredRPFRepresentativeFaces(manager, *configured);
  configured->laminarEdgeControls = manager.GetLaminarEdgeControlData();
  configured->sheetMetal = manager.GetSheetMetalRecords();
  if (isFirstAlgorithm) {
    // The first algorithm moves each column by itself.
    for (ContourFlange* const flange : interaction_->GetContourFlanges()) {
      configured->sheetMetal.flangeEditTypes[flange] = QOR::ContourFlangeEditTypeColumn;
    }
  }
  const auto& splitting = manager.GetSplittingVertexToAssociatedEdgesMap();
  // An empty map goes only to a sweep manager that exists already; none is created for it.
  if (edit_->profileSweep || !splitting.empty()) EnsureProfileSweepManager().SetSplittingVertices(splitting);
  // Must come before the evaluation below, which reads the representative faces from the edit.
  edit_->configured = std::move(configured);
  return EvaluateProceduralFeatures(manager, result);
}

// What the edit moves: its seeds and what lies next to them. What else could move comes second.
void UpdateManager::ComputeUpdatedEntities(ConfigureManagerBase& manager, ConfiguredModel& configured) const {
  BXUtils& kernel = interaction_->GetBXUtils();
  Solver& solver = *edit_->solver;
  // The vector keeps the order of first arrival and the set turns repeats away: 7, 9, 7 leaves 7,
  // 9.
  const auto add = [](int entity, std::vector<int>& entities, std::set<int>& known) {
    if (known.insert(entity).second) entities.push_back(entity);
  };
  std::vector<int>&moving = configured.movingEntities, &others = configured.otherEntities;
  // Each list has its own set, so an entity may stand in both the moving and the other entities.
  std::set<int> knownMoving, knownOthers;
  for (const RefDefPair& pair : configured.notFixedPairs) add(pair.entity, others, knownOthers);
  for (const int entity : solver.GetPostSolveEntityTags()) add(entity, others, knownOthers);

  std::vector<RefDefPair> seeds;
  manager.GetSeedData(seeds);
  // Written by IsAbleToMove, whose return value is tested first. Each condition must keep that
  // call in front of the flag, or it would read the answer for the previous entity.
  bool isAble = false;
  for (const RefDefPair& seed : seeds) {
    if (!solver.IsEffectivelyInSolver(seed) || Reference::IsOwnedPointEntity(interaction_, seed.entity)) continue;
    add(seed.entity, moving, knownMoving);
    const bool isMovedEdge = interaction_->EntityIsProfileEdge(seed.entity) && manager.IsEntityRigidlySelected(seed) &&
                             solver.IsAbleToMove(seed, isAble) && isAble;
    // Edges that do not move as a whole give an empty list, so the loop does nothing for them.
    for (const int vertex : isMovedEdge ? kernel.EdgeGetVertices(seed.entity) : std::vector<int>()) {
      const bool isOpenEnd = vertex && kernel.VertexGetSingleOpenEdge(vertex);
      // An open end that the solver does not hold would otherwise be missing from the moving
      // entities, though its edge moves.
      if (isOpenEnd && !solver.IsEffectivelyInSolver({vertex, nullptr})) add(vertex, moving, knownMoving);
    }
  }
  BehaviourGraph& graph = *BehaviourGraph::OfManager(manager);
  // The depths have to be complete before the pairs are grouped by them.
  graph.CompleteGraphDepthsWithBFS();
  for (const auto& [depth, pairs] : graph.GetRefDefPairsByMinDepthToSeeds()) {
    // Depth 0 and depth 1 pass; a pair first reached at depth 2 is left to the other entities.
    if (depth != 0 && depth != 1) continue;
    for (const RefDefPair& pair : pairs) {
      const bool isMoving = solver.IsEffectivelyInSolver(pair) && solver.IsAbleToMove(pair, isAble) && isAble;
      if (isMoving) add(pair.entity, moving, knownMoving);
    }
  }
}

// Widens the reached features to all that depend on them, refuses a cycle and leaves the rest in
// the edit in the order of recreation. An empty list succeeds and changes nothing.
bool UpdateManager::OrderRecreateFeatures(const std::vector<int>& reached, QOR::ResultType& result) {
  if (reached.empty()) return true;
  // What rests on one that is made anew is made anew with it.
  std::vector<int> features = reached;
  // The list grows while it is walked, hence the index instead of an iterator. If 5 rests on 4 and
  // 6 on 5, then 4 alone becomes 4, 5 and in the next turn 4, 5, 6.
  for (std::size_t i = 0; i < features.size(); ++i) {
    std::vector<int> dependents;
    KYMUtils::FindDependentFeatures(interaction_->GetInterfaceVersion(), features[i],
                                    *interaction_->GetFeatureMultipleBodyParameters(features[i]), dependents);
    for (const int dependent : dependents) {
      // Without this test, features that depend on each other would be added without end, and the
      // search for cycles would not be reached.
      if (!std::ranges::count(features, dependent)) features.push_back(dependent);
    }
  }
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::FindRecreateFeatureCycle);
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  if (FindFeatureDependencyCycle(interaction_->GetInterfaceVersion(), features, FeatureDependency::Both,
                                 *interaction_->GetFeatureMultipleBodyParameters(features.front()), cycle, topols)) {
    result = QOR::ResultTypeRecreateCycle;
    return false;
  }
  for (const int feature : features) edit_->recreateFeatures.emplace_back(feature);
  FeatureSort::SortFeaturesInRecreateOrder(interaction_, edit_->recreateFeatures);
  return true;
}

// Nothing to do, as a rule: few operations replace faces.
bool UpdateManager::ConstructReplacementLookup(OperationsManager* operations) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::ConstructReplacementLookup);
  std::vector<int> features, faces;
  std::vector<std::pair<int, QORBody>> surfaces;
  if (!operations) return true;
  // Has to run before the replacement data is read, so that the repeats are part of it.
  RepeatReplacements(*interaction_, *operations);
  if (!operations->GetReplacementData(features, faces, surfaces)) return false;
  if (features.empty() && faces.empty() && surfaces.empty()) {
    // Unlike occurrences are left out even when no face is replaced, but the mark is set only if
    // there were some.
    if (LeaveUnlikeOccurrences(*interaction_, nullptr)) marks_.SetHasForgotten();
    return true;
  }

  bool isRefused = false;
  // A refusal is not told apart here: the caller finds no code and reports a plain failure.
  if (!features.empty() && !EvaluateIncompleteRPFs(features, false, true, isRefused)) return false;
  auto lookup = std::make_unique<ReplacementLookup>(*operations);
  std::map<int, int> toolBodies;
  GetFeatureToToolBodyMapping(toolBodies);
  if (!lookup->BuildReplacementData(*interaction_, toolBodies)) return false;
  if (lookup->HasEntitiesBeingReplaced()) {
    marks_.SetHasForgotten();
    lookup->ProcessFacesForReplacementLimitations(*interaction_);
    // Uses the lookup while it is still owned here; the move into the solver below leaves this
    // pointer empty.
    LeaveUnlikeOccurrences(*interaction_, lookup.get());
    edit_->solver->SetReplacementLookup(std::move(lookup));
  }
  return true;
}

namespace {

// Every body that belongs to an object, with the object.
template <class Kind>
std::map<QORBody, Kind*> MapBodies(const SharedList<Kind*>& objects) {
  std::map<QORBody, Kind*> bodies;
  for (Kind* const object : objects) {
    // If two objects name the same body, the later one in the list wins.
    for (const QORBody& body : object->GetWireBodies()) bodies[body] = object;
  }
  return bodies;
}

}  // namespace

// The first algorithm cannot follow wires into their instances.
bool UpdateManager::CanConfigureInstances(bool (*isWire)(const QORPart& part), QOR::ResultType& result) const {
  const bool isFirst = interaction_->GetConfigureOptions()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm1;
  const bool isFit = !isFirst || std::ranges::none_of(interaction_->GetInstances(), [=](const Instance* instance) {
    return isWire(instance->GetQORPart());
  });
  // Written in both cases, so a success replaces whatever code the caller passed in.
  result = isFit ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAllowed;
  return isFit;
}

// The map is filled before the instances are tested, and stays filled when the test refuses.
bool UpdateManager::InitialiseProfileData(QOR::ResultType& result) {
  edit_->profileBodies = MapBodies(interaction_->GetProfiles());
  return CanConfigureInstances([](const QORPart& part) { return part.GetProfile() != nullptr; }, result);
}

// Runs after the profile step and only if that passed. The sanity checks after the solve walk the
// bodies of this map.
bool UpdateManager::InitialiseSketchData(QOR::ResultType& result) {
  edit_->sketchBodies = MapBodies(interaction_->GetThreeDSketches());
  return CanConfigureInstances([](const QORPart& part) { return part.GetSketch() != nullptr; }, result);
}

// Rigid features that the edit moves, or whose neighbours it moves, need the tool bodies that the host makes.
bool UpdateManager::EvaluateProceduralFeatures(ConfigureManagerBase& manager, QOR::ResultType& result) {
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::EvaluateIncompleteRPFs);
  std::vector<int> features = edit_->solver->GetRigidFeatures();
  for (const auto& [feature, face] : edit_->configured->representativeFaces) features.push_back(feature);
  // An empty list succeeds without a call. A failure is split in two, so that a refusal by the
  // host's callback can be told from another failure.
  const auto evaluate = [&](const std::vector<int>& incomplete) {
    bool isRefused = false;
    if (incomplete.empty() || EvaluateIncompleteRPFs(incomplete, true, false, isRefused)) return true;
    result = isRefused ? QOR::ResultTypeFeatureCallbackFailed : QOR::ResultTypeFailed;
    return false;
  };
  if (!evaluate(features)) return false;
  // The search among neighbours still runs without features of the edit as long as the interaction
  // contains KYM features.
  if (features.empty() && !interaction_->ContainsKYMFeatures()) return true;

  BXUtils& kernel = interaction_->GetBXUtils();
  // Starts with what was evaluated above, so that a feature met again beside a moved face is not
  // evaluated twice.
  std::set<int> evaluated(features.begin(), features.end());
  std::set<int> neighbours;
  RefDefPairSet configured;
  manager.CollectUnfixedConfiguredEntityRefDefPairs(configured);
  for (const RefDefPair& pair : configured) {
    if (!kernel.EntityIsFace(pair.entity)) continue;
    for (const int face : kernel.FaceCollectAdjacentFaces(pair.entity)) {
      // A face seen before yields 0 and drops out below with the faces that have no feature, so
      // the model is asked once for each face.
      const int feature = neighbours.insert(face).second ? interaction_->Model()->TopolGetRigidFeature(face) : 0;
      if (!feature || !evaluated.insert(feature).second) continue;
      // Neighbours are evaluated one at a time, and the first failure ends the step with the code
      // that the lambda has set.
      if (!evaluate({feature})) return false;
    }
  }
  return true;
}

}  // namespace VOVERAD019
