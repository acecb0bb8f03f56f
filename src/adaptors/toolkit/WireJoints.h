#pragma once

#include <array>
#include <optional>

#include "adaptors/kernel/KernelTag.h"

// How the edges of a drawing run into each other before an edit. All who take edges along, hold them or fit them in ask
// here, so that they agree on what an arc is to its neighbours.
namespace VOVERAD019 {

// The only edge that an edge runs smoothly into at its end, whatever else ends there; 0 for none. Two lines have a
// corner also where they lie in line just now.
KernelTag FindSmoothNeighbour(KernelTag edge, KernelTag vertex);

// Whether an edge ends there where others run smoothly into each other. It goes where they take it, and they change as
// without it.
bool IsRib(KernelTag edge, KernelTag vertex);

// An arc that runs smoothly into two other edges.
struct SmoothArc {
  std::array<KernelTag, 2> sides = {};
  KernelTag opposite = 0;    // the arc that both sides run smoothly into at their other ends, as in a slot or a link
  bool areLines = false;     // the sides
  bool areParallel = false;  // which are lines then

  bool HasSide(KernelTag edge) const { return edge == sides[0] || edge == sides[1]; }
};

// One that closes the way between its sides: the end of a slot or a tab, the crown of an arch, the eye of a link. It is
// as wide as they are apart. They give way to its new radius, both alike, and it follows them when they go apart.
std::optional<SmoothArc> FindRoundEnd(KernelTag edge);  // none for any other edge

// Any other one rounds a corner, and is a blend. It keeps its radius when its sides move, and they stay when it gets
// another one.
std::optional<SmoothArc> FindRoundCorner(KernelTag edge);  // none for any other edge

// All edges of the slot or link that a line is a side of; none for any other.
KernelTags FindRingOfSide(KernelTag line);

// Whether both its sides round corners of it in turn. Without any of them the others would not meet.
bool IsInOval(KernelTag edge);

}  // namespace VOVERAD019
