#pragma once

#include <set>
#include <vector>

#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMaps.h"
#include "host/Result.h"

namespace VOVERAD019 {

class EdgeChainElement;
class EdgeElement;
class FaceEdgeGraph;
class FaceElement;
class GraphMatcherBranchingManager;

// The ways in which a candidate corresponds to the sample.
class GraphMatchSolutionGroup {
 public:
  int GetNumSolutions() const { return int(solutions_.size()); }
  // Empty when there is no such solution.
  const FaceMap& GetFaceMapAtIndex(std::size_t index) const;
  const EdgeMap& GetEdgeMapAtIndex(std::size_t index) const;
  void Add(FaceMap faces, EdgeMap edges) { solutions_.emplace_back(std::move(faces), std::move(edges)); }

 private:
  std::vector<std::pair<FaceMap, EdgeMap>> solutions_;
};

// Finds how the faces and edges of a candidate correspond to those of a sample. From one face and edge the rest follows
// over their neighbours. Only other loops of a face, the next branch of a loop that the border cuts into several, and
// the next region of the sample can start in several places, and each is tried.
class GraphMatcher {
 public:
  // The candidate graph keeps what was read of the model: one serves all candidates. Without a manager nothing is known
  // of places, so that only the first region is matched, and starts that can't lie right are tried too.
  explicit GraphMatcher(FaceEdgeGraph& candidateGraph, GraphMatcherBranchingManager* manager = nullptr)
      : candidateGraph_(candidateGraph), manager_(manager) {}

  // The candidate's face and edge are to be those at which the sample's first graph starts. None, and the result says
  // so, when the host stops the search.
  GraphMatchSolutionGroup FindAllMatches(FaceEdgeGraph& templateGraph, const PlacedEntity& candidateFace,
                                         const PlacedEntity& candidateEdge, QOR::ResultType& result);

 private:
  FaceEdgeGraph& candidateGraph_;
  GraphMatcherBranchingManager* const manager_;
};

}  // namespace VOVERAD019
