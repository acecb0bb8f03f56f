/*
 * Finds patterns among features by taking the best candidates first. Each set with one signature
 * is grouped, searched and reduced: the best set of patterns is accepted, its features are marked
 * as used, and the search is repeated when those marks make the remaining candidates unreliable,
 * until it yields none. The marks in the signature group are the state that links these steps.
 * Within them an index is a position in the signature group, and it is translated to the caller's
 * list at the end.
 */
#include "features/patterns/recognition/FeaturePatternFinder.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneFeatureDataUnit.h"
#include "features/patterns/recognition/PatternDataUnitsInfo.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// Whether the features in the corners of a square turn into each other.
bool IsSquareOfFeaturesCircular(const RectangularPatternDataUnit& square, const SignatureGroup& group) {
  // Each corner with its two neighbours.
  constexpr std::array<std::array<int, 3>, 4> kCorners = {{{0, 1, 2}, {3, 1, 2}, {2, 0, 3}, {1, 0, 3}}};
  // Places 0 and 1 are one side and 2 and 3 the opposite one. If place 0 is empty, the corner at 3
  // with 1 and 2 still serves; with two places empty no corner has both neighbours.
  const auto corner = std::ranges::find_if(kCorners, [&](const auto& places) {
    return std::ranges::all_of(places, [&](int place) { return square.indices[place] >= 0; });
  });
  if (corner == kCorners.end()) return false;
  const auto at = [&](int place) -> const FeatureDataUnit& { return *group.features[square.indices[place]]; };
  const FeatureDataUnit& first = at((*corner)[0]);
  // A circle of quarter turns about the middle, against which both neighbours are checked.
  const CircularPatternIndicator circle(0, first.origin, square.grid.GetMiddle(),
                                        GetNormalDir(square.grid.xDirection, square.grid.yDirection),
                                        std::numbers::pi / 2);
  return circle.IsOrientationConsistent(first, at((*corner)[1])) &&
         circle.IsOrientationConsistent(first, at((*corner)[2]));
}

std::unique_ptr<PatternDataUnit> ConvertSquarePatternToCircularPattern(const RectangularPatternDataUnit& square) {
  // The grid counts row by row, the circle goes round, so the last two places are swapped. An
  // empty corner stays empty. A side of 10 gives a radius of 7.07.
  const std::vector<int>& corners = square.indices;
  const Vec centre = square.grid.GetMiddle();
  return std::make_unique<CircularPatternDataUnit>(
      QOR::PatternShapeCircular, std::vector{corners[0], corners[1], corners[3], corners[2]},
      Dir(CrossProduct(square.grid.xDirection, square.grid.yDirection)), std::numbers::pi / 2, centre,
      (square.grid.origin - centre).Length(), QOR::CircularPatternSpacingTypeFullCircle);
}

}  // namespace

PatternDataUnits FeaturePatternFinder::FindPatterns(const FeatureDataUnits& features) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  for (const auto& feature : features) {
    if (auto* const clone = dynamic_cast<CloneFeatureDataUnit*>(feature.get())) {
      // Grouping reads these faces, so they are filled in before the features are divided.
      clone->neighbourFaces = kernel.FacesGetOutsideNeighbours(clone->faces);
    }
    const QORBody body = feature->faces.empty() ? QORBody() : QORBody::QORBodyOfEntity(feature->faces.front());
    if (body.IsNotNull()) bodies_.insert(body);
  }
  centreAxes_.reset();
  PatternDataUnits patterns;
  for (const std::vector<int>& members : DivideFeaturesBySignature(features)) {
    SignatureGroup group;
    for (const int member : members) {
      FeatureDataUnit& feature = *features[member];
      group.features.push_back(&feature);
      // A feature without faces gets 0, which keeps this list parallel to the features.
      group.lowestFaces.push_back(feature.faces.empty() ? 0 : std::ranges::min(feature.faces));
    }
    group.isUsed.resize(members.size());
    for (auto& pattern : FindPatternsInSignatureGroup(group)) {
      for (int& index : pattern->indices) {
        // With members {2, 5, 9}, index 1 becomes 5. Missing places stay negative.
        if (index >= 0) index = members[index];
      }
      patterns.push_back(std::move(pattern));
    }
  }
  return patterns;
}

