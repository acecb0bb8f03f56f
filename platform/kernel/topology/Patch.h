// Faces and edges as plain values, whether they stand in the model or in a net: every question of place and measure
// is asked of these.
#pragma once

#include <cmath>
#include <vector>

#include "kernel/geometry/Surface.h"

namespace kernel {

// An edge as one of its fins runs along it, the face on the left seen against the face's normal.
struct Arc {
  const Curve* curve = nullptr;
  Interval within;
  bool forward = true;  // along the curve
  int edge = 0;         // for the asker

  Vec3 Start() const { return curve->Point(forward ? within.low : within.high); }
  Vec3 End() const { return curve->Point(forward ? within.high : within.low); }
  Vec3 Tangent(double t) const {
    // Where the arc ends its curve may go on round a corner.
    const Vec3 along = curve->Tangent(t == within.high ? std::nextafter(t, within.low) : t);
    return forward ? along : -along;
  }
};

struct Patch {
  const Surface* surface = nullptr;
  bool forward = true;                  // the normal is the surface's
  std::vector<std::vector<Arc>> loops;  // one without arcs is a lone vertex

  Vec3 Normal(Uv at) const { return forward ? surface->Normal(at) : -surface->Normal(at); }
  Vec3 NormalAt(const Vec3& p) const { return Normal(surface->Nearest(p)); }
};

}  // namespace kernel
