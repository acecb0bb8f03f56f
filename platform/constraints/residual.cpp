#include "constraints/residual.h"

#include <numbers>
#include <utility>

namespace QS3X160000 {
namespace {

using enum QS3X_QSN3_g_type;

constexpr double kNearby = 1e-8;     // closer counts as the same place when a branch is chosen
constexpr double kAlike = 1e-6;      // the same for directions
constexpr double kNoLength = 1e-12;  // too short to have a direction

bool IsPointLike(QS3X_QSN3_g_type type) { return type == Point || type == Sphere; }
bool IsLineLike(QS3X_QSN3_g_type type) { return type == Line || type == Cylinder; }
bool IsRing(QS3X_QSN3_g_type type) { return type == Circle || type == Torus; }
bool HasDirection(QS3X_QSN3_g_type type) {
  return type == Line || type == Circle || type == Plane || type == Cylinder || type == Torus || type == Cone ||
         type == Ellipse;
}
bool HasAxis(QS3X_QSN3_g_type type) { return HasDirection(type) && type != Plane; }

// How far a round surface reaches from its point, line or centre circle.
template <class T>
T Radius(ShapeOf<T> const& s) {
  return s.type == Sphere || s.type == Cylinder ? s.a : s.type == Torus ? s.b : T(0);
}

template <class T>
Vec3<T> Apex(ShapeOf<T> const& cone) {
  using std::cos, std::sin;
  return cone.point - cone.z * (cone.b * cos(cone.a) / sin(cone.a));
}

template <class T>
T HeightOver(Vec3<T> const& p, ShapeOf<T> const& s) {
  return Dot(p - s.point, s.z);
}

// The length; where there is none, a signed one along the given direction, so that it can grow.
template <class T>
T LengthOr(Vec3<T> const& a, Vec3<T> const& along) {
  return Value(Dot(a, a)) > kNoLength * kNoLength ? Length(a) : Dot(a, along);
}

template <class T>
T FromAxis(Vec3<T> const& p, ShapeOf<T> const& s) {
  Vec3<T> const arm = p - s.point;
  return LengthOr(arm - s.z * Dot(arm, s.z), s.x);
}

// From the surface that turns the outline of `s` about its axis, at the given radius and height over its point.
template <class T>
T Beyond(ShapeOf<T> const& s, T const& radius, T const& height) {
  using std::cos, std::sin, std::sqrt;
  switch (s.type) {
    case Plane:
      return height;
    case Line:
      return radius;
    case Cylinder:
      return radius - s.a;
    case Cone:
      return (radius - s.b) * cos(s.a) - height * sin(s.a);
    case Sphere:
      return sqrt(radius * radius + height * height) - s.a;
    default: {
      T const across = radius - s.a;
      T const square = across * across + height * height;
      T const gap = Value(square) > kNoLength * kNoLength ? sqrt(square) : across;
      return gap - Radius(s);
    }
  }
}

template <class T>
bool AreParallel(ShapeOf<T> const& a, ShapeOf<T> const& b) {
  return Length(Cross(Values(a.z), Values(b.z))) < kAlike;
}

template <class T>
ShapeOf<T> Mirrored(ShapeOf<T> s, ShapeOf<T> const& mirror) {
  // In a plane; a half turn about a line; through a point.
  auto image = [&](Vec3<T> const& a) {
    if (mirror.type == Plane) return a - mirror.z * (Dot(a, mirror.z) * 2.0);
    if (HasAxis(mirror.type)) return mirror.z * (Dot(a, mirror.z) * 2.0) - a;
    return -a;
  };
  s.point = mirror.point + image(s.point - mirror.point);
  s.x = image(s.x), s.y = image(s.y), s.z = image(s.z);
  return s;
}

template <class T>
ShapeOf<T> Carried(ShapeOf<T> s, ShapeOf<T> const& frame) {
  auto turned = [&](Vec3<T> const& a) { return frame.x * a.x + frame.y * a.y + frame.z * a.z; };
  s.point = frame.point + turned(s.point);
  s.x = turned(s.x), s.y = turned(s.y), s.z = turned(s.z);
  return s;
}

template <class T>
ShapeOf<T> TurnedAbout(ShapeOf<T> s, ShapeOf<T> const& axis, T const& angle) {
  using std::cos, std::sin;
  auto turned = [&](Vec3<T> const& a) {
    Vec3<T> const along = axis.z * Dot(a, axis.z);
    return along + (a - along) * cos(angle) + Cross(axis.z, a) * sin(angle);
  };
  s.point = axis.point + turned(s.point - axis.point);
  s.x = turned(s.x), s.y = turned(s.y), s.z = turned(s.z);
  return s;
}

template <class T>
class Formulas {
  using V = Vec3<T>;
  using S = ShapeOf<T>;

