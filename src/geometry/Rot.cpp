/*
 * Builds rotation matrices from an axis with sine and cosine, or from two directions, and reads
 * the axis and angle back out. SetFromAxisSinCos and GetAxisSinCos share one left-handed
 * convention, and the right-handed setters reach it by negating the axis. Angles near zero and
 * near half a turn take their own paths, because the axis is poorly defined there.
 */
#include "geometry/Rot.h"

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

constexpr double kRounding = 2.220446049250313e-15;

// The axis of a rotation by nearly half a turn, whose sine says little about it. Its sense is open.
Vec HalfTurnAxis(const std::array<double, 9>& m, double cosine, int& largest) {
  const double k = 1 - cosine;
  // The diagonal entry is x * x * k + cosine, and m[1] + m[3] is 2 * x * y * k. For a half turn
  // about (0.6, 0.8, 0), k is 2, y comes out as 0.8 and x as 1.92 / 3.2 = 0.6.
  const double x = SafeSqrt((m[0] - cosine) / k);
  const double y = SafeSqrt((m[4] - cosine) / k);
  const double z = SafeSqrt((m[8] - cosine) / k);
  const double xy = m[1] + m[3], xz = m[2] + m[6], yz = m[5] + m[7];
  // The largest component is the divisor for the other two, which keeps it well away from zero. It
  // comes out positive, and largest tells the caller which one it is.
  if (x - y > AngularTolerance && x - z > AngularTolerance) {
    largest = 0;
    return {x, xy / (2 * x * k), xz / (2 * x * k)};
  }
  if (y - z > AngularTolerance) {
    largest = 1;
    return {xy / (2 * y * k), y, yz / (2 * y * k)};
  }
  largest = 2;
  return {xz / (2 * z * k), yz / (2 * z * k), z};
}

}  // namespace

Rot::Rot(const Dir& axis, double angle) { SetAxisSinCos(axis, std::sin(angle), std::cos(angle)); }

void Rot::SetFromAxisSinCos(const Dir& axis, double sine, double cosine) {
  // Sine and cosine may share a positive factor, which is divided out here; both being zero would
  // leave no angle.
  const double length = std::hypot(sine, cosine);
  const double c = cosine / length, s = sine / length, k = 1 - c;
  const double x = axis.x(), y = axis.y(), z = axis.z();
  m = {x * x * k + c,     x * y * k + z * s, x * z * k - y * s,  //
       x * y * k - z * s, y * y * k + c,     y * z * k + x * s,  //
       x * z * k + y * s, y * z * k - x * s, z * z * k + c};
}

AxisSinCos Rot::GetAxisSinCos() const {
  const Vec twiceSine{m[5] - m[7], m[6] - m[2], m[1] - m[3]};
  AxisSinCos result;
  result.cosine = (m[0] + m[4] + m[8]) * 0.5 - 0.5;
  result.sine = twiceSine.Normalise(result.axis) / 2;

  // Near half a turn the differences in twiceSine almost cancel and give a poor axis, so only
  // their sign is used, to choose the sense. At exactly half a turn both senses are the same
  // rotation.
  if (result.sine < 0.001 && result.cosine < 0) {
    int largest;
    const Vec axis = HalfTurnAxis(m, result.cosine, largest);
    if (result.sine < kRounding) return {Dir(axis), 0, -1};
    const double sense = largest == 0 ? twiceSine.x : largest == 1 ? twiceSine.y : twiceSine.z;
    result.axis = Dir(sense < 0 ? -axis : axis);
  } else if (result.sine < kRounding && result.cosine > 0) {
    return {};
  }
  return result;
}

void Rot::SetRotationBetween(const Dir& from, const Dir& to, const Dir* halfTurnAxis) {
  Dir axis;
  // The order is to, then from, because SetFromAxisSinCos turns left-handed.
  const double sine = GetUnitCrossProduct(to, from, axis);
  const double cosine = DotProduct(to, from);
  if (sine < AngularTolerance && cosine < 0) {
    SetFromAxisSinCos(halfTurnAxis ? *halfTurnAxis : GetArbitraryPerpendicularDir(from), 0, -1);
    Rot correction;
    // The directions are opposite only within tolerance, so the half turn lands close to the
    // target. The second rotation takes up the remainder and multiplies from the left, as it acts
    // last.
    correction.SetRotationBetween(*this * from, to);
    *this = correction * *this;
  } else if (sine < kRounding && cosine > 0) {
    SetIdentity();
  } else {
    SetFromAxisSinCos(axis, sine, cosine);
  }
}

Rot Rot::GetInverse() const {
  // These cofactors serve both the determinant and the first column of the inverse. Unlike a
  // transpose, this also inverts a matrix that rounding has made slightly less than orthogonal.
  const double c0 = m[4] * m[8] - m[5] * m[7];
  const double c3 = m[6] * m[5] - m[3] * m[8];
  const double c6 = m[3] * m[7] - m[6] * m[4];
  const double determinant = c0 * m[0] + c3 * m[1] + c6 * m[2];
  Rot inverse;
  inverse.m = {c0, m[2] * m[7] - m[1] * m[8], m[1] * m[5] - m[2] * m[4],  //
               c3, m[0] * m[8] - m[2] * m[6], m[2] * m[3] - m[0] * m[5],  //
               c6, m[1] * m[6] - m[0] * m[7], m[0] * m[4] - m[1] * m[3]};
  for (double& entry : inverse.m) entry /= determinant;
  return inverse;
}

bool Rot::IsIdentity(bool strict) const {
  const double tolerance = strict ? kRounding : AngularTolerance;
  const double limit = tolerance * tolerance;
  if (m[1] * m[1] + m[5] * m[5] + m[6] * m[6] > limit) return false;
  if (m[2] * m[2] + m[3] * m[3] + m[7] * m[7] > limit) return false;
  // With nothing off the diagonal a rotation has only 1 and -1 on it.
  return m[0] >= 0 && m[4] >= 0 && m[8] >= 0;
}

bool Rot::IsEquivalent(const Rot& other, double tolerance) const {
  const AxisSinCos between = (GetInverse() * other).GetAxisSinCos();
  // Half a turn has a sine of zero too, so the cosine has to be positive.
  return between.sine < tolerance && between.cosine > 0;
}

void Rot::ToTransformMatrix(KernelMatrix& matrix) const {
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) matrix[4 * row + column] = m[3 * row + column];
}

void Rot::SetFromTransformMatrix(const KernelMatrix& matrix) {
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) m[3 * row + column] = matrix[4 * row + column];
}

Vec operator*(const Rot& r, const Vec& v) {
  const auto& m = r.m;
  return {m[0] * v.x + m[1] * v.y + m[2] * v.z, m[3] * v.x + m[4] * v.y + m[5] * v.z,
          m[6] * v.x + m[7] * v.y + m[8] * v.z};
}

// Without the cast this operator would call itself.
Dir operator*(const Rot& r, const Dir& d) { return Dir(r * static_cast<const Vec&>(d)); }

Rot operator*(const Rot& a, const Rot& b) {
  Rot product;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      product.m[3 * row + column] =
          a.m[3 * row] * b.m[column] + a.m[3 * row + 1] * b.m[column + 3] + a.m[3 * row + 2] * b.m[column + 6];
    }
  }
  return product;
}

}  // namespace VOVERAD019
