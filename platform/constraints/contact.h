#pragma once

#include "constraints/figures.h"

// Where a dimension touches a curve or surface that has parameters.
namespace QS3X160000 {

inline bool IsFreeForm(G type) {
  return type == G::SplineCurve || type == G::SplineSurface || type == G::SweepSurface || type == G::ParametricSurface;
}
// A point on it is told by parameters.
inline bool HasParameters(G type) { return IsFreeForm(type) || type == G::Ellipse; }

template <class T>
struct ContactOf {
  Vec3<T> position;
  Vec3<T> u, v;  // along the parameters; a curve has only the first
  bool isSurface = false;
};

// The parameters are the two sizes of a number.
template <class T>
ContactOf<T> ContactAt(const ShapeOf<T>& s, const ShapeOf<T>& parameters) {
  using std::cos, std::sin;
  T const &u = parameters.a, &v = parameters.b;
  if (s.type == G::Ellipse) {
    return {s.point + s.x * (s.a * cos(u)) + s.y * (s.b * sin(u)), s.y * (s.b * cos(u)) - s.x * (s.a * sin(u)), {}};
  }
  // To first order around the present parameters. Beyond the end of a curve it stays there.
  const auto p = s.form->InFrame(Value(u), Value(v));
  const auto& range = s.form->RangeU();
  const bool isBeyond = !s.form->IsSurface() && !range.isPeriodic && range.Inside(Value(u)) != Value(u);
  T const du = isBeyond ? T(0) : u - Value(u), dv = v - Value(v);
  auto placed = [&](const Vec& a, const Vec& alongU, const Vec& alongV) {
    auto sum = [&](double at, double slopeU, double slopeV) { return T(at) + slopeU * du + slopeV * dv; };
    return s.x * sum(a.x, alongU.x, alongV.x) + s.y * sum(a.y, alongU.y, alongV.y) + s.z * sum(a.z, alongU.z, alongV.z);
  };
  return {s.point + placed(p.position, p.u, p.v), placed(p.u, p.uu, p.uv), placed(p.v, p.uv, p.vv),
          s.form->IsSurface()};
}

// A shape whose direction is the given one.
template <class T>
ShapeOf<T> Along(const Vec3<T>& direction) {
  const Rotation frame = FrameOf(Values(direction));
  ShapeOf<T> s;
  s.type = G::Line;
  s.z = direction * (T(1) / Length(direction));
  const Vec3<T> aside{frame.x.x, frame.x.y, frame.x.z};
  s.x = aside - s.z * Dot(aside, s.z);
  s.x = s.x * (T(1) / Length(s.x));
  s.y = Cross(s.z, s.x);
  return s;
}

template <class T>
Vec3<T> NormalOf(const ContactOf<T>& contact) {
  return Cross(contact.u, contact.v);
}

// Of an analytic surface, at a point on it.
template <class T>
Vec3<T> NormalAt(const ShapeOf<T>& s, const Vec3<T>& p) {
  using std::cos, std::sin;
  if (s.type == G::Plane) return s.z;
  const Vec3<T> arm = p - s.point;
  if (s.type == G::Sphere) return arm;
  const Vec3<T> across = arm - s.z * Dot(arm, s.z);
  if (s.type == G::Cone) return across * (cos(s.a) / Length(across)) - s.z * sin(s.a);
  if (s.type == G::Torus) return arm - across * (s.a / Length(across));
  return across;
}

// Along an analytic curve, at a point on it.
template <class T>
Vec3<T> TangentAt(const ShapeOf<T>& s, const Vec3<T>& p) {
  return s.type == G::Circle ? Cross(s.z, p - s.point) : s.z;
}

}  // namespace QS3X160000
