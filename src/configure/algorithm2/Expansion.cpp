// The steps that every pair goes through, and the rules that follow.

#include "configure/algorithm2/Expansion.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedFeatures.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedSheetMetal.h"
#include "configure/algorithm2/ConnectedStructures.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/InfoCollector.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;
using AddTime = bool (InfoCollector::*)(double, bool);

// Times one stage, which runs before the library configures and while it does.
class ExpansionTimer {
 public:
  ExpansionTimer(ConfigureManager2& manager, AddTime addTime) : manager_(manager), addTime_(addTime) {}
  ~ExpansionTimer() {
    const bool isInLibrary = manager_.GetSolver() && manager_.GetSolver()->GetDimSys().IsConfigureActive();
    (BaseOf(manager_.GetInteraction())->GetInfoCollector().*addTime_)(stopwatch_.TimeElapsedSeconds(), isInLibrary);
  }
  ExpansionTimer(const ExpansionTimer&) = delete;
  ExpansionTimer& operator=(const ExpansionTimer&) = delete;

 private:
  ConfigureManager2& manager_;
  const AddTime addTime_;
  const Stopwatch stopwatch_;
};

}  // namespace

bool Expansion::ExpandData(const Pairs& seeds) {
  const ExpansionTimer timer(manager_, &InfoCollector::IncrementExpandDataTime);
  if (BaseOf(interaction_).GetOperationDetachMode() == QOR::OperationDetachModeOn) {
    expanded_.insert(seeds.begin(), seeds.end());
    return true;
  }
  const Pairs filtered = FilterSeeds(seeds);
  if (filtered.empty()) return true;
  if (!manager_.IsPropagatingOnly()) {
    const ExpansionTimer deciding(manager_, &InfoCollector::IncrementExpandDeterminePatternbehaviourTime);
    manager_.Structures().DeterminePatternBehaviour(filtered);
  }

  Pairs pairs;
  bool isDone = PropagateRigidlyAndScalably(filtered, pairs);
  if (isDone) {
    const ExpansionTimer finding(manager_, &InfoCollector::IncrementExpandFindECsTime);
    isDone = manager_.Find().FindEquivalenceClassesAndRelations(pairs);
  }
  if (isDone) {
    const ExpansionTimer purifying(manager_, &InfoCollector::IncrementExpandPureTime);
    isDone = manager_.Purity().ExpandPure(pairs);
  }
  isDone = isDone && std::ranges::all_of(pairs, [this](const RefDefPair& pair) { return ExpandPair(pair); });
  if (isDone) GenerateRules(pairs);
  expanded_.insert(pairs.begin(), pairs.end());
  expanded_.insert(filtered.begin(), filtered.end());
  return isDone;
}

// Faces that mirror each other across a plane through a seed come with it.
Pairs Expansion::FilterSeeds(const Pairs& seeds) const {
  Pairs filtered;
  std::ranges::copy_if(seeds, std::back_inserter(filtered),
                       [this](const RefDefPair& seed) { return !IsExpanded(seed); });
  Pairs mirrored;
  for (const RefDefPair& seed : filtered) {
    const Pairs faces = manager_.Relations().AddSelfSymmetricFacesFromSymmetryPlane(seed);
    mirrored.insert(mirrored.end(), faces.begin(), faces.end());
  }
  filtered.insert(filtered.end(), mirrored.begin(), mirrored.end());
  return filtered;
}

// Each pair once: it can be reached both ways.
bool Expansion::PropagateRigidlyAndScalably(const Pairs& seeds, Pairs& reached) {
  const ExpansionTimer timer(manager_, &InfoCollector::IncrementExpandRigidTime);
  Pairs all;
  const bool isDone = std::ranges::all_of(seeds, [&](const RefDefPair& seed) {
    if (!ExhaustiveRigidAndInstancePropagation(seed, all)) return false;
    ExhaustiveScalablePropagation(seed, all);
    return true;
  });
  PairSet met;
  std::ranges::copy_if(all, std::back_inserter(reached),
                       [&](const RefDefPair& pair) { return !IsExpanded(pair) && met.insert(pair).second; });
  return isDone;
}

