#pragma once

#include <cmath>

namespace VOVERAD019 {

class Dir;

// A position or a free vector, in model units.
struct Vec {
  double x = 0;
  double y = 0;
  double z = 0;

  static const Vec& Origin();

  double SquaredLength() const { return x * x + y * y + z * z; }
  double Length() const { return std::sqrt(SquaredLength()); }
  bool IsZero() const;
  bool IsUnitLength() const;

  // Answers the length. Only an exact zero has no direction of its own and gives the Z axis.
  double Normalise(Dir& out) const;
  Vec MirrorInPlane(const Vec& planePoint, const Dir& normal) const;
};

inline Vec operator+(const Vec& a, const Vec& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vec operator-(const Vec& a, const Vec& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vec operator-(const Vec& a) { return {-a.x, -a.y, -a.z}; }
inline Vec operator*(const Vec& a, double factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
inline Vec operator*(double factor, const Vec& a) { return a * factor; }
inline Vec operator/(const Vec& a, double divisor) { return {a.x / divisor, a.y / divisor, a.z / divisor}; }
inline Vec& operator+=(Vec& a, const Vec& b) { return a = a + b; }
inline Vec& operator-=(Vec& a, const Vec& b) { return a = a - b; }

inline double DotProduct(const Vec& a, const Vec& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec CrossProduct(const Vec& a, const Vec& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Equal lengths and equal directions, each within its tolerance.
bool AreVectorsEqual(const Vec& a, const Vec& b);

}  // namespace VOVERAD019
