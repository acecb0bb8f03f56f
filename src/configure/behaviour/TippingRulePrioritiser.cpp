/*
 * Decides which tipping rule is tried before another, and what to try when nothing tells them
 * apart. Rules are registered with criteria and tied as rivals where they depend on each other;
 * these calls note a change in the graph. UpdateTippingData then refreshes depths, ties rules of
 * rigidly connected places and groups equivalent rivals. CompareRules relies on those depths, and
 * ChooseRuleToAttempt on those groups, to give back the rule itself, one composite rule for the
 * group, or nothing.
 */
#include "configure/behaviour/TippingRulePrioritiser.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "common/Stopwatch.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/RuleGenerators.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourNode.h"
#include "diagnostics/InfoCollector.h"
#include "geometry/Tolerances.h"
#include "geometry/ValueOrderings.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Lugs.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

// What is known of rules.

void TippingRulePrioritiser::Register(int rule, const Criteria& criteria) {
  // Even a rule that is already known can gain criteria that change its order, so the groups have
  // to be built again.
  areGroupsKnown_ = false;
  graph_.NoteChange();
  // try_emplace leaves a known entry as it is, and what follows merges into it. Depth is not
  // merged because UpdateDepths computes it from the joined dependencies.
  const auto [place, isNew] = criteria_.try_emplace(rule, criteria);
  if (isNew) return;
  Criteria& known = place->second;
  known.origins.insert(criteria.origins.begin(), criteria.origins.end());
  known.depthDependencies.insert(criteria.depthDependencies.begin(), criteria.depthDependencies.end());
  known.isOfWire = known.isOfWire || criteria.isOfWire;
  known.leadsAlongChangedDistance = known.leadsAlongChangedDistance || criteria.leadsAlongChangedDistance;
  known.isInOffsetChain = known.isInOffsetChain || criteria.isInOffsetChain;
  known.edgeCount = std::max(known.edgeCount, criteria.edgeCount);
  known.offsetRadius = std::max(known.offsetRadius, criteria.offsetRadius);
  // An empty optional is less than one with a value, so a known weight replaces a missing one and
  // the larger of two stays.
  known.weight = std::max(known.weight, criteria.weight);
  // The first place that is known stays, whatever later registrations bring.
  if (!known.position) known.position = criteria.position;
  if (!known.middle) known.middle = criteria.middle;
}

void TippingRulePrioritiser::RegisterDualCondition(int rule, const RefDefPair& pair, int seed) {
  // A later rule for the same pair takes its place here, while the seeds of a rule add up.
  dualConditionRules_.insert_or_assign(pair, rule);
  seeds_[rule].insert(seed);
  graph_.NoteChange();
}

void TippingRulePrioritiser::AddRivals(std::set<int> rules) {
  // The size before the push is the index that the new set will get: with two sets present, its
  // rules note place 2. This has to come before the move, which gives the rules away.
  for (const int rule : rules) rivalsOf_[rule].push_back(rivals_.size());
  rivals_.push_back(std::move(rules));
  areGroupsKnown_ = false;
  graph_.NoteChange();
}

void TippingRulePrioritiser::LeaveOutOfCompositeRules(int rule) {
  // The groups stay valid, as this affects just the candidates that FindWay picks from them.
  if (notForComposites_.insert(rule).second) graph_.NoteChange();
}

void TippingRulePrioritiser::PreventRule(int rule) {
  if (!prevented_.insert(rule).second) return;
  areGroupsKnown_ = false;
  graph_.NoteChange();
}

bool TippingRulePrioritiser::AreRivals(int a, int b) const {
  const auto found = rivalsOf_.find(a);
  // Looking from one side is enough, since AddRivals notes the set for each of its members.
  return found != rivalsOf_.end() &&
         std::ranges::any_of(found->second, [&](std::size_t place) { return rivals_[place].contains(b); });
}

const TippingRulePrioritiser::Criteria* TippingRulePrioritiser::FindCriteria(int rule) const {
  const auto found = criteria_.find(rule);
  return found == criteria_.end() ? nullptr : &found->second;
}

