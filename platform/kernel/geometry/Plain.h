// Many systems write lines and circles, planes and round surfaces as splines. Here they are found again.
#pragma once

#include <optional>

#include "kernel/geometry/Intersect.h"

namespace kernel {

// The line or circle that a stretch of a spline is, run through the same way; none for other shapes.
std::optional<CurvePiece> PlainPieceOf(const BCurve&, const Interval&);
std::optional<CurvePiece> PlainPieceThrough(const std::vector<Vec3>& points);

// The plane, cylinder, cone, sphere or torus that a spline lies on, or what a spline draws that is swept or spun.
struct PlainSurface {
  SurfacePtr surface;     // null for other shapes
  bool isTurned = false;  // its normals look the other way
};
PlainSurface PlainSurfaceOf(const Surface&);

// The plane that runs through places as well as any does, from one next to it; that itself where they tell nothing.
Frame FlattestThrough(const std::vector<Vec3>& places, const Frame& rough);

}  // namespace kernel
