#pragma once

#include <utility>
#include <vector>

#include "host/Enums.h"

namespace VOVERAD019 {

// Features of an assembly that hang together: they share faces. A face counts once for each of its occurrences.
struct FeatureGroups {
  using Face = std::pair<int, int>;  // its tag, and the number of the occurrence

  // Positions in the list of features. Those of the first list form no group, nor do those that share a face with them,
  // nor those of the second list. Of features with the same faces a group has the first one alone.
  FeatureGroups(const std::vector<std::vector<Face>>& features, const std::vector<int>& first,
                const std::vector<int>& second);

  std::vector<QOR::FeatureGroupStatus> statuses;  // one for each feature
  std::vector<std::vector<int>> groups;           // in an order that the model alone decides
};

}  // namespace VOVERAD019