 public:
  Formulas(Relation const& relation, RowsOf<T>& rows) : relation_(relation), rows_(rows) {}

  void All(S const* s);
  bool Distance(S const& a, S const& b, T& measured);

 private:
  void Value(T const& measured, bool isAngle = false) {
    if (relation_.imposesValue) rows_.Add(measured - relation_.value, isAngle, true);
  }

  void SamePoint(V const& p, V const& q) {
    V const gap = p - q;
    rows_.Add(gap.x), rows_.Add(gap.y), rows_.Add(gap.z);
  }
  void OnLine(V const& p, S const& line) {
    rows_.Add(Dot(p - line.point, line.x)), rows_.Add(Dot(p - line.point, line.y));
  }
  void OnPlane(V const& p, S const& plane) { rows_.Add(HeightOver(p, plane)); }

  // The turn between the directions, as two angles. The sense counts only when asked for.
  void Parallel(V const& a, S const& b, bool sameSense = false) {
    using std::atan2, std::sqrt;
    T const x = Dot(a, b.x), y = Dot(a, b.y), square = x * x + y * y;
    T c = Dot(a, b.z);
    double const sense = !sameSense && QS3X160000::Value(c) < 0 ? -1 : 1;
    c = c * sense;
    if (QS3X160000::Value(square) > 1e-8) {
      T const s = sqrt(square), stretch = atan2(s, c) / s * sense;
      rows_.Add(x * stretch, true), rows_.Add(y * stretch, true);
    } else if (QS3X160000::Value(c) > 0) {
      T const stretch = (square * (1.0 / 6) + 1.0) * sense;
      rows_.Add(x * stretch, true), rows_.Add(y * stretch, true);
    } else {
      rows_.Add(T(std::numbers::pi) - x, true), rows_.Add(y, true);
    }
  }

  // 0 to pi. Between parallel directions it can grow all the same.
  T AngleBetween(V const& a, S const& b) {
    using std::atan2;
    T const c = Dot(a, b.z);
    V const cross = Cross(a, b.z);
    if (QS3X160000::Value(Dot(cross, cross)) > kNoLength * kNoLength) return atan2(Length(cross), c);
    T const off = Dot(a, b.x);
    return QS3X160000::Value(c) > 0 ? off : T(std::numbers::pi) - off;
  }
  void Perpendicular(V const& a, S const& b) { rows_.Add(AngleBetween(a, b) - std::numbers::pi / 2, true); }

  void SameFrame(S const& a, S const& b) { Parallel(a.z, b, true), rows_.Add(Dot(a.x, b.y), true); }
  void SameAxis(S const& a, S const& b) { Parallel(a.z, b), OnLine(a.point, b); }
  void SameShape(S const& a, S const& b);
  void Coincident(S const& a, S const& b);
  void Concentric(S const& a, S const& b);
  void ShiftedAlong(S const& a, S const& start, S const& direction);
  void PointOn(V const& p, S const& s);
  void CircleOn(S const& circle, S const& s);

  bool RingDistance(S const& ring, S const& s, T& beyond, T& reach);
  void Angle(S const& a, S const& b);
  void PlanarAngle(S const& a, S const& b, S const& about);
  void Pipe(S const& torus, S const& s);

