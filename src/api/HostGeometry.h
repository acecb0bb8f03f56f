#pragma once

#include <algorithm>
#include <cmath>

#include "api/FiniteNumbers.h"
#include "geometry/Dir.h"
#include "geometry/Rot.h"
#include "geometry/Tolerances.h"
#include "host/Geometry.h"
#include "host/Result.h"

namespace VOVERAD019 {

inline Vec FromHost(const QOR::Coordinates& value) { return {value.x, value.y, value.z}; }
inline Dir DirFromHost(const QOR::Coordinates& value) { return Dir(value.x, value.y, value.z); }  // z for none

// Any length will do but none.
inline bool HasDirection(const QOR::Coordinates& value) { return IsFinite(value) && FromHost(value).Length() != 0; }

// Of a line, or a plane and its normal.
inline QOR::ResultType CheckPlaced(const QOR::Position& position, const QOR::Direction& direction) {
  if (!HasDirection(direction)) return QOR::ResultTypeDirectionZero;
  return IsFinite(position) ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
}

// For frames that are kept: less than the linear tolerance is no axis there.
inline bool IsAxis(const QOR::Coordinates& value) { return IsFinite(value) && !IsZeroLengthVec(FromHost(value)); }

// For axes that need not be quite perpendicular: the second only says where to begin.
inline bool SpanAPlane(const QOR::Coordinates& axis, const QOR::Coordinates& other) {
  return HasDirection(axis) && HasDirection(other) && !AreDirsParallel(DirFromHost(axis), DirFromHost(other));
}

inline bool HasRadii(const QOR::EllipseData& ellipse) {
  return ellipse.majorRadius >= LinearTolerance && ellipse.minorRadius >= LinearTolerance;
}

// Whether lengths and angles stay. Mirror images do; the last row is not read.
inline bool IsPlacement(const QOR::Double4x4& matrix) {
  constexpr double kSinglePrecision = 1e-6;
  const auto& m = matrix.m;
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j <= i; ++j) {
      const double product = m[i][0] * m[j][0] + m[i][1] * m[j][1] + m[i][2] * m[j][2];
      if (!(std::abs(product - (i == j)) <= kSinglePrecision)) return false;
    }
  }
  return IsFinite(m);
}

inline KernelMatrix FromHost(const QOR::Double4x4& matrix) {
  KernelMatrix elements;
  std::copy_n(&matrix.m[0][0], elements.size(), elements.begin());
  return elements;
}

inline KernelMatrix MatrixFromHost(const double (*rows)[4]) {
  KernelMatrix elements;
  std::copy_n(&rows[0][0], elements.size(), elements.begin());
  return elements;
}

// The host may leave out what it does not want.
inline void ToHost(const Vec& value, double* xyz) {
  if (!xyz) return;
  xyz[0] = value.x;
  xyz[1] = value.y;
  xyz[2] = value.z;
}

// As a position, a direction or a vector of the host.
template <class Coordinates>
Coordinates ToHost(const Vec& value) {
  return {value.x, value.y, value.z};
}

inline QOR::Double4x4 ToHost(const KernelMatrix& elements) {
  QOR::Double4x4 matrix;
  std::copy(elements.begin(), elements.end(), &matrix.m[0][0]);
  return matrix;
}

}  // namespace VOVERAD019
