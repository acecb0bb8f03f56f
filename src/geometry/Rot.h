#pragma once

#include <array>

#include "geometry/Dir.h"

namespace VOVERAD019 {

// The kernel's transform matrix: rows of four, the translation in the last column.
using KernelMatrix = std::array<double, 16>;

struct AxisSinCos;

// A rotation matrix, row by row, acting on column vectors.
struct Rot {
  std::array<double, 9> m = {1, 0, 0, 0, 1, 0, 0, 0, 1};

  Rot() = default;
  // Right-handed about the axis.
  Rot(const Dir& axis, double angle);

  void SetIdentity() { *this = Rot(); }
  // Right-handed about the axis.
  void SetAxisSinCos(const Dir& axis, double sine, double cosine) { SetFromAxisSinCos(-axis, sine, cosine); }
  // Left-handed about the axis; GetAxisSinCos is its inverse.
  void SetFromAxisSinCos(const Dir& axis, double sine, double cosine);
  AxisSinCos GetAxisSinCos() const;
  // Takes one direction onto the other. Opposite ones turn about the axis given, or about some perpendicular.
  void SetRotationBetween(const Dir& from, const Dir& to, const Dir* halfTurnAxis = nullptr);

  Rot GetInverse() const;
  // Strict allows rounding alone.
  bool IsIdentity(bool strict = false) const;
  bool IsEquivalent(const Rot& other, double tolerance) const;

  // The nine entries alone; the others of the matrix stay as they are.
  void ToTransformMatrix(KernelMatrix& matrix) const;
  void SetFromTransformMatrix(const KernelMatrix& matrix);
};

struct AxisSinCos {
  Dir axis;
  double sine = 0;
  double cosine = 1;
};

Vec operator*(const Rot& r, const Vec& v);
Dir operator*(const Rot& r, const Dir& d);
Rot operator*(const Rot& a, const Rot& b);

// Zero for what rounding made negative.
inline double SafeSqrt(double x) { return x > 0 ? std::sqrt(x) : 0; }

}  // namespace VOVERAD019
