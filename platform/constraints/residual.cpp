#include "constraints/residual.h"

#include <numbers>
#include <optional>

#include "constraints/contact.h"
#include "constraints/touch.h"

namespace QS3X160000 {
namespace {

using enum QS3X_QSN3_g_type;

// One formula for each form of relation, and above it the equations that it adds, a row each: what stands there is 0
// when the relation holds. It is a length, or an angle [rad].
//
//   a, b, s     shapes, each with its place p, its direction z, the axes x and y across that, and its sizes
//               (`ShapeOf` says which); p and q alone are points
//   v.w, v x w  products of two vectors; |v| a length; <(v, w) the angle between them, 0 to pi
template <class T>
class Formulas {
  using V = Vec3<T>;
  using S = ShapeOf<T>;

 public:
  Formulas(const Relation& relation, RowsOf<T>& rows) : relation_(relation), rows_(rows) {}

  void All(S const* s);
  ContactOf<T> Contact(S const* s, int end) const;

 private:
  struct Pulled {
    V position, u, uu;
  };
  Pulled PulledAt(S const* s, int end, double t) const;
  std::optional<T> BeyondEnd(S const* s, int end, T const& lean) const;

  // measured - value  [length or rad]
  void Value(T const& measured, bool isAngle = false) {
    if (relation_.imposesValue) rows_.Add(measured - relation_.value, isAngle, true);
  }

  // p - q  [length, 3 rows]
  void SamePoint(V const& p, V const& q) {
    V const gap = p - q;
    rows_.Add(gap.x), rows_.Add(gap.y), rows_.Add(gap.z);
  }
  // (p - line.p).x, (p - line.p).y  [length]
  void OnLine(V const& p, S const& line) {
    rows_.Add(Dot(p - line.point, line.x)), rows_.Add(Dot(p - line.point, line.y));
  }
  // (p - plane.p).z  [length]
  void OnPlane(V const& p, S const& plane) { rows_.Add(HeightOver(p, plane)); }

  // <(a, b.z), as a turn about b.x and one about b.y  [rad]. The sense counts only when asked for. Of two that
  // stand upright on each other, rounding does not choose it.
  void Parallel(V const& a, S const& b, bool sameSense = false) {
    using std::atan2, std::sqrt;
    T const x = Dot(a, b.x), y = Dot(a, b.y), square = x * x + y * y;
    T c = Dot(a, b.z);
    sameSense = sameSense || keepsSense_;
    const double sense = !sameSense && QS3X160000::Value(c) < -kNoLength ? -1 : 1;
    c = c * sense;
    constexpr double kSmall = 1e-8;  // below that the first term of the series is exact
    if (QS3X160000::Value(square) > kSmall) {
      T const s = sqrt(square), stretch = atan2(s, c) / s * sense;
      rows_.Add(x * stretch, true), rows_.Add(y * stretch, true);
    } else if (QS3X160000::Value(c) > 0) {
      T const stretch = (square * (1.0 / 6) + 1.0) * sense;
      rows_.Add(x * stretch, true), rows_.Add(y * stretch, true);
    } else {
      rows_.Add(T(std::numbers::pi) - x, true), rows_.Add(y, true);
    }
  }

  // <(a, b.z) - pi/2  [rad]
  void Perpendicular(V const& a, S const& b) { rows_.Add(AngleBetween(a, b) - std::numbers::pi / 2, true); }

  // <(a.z, b.z) likewise, and the turn about z from b.x to a.x  [rad]
  void SameFrame(S const& a, S const& b) {
    using std::atan2;
    Parallel(a.z, b, true);
    rows_.Add(atan2(Dot(a.x, b.y), Dot(a.x, b.x)), true);
  }
  // a.z parallel to b.z [rad], a.p on the axis of b [length]
  void SameAxis(S const& a, S const& b) { Parallel(a.z, b), OnLine(a.point, b); }
  void SameShape(S const& a, S const& b);
  void Coincident(S const& a, S const& b);
  void Concentric(S const& a, S const& b);
  void ShiftedAlong(S const& a, S const& start, S const& direction);
  void PointOn(V const& p, S const& s);
  void CircleOn(S const& circle, S const& s);

  bool Distance(S const& a, S const& b, T& measured);
  bool RingDistance(S const& ring, S const& s, T& beyond, T& reach);
  T BesideJoint(S const* s);
  void DistanceBetween(S const* s);
  void DirectedDistance(S const* s);
  void OffsetInPlane(S const* s);
  void Angle(S const& a, S const& b);
  void PlanarAngle(S const& a, S const& b, S const& about);
  void Pipe(S const& torus, S const& s);
  void TouchAcross(S const& probe, S const& s);
  void TouchAlongLine(S const& probe, S const& s);
  void TouchOnRing(S const& ring, S const& s);
  void AroundSpine(S const& torus, S const& circle);

