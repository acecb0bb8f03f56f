/*
 * Reads geometries through the application's queries into one common form and does the arithmetic
 * of moving bodies. A motion turns about the body's centre and then shifts, while sizes are kept
 * as changes from the start. Step moves a body on along its own axes as they stand now, and WayTo
 * gives, to first order, the step that leads to another stand. A missing rotation is kept exactly
 * equal to Rotation() where possible, because Moved takes its short way only then.
 */
#include "constraints/shape.h"

#include <tuple>

namespace QS3X160000 {
namespace {

constexpr double kNoMotion = 1e-12;

double Rounded(double value) { return std::abs(value) < kNoMotion ? 0 : value; }

}  // namespace

Shape ReadShape(const QS3X_QSN3_frustum_functions& ask, QS3X_QSN3_g_type type, void* g) {
  using enum QS3X_QSN3_g_type;
  Shape shape{.type = type};
  double point[3] = {}, direction[3] = {}, major[3] = {};

  // A query that is not set leaves the zeros in place.
  auto vector = [g](void (*query)(double[3], void*), double(&out)[3]) {
    if (query) query(out, g);
  };
  auto number = [g](double (*query)(void*)) { return query ? query(g) : 0.0; };

  switch (type) {
    case Point:
      vector(ask.point_location, point);
      break;
    case Line:
      vector(ask.line_location, point);
      vector(ask.line_direction, direction);
      break;
    case Circle:
      vector(ask.circle_centre, point);
      vector(ask.circle_axis, direction);
      shape.a = number(ask.circle_radius);
      break;
    case Plane:
      vector(ask.plane_location, point);
      vector(ask.plane_normal, direction);
      break;
    case Cylinder:
      vector(ask.cylinder_location, point);
      vector(ask.cylinder_axis, direction);
      shape.a = number(ask.cylinder_radius);
      break;
    case Sphere:
      vector(ask.sphere_centre, point);
      shape.a = number(ask.sphere_radius);
      break;
    case Cone: {
      double sine = 0, cosine = 1;
      if (ask.cone_data) ask.cone_data(g, point, direction, &shape.b, &sine, &cosine);
      shape.a = std::atan2(sine, cosine);
      break;
    }
    case Torus: {
      int flag = 0;
      if (ask.torus_data) ask.torus_data(g, point, direction, &shape.a, &shape.b, &flag);
      break;
    }
    case Ellipse:
      if (ask.ellipse_data) ask.ellipse_data(g, point, direction, major, &shape.a, &shape.b);
      break;
    default:
      break;
  }

  auto frame = FrameOf({direction[0], direction[1], direction[2]});
  if (type == Ellipse) {
    const Vec x{major[0], major[1], major[2]};
    // What the major direction has along the normal is taken off, so that x is square to z even if
    // the application's answer is slightly out.
    frame.x = Unit(x - frame.z * Dot(x, frame.z), frame.x);
    frame.y = Cross(frame.z, frame.x);
  }
  shape.point = {point[0], point[1], point[2]};
  shape.x = frame.x, shape.y = frame.y, shape.z = frame.z;
  return shape;
}

Vec Body::Moved(const Vec& point) const {
  // Without a turn the centre is left out: taking it off and adding it again would bring rounding
  // into a pure shift.
  if (rotation == Rotation()) return point + shift;
  return centre + rotation * (point - centre) + shift;
}

bool Body::IsSound() const {
  const Vec origin = Moved({}), turned = rotation.x + rotation.y + rotation.z;
  if (!std::isfinite(Dot(origin, origin) + Dot(turned, turned) + size[0] + size[1])) return false;
  for (int i : {0, 1}) {
    if (size[i] != 0 && (size[i] <= least[i] || size[i] >= most[i])) return false;
  }
  return true;
}

void Body::TurnAbout(const Vec& point) {
  // Moved still needs the old centre, so this comes before the new one is set. Without a turn all
  // points go the same way, and the shift stays.
  if (rotation != Rotation()) shift = Moved(point) - point;
  centre = point;
}

void Body::Rest() {
  rotation = {};
  shift = {};
  size[0] = size[1] = 0;
}

Body Body::Halfway() const {
  Body half = *this;
  half.shift = shift * 0.5;
  for (double& change : half.size) change /= 2;
  const Vec off = TurnBetween({}, rotation);
  // Twice the sine over twice the cosine, which is the trace less 1: a quarter turn gives atan2(2,
  // 0), and half of that is 45 degrees.
  const double angle = std::atan2(Length(off), rotation.x.x + rotation.y.y + rotation.z.z - 1);
  half.rotation = Turn(Unit(off, {}) * (angle / 2));
  return half;
}

void Body::Step(const double* step, double part, double radius) {
  const Rotation now = rotation * axes;
  shift = shift + now * Vec{step[0], step[1], step[2]} * part;
  const Vec turn = now * Vec{step[kTurns], step[kTurns + 1], step[kTurns + 2]} * (part / radius);
  // The turn is told in outer coordinates by now, so it is applied from the left.
  if (turn != Vec()) rotation = Turn(turn) * rotation;
  const double change = part * step[kSizes] / (isFirstAngle ? radius : 1);
  // A cone that slides would not find back once it leans the other way: a step that takes its half angle across 0, the
  // middle of its limits, goes half the way there until little is left.
  constexpr double kLittle = 0.01;
  // Limits are changes from the start, so their middle stands for half angle 0. From a half angle
  // of 0.5 the middle is -0.5; a change of -0.8 would end at -0.3, so the size changes by -0.25
  // instead and 0.25 is left.
  const double halfAngle = size[0] - (least[0] + most[0]) / 2;
  const bool isTurnedOut = isFirstAngle && std::abs(halfAngle) > kLittle && halfAngle * (halfAngle + change) <= 0;
  size[0] += isTurnedOut ? -halfAngle / 2 : change;
  size[1] += part * step[kSizes + 1];
}

std::array<double, Body::kUnknowns> Body::WayTo(const Body& other, double radius) const {
  const Rotation now = rotation * axes;
  const Vec shifted = other.shift - shift;
  // Half of TurnBetween is the sine of the angle, so this matches what Step takes only for small
  // turns.
  const Vec turned = TurnBetween(rotation, other.rotation) * (radius / 2);
  return {Dot(now.x, shifted),
          Dot(now.y, shifted),
          Dot(now.z, shifted),
          Dot(now.x, turned),
          Dot(now.y, turned),
          Dot(now.z, turned),
          (other.size[0] - size[0]) * (isFirstAngle ? radius : 1),
          other.size[1] - size[1]};
}

void Body::Round() {
  shift = {Rounded(shift.x), Rounded(shift.y), Rounded(shift.z)};
  size[0] = Rounded(size[0]);
  size[1] = Rounded(size[1]);
  // A half turn has a sine of 0 as well, but its first two diagonal entries cannot both be
  // positive, so it is not mistaken for none.
  if (Length(TurnBetween({}, rotation)) < kNoMotion && rotation.x.x > 0 && rotation.y.y > 0) rotation = {};
}

Shape Inverse(const Shape& place) {
  const auto& [x, y, z] = std::tie(place.x, place.y, place.z);
  // The transpose undoes the turn only as long as x, y and z are unit and perpendicular.
  const Rotation back{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}};
  return {place.type, -(back * place.point), back.x, back.y, back.z};
}

Body Seen(Body body, const Shape& place) {
  const Rotation turn{place.x, place.y, place.z};
  const Shape inverse = Inverse(place);
  const Rotation back{inverse.x, inverse.y, inverse.z};
  body.centre = place.point + turn * body.centre;
  body.axes = turn * body.axes;
  // Out of the frame, round, and into it again: the same turn as seen from there. The shift below
  // is a difference, so it is turned but not moved by the place.
  if (body.rotation != Rotation()) body.rotation = turn * body.rotation * back;
  body.shift = turn * body.shift;
  return body;
}

Shape Moved(const Shape& start, const Body& body) {
  if (!body.Moves()) return start;
  const Rotation& turn = body.rotation;
  return {start.type,     body.Moved(start.point), turn * start.x,         turn * start.y,
          turn * start.z, start.a + body.size[0],  start.b + body.size[1], start.form};
}

}  // namespace QS3X160000
