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
#include "diagnostics/ExpansionTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;
using Stage = InfoCollector::ExpansionStage;

}  // namespace

// Takes new pairs through propagation, the steps that tie them to their surroundings, and the
// rules that follow. ExpandData drops seeds already dealt with, then alternates between
// propagating and finding equivalence classes until no new place turns up. The gathered pairs go
// through the purity manager, then one by one through ExpandPair, and GenerateRules runs once over
// them all if nothing failed. The set of expanded pairs is shared between calls and filled at the
// end, which is what keeps a later call from repeating the work.
// ComputeEffectivelySelectedEntities is a separate walk over the selection, with its own record of
// visited pairs.
bool Expansion::ExpandData(const Pairs& seeds) {
  const ExpansionTimer timer(manager_, InfoCollector::kExpandDataTime);
  if (BaseOf(interaction_).GetOperationDetachMode() == QOR::OperationDetachModeOn) {
    // Marking the seeds is all that happens when detaching: no propagation, no steps and no rules.
    expanded_.insert(seeds.begin(), seeds.end());
    return true;
  }
  const Pairs filtered = FilterSeeds(seeds);
  if (filtered.empty()) return true;
  if (!manager_.IsPropagatingOnly()) {
    const ExpansionTimer deciding(manager_, InfoCollector::kExpandDeterminePatternbehaviourTime);
    manager_.Structures().DeterminePatternBehaviour(filtered);
  }

  Pairs pairs;
  bool isDone = true;
  // Each round starts from the places the last one uncovered. If seed A reaches B, and B then
  // turns up in an instance not yet propagated, that place is the seed of round two; when no such
  // place is left, the loop ends.
  for (Pairs next = filtered; isDone && !next.empty();) {
    Pairs reached;
    isDone = PropagateRigidlyAndScalably(next, reached);
    isDone = isDone && TimeExpansion(manager_, InfoCollector::kExpandFindECsTime,
                                     [&] { return manager_.Find().FindEquivalenceClassesAndRelations(reached); });
    // Done after a failed step as well, so that what was reached before the failure is still
    // marked as expanded below.
    pairs.insert(pairs.end(), reached.begin(), reached.end());
    next = GetPlacesFound(reached);
  }
  isDone = isDone && manager_.Purity().ExpandPure(pairs);
  // Stops at the first pair that fails. The pairs after it get no steps, yet they are marked as
  // expanded too.
  isDone = isDone && std::ranges::all_of(pairs, [this](const RefDefPair& pair) { return ExpandPair(pair); });
  if (isDone) GenerateRules(pairs);
  expanded_.insert(pairs.begin(), pairs.end());
  // Seeds are added on their own because propagation leaves out what an earlier call reached, so a
  // seed can be missing from the pairs.
  expanded_.insert(filtered.begin(), filtered.end());
  return isDone;
}

// Faces that mirror each other across a plane through a seed come with it.
Pairs Expansion::FilterSeeds(const Pairs& seeds) const {
  Pairs filtered;
  std::ranges::copy_if(seeds, std::back_inserter(filtered),
                       [this](const RefDefPair& seed) { return !IsExpanded(seed); });
  // Kept apart until the loop is over, because appending to the list being walked could invalidate
  // its iterators. Faces already expanded are not dropped here but in PropagateRigidlyAndScalably.
  Pairs mirrored;
  for (const RefDefPair& seed : filtered) {
    const Pairs faces = manager_.Relations().AddSelfSymmetricFacesFromSymmetryPlane(seed);
    mirrored.insert(mirrored.end(), faces.begin(), faces.end());
  }
  filtered.insert(filtered.end(), mirrored.begin(), mirrored.end());
  return filtered;
}

// What was found may be said of an instance in which nobody had named the entity before.
Expansion::Pairs Expansion::GetPlacesFound(const Pairs& pairs) const {
  Pairs places;
  // Without instances there is no other place to find, and the loop in ExpandData ends after one
  // round.
  if (BaseOf(interaction_).GetInstances().empty()) return places;
  // Shared by all the calls below, so that a place is listed once even if several pairs lead to
  // it.
  TagSet listed;
  for (const RefDefPair& pair : pairs) manager_.AddEntityRefDefPairsOnce(pair, places, false, listed);
  // Places already propagated would otherwise seed another round for nothing.
  std::erase_if(places, [this](const RefDefPair& place) { return rigidlyPropagated_.contains(place); });
  return places;
}

