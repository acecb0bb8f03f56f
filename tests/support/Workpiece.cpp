/*
 * Records how a part is made and replays it whenever a body is wanted. Joining, cutting and
 * rounding append steps, which `Make` runs in the order of the calls on a fresh blank, after
 * moving that blank to its place. Each step is given the same place, so tools and edge points are
 * told in the coordinates of the workpiece. The free functions below set up common blanks near the
 * origin and shift them with `At`.
 */
#include "support/Workpiece.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/slots/CutPaste.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "kernel/bx.h"
#include "support/Turned.h"
#include "support/Up.h"

using namespace kernel;
using namespace QOR;

Workpiece& Workpiece::Add(const Workpiece& tool) { return Paste(tool, PasteTypeAdd); }
Workpiece& Workpiece::Cut(const Workpiece& tool) { return Paste(tool, PasteTypeSubtract); }

Workpiece& Workpiece::Drill(const std::vector<Vec3>& feet, double height, double radius) {
  for (const Vec3& foot : feet) Cut(Rod(foot, foot + height * kUp, radius));
  return *this;
}

Workpiece& Workpiece::Paste(const Workpiece& piece, PasteType type) {
  // Captures a copy of the piece, so later changes to the tool have no effect here, and no step
  // points back to the workpiece it was added to.
  steps_.push_back([=](InteractionHandle& part, int body, const Transform& place) {
    Double4x4 placement;
    std::copy_n(&place.m[0][0], 16, &placement.m[0][0]);
    const int made = piece.Make(part);
    const int tool = part.Call(slot::CreateInstance, made, placement);
    // `Make` has already moved the body, so just the tool is given the place.
    const int target = part.Call(slot::CreateInstance, body, Double4x4());
    const int options = part.Call(slot::CreatePasteOptions);
    part.Call(slot::PasteOptionsSetPasteType, options, type);
    part.Call(slot::PasteBody, tool, target, options);
    if (part.Result()) throw std::runtime_error("a tool is refused: " + std::to_string(part.Result()));
    // The objects go first, then the tool's body, from which one of them was made.
    for (const int object : {tool, target, options}) part.Call(slot::DestroyObject, object);
    BX_ENTITY_delete(1, &made);
  });
  return *this;
}

Workpiece& Workpiece::Round(const std::vector<Vec3>& edges, double radius) {
  if (radius == 0) return *this;
  steps_.push_back([=](InteractionHandle&, int body, const Transform& place) {
    std::vector<Vec3> places;
    // The points have to lie on edges as they are at this step, not as they are on the finished
    // part.
    for (const Vec3& edge : edges) places.push_back(place.Point(edge));
    if (!RoundEdges(body, places, radius)) throw std::runtime_error("no fillet of " + std::to_string(radius));
  });
  return *this;
}

Workpiece Workpiece::At(const Transform& place) const {
  // The whole piece becomes the blank of a new one. Steps added to the result are therefore told
  // in the outer coordinates, and a further place moves everything together.
  return Workpiece([piece = *this, place](InteractionHandle& part) { return piece.Make(part, place); });
}

int Workpiece::Make(InteractionHandle& part, const Transform& place) const {
  const int body = makeBlank_(part);
  if (!place.IsIdentity()) MoveBody(body, place);
  for (const Step& step : steps_) step(part, body, place);
  return body;
}

Workpiece Block(const Vec3& low, const Vec3& high) {
  const Vec3 size = high - low;
  return Workpiece([=](InteractionHandle&) { return MakeBlock(size.x, size.y, size.z); })
      .At(Transform::Translation(low));
}

Workpiece RoundBlock(const Vec3& low, const Vec3& high, double radius) {
  const double middle = (low.z + high.z) / 2;
  // Half way up, each point lies on the middle of an upright edge.
  return Block(low, high).Round(
      {{low.x, low.y, middle}, {high.x, low.y, middle}, {high.x, high.y, middle}, {low.x, high.y, middle}}, radius);
}

Workpiece Rod(const Vec3& from, const Vec3& to, double radius) {
  const Vec3 way = to - from, axis = Cross(kUp, way);
  // The cross product is as long as the horizontal part of the way. For a way of (3, 0, 4) the
  // axis is y, the angle atan2(3, 4) = 0.644 and the rod 5 long.
  const double angle = std::atan2(Length(axis), way.z);
  const Workpiece upright([=](InteractionHandle&) { return MakeCylinder(radius, Length(way)); });
  // Straight up, the axis is zero and has no direction, so there is no turn.
  const Transform turn = angle == 0 ? Transform() : Transform::Rotation({}, Unit(axis), angle);
  return upright.At(turn.Then(Transform::Translation(from)));
}

Workpiece Bar(const std::vector<std::array<double, 2>>& outline, double from, double to) {
  return Workpiece([=](InteractionHandle&) { return MakeProfile(outline, to - from); })
      .At(Transform::Translation({0, from, 0}));
}

Workpiece Turned(const std::vector<std::array<double, 2>>& outline) {
  return Workpiece([=](InteractionHandle&) { return MakeTurned(outline); });
}

Workpiece Oblong(const Vec3& from, const Vec3& to, double radius, double height) {
  const Vec3 along = to - from;
  const double length = Length(along);
  // It is built along x from the origin, then turned about z and moved. Both points should be at
  // one height, as the turn ignores a difference in z while the length counts it.
  const Transform place = Transform::Rotation({}, kUp, std::atan2(along.y, along.x)).Then(Transform::Translation(from));
  return Block({0, -radius, 0}, {length, radius, height})
      .Add(Rod({}, {0, 0, height}, radius))
      .Add(Rod({length, 0, 0}, {length, 0, height}, radius))
      .At(place);
}

std::vector<Vec3> OnCircle(double radius, double height, int count, int share) {
  std::vector<Vec3> places;
  for (int i = 0; i < count; ++i) {
    // With a count of 3 and a share of 6 the angles are 0, 60 and 120 degrees; without a share
    // they are 0, 120 and 240.
    const double angle = i * kTurn / (share ? share : count);
    places.push_back({radius * std::cos(angle), radius * std::sin(angle), height});
  }
  return places;
}

std::vector<Vec3> Around(const Vec3& low, const Vec3& high, double radius, double height) {
  // The middle of a rounded corner lies this far from both sides: 2.93 for a radius of 10, and 0
  // for a sharp corner.
  const double inset = radius * (1 - std::sqrt(0.5));
  const Vec3 middle = (low + high) / 2;
  const double left = low.x + inset, right = high.x - inset, front = low.y + inset, back = high.y - inset;
  return {{middle.x, low.y, height}, {high.x, middle.y, height}, {middle.x, high.y, height}, {low.x, middle.y, height},
          {left, front, height},     {right, front, height},     {right, back, height},      {left, back, height}};
}
