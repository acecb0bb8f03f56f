#include <algorithm>

#include "constraints/contact.h"
#include "constraints/residual.h"
#include "constraints/touch.h"

namespace QS3X160000 {
namespace {

using enum QS3X_QSN3_g_type;

bool AreCoaxial(const Shape& a, const Shape& b) {
  return HasAxis(a.type) && HasAxis(b.type) && AreParallel(a, b) && std::abs(FromAxis(a.point, b)) < kNearby;
}

bool AreRound(const Shape& probe, const Shape& s) {
  return (IsPointLike(probe.type) || IsLineLike(probe.type)) && (s.type == Cylinder || s.type == Sphere);
}

// A line carries its direction along, and the circle stays on its side.
double TurnBeside(const Shape& line, const Shape& circle) {
  const double apart = Beside(line, circle);
  return apart > kNearby ? 1 : apart < -kNearby ? -1 : 0;
}

// Which of two shapes is measured from the other's surface.
int ProbeOf(const Shape& a, const Shape& b, const EndOptions* options) {
  using enum QS3X_QSN3_half_space;
  auto rank = [](const Shape& s) {
    return IsPointLike(s.type) ? 0 : IsRing(s.type) ? 1 : IsLineLike(s.type) ? 2 : s.type == Plane ? 4 : 3;
  };
  if (rank(a) != rank(b)) return rank(a) < rank(b) ? 0 : 1;
  if (a.type == Plane) return options[0].halfSpace == NotGiven && options[1].halfSpace != NotGiven ? 0 : 1;
  // The outer one is the surface.
  const bool isFirstOuter = options[0].halfSpace == Negative, isSecondOuter = options[1].halfSpace == Negative;
  if (isFirstOuter != isSecondOuter) return isSecondOuter ? 0 : 1;
  const double first = a.type == Circle ? a.a : Radius(a), second = b.type == Circle ? b.a : Radius(b);
  return first > second ? 1 : 0;
}

// Of a circle and what stands upright beside it.
bool AreWalls(const Shape& a, const Shape& b) {
  const bool areBeside = (a.type == Circle && IsLineLike(b.type)) || (IsLineLike(a.type) && b.type == Circle);
  return areBeside && AreParallel(a, b) && !AreCoaxial(a, b);
}

// A point or line: nothing can lie in it.
bool IsThin(const Shape& s) { return (IsPointLike(s.type) || IsLineLike(s.type)) && Radius(s) == 0; }

// Whether the middles of two shapes coincide: their centres, their axes, or the centre of the first and an axis.
bool AreCentred(const Shape& a, const Shape& b) {
  if (!IsPointLike(a.type)) return AreCoaxial(a, b);
  if (IsPointLike(b.type)) return Length(a.point - b.point) < kNearby;
  return HasAxis(b.type) && std::abs(FromAxis(a.point, b)) < kNearby;
}

// Points and lines have neither an inside nor a far side.
Relation RelateThin(Relation relation, const Shape& probe, const Shape& s, bool isRigid, bool isSideGiven) {
  // Two points, a point on a line, and parallel lines are one where nothing may lie between them.
  const bool canBeOne = IsPointLike(probe.type) ? IsPointLike(s.type) || s.type == Line : relation.parallel;
  relation.nested = canBeOne && isRigid && relation.value == 0 && !relation.isNumber;

  // Below zero, a line whose side counts goes to the other one.
  const Vec back = s.point - probe.point;
  const double x = Dot(back, s.x), y = Dot(back, s.y), length = std::hypot(x, y);
  const bool changesSides = relation.value < 0 && relation.parallel && isSideGiven && length > kNearby;
  if (changesSides) relation.across[0] = x / length, relation.across[1] = y / length;
  relation.value = std::abs(relation.value);
  return relation;
}

// Whether the probe lies inside the other where they stand: its middle, if it may stick out, or else all of it.
bool LiesInside(Relation relation, const Shape& a, const Shape& b, bool isTouching) {
  const Shape &probe = relation.probe == 0 ? a : b, &s = relation.probe == 0 ? b : a;
  relation.form = Form::Distance;
  relation.value = 0;
  relation.isNumber = relation.isInPlane = false;
  const Shape shapes[] = {a, b};
  RowsOf<double> rows;
  Evaluate(relation, shapes, rows);
  const auto distance = std::find_if(rows.begin(), rows.end(), [](const auto& row) { return row.isValue; });
  if (distance == rows.end()) return false;

  // A circle beside another one reaches as far as it is wide.
  const bool areCirclesAside = probe.type == Circle && s.type == Circle && !relation.nested;
  const double reach = areCirclesAside ? probe.a : Radius(probe), beyond = distance->error + reach * relation.outward;
  const bool mayStickOut = isTouching || s.type == Plane || s.type == Cone;
  return beyond < -kNearby && (mayStickOut || beyond <= kNearby - reach);
}

// A distance is side * beyond - outward * reach: the middle of the probe lies `beyond` the surface of the other, and
// `reach` is its own radius. This fixes both signs, and what is parallel or about one middle at the start and stays so.
Relation ChooseSides(Relation relation, const Shape& a, const Shape& b, bool isRigid, const EndOptions* options,
                     bool isTouching) {
  using enum QS3X_QSN3_half_space;
  if (!isTouching && AreWalls(a, b)) {
    relation.isOfWalls = true;
    return ChooseSides(relation, WallOf(a), WallOf(b), isRigid, options, false);
  }
  relation.probe = ProbeOf(a, b, options);
  const Shape &probe = relation.probe == 0 ? a : b, &s = relation.probe == 0 ? b : a;
  const auto given = options[1 - relation.probe].halfSpace;

  // A ring may lean on a plane; a distance is measured from one that lies flat.
  const bool liesFlat = IsRing(probe.type) && s.type == Plane && !isTouching;
  relation.parallel = liesFlat ? std::abs(Dot(probe.z, s.z)) > 0.5 : AreParallel(probe, s);
  if (IsThin(probe) && IsThin(s)) return RelateThin(relation, probe, s, isRigid, given != NotGiven);

  // A point in the middle of a circle need not stay there.
  relation.nested = AreCentred(probe, s) && !(IsThin(probe) && s.type == Circle);
  if (probe.type == Cone && s.type == Plane) relation.sense = Dot(probe.z, s.z) > 0 ? -1 : 1;
  if (options[relation.probe].halfSpace == Negative) relation.outward = -1;

  if (s.type == Line || s.type == Point) {
    // It has no inside; it can only lie in the other.
    relation.side = relation.outward;
    if (probe.type == Circle && s.type == Line) relation.turn = TurnBeside(s, probe);
  } else if (given != NotGiven) {
    relation.side = given == Negative ? -1 : 1;
    relation.isSideGiven = true;
    // Whatever touches from outside leaves the middle.
    if (isTouching && relation.side > 0 && relation.outward > 0 && AreRound(probe, s)) relation.nested = false;
  } else if (LiesInside(relation, a, b, isTouching)) {
    relation.side = -1;
  }
  return relation;
}

// On the centre circle of the tube.
bool IsOnSpine(const Vec& p, const Shape& torus) {
  return std::hypot(FromAxis(p, torus) - torus.a, HeightOver(p, torus)) < kNearby;
}

// How far it is from holding, as a length.
double Off(const Relation& relation, const Shape* s) {
  const double radius = 1 + Length(s[0].point - s[1].point);
  RowsOf<double> rows;
  Evaluate(relation, s, rows);
  double off = 0;
  for (const auto& row : rows) off += std::abs(row.error) * (row.isAngle ? radius : 1);
  return off;
}

// How the probe can touch the other where they stand.
Relation RelateWay(Relation relation, const Shape& probe, const Shape& other) {
  relation.form = Form::TouchOnRing;
  if (IsRing(probe.type)) return relation;
  const double side = relation.side;
  const Leanings<double> leanings(probe, other, side);
  const double angle = AngleBetween(probe.z, other);
  const bool isBetween = angle > leanings.least + kAlike && angle < leanings.most - kAlike;
  relation.form = isBetween ? Form::TouchAcross : Form::TouchAlongLine;
  // No cone lies in one that opens the other way.
  relation.sense = side < 0 || angle < (leanings.least + leanings.most) / 2 ? 1 : -1;
  return relation;
}

// A ring is measured from the other, and of two alike the thin one, in which nothing can lie.
bool CanProbe(const Shape& s, const Shape& other) {
  auto isThin = [](const Shape& shape) { return shape.type == Line || shape.type == Circle; };
  return IsRing(s.type) == IsRing(other.type) ? isThin(s) || !isThin(other) : IsRing(s.type);
}

// Two round surfaces without a common axis touch from outside, or one lies in the other: whatever is nearer.
Relation RelateTouching(Relation relation, const Shape* s, const EndOptions* options) {
  using enum QS3X_QSN3_half_space;
  relation.form = Form::None;
  double least = Body::kUnlimited;
  for (const double side : {1.0, -1.0}) {
    for (const int probe : {0, 1}) {
      const auto given = options[1 - probe].halfSpace;
      const bool isAllowed = options[probe].halfSpace != Negative && given != (side < 0 ? Positive : Negative);
      if (!isAllowed || !CanProbe(s[probe], s[1 - probe])) continue;
      const Relation way = RelateWay({.value = 0, .probe = probe, .side = side, .isSideGiven = given != NotGiven},
                                     s[probe], s[1 - probe]);
      const double off = Off(way, s);
      if (off < least) relation = way, least = off;
    }
  }
  return relation;
}

// The end of a tube that goes on in the other.
Relation RelatePipe(Relation relation, const Shape* s) {
  relation.form = Form::Pipe;
  relation.probe = s[0].type == Torus ? 0 : 1;
  const Shape &torus = s[relation.probe], &other = s[1 - relation.probe];
  if (other.type == Torus && Length(torus.point - other.point) < std::max(torus.a, other.a)) {
    (torus.a > other.a ? relation.side : relation.outward) = -1;
  }
  return relation;
}

Relation RelateTangentTorus(Relation relation, const Shape* s, bool isRigid, const EndOptions* options) {
  using enum QS3X_QSN3_half_space;
  const int end = s[0].type == Torus ? 0 : 1;
  const Shape &torus = s[end], &other = s[1 - end];
  const auto given = options[end].halfSpace;
  const EndOptions none[2];
  if (other.type == Sphere) {
    const bool isAbout = std::abs(FromAxis(other.point, torus)) < kNearby;
    if (!isAbout && !IsOnSpine(other.point, torus)) {
      // It lies in the tube or touches it from outside, whichever is nearer; one too large for the tube has no choice.
      EndOptions sides[2];
      sides[end].halfSpace = given == NotGiven && other.a >= torus.b ? Positive : given;
      // Or the whole ring lies in the sphere.
      const Relation around = RelateTouching(relation, s, options);
      relation = ChooseSides(relation, s[0], s[1], isRigid, sides, true);
      return given == NotGiven && Off(around, s) + kNearby < Off(relation, s) ? around : relation;
    }
    if (given == Negative || !isAbout) return RelatePipe(relation, s);
  } else if (other.type != Plane) {
    const bool canJoin = other.type == Cylinder || other.type == Torus;
    if (canJoin && given == Negative) return RelatePipe(relation, s);
    if (!AreCoaxial(torus, other)) {
      const Relation touching = RelateTouching(relation, s, options), pipe = RelatePipe(relation, s);
      const bool isTube = canJoin && given == NotGiven && std::abs(torus.b - Radius(other)) < kNearby;
      return isTube && Off(pipe, s) <= Off(touching, s) ? pipe : touching;
    }
  }
  return ChooseSides(relation, s[0], s[1], isRigid, none, true);
}

Relation RelateTangent(Relation relation, const Shape* s, bool isRigid, const EndOptions* options) {
  relation.value = 0;
  auto isOne = [s](QS3X_QSN3_g_type type) { return s[0].type == type || s[1].type == type; };
  relation.form = s[0].type == Plane && s[1].type == Plane ? Form::None : Form::Distance;
  if (isOne(Torus)) return RelateTangentTorus(relation, s, isRigid, options);

  const bool areCones = s[0].type == Cone && s[1].type == Cone;
  const bool areAlike = areCones && AreCoaxial(s[0], s[1]) && std::abs(s[0].a - s[1].a) < kAlike;
  const bool areStraight = isOne(Cone) && IsStraight(s[0].type) && IsStraight(s[1].type);
  const bool isRingAside = isOne(Circle) && (isOne(Cylinder) || isOne(Cone)) && !AreCoaxial(s[0], s[1]);
  if ((areStraight && !areAlike) || isRingAside) return RelateTouching(relation, s, options);
  return ChooseSides(relation, s[0], s[1], isRigid, options, true);
}

bool HasRadius(QS3X_QSN3_g_type type) {
  return type == Circle || type == Cylinder || type == Sphere || type == Torus || type == Ellipse;
}
bool HasTwoRadii(QS3X_QSN3_g_type type) { return type == Torus || type == Ellipse; }

Form SizeForm(QS3X_QSN3_d_type type, QS3X_QSN3_g_type g) {
  using enum QS3X_QSN3_d_type;
  const bool isFirst = (type == HalfAngle && g == Cone) || ((type == Radius || type == MajorRadius) && HasRadius(g));
  return isFirst ? Form::FirstSize : type == MinorRadius && HasTwoRadii(g) ? Form::SecondSize : Form::None;
}

// A third point in the middle of an arc, or otherwise beside the way between two points, is as far from both.
bool IsAside(const Shape* s) {
  const double difference = Length(s[2].point - s[0].point) - Length(s[2].point - s[1].point);
  return std::abs(difference) < kNearby && Length(s[2].point - (s[0].point + s[1].point) * 0.5) > kNearby;
}

// On which side of the first curve the second one lies: to the right (1) or to the left (-1), as seen from above the
// plane; of circles outside (1) or inside (-1). To its right a curve has its positive half space.
double SideInPlane(const Shape* s, bool areCircles, const EndOptions* options) {
  using enum QS3X_QSN3_half_space;
  auto turn = [&](const Shape& curve) { return areCircles && Dot(curve.z, s[2].z) < 0 ? -1.0 : 1.0; };
  auto side = [&](int i) { return options[i].halfSpace == Negative ? -turn(s[i]) : turn(s[i]); };
  if (options[0].halfSpace != NotGiven) return side(0);
  const bool isReversed = !areCircles && Dot(s[0].z, s[1].z) < 0;
  if (options[1].halfSpace != NotGiven) return isReversed ? side(1) : -side(1);
  const double offset = areCircles ? s[1].a - s[0].a : Dot(s[1].point - s[0].point, Cross(s[0].z, s[2].z));
  return offset < 0 ? -1 : 1;
}

// The relation to a place on a curve or surface that has parameters. None: it is no matter of places.
Form PlaceForm(QS3X_QSN3_d_type type, QS3X_QSN3_g_type a, QS3X_QSN3_g_type b) {
  using D = QS3X_QSN3_d_type;
  if (!HasParameters(a)) std::swap(a, b);
  if (!HasParameters(a)) return Form::None;
  const bool isCurve = a == SplineCurve || a == Ellipse;
  const bool isRound = b == Cylinder || b == Sphere || b == Cone || b == Torus;
  if (type == D::Coincident && b == Point) return Form::Touch;
  if (type == D::Tangent && (HasParameters(b) || isRound || b == Plane || b == Line || b == Circle)) {
    return Form::TangentAt;
  }
  if (type == D::Distance &&
      (HasParameters(b) || b == Point || b == Plane || ((b == Line || b == Circle) && isCurve))) {
    return Form::DistanceAt;
  }
  if (type == D::EqualDirection && isCurve && b == Line) return Form::DirectionAt;
  return type == D::EqualCurvature && a == SplineCurve && b == Circle ? Form::CurvatureAt : Form::None;
}

}  // namespace

Relation Relate(QS3X_QSN3_d_type type, double value, bool isRigid, const Shape* s, int count,
                const EndOptions* options) {
  using D = QS3X_QSN3_d_type;
  Relation relation{.value = value};
  if (count == 1) {
    relation.form = SizeForm(type, s[0].type);
    return relation;
  }

  if (const Form form = PlaceForm(type, s[0].type, s[1].type); form != Form::None && count == 2) {
    relation.form = form;
    return relation;
  }
  const bool haveDirections = HasDirection(s[0].type) && HasDirection(s[1].type);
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
        const bool isBehind = Dot(s[1].point - s[0].point, s[2].z) < -kNearby;
        const auto given = options[0].halfSpace;
        relation.side = given == Negative || (given == NotGiven && isBehind) ? -1 : 1;
      } else {
        relation.form = Form::Distance;
        relation = ChooseSides(relation, s[0], s[1], isRigid, options, false);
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
        relation.form = IsAside(s) ? Form::AsFarFromBoth : Form::Midpoint;
      }
      break;
    case D::ArcLength:
      if (count == 3 && s[0].type == Point && s[1].type == Point && s[2].type == Circle) {
        relation.form = Form::ArcLength;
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
    // Sizes, which one shape has by itself, and what only places on a curve or surface can have in common: both were
    // found above.
    case D::Radius:
    case D::MajorRadius:
    case D::MinorRadius:
    case D::HalfAngle:
    case D::EqualDirection:
    case D::EqualCurvature:
      break;
    // Between numbers: `MeasureOf` makes it.
    case D::EqualParameter:
      break;
    // Nothing holds these: no dimension of such a type is made.
    case D::Dependence:
    case D::EqualFirstDerivative:
    case D::EqualSecondDerivative:
    case D::EqualCurvatureVector:
    case D::CurveLength:
    case D::AnglePlanar:
      break;
  }