std::set<int> TippingRulePrioritiser::GetRulePositionsRegisteredForClusterType(Origin origin) const {
  std::set<int> rules;
  for (const auto& [rule, criteria] : criteria_) {
    if (criteria.origins.contains(origin) && !IsPreventedRule(rule)) rules.insert(rule);
  }
  return rules;
}

std::optional<double> TippingRulePrioritiser::GetDualConditionTippingRuleWeight(int rule) const {
  const Criteria* const criteria = FindCriteria(rule);
  // No value can mean an unknown rule as well as one registered without a weight.
  return criteria ? criteria->weight : std::nullopt;
}

// The order.

namespace {

int Compare(double a, double b) { return IsEqualLinear(a, b) ? 0 : a < b ? -1 : 1; }

template <class Value>
int CompareValues(const Value& a, const Value& b) {
  return a == b ? 0 : a < b ? -1 : 1;
}

// One without comes last.
template <class Value, class Comparison>
int CompareOptional(const std::optional<Value>& a, const std::optional<Value>& b, Comparison compare) {
  // With a value against none, false is compared with true, which gives -1 and puts the value
  // first. Two without are equal.
  return a && b ? compare(*a, *b) : CompareValues(!a, !b);
}

}  // namespace

// The first difference decides. What leads the edit is held before all, then what lies farthest from it.
int TippingRulePrioritiser::CompareRules(int a, int b, bool isFull) const {
  // A rule that was not registered is compared by default criteria.
  static const Criteria none;
  const Criteria* const known[] = {FindCriteria(a), FindCriteria(b)};
  const Criteria& first = known[0] ? *known[0] : none;
  const Criteria& second = known[1] ? *known[1] : none;
  const auto origin = [](const Criteria& criteria) {
    // Where a rule has several origins, the least one counts.
    return criteria.origins.empty() ? Origin::Pivot : *criteria.origins.begin();
  };
  const auto byWeight = [&] {
    // The arguments are swapped so that the heavier comes first; a rule without a weight still
    // comes last.
    return CompareOptional(first.weight, second.weight, [](double x, double y) { return Compare(y, x); });
  };
  if (const int order = CompareValues(second.leadsAlongChangedDistance, first.leadsAlongChangedDistance)) return order;
  // Swapped operands put the larger first here and below. Depth 6 against 2 compares 2 with 6 and
  // gives -1, so the first rule goes first; a depth of -1 goes behind those reached.
  if (const int order = CompareValues(second.depth, first.depth)) return order;
  if (const int order = CompareValues(first.flangePosition, second.flangePosition)) return order;
  if (const int order = CompareValues(origin(first), origin(second))) return order;
  if (const int order = CompareValues(second.isOfWire, first.isOfWire)) return order;
  // The short form ends at the weight, so zero can still mean rules that differ in position or
  // identifier.
  if (!isFull) return byWeight();

  if (const int order = Compare(second.offsetRadius, first.offsetRadius)) return order;
  if (const int order = CompareValues(second.isInOffsetChain, first.isInOffsetChain)) return order;
  // Rules without edges come first, then those with more before those with fewer: 0, 3, 1.
  if (const int order = CompareValues(first.edgeCount > 0, second.edgeCount > 0)) return order;
  if (const int order = CompareValues(second.edgeCount, first.edgeCount)) return order;
  if (const int order = byWeight()) return order;
  if (const int order = CompareOptional(first.position, second.position, CompareVecs)) return order;
  // Identifiers tell which way a wire was drawn.
  if (const int order = CompareOptional(first.middle, second.middle, CompareVecs)) return order;
  if (const int order = CompareValues(first.identifier, second.identifier)) return order;
  return CompareValues(first.entity, second.entity);
}

// The update.

