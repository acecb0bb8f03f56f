#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class PatternSpacing;

// Ties the occurrences of one pattern together.
class EntityPatternStarBase {
 public:
  virtual ~EntityPatternStarBase() = default;

  virtual bool ComputeSolveStatus(QOR::SolveStatus& status) const = 0;  // false when that cannot be told

  // Null for a pattern that does not repeat that way.
  PatternSpacing* GetOrMakeAxisSpacingDim();
  PatternSpacing* GetOrMakeXSpacingDim();
  PatternSpacing* GetOrMakeYSpacingDim();
};

}  // namespace VOVERAD019
