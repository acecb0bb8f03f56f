#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class PatternNode;
class PatternSpacing;
class StarElement;

// Ties the occurrences of one pattern together.
class EntityPatternStarBase {
 public:
  virtual ~EntityPatternStarBase() = default;

  virtual bool ComputeSolveStatus(QOR::SolveStatus& status) const = 0;  // false when that cannot be told

  // Null for a pattern that does not repeat that way.
  PatternSpacing* GetOrMakeAxisSpacingDim();
  PatternSpacing* GetOrMakeXSpacingDim();
  PatternSpacing* GetOrMakeYSpacingDim();
  // What those measure.
  PatternNode* GetAxisNode() const;
  PatternNode* GetXNode() const;
  PatternNode* GetYNode() const;
  StarElement* GetStarElement(int occurrence) const;  // or null
};

}  // namespace VOVERAD019