void TippingRulePrioritiser::UpdateTippingData() {
  // The count of changes tells whether anything was noted since the last update.
  if (criteria_.empty() || updatedAt_ == graph_.CountChanges()) return;
  InfoCollector& collector = graph_.GetInteraction().GetInfoCollector();
  const Stopwatch depths;
  // Depths come first because the order depends on them, and the ties come before the grouping
  // because they add rivals to it.
  UpdateDepths();
  collector.IncrementUpdateTippingDataSupplyDepthsTime(depths.TimeElapsedSeconds());
  const Stopwatch rigidity;
  TieRigidlyConnectedRules();
  collector.IncrementUpdateTippingDataSupplyRigidityTime(rigidity.TimeElapsedSeconds());
  const Stopwatch ambiguity;
  GroupAmbiguousRules();
  collector.IncrementUpdateTippingDataCalculateAmbiguityTime(ambiguity.TimeElapsedSeconds());
  // Groups may be kept from the last update, but whether their seeds are fixed or their places
  // reached may have changed, so the way is found anew.
  for (Group& group : ambiguous_) group.way = Group::Way::Unknown;
  // Taken at the end, as tying rules notes changes itself; an earlier count would make the next
  // call update again for nothing.
  updatedAt_ = graph_.CountChanges();
}

void TippingRulePrioritiser::UpdateDepths() {
  for (auto& [rule, criteria] : criteria_) {
    int depth = -1;
    for (const RefDefPair& pair : criteria.depthDependencies) {
      const BehaviourNode* const node = graph_.FindBehaviourNode(pair);
      const int own = node ? node->GetMinDepthFromSeed() : -1;
      // The least depth that is reached counts: -1, 4 and 2 give 2. Without one it stays -1.
      if (own >= 0 && (depth < 0 || own < depth)) depth = own;
    }
    // The exchange stores the new depth and returns the old one. It has to stand before the &&, or
    // the depth would not be stored once the groups are known to be out of date.
    areGroupsKnown_ = std::exchange(criteria.depth, depth) == depth && areGroupsKnown_;
  }
}

// Places that move as one are held by rules that depend on each other.
void TippingRulePrioritiser::TieRigidlyConnectedRules() {
  for (const auto& [pair, rule] : dualConditionRules_) {
    for (const RefDefPair& connected : graph_.GetRigidlyConnectedRefDefPairs(pair)) {
      const auto other = dualConditionRules_.find(connected);
      // Checking for rivals keeps a pair from being added again in the next update, or when it is
      // met from its other end.
      if (other == dualConditionRules_.end() || other->second == rule || AreRivals(rule, other->second)) continue;
      AddRivals({rule, other->second});
    }
  }
}

// Rules that depend on each other while nothing says which comes first, and all that are so tied to them.
void TippingRulePrioritiser::GroupAmbiguousRules() {
  if (std::exchange(areGroupsKnown_, true)) return;
  ambiguous_.clear();
  groupOf_.clear();
  Rules grouped;
  // A copy to cross rules off from, since AreRivals still needs the full sets.
  std::vector<Rules> left = rivals_;
  for (const auto& [start, places] : rivalsOf_) {
    if (IsPreventedRule(start) || !grouped.insert(start).second) continue;
    std::vector<int> group = {start};
    // The group grows while it is scanned, so that rivals of rivals are found too. Indices stay
    // valid when the vector reallocates.
    for (std::size_t i = 0; i < group.size(); ++i) {
      for (const std::size_t place : rivalsOf_.at(group[i])) {
        std::erase_if(left[place], [&](int other) {
          if (grouped.contains(other) || IsPreventedRule(other)) return true;
          // A rival that is not equivalent stays in the set, as a later member may still match it.
          // With rivals 1, 2, 3 where just 1 and 2 are equivalent, the group is 1 and 2, and 3
          // stands alone.
          if (!AreEquivalent(group[i], other)) return false;
          grouped.insert(other);
          group.push_back(other);
          return true;
        });
      }
    }
    // A rule alone is not entered in groupOf_, so ChooseRuleToAttempt gives it back unchanged.
    if (group.size() < 2) continue;
    for (const int rule : group) groupOf_.emplace(rule, ambiguous_.size());
    ambiguous_.push_back({.rules = {group.begin(), group.end()}});
  }
}

