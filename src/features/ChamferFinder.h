#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;

// Finds chamfers by their shape: a face between others that looks as if it had been cut off an edge or a corner.
class ChamferFinder {
 public:
  // Where chamfers that rest on the seeds can be: the faces that touch them, or for edges the edges beside them.
  static std::vector<int> GetWithinSeedsForDependentSeeds(Interaction& interaction, const std::vector<int>& seeds);
};

}  // namespace VOVERAD019
