#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class BehaviourGraph;

// Knows which tipping rule comes first, and which of them contradict each other. Rules are named by their position in
// the configure.
class TippingRulePrioritiser {
 public:
  explicit TippingRulePrioritiser(BehaviourGraph& graph) : graph_(graph) {}

  // What is known of one tipping rule.
  struct RuleRecord {
    std::set<int> ranks;                        // of the conditions that it was made for; the lowest counts
    std::vector<RefDefPair> depthDependencies;  // the pairs whose depths give its own
    int depth = -1;
    bool isPrevented = false;
  };
  RuleRecord& Register(int rule) { return records_[rule]; }
  bool IsPreventedRule(int rule) const;
  bool IsLessThan(int a, int b, bool isFull) const;  // a comes first
  // Of rules that are equally good, one that holds all of them stands for each. None when nothing is to be tried.
  std::optional<int> ChooseRuleToAttempt(int rule);

  // Before each choice of a rule, as depths and what is fixed have changed.
  void UpdateTippingData() {
    if (!records_.empty()) UpdateRecords();
  }

 private:
  void UpdateRecords();

  BehaviourGraph& graph_;
  std::map<int, RuleRecord> records_;
};

}  // namespace VOVERAD019
