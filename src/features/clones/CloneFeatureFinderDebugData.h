#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "features/clones/CloneFeatureCandidate.h"
#include "features/clones/CloneMatch.h"

namespace VOVERAD019 {

// What a test harness wants of a search for copies; nothing of others. What it is told goes to its own list and text.
struct CloneFeatureFinderDebugData {
  using Matches = std::vector<std::pair<PlacedEntity, PlacedEntity>>;  // of the sample and the candidate

  std::vector<PlacedEntity> frame;  // of the sample: its root face and edge, then what else the frame stands on
  std::optional<CloneFeatureCandidate> candidate;  // the only one to be tested
  Matches* matches = nullptr;
  std::string* matchError = nullptr;
  std::vector<PlacedEntity>* exactMatchEdges = nullptr;  // of the sample, compared last

  // Of the candidate: all that corresponds to the sample, or the first thing that does not.
  void Tell(const std::vector<CloneMatch>& found, const std::string& mismatch) const;
};

}  // namespace VOVERAD019