// Each pair once: it can be reached both ways.
bool Expansion::PropagateRigidlyAndScalably(const Pairs& seeds, Pairs& reached) {
  const ExpansionTimer timer(manager_, InfoCollector::kExpandRigidTime);
  Pairs all;
  // Pairs from all seeds gather in one list, the rigid ones of a seed ahead of its scalable ones.
  // A rigid failure ends the walk and skips scaling for that seed.
  const bool isDone = std::ranges::all_of(seeds, [&](const RefDefPair& seed) {
    if (!ExhaustiveRigidAndInstancePropagation(seed, all)) return false;
    ExhaustiveScalablePropagation(seed, all);
    return true;
  });
  PairSet met;
  // Keeps the first occurrence, so the order of reaching survives: A, B, A, C becomes A, B, C.
  // This runs after a failure too, as ExpandData marks whatever was reached.
  std::ranges::copy_if(all, std::back_inserter(reached),
                       [&](const RefDefPair& pair) { return !IsExpanded(pair) && met.insert(pair).second; });
  return isDone;
}

// Steps that cannot fail are always done, and some need that all before them succeeded.
bool Expansion::ExpandPair(const RefDefPair& pair) {
  // Asked once at the start of each pair, so a stop by the host takes effect between pairs and not
  // within one.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionExpansionPair)) {
    manager_.SetConfigureResult(QOR::ResultTypeAborted);
    return false;
  }
  using Times = InfoCollector;
  bool isDone = true;
  const auto always = [&](Stage stage, const auto& step) { TimeExpansion(manager_, stage, step); };
  // Once a step fails, the later steps of this kind are skipped and the failure sticks. If the
  // relations fail, dimensions, chamfers, sections and sheet metal are left out, while offsets,
  // blends and loops are still added.
  const auto unlessFailed = [&](Stage stage, const auto& step) {
    if (isDone) isDone = TimeExpansion(manager_, stage, step);
  };
  const int entity = pair.entity;
  ConnectedRelations& relations = manager_.Relations();
  ConnectedTopology& topology = manager_.Topology();
  ConnectedFeatures& features = manager_.Features();
  ConnectedStructures& structures = manager_.Structures();
  ConnectedSheetMetal& sheetMetal = manager_.SheetMetal();
  ConnectedProfiles& profiles = manager_.Profiles();

  unlessFailed(Times::kExpandAddCPFTime, [&] { return features.AddConnectedComplexProceduralFeatureData(entity); });
  unlessFailed(Times::kExpandAddRelationTime, [&] { return relations.AddConnectedRelationData(pair); });
  unlessFailed(Times::kExpandAddDimensionTime, [&] { return relations.AddConnectedDimensionData(pair); });
  always(Times::kExpandRelationEndDataTime, [&] { relations.AddConnectedRelationEndData(pair); });
  always(Times::kExpandAddMirrorDataTime, [&] { structures.AddConnectedMirrorData(pair); });
  if (!manager_.IsPropagatingOnly()) {
    always(Times::kExpandAddRuleTime, [&] { relations.AddConnectedRuleData(pair); });
  }
  always(Times::kExpandAddOffsetTime, [&] { topology.AddConnectedOffsetData(entity); });
  always(Times::kExpandAddBlendTime, [&] { topology.AddConnectedBlendData(entity); });
  unlessFailed(Times::kExpandAddChamferTime, [&] { return topology.AddConnectedChamferData(entity); });
  always(Times::kExpandAddTopologicalTime, [&] { topology.AddConnectedTopologicalData(entity); });
  always(Times::kExpandAddVirtualVertexTime, [&] { topology.AddConnectedVirtualVertexData(pair); });
  always(Times::kExpandAddParametricCurveTime, [&] { ExpandParametricCurve(pair); });
  always(Times::kExpandAddLoopTime, [&] { topology.AddConnectedLoopData(pair); });
  always(Times::kExpandAddRPFTime, [&] { features.AddConnectedRigidRPFData(pair); });
  always(Times::kExpandAddCoiUndersTime, [&] { topology.AddConnectedCoiUnders(entity, false); });
  // Needs the earlier steps to have succeeded but returns no success of its own, so it cannot go
  // through unlessFailed, which stores what the step returns.
  if (isDone) always(Times::kExpandAddECTime, [&] { relations.AddConnectedEquivalenceClassData(pair); });
  always(Times::kExpandAddPatternTime, [&] { structures.AddConnectedPatternData(entity); });
  always(Times::kExpandAddProfileEdgeHeightConstructionTime,
         [&] { profiles.AddConnectedProfileEdgeHeightConstruction(entity); });
  always(Times::kExpandAddCylinderHeightConstructionTime,
         [&] { profiles.AddConnectedCylinderHeightConstruction(entity); });
  always(Times::kExpandAddCentrePointTime, [&] { topology.AddConnectedCentrePoints(pair); });
  always(Times::kExpandAddCoincidentPointTime, [&] { topology.AddConnectedCoincidentPoints(pair); });
  profiles.AddConnectedEllipseKeepShapeConstruction(entity);
  profiles.AddConnectedConicBlendVirtualVertices(pair);
  profiles.AddConnectedOffsetCurveData(entity);
  unlessFailed(Times::kExpandAddSectionTime, [&] { return structures.AddConnectedSectionData(pair); });
  unlessFailed(Times::kExpandAddSheetMetalTime, [&] { return sheetMetal.AddConnectedSheetMetalData(pair); });
  ExpandScaledEdge(pair);
  always(Times::kExpandAddSlotdogTime, [&] { sheetMetal.AddConnectedSlotdogData(pair); });
  // Both have to be asked: a step without a return value reports only through the configure
  // result, as ExpandScaledEdge does for a shape it cannot scale.
  return isDone && !manager_.GetConfigureResult();
}