  Relation const& relation_;
  RowsOf<T>& rows_;
};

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

// A plane and a line may slide in themselves.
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
      return rows_.Add(Beyond(s, FromAxis(p, s), HeightOver(p, s)));
    default:
      return;
  }
}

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
  } else if (a.type == Plane && (b.type == Cylinder || b.type == Cone || b.type == Torus)) {
    // A round surface cannot lie in a plane; its axis can.
    Perpendicular(b.z, a);
    OnPlane(b.point, a);
  } else if (a.type == Plane && b.type == Ellipse) {
    Parallel(a.z, b);
    OnPlane(b.point, a);
  }
}

template <class T>
void Formulas<T>::Concentric(S const& a, S const& b) {
  if (IsPointLike(a.type) && IsPointLike(b.type)) return SamePoint(a.point, b.point);
  if (IsPointLike(a.type) && HasAxis(b.type)) return OnLine(a.point, b);
  if (HasAxis(a.type) && IsPointLike(b.type)) return OnLine(b.point, a);
  if (HasAxis(a.type) && HasAxis(b.type)) SameAxis(a, b);
}

// Between rings and surfaces about the same axis, or between curves in one plane.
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
    beyond = FromAxis(ring.point, s);
    reach = ring.a;
  } else {
    return false;
  }
  return true;
}

// False when nothing can be measured between them. Adds the rows of what the distance implies.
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
    beyond = Beyond(s, relation_.nested ? T(0) : FromAxis(probe.point, s), HeightOver(probe.point, s));
  } else if (IsLineLike(probe.type) && s.type == Plane) {
    Perpendicular(probe.z, s);
    beyond = HeightOver(probe.point, s);
  } else if (IsLineLike(probe.type) && IsLineLike(s.type)) {
    if (relation_.parallel) {
      Parallel(probe.z, s);
      if (relation_.nested) OnLine(probe.point, s);
      beyond = (relation_.nested ? T(0) : FromAxis(probe.point, s)) - Radius(s);
    } else {
      V const cross = Cross(probe.z, s.z);
      T const skew = Dot(probe.point - s.point, cross) / Length(cross);
      beyond = skew * (QS3X160000::Value(skew) < 0 ? -1.0 : 1.0) - Radius(s);
    }
  } else if (probe.type == Plane && s.type == Plane) {
    Parallel(probe.z, s);
    beyond = HeightOver(probe.point, s);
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

template <class T>
void Formulas<T>::Angle(S const& a, S const& b) {
  // At 0 and pi the directions are parallel: that is two equations.
  double const value = std::abs(std::remainder(relation_.value, 2 * std::numbers::pi));
  if (!relation_.imposesValue) return;
  if (value < kAngularTolerance) return Parallel(a.z, b, true);
  if (value > std::numbers::pi - kAngularTolerance) return Parallel(-a.z, b, true);
  rows_.Add(AngleBetween(a.z, b) - value, true, true);
}

template <class T>
void Formulas<T>::PlanarAngle(S const& a, S const& b, S const& about) {
  using std::atan2;
  if (!relation_.imposesValue) return;
  T const s = Dot(Cross(a.z, b.z), about.z), c = Dot(a.z, b.z) - Dot(a.z, about.z) * Dot(b.z, about.z);
  T const angle = atan2(s, c);
  double const off = QS3X160000::Value(angle) - relation_.value;
  rows_.Add(angle - (QS3X160000::Value(angle) - std::remainder(off, 2 * std::numbers::pi)), true, true);
}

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
    case Form::Distance: {
      S const* plane = relation_.isInPlane ? &s[3] : nullptr;
      auto flat = [plane](S shape) {
        if (plane) shape.point = shape.point - plane->z * HeightOver(shape.point, *plane);
        return shape;
      };
      T measured;
      if (!Distance(flat(s[0]), flat(s[1]), measured)) return;
      if (relation_.isNumber) {
        rows_.Add(measured - s[2].a);
      } else {
        Value(measured);
      }
      return;
    }
    case Form::DirectedDistance:
      return Value(Dot(s[1].point - s[0].point, s[2].z) * relation_.side);
    case Form::Angle:
      return Angle(s[0], s[1]);
    case Form::PlanarAngle:
      return PlanarAngle(s[0], s[1], s[2]);
    case Form::ConeOnPlane: {
      S const& cone = s[0].type == Cone ? s[0] : s[1];
      S const& plane = s[0].type == Cone ? s[1] : s[0];
      OnPlane(Apex(cone), plane);
      // The plane's normal leans from the axis by a right angle and the half angle.
      return rows_.Add(AngleBetween(cone.z, plane) - (T(std::numbers::pi / 2) + cone.a * relation_.side), true);
    }
    case Form::Pipe:
      return relation_.probe == 0 ? Pipe(s[0], s[1]) : Pipe(s[1], s[0]);
    case Form::FirstSize:
      return Value(s[0].a, s[0].type == Cone);
    case Form::SecondSize:
      return Value(s[0].b);
    case Form::EqualSize:
      return rows_.Add((relation_.second[0] ? s[0].b : s[0].a) - (relation_.second[1] ? s[1].b : s[1].a),
                       s[0].type == Cone);
    case Form::Midpoint:
      return SamePoint(s[2].point, (s[0].point + s[1].point) * T(0.5));
    case Form::Symmetric:
      return SameShape(Mirrored(s[0], s[2]), s[1]);
    case Form::AroundSpine: {
      S const& torus = s[0].type == Torus ? s[0] : s[1];
      S const& circle = s[0].type == Torus ? s[1] : s[0];
      Perpendicular(circle.z, torus);
      OnPlane(circle.point, torus);
      rows_.Add(FromAxis(circle.point, torus) - torus.a);
      rows_.Add(Dot(circle.point - torus.point, circle.z));
      return rows_.Add(circle.a - torus.b);
    }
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
    case Form::LinearPattern: {
      S moved = s[0];
      moved.point = moved.point + s[3].z * (s[2].a * double(relation_.multiplier));
      return SameShape(moved, s[1]);
    }
    case Form::CircularPattern:
      return SameShape(TurnedAbout(s[0], s[3], s[2].a * -double(relation_.multiplier)), s[1]);
  }
}

