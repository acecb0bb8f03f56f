#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "features/FeatureCycles.h"

namespace VOVERAD019 {

// Complex features that the host takes out of the model, and what it tells of them meanwhile.
struct FeatureRemoval {
  std::vector<FeatureBodyId> features;  // in the order of making; they go the other way
  bool asksForMappings = false;
  // Features that are to go sooner or later: with them go those around them. Those that have gone before cannot go
  // again.
  std::optional<std::vector<int>> changing;
  std::set<int> gone;

  std::multimap<int, int> lateBindings;       // faces by the host's keys
  std::map<int, std::vector<int>> boundTags;  // the same faces, by the feature that they are left of
  std::vector<FeatureBodyId> dependents;      // that have to go too, and are not among the features
  std::set<int> removed;
};

}  // namespace VOVERAD019