// A curve through points that something holds.
void Expansion::ExpandParametricCurve(const RefDefPair& pair) {
  const Reference* const reference = FindReference(pair);
  if (!reference) return;
  Object* curve = nullptr;
  int point = 0;
  for (const OwnedGeometry* const owned : OwnedPointsOf(*reference)) {
    const QOR::ObjectType type = owned->GetType();
    if (type != QOR::ObjectTypeControlPoint && type != QOR::ObjectTypeInterpolationPoint) continue;
    // Curve and point are set together, so the point whose purity is asked below belongs to the
    // curve that is added.
    curve = owned->GetOwnerEntityReference();
    point = owned->GetGeometryTag();
  }
  if (!curve || !manager_.Purity().QueryEntityImpurity(point)) return;
  // Adds a curve to the solver once, however many of its points are expanded. The purity test has
  // to come first: a point that fails it must not use up the curve's entry, or a later point that
  // passes would find the curve already listed.
  if (!curvesWithGeometry_.insert(curve->GetTag()).second) return;
  manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ReferenceGeometry, .object = curve});
}

// Edges that scale. The library has none of other shapes.
void Expansion::ExpandScaledEdge(const RefDefPair& pair) {
  const EntityClass kind = kernel_.EntityGetGeometryClass(pair.entity);
  // Asked without the instance, so an entity counts as selected here wherever the pair places it.
  // What is not selected gets no scaled edge, but a point can still be the end of one.
  if (!manager_.IsEffectivelySelected({pair.entity, nullptr})) {
    if (kind == EntityClass::Point) manager_.Topology().AddConnectedScaledVertexData(pair.entity);
    return;
  }
  if (!manager_.Purity().IsScaledEdgeConnectionImpure(pair.entity)) return;
  // Lines and circles always qualify, while a B-curve does so only if the profiles want a height
  // construction for it.
  const bool isScalable =
      kind == EntityClass::Line || kind == EntityClass::Circle ||
      (kind == EntityClass::Bcurve && manager_.Profiles().ShouldAddProfileBcurveHeightConstruction(pair.entity));
  if (isScalable) {
    manager_.AddFoundDataToSolver({.type = ConfigureFoundDataType::ScaledEdgeOrVertex, .entity = pair.entity});
  } else {
    // There is no return value, so the refusal is left in the configure result, where ExpandPair
    // picks it up at its end.
    manager_.SetConfigureResult(QOR::ResultTypeNotAllowed);
  }
}