bool AreCoaxial(Shape const& a, Shape const& b) {
  return HasAxis(a.type) && HasAxis(b.type) && AreParallel(a, b) && std::abs(FromAxis(a.point, b)) < kNearby;
}

// Which of two shapes is measured from the other's surface.
int ProbeOf(Shape const& a, Shape const& b, EndOptions const* options) {
  using enum QS3X_QSN3_half_space;
  auto rank = [](Shape const& s) {
    return IsPointLike(s.type) ? 0 : IsRing(s.type) ? 1 : IsLineLike(s.type) ? 2 : s.type == Plane ? 4 : 3;
  };
  if (rank(a) != rank(b)) return rank(a) < rank(b) ? 0 : 1;
  if (a.type == Plane) return options[0].halfSpace == NotGiven && options[1].halfSpace != NotGiven ? 0 : 1;
  // The outer one is the surface.
  bool const isFirstOuter = options[0].halfSpace == Negative, isSecondOuter = options[1].halfSpace == Negative;
  if (isFirstOuter != isSecondOuter) return isSecondOuter ? 0 : 1;
  double const first = a.type == Circle ? a.a : Radius(a), second = b.type == Circle ? b.a : Radius(b);
  return first > second ? 1 : 0;
}

// Fixes on which side of each other two shapes lie, and what stays as it is at the start.
void ChooseSides(Relation& relation, Shape const& a, Shape const& b, bool isRigid, EndOptions const* options,
                 bool isTouching) {
  using enum QS3X_QSN3_half_space;
  relation.probe = ProbeOf(a, b, options);
  Shape const& probe = relation.probe == 0 ? a : b;
  Shape const& s = relation.probe == 0 ? b : a;
  auto const side = options[1 - relation.probe].halfSpace;
  double const reach = Radius(probe);
  bool const isThin = reach == 0 && Radius(s) == 0 && s.type != Plane && s.type != Cone;
  bool const isOne = isThin && isRigid && relation.value == 0 && !relation.isNumber;

  relation.parallel = AreParallel(probe, s);
  if (IsRing(probe.type)) {
    relation.nested = AreCoaxial(probe, s);
    if (s.type == Plane) relation.parallel = std::abs(Dot(probe.z, s.z)) > 0.5;
  } else if (IsPointLike(probe.type) && IsPointLike(s.type)) {
    relation.nested = isOne || (!isThin && Length(probe.point - s.point) < kNearby);
  } else if (IsPointLike(probe.type) && HasAxis(s.type)) {
    relation.nested = (isOne && s.type == Line) || (!isThin && std::abs(FromAxis(probe.point, s)) < kNearby);
  } else if (IsLineLike(probe.type) && IsLineLike(s.type)) {
    relation.nested = relation.parallel && (isOne || (!isThin && std::abs(FromAxis(probe.point, s)) < kNearby));
  }

  if (isThin && !IsRing(probe.type) && !IsRing(s.type)) {
    relation.value = std::abs(relation.value);
    return;
  }
  if (options[relation.probe].halfSpace == Negative) relation.outward = -1;
  if (side != NotGiven) {
    relation.side = side == Negative ? -1 : 1;
    return;
  }
  RowsOf<double> rows;
  Formulas<double> formulas(relation, rows);
  double beyond = 0;
  if (!formulas.Distance(a, b, beyond)) return;
  beyond += reach * relation.outward;
  bool const isInside = s.type == Plane || s.type == Cone || isTouching || beyond <= kNearby - reach;
  if (beyond < -kNearby && isInside) relation.side = -1;
}

