/*
 * Composes, inverts and compares rigid motions, and converts them to and from the kernel's
 * 16-entry matrices. Comparison leans on composition: one transform is combined with the inverse
 * of the other and what remains is measured. The screw decomposition splits off the translation
 * along the axis and leaves the rest to the search for a point on the axis.
 */
#include "geometry/Xform.h"

#include "common/StringHelpers.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// Applying outer to inner * p gives Ro*Ri*p + (Ro*ti + to), so the inner translation has to go
// through the whole outer transform, not just its rotation.
Xform::Xform(const Xform& outer, const Xform& inner)
    : rotation(outer.rotation * inner.rotation), translation(outer * inner.translation) {}

Xform::Xform(const Vec& origin, const Dir& x, const Dir& y, const Dir& z) : translation(origin) {
  rotation.m = {x.x(), y.x(), z.x(), x.y(), y.y(), z.y(), x.z(), y.z(), z.z()};
}

const Xform& Xform::Identity() {
  static const Xform identity;
  return identity;
}

void Xform::SetFromKernelTransform(const KernelMatrix& matrix) {
  rotation.SetFromTransformMatrix(matrix);
  translation = {matrix[3], matrix[7], matrix[11]};
}

KernelMatrix Xform::ToKernelTransform() const {
  KernelMatrix matrix{};
  rotation.ToTransformMatrix(matrix);
  matrix[3] = translation.x;
  matrix[7] = translation.y;
  matrix[11] = translation.z;
  matrix[15] = 1;
  return matrix;
}

std::string Xform::ToString() const {
  const KernelMatrix matrix = ToKernelTransform();
  std::string text;
  for (int column = 0; column < 4; ++column) {
    for (int row = 0; row < 4; ++row) text += DoubleToString(matrix[4 * row + column]) + " ";
    text += " ";
  }
  return text;
}

Xform Xform::Inverse() const {
  const Rot inverse = rotation.GetInverse();
  return {inverse, -(inverse * translation)};
}

bool Xform::IsEqualTo(const Xform& other) const { return Xform(other, Inverse()).IsIdentity(); }

// The translation of Inverse() * other is the difference of the two translations turned back, so
// its length is their distance. The test is strict: a linear tolerance of 0 matches nothing.
bool Xform::IsEquivalent(const Xform& other, double linearTolerance, double angularTolerance) const {
  return rotation.IsEquivalent(other.rotation, angularTolerance) &&
         Xform(Inverse(), other).translation.Length() < linearTolerance;
}

bool Xform::GetPointOnRotationAxis(Vec& point) const {
  const AxisSinCos turn = rotation.GetAxisSinCos();
  // A half turn has a sine near zero too; its cosine of -1 keeps it from being taken for no turn.
  if (std::abs(turn.sine) < AngularTolerance && turn.cosine > AngularTolerance) return false;

  // The point where the axis meets the coordinate plane that it crosses most steeply: a fixed point of the motion
  // across the axis, with two unknowns.
  const Vec across = translation - DotProduct(translation, turn.axis) * turn.axis;
  const double a[3] = {std::abs(turn.axis.x()), std::abs(turn.axis.y()), std::abs(turn.axis.z())};
  const int k = a[0] > a[1] && a[0] > a[2] ? 0 : a[1] > a[2] ? 1 : 2;
  const int i = k == 0 ? 1 : 0;
  const int j = k == 2 ? 1 : 2;
  const auto& m = rotation.m;
  const double ii = m[3 * i + i] - 1, ij = m[3 * i + j], ji = m[3 * j + i], jj = m[3 * j + j] - 1;
  const double determinant = ii * jj - ji * ij;
  if (std::abs(determinant) < AngularToleranceSquared) return false;

  // Solves (R - I) * p = -across with p[k] = 0. A counter-clockwise quarter turn about Z with
  // translation (2, 0, 0) gives determinant 2 and the point (1, 1, 0), which the motion maps to
  // itself.
  const double t[3] = {across.x, across.y, across.z};
  double p[3] = {};
  p[i] = (ij * t[j] - jj * t[i]) / determinant;
  p[j] = (ji * t[i] - ii * t[j]) / determinant;
  point = {p[0], p[1], p[2]};
  return true;
}

bool Xform::GetScrewParameters(Vec& point, Dir& axis, double& angle, Vec& axialTranslation) const {
  const AxisSinCos turn = rotation.GetAxisSinCos();
  axis = turn.axis;
  angle = std::atan2(turn.sine, turn.cosine);
  const Vec along = DotProduct(axis, translation) * axis;
  // Axis and angle are already written by now, so the caller gets them even when the answer is
  // false.
  const bool turns = Xform(rotation, translation - along).GetPointOnRotationAxis(point);
  axialTranslation = turns ? along : translation;
  return turns;
}

bool TransformPositionByKernelMatrix(const KernelMatrix& matrix, Vec& p) {
  p = Xform(matrix) * p / matrix[15];
  return true;
}

}  // namespace VOVERAD019
