// Vectors and parameters.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "kernel/tolerances.h"

namespace kernel {

constexpr double kPi = std::numbers::pi;
constexpr double kTurn = 2 * kPi;
constexpr double kEndless = std::numeric_limits<double>::infinity();
constexpr double kReach = 500;  // stands for an endless parameter where a number is needed

struct Vec3 {
  double x = 0, y = 0, z = 0;

  double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
  Vec3& operator+=(const Vec3& b) { return x += b.x, y += b.y, z += b.z, *this; }
  Vec3& operator-=(const Vec3& b) { return x -= b.x, y -= b.y, z -= b.z, *this; }
  Vec3& operator*=(double s) { return x *= s, y *= s, z *= s, *this; }
  bool operator==(const Vec3&) const = default;
};

inline Vec3 operator+(Vec3 a, const Vec3& b) { return a += b; }
inline Vec3 operator-(Vec3 a, const Vec3& b) { return a -= b; }
inline Vec3 operator-(const Vec3& a) { return {-a.x, -a.y, -a.z}; }
inline Vec3 operator*(Vec3 a, double s) { return a *= s; }
inline Vec3 operator*(double s, Vec3 a) { return a *= s; }
inline Vec3 operator/(const Vec3& a, double s) { return {a.x / s, a.y / s, a.z / s}; }

inline double Dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec3 Cross(const Vec3& a, const Vec3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Vec3& a) { return std::sqrt(Dot(a, a)); }
inline double Distance(const Vec3& a, const Vec3& b) { return Length(a - b); }
inline bool IsFinite(const Vec3& a) { return std::isfinite(a.x) && std::isfinite(a.y) && std::isfinite(a.z); }

// The zero vector stays as it is.
inline Vec3 Unit(const Vec3& a) {
  const double length = Length(a);
  return length > 0 ? a / length : a;
}
inline bool SamePoint(const Vec3& a, const Vec3& b) { return Dot(a - b, a - b) < kLinear * kLinear; }
inline bool Parallel(const Vec3& unitA, const Vec3& unitB) {
  const Vec3 c = Cross(unitA, unitB);
  return Dot(c, c) < kAngular * kAngular;
}
// Whether faces go on into each other where these are their normals, or edges where these are the ways along them.
inline bool AreSmooth(const Vec3& unitA, const Vec3& unitB) {
  return Length(Cross(unitA, unitB)) < kSmooth && Dot(unitA, unitB) > 0;
}
// A unit vector across the given one, always the same for the same vector.
Vec3 AnyAcross(const Vec3& unit);

// x with m x = b for the rows of m; false when they are dependent.
bool Solve(const Vec3 rows[3], const Vec3& b, Vec3& x);

struct Uv {
  double u = 0, v = 0;
};

struct Interval {
  double low = 0, high = 0;

  double Length() const { return high - low; }
  double Middle() const { return (low + high) / 2; }
  double At(double share) const { return low + share * (high - low); }
  double Clamp(double t) const { return std::clamp(t, low, high); }
  bool Contains(double t, double margin = 0) const { return t >= low - margin && t <= high + margin; }
};

struct UvBox {
  Interval u, v;
};

// The parameters of a curve, or of a surface in one direction. An end may be endless; a periodic one may be
// asked at any value.
struct Range : Interval {
  bool periodic = false;

  // An endless end comes within reach; others stay.
  Interval Finite() const {
    return {std::isfinite(low) ? low : std::min(-kReach, high - kReach),
            std::isfinite(high) ? high : std::max(kReach, low + kReach)};
  }
  // The same place within [from, from + period).
  double Wrap(double t, double from) const {
    if (!periodic) return t;
    const double turned = t - Length() * std::floor((t - from) / Length());
    return turned >= from + Length() ? from : turned;
  }
  double Wrap(double t) const { return Wrap(t, low); }
  // The same place as near to another parameter as can be.
  double WrapNear(double t, double near) const { return Wrap(t, near - Length() / 2); }
};

struct Domain {
  Range u, v;
};

}  // namespace kernel
