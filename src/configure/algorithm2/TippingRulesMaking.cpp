// Rules that hold the place about which something tips.

#include <algorithm>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureFoundData.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/behaviour/TippingCondition.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Rule.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/Solver.h"
#include "solver/rules/SolverRules.h"

namespace VOVERAD019 {

// What goes with something dragged takes its neighbours along or has them lean, before it would change its size for
// them to stay. The sides of a drawn eye lean about their other ends.
void TippingRules::KeepCarriedSizes(const RefDefPair& seed, const Conditions& conditions) {
  // Both must hold: the seed goes along with something dragged, and its size can be locked.
  // Otherwise its size is left to the other rules.
  if (!manager_.IsCarried(seed) || !manager_.CanSizeBeLocked(seed)) return;
  Criteria criteria{.origins = {TippingRulePrioritiser::Origin::CarriedSize}};
  // The places that the seed could tip about become the dependencies by which its size rules are
  // ranked.
  for (const TippingCondition& condition : conditions) criteria.depthDependencies.insert(condition.GetPivot());
  if (BaseOf(interaction_).IsProfileEntity(seed.entity)) {
    const std::vector<int> joints = kernel_.EdgeGetVertices(seed.entity);
    for (const int side : FindLinesIntoArc(seed.entity)) {
      for (const int end : kernel_.EdgeGetVertices(side)) {
        // Ends that a side shares with the arc are left out. For an arc between vertices 2 and 3
        // with sides 1-2 and 3-4, vertices 1 and 4 are added.
        if (!std::ranges::count(joints, end)) criteria.depthDependencies.insert({end, nullptr});
      }
    }
  }
  // With nothing to lean about there is no ground to rank a size rule on. This has to be settled
  // before the loop, since AddNewRule puts the rules in place.
  if (criteria.depthDependencies.empty()) return;
  for (const ConfigureRule& rule : manager_.MakeCarriedSizeRules(seed)) {
    // A rule that was there already is left as it is, without a second cluster or registration,
    // and one for which no cluster comes about is not registered either.
    if (manager_.AddNewRule(rule).isNew && DefineTippingRuleCluster(rule)) RegisterRule(rule, criteria);
  }
}

// Two conditions compete: what could hold one end could as well hold the other. A single one is tried as it is.
void TippingRules::ProcessTippingConditions(const RefDefPair& seed, Conditions& conditions) {
  // Places in the list are kept instead of copies, because processing changes the conditions
  // themselves.
  std::vector<std::pair<std::size_t, std::size_t>> dual;
  for (std::size_t i = 0; i < conditions.size(); ++i) {
    // A condition that is not to be attempted is processed all the same: it still gets its rule
    // made, so that tipping there can be prevented.
    if (!conditions[i].isToBeAttempted) {
      ProcessTippingCondition(conditions[i]);
      continue;
    }
    // Each pair is met once. Three different conditions give the pairs 0-1, 0-2 and 1-2.
    for (std::size_t j = i + 1; j < conditions.size(); ++j) {
      // Equal conditions name the same support and do not compete. If there are no others, no pair
      // comes about and each is processed singly below.
      if (conditions[i] == conditions[j] || !conditions[j].isToBeAttempted) continue;
      ProcessDualConditionTipping(conditions[i], conditions[j]);
      dual.emplace_back(i, j);
    }
  }
  if (dual.empty()) {
    for (TippingCondition& condition : conditions) {
      if (condition.isToBeAttempted) ProcessTippingCondition(condition);
    }
  }
  std::set<int> rivals;
  for (const TippingCondition& condition : conditions) {
    // Conditions that ended up with the same rule add its position only once.
    if (condition.hasRivals) rivals.insert(condition.rulePosition);
  }
  if (!rivals.empty()) manager_.GetTippingRulePriority().AddRivals(std::move(rivals));
  // The conic's rule is added on top of whatever the conditions gave, even when there were none.
  if (IsOfFreeConic(seed)) ProcessConicTipping(seed);
  const bool isCurve = BaseOf(interaction_).IsProfileOrSketchEntity(seed.entity) &&
                       kernel_.EntityGetGeometryClass(seed.entity) != EntityClass::Point;
  // Just one pair means that two conditions compete, as for a curve with two ends. Three competing
  // ones would make three pairs, and then no virtual vertices are linked. A point has no two ends
  // to link.
  if (dual.size() == 1 && isCurve) {
    LinkVirtualVertices(seed, {conditions[dual.front().first], conditions[dual.front().second]});
  }
}

void TippingRules::ProcessTippingCondition(TippingCondition& condition) {
  const bool isOfWire = BaseOf(interaction_).IsProfileOrSketchEntity(condition.seed.entity);
  // In DefinePivotRule a condition about tangents would hold the neighbour as a whole. A cylinder
  // with a kept height needs a place on the common edge instead, so it branches off before that.
  if (!isOfWire && condition.IsAboutTangents() &&
      manager_.GetEntityRecordFlag(condition.seed.entity, nullptr, nullptr, nullptr)) {
    return ProcessPivotTipping(condition);
  }
  DefineRulesForTippingCondition(condition);
  // The position is filled in only after a rule was made, so this test also guards the use of the
  // optional below. A rule that the host has relaxed stops here too.
  if (condition.rulePosition < 0) return;
  const ConfigureRule& rule = *condition.rule;
  // The rule has to exist by now, as prevention is given the rule and not the condition. What is
  // selected is treated like a condition that is not to be attempted.
  if (!condition.isToBeAttempted || IsOfSelection(rule)) return PreventTippingBehaviour(rule);
  DefineTippingRuleCluster(rule);
  RegisterRule(rule, {.origins = {TippingRulePrioritiser::Origin::SingleCondition},
                      .depthDependencies = {rule.GetRefDefPair()}});
}

// A cylinder that keeps its height tips about the edge where the next one goes on from it.
void TippingRules::ProcessPivotTipping(const TippingCondition& condition) {
  const Pairs members = manager_.Relations().RefDefPairGetIdenticalMembers(condition.seed);
  const std::optional<PivotVertexData> pivot = FindTippingPivot(members, condition.tangents);
  if (!pivot) return;
  // Everything identical to the seed goes into the set-up of the virtual vertex, not only the seed
  // itself.
  std::set<int> held;
  for (const RefDefPair& member : members) held.insert(member.entity);
  const auto point = manager_.Topology().SetUpVirtualVertex(*pivot, held, false);
  const std::optional<ConfigureRule> rule =
      DefineVertexTippingRule(condition.seed, point.entity, point.virtualVertex, point.freeEntities);
  if (!rule) return;
  DefineTippingRuleCluster(*rule);
  // The dependency is the point that was set up, even where DefineVertexTippingRule has moved the
  // rule to an identical point that was known before.
  RegisterRule(*rule,
               {.origins = {TippingRulePrioritiser::Origin::Pivot}, .depthDependencies = {{point.entity, nullptr}}});
}

std::optional<PivotVertexData> TippingRules::FindTippingPivot(const Pairs& members, const Pairs& tangents) {
  VirtualVertexFoundation::Pivots pivots;
  for (const RefDefPair& member : members) {
    for (const RefDefPair& tangent : tangents) {
      const bool areFaces = kernel_.EntityIsFace(member.entity) && kernel_.EntityIsFace(tangent.entity);
      // Only two faces can share an edge here. Zero means they do not, and the next tangent is
      // tried.
      const int edge = areFaces ? kernel_.FacesGetCommonEdge(tangent.entity, member.entity) : 0;
      if (!edge) continue;
      VirtualVertexFoundation::s_findPivotPointsForEntity(
          &interaction_, &manager_.Purity(), kernel_.EdgeGetVertices(edge), member.entity, 0, true, pivots);
      // The first tangent with a common edge settles this member. The other members still add
      // their pivots to the same list.
      break;
    }
  }
  std::vector<int> features, replaced;
  std::vector<std::pair<int, QORBody>> surfaces;
  manager_.GetOperationsManager()->GetReplacementData(features, replaced, surfaces);
  // A pivot rests on all entities that define it, so one that the operation replaces is enough to
  // drop it.
  std::erase_if(pivots, [&](const PivotVertexData& pivot) {
    return std::ranges::any_of(pivot.definingEntities,
                               [&](int entity) { return std::ranges::count(replaced, entity) > 0; });
  });
  // A stop ends the search before a pivot is chosen, and the caller then makes no rule.
  if (QOR::StaticData::IsStoppedAt(QOR::CodePositionPivotVertex)) {
    manager_.SetConfigureResult(QOR::ResultTypeAborted);
    return std::nullopt;
  }
  if (pivots.empty()) return std::nullopt;
  // Of equally good ones, the last that something tips about already.
  const SolverRules& rules = manager_.GetSolver()->Rules();
  const auto isKnown = [&](const PivotVertexData& pivot) {
    // Only pivots as near as the first one can take its place. With distances 2, 2 and 5, a known
    // second pivot is chosen over the first, but a known third is not.
    return IsEqualLinear(pivot.distance, pivots.front().distance) &&
           (!rules.GetTippingPointDataForVertex(pivot.vertex).empty() ||
            rules.HasTippingPointData(pivot.definingEntities));
  };
  const auto known = std::find_if(pivots.rbegin(), pivots.rend(), isKnown);
  return known == pivots.rend() ? pivots.front() : *known;
}

void TippingRules::ProcessConicTipping(const RefDefPair& seed) {
  // The rule names the curve but holds its control point 1 alone, which the internal type and the
  // index say. It is kept from the host's view.
  ConfigureRule rule(QOR::RuleTypeDoNotMove, {seed});
  rule.internalRuleType = RuleData::ConicControlPoint;
  rule.SetConicControlPointIndex(1);
  rule.isExternallyVisible = false;
  // If the rule was there before, its cluster and criteria are as well, so nothing more is done.
  if (!manager_.AddNewRule(rule).isNew) return;
  DefineTippingRuleCluster(rule);
  Criteria criteria{.origins = {TippingRulePrioritiser::Origin::Conic}, .depthDependencies = {seed}};
  const Reference* const reference = FindReference(seed);
  const std::vector<ControlPoint*> points = reference ? reference->GetControlPoints() : std::vector<ControlPoint*>();
  const auto middle = std::find_if(points.rbegin(), points.rend(), [](const ControlPoint* point) {
    return point->GetUIndex() == 1 && point->GetVIndex() == 0;
  });
  // Without a tag for the middle point the curve itself is the only dependency, and the rule is
  // registered all the same.
  if (middle != points.rend() && (*middle)->GetVirtualPointTag() > 0) {
    criteria.depthDependencies.insert({(*middle)->GetVirtualPointTag(), nullptr});
  }
  RegisterRule(rule, criteria);
}

// Making rules.

void TippingRules::DefineRulesForTippingCondition(TippingCondition& condition) {
  // The flag is set before the attempt, so a condition that yields no rule is not tried again
  // either, and later calls find the first result.
  if (std::exchange(condition.isRuleMade, true)) return;
  condition.rule = DefinePivotRule(condition);
  // A rule can be made and still have no position, when the host has relaxed it. Users of the
  // condition go by the position.
  if (condition.rule) condition.rulePosition = GetRulePosition(*condition.rule);
}

std::optional<ConfigureRule> TippingRules::DefinePivotRule(const TippingCondition& condition) {
  // Tangent neighbours and whatever a point tips about are simply held still. Only a curve or face
  // that tips about a neighbour gets a vertex tipping rule, and just a vertex as neighbour needs
  // the search for pivot points.
  const RefDefPair pivot = condition.GetPivot();
  if (condition.IsAboutTangents()) return DefineDoNotMoveRule(GetRepresentative(pivot));
  if (kernel_.EntityGetGeometryClass(condition.seed.entity) == EntityClass::Point) {
    // A face is held as it stands; an edge or vertex is first exchanged for the member that
    // represents its class.
    return DefineDoNotMoveRule(kernel_.EntityIsFace(pivot.entity) ? pivot : GetRepresentative(pivot));
  }
  if (!kernel_.EntityIsVertex(pivot.entity)) return DefineVertexTippingRule(condition.seed, pivot.entity, nullptr, {});

  VirtualVertexFoundation::Pivots pivots;
  VirtualVertexFoundation::s_findPivotPointsForEntity(&interaction_, &manager_.Purity(), {pivot.entity},
                                                      condition.seed.entity, 0, condition.findVirtualVertex, pivots);
  if (pivots.empty()) return std::nullopt;
  std::set<int> members;
  for (const RefDefPair& member : manager_.Relations().RefDefPairGetIdenticalMembers(condition.seed)) {
    members.insert(member.entity);
  }
  // The missing edges are added before the set-up, since that works from the pivot as it is handed
  // over.
  if (BaseOf(interaction_).IsProfileOrSketchEntity(pivot.entity)) CompletePivotOfWire(pivots.front(), members);
  const auto point = manager_.Topology().SetUpVirtualVertex(pivots.front(), members, false);
  int blend = 0;
  // A real vertex on a blend gives way to the blend itself where a cylinder height is built from
  // it. The helper also answers for chamfers, hence the separate question whether it is a blend.
  if (!point.virtualVertex && manager_.Profiles().IsVertexUsedInCylinderHeightConstruction(pivot.entity) &&
      VirtualVertexFoundation::s_isVertexOnBlendOrChamfer(&interaction_, &manager_.Purity(), pivot.entity, blend) &&
      BaseOf(interaction_).Model()->EntityIsBlend(blend)) {
    const RefDefPair pair{blend, nullptr};
    return DefineDoNotMoveRule(kernel_.EntityIsFace(blend) ? pair : GetRepresentative(pair));
  }
  return DefineVertexTippingRule(condition.seed, point.entity, point.virtualVertex, point.freeEntities);
}

// Where a wire branches, all edges there turn about the pivot, and those that it lies on.
void TippingRules::CompletePivotOfWire(PivotVertexData& pivot, const std::set<int>& members) {
  // A virtual pivot keeps the entities that define it, and a vertex that is in no identical class
  // is left as it was found.
  if (pivot.isVirtual || !manager_.Relations().RefDefPairGetUsingIdenticalClass({pivot.vertex, nullptr})) return;
  ProfileModelUtils& utils = BaseOf(interaction_).GetProfileModelUtils();
  std::vector<int> edges;
  // Only the list of edges is of use here, not the answer whether it is a junction.
  utils.ProfileVertexIsAtYJunction(pivot.vertex, nullptr, &edges);
  std::vector<EquivalenceClass*> junctions;
  utils.ProfileVertexGetTJunctions(pivot.vertex, &junctions);
  for (const EquivalenceClass* const junction : junctions) {
    const Reference* const head = junction ? junction->GetHeadReference() : nullptr;
    if (head) edges.push_back(head->GetEntityTag());
  }
  for (const int edge : edges) {
    // The seed's own class is left out, as are edges already listed. If 4 defines the pivot, the
    // junction has 4, 5 and 6, and 6 belongs to the seed, only 5 is added.
    if (!members.contains(edge) && !std::ranges::count(pivot.definingEntities, edge)) {
      pivot.definingEntities.push_back(edge);
    }
  }
}

ConfigureRule TippingRules::DefineDoNotMoveRule(const RefDefPair& pivot) {
  const ConfigureRule rule(QOR::RuleTypeDoNotMove, {pivot});
  // Whether the rule is new does not matter here: the caller looks up its position afterwards.
  manager_.AddNewRule(rule);
  return rule;
}

// What is identical to the pivot is held by one rule: the one that there is, or one that the solver can have.
RefDefPair TippingRules::GetRepresentative(const RefDefPair& pair) const {
  bool isHead = false;
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass(pair, &isHead);
  const Pairs members = identical ? identical->GetAllReferences() : Pairs();
  const auto hasRule = [this](const RefDefPair& member) {
    const ConfigureRule rule(QOR::RuleTypeDoNotMove, {member});
    const ConfigureRule* const added = manager_.GetRules().GetAddedRule(rule);
    // The rule data is compared too, because rules of this type come in several kinds. The one
    // that ProcessConicTipping makes for a control point does not hold the whole entity.
    return added && added->GetRuleData() == rule.GetRuleData();
  };
  // A rule that is there wins, whether or not the pair is the head; this avoids a second rule for
  // the same place.
  const auto held = std::ranges::find_if(members, hasRule);
  if (held != members.end()) return *held;
  // With no rule yet, only a head may be exchanged for another member; any other pair stands for
  // itself.
  if (!isHead || members.empty()) return pair;
  // The first member that has geometry in the solver is preferred. If none has, the first of the
  // class is used.
  const auto placed = std::ranges::find_if(
      members, [this](const RefDefPair& member) { return manager_.GetSolver()->FindGeometry(member, false); });
  return placed == members.end() ? members.front() : *placed;
}

// A point gets a pivot of its own in the solver, which the faces around it go through.
std::optional<ConfigureRule> TippingRules::DefineVertexTippingRule(const RefDefPair& seed, int pivot,
                                                                   VirtualVertex* virtualVertex,
                                                                   const Pairs& adjacent) {
  if (!pivot) return std::nullopt;
  // The find has to run before the class is asked for, or an identical point that already serves
  // as a pivot could be missed.
  manager_.Find().FindEquivalenceClassesAndRelations({{pivot, nullptr}});
  if (const EquivalenceClass* const identical =
          manager_.Relations().RefDefPairGetUsingIdenticalClass({pivot, nullptr})) {
    const Pairs members = CollectTrueMembers(*identical);
    const auto known =
        std::ranges::find_if(members, [this](const RefDefPair& member) { return records_.contains(member.entity); });
    // Identical points share one pivot. If 7 has a record and 9 is identical to it, a call for 9
    // goes on with 7. Relaxed members do not count, as they no longer have to stay in the same
    // place.
    if (known != members.end()) pivot = known->entity;
  }
  const ConfigureRule rule = ConfigureRule::CreateDNMEntityForVertexTippingRule(pivot);
  const Rule* const existing = manager_.FindExistingRule(rule);
  // What the host has relaxed is respected before anything goes into the graph or the solver. The
  // rule is built after the exchange of the pivot, so it is the shared one that is checked.
  if (existing && existing->GetState() == QOR::RuleStateRelax) return std::nullopt;

  if (virtualVertex) manager_.Topology().ProcessVirtualVertexData(*virtualVertex, true);
  const bool canTip = CanPivotTipFaces(seed, pivot, virtualVertex);
  std::vector<int> neighbours;
  // Neighbours are recorded when faces can tip, or when the pivot of a wire lies on another edge.
  // Otherwise the list stays empty, and the graph gets no link.
  if (canTip || (BaseOf(interaction_).IsProfileOrSketchEntity(pivot) &&
                 !BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetTJunctions(pivot).empty())) {
    for (const RefDefPair& pair : adjacent) neighbours.push_back(pair.entity);
    std::vector<int> linked = neighbours;
    // The seed is linked to the pivot in the graph, but it is not among the neighbours that the
    // solver gets, where it is the supporting face.
    linked.push_back(GetRepresentative(seed).entity);
    manager_.GetBehaviourGraph().AddTopological(pivot, linked);
  }
  TippingPointData point{.fixedEntity = pivot,
                         .fixedEntities = {pivot},
                         .supportingFace = seed.entity,
                         .adjacentEntities = neighbours,
                         .makeOwnGeometry = true,
                         .useConstructionPoint = canTip,
                         .addSupportingConstraints = canTip};
  // The set starts with the pivot and takes in what belongs to the virtual vertex. This comes
  // before the data is copied for the solver.
  if (virtualVertex) virtualVertex->FillEntitySet(point.fixedEntities);
  manager_.AddFoundDataToSolver(
      {.type = ConfigureFoundDataType::TippingPoint, .tippingPoint = std::make_shared<TippingPointData>(point)});

  const ConfigureManager2::AddedRule added = manager_.AddNewRule(rule);
  // A rule that existed before knows nothing of the point data just added, so it is refreshed in
  // the solver.
  if (!added.isNew && added.position >= 0) manager_.RefreshRuleInSolver(rule);
  for (const RefDefPair& pair : adjacent) {
    // Edges are left out; for the other neighbours the rule waits until GenerateLatentRules is
    // given them.
    if (!kernel_.EntityIsEdge(pair.entity)) latentRules_.emplace_back(pair, rule);
  }
  // Only a rule with a position is recorded. The record is what makes the pivot known to later
  // calls and to IsTippingPoint.
  if (added.position >= 0) {
    records_[pivot].push_back({.entity = pivot, .virtualVertex = virtualVertex, .rulePosition = added.position});
  }
  return rule;
}

bool TippingRules::CanPivotTipFaces(const RefDefPair& seed, int pivot, const VirtualVertex* virtualVertex) const {
  if (HasKeptHeight({seed})) return false;  // its end is held itself
  // A real vertex is judged by what surrounds it, a virtual one or another kind of pivot by the
  // seed's own constructions further down.
  if (!virtualVertex && kernel_.EntityIsVertex(pivot)) {
    if (!BaseOf(interaction_).IsProfileOrSketchEntity(pivot)) return kernel_.VertexGetEdgesOfType(pivot).empty();
    // A wire vertex must be pure and in no vertex pattern. The pattern search is left out when the
    // interaction has no patterns.
    return !manager_.Purity().QueryEntityImpurity(pivot) &&
           (BaseOf(interaction_).GetPatterns().empty() ||
            VertexPatternFinder(*manager_.GetInteraction(), pivot, &manager_.Purity()).FindVertexPattern().empty());
  }
  // Either kind of height construction on the seed is enough to rule this out.
  return !manager_.Profiles().ShouldAddProfileArcHeightConstruction(seed.entity) &&
         !manager_.Profiles().ShouldAddProfileBcurveHeightConstruction(seed.entity);
}

}  // namespace VOVERAD019
