#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

// Ties the occurrences of one pattern together.
class EntityPatternStarBase {
 public:
  virtual ~EntityPatternStarBase() = default;

  virtual bool ComputeSolveStatus(QOR::SolveStatus& status) const = 0;  // false when that cannot be told
};

}  // namespace VOVERAD019