bool TippingRulePrioritiser::AreSeedsFixed(const Rules& rules) const {
  return std::ranges::all_of(rules, [this](int rule) {
    const auto seeds = seeds_.find(rule);
    // A rule without registered seeds counts as not fixed.
    return seeds != seeds_.end() && std::ranges::all_of(seeds->second, [this](int seed) {
             return graph_.IsFixed({seed, nullptr});
           });
  });
}

// Where a wire branches, the edit reaches a corner and the next edge from there while the far end of that still stands:
// no rule can hold both ends. Corners that are dragged take neither along. A side or a size that changes does, so that
// sides keep their directions. A lug at the far end of a side stays in any case.
bool TippingRulePrioritiser::AreHeldOneByOne(const Rules& rules) const {
  ConfigureManager2& manager = graph_.GetManager();
  // The lookup throws for a rule without criteria, so rules that reach this point must have been
  // registered.
  const auto isBranching = [this](int rule) { return criteria_.at(rule).edgeCount > 2; };
  const auto isReached = [&](int rule) {
    bool isConfigured = false;
    manager.GetSolver()->IsConfigured({criteria_.at(rule).entity, nullptr}, isConfigured);
    return isConfigured;
  };
  const auto isSide = [](const RefDefPair& selected) { return BXUtils().EntityIsEdge(selected.entity); };
  const bool isAnyLug = std::ranges::any_of(rules, [this](int rule) {
    const Criteria& criteria = criteria_.at(rule);
    return criteria.isOfWire && FindBoreThatStays(graph_.GetInteraction(), criteria.entity);
  });
  // Without a lug or a branch the rules can be held together, and the solver is not asked.
  if (!isAnyLug && std::ranges::none_of(rules, isBranching)) return false;
  // Once the solver has reached all of them, they are held together as well. Otherwise a lug
  // suffices for one by one, while a branch also needs that no edge is selected and no relation is
  // to change.
  return !std::ranges::all_of(rules, isReached) &&
         (isAnyLug || (std::ranges::none_of(manager.GetSelection(), isSide) &&
                       manager.GetOperationsManager()->GetRelationsToChange().empty()));
}

void TippingRulePrioritiser::FindWay(Group& group) const {
  group.candidates.clear();
  // From 4, 7, 9 with 9 left out, 4 and 7 remain. With 4 left out too, one candidate is no
  // composite and the way is None.
  std::ranges::set_difference(group.rules, notForComposites_, std::inserter(group.candidates, group.candidates.end()));
  group.way = group.candidates.size() < 2 || AreSeedsFixed(group.rules) ? Group::Way::None
              : AreHeldOneByOne(group.candidates)                       ? Group::Way::OneByOne
                                                                        : Group::Way::Together;
}

std::optional<int> TippingRulePrioritiser::ChooseRuleToAttempt(int rule) {
  const auto found = groupOf_.find(rule);
  if (found == groupOf_.end()) return rule;
  Group& group = ambiguous_[found->second];
  if (group.way == Group::Way::Unknown || updatedAt_ != graph_.CountChanges()) FindWay(group);
  if (group.way == Group::Way::OneByOne) return rule;
  // The first member that asks speaks for the whole group. If 4 and 7 share composite 12, asking
  // for 4 gives 12 and asking for 7 then gives nothing.
  if (group.way == Group::Way::None || !offeredGroups_.insert(found->second).second) return std::nullopt;

  // Keyed by the candidates, so the same set gets its earlier composite back instead of a second
  // one.
  auto composite = composites_.find(group.candidates);
  if (composite == composites_.end()) {
    const std::vector<int> rules(group.candidates.begin(), group.candidates.end());
    const int made = graph_.GetManager().Generators().GenerateCompositeRule(rules);
    // A negative position means that no rule was made. Nothing is stored, but the group already
    // counts as offered.
    if (made < 0) return std::nullopt;
    composite = composites_.emplace(group.candidates, made).first;
  }
  return composite->second;
}

}  // namespace VOVERAD019