  RowsOf<double> rows;
  relation.imposesValue = true;
  Evaluate(relation, s, rows);
  if (rows.Count() == 0) relation.form = Form::None;
  return relation;
}

bool AlignLines(Relation& relation, const Shape& a, const Shape& b) {
  if (relation.form != Form::Distance || relation.parallel || !IsLineLike(a.type) || !IsLineLike(b.type)) return false;
  return relation.parallel = AreParallel(a, b);
}

bool TouchOnOneSide(Relation& relation, const Shape& a, const Shape& b) {
  const Shape& probe = relation.probe == 0 ? a : b;
  const Shape& s = relation.probe == 0 ? b : a;
  const bool isAcross = relation.form == Form::TouchAcross || relation.form == Form::TouchOnRing;
  if (isAcross && relation.side < 0 && !relation.isSideGiven) {
    relation.side = 1;
    return true;
  }
  if (relation.form != Form::Distance || relation.value != 0 || relation.isNumber) return false;
  if (probe.type == Torus && relation.nested) {
    const Shape shapes[] = {a, b};
    if (Off(relation, shapes) < kNearby) return false;
    relation.form = Form::TouchOnRing;
    return true;
  }
  if (!AreRound(probe, s)) return false;
  const double difference = Radius(probe) - Radius(s);
  const bool isTooLarge = difference > 0 && relation.side < 0;
  const bool fits = !relation.nested && !isTooLarge;
  if (fits || std::abs(difference) < kNearby || (isTooLarge && relation.isSideGiven)) return false;
  relation.nested = false;
  if (!relation.isSideGiven) relation.side = difference > 0 ? 1 : -1;
  return true;
}

