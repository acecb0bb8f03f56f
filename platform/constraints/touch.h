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

// From a cone's apex up its side, to where its point reaches at a right angle. Places on a side count from there.
template <class T>
T FromApex(const ShapeOf<T>& s) {
  using std::cos, std::sin;
  return s.type == G::Cone ? s.b * cos(s.a) * cos(s.a) / sin(s.a) : T(Body::kUnlimited);
}

// Where straight surfaces come nearest to each other, along a line that stands upright on both.
template <class T>
struct Crossing {
  Crossing(const ShapeOf<T>& probe, const ShapeOf<T>& s, double side) {
    using std::cos, std::sin, std::sqrt;
    const Vec3<T> gap = probe.point - s.point, cross = Cross(s.z, probe.z);
    T const c = Dot(probe.z, s.z), square = Dot(cross, cross);
    T const u = -sin(HalfAngle(s)), v = sin(HalfAngle(probe)) * side;  // how that line leans on the axes
    T const rest = square - u * u - v * v + u * v * c * 2.0;
    if (!(exists = Value(rest) > 0)) return;
    const double turn = Value(Dot(cross, gap)) < 0 ? -1 : 1;
    const Vec3<T> upright = (s.z * (u - c * v) + probe.z * (v - c * u) + cross * (sqrt(rest) * turn)) * (T(1) / square);
    apart = (Dot(upright, gap) - Reach(s)) * side - Reach(probe);

    // Both touch the plane across that line in a line of their own.
    const Vec3<T> alongProbe = probe.z - upright * v, alongS = s.z - upright * u;
    const Vec3<T> between = gap - upright * (Reach(probe) * side + Reach(s));
    T const area = Dot(upright, Cross(alongS, alongProbe));
    onProbe = Dot(upright, Cross(between, alongS)) / area * cos(HalfAngle(probe));
    onS = Dot(upright, Cross(between, alongProbe)) / area * cos(HalfAngle(s));
  }
  bool exists = false;
  T apart;
  T onProbe, onS;  // the places, up their sides
};

// Where on a ring, as an angle, it comes nearest to a surface; of several such places the one that is nearest to
// touching it.
double NearestTurn(const Shape& ring, const Shape& s, double side);

template <class T>
Vec3<T> PlaceOnRing(const ShapeOf<T>& ring, T const& turn) {
  using std::cos, std::sin;
  return ring.point + (ring.x * cos(turn) + ring.y * sin(turn)) * ring.a;
}

}  // namespace QS3X160000