  void TangentAt(S const* s);
  void DistanceAt(S const* s);
  void CurvatureAt(S const* s, int curve);

  // However far it has turned, a copy points the way that it did.
  void SameCopy(S image, S const& copy) {
    keepsSense_ = true;
    image.z = image.z * T(relation_.sense);
    SameShape(image, copy);
  }

  const Relation& relation_;
  RowsOf<T>& rows_;
  bool keepsSense_ = false;
};

// The same place and direction, as far as such a shape has its own, and a.a - b.a, a.b - b.b  [length; a half angle
// rad]
template <class T>
void Formulas<T>::SameShape(S const& a, S const& b) {
  switch (a.type) {
    case Point:
      return SamePoint(a.point, b.point);
    case Sphere:
      SamePoint(a.point, b.point);
      return rows_.Add(a.a - b.a);
    case Line:
      return SameAxis(a, b);
    case Plane:
      Parallel(a.z, b);
      return OnPlane(a.point, b);
    case Cylinder:
      SameAxis(a, b);
      return rows_.Add(a.a - b.a);
    case Circle:
      Parallel(a.z, b);
      SamePoint(a.point, b.point);
      return rows_.Add(a.a - b.a);
    case Cone:
      Parallel(a.z, b, true);
      SamePoint(Apex(a), Apex(b));
      return rows_.Add(a.a - b.a, true);
    case Torus:
      Parallel(a.z, b);
      SamePoint(a.point, b.point);
      return rows_.Add(a.a - b.a), rows_.Add(a.b - b.b);
    case Ellipse:
      Parallel(a.z, b);
      rows_.Add(Dot(a.x, b.y), true);
      SamePoint(a.point, b.point);
      return rows_.Add(a.a - b.a), rows_.Add(a.b - b.b);
    default:
      SameFrame(a, b);
      return SamePoint(a.point, b.point);
  }
}

// With g = a.p - start.p and d = direction.z: g.x and g.y of the direction  [length]. A plane and a line may slide in
// themselves: g.start.z for a plane that d lies in, g.(start.z x d) for a line across d  [length].
template <class T>
void Formulas<T>::ShiftedAlong(S const& a, S const& start, S const& direction) {
  V const gap = a.point - start.point;
  if (a.type == Plane) {
    if (std::abs(QS3X160000::Value(Dot(start.z, direction.z))) < kAlike) OnPlane(a.point, start);
  } else if (IsLineLike(a.type) && !AreParallel(start, direction)) {
    rows_.Add(Dot(gap, Cross(start.z, direction.z)));
  } else {
    rows_.Add(Dot(gap, direction.x)), rows_.Add(Dot(gap, direction.y));
  }
}

// How far p lies beyond the surface or beside the curve, at a right angle to that  [length]; of a flat curve also (p -
// s.p).z
template <class T>
void Formulas<T>::PointOn(V const& p, S const& s) {
  switch (s.type) {
    case Plane:
      return OnPlane(p, s);
    case Line:
      return OnLine(p, s);
    case Circle:
      OnPlane(p, s);
      return rows_.Add(FromAxis(p, s) - s.a);
    case Ellipse: {
      using std::sqrt;
      OnPlane(p, s);
      T const u = Dot(p - s.point, s.x) / s.a, v = Dot(p - s.point, s.y) / s.b;
      return rows_.Add((sqrt(u * u + v * v) - 1.0) * s.b);
    }
    case Sphere:
      return rows_.Add(LengthOr(p - s.point, s.x) - s.a);
    case Cylinder:
    case Cone:
    case Torus:
      return rows_.Add(BeyondPoint(s, FromAxis(p, s), HeightOver(p, s)));
    default:
      return;
  }
}

// About the same axis [rad, length], and one point of the circle beyond the surface  [length]
template <class T>
void Formulas<T>::CircleOn(S const& circle, S const& s) {
  switch (s.type) {
    case Plane:
      Parallel(circle.z, s);
      return OnPlane(circle.point, s);
    case Cylinder:
    case Cone:
    case Torus:
      SameAxis(circle, s);
      return rows_.Add(Beyond(s, circle.a, HeightOver(circle.point, s)));
    case Sphere:
      OnLine(s.point, circle);
      return rows_.Add(Beyond(s, circle.a, HeightOver(s.point, circle)));
    default:
      return;
  }
}

// One lies in the other: its direction does [rad], and one point of it [length]. Two of a kind are the same shape.
template <class T>
void Formulas<T>::Coincident(S const& a, S const& b) {
  if (a.type == b.type) return SameShape(a, b);
  if (a.type > b.type) return Coincident(b, a);
  if (a.type == Point) return PointOn(a.point, b);
  if (a.type == Circle) return CircleOn(a, b);
  if (a.type == Line && b.type == Plane) {
    Perpendicular(a.z, b);
    OnPlane(a.point, b);
  } else if (a.type == Line && b.type == Cylinder) {
    Parallel(a.z, b);
    rows_.Add(FromAxis(a.point, b) - b.a);
  } else if (a.type == Line && b.type == Cone) {
    // One of its own lines, which all run through the apex.
    T const lean = AngleBetween(a.z, b);
    rows_.Add((QS3X160000::Value(lean) < std::numbers::pi / 2 ? lean : T(std::numbers::pi) - lean) - b.a, true);
    OnLine(Apex(b), a);
  } else if (a.type == Plane && (b.type == Cylinder || b.type == Cone || b.type == Torus)) {
    // A round surface cannot lie in a plane; its axis can.
    Perpendicular(b.z, a);
    OnPlane(b.point, a);
  } else if (a.type == Plane && b.type == Ellipse) {
    Parallel(a.z, b);
    OnPlane(b.point, a);
  } else if (a.type == Cylinder && b.type == Ellipse) {
    // Where a plane cuts it aslant.
    OnLine(b.point, a);
    Perpendicular(b.y, a);
    rows_.Add(b.b - a.a);
    T const lean = Dot(b.z, a.z);
    rows_.Add(b.a * (QS3X160000::Value(lean) < 0 ? -lean : lean) - a.a);
  }
}

// a.p - b.p, or a.p on the axis of b  [length]; two axes are the same  [rad, length]
template <class T>
void Formulas<T>::Concentric(S const& a, S const& b) {
  if (IsPointLike(a.type) && IsPointLike(b.type)) return SamePoint(a.point, b.point);
  if (IsPointLike(a.type) && HasAxis(b.type)) return OnLine(a.point, b);
  if (HasAxis(a.type) && IsPointLike(b.type)) return OnLine(b.point, a);
  if (HasAxis(a.type) && HasAxis(b.type)) SameAxis(a, b);
}

// `beyond` and `reach` of a ring, for `Distance`: to surfaces about the same axis, or to curves in one plane. That they
// lie so are further rows  [rad, length].
template <class T>
bool Formulas<T>::RingDistance(S const& ring, S const& s, T& beyond, T& reach) {
  if (s.type == Plane) {
    if (relation_.parallel) {
      Parallel(ring.z, s);
    } else {
      reach = reach + ring.a * Length(Cross(ring.z, s.z));
    }
    beyond = HeightOver(ring.point, s);
  } else if (relation_.nested && HasAxis(s.type)) {
    SameAxis(ring, s);
    beyond = Beyond(s, ring.a, HeightOver(ring.point, s));
  } else if (ring.type == Circle && s.type == Circle) {
    Parallel(ring.z, s);
    OnPlane(ring.point, s);
    beyond = LengthOr(ring.point - s.point, s.x) - s.a;
    reach = ring.a;
  } else if (ring.type == Circle && s.type == Line) {
    Perpendicular(ring.z, s);
    OnPlane(s.point, ring);
    const double turn = relation_.turn;
    beyond = turn == 0 ? FromAxis(ring.point, s) : Beside(s, ring) * turn;
    reach = ring.a;
  } else {
    return false;
  }
  return true;
}

// measured = side * beyond - outward * reach  [length]: the middle of the probe lies `beyond` the other's surface, and
// `reach` is its own radius. Directions that a distance needs are further rows  [rad]. False when nothing can be
// measured.
template <class T>
bool Formulas<T>::Distance(S const& a, S const& b, T& measured) {
  S const& probe = relation_.probe == 0 ? a : b;
  S const& s = relation_.probe == 0 ? b : a;
  T beyond, reach = Radius(probe);
  if (IsPointLike(probe.type) && IsPointLike(s.type)) {
    if (relation_.nested) SamePoint(probe.point, s.point);
    beyond = (relation_.nested ? T(0) : LengthOr(probe.point - s.point, s.x)) - Radius(s);
  } else if (IsPointLike(probe.type) && HasDirection(s.type) && s.type != Ellipse) {
    if (relation_.nested) OnLine(probe.point, s);
    beyond = BeyondPoint(s, relation_.nested ? T(0) : FromAxis(probe.point, s), HeightOver(probe.point, s));
  } else if (IsLineLike(probe.type) && s.type == Plane) {
    Perpendicular(probe.z, s);
    beyond = HeightOver(probe.point, s);
  } else if (IsLineLike(probe.type) && IsLineLike(s.type)) {
    if (relation_.parallel) {
      Parallel(probe.z, s);
      if (relation_.nested) OnLine(probe.point, s);
      const auto& [x, y] = relation_.across;
      const bool isDirected = (x != 0 || y != 0) && !relation_.isMeasured;
      T const apart = isDirected ? Dot(probe.point - s.point, s.x * T(x) + s.y * T(y)) : FromAxis(probe.point, s);
      beyond = (relation_.nested ? T(0) : apart) - Radius(s);
    } else {
      V const cross = Cross(probe.z, s.z);
      T const skew = Dot(probe.point - s.point, cross) / Length(cross);
      beyond = skew * (QS3X160000::Value(skew) < 0 ? -1.0 : 1.0) - Radius(s);
    }
  } else if (probe.type == Plane && s.type == Plane) {
    Parallel(probe.z, s);
    beyond = HeightOver(probe.point, s);
  } else if (probe.type == Cone && s.type == Plane) {
    // One of its lines runs along the plane: the normal leans from the axis by a right angle and the half angle.
    rows_.Add(AngleBetween(probe.z, s) - (T(std::numbers::pi / 2) + probe.a * relation_.sense), true);
    // That line is measured beside the cone's own point: its apex may lie so far away that it says little of it.
    beyond = HeightOver(probe.point, s) + Reach(probe) * relation_.sense;
  } else if (probe.type == Cone && s.type == Cone) {
    using std::sin;
    SameAxis(probe, s);
    rows_.Add(probe.a - s.a, true);
    beyond = Dot(Apex(s) - Apex(probe), s.z) * sin(s.a);
  } else if (!IsRing(probe.type) || !RingDistance(probe, s, beyond, reach)) {
    return false;
  }
  measured = beyond * relation_.side - reach * relation_.outward;
  return true;
}

// (joint - circle.p).t  [length], t along the other curve there: how far the way from a circle's centre straight to
// that curve ends beside the joint. Where it ends there but on the wrong side, the circle has to go half round.
template <class T>
T Formulas<T>::BesideJoint(S const* s) {
  const int round = s[0].type == Circle || s[0].type == Cylinder ? 0 : 1;
  S const &circle = s[round], &other = s[1 - round];
  V const arm = s[2].point - circle.point;
  const bool isLine = other.type == Line, isPlane = other.type == Plane;
  V const along = isLine    ? other.z
                  : isPlane ? Cross(other.z, circle.z)
                            : Cross(other.z, s[2].point - other.point) * (T(1) / other.a);
  V const out = isPlane ? other.z : Cross(along, isLine ? circle.z : other.z);
  T const beside = Dot(arm, along);
  const double side = QS3X160000::Value(Dot(arm, out)) * (isLine ? relation_.turn : -relation_.side);
  if (side >= 0) return beside;
  return (QS3X160000::Value(beside) < 0 ? -circle.a : circle.a) * 2.0 - beside;
}

// <(a.z, b.z) - value  [rad]
template <class T>
void Formulas<T>::Angle(S const& a, S const& b) {
  if (relation_.isMeasured) return rows_.Add(AngleBetween(a.z, b) - relation_.value, true, true);
  if (!relation_.imposesValue) return;
  // At 0 and pi the directions are parallel: that is two equations.
  const double value = std::abs(std::remainder(relation_.value, 2 * std::numbers::pi));
  if (value < kAngularTolerance) return Parallel(a.z, b, true);
  if (value > std::numbers::pi - kAngularTolerance) return Parallel(-a.z, b, true);
  rows_.Add(AngleBetween(a.z, b) - value, true, true);
}

// The turn about `about.z` from a.z to b.z, less the value  [rad]; the nearest one of those that differ by full turns
template <class T>
void Formulas<T>::PlanarAngle(S const& a, S const& b, S const& about) {
  using std::atan2;
  if (!relation_.imposesValue) return;
  T const s = Dot(Cross(a.z, b.z), about.z), c = Dot(a.z, b.z) - Dot(a.z, about.z) * Dot(b.z, about.z);
  // A leg along the axis has no angle about it, whichever way it goes.
  if (std::hypot(QS3X160000::Value(s), QS3X160000::Value(c)) < kNearby) {
    return rows_.Add(T(-std::remainder(relation_.value, 2 * std::numbers::pi)), true, true);
  }
  T const angle = atan2(s, c);
  const double off = QS3X160000::Value(angle) - relation_.value;
  rows_.Add(angle - (QS3X160000::Value(angle) - std::remainder(off, 2 * std::numbers::pi)), true, true);
}

// torus.b - the other's radius  [length], and their middles meet where it ends: (s.p - torus.p).torus.z and
// |torus.p - s's middle| - torus.a  [length]; of two rings |torus.p - s.p| - outward * torus.a - side * s.a  [length]
template <class T>
void Formulas<T>::Pipe(S const& torus, S const& s) {
  if (s.type == Sphere) {
    OnPlane(s.point, torus);
    rows_.Add(FromAxis(s.point, torus) - torus.a);
    return rows_.Add(torus.b - s.a);
  }
  if (s.type == Cylinder) {
    Perpendicular(torus.z, s);
    OnPlane(s.point, torus);
    rows_.Add(FromAxis(torus.point, s) - torus.a);
    return rows_.Add(torus.b - s.a);
  }
  Parallel(torus.z, s);
  OnPlane(torus.point, s);
  rows_.Add(LengthOr(torus.point - s.point, s.x) - torus.a * relation_.outward - s.a * relation_.side);
  rows_.Add(torus.b - s.b);
}

// How far apart they are along the one line that stands upright on both  [length]. Nothing touches beyond an apex:
// instead, surfaces that would are brought to touch beside the cone's own point.
template <class T>
void Formulas<T>::TouchAcross(S const& probe, S const& s) {
  const Crossing<T> crossing(probe, s, relation_.side);
  if (!crossing.exists) {
    // They have to turn before one line can stand upright on both.
    const Leanings<T> leanings(probe, s, relation_.side);
    T const angle = AngleBetween(probe.z, s);
    const bool isLess = QS3X160000::Value(angle) < QS3X160000::Value(leanings.least);
    return rows_.Add((isLess ? leanings.least - angle : angle - leanings.most) + kAlike, true);
  }
  rows_.Add(crossing.apart);
  if (QS3X160000::Value(crossing.onProbe + FromApex(probe)) < kNearby) rows_.Add(crossing.onProbe);
  if (QS3X160000::Value(crossing.onS + FromApex(s)) < kNearby) rows_.Add(crossing.onS);
}

// side * (the nearest place on the centre circle beyond s) - ring's radius  [length]
template <class T>
void Formulas<T>::TouchOnRing(S const& ring, S const& s) {
  using std::cos, std::sin;
  V const place = PlaceOnRing(ring, T(NearestTurn(Values(ring), Values(s), relation_.side)));
  T const radius = FromAxis(place, s), height = HeightOver(place, s);
  rows_.Add(Beyond(s, radius, height) * relation_.side - Radius(ring));
  if (s.type != Cone) return;
  T const along = radius * sin(s.a) + height * cos(s.a);
  if (QS3X160000::Value(along + FromApex(s)) < kNearby) rows_.Add(along);
}

// Two cones, or a cone and a cylinder, side by side. With n upright on the line of s that they share: the probe's axis
// leans from it by its half angle  [rad], lies in one plane with it, and side * ((probe.p - s.p).n - reach of s) -
// reach of the probe  [length]
template <class T>
void Formulas<T>::TouchAlongLine(S const& probe, S const& s) {
  using std::cos, std::sin;
  V const gap = probe.point - s.point;
  T const a = HalfAngle(probe), b = HalfAngle(s);
  // The probe's axis lies in the plane through the other one and the line on which they touch.
  T const along = cos(a) * relation_.sense, lean = sin(a) * relation_.side;
  T const across = along * sin(b) + lean * cos(b);
  V away = gap - s.z * Dot(gap, s.z);
  const V aside = probe.z - s.z * Dot(probe.z, s.z);
  const bool crosses = Length(Values(aside)) > kAlike && std::abs(QS3X160000::Value(across)) > kAlike;
  if (crosses) away = QS3X160000::Value(across) > 0 ? aside : -aside;
  away = Length(Values(away)) > kNoLength ? away * (T(1) / Length(away)) : s.x;
  V const normal = away * cos(b) - s.z * sin(b), line = away * sin(b) + s.z * cos(b);
  Parallel(line * along + normal * lean, probe, true);
  rows_.Add(Dot(gap, Cross(s.z, away)));
  rows_.Add((Dot(gap, normal) - Reach(s)) * relation_.side - Reach(probe));
  if (relation_.sense > 0 || probe.type != Cone || s.type != Cone) return;
  // They open towards each other, and touch between the apexes.
  T const between = Dot(Apex(probe) - Apex(s), line);
  if (QS3X160000::Value(between) < kNearby) rows_.Add(between - FromApex(probe) - FromApex(s));
}

// What its control points have moved, the curve moves in part.
template <class T>
typename Formulas<T>::Pulled Formulas<T>::PulledAt(S const* s, int end, double t) const {
  Pulled pulled;
  if (relation_.pulls.empty() || relation_.pulled != end) return pulled;
  const auto& spline = static_cast<const Spline&>(*s[end].form);
  const auto pull = spline.PullAt(t);
  for (size_t i = 0; i < relation_.pulls.size(); ++i) {
    const int index = relation_.pulls[i] - pull.first;
    if (index < 0 || index >= static_cast<int>(pull.weight.size())) continue;
    const Vec& start = spline.points[relation_.pulls[i]];
    V const moved = s[relation_.firstPull + i].point - V{start.x, start.y, start.z};
    pulled.position = pulled.position + moved * T(pull.weight[index]);
    pulled.u = pulled.u + moved * T(pull.slope[index]);
    pulled.uu = pulled.uu + moved * T(pull.bend[index]);
  }
  return pulled;
}

template <class T>
ContactOf<T> Formulas<T>::Contact(S const* s, int end) const {
  S const& parameters = s[relation_.parameters[end]];
  auto contact = ContactAt(s[end], parameters);
  const double t = QS3X160000::Value(parameters.a);
  const Pulled pulled = PulledAt(s, end, t);
  contact.position = contact.position + pulled.position + pulled.u * (parameters.a - t);
  contact.u = contact.u + pulled.u;
  return contact;
}

// The places told by parameters are one, or lie on the other shape  [length]; there both have the same normal or
// tangent [rad]
template <class T>
void Formulas<T>::TangentAt(S const* s) {
  const bool areBoth = relation_.parameters[0] != 0 && relation_.parameters[1] != 0;
  const int first = relation_.parameters[0] != 0 ? 0 : 1;
  S const& other = s[1 - first];
  const auto a = Contact(s, first);
  V const normal = a.isSurface ? NormalOf(a) : V();
  if (areBoth) {
    const auto b = Contact(s, 1);
    SamePoint(a.position, b.position);
    if (a.isSurface == b.isSurface)
      return Parallel(Along(a.isSurface ? normal : a.u).z, Along(b.isSurface ? NormalOf(b) : b.u));
    return a.isSurface ? Perpendicular(Along(normal).z, Along(b.u)) : Perpendicular(Along(a.u).z, Along(NormalOf(b)));
  }
  PointOn(a.position, other);
  const bool isCurve = other.type == Line || other.type == Circle;
  S const there = Along(isCurve ? QS3X160000::TangentAt(other, a.position) : NormalAt(other, a.position));
  return a.isSurface == isCurve ? Perpendicular(Along(a.isSurface ? normal : a.u).z, there)
                                : Parallel(Along(a.isSurface ? normal : a.u).z, there);
}

// How far the place on a curve is from the end beyond which the other one lies; nothing when it lies beyond none.
template <class T>
std::optional<T> Formulas<T>::BeyondEnd(S const* s, int end, T const& lean) const {
  const auto& form = s[end].form;
  if (!form || form->IsSurface() || form->RangeU().isPeriodic) return {};
  const auto& [low, high, isPeriodic] = form->RangeU();
  T const& place = s[relation_.parameters[end]].a;
  const double along = QS3X160000::Value(lean), t = QS3X160000::Value(place);
  const double near = kNearby * (high - low);
  if (along > 0 && t > high - near) return (place - high) * Length(form->At(high, 0).u);
  if (along < 0 && t < low + near) return (place - low) * Length(form->At(low, 0).u);
  return {};
}

// With g the way from the place to the other shape: g.u, g.v along the curve or surface there, and |g| - value [length]
template <class T>
void Formulas<T>::DistanceAt(S const* s) {
  const int first = relation_.parameters[0] != 0 ? 0 : 1;
  S const& other = s[1 - first];
  const auto a = Contact(s, first);
  if (other.type == Plane) {
    Perpendicular(Along(a.u).z, other);
    if (a.isSurface) Perpendicular(Along(a.v).z, other);
    return Value(HeightOver(a.position, other) * relation_.side);
  }
  // The shortest way stands upright on both, or begins where a curve ends.
  V gap = other.point - a.position;
  auto upright = [&](const ContactOf<T>& contact, int end) {
    T const lean = Dot(gap, Along(contact.u).z);
    rows_.Add(BeyondEnd(s, end, end == first ? lean : -lean).value_or(lean));
    if (contact.isSurface) rows_.Add(Dot(gap, Along(contact.v).z));
  };
  if (relation_.parameters[1 - first] != 0) {
    const auto b = Contact(s, 1 - first);
    gap = b.position - a.position;
    upright(b, 1 - first);
  } else if (other.type == Line) {
    gap = gap - other.z * Dot(gap, other.z);
  }
  upright(a, first);
  if (a.isSurface) return Value(Dot(gap, Along(NormalOf(a)).z) * relation_.side);
  if (other.type != Circle) return Value(LengthOr(gap, Along(a.u).x));
  OnPlane(a.position, other);
  Value((LengthOr(gap, Along(a.u).x) - other.a) * relation_.side);
}

// circle.a - |u|^3 / |u x uu|  [length], u and uu the derivatives of the curve at the place
template <class T>
void Formulas<T>::CurvatureAt(S const* s, int curve) {
  S const& parameters = s[relation_.parameters[curve]];
  auto bend = [&](double at) {
    auto const p = s[curve].form->At(at, 0);
    const Pulled pulled = PulledAt(s, curve, at);
    V const u = V{p.u.x, p.u.y, p.u.z} + pulled.u, uu = V{p.uu.x, p.uu.y, p.uu.z} + pulled.uu;
    T const speed = Length(u);
    return Length(Cross(u, uu)) / (speed * speed * speed);
  };
  const double t = QS3X160000::Value(parameters.a), step = 1e-5;
  const double slope = (QS3X160000::Value(bend(t + step)) - QS3X160000::Value(bend(t - step))) / (2 * step);
  T const curvature = (parameters.a - t) * slope + bend(t);
  // No circle is as flat as a straight line.
  if (QS3X160000::Value(curvature) < kNoLength) return rows_.Add(T(-1));
  rows_.Add(s[1 - curve].a - T(1) / curvature);
}

// distance - value, or less the number of the third end  [length]
template <class T>
void Formulas<T>::DistanceBetween(S const* s) {
  S const* plane = relation_.isInPlane ? &s[3] : nullptr;
  auto flat = [&](S shape) {
    if (relation_.isOfWalls) shape = WallOf(shape);
    if (plane) shape.point = shape.point - plane->z * HeightOver(shape.point, *plane);
    return shape;
  };
  T measured;
  if (!Distance(flat(s[0]), flat(s[1]), measured)) return;
  if (relation_.isInJoint) {
    Value(BesideJoint(s));
  } else if (relation_.isNumber) {
    rows_.Add(measured - s[2].a);
  } else {
    Value(measured);
  }
}

// side * (s1.p - s0.p).direction - value  [length]. A plane has a place along the direction only where it stands
// upright on it, an axis where it lies across.
template <class T>
void Formulas<T>::DirectedDistance(S const* s) {
  for (int i : {0, 1}) {
    if (s[i].type == Plane) Parallel(s[i].z, s[2]);
    if (s[i].type == Line || s[i].type == Cylinder) Perpendicular(s[i].z, s[2]);
  }
  Value(Dot(s[1].point - s[0].point, s[2].z) * relation_.side);
}

// side * (s1.p - s0.p).(s0.z x plane.z) - number  [length]; of circles side * (s1.a - s0.a) - number  [length]. They
// stay parallel or about one axis  [rad, length].
template <class T>
void Formulas<T>::OffsetInPlane(S const* s) {
  const bool areCircles = s[0].type == Circle;
  areCircles ? SameAxis(s[1], s[0]) : Parallel(s[1].z, s[0]);
  T const offset = areCircles ? s[1].a - s[0].a : Dot(s[1].point - s[0].point, Cross(s[0].z, s[3].z));
  rows_.Add(offset * relation_.side - s[2].a);
}

// <(circle.z, torus.z) - pi/2  [rad]; circle.p lies on the centre circle, which runs along circle.z there, and
// circle.a - torus.b  [length]
template <class T>
void Formulas<T>::AroundSpine(S const& torus, S const& circle) {
  Perpendicular(circle.z, torus);
  OnPlane(circle.point, torus);
  rows_.Add(FromAxis(circle.point, torus) - torus.a);
  rows_.Add(Dot(circle.point - torus.point, circle.z));
  rows_.Add(circle.a - torus.b);
}

template <class T>
void Formulas<T>::All(S const* s) {
  switch (relation_.form) {
    case Form::None:
      return;
    case Form::Coincident:
      return Coincident(s[0], s[1]);
    case Form::Concentric:
      return Concentric(s[0], s[1]);
    case Form::Parallel:
      return Parallel(s[0].z, s[1]);
    case Form::Perpendicular:
      return Perpendicular(s[0].z, s[1]);
    case Form::Distance:
      return DistanceBetween(s);
    case Form::DirectedDistance:
      return DirectedDistance(s);
    case Form::OffsetInPlane:
      return OffsetInPlane(s);
    case Form::Angle:
      return Angle(s[0], s[1]);
    case Form::PlanarAngle:
      return PlanarAngle(s[0], s[1], s[2]);
    case Form::Pipe:
      return relation_.probe == 0 ? Pipe(s[0], s[1]) : Pipe(s[1], s[0]);
    case Form::TouchAcross:
      return TouchAcross(s[relation_.probe], s[1 - relation_.probe]);
    case Form::TouchAlongLine:
      return TouchAlongLine(s[relation_.probe], s[1 - relation_.probe]);
    case Form::TouchOnRing:
      return TouchOnRing(s[relation_.probe], s[1 - relation_.probe]);
    case Form::FirstSize:
      return Value(s[0].a, s[0].type == Cone);
    case Form::SecondSize:
      return Value(s[0].b);
    case Form::EqualSize:
      return rows_.Add((relation_.second[0] ? s[0].b : s[0].a) - (relation_.second[1] ? s[1].b : s[1].a),
                       s[0].type == Cone);
    case Form::Midpoint:
      return SamePoint(s[2].point, (s[0].point + s[1].point) * T(0.5));
    case Form::AsFarFromBoth:
      return rows_.Add(Length(s[2].point - s[0].point) - Length(s[2].point - s[1].point));
    case Form::ArcLength:
      return Value(TurnAbout(s[2], s[0].point, s[1].point) * s[2].a);
    case Form::Symmetric:
      return SameShape(Mirrored(s[0], s[2]), s[1]);
    case Form::AroundSpine:
      return s[0].type == Torus ? AroundSpine(s[0], s[1]) : AroundSpine(s[1], s[0]);
    case Form::WithSpine:
      Parallel(s[0].z, s[1]);
      SamePoint(s[0].point, s[1].point);
      return rows_.Add(s[0].a - s[1].a);
    case Form::Image:
      return SameShape(Carried(s[0], s[2]), s[1]);
    case Form::Unturned:
      if (HasDirection(s[0].type)) return Parallel(s[0].z, s[1], true);
      if (s[0].type == Set) SameFrame(s[0], s[1]);
      return;
    case Form::Unshifted:
      return s[0].type == Plane      ? OnPlane(s[0].point, s[1])
             : IsLineLike(s[0].type) ? OnLine(s[0].point, s[1])
                                     : SamePoint(s[0].point, s[1].point);
    case Form::ShiftedAlong:
      return ShiftedAlong(s[0], s[1], s[2]);
    case Form::Touch: {
      const int curve = relation_.parameters[0] != 0 ? 0 : 1;
      return SamePoint(s[1 - curve].point, Contact(s, curve).position);
    }
    case Form::TangentAt:
      return TangentAt(s);
    case Form::DistanceAt:
      return DistanceAt(s);
    case Form::DirectionAt: {
      const int curve = relation_.parameters[0] != 0 ? 0 : 1;
      return Parallel(Along(Contact(s, curve).u).z, s[1 - curve]);
    }
    case Form::CurvatureAt:
      return CurvatureAt(s, relation_.parameters[0] != 0 ? 0 : 1);
    case Form::EqualParameter:
      return rows_.Add(s[0].a - s[1].a), rows_.Add(s[0].b - s[1].b);
    case Form::LinearPattern: {
      S moved = s[0];
      moved.point = moved.point + s[3].z * (s[2].a * double(relation_.multiplier));
      return SameCopy(moved, s[1]);
    }
    case Form::CircularPattern:
      return SameCopy(TurnedAbout(s[0], s[3], s[2].a * double(relation_.multiplier)), s[1]);
  }
}

}  // namespace

Vec PlaceOn(const Relation& relation, const Shape* shapes, int end) {
  RowsOf<double> rows;
  return Formulas<double>(relation, rows).Contact(shapes, end).position;
}

template <class T>
void Evaluate(const Relation& relation, const ShapeOf<T>* shapes, RowsOf<T>& rows) {
  Formulas<T>(relation, rows).All(shapes);
}

template void Evaluate(const Relation&, const ShapeOf<double>*, RowsOf<double>&);
template void Evaluate(const Relation&, const ShapeOf<Dual<16>>*, RowsOf<Dual<16>>&);
template void Evaluate(const Relation&, const ShapeOf<Dual<32>>*, RowsOf<Dual<32>>&);
template void Evaluate(const Relation&, const ShapeOf<Dual<64>>*, RowsOf<Dual<64>>&);

}  // namespace QS3X160000