bool TouchInJoint(Relation& relation, const Shape* s) {
  const bool isTangency = relation.form == Form::Distance && relation.imposesValue && relation.value == 0 &&
                          !relation.isNumber && !relation.nested;
  const auto are = [s](QS3X_QSN3_g_type a, QS3X_QSN3_g_type b) {
    return (s[0].type == a && s[1].type == b) || (s[0].type == b && s[1].type == a);
  };
  const bool canTouch = s[2].type == Point && (are(Circle, Circle) || are(Circle, Line));
  if (!isTangency || !(canTouch || are(Plane, Cylinder))) return false;
  relation.isInJoint = true;
  if (!canTouch) return relation.isInJoint = Off(relation, s) < kNearby;
  // What lies a little beside is smooth to all who ask, and goes where the curves touch.
  const double radius = std::min(s[0].type == Circle ? s[0].a : s[1].a, s[1].type == Circle ? s[1].a : s[0].a);
  return relation.isInJoint = Off(relation, s) < kernel::SmoothOver(radius) * radius;
}

bool TouchesAtPlaces(QS3X_QSN3_d_type type, QS3X_QSN3_g_type a, QS3X_QSN3_g_type b) {
  return PlaceForm(type, a, b) != Form::None;
}

Relation RelateEqualDistance(const Shape* s, bool isInPlane, const EndOptions* options) {
  Relation relation{.form = Form::Distance, .isNumber = true, .isInPlane = isInPlane};
  const bool areLines = s[0].type == Line && s[1].type == Line && AreParallel(s[0], s[1]);
  const bool areCircles = s[0].type == Circle && s[1].type == Circle && AreCoaxial(s[0], s[1]);
  if (isInPlane && (areLines || areCircles)) {
    relation.form = Form::OffsetInPlane;
    relation.side = SideInPlane(s, areCircles, options);
    return relation;
  }
  auto flat = [&](Shape shape) {
    if (isInPlane) shape.point = shape.point - s[2].z * HeightOver(shape.point, s[2]);
    return shape;
  };
  return ChooseSides(relation, flat(s[0]), flat(s[1]), true, options, false);
}

}  // namespace QS3X160000
