// The configure by the library, and what it asks meanwhile. Whoever configures answers; without one nothing hinders the
// library.

#include <algorithm>

#include "configure/ConfigureEmulationRecord.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

QOR::ConfigureAlgorithm Solver::GetConfigureAlgorithm() const {
  // A set override wins, and the interaction is then not consulted.
  return configureAlgorithm_ ? *configureAlgorithm_
                             : BaseOf(interaction_)->GetConfigureOptions()->GetConfigureAlgorithm();
}

// Has to precede VRMConfigure, which does not itself clear a stop left from an earlier run. Just
// the address of the handler is kept, so the handler must live as long as questions can come.
bool Solver::PreVRMConfigure(ConfigureCallbackHandler& handler) {
  configureCallbackHandler_ = &handler;
  solverResult_ = {};
  isConfigureStopped_ = false;
  return true;
}

DimSysConfigureResult Solver::VRMConfigure() {
  if (IsConfigureStoppedAt(QOR::CodePositionBeforeLibraryConfigure)) {
    // The closing step runs on this early way out as well as after a full configure.
    EndVRMConfigure();
    return DimSysConfigureResultAborted;
  }
  if (QOR::StaticData::GetQuaSenJournalling()) LabelNodesForJournal();
  // Aborted stands while the library works, so whatever reads the member meanwhile, or after an
  // exception, does not find the result of an earlier run.
  vrmConfigureResult_ = DimSysConfigureResultAborted;
  const Stopwatch stopwatch;
  vrmConfigureResult_ = dimSys_->Configure();
  if (interaction_) BaseOf(interaction_)->GetInfoCollector().SetConfigureModelTime(stopwatch.TimeElapsedSeconds());
  EndVRMConfigure();
  // The return value is not needed because the stop is kept in the flag. A stop noted at some
  // other position during the configure counts too: the caller then gets Aborted, while the member
  // keeps the library's own result.
  IsConfigureStoppedAt(QOR::CodePositionAfterLibraryConfigure);
  return isConfigureStopped_ ? DimSysConfigureResultAborted : vrmConfigureResult_;
}

bool Solver::IsConfigureStoppedAt(int position) {
  const bool isStopped = QOR::StaticData::IsStoppedAt(position);
  // The flag is only raised here, so a later position that does not stop cannot undo an earlier
  // stop.
  if (isStopped) isConfigureStopped_ = true;
  return isStopped;
}

bool Solver::IsConfigureResultSuccess(DimSysConfigureResult result) {
  // Having no driving dimension counts as success, not as failure.
  return result == DimSysConfigureResultSucceeded || result == DimSysConfigureResultNoDrivingDimension;
}

bool Solver::IsConfigureResultAccepted(DimSysConfigureResult result) {
  // Wider than success: an over-defined outcome is accepted as well.
  return IsConfigureResultSuccess(result) || result == DimSysConfigureResultFailedOverDefined;
}

// Puts a question to the handler and returns whether to go on; without a handler the answer is
// yes. Labels are renewed after the answer, as answering can bring in nodes that the journal has
// not named yet.
template <class Question>
bool Solver::AskConfigureHandler(Question question) {
  const bool goesOn = !configureCallbackHandler_ || question(*configureCallbackHandler_);
  if (QOR::StaticData::GetQuaSenJournalling()) LabelNodesForJournal();
  return goesOn;
}

// One node can stand for several entities.
bool Solver::AddSupportsForRefDefPair(const RefDefPair& pair) {
  return AskConfigureHandler([&](ConfigureCallbackHandler& handler) {
    if (!handler.AddSupportsFromRefDefPair(pair)) return false;
    // The geometry is looked up after the handler has answered for the pair, so one made by that
    // answer is found. With tag 5 and equivalents 5, 7 and 9, asking for 5 leads to calls for 5, 7
    // and 9 with the same instance. The first refusal ends the round.
    const Geometry* const geometry = FindGeometry(pair, false);
    if (!geometry) return true;
    const std::set<int> equivalents = geometry->GetEquivalentEntities();  // supports can add more
    return std::ranges::all_of(equivalents, [&](int entity) {
      return entity == geometry->GetEntityTag() || handler.AddSupportsFromRefDefPair({entity, pair.instance});
    });
  });
}

