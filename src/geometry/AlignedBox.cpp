/*
 * Measures, moves and compares boxes whose sides lie along the axes. A move goes through
 * MoveCorners, which lists the corners with GetBoxCorners, moves them and builds a new box with
 * Widen. Containment is decided by IntersectBoxes, while DoBoxesOverlap has its own, looser test.
 * No state is kept between calls: results go into the box or output passed in.
 */
#include "geometry/AlignedBox.h"

#include <algorithm>
#include <optional>

#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

void Widen(AlignedBox& box, const Vec& p) {
  box.low = {std::min(box.low.x, p.x), std::min(box.low.y, p.y), std::min(box.low.z, p.z)};
  box.high = {std::max(box.high.x, p.x), std::max(box.high.y, p.y), std::max(box.high.z, p.z)};
}

template <typename Move>
void MoveCorners(AlignedBox& box, const Move& move) {
  std::vector<Vec> corners;
  GetBoxCorners(box, corners);
  box.low = box.high = move(corners[0]);
  for (const Vec& corner : corners) Widen(box, move(corner));
}

void EnsureExtent(double& low, double& high, double size) {
  const double missing = size - (high - low);
  if (missing <= 0) return;
  low -= missing / 2;
  high += missing / 2;
}

}  // namespace

Vec GetBoxCentre(const AlignedBox& box) { return (box.high - box.low) * 0.5 + box.low; }

void GetBoxCorners(const AlignedBox& box, std::vector<Vec>& corners) {
  corners.clear();
  corners.reserve(8);
  for (const double x : {box.low.x, box.high.x})
    for (const double y : {box.low.y, box.high.y})
      for (const double z : {box.low.z, box.high.z}) corners.push_back({x, y, z});
}

void TransformBox(AlignedBox& box, const Xform& x) {
  MoveCorners(box, [&](const Vec& corner) { return x * corner; });
}

void TransformBoxBetweenFrames(AlignedBox& box, const Vec& fromOrigin, const Dir& fromX, const Dir& fromY,
                               const Dir& fromZ, const Vec& toOrigin, const Dir& toX, const Dir& toY, const Dir& toZ) {
  MoveCorners(box, [&](const Vec& corner) {
    // The dot products are the corner's coordinates in the first frame, provided its axes are
    // perpendicular to each other; the same numbers are then laid off along the axes of the
    // second.
    const Vec v = corner - fromOrigin;
    return toOrigin + DotProduct(fromX, v) * toX + DotProduct(fromY, v) * toY + DotProduct(fromZ, v) * toZ;
  });
}

bool IntersectBoxes(const AlignedBox& a, const AlignedBox& b, AlignedBox& out) {
  const Vec low{std::max(a.low.x, b.low.x), std::max(a.low.y, b.low.y), std::max(a.low.z, b.low.z)};
  const Vec high{std::min(a.high.x, b.high.x), std::min(a.high.y, b.high.y), std::min(a.high.z, b.high.z)};
  // Both corners are computed before this reset, so out may be one of the two input boxes.
  out = {};
  // Along x and y a shared extent above zero is needed. Along z a flat result passes, and low may
  // even exceed high by the tolerance.
  if (low.x >= high.x || low.y >= high.y) return false;
  if (low.z > high.z && !IsEqualLinear(low.z, high.z)) return false;
  out = {low, high};
  return true;
}

bool DoBoxesOverlap(const AlignedBox& a, const AlignedBox& b) {
  const auto isBeyond = [](double low, double high) { return low - LinearTolerance > high + LinearTolerance; };
  return !isBeyond(b.low.x, a.high.x) && !isBeyond(a.low.x, b.high.x) && !isBeyond(b.low.y, a.high.y) &&
         !isBeyond(a.low.y, b.high.y) && !isBeyond(b.low.z, a.high.z) && !isBeyond(a.low.z, b.high.z);
}

bool DoesBoxContainBox(const AlignedBox& outer, const AlignedBox& inner) {
  const auto isEqual = [](const Vec& a, const Vec& b) {
    return IsEqualLinear(a.x, b.x) && IsEqualLinear(a.y, b.y) && IsEqualLinear(a.z, b.z);
  };
  AlignedBox common;
  return IntersectBoxes(outer, inner, common) && isEqual(inner.low, common.low) && isEqual(inner.high, common.high);
}

void EnsureBoxMinimumSize(AlignedBox& box, double size) {
  EnsureExtent(box.low.x, box.high.x, size);
  EnsureExtent(box.low.y, box.high.y, size);
  EnsureExtent(box.low.z, box.high.z, size);
}

bool ComputeBoundingBoxOfPoints(const std::vector<Vec>& points, AxisRanges& ranges) {
  if (points.empty()) return false;
  constexpr double kFar = 1e30;
  // Starts inside out so that the first point sets both corners; this holds for coordinates within
  // 1e30 of zero.
  AlignedBox box{{kFar, kFar, kFar}, {-kFar, -kFar, -kFar}};
  for (const Vec& p : points) Widen(box, p);
  ranges = {box.low.x, box.high.x, box.low.y, box.high.y, box.low.z, box.high.z};
  return true;
}

bool GetMidpointOfLineInBox(const AxisRanges& r, const Vec& linePoint, const Dir& direction, Vec& out) {
  const auto isInside = [](double value, double low, double high) {
    return value > low - LinearTolerance && value < high + LinearTolerance;
  };
  const Vec low{r.lowX, r.lowY, r.lowZ}, high{r.highX, r.highY, r.highZ};
  std::optional<Vec> first;
  // Three faces pass through the low corner and three through the high one. For a box from 0 to 2
  // on each axis and a line through (0, 1, 1) along x, the hits are (0, 1, 1) and (2, 1, 1), and
  // the answer is (1, 1, 1).
  for (const Vec& corner : {low, high}) {
    for (const Dir& normal : {GetXAxisDir(), GetYAxisDir(), GetZAxisDir()}) {
      Vec q;
      if (!IntersectLineWithPlane(linePoint, direction, corner, normal, &q)) continue;
      // Along the normal it lies on the face by construction.
      if (normal.x() == 0 && !isInside(q.x, r.lowX, r.highX)) continue;
      if (normal.y() == 0 && !isInside(q.y, r.lowY, r.highY)) continue;
      if (normal.z() == 0 && !isInside(q.z, r.lowZ, r.highZ)) continue;
      // A line through an edge or corner meets several faces at one point, so a hit counts as the
      // second only when it differs from the first.
      if (!first) {
        first = q;
      } else if (!ArePositionsCoincident(*first, q)) {
        out = (*first + q) / 2;
        return true;
      }
    }
  }
  // A single distinct hit means that the line just touches the box, and that point is the answer.
  if (first) out = *first;
  return first.has_value();
}

}  // namespace VOVERAD019
