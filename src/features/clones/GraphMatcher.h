#pragma once

#include <atomic>
#include <optional>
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
  void Add(FaceMap faces, EdgeMap edges) { solutions_.emplace_back(std::move(faces), std::move(edges)); }
  int GetNumSolutions() const { return int(solutions_.size()); }
  // Empty when there is no such solution.
  const FaceMap& GetFaceMapAtIndex(std::size_t index) const;
  const EdgeMap& GetEdgeMapAtIndex(std::size_t index) const;

 private:
  std::vector<std::pair<FaceMap, EdgeMap>> solutions_;
};

// Entities of the sample, each with one of the candidate that is no other's. The last ones can be taken back.
class GraphMatchPairs {
 public:
  // False when one of the two is paired with another already.
  bool Add(const PlacedEntity& sample, const PlacedEntity& candidate);
  const PlacedEntity* Find(const PlacedEntity& sample) const;
  bool HasCandidate(const PlacedEntity& candidate) const { return samples_.contains(candidate); }
  const std::map<PlacedEntity, PlacedEntity>& GetMap() const { return candidates_; }

  std::size_t GetSize() const { return added_.size(); }
  void TakeBackTo(std::size_t size);

 private:
  std::map<PlacedEntity, PlacedEntity> candidates_;
  std::map<PlacedEntity, PlacedEntity> samples_;
  std::vector<PlacedEntity> added_;
};

// Finds how the faces and edges of a candidate correspond to those of a sample. From one face and edge the rest follows
// over their neighbours. Only another loop of a face, the next branch of a loop that the border cuts into several, and
// the next region of the sample can start in several places. Each is tried.
class GraphMatcher {
 public:
  // The candidate graph keeps what was read of the model: one serves all candidates. Without a manager nothing is known
  // of places, so only the first region is matched, and starts that can't lie right are tried too.
  explicit GraphMatcher(FaceEdgeGraph& candidateGraph, GraphMatcherBranchingManager* manager = nullptr)
      : candidateGraph_(candidateGraph), manager_(manager) {}

  // The candidate's face and edge are to be those at which the sample's first graph starts. None, and the result says
  // so, when the host stops the search.
  GraphMatchSolutionGroup FindAllMatches(FaceEdgeGraph& templateGraph, const PlacedEntity& candidateFace,
                                         const PlacedEntity& candidateEdge, QOR::ResultType& result);
  // One region, without a choice. Adds its faces, each of the sample with its candidate.
  bool DoDeterministicMatch(FaceEdgeGraph& templateGraph, int candidateFace, int candidateEdge,
                            std::map<int, int>& faces);
  PlacedEntity GetCandidateFaceFromSampleFace(const PlacedEntity& face) const;  // zeros for one that is not matched
  bool TemplateFaceHasKnownMapping(const PlacedEntity& face) const { return faces_.Find(face); }

 private:
  friend class FaceEdgeGraphTester;

  // Two faces, each with an edge from which its loop is walked.
  struct Walk {
    FaceElement* templateFace;
    EdgeElement* templateEdge;
    FaceElement* candidateFace;
    EdgeElement* candidateEdge;
  };
  // A face and an edge of the sample from which nothing is matched yet.
  struct Branch {
    FaceElement* face;
    EdgeElement* edge;
  };
  // How much was matched at some time.
  struct Mark {
    std::size_t faces, edges, loops, branches, nextBranch;
  };
  // A branch, and where it can start in the candidate: the first ones have been tried.
  struct GraphMatchState {
    Branch branch;
    std::vector<CloneFeatureCandidate> starts;
    Mark mark;
    std::size_t tried = 0;
  };

  Mark GetMark() const;
  void TakeBackTo(const Mark& mark);

  bool MatchRegion(const Branch& branch, const CloneFeatureCandidate& start);
  bool MatchLoop(const Walk& walk);
  bool MatchEdge(const Walk& walk);
  bool MatchFace(FaceElement& templateFace, FaceElement& candidateFace);

  void NoteBranches(const Walk& walk);
  bool IsMatched(const EdgeChainElement& chain) const;
  bool IsNext(const EdgeChainElement& chain) const;
  std::optional<Branch> GetNextIndependentBranch(FaceEdgeGraph& region);
  std::vector<CloneFeatureCandidate> GetStarts(const Branch& branch) const;
  void RemoveMisplacedStarts(const Branch& branch, std::vector<CloneFeatureCandidate>& starts) const;
  std::vector<CloneFeatureCandidate> GetCandidateEdgesForOtherLoop(const PlacedEntity& candidateFace) const;
  std::vector<CloneFeatureCandidate> GetCandidateEdgesForNextChain(const EdgeChainElement& branch,
                                                                   const PlacedEntity& candidateFace) const;

  FaceEdgeGraph& candidateGraph_;
  GraphMatcherBranchingManager* const manager_;

  static inline std::atomic<int> s_numDeterministicmatches = 0;  // regions matched by the last search

  std::vector<GraphMatchState> open_;  // each branch with those that were chosen before it
  GraphMatchPairs faces_;
  GraphMatchPairs edges_;
  GraphMatchPairs loops_;
  std::vector<EdgeChainElement*> branches_;  // of the matched faces, some of which are matched by now
  std::size_t nextBranch_ = 0;

  // Of the region that is being matched.
  std::vector<Walk> walks_;
  std::set<int> queuedLoops_;
  int candidateInstance_ = -1;
};

}  // namespace VOVERAD019
