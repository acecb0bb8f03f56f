#pragma once

#include <set>

namespace VOVERAD019 {

// What a configure has done with a plate.
struct ProcessedPlateData {
  bool isLayerProcessed = false;
  std::set<int> processedThicknessFaces;
  // When it was met first: the level, and the step of the propagation.
  int foundLevel = -1;
  int propagationStep = -1;
};

}  // namespace VOVERAD019
