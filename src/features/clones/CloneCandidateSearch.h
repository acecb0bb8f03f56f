#pragma once

#include <set>

#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMatch.h"
#include "features/clones/FaceEdgeGraph.h"
#include "host/Result.h"

namespace VOVERAD019 {

class CloneFeatureFindingEnvironment;
class CloneSampleFeature;
class Interaction;

// Tests where a copy may start, and finds each copy once: the places from which it would be found again are left out.
class CloneCandidateSearch {
 public:
  CloneCandidateSearch(Interaction& interaction, const CloneSampleFeature& sample,
                       const CloneFeatureFindingEnvironment& environment);

  // Without the sample itself. None, and the result says so, when the host stops the search.
  std::vector<CloneMatch> Run(const std::vector<CloneFeatureCandidate>& starts, QOR::ResultType& result);

 private:
  void TestStartTuple(const CloneFeatureCandidate& start, QOR::ResultType& result);
  void MarkRootImagesTested(const CloneMatch& match);
  void FilterOverlappingCandidates();

  Interaction& interaction_;
  const CloneSampleFeature& sample_;
  const CloneFeatureFindingEnvironment& environment_;
  const bool mayOverlap_;
  FaceEdgeGraph graph_;  // what was read of the model
  std::set<CloneFeatureCandidate> tested_;
  std::set<std::set<PlacedEntity>> known_;  // the faces of the sample and of each copy
  std::vector<CloneMatch> accepted_;
};

}  // namespace VOVERAD019
