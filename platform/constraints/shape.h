#pragma once

#include <limits>

#include "constraints/freeform.h"
#include "constraints/number.h"
#include "constraints/preference.h"
#include "constraints/qs3x.h"

namespace QS3X160000 {

// A geometry as the formulas see it.
template <class T>
struct ShapeOf {
  QS3X_QSN3_g_type type = QS3X_QSN3_g_type::Point;
  Vec3<T> point;    // a centre, a point of a line or plane; of a cone where its radius is b
  Vec3<T> x, y, z;  // unit and perpendicular: z is the direction, axis or normal, x an ellipse's major direction
  T a{};            // the radius or major radius; a cone's half angle; the number of a pattern
  T b{};            // the minor radius; a cone's radius at its point, which no solve changes
  // Of a free form: where it was at the start, when its frame was that of the assembly. A later reading makes another.
  std::shared_ptr<const FreeForm> form;
};
using Shape = ShapeOf<double>;

// What the application says of a geometry that is neither a set nor a spline.
Shape ReadShape(const QS3X_QSN3_frustum_functions& ask, QS3X_QSN3_g_type type, void* g);

// What moves: a rigid set, a free geometry, a relative transform; or a lone number, which only has its first size.
struct Body {
  static constexpr int kUnknowns = 8;  // 3 translations, 3 turns, 2 sizes
  static constexpr int kTurns = 3;     // the first of the turns
  static constexpr int kSizes = 6;     // the first of the sizes
  static constexpr double kUnlimited = std::numeric_limits<double>::infinity();

  Vec centre;     // it turns about this point
  Vec place;      // where it stands at the start
  Rotation axes;  // it moves along these and turns about them: its own ones, so that each relation needs few of them
  int sizes = 0;  // how many sizes can change
  bool isFirstAngle = false;  // a half angle: its changes count like turns
  bool isNumber = false;
  Rank rank = Rank::Face;
  double speed = 1;         // how far a place on a curve goes for each unit of its parameter
  bool canInvert = false;   // a round one that goes where its size or its points are, wherever that takes its centre
  bool isRoundEnd = false;  // it is as wide as its sides are apart
  bool isFirmEnd = false;   // and takes one along with the other, rather than get another radius
  bool isEye = false;       // one that rounds a corner, too, about a bore
  bool isGiven = false;     // its motion is given by others
  bool isStill = false;     // for now it does not move on
  bool onlyShifts = false;  // for now
  bool hasNoRank = false;   // for now it gives way neither before others nor after them

  Rotation rotation;  // the motion since the start: rotation about the centre, then the shift
  Vec shift;
  double size[2] = {};

  // By how much each size may change; both ends are out of reach.
  double least[2] = {-kUnlimited, -kUnlimited}, most[2] = {kUnlimited, kUnlimited};
  bool isHeld[2] = {};  // a size that must not change for now

  bool CanMove() const { return !isGiven && !isStill; }
  bool RoundsCorner() const { return !isRoundEnd || isEye; }
  double Weight() const { return speed * (hasNoRank ? 1 : WeightOf(rank)); }  // a step of it counts that many times
  bool Moves() const { return rotation != Rotation() || shift != Vec() || size[0] != 0 || size[1] != 0; }
  Vec Moved(const Vec& point) const;
  bool IsSound() const;  // it stands somewhere, and its sizes are within their limits
  void Rest();           // back to the start
  Body Halfway() const;  // from the start to where it is
  // The same motion, told about another point of the start.
  void TurnAbout(const Vec& point);
  // Moves on by a part of a small step. Angles count as lengths on a circle of the given radius.
  void Step(const double* step, double part, double radius);
  // How far it is from here to where the other one stands, as such a step.
  std::array<double, kUnknowns> WayTo(const Body& other, double radius) const;
  void Round();  // what is far below the tolerance becomes nothing
};

Shape Moved(const Shape& start, const Body& body);

// As it moves where a part is shown, which the frame of `place` tells.
Body Seen(Body body, const Shape& place);
Shape Inverse(const Shape& place);

template <class T>
ShapeOf<T> Constant(const Shape& s) {
  auto lift = [](const Vec& a) { return Vec3<T>{a.x, a.y, a.z}; };
  return {s.type, lift(s.point), lift(s.x), lift(s.y), lift(s.z), s.a, s.b, s.form};
}

// The same with the derivatives by the unknowns of the body, from the given one on.
template <int N>
ShapeOf<Dual<N>> Moved(const Shape& start, const Body& body, int unknown, double radius) {
  const Shape now = Moved(start, body);
  const Vec axes[] = {body.rotation * body.axes.x, body.rotation * body.axes.y, body.rotation * body.axes.z};
  auto change = [](Vec3<Dual<N>>& a, int by, const Vec& slope) {
    a.x.d[by] = slope.x, a.y.d[by] = slope.y, a.z.d[by] = slope.z;
  };
  auto turn = [&](Vec3<Dual<N>>& a, const Vec& arm) {
    for (int i : {0, 1, 2}) change(a, unknown + Body::kTurns + i, Cross(axes[i], arm) * (1 / radius));
  };
  auto shape = Constant<Dual<N>>(now);
  turn(shape.x, now.x), turn(shape.y, now.y), turn(shape.z, now.z);
  turn(shape.point, now.point - body.centre - body.shift);
  for (int i : {0, 1, 2}) {
    if (!body.isNumber) change(shape.point, unknown + i, axes[i]);
  }
  if (body.sizes > 0) shape.a.d[unknown + Body::kSizes] = body.isFirstAngle ? 1 / radius : 1;
  if (body.sizes > 1) shape.b.d[unknown + Body::kSizes + 1] = 1;
  if (body.isHeld[0]) shape.a.d[unknown + Body::kSizes] = 0;
  if (body.isHeld[1]) shape.b.d[unknown + Body::kSizes + 1] = 0;
  return shape;
}

template <class T>
Shape Values(const ShapeOf<T>& s) {
  return {s.type, Values(s.point), Values(s.x), Values(s.y), Values(s.z), Value(s.a), Value(s.b), s.form};
}

}  // namespace QS3X160000