// Called after every pair has gone through its steps, and not at all if one failed. The manager
// decides between the full set of rules and the canted ones alone.
void Expansion::GenerateRules(const Pairs& pairs) {
  const ExpansionTimer timer(manager_, InfoCollector::kExpandGenerateRulesTime);
  const auto run = [&](Stage stage, const auto& generate) { TimeExpansion(manager_, stage, generate); };
  RuleGenerators& generators = manager_.Generators();
  const bool isComplete = manager_.GeneratesBehaviourRules();
  if (isComplete) {
    run(InfoCollector::kExpandInternalFreedomRulesTime, [&] { generators.GenerateInternalFreedomRules(pairs); });
  }
  // The one kind generated in both cases, which is why the early return stands below it and the
  // internal freedom rules have a condition of their own.
  run(InfoCollector::kExpandCantedRulesTime, [&] { generators.GenerateCantedRules(pairs); });
  if (!isComplete) return;

  run(InfoCollector::kExpandTippingRulesTime, [&] { manager_.Tipping().GenerateTippingRules(pairs); });
  run(InfoCollector::kExpandBlendRadiusChangeRulesTime, [&] {
    for (const RefDefPair& pair : pairs) {
      // The generator takes an entity without its instance, so pairs that lie in an instance are
      // passed over.
      if (!pair.instance) generators.GenerateBlendRadiusBehaviourRules(pair.entity);
    }
  });
  run(InfoCollector::kExpandSlidePreventionRulesTime, [&] { generators.GenerateSlidePreventionRules(pairs); });
  run(InfoCollector::kExpandCoplaxisMemberRulesTime, [&] { generators.GenerateCoplaxisMemberRules(pairs); });
  run(InfoCollector::kExpandAxisLockingRulesTime, [&] { generators.GenerateAxisLockingRules(pairs); });
  run(InfoCollector::kExpandFacePatternSpacingRulesTime, [&] { generators.GenerateFacePatternSpacingRules(pairs); });
  run(InfoCollector::kExpandLatentRulesTime, [&] { manager_.Tipping().GenerateLatentRules(pairs); });
  run(InfoCollector::kExpandOwnedGeometryRulesTime, [&] { generators.GenerateOwnedGeometryRules(pairs); });
}

// What is tied to the selection so that it goes with it.
bool Expansion::ComputeEffectivelySelectedEntities() {
  // Lowered first, so that leaving early on a failure does not keep the flag of an earlier run.
  areEffectivelySelectedComputed_ = false;
  const Stopwatch stopwatch;
  PairSet visited;
  // Goes level by level from the selection. If A leads to B and C, and C back to A, the visited
  // set drops A the second time; without it such a ring would never end.
  for (Pairs level = manager_.GetSelectedToMove(); !level.empty();) {
    Pairs next;
    for (const RefDefPair& pair : level) {
      if (!visited.insert(pair).second) continue;
      if (!manager_.Find().FindEquivalenceClassesAndRelations({pair})) return false;
      if (!manager_.Profiles().AddEffectivelySelectedProfileEntities(pair, next)) return false;
    }
    level = std::move(next);
  }
  // Done once the walk is over, so this pass does not walk on from anything the graph adds.
  manager_.GetBehaviourGraph().AddEffectivelySelectedEntities(manager_.GetEffectivelySelectedEntities());
  areEffectivelySelectedComputed_ = true;
  BaseOf(interaction_).GetInfoCollector().SetEffectivelySelectedEntitiesTime(stopwatch.TimeElapsedSeconds());
  return true;
}

}  // namespace VOVERAD019
