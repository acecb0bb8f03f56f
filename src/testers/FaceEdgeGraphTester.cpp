/*
 * Walks a face-edge graph branch by branch with a GraphMatcher over an empty-handed second graph,
 * and lists for each branch the faces that no earlier branch gave.
 */
#include "testers/FaceEdgeGraphTester.h"

#include <optional>
#include <set>

#include "features/clones/FaceEdgeGraph.h"

namespace VOVERAD019 {

int FaceEdgeGraphTester::TestFindAllBranchFaces(FaceEdgeGraph& graph, std::vector<std::pair<int, int>>& starts,
                                                std::vector<std::vector<int>>& branchFaces) {
  starts.clear();
  branchFaces.clear();
  FaceElement* const root = graph.GetRootFaceElement();
  // Without a root or a first edge there is no branch to start from, and both lists stay empty.
  if (!root || !root->GetFirstEdge()) return 0;
  FaceEdgeGraph candidates;
  GraphMatcher matcher(candidates);
  std::set<int> known;
  std::optional<GraphMatcher::Branch> branch = GraphMatcher::Branch{root, root->GetFirstEdge()};
  for (; branch; branch = matcher.GetNextIndependentBranch(graph)) {
    const auto& [face, edge] = starts.emplace_back(branch->face->GetTag(), branch->edge->GetTag());
    matcher.MatchRegion(*branch, {{face, 0}, {edge, 0}});
    std::vector<int>& added = branchFaces.emplace_back();
    // The map may still hold faces of earlier branches, so known filters them: with 1 and 2 after
    // the first branch and 1, 2 and 3 after the second, the second list is just 3.
    for (const auto& [own, image] : matcher.faces_.GetMap()) {
      if (known.insert(own.first).second) added.push_back(own.first);
    }
  }
  return static_cast<int>(starts.size());
}

}  // namespace VOVERAD019
