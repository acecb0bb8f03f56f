#pragma once

#include <optional>

#include "kernel/geometry/Intersect.h"

namespace kernel {

// The line on which one parameter of a surface is constant, over a stretch of the other. None where it shrinks to a
// point.
std::optional<CurvePiece> IsolineOf(const SurfacePtr&, bool constantU, double at, const Interval& other);

}  // namespace kernel
