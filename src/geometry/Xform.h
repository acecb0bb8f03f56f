#pragma once

#include <string>

#include "geometry/Rot.h"

namespace VOVERAD019 {

// A rotation, then a translation. Directions turn and are not moved.
struct Xform {
  Rot rotation;
  Vec translation;

  Xform() = default;
  Xform(const Rot& r, const Vec& t) : rotation(r), translation(t) {}
  // The second one applies first.
  Xform(const Xform& outer, const Xform& inner);
  // From coordinates in the frame to model coordinates.
  Xform(const Vec& origin, const Dir& x, const Dir& y, const Dir& z);
  explicit Xform(const KernelMatrix& matrix) { SetFromKernelTransform(matrix); }

  static const Xform& Identity();

  void SetFromKernelTransform(const KernelMatrix& matrix);
  KernelMatrix ToKernelTransform() const;
  // The kernel's matrix, column by column.
  std::string ToString() const;

  Xform Inverse() const;
  bool IsIdentity() const { return rotation.IsIdentity() && HasZeroTranslation(); }
  bool HasZeroTranslation() const { return translation.IsZero(); }
  bool IsEqualTo(const Xform& other) const;
  bool IsEquivalent(const Xform& other, double linearTolerance, double angularTolerance) const;

  // False, and the point left alone, when nothing turns.
  bool GetPointOnRotationAxis(Vec& point) const;
  // The transform as a screw motion, axis and angle as Rot::SetFromAxisSinCos takes them. False, and the point left
  // alone, when nothing turns: then the whole translation is axial.
  bool GetScrewParameters(Vec& point, Dir& axis, double& angle, Vec& axialTranslation) const;

  // Through the kernel.
  // The identity when the kernel cannot read its transform.
  explicit Xform(int kernelTransform);
  // False, and out left alone, when the kernel makes no reflection.
  static bool CreateReflection(Xform& out, const Vec& planePoint, const Dir& planeNormal);
  Xform Mirror(const Vec& planePoint, const Dir& planeNormal) const;  // as it is seen in the mirror
};

inline Vec operator*(const Xform& x, const Vec& p) { return x.rotation * p + x.translation; }
inline Dir operator*(const Xform& x, const Dir& d) { return x.rotation * d; }
inline void TransformPositionInPlace(const Xform& x, Vec& p) { p = x * p; }

// Also for matrices that scale.
bool TransformPositionByKernelMatrix(const KernelMatrix& matrix, Vec& p);

}  // namespace VOVERAD019
