#pragma once

#include "solver/patterns/EntityPatternStarBase.h"

namespace VOVERAD019 {

class PatternPosition;

// The star of a few occurrences of a pattern: those that the second configure algorithm reaches.
class SparseEntityPatternStar : public EntityPatternStarBase {
 public:
  SparseEntityPatternStar(Solver& solver, Pattern& pattern, const PatternActions* actions);
  ~SparseEntityPatternStar() override;

  void AddPatternPosition(const PatternPosition& position);
};

}  // namespace VOVERAD019