Relation RelateTangent(Relation relation, Shape const* s, bool isRigid, EndOptions const* options) {
  relation.value = 0;
  bool const isFirstTorus = s[0].type == Torus;
  if ((s[0].type == Cone && s[1].type == Plane) || (s[0].type == Plane && s[1].type == Cone)) {
    Shape const& cone = s[isFirstTorus || s[0].type == Cone ? 0 : 1];
    Shape const& plane = s[s[0].type == Cone ? 1 : 0];
    relation.form = Form::ConeOnPlane;
    relation.side = Dot(cone.z, plane.z) > 0 ? -1 : 1;
    return relation;
  }
  relation.form = s[0].type == Plane && s[1].type == Plane ? Form::None : Form::Distance;
  if (isFirstTorus || s[1].type == Torus) {
    Shape const& torus = s[isFirstTorus ? 0 : 1];
    Shape const& other = s[isFirstTorus ? 1 : 0];
    bool const canJoin = other.type == Cylinder || other.type == Sphere || other.type == Torus;
    bool const isAbout =
        other.type == Sphere ? std::abs(FromAxis(other.point, torus)) < kNearby : AreCoaxial(torus, other);
    auto const given = options[isFirstTorus ? 0 : 1].halfSpace;
    if (canJoin && (given == QS3X_QSN3_half_space::Negative || !isAbout)) {
      relation.form = Form::Pipe;
      relation.probe = isFirstTorus ? 0 : 1;
      double const gap = Length(torus.point - other.point);
      if (other.type == Torus && gap < std::max(torus.a, other.a)) {
        (torus.a > other.a ? relation.side : relation.outward) = -1;
      }
      return relation;
    }
    EndOptions const none[2];
    ChooseSides(relation, s[0], s[1], isRigid, none, true);
    return relation;
  }
  ChooseSides(relation, s[0], s[1], isRigid, options, true);
  return relation;
}

bool HasRadius(QS3X_QSN3_g_type type) {
  return type == Circle || type == Cylinder || type == Sphere || type == Torus || type == Ellipse;
}
bool HasTwoRadii(QS3X_QSN3_g_type type) { return type == Torus || type == Ellipse; }

