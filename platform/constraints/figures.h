#pragma once

#include <numbers>

#include "constraints/shape.h"
#include "kernel/tolerances.h"

// What the formulas know of shapes, over plain numbers and over those with derivatives.
namespace QS3X160000 {

using G = QS3X_QSN3_g_type;

inline constexpr double kNearby = kernel::kLinear;  // closer counts as the same place when a branch is chosen
inline constexpr double kAlike = kernel::kSmooth;   // the same for directions
inline constexpr double kNoLength = 1e-12;          // too short to have a direction

inline bool IsPointLike(QS3X_QSN3_g_type type) { return type == G::Point || type == G::Sphere; }
inline bool IsLineLike(QS3X_QSN3_g_type type) { return type == G::Line || type == G::Cylinder; }
inline bool IsRing(QS3X_QSN3_g_type type) { return type == G::Circle || type == G::Torus; }
inline bool HasDirection(QS3X_QSN3_g_type type) {
  return type == G::Line || type == G::Circle || type == G::Plane || type == G::Cylinder || type == G::Torus ||
         type == G::Cone || type == G::Ellipse;
}
inline bool HasAxis(QS3X_QSN3_g_type type) { return HasDirection(type) && type != G::Plane; }

// How far a round surface reaches from its point, line or centre circle.
template <class T>
T Radius(const ShapeOf<T>& s) {
  return s.type == G::Sphere || s.type == G::Cylinder ? s.a : s.type == G::Torus ? s.b : T(0);
}

// A circle as the wall through it, anything else as it is.
template <class T>
ShapeOf<T> WallOf(ShapeOf<T> s) {
  if (s.type == G::Circle) s.type = G::Cylinder;
  return s;
}

template <class T>
Vec3<T> Apex(const ShapeOf<T>& cone) {
  using std::cos, std::sin;
  return cone.point - cone.z * (cone.b * cos(cone.a) / sin(cone.a));
}

template <class T>
T HeightOver(const Vec3<T>& p, const ShapeOf<T>& s) {
  return Dot(p - s.point, s.z);
}

// The length; where there is none, a signed one along the given direction, so that it can grow.
template <class T>
T LengthOr(const Vec3<T>& a, const Vec3<T>& along) {
  return Value(Dot(a, a)) > kNoLength * kNoLength ? Length(a) : Dot(a, along);
}

template <class T>
T FromAxis(const Vec3<T>& p, const ShapeOf<T>& s) {
  const Vec3<T> arm = p - s.point;
  return LengthOr(arm - s.z * Dot(arm, s.z), s.x);
}

// How far the middle of a circle lies beside a line in its plane. The sign tells the side: it goes along with the line.
template <class T>
T Beside(const ShapeOf<T>& line, const ShapeOf<T>& circle) {
  return Dot(Cross(line.z, circle.point - line.point), circle.z);
}

// From the surface that turns the outline of `s` about its axis, at the given radius and height over its point.
template <class T>
T Beyond(const ShapeOf<T>& s, T const& radius, T const& height) {
  using std::cos, std::sin, std::sqrt;
  switch (s.type) {
    case G::Plane:
      return height;
    case G::Line:
      return radius;
    case G::Cylinder:
      return radius - s.a;
    case G::Cone:
      return (radius - s.b) * cos(s.a) - height * sin(s.a);
    case G::Sphere:
      return sqrt(radius * radius + height * height) - s.a;
    default: {
      T const across = radius - s.a;
      T const square = across * across + height * height;
      T const gap = Value(square) > kNoLength * kNoLength ? sqrt(square) : across;
      // A circle has an inside, for what lies rather beside it than above it.
      const bool isInside = s.type == G::Circle && Value(across) < -std::abs(Value(height));
      return isInside && Value(gap) > 0 ? -gap : gap - Radius(s);
    }
  }
}

// The same for a single point. Behind the apex of a cone nothing is nearer than that.
template <class T>
T BeyondPoint(const ShapeOf<T>& s, T const& radius, T const& height) {
  using std::cos, std::sin, std::sqrt;
  if (s.type == G::Cone) {
    T const over = height + s.b * cos(s.a) / sin(s.a);
    if (Value(radius * sin(s.a) + over * cos(s.a)) < 0) return sqrt(radius * radius + over * over);
  }
  return Beyond(s, radius, height);
}

// 0 to pi. Between parallel directions it can grow all the same.
template <class T>
T AngleBetween(const Vec3<T>& a, const ShapeOf<T>& b) {
  using std::atan2;
  T const c = Dot(a, b.z);
  const Vec3<T> cross = Cross(a, b.z);
  if (Value(Dot(cross, cross)) > kNoLength * kNoLength) return atan2(Length(cross), c);
  T const off = Dot(a, b.x);
  return Value(c) > 0 ? off : T(std::numbers::pi) - off;
}

// From one place to the other about the axis, up to a full turn. Places that meet have none between them, and not a
// full one either.
template <class T>
T TurnAbout(const ShapeOf<T>& axis, const Vec3<T>& from, const Vec3<T>& to) {
  using std::atan2;
  const Vec3<T> a = from - axis.point, b = to - axis.point;
  T const s = Dot(Cross(a, b), axis.z), c = Dot(a, b) - Dot(a, axis.z) * Dot(b, axis.z);
  if (std::hypot(Value(s), Value(c)) < kNoLength) return T(0);
  T const angle = atan2(s, c);
  return Value(angle) < -kAlike ? angle + 2 * std::numbers::pi : angle;
}

template <class T>
bool AreParallel(const ShapeOf<T>& a, const ShapeOf<T>& b) {
  return Length(Cross(Values(a.z), Values(b.z))) < kAlike;
}

template <class T>
ShapeOf<T> Mirrored(ShapeOf<T> s, const ShapeOf<T>& mirror) {
  // In a plane; a half turn about a line; through a point.
  auto image = [&](const Vec3<T>& a) {
    if (mirror.type == G::Plane) return a - mirror.z * (Dot(a, mirror.z) * 2.0);
    if (HasAxis(mirror.type)) return mirror.z * (Dot(a, mirror.z) * 2.0) - a;
    return -a;
  };
  s.point = mirror.point + image(s.point - mirror.point);
  s.x = image(s.x), s.y = image(s.y), s.z = image(s.z);
  return s;
}

template <class T>
ShapeOf<T> Carried(ShapeOf<T> s, const ShapeOf<T>& frame) {
  auto turned = [&](const Vec3<T>& a) { return frame.x * a.x + frame.y * a.y + frame.z * a.z; };
  s.point = frame.point + turned(s.point);
  s.x = turned(s.x), s.y = turned(s.y), s.z = turned(s.z);
  return s;
}

template <class T>
ShapeOf<T> TurnedAbout(ShapeOf<T> s, const ShapeOf<T>& axis, T const& angle) {
  using std::cos, std::sin;
  auto turned = [&](const Vec3<T>& a) {
    Vec3<T> const along = axis.z * Dot(a, axis.z);
    return along + (a - along) * cos(angle) + Cross(axis.z, a) * sin(angle);
  };
  s.point = axis.point + turned(s.point - axis.point);
  s.x = turned(s.x), s.y = turned(s.y), s.z = turned(s.z);
  return s;
}

}  // namespace QS3X160000