bool Solver::AddDirectConditionsFromRefDefPair(const RefDefPair& pair) {
  return AskConfigureHandler([&](auto& handler) { return handler.AddDirectConditionsFromRefDefPair(pair); });
}

bool Solver::AddSupportsFromInstance(Instance* instance) {
  return AskConfigureHandler([&](auto& handler) { return handler.AddSupportsFromInstance(*instance); });
}

bool Solver::AddSupportsFromPatternOccurrence(Pattern* pattern, int occurrence) {
  return AskConfigureHandler(
      [&](auto& handler) { return handler.AddSupportsFromFacePatternOccurrence(*pattern, occurrence); });
}

bool Solver::AddToVRMEmulator(GNode* node) {
  // The result tells whether an emulator is there, not what it did with the node.
  if (vrmEmulator_) vrmEmulator_->AddNode(node);
  return vrmEmulator_ != nullptr;
}

// Entities of a group go with its sets.
void Solver::GetConfiguredEntities(PairSet& configured, PairSet& notConfigured) const {
  // Both sets are added to without being cleared. A pair that has geometry and is also in groups
  // is entered once for each, so it can end up in both sets.
  for (const auto& [pair, geometry] : geometries_) (geometry->IsConfigured() ? configured : notConfigured).insert(pair);
  for (const auto& [pair, groups] : entityGroups_) {
    for (const EntityGroup* const group : groups) {
      // One configured set is enough to count the whole group, with all its pairs, as configured.
      const bool isConfigured = std::ranges::any_of(group->GetSets(), [](Set* set) { return set->IsConfigured(); });
      const PairSet& pairs = group->GetRefDefPairs();
      (isConfigured ? configured : notConfigured).insert(pairs.begin(), pairs.end());
    }
  }
}

bool Solver::EntityIsChangeable(const RefDefPair& pair) const {
  const Geometry* const geometry = FindGeometry(pair, false);
  if (!geometry || geometry->GetGeometryPurpose() != GeometryPurpose::Ordinary) return false;
  const DimSysGNodeStatus status = dimSys_->GetStatus(geometry);
  // The test excludes four statuses and lets the rest through, so a status added later would count
  // as changeable until it is listed here.
  return status != DimSysGNodeStatusFixed && status != DimSysGNodeStatusWellDefined &&
         status != DimSysGNodeStatusOverDefined && status != DimSysGNodeStatusNotChanged;
}

// Whatever can move is configured too.
void Solver::ComputeChangeableEntities(PairSet& configured, PairSet& changeable) {
  configured.clear();
  changeable.clear();
  // Keeps changeable a subset of configured: a pair able to move goes into both, even when it was
  // not reported as configured.
  const auto add = [&](const RefDefPair& pair, bool isAble, bool isConfigured) {
    if (isAble) changeable.insert(pair);
    if (isAble || isConfigured) configured.insert(pair);
  };
  for (const auto& [pair, geometry] : geometries_) {
    bool isConfigured = false;
    const bool isAble = geometry->IsAbleToMove(&isConfigured);
    add(pair, isAble, isConfigured);
  }
  for (const auto& [pair, groups] : entityGroups_) {
    // Geometry has already answered for this pair, and its answer takes precedence over that of
    // the groups.
    if (geometries_.contains(pair)) continue;
    bool isAble = false, isConfigured = false;
    // The return value is left aside; the flags still hold what the groups that did answer
    // reported.
    IsAbleToMove(groups, isAble, &isConfigured);
    add(pair, isAble, isConfigured);
  }
}

}  // namespace VOVERAD019
