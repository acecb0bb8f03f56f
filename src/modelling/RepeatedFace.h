#pragma once

#include "geometry/Xform.h"

namespace VOVERAD019 {

class BXUtils;

// A face or surface, and one that repeats it at another place: in the next occurrence of a pattern, or behind a mirror.
struct RepeatedFace {
  int face = 0;
  int copy = 0;
  Xform way;  // from the face to the copy

  // Whether the copy is the same there.
  bool IsInPlace(BXUtils& kernel) const;
  // What stands at the copy as an edge, a neighbour or a geometry stands at the face; 0 for nothing.
  int FindAtCopy(BXUtils& kernel, int entity) const;
};

}  // namespace VOVERAD019
