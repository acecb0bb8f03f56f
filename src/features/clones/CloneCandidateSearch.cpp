/*
 * Tries the sample at each start and collects the matches, each set of faces once. A match marks
 * the starts that would lead to it again, so that later ones are skipped without a test. If copies
 * may not overlap, those that share faces are removed at the end, when all matches are known.
 */
#include "features/clones/CloneCandidateSearch.h"

#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "features/clones/CloneSampleFeature.h"
#include "features/clones/CloneStages.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// The sample's own faces are known from the beginning, so a match of the sample onto itself is
// never accepted. Only symmetry about an axis rules out overlapping copies.
CloneCandidateSearch::CloneCandidateSearch(Interaction& interaction, const CloneSampleFeature& sample,
                                           const CloneFeatureFindingEnvironment& environment)
    : interaction_(interaction),
      sample_(sample),
      environment_(environment),
      mayOverlap_(sample.GetSymmetryType() != CloneInternalSymmetryType::AboutAxis),
      known_{{sample.GetFaces().begin(), sample.GetFaces().end()}} {}

std::vector<CloneMatch> CloneCandidateSearch::Run(const std::vector<CloneFeatureCandidate>& starts,
                                                  QOR::ResultType& result) {
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  if (!mayOverlap_) tested_.insert(sample_.GetRootPositions().begin(), sample_.GetRootPositions().end());
  for (const CloneFeatureCandidate& start : starts) {
    const bool hasEdge = !sample_.GetProperties().isSingleEntity;
    // A sample of a single entity is recorded with an empty edge, so starts on the same face with
    // different edges need only one test.
    if (tested_.contains({start.face, hasEdge ? start.edge : PlacedEntity()})) continue;
    const StageTimer stage(collector, CloneStages::kTestCandidate);
    TestStartTuple(start, result);
    if (result != QOR::ResultTypeSuccess) return {};
  }
  if (!mayOverlap_) FilterOverlappingCandidates();
  return std::move(accepted_);
}

// Where the sample fits in more ways than on itself, there are several copies that share their first face.
void CloneCandidateSearch::TestStartTuple(const CloneFeatureCandidate& start, QOR::ResultType& result) {
  std::vector<CloneMatch> matches = sample_.TestCandidate(graph_, environment_, start, result);
  // With a symmetry count of 4, up to 4 matches at one start are gone through, but a fifth makes
  // all of them be dropped.
  if (!mayOverlap_ && int(matches.size()) > sample_.GetSymmetryCount()) return;
  for (CloneMatch& match : matches) {
    // Positions are marked for duplicates as well, and before the match is moved from below.
    MarkRootImagesTested(match);
    std::set<PlacedEntity> images;
    for (const auto& [face, image] : match.faces) images.insert(image);
    if (known_.insert(std::move(images)).second) accepted_.push_back(std::move(match));
  }
}

void CloneCandidateSearch::MarkRootImagesTested(const CloneMatch& match) {
  for (const auto& [face, edge] : sample_.GetRootPositions()) {
    // Every root face and edge of the sample must have an image in the match, since at() throws
    // otherwise.
    tested_.insert({match.faces.at(face), edge.first ? match.edges.at(edge) : PlacedEntity()});
  }
}

// Of copies that share a face with each other or with the sample, none is one.
void CloneCandidateSearch::FilterOverlappingCandidates() {
  // All uses are counted before anything is erased, so both sides of an overlap go: copies with
  // faces {1, 2} and {2, 3} both use face 2 and both are removed.
  std::map<PlacedEntity, int> uses;
  for (const PlacedEntity& face : sample_.GetFaces()) ++uses[face];
  for (const CloneMatch& match : accepted_) {
    for (const auto& [face, image] : match.faces) ++uses[image];
  }
  std::erase_if(accepted_, [&](const CloneMatch& match) {
    return std::ranges::any_of(match.faces, [&](const auto& pair) { return uses.at(pair.second) > 1; });
  });
}

}  // namespace VOVERAD019