PatternDataUnits FeaturePatternFinder::FindPatternsInSignatureGroup(SignatureGroup& group) {
  // Grouping does not depend on what is used, so it is done once for all searches.
  const std::vector<FeatureGroup> groups = GroupFeatures(group);
  const auto isUsed = [&group](int index) { return index >= 0 && group.isUsed[index]; };
  PatternDataUnits accepted;
  while (true) {
    CandidateSets sets = FindCandidates(group, groups);
    if (sets.empty()) return accepted;
    // Compared with the marks later on, this tells which features were taken since the search.
    const std::vector<char> before = group.isUsed;
    // Features taken since the search hid neighbours of those that lie no farther from them than from each other.
    const auto wasHidden = [&](const PatternDataUnitsInfo& set) {
      for (std::size_t i = 0; i < before.size(); ++i) {
        if (before[i] || !group.isUsed[i]) continue;
        for (const auto& record : set.records) {
          for (const int index : record->indices) {
            // With a spacing measure of 20, a feature taken 15 away from a member calls for a new
            // search; one 25 away does not.
            if (index >= 0 && (group.features[index]->origin - group.features[i]->origin).Length() < set.spacingMeasure)
              return true;
          }
        }
      }
      return false;
    };
    // The next best ones follow at once, until the best has lost features: a new search may then read the rest of them
    // in a better way.
    while (!sets.empty()) {
      const auto best = FindBestPatternsInfoArray(group, sets);
      // A missing place is negative and does not count as used.
      if (std::ranges::any_of(best->records,
                              [&](const auto& record) { return std::ranges::any_of(record->indices, isUsed); })) {
        break;
      }
      if (wasHidden(*best)) break;
      for (auto& pattern : AcceptBestPatterns(group, *best)) accepted.push_back(std::move(pattern));
      // The set may go now that its patterns have been moved out; the iterator is not used after
      // this.
      sets.erase(best);
      for (PatternDataUnitsInfo& set : sets) {
        std::erase_if(set.records, [&](const auto& record) {
          // Of five features with three taken, two remain and the record goes. With two taken it
          // stays, and leads to a new search if its set comes out best.
          return record->GetNumberOfNonMissingOccurrences() - std::ranges::count_if(record->indices, isUsed) < 3;
        });
      }
      std::erase_if(sets, [](const PatternDataUnitsInfo& set) { return set.records.empty(); });
    }
  }
}

FeaturePatternFinder::CandidateSets FeaturePatternFinder::FindCandidates(const SignatureGroup& group,
                                                                         const std::vector<FeatureGroup>& groups) {
  CandidateSets sets;
  for (const FeatureGroup& candidates : groups) {
    if (candidates.type == PatternGroupType::Ring) {
      // The axes of a ring group meet in a point, so circles alone are tried.
      FindAndAddPatternsOfTypeInGroup(group, candidates, IndicatorKinds::Circular, sets);
      continue;
    }
    FindAndAddPatternsOfTypeInGroup(group, candidates, IndicatorKinds::All, sets);
    FindAndAddPatternsOfTypeInGroup(group, candidates, IndicatorKinds::Linear, sets);
  }
  // Waits until all groups have added theirs, since a row and the grid that contains it may come
  // from different ones. Coverage is worked out afterwards, on what is left.
  RemoveLinearPatternsContainedWithRectangularPatterns(sets);
  for (PatternDataUnitsInfo& set : sets) set.CalculatePatternsInfoCoverage();
  return sets;
}

void FeaturePatternFinder::FindAndAddPatternsOfTypeInGroup(const SignatureGroup& group, const FeatureGroup& candidates,
                                                           IndicatorKinds kinds, CandidateSets& sets) {
  for (const auto& indicator : FindPatternIndicatorsInGroup(group, candidates, kinds)) {
    // Read at each turn and not beforehand, so an indicator consumed in the meantime makes no
    // pattern.
    if (indicator->isConsumed) continue;
    if (auto pattern = indicator->CreatePatternDataUnit(group, candidates)) {
      AddPatternDataUnit(std::move(pattern), sets);
    }
  }
}

FeaturePatternFinder::CandidateSets::iterator FeaturePatternFinder::FindBestPatternsInfoArray(
    const SignatureGroup& group, CandidateSets& sets) {
  // The sets must not be empty, as the caller's loop ensures; otherwise the result is the end
  // iterator.
  auto best = sets.begin();
  for (auto set = sets.begin(); set != sets.end(); ++set) {
    if (set != best && !CompareSimilarPatternArrays(group, *best, *set)) best = set;
  }
  return best;
}

PatternDataUnits FeaturePatternFinder::AcceptBestPatterns(SignatureGroup& group, PatternDataUnitsInfo& best) const {
  // Sharing is settled before the first mark is set, because the marks do not say which record
  // took a feature.
  best.EliminateFeatureSharing(group);
  PatternDataUnits accepted;
  for (auto& record : best.records) {
    for (const int index : record->indices) {
      if (index >= 0) group.isUsed[index] = true;
    }
    const auto* const grid = dynamic_cast<const RectangularPatternDataUnit*>(record.get());
    std::unique_ptr<PatternDataUnit> circle;
    if (grid && grid->IsSquare()) {
      // Holes in the corners of a square lie in a grid and on a circle. So do copies that turn with it; circles that
      // turn with it are only taken for the second.
      const FeatureDataUnit& exemplar = *group.features[record->GetFirstNonMissingIndex()];
      const bool isPattern = exemplar.type == QOR::FindGeometricFeatureTypePattern;
      // Holes need no check of orientation. Other features must turn with the square, and patterns
      // among them must be circular as well.
      if (exemplar.type == QOR::FindGeometricFeatureTypeHole ||
          ((!isPattern || exemplar.patternType == QOR::PatternDataTypeCircular) &&
           IsSquareOfFeaturesCircular(*grid, group))) {
        circle = ConvertSquarePatternToCircularPattern(*grid);
      }
      // The grid pointer leads into this record, so the circle has to be made first. For patterns
      // it replaces the grid; for holes and other features both are accepted.
      if (circle && isPattern) record.reset();
    }
    if (record) accepted.push_back(std::move(record));
    if (circle) accepted.push_back(std::move(circle));
  }
  return accepted;
}

}  // namespace VOVERAD019
