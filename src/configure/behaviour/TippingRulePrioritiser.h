#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class BehaviourGraph;

// Knows which tipping rule comes first, and which of them are so alike that one rule has to hold all or none. Rules are
// named by their position in the configure.
class TippingRulePrioritiser {
 public:
  explicit TippingRulePrioritiser(BehaviourGraph& graph) : graph_(graph) {}

  // Why a rule was made. The lower comes first.
  enum class Origin { CarriedSize, ComplexFeature, DualCondition, Conic, SingleCondition, Pivot };

  // What speaks for a rule. One that is made several times keeps the first answers, and the largest of the sizes.
  struct Criteria {
    std::set<Origin> origins;                                    // the lowest counts
    std::set<RefDefPair, RefDefPairLessThan> depthDependencies;  // the nearest of them gives the depth of the rule
    int entity = 0;
    int identifier = 0;      // of the entity
    int flangePosition = 2;  // of a thickness face: 0 or 1 where a flange places its plate
    bool isOfWire = false;
    bool leadsAlongChangedDistance = false;  // so that the edit keeps its direction, whatever depends on it

    // Of wires: where the point is that is held, or the middle of the edge; and the seed that tips about it.
    std::optional<Vec> position, middle;
    double offsetRadius = 0;
    bool isInOffsetChain = false;
    int edgeCount = 0;
    std::optional<double> weight;

    int depth = -1;  // as the graph has it now; -1 when nothing of the rule was reached
  };
  void Register(int rule, const Criteria& criteria);
  // The seed can tip about several places, and this rule holds one of them.
  void RegisterDualCondition(int rule, const RefDefPair& pair, int seed);
  // Which of them is held says what becomes of the others.
  void AddRivals(std::set<int> rules);
  void LeaveOutOfCompositeRules(int rule);
  void PreventRule(int rule);
  bool IsPreventedRule(int rule) const { return prevented_.contains(rule); }
  const Criteria* FindCriteria(int rule) const;                                 // null for a rule that does not tip
  std::set<int> GetRulePositionsRegisteredForClusterType(Origin origin) const;  // without the prevented ones
  std::optional<double> GetDualConditionTippingRuleWeight(int rule) const;

  int CompareRules(int a, int b, bool isFull) const;  // less than 0 when a comes first
  void UpdateTippingData();  // before each choice of a rule, as depths and what is fixed have changed
  // Of rules that are equally good, one that holds all of them stands for each, and is offered once in a choice. None
  // when nothing is to be tried.
  std::optional<int> ChooseRuleToAttempt(int rule);
  void BeginChoice() { offeredGroups_.clear(); }

 private:
  using Rules = std::set<int>;
  // Rules that are equally good, and how they are tried while nothing changes.
  struct Group {
    enum class Way { Unknown, None, OneByOne, Together };
    Rules rules;
    Rules candidates = {};
    Way way = Way::Unknown;
  };

  void UpdateDepths();
  void TieRigidlyConnectedRules();
  void GroupAmbiguousRules();
  bool AreEquivalent(int a, int b) const { return CompareRules(a, b, false) == 0; }
  bool AreSeedsFixed(const Rules& rules) const;
  bool AreHeldOneByOne(const Rules& rules) const;
  void FindWay(Group& group) const;
  bool AreRivals(int a, int b) const;

  BehaviourGraph& graph_;
  std::map<int, Criteria> criteria_;
  Rules prevented_;
  Rules notForComposites_;

  std::vector<Rules> rivals_;
  std::map<int, std::vector<std::size_t>> rivalsOf_;  // of each rule, their places there
  std::map<RefDefPair, int, RefDefPairLessThan> dualConditionRules_;
  std::map<int, std::set<int>> seeds_;
  std::vector<Group> ambiguous_;
  std::map<int, std::size_t> groupOf_;  // of each rule, its place there
  std::set<std::size_t> offeredGroups_;
  bool areGroupsKnown_ = true;       // nothing that counts for them has changed since
  int updatedAt_ = -1;               // as the graph counts its changes
  std::map<Rules, int> composites_;  // by what they hold
};

}  // namespace VOVERAD019
