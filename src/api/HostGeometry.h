#pragma once

#include <algorithm>

#include "geometry/Dir.h"
#include "geometry/Rot.h"
#include "host/Geometry.h"

namespace VOVERAD019 {

inline Vec FromHost(const QOR::Coordinates& value) { return {value.x, value.y, value.z}; }
inline Dir DirFromHost(const QOR::Coordinates& value) { return Dir(value.x, value.y, value.z); }  // z for none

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
