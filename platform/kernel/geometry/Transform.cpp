/*
 * Builds the 4x4 matrices that move geometry and applies them to points, vectors and frames. The
 * builders pass the images of the three axes and a shift as columns; applying divides by the last
 * element, so a scaling made here sits in that element alone while the 3x3 part stays a plain turn
 * or mirror.
 */
#include "kernel/geometry/Transform.h"

#include "kernel/geometry/Farthest.h"

namespace kernel {

namespace {

Transform FromColumns(const Vec3& x, const Vec3& y, const Vec3& z, const Vec3& shift) {
  return {{{x.x, y.x, z.x, shift.x}, {x.y, y.y, z.y, shift.y}, {x.z, y.z, z.z, shift.z}, {0, 0, 0, 1}}};
}

}  // namespace

Transform Transform::Translation(const Vec3& by) { return FromColumns({1, 0, 0}, {0, 1, 0}, {0, 0, 1}, by); }

Transform Transform::Rotation(const Vec3& place, const Vec3& axis, double angle) {
  const Vec3 a = Unit(axis);
  const double c = std::cos(angle), s = std::sin(angle);
  const auto turn = [&](const Vec3& v) { return c * v + s * Cross(a, v) + (1 - c) * Dot(a, v) * a; };
  // The shift place - turn(place) keeps place where it is: its turned image plus the shift is
  // place again.
  return FromColumns(turn({1, 0, 0}), turn({0, 1, 0}), turn({0, 0, 1}), place - turn(place));
}

Transform Transform::Reflection(const Vec3& place, const Vec3& normal) {
  const Vec3 n = Unit(normal);
  const auto mirror = [&](const Vec3& v) { return v - 2 * Dot(n, v) * n; };
  // With normal z and place (0, 0, 3) the shift is 6 along z, so height 1 goes to -1 + 6 = 5.
  return FromColumns(mirror({1, 0, 0}), mirror({0, 1, 0}), mirror({0, 0, 1}), 2 * Dot(n, place) * n);
}

Transform Transform::Scaling(double factor, const Vec3& centre) {
  // Works out to factor * p + (1 - factor) * centre. Factor 2 about x = 4 gives shift -2 and last
  // element 0.5, so x = 5 goes to (5 - 2) / 0.5 = 6.
  Transform t = Translation((1 / factor - 1) * centre);
  t.m[3][3] = 1 / factor;
  return t;
}

Vec3 Transform::Vector(const Vec3& v) const {
  const auto row = [&](int i) { return (m[i][0] * v.x + m[i][1] * v.y + m[i][2] * v.z) / m[3][3]; };
  return {row(0), row(1), row(2)};
}

Vec3 Transform::Point(const Vec3& p) const {
  const auto row = [&](int i) { return (m[i][0] * p.x + m[i][1] * p.y + m[i][2] * p.z + m[i][3]) / m[3][3]; };
  return {row(0), row(1), row(2)};
}

double Transform::Scale() const { return Length(Vector({1, 0, 0})); }

// The triple product of the moved axes is negative just when they have become left-handed.
bool Transform::Reflects() const { return Dot(Cross(Vector({1, 0, 0}), Vector({0, 1, 0})), Vector({0, 0, 1})) < 0; }

bool Transform::IsSimilarity() const {
  if (m[3][0] != 0 || m[3][1] != 0 || m[3][2] != 0 || m[3][3] == 0) return false;
  const Vec3 x = Vector({1, 0, 0}), y = Vector({0, 1, 0}), z = Vector({0, 0, 1});
  const double square = Dot(x, x);
  const double worst = std::max({std::abs(Dot(y, y) - square), std::abs(Dot(z, z) - square), std::abs(Dot(x, y)),
                                 std::abs(Dot(y, z)), std::abs(Dot(z, x))});
  // The bound grows with the squared scale, so the test is equally strict for small and large
  // factors.
  return square > 0 && std::isfinite(square) && IsWithinReach(Point({})) && worst <= kLinear * square;
}

bool Transform::IsIdentity() const {
  const Transform identity;
  // Compares exactly, element by element: a matrix with 2 all along its diagonal moves nothing,
  // yet is not the identity here.
  return std::equal(&m[0][0], &m[0][0] + 16, &identity.m[0][0]);
}

// The product is next * this, so this transform acts first.
Transform Transform::Then(const Transform& next) const {
  Transform product;
  for (int i = 0; i < 4; ++i) {
    for (int j = 0; j < 4; ++j) {
      double sum = 0;
      for (int k = 0; k < 4; ++k) sum += next.m[i][k] * m[k][j];
      product.m[i][j] = sum;
    }
  }
  return product;
}

Frame Transform::OfSurface(const Frame& f) const { return {Point(f.origin), Direction(f.z), Direction(f.x)}; }

Frame Transform::OfCurve(const Frame& f) const {
  return {Point(f.origin), Reflects() ? -Direction(f.z) : Direction(f.z), Direction(f.x)};
}

}  // namespace kernel
