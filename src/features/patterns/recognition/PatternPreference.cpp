/*
 * Decides which of two competing patterns, or sets of patterns, to prefer, and removes patterns
 * that repeat the features of others. The comparisons form a chain from the strongest criterion to
 * the weakest: a helper returns an empty optional on a tie, which hands the decision to the next
 * one, and the face tags settle what is left. Set comparison reads the coverage and spacing
 * measure stored by CalculatePatternsInfoCoverage, so that has to run first, and again after
 * records change. Indices below zero stand for empty places.
 */
#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "features/patterns/recognition/PatternDataUnitsInfo.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"

namespace VOVERAD019 {
namespace {

// Sorted because std::ranges::set_difference and std::ranges::includes both require ascending
// input.
std::vector<int> GetSortedFeatures(const PatternDataUnit& pattern) {
  std::vector<int> features;
  std::ranges::copy_if(pattern.indices, std::back_inserter(features), [](int index) { return index >= 0; });
  std::ranges::sort(features);
  return features;
}

// Of those that the other pattern does not hold; 0 when it holds all.
int GetLowestFaceTag(const SignatureGroup& group, const PatternDataUnit& pattern, const PatternDataUnit& other) {
  std::vector<int> own;
  std::ranges::set_difference(GetSortedFeatures(pattern), GetSortedFeatures(other), std::back_inserter(own));
  // 0 doubles as "none found yet", so a real tag must not be 0. Features 4 and 7 with tags 310 and
  // 120 give 120.
  int lowest = 0;
  for (const int feature : own) {
    const int face = group.lowestFaces[feature];
    if (lowest == 0 || face < lowest) lowest = face;
  }
  return lowest;
}

// A rank in which the lower number wins. Linear patterns have no case of their own and land in the
// default, behind rectangular and circular ones.
int PatternShapeToInt(QOR::PatternShape shape) {
  switch (shape) {
    case QOR::PatternShapeRectangular:
      return 1;
    case QOR::PatternShapeCircular:
      return 2;
    case QOR::PatternShapeCircularRadial:
      return 3;
    default:
      return 4;
  }
}

// Each decides only where there is a difference.
std::optional<bool> IsLess(double a, double b) { return IsEqualLinear(a, b) ? std::nullopt : std::optional(a < b); }

template <class Number>
std::optional<bool> IsMore(Number a, Number b) {
  return a == b ? std::nullopt : std::optional(a > b);
}

// Both patterns must be of the same kind, as the casts of the other one are unchecked; the caller
// compares shape ranks first.
std::optional<bool> IsPreferableExtent(const PatternDataUnit& current, const PatternDataUnit& other) {
  if (const auto* const circle = dynamic_cast<const CircularPatternDataUnit*>(&current)) {
    return IsLess(circle->radius, static_cast<const CircularPatternDataUnit&>(other).radius);
  }
  const auto& a = static_cast<const RectangularPatternDataUnit&>(current).grid;
  const auto& b = static_cast<const RectangularPatternDataUnit&>(other).grid;
  const auto getExtent = [](const RectangularPatternDataUnit::Grid& grid) {
    // Counts times spacings, not the gaps between places: 3 by 2 at 10 and 20 gives hypot(30, 40)
    // = 50.
    return std::hypot(grid.xCount * grid.xSpacing, grid.yCount * grid.ySpacing);
  };
  // The condition asks whether there is a decision at all, not whether it is true; a decided false
  // is returned too.
  if (const auto isSmaller = IsLess(getExtent(a), getExtent(b))) return isSmaller;
  if (a.ySpacing <= 0 || b.ySpacing <= 0) return std::nullopt;
  // Distance of the spacing ratio from 1, where the smaller wins: 10 by 10 gives 0 and beats 10 by
  // 20 with 0.5. The check above keeps the divisors positive.
  const double aspectA = std::abs(1 - a.xSpacing / a.ySpacing), aspectB = std::abs(1 - b.xSpacing / b.ySpacing);
  return IsEqualAngular(aspectA, aspectB) ? std::nullopt : std::optional(aspectA < aspectB);
}

}  // namespace

bool IsCurrentPatternDataUnitPreferable(const SignatureGroup& group, const PatternDataUnit& current,
                                        const PatternDataUnit& other) {
  if (const auto hasMore =
          IsMore(current.GetNumberOfNonMissingOccurrences(), other.GetNumberOfNonMissingOccurrences())) {
    return *hasMore;
  }
  if (const auto isSimpler = IsMore(PatternShapeToInt(other.shape), PatternShapeToInt(current.shape))) {
    return *isSimpler;
  }
  // The numbers of present features are equal here, so the pattern with more places is the one
  // with more gaps.
  if (const auto isLarger = IsMore(current.indices.size(), other.indices.size())) return *isLarger;
  if (const auto isCloser = IsPreferableExtent(current, other)) return *isCloser;
  // On a complete tie the current pattern wins, because of the <=.
  return GetLowestFaceTag(group, current, other) <= GetLowestFaceTag(group, other, current);
}

bool CompareSimilarPatternArrays(const SignatureGroup& group, const PatternDataUnitsInfo& a,
                                 const PatternDataUnitsInfo& b) {
  // Coverage and spacing decide only if a set holds several patterns; two single patterns go
  // straight to the direct comparison. Neither set may be empty.
  if (a.records.size() > 1 || b.records.size() > 1) {
    if (const auto coversMore = IsMore(a.coverage, b.coverage)) return *coversMore;
    if (const auto isCloser = IsLess(a.spacingMeasure, b.spacingMeasure)) return *isCloser;
  }
  return IsCurrentPatternDataUnitPreferable(group, *a.records.front(), *b.records.front());
}

void RemoveLinearPatternsContainedWithRectangularPatterns(std::vector<PatternDataUnitsInfo>& sets) {
  std::vector<std::vector<int>> grids;
  for (const PatternDataUnitsInfo& set : sets) {
    if (set.records.front()->shape != QOR::PatternShapeRectangular) continue;
    // Kept apart per grid, so a row spread over two grids is not taken as contained.
    for (const auto& record : set.records) grids.push_back(GetSortedFeatures(*record));
  }
  for (PatternDataUnitsInfo& set : sets) {
    if (set.records.front()->shape != QOR::PatternShapeLinear) continue;
    std::erase_if(set.records, [&](const auto& record) {
      const std::vector<int> row = GetSortedFeatures(*record);
      // With a grid of features 1 to 6, row {1, 2, 3} goes and row {5, 6, 7} stays.
      return std::ranges::any_of(grids, [&](const auto& grid) { return std::ranges::includes(grid, row); });
    });
  }
  // Emptied sets must go, since other functions here read records.front() unchecked.
  std::erase_if(sets, [](const PatternDataUnitsInfo& set) { return set.records.empty(); });
}

void PatternDataUnitsInfo::CalculatePatternsInfoCoverage() {
  std::set<int> features;
  for (const auto& record : records) features.insert(record->indices.begin(), record->indices.end());
  // Empty places are no feature: {1, 2, -1} and {2, 3} cover 3.
  features.erase(-1);
  coverage = features.size();
  spacingMeasure = records.front()->CalculateSpacingMeasure();
}

// Greedy: the pattern with the most features keeps them, the rest lose what it took, and the
// choice is repeated on the reduced patterns. With {1, 2, 3, 4, 5}, {5, 6, 7, 8} and {8, 9}, the
// first takes 5, the second survives as {-1, 6, 7, 8}, and the third is left with 9 alone and is
// dropped. Records may end up empty.
void PatternDataUnitsInfo::EliminateFeatureSharing(const SignatureGroup& group) {
  std::vector<PatternDataUnit*> left;
  for (const auto& record : records) left.push_back(record.get());
  std::set<int> taken;
  while (!left.empty()) {
    auto most = left.begin();
    for (auto other = std::next(most); other != left.end(); ++other) {
      const auto hasMore =
          IsMore((*other)->GetNumberOfNonMissingOccurrences(), (*most)->GetNumberOfNonMissingOccurrences());
      if (hasMore ? *hasMore : GetLowestFaceTag(group, **other, **most) < GetLowestFaceTag(group, **most, **other)) {
        most = other;
      }
    }
    taken.insert((*most)->indices.begin(), (*most)->indices.end());
    // Only the work list shrinks; records keeps its order and its ownership, so the raw pointers
    // stay valid until the final erase.
    left.erase(most);
    for (PatternDataUnit* record : left) {
      std::ranges::replace_if(
          record->indices, [&](int index) { return taken.contains(index); }, -1);
    }
  }
  std::erase_if(records, [](const auto& record) { return record->GetNumberOfNonMissingOccurrences() < 3; });
}

}  // namespace VOVERAD019
