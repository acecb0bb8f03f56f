/*
 * Sorts the rules of a rectangular pattern so that the occurrences farthest from the edit, in
 * steps of the grid, are tried first. GetRulesInAttemptOrder copies the cluster's rules, takes the
 * occurrences of least depth from GetNearestOccurrences and sorts by distance to them. The result
 * stays in ordered_ until ResetCachedDataOnNextRule clears it.
 */
#include "configure/behaviour/PatternOccurrenceCluster.h"

#include <algorithm>
#include <limits>

#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "features/patterns/RectangularPattern.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

void PatternOccurrenceCluster::ResetCachedDataOnNextRule() {
  OrderedRuleCluster::ResetCachedDataOnNextRule();
  ordered_.clear();
}

int PatternOccurrenceCluster::ComputeDepth() const {
  const auto* const pattern = graph_.FindObject(cluster_.GetSubject().tag, BehaviourGraphObjectType::Pattern);
  // The -1 is what the cluster order reads as not reached.
  return pattern ? pattern->GetDepthForARuleOnThisObject() : -1;
}

std::vector<ConfigureRule> PatternOccurrenceCluster::GetRulesInAttemptOrder() {
  if (!ordered_.empty()) return ordered_;
  ordered_ = cluster_.GetRules();
  const auto& patterns = graph_.GetInteraction().GetPatterns();
  const auto found = std::ranges::find(patterns, cluster_.GetSubject().tag, &Pattern::GetTag);
  const auto* const pattern = found == patterns.end() ? nullptr : dynamic_cast<const RectangularPattern*>(*found);
  // Without a rectangular pattern there is no grid to measure on, so the rules keep the cluster's
  // order.
  if (!pattern) return ordered_;

  const std::vector<int> nearest = GetNearestOccurrences(*pattern);
  const auto getSquaredDistance = [&](const ConfigureRule& rule) {
    int x = 0, y = 0;
    pattern->GetXYFromOccurrenceNum(rule.patternOccurrence, x, y);
    int least = std::numeric_limits<int>::max();
    for (const int occurrence : nearest) {
      int nearX = 0, nearY = 0;
      pattern->GetXYFromOccurrenceNum(occurrence, nearX, nearY);
      least = std::min(least, (nearX - x) * (nearX - x) + (nearY - y) * (nearY - y));
    }
    return least;
  };
  std::ranges::stable_sort(ordered_, {}, [&](const ConfigureRule& rule) {
    // With the nearest occurrence at (0, 0), a rule at (3, 1) gets -10 and goes before one at (2,
    // 0) with -4. Equal distances go by occurrence number.
    return std::pair(-getSquaredDistance(rule), rule.patternOccurrence);
  });
  return ordered_;
}

// To what is edited. All of them when none was reached.
std::vector<int> PatternOccurrenceCluster::GetNearestOccurrences(const RectangularPattern& pattern) const {
  std::vector<int> nearest;
  int least = std::numeric_limits<int>::max();
  for (int i = 0; i < pattern.GetNestedOccurrenceCount(); ++i) {
    Pairs pairs;
    for (const Object* const member : pattern.GetNestedOccurrence(i, false)) {
      if (const auto* const reference = dynamic_cast<const Reference*>(member)) {
        pairs.push_back(reference->GetRefDefPair());
      }
    }
    const int depth = GetLeastDepth(pairs);
    const int rank = depth < 0 ? std::numeric_limits<int>::max() : depth;
    // Depths -1, 3, 2, 2 leave the last two: a smaller rank clears the list, an equal one adds to
    // it.
    if (rank > least) continue;
    if (rank < least) nearest.clear();
    least = rank;
    const int perOccurrence = pattern.GetNestedOccurrenceCount() / pattern.GetOccurrenceCount();
    // With 12 nested occurrences in 4, each has 3, so nested index 7 belongs to occurrence 2.
    nearest.push_back(i / perOccurrence);
  }
  return nearest;
}

}  // namespace VOVERAD019
