#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

// The rigid groups of one structure of the design, for the find: nothing new is to be found between them.
struct RCDataForStructureObject {
  std::vector<std::vector<RefDefPair>> subsets;
  int structureObjectId = 0;
};

}  // namespace VOVERAD019
