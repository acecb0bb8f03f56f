#pragma once

#include "kernel/geometry/Frame.h"

namespace kernel {

// x' = (M x + t) / w, with M in the first three columns, t in the fourth and w in the last element.
// Geometry is moved by similarities only: turns, shifts, reflections and equal scaling.
struct Transform {
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

  static Transform Translation(const Vec3& by);
  static Transform Rotation(const Vec3& place, const Vec3& axis, double angle);
  static Transform Reflection(const Vec3& place, const Vec3& normal);
  static Transform Scaling(double factor, const Vec3& centre);

  Vec3 Point(const Vec3& p) const;
  Vec3 Vector(const Vec3& v) const;  // with its length scaled
  Vec3 Direction(const Vec3& unit) const { return Unit(Vector(unit)); }
  double Scale() const;  // of lengths, above 0
  bool Reflects() const;
  bool IsSimilarity() const;
  bool IsIdentity() const;
  Transform Then(const Transform& next) const;

  // Under a reflection one direction must turn for the frame to stay right-handed: y for surfaces, whose normals
  // move along so while the angle runs backwards; z for curves, which keep their parameter.
  Frame OfSurface(const Frame&) const;
  Frame OfCurve(const Frame&) const;
};

}  // namespace kernel
