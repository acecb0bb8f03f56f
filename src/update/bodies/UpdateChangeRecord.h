#pragma once

#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

// How one lump was updated: the methods that were tried, and what became of each.
struct UpdateChangeRecord {
  std::vector<int> originalFaces;
  std::vector<int> newFaces;
  std::vector<QOR::AppliedUpdateMethod> methods;
  std::vector<QOR::AppliedUpdateMethodResult> results;  // one for each method
};

}  // namespace VOVERAD019
