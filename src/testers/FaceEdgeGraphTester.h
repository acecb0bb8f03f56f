#pragma once

#include <utility>
#include <vector>

#include "features/clones/GraphMatcher.h"

namespace VOVERAD019 {

class FaceEdgeGraphTester {
 public:
  // Matches a sample with itself, branch by branch: where each starts, a face and an edge, and the faces that it adds.
  // Answers the number of branches.
  static int TestFindAllBranchFaces(FaceEdgeGraph& graph, std::vector<std::pair<int, int>>& starts,
                                    std::vector<std::vector<int>>& branchFaces);
};

}  // namespace VOVERAD019
