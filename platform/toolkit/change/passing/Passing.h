// Which faces one that moves has passed.
#pragma once

#include <map>
#include <set>

#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/reading/Shape.h"

namespace toolkit {

struct Passing {
  std::set<int> next, all;  // next to it, and with those behind them
  std::set<int> mutual;     // those that have passed it too
};

struct Passings {
  std::map<int, Passing> by;  // the face that moved
  std::set<int> left;         // faces that moved out through a neighbour that stayed
  std::set<int> All() const;
};

// `placed` is the shape with edges and corners that followed as well as they could. What is far from a face that moves
// is asked only if it is wanted.
Passings FindPassed(Shape& shape, const Blends& blends, bool isFar, const Net& placed);

// Whether a face has passed a fillet that runs round beside it and does not follow. Its edges find places all the same:
// the other side of its surface would bound it, and stand out as a bead.
bool PassesRound(Shape& shape, const Net& placed);

// Whether two sides meet beyond a round wall that had cut off the corner between them. They still end at that, though
// the corner is whole again.
bool HasLostCutCorner(Shape& shape);

// Whether a face that had cut off the round end of a slot leaves that behind: its side would go on past the end.
bool LeavesRoundEnd(const Shape& shape, int by, int side);

// Of faces that one which moved has passed, those that look the other way: what was between them is gone.
std::set<int> OpposedTo(const Shape& shape, int by, const std::set<int>& faces);

}  // namespace toolkit
