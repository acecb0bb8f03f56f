#pragma once

#include <vector>

namespace VOVERAD019 {

class Pattern;

// Where an entity stands in a pattern.
class PatternPosition {
 public:
  Pattern* pattern = nullptr;
  int occurrence = 0;
  int index = 0;  // within the occurrence

  std::vector<int> GetEntitiesOfPosition() const;
};

}  // namespace VOVERAD019