// Steps that cannot fail are always done, and some need that all before them succeeded.
bool Expansion::ExpandPair(const RefDefPair& pair) {
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionExpansionPair)) {
    manager_.SetConfigureResult(QOR::ResultTypeAborted);
    return false;
  }
  using Timer = InfoCollector;
  bool isDone = true;
  const auto always = [&](AddTime addTime, const auto& step) {
    const ExpansionTimer timer(manager_, addTime);
    step();
  };
  const auto unlessFailed = [&](AddTime addTime, const auto& step) {
    if (isDone) always(addTime, [&] { isDone = step(); });
  };
  const int entity = pair.entity;
  ConnectedRelations& relations = manager_.Relations();
  ConnectedTopology& topology = manager_.Topology();
  ConnectedFeatures& features = manager_.Features();
  ConnectedStructures& structures = manager_.Structures();
  ConnectedSheetMetal& sheetMetal = manager_.SheetMetal();
  ConnectedProfiles& profiles = manager_.Profiles();

  unlessFailed(&Timer::IncrementExpandAddCPFTime,
               [&] { return features.AddConnectedComplexProceduralFeatureData(entity); });
  unlessFailed(&Timer::IncrementExpandAddRelationTime, [&] { return relations.AddConnectedRelationData(pair); });
  unlessFailed(&Timer::IncrementExpandAddDimensionTime, [&] { return relations.AddConnectedDimensionData(pair); });
  always(&Timer::IncrementExpandRelationEndDataTime, [&] { relations.AddConnectedRelationEndData(pair); });
  always(&Timer::IncrementExpandAddMirrorDataTime, [&] { structures.AddConnectedMirrorData(pair); });
  if (!manager_.IsPropagatingOnly()) {
    always(&Timer::IncrementExpandAddRuleTime, [&] { relations.AddConnectedRuleData(pair); });
  }
  always(&Timer::IncrementExpandAddOffsetTime, [&] { topology.AddConnectedOffsetData(entity); });
  always(&Timer::IncrementExpandAddBlendTime, [&] { topology.AddConnectedBlendData(entity); });
  unlessFailed(&Timer::IncrementExpandAddChamferTime, [&] { return topology.AddConnectedChamferData(entity); });
  always(&Timer::IncrementExpandAddTopologicalTime, [&] { topology.AddConnectedTopologicalData(entity); });
  always(&Timer::IncrementExpandAddVirtualVertexTime, [&] { topology.AddConnectedVirtualVertexData(pair); });
  always(&Timer::IncrementExpandAddParametricCurveTime, [&] { ExpandParametricCurve(pair); });
  always(&Timer::IncrementExpandAddLoopTime, [&] { topology.AddConnectedLoopData(pair); });
  always(&Timer::IncrementExpandAddRPFTime, [&] { features.AddConnectedRigidRPFData(pair); });
  always(&Timer::IncrementExpandAddCoiUndersTime, [&] { topology.AddConnectedCoiUnders(entity, false); });
  if (isDone) always(&Timer::IncrementExpandAddECTime, [&] { relations.AddConnectedEquivalenceClassData(pair); });
  always(&Timer::IncrementExpandAddPatternTime, [&] { structures.AddConnectedPatternData(entity); });
  always(&Timer::IncrementExpandAddProfileEdgeHeightConstructionTime,
         [&] { profiles.AddConnectedProfileEdgeHeightConstruction(entity); });
  always(&Timer::IncrementExpandAddCylinderHeightConstructionTime,
         [&] { profiles.AddConnectedCylinderHeightConstruction(entity); });
  always(&Timer::IncrementExpandAddCentrePointTime, [&] { topology.AddConnectedCentrePoints(pair); });
  always(&Timer::IncrementExpandAddCoincidentPointTime, [&] { topology.AddConnectedCoincidentPoints(pair); });
  profiles.AddConnectedEllipseKeepShapeConstruction(entity);
  profiles.AddConnectedConicBlendVirtualVertices(pair);
  profiles.AddConnectedOffsetCurveData(entity);
  unlessFailed(&Timer::IncrementExpandAddSectionTime, [&] { return structures.AddConnectedSectionData(pair); });
  unlessFailed(&Timer::IncrementExpandAddSheetMetalTime, [&] { return sheetMetal.AddConnectedSheetMetalData(pair); });
  ExpandScaledEdge(pair);
  always(&Timer::IncrementExpandAddSlotdogTime, [&] { sheetMetal.AddConnectedSlotdogData(pair); });
  return isDone && !manager_.GetConfigureResult();
}

