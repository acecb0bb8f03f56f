#pragma once

#include <set>
#include <vector>

#include "features/patterns/recognition/PatternIndicator.h"

namespace VOVERAD019 {

// Patterns of one kind and size, found side by side: they are accepted together.
struct PatternDataUnitsInfo {
  PatternDataUnits records;          // never empty between two steps
  std::set<std::vector<int>> known;  // what they hold, sorted
  double spacingMeasure = 0;         // of the first
  std::size_t coverage = 0;          // how many features they hold together

  void CalculatePatternsInfoCoverage();
  // What two records share stays with the one that has more. Records that are left with fewer than three go.
  void EliminateFeatureSharing(const SignatureGroup& group);
};

// Whether the first of two readings of the same features is the better one: it holds more of them, has the simpler
// shape, lies closer together. Face tags decide at last. [PatternPreference.cpp]
bool IsCurrentPatternDataUnitPreferable(const SignatureGroup& group, const PatternDataUnit& current,
                                        const PatternDataUnit& other);
bool CompareSimilarPatternArrays(const SignatureGroup& group, const PatternDataUnitsInfo& a,
                                 const PatternDataUnitsInfo& b);
// Rows that lie on a grid say nothing new.
void RemoveLinearPatternsContainedWithRectangularPatterns(std::vector<PatternDataUnitsInfo>& sets);

}  // namespace VOVERAD019