Form SizeForm(QS3X_QSN3_d_type type, QS3X_QSN3_g_type g) {
  using enum QS3X_QSN3_d_type;
  bool const isFirst = (type == HalfAngle && g == Cone) || ((type == Radius || type == MajorRadius) && HasRadius(g));
  return isFirst ? Form::FirstSize : type == MinorRadius && HasTwoRadii(g) ? Form::SecondSize : Form::None;
}

}  // namespace

Relation Relate(QS3X_QSN3_d_type type, double value, bool isRigid, Shape const* s, int count,
                EndOptions const* options) {
  using D = QS3X_QSN3_d_type;
  Relation relation{.value = value};
  if (count == 1) {
    relation.form = SizeForm(type, s[0].type);
    return relation;
  }

  bool const haveDirections = HasDirection(s[0].type) && HasDirection(s[1].type);
  switch (type) {
    case D::Coincident:
      relation.form = Form::Coincident;
      break;
    case D::Concentric:
      relation.form = Form::Concentric;
      break;
    case D::Parallel:
      relation.form = haveDirections ? Form::Parallel : Form::None;
      break;
    case D::Perpendicular:
      relation.form = haveDirections ? Form::Perpendicular : Form::None;
      break;
    case D::Distance:
      if (count > 2) {
        using enum QS3X_QSN3_half_space;
        relation.form = HasDirection(s[2].type) ? Form::DirectedDistance : Form::None;
        bool const isBehind = Dot(s[1].point - s[0].point, s[2].z) < -kNearby;
        auto const given = options[0].halfSpace;
        relation.side = given == Negative || (given == NotGiven && isBehind) ? -1 : 1;
      } else {
        relation.form = Form::Distance;
        ChooseSides(relation, s[0], s[1], isRigid, options, false);
      }
      break;
    case D::Angle:
      relation.form = !haveDirections                        ? Form::None
                      : count > 2 && HasDirection(s[2].type) ? Form::PlanarAngle
                                                             : Form::Angle;
      break;
    case D::Tangent:
      relation = RelateTangent(relation, s, isRigid, options);
      break;
    case D::EqualRadius:
      if (HasRadius(s[0].type) && HasRadius(s[1].type)) relation.form = Form::EqualSize;
      for (int i : {0, 1}) relation.second[i] = options[i].second && HasTwoRadii(s[i].type);
      break;
    case D::EqualHalfAngle:
      if (s[0].type == Cone && s[1].type == Cone) relation.form = Form::EqualSize;
      break;
    case D::Midpoint:
      if (count == 3 && IsPointLike(s[0].type) && IsPointLike(s[1].type) && IsPointLike(s[2].type)) {
        relation.form = Form::Midpoint;
      }
      break;
    case D::Symmetric:
      if (count == 3 && s[0].type == s[1].type) relation.form = Form::Symmetric;
      break;
    case D::CoincidentAroundSpine:
    case D::CoincidentWithSpine:
      if (s[0].type != s[1].type && IsRing(s[0].type) && IsRing(s[1].type)) {
        relation.form = type == D::CoincidentAroundSpine ? Form::AroundSpine : Form::WithSpine;
      }
      break;
    default:
      break;
  }

  RowsOf<double> rows;
  relation.imposesValue = true;
  Evaluate(relation, s, rows);
  if (rows.Count() == 0) relation.form = Form::None;
  return relation;
}

Relation RelateEqualDistance(Shape const* s, bool isInPlane, EndOptions const* options) {
  Relation relation{.form = Form::Distance, .isNumber = true, .isInPlane = isInPlane};
  ChooseSides(relation, s[0], s[1], true, options, false);
  return relation;
}

template <class T>
void Evaluate(Relation const& relation, ShapeOf<T> const* shapes, RowsOf<T>& rows) {
  Formulas<T>(relation, rows).All(shapes);
}

template void Evaluate(Relation const&, ShapeOf<double> const*, RowsOf<double>&);
template void Evaluate(Relation const&, ShapeOf<Dual<16>> const*, RowsOf<Dual<16>>&);
template void Evaluate(Relation const&, ShapeOf<Dual<32>> const*, RowsOf<Dual<32>>&);

}  // namespace QS3X160000
