#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "features/patterns/recognition/PatternIndicator.h"

namespace VOVERAD019 {

class Interaction;
struct PatternDataUnitsInfo;

// Recognises patterns among found features: those that repeat on a circle, along a line or on a grid. Features of one
// signature are searched together, until what is left of them makes no pattern any more.
class FeaturePatternFinder {
 public:
  // Grids with empty rows or columns can be taken as several, which may then lie in a pattern themselves.
  FeaturePatternFinder(Interaction& interaction, bool divideFoundPatterns)
      : interaction_(interaction), divideFoundPatterns_(divideFoundPatterns) {}

  // Their entries are positions in the list of features. Through holes may be turned round.
  PatternDataUnits FindPatterns(const FeatureDataUnits& features);

 private:
  friend class FeaturePatternFinderTester;

  using Indicators = std::vector<std::unique_ptr<PatternIndicator>>;
  using CandidateSets = std::vector<PatternDataUnitsInfo>;
  enum class IndicatorKinds { Linear, Circular, All };  // all but linear ones

  PatternDataUnits FindPatternsInSignatureGroup(SignatureGroup& group);
  CandidateSets FindCandidates(const SignatureGroup& group, const std::vector<FeatureGroup>& groups);
  void FindAndAddPatternsOfTypeInGroup(const SignatureGroup& group, const FeatureGroup& candidates,
                                       IndicatorKinds kinds, CandidateSets& sets);
  // The set that nothing is better than.
  static CandidateSets::iterator FindBestPatternsInfoArray(const SignatureGroup& group, CandidateSets& sets);
  PatternDataUnits AcceptBestPatterns(SignatureGroup& group, PatternDataUnitsInfo& best) const;

  // Guesses, begun at each feature with its neighbours. [PatternIndicatorSearch.cpp]
  Indicators FindPatternIndicatorsInGroup(const SignatureGroup& group, const FeatureGroup& candidates,
                                          IndicatorKinds kinds);
  using Rows = std::vector<RectangularPatternIndicator*>;
  static std::vector<Rows> GroupLinearIndicatorsIntoParallelEqualSpacingGroups(const Indicators& indicators);
  bool IsAboutRoundFace(const Vec& centre, const Dir& axis);
  void CollectCandidateCentreAxes();

  // Files a record with those that are similar, in parts where it is divided. [PatternDivision.cpp]
  void AddPatternDataUnit(std::unique_ptr<PatternDataUnit> pattern, CandidateSets& sets) const;

  Interaction& interaction_;
  const bool divideFoundPatterns_;
  std::set<QORBody> bodies_;                                    // of all features
  std::optional<std::vector<std::pair<Vec, Dir>>> centreAxes_;  // of their round faces, once asked for
};

// Those of one signature. A through hole joins the others when it matches them from its far end. [FeatureGrouping.cpp]
std::vector<std::vector<int>> DivideFeaturesBySignature(const FeatureDataUnits& features);
// All groups of three or more that could hold patterns of one kind.
std::vector<FeatureGroup> GroupFeatures(const SignatureGroup& group);

// The grid without its empty rows and columns, in pieces of three places or more. [PatternDivision.cpp]
std::vector<std::unique_ptr<RectangularPatternDataUnit>> DivideFoundPattern(const RectangularPatternDataUnit& pattern);

}  // namespace VOVERAD019
