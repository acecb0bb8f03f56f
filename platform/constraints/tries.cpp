#include "constraints/tries.h"

#include <algorithm>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/fornow.h"

namespace QS3X160000 {
namespace {

using State = Component::State;
using Freedom = Component::Freedom;

// A drawn edge that gets longer need not move for that.
State SlideCorners(Component& component, Newton& newton) {
  if (std::ranges::none_of(component.bodies, [](const Body& body) { return body.rank == Rank::Corner; }))
    return State::Failed;
  const ForNow areStill(component.bodies, &Body::isStill);
  for (Body& body : component.bodies) body.isStill = body.isStill || body.rank >= Rank::Edge;
  return newton.Go(Freedom::Shifts);
}

// What got another size finds its place among all others, once those have theirs. The edges of a face go with it, as
// does the axis of a bend.
State ShiftResized(Component& component, Newton& newton, bool isRoundFree) {
  if (std::ranges::none_of(component.bodies, IsResized)) return State::Failed;
  const bool isFace = std::ranges::any_of(component.bodies,
                                          [](const Body& body) { return IsResized(body) && body.rank == Rank::Face; });
  std::vector<bool> areFree;
  for (const Body& body : component.bodies) {
    const bool isFree = IsResized(body) || (isRoundFree && body.sizes > 0);
    areFree.push_back(body.CanMove() && (isFree || (isFace && body.rank <= Rank::Frame)));
  }
  const auto isFree = [&](const End& end) { return end.body != End::kStill && areFree[end.body]; };
  const auto touchesFree = [&](const Condition& condition) {
    return std::ranges::any_of(condition.ends, isFree) || std::ranges::any_of(condition.terms, [&](const auto& term) {
             return std::ranges::any_of(term.measure.ends, isFree);
           });
  };
  const auto shift = [&](bool isLater) {
    const ForNow areStill(component.bodies, &Body::isStill);
    const ForNow areHeld(component.conditions, &Condition::isHeld);
    for (size_t i = 0; i < component.bodies.size(); ++i)
      component.bodies[i].isStill = component.bodies[i].isStill || areFree[i] != isLater;
    for (Condition& condition : component.conditions) {
      condition.isHeld = condition.isHeld && (isLater || !touchesFree(condition));
    }
    const bool isInPlace = !isLater && component.Evaluate(Freedom::Shifts).hold;
    return isInPlace ? State::Solved : newton.Go(Freedom::Shifts);
  };
  const State state = shift(false);
  return state == State::Solved ? shift(true) : state;
}

// What turns does not slide in its joints, as long as nothing else wants that.
State ShiftAboutPivots(Component& component, Newton& newton) {
  if (component.pivots.empty()) return newton.Go(Freedom::Shifts);
  auto& conditions = component.conditions;
  const auto turned = component.bodies;
  const auto count = static_cast<std::ptrdiff_t>(conditions.size());
  const bool hasChosenSide = newton.hasChosenSide;
  conditions.insert(conditions.end(), component.pivots.begin(), component.pivots.end());
  const State state = newton.Go(Freedom::Shifts);
  conditions.erase(conditions.begin() + count, conditions.end());
  if (state != State::Failed) return state;
  component.bodies = turned;
  newton.hasChosenSide = hasChosenSide;
  return newton.Go(Freedom::Shifts);
}

State TurnThenShift(Component& component, Newton& newton) {
  if (component.Evaluate(Freedom::Turns).hold) return State::Failed;  // no direction has to change
  const State state = newton.Go(Freedom::Turns);
  return state == State::Solved ? ShiftAboutPivots(component, newton) : state;
}

// Each line turns about its own middle, and far from there another side of it may be the nearer one.
State TurnAsOne(Component& component, Newton& newton) {
  if (!IsDrawing(component) || component.Evaluate(Freedom::Turns).hold) return State::Failed;
  const State state = newton.Go(Freedom::Turns);
  if (state != State::Solved) return state;
  const auto turnOf = [](const Body& body) { return Length(TurnBetween({}, body.rotation)); };
  const auto isBehind = [&](const Body& a, const Body& b) {
    const bool hasTurned = turnOf(b) > kAlike;
    return (turnOf(a) > kAlike) == hasTurned ? hasTurned && a.rank < b.rank : hasTurned;
  };
  const Body leader = *std::ranges::max_element(component.bodies, isBehind);
  std::vector<bool> areLines(component.bodies.size());
  for (const Condition& condition : component.conditions) {
    for (const End& end : condition.ends) {
      if (end.body != End::kStill && end.start.type == G::Line) areLines[end.body] = true;
    }
  }
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    Body& body = component.bodies[i];
    const bool hasOtherTurn = areLines[i] && Length(TurnBetween(leader.rotation, body.rotation)) > kAlike;
    if (body.CanMove() && !body.isNumber && !hasOtherTurn) body.shift = leader.Moved(body.centre) - body.centre;
  }
  return newton.Go(Freedom::Shifts);
}

// Directions along which or across which all others lie: none in a model that has no level.
std::vector<Vec> FindLevels(const Component& all) {
  std::vector<Vec> directions;
  auto add = [&](const Measure& measure) {
    if (all.IsOfImages(measure)) return;
    const Shape* const place = Component::PlaceOf(measure);
    for (const End& end : measure.ends) {
      if (!HasDirection(end.start.type)) continue;
      const Vec& z = end.start.z;
      directions.push_back(place ? Vec{Dot(place->x, z), Dot(place->y, z), Dot(place->z, z)} : z);
    }
  };
  for (const auto& condition : all.conditions) {
    if (!condition.isHeld) continue;
    add(condition);
    for (const auto& term : condition.terms) add(term.measure);
  }
  if (directions.empty()) return {};
  std::vector<Vec> levels = {directions.front()};
  const auto areParallel = [](const Vec& a, const Vec& b) { return Length(Cross(a, b)) < kAlike; };
  const auto other = std::ranges::find_if(directions, [&](const Vec& a) { return !areParallel(a, levels.front()); });
  if (other != directions.end()) levels.insert(levels.end(), {*other, Unit(Cross(levels.front(), *other))});
  std::erase_if(levels, [&](const Vec& level) {
    return !std::ranges::all_of(
        directions, [&](const Vec& a) { return areParallel(a, level) || std::abs(Dot(a, level)) < kAlike; });
  });
  return levels;
}

// Shifts and turns at once, as in linkages, but all about one axis.
State MoveInLevel(Component& component, Newton& newton, const Component& whole) {
  for (const Vec& level : FindLevels(whole)) {
    const auto from = component.bodies;
    for (Body& body : component.bodies) {
      const Rotation& turned = body.rotation;
      body.axes = FrameOf({Dot(turned.x, level), Dot(turned.y, level), Dot(turned.z, level)});
    }
    const State state = newton.Go(Freedom::InLevel);
    if (state != State::Failed) return state;
    component.bodies = from;
  }
  return State::Failed;
}

}  // namespace

State Move(Component& component, Newton& newton, Motion motion, const Component& whole) {
  switch (motion) {
    case Motion::SlideCorners:
      return SlideCorners(component, newton);
    case Motion::ShiftResized:
    case Motion::ShiftRound:
      return ShiftResized(component, newton, motion == Motion::ShiftRound);
    case Motion::Shift:
      return newton.Go(Freedom::Shifts);
    case Motion::TurnThenShift:
      return TurnThenShift(component, newton);
    case Motion::TurnAsOne:
      return TurnAsOne(component, newton);
    case Motion::InLevel:
      return MoveInLevel(component, newton, whole);
    default:
      return newton.Go(Freedom::All);
  }
}

}  // namespace QS3X160000
