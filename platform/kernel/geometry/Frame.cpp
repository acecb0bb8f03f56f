/*
 * Builds right-angled frames from directions that may be slightly off, and solves three plane
 * equations by cross products.
 */
#include "kernel/geometry/Frame.h"

namespace kernel {

namespace {

// What rounding leaves of a unit length or a right angle.
constexpr double kRounding = 2e-15;

Vec3 KeepUnit(const Vec3& v) { return std::abs(Dot(v, v) - 1) <= kRounding ? v : Unit(v); }

}  // namespace

Vec3 AnyAcross(const Vec3& unit) {
  const double x = std::abs(unit.x), y = std::abs(unit.y), z = std::abs(unit.z);
  Vec3 least;
  // The axis least along unit keeps at least sqrt(2/3) of its length after the projection, so Unit
  // has enough to work on.
  least[x <= y && x <= z ? 0 : y <= z ? 1 : 2] = 1;
  return Unit(least - Dot(least, unit) * unit);
}

bool Solve(const Vec3 rows[3], const Vec3& b, Vec3& x) {
  const Vec3 c0 = Cross(rows[1], rows[2]), c1 = Cross(rows[2], rows[0]), c2 = Cross(rows[0], rows[1]);
  const double determinant = Dot(rows[0], c0);
  const double size = Length(rows[0]) * Length(rows[1]) * Length(rows[2]);
  // Scaled by the row lengths, so only the angles between rows count; the negated test also
  // refuses zero rows and NaN.
  if (!(std::abs(determinant) > 1e-14 * size)) return false;
  x = (b.x * c0 + b.y * c1 + b.z * c2) / determinant;
  return true;
}

Frame::Frame(const Vec3& origin, const Vec3& axis, const Vec3& reference)
    : origin(origin), x(KeepUnit(reference)), z(KeepUnit(axis)) {
  const double along = Dot(x, z);
  if (std::abs(along) > kRounding) {
    const Vec3 across = x - along * z;
    x = Length(across) > kAngular ? Unit(across) : AnyAcross(z);
  }
  y = Cross(z, x);
}

double Angle(double x, double y) {
  const double angle = std::atan2(y, x);
  const double turned = angle < 0 ? angle + kTurn : angle;
  // A tiny negative angle plus kTurn can round to kTurn itself, which the half-open range
  // excludes.
  return turned < kTurn ? turned : 0;
}

}  // namespace kernel
