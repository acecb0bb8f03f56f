#pragma once

#include <vector>

#include "geometry/Xform.h"

namespace VOVERAD019 {

struct AlignedBox {
  Vec low;
  Vec high;
};

// The extent along each axis.
struct AxisRanges {
  double lowX, highX;
  double lowY, highY;
  double lowZ, highZ;
};

Vec GetBoxCentre(const AlignedBox& box);
// Clears the list. z changes fastest, then y.
void GetBoxCorners(const AlignedBox& box, std::vector<Vec>& corners);

// The box around the moved corners.
void TransformBox(AlignedBox& box, const Xform& x);
// Reads the corners in one frame and places them in another.
void TransformBoxBetweenFrames(AlignedBox& box, const Vec& fromOrigin, const Dir& fromX, const Dir& fromY,
                               const Dir& fromZ, const Vec& toOrigin, const Dir& toX, const Dir& toY, const Dir& toZ);

// Boxes that only touch intersect when they touch along z. Out is zero when they do not.
bool IntersectBoxes(const AlignedBox& a, const AlignedBox& b, AlignedBox& out);
// Boxes no further apart than the tolerance on both sides overlap; one contains another within it.
bool DoBoxesOverlap(const AlignedBox& a, const AlignedBox& b);
bool DoesBoxContainBox(const AlignedBox& outer, const AlignedBox& inner);
// Grows every thinner extent to the size, about its middle.
void EnsureBoxMinimumSize(AlignedBox& box, double size);

// False for no points.
bool ComputeBoundingBoxOfPoints(const std::vector<Vec>& points, AxisRanges& ranges);
// The middle of what the box cuts out of the line; false when the line passes by.
bool GetMidpointOfLineInBox(const AxisRanges& ranges, const Vec& linePoint, const Dir& direction, Vec& out);

}  // namespace VOVERAD019
