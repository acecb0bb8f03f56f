/*
 * Gives access to the steps of a pattern search one at a time: groups, guesses, candidate patterns
 * and the choice among them. Features are divided by signature and then grouped; the candidates of
 * a group yield indicators or lead to patterns, which gather in a CandidateSets that the caller
 * holds and passes on. Some calls go to members of the finder and others to free functions, so a
 * Finder is needed for a part of them alone.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "features/patterns/recognition/FeaturePatternFinder.h"
#include "features/patterns/recognition/PatternDataUnitsInfo.h"

namespace VOVERAD019 {

class FeaturePatternFinderTester {
 public:
  using Finder = FeaturePatternFinder;
  using Indicators = Finder::Indicators;
  using IndicatorKinds = Finder::IndicatorKinds;
  using CandidateSets = Finder::CandidateSets;

  // Groups.
  static auto TestDivideFeaturesBySignature(const FeatureDataUnits& features) {
    return DivideFeaturesBySignature(features);
  }
  static std::vector<FeatureGroup> TestGroupFeatures(const SignatureGroup& group, PatternGroupType type) {
    std::vector<FeatureGroup> groups = GroupFeatures(group);
    // GroupFeatures is not told the type, so the filter comes afterwards: asking for one type does
    // not change how the groups are formed, and those that remain keep their order.
    std::erase_if(groups, [type](const FeatureGroup& each) { return each.type != type; });
    return groups;
  }
  static std::vector<FeatureGroup> TestGenerateGeneralGroups(const SignatureGroup& group) {
    return TestGroupFeatures(group, PatternGroupType::General);  // without those that another type has too
  }

  // Guesses, and the patterns that they lead to.
  static Indicators TestFindPatternIndicatorsInGroup(Finder& finder, const SignatureGroup& group,
                                                     const FeatureGroup& candidates, IndicatorKinds kinds) {
    return finder.FindPatternIndicatorsInGroup(group, candidates, kinds);
  }
  static auto TestGroupLinearIndicatorsIntoParallelEqualSpacingGroups(const Indicators& indicators) {
    return Finder::GroupLinearIndicatorsIntoParallelEqualSpacingGroups(indicators);
  }
  static void TestFindAndAddPatternsOfTypeInGroup(Finder& finder, const SignatureGroup& group,
                                                  const FeatureGroup& candidates, IndicatorKinds kinds,
                                                  CandidateSets& sets) {
    finder.FindAndAddPatternsOfTypeInGroup(group, candidates, kinds, sets);
  }
  static void TestAddPatternDataUnit(const Finder& finder, std::unique_ptr<PatternDataUnit> pattern,
                                     CandidateSets& sets) {
    // The caller gives up the pattern with the move. The finder is const here, so the outcome is
    // to be looked for in sets.
    finder.AddPatternDataUnit(std::move(pattern), sets);
  }
  static auto TestDivideFoundPattern(const RectangularPatternDataUnit& pattern) { return DivideFoundPattern(pattern); }

  // The choice.
  static void TestRemoveLinearPatternsContainedWithRectangularPatterns(CandidateSets& sets) {
    RemoveLinearPatternsContainedWithRectangularPatterns(sets);
  }
  static bool TestCompareSimilarPatternArrays(const SignatureGroup& group, const PatternDataUnitsInfo& a,
                                              const PatternDataUnitsInfo& b) {
    return CompareSimilarPatternArrays(group, a, b);
  }
  // The others go.
  static PatternDataUnitsInfo TestFindBestPatternsInfoArray(const SignatureGroup& group, CandidateSets sets) {
    // The sets are taken by value, so moving the best entry out does not disturb what the caller
    // still holds. No sets give a default-made info, which also keeps the dereference away from
    // that case.
    return sets.empty() ? PatternDataUnitsInfo() : std::move(*Finder::FindBestPatternsInfoArray(group, sets));
  }
};

}  // namespace VOVERAD019
