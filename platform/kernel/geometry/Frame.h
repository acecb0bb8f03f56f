#pragma once

#include "kernel/geometry/Vector.h"

namespace kernel {

// A place with three unit directions at right angles, y = z x x always. Round things turn about z, from x on.
struct Frame {
  Vec3 origin;
  Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};

  Frame() = default;
  // Directions that are already units at right angles are kept bit for bit. A reference along the axis gives way
  // to any direction across it.
  Frame(const Vec3& origin, const Vec3& axis, const Vec3& reference);
  Frame(const Vec3& origin, const Vec3& axis) : Frame(origin, axis, AnyAcross(Unit(axis))) {}

  Vec3 At(double a, double b, double c = 0) const { return origin + a * x + b * y + c * z; }
  Vec3 At(const Vec3& local) const { return At(local.x, local.y, local.z); }
  Vec3 Local(const Vec3& p) const { return Turned(p - origin); }
  Vec3 Turned(const Vec3& direction) const { return {Dot(direction, x), Dot(direction, y), Dot(direction, z)}; }
  // The direction at an angle about z.
  Vec3 Around(double angle) const { return std::cos(angle) * x + std::sin(angle) * y; }
  Frame MovedTo(const Vec3& place) const {
    Frame moved = *this;
    moved.origin = place;
    return moved;
  }
};

// The angle of (x, y) in [0, 2 pi).
double Angle(double x, double y);

}  // namespace kernel
