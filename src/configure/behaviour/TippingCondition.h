#pragma once

#include <optional>
#include <vector>

#include "configure/ConfigureRule.h"

namespace VOVERAD019 {

// Something about which a seed could tip: what is tangent to it, or one neighbour.
class TippingCondition {
 public:
  using Pairs = std::vector<RefDefPair>;

  static TippingCondition AboutTangents(const RefDefPair& seed, Pairs tangents);
  static TippingCondition AboutNeighbour(const RefDefPair& seed, int neighbour, bool findVirtualVertex = true);

  bool IsAboutTangents() const { return !neighbour; }
  RefDefPair GetPivot() const;                           // the first, where it is about several
  bool operator==(const TippingCondition& other) const;  // about the same; the seed does not count

  RefDefPair seed;
  RefDefPair supporting;  // what holds it, the seed itself at first
  int neighbour = 0;
  Pairs tangents;
  bool isToBeAttempted = true;
  bool findVirtualVertex = true;  // when the neighbour is a vertex that cannot be a pivot by itself
  Pairs referenceEntities;

  // The rule that holds the place. Made when it is asked for, and offered once, however many others compete with it.
  std::optional<ConfigureRule> rule;
  int rulePosition = -1;  // in the configure; -1 for none, as the host has relaxed it
  bool isRuleMade = false;
  std::optional<bool> doesCompete;  // known once the rule was offered
  bool hasRivals = false;
};

}  // namespace VOVERAD019
