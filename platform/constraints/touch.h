#pragma once

#include <numbers>

#include "constraints/figures.h"

// How round surfaces touch that share no axis. One of them, the probe, lies outside the other (side 1) or inside (-1).
namespace QS3X160000 {

// Turned about an axis from a straight outline.
inline bool IsStraight(G type) { return IsLineLike(type) || type == G::Cone; }

template <class T>
T HalfAngle(const ShapeOf<T>& s) {
  return s.type == G::Cone ? s.a : T(0);
}

// From its point to a straight surface, at a right angle to that.
template <class T>
T Reach(const ShapeOf<T>& s) {
  using std::cos;
  return s.type == G::Cone ? s.b * cos(s.a) : Radius(s);
}

// The angles of two axes between which one line can stand upright on both surfaces. At either end they touch all along
// a line, and beyond it not at all.
template <class T>
struct Leanings {
  Leanings(const ShapeOf<T>& probe, const ShapeOf<T>& s, double side) {
    T const a = HalfAngle(probe), b = HalfAngle(s), sum = a + b, difference = Value(a) > Value(b) ? a - b : b - a;
    least = side > 0 ? sum : difference;
    most = T(std::numbers::pi) - (side > 0 ? difference : sum);
  }
  T least, most;
};

// How far beyond the apex of either lies the place where straight surfaces come nearest, along a line `upright` on
// both.
double BeyondApex(const Shape& probe, const Shape& s, double side, const Vec& upright);

// The line that stands upright on two straight surfaces, as a direction out of `s`. None when `rest` is not positive.
template <class T>
struct Upright {
  Upright(const ShapeOf<T>& probe, const ShapeOf<T>& s, double side) {
    using std::sin, std::sqrt;
    const Vec3<T> gap = probe.point - s.point, cross = Cross(s.z, probe.z);
    T const c = Dot(probe.z, s.z), square = Dot(cross, cross);
    T const u = -sin(HalfAngle(s)), v = sin(HalfAngle(probe)) * side;  // how it leans on the axes
    rest = square - u * u - v * v + u * v * c * 2.0;
    if (Value(rest) <= 0) return;
    const double turn = Value(Dot(cross, gap)) < 0 ? -1 : 1;
    direction = (s.z * (u - c * v) + probe.z * (v - c * u) + cross * (sqrt(rest) * turn)) * (T(1) / square);
  }
  T rest;
  Vec3<T> direction;
};

// Between straight surfaces, along that line. It is never nothing where they cannot touch.
template <class T>
T ApartAcross(const ShapeOf<T>& probe, const ShapeOf<T>& s, double side) {
  using std::sqrt;
  const Vec3<T> gap = probe.point - s.point;
  const Upright<T> upright(probe, s, side);
  if (Value(upright.rest) <= 0) {
    // They have to turn before there is such a line.
    const Leanings<T> leanings(probe, s, side);
    T const angle = AngleBetween(probe.z, s);
    T const lacking = Value(angle) < Value(leanings.least) ? leanings.least - angle : angle - leanings.most;
    return (lacking + kAlike) * (1 + Length(Values(gap)));
  }
  T const apart = (Dot(upright.direction, gap) - Reach(s)) * side - Reach(probe);
  const double beyond = BeyondApex(Values(probe), Values(s), side, Values(upright.direction));
  return beyond > 0 ? sqrt(apart * apart + beyond * beyond) : apart;
}

// Where on a ring, as an angle, it comes nearest to a surface; of several such places the one that is nearest to
// touching it.
double NearestTurn(const Shape& ring, const Shape& s, double side);

template <class T>
Vec3<T> PlaceOnRing(const ShapeOf<T>& ring, T const& turn) {
  using std::cos, std::sin;
  return ring.point + (ring.x * cos(turn) + ring.y * sin(turn)) * ring.a;
}

// From a ring to any round surface.
template <class T>
T ApartOnRing(const ShapeOf<T>& ring, const ShapeOf<T>& s, double side) {
  const Vec3<T> place = PlaceOnRing(ring, T(NearestTurn(Values(ring), Values(s), side)));
  return BeyondPoint(s, FromAxis(place, s), HeightOver(place, s)) * side - Radius(ring);
}

}  // namespace QS3X160000