// A curve through points that something holds.
void Expansion::ExpandParametricCurve(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  Object* curve = nullptr;
  int point = 0;
  for (Object* const user : reference->GetObjects()) {
    if (const auto* const control = dynamic_cast<ControlPoint*>(user)) {
      curve = control->GetOwnerEntityReference();
      point = control->GetVirtualPointTag();
    } else if (const auto* const interpolated = dynamic_cast<InterpolationPoint*>(user)) {
      curve = interpolated->GetOwnerEntityReference();
      point = interpolated->GetVirtualPointTag();
    }
  }
  if (!curve || !manager_.Purity().QueryEntityImpurity(point)) return;
  if (!curvesWithGeometry_.insert(curve->GetTag()).second) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ReferenceGeometry, .object = curve});
}

// Edges that scale. The library has none of other shapes.
void Expansion::ExpandScaledEdge(const RefDefPair& pair) {
  const EntityClass kind = kernel_.EntityGetGeometryClass(pair.entity);
  if (!manager_.IsEffectivelySelected({pair.entity, nullptr})) {
    if (kind == EntityClass::Point) manager_.Topology().AddConnectedScaledVertexData(pair.entity);
    return;
  }
  if (!manager_.Purity().IsScaledEdgeConnectionImpure(pair.entity)) return;
  const bool isScalable =
      kind == EntityClass::Line || kind == EntityClass::Circle ||
      (kind == EntityClass::Bcurve && manager_.Profiles().ShouldAddProfileBcurveHeightConstruction(pair.entity));
  if (isScalable) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ScaledEdgeOrVertex, .entity = pair.entity});
  } else {
    manager_.SetConfigureResult(QOR::ResultTypeNotAllowed);
  }
}

void Expansion::GenerateRules(const Pairs& pairs) {
  const ExpansionTimer timer(manager_, &InfoCollector::IncrementExpandGenerateRulesTime);
  const auto run = [&](AddTime addTime, const auto& generate) {
    const ExpansionTimer generating(manager_, addTime);
    generate();
  };
  RuleGenerators& generators = manager_.Generators();
  const bool isComplete = manager_.GeneratesBehaviourRules();
  if (isComplete) {
    run(&InfoCollector::IncrementExpandInternalFreedomRulesTime,
        [&] { generators.GenerateInternalFreedomRules(pairs); });
  }
  run(&InfoCollector::IncrementExpandCantedRulesTime, [&] { generators.GenerateCantedRules(pairs); });
  if (!isComplete) return;

  run(&InfoCollector::IncrementExpandTippingRulesTime, [&] { manager_.Tipping().GenerateTippingRules(pairs); });
  run(&InfoCollector::IncrementExpandBlendRadiusChangeRulesTime, [&] {
    for (const RefDefPair& pair : pairs) {
      if (!pair.instance) generators.GenerateBlendRadiusBehaviourRules(pair.entity);
    }
  });
  run(&InfoCollector::IncrementExpandSlidePreventionRulesTime, [&] { generators.GenerateSlidePreventionRules(pairs); });
  run(&InfoCollector::IncrementExpandCoplaxisMemberRulesTime, [&] { generators.GenerateCoplaxisMemberRules(pairs); });
  run(&InfoCollector::IncrementExpandAxisLockingRulesTime, [&] { generators.GenerateAxisLockingRules(pairs); });
  run(&InfoCollector::IncrementExpandFacePatternSpacingRulesTime,
      [&] { generators.GenerateFacePatternSpacingRules(pairs); });
  run(&InfoCollector::IncrementExpandLatentRulesTime, [&] { manager_.Tipping().GenerateLatentRules(pairs); });
  run(&InfoCollector::IncrementExpandOwnedGeometryRulesTime, [&] { generators.GenerateOwnedGeometryRules(pairs); });
}

// What is tied to the selection so that it goes with it.
bool Expansion::ComputeEffectivelySelectedEntities() {
  areEffectivelySelectedComputed_ = false;
  const Stopwatch stopwatch;
  PairSet visited;
  for (Pairs level = manager_.GetSelectedToMove(); !level.empty();) {
    Pairs next;
    for (const RefDefPair& pair : level) {
      if (!visited.insert(pair).second) continue;
      if (!manager_.Find().FindEquivalenceClassesAndRelations({pair})) return false;
      if (!manager_.Profiles().AddEffectivelySelectedProfileEntities(pair, next)) return false;
    }
    level = std::move(next);
  }
  manager_.GetBehaviourGraph().AddEffectivelySelectedEntities(manager_.GetEffectivelySelectedEntities());
  areEffectivelySelectedComputed_ = true;
  BaseOf(interaction_).GetInfoCollector().SetEffectivelySelectedEntitiesTime(stopwatch.TimeElapsedSeconds());
  return true;
}

}  // namespace VOVERAD019
