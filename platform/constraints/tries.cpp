#include "constraints/tries.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/fornow.h"
#include "constraints/joints.h"
#include "constraints/nodes.h"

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

// Where cones meet that go wherever their size takes them, as a drafted wall and its chamfer: their rim need not go
// along.
std::set<int> FindLevelRims(const Component& component) {
  std::map<int, int> cones;  // on each rim
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const int face = ends[1 - i].body;
      const bool slides =
          face != End::kStill && component.bodies[face].isFirstAngle && component.bodies[face].canInvert;
      if (ends[i].start.type == G::Circle && slides) ++cones[ends[i].body];
    }
  }
  std::set<int> rims;
  for (const auto& [rim, count] : cones)
    if (count > 1) rims.insert(rim);
  return rims;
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
  if (isRoundFree)
    for (const int rim : FindLevelRims(component)) areFree[rim] = false;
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

// A cone slides along its axis before it opens: a bevel whose rim gets another radius stays as steep.
State ShiftRound(Component& component, Newton& newton) {
  const auto start = component.bodies;
  const bool hasChosenSide = newton.hasChosenSide;
  bool haveAngles = false;
  for (Body& body : component.bodies) {
    const bool isOpen = body.isFirstAngle && body.CanMove() && !IsResized(body) && !body.isHeld[0];
    if (isOpen) body.isHeld[0] = haveAngles = true;
  }
  const State state = haveAngles ? ShiftResized(component, newton, true) : State::Failed;
  for (size_t i = 0; i < start.size(); ++i) component.bodies[i].isHeld[0] = start[i].isHeld[0];
  if (state != State::Failed) return state;
  component.bodies = start;
  newton.hasChosenSide = hasChosenSide;
  return ShiftResized(component, newton, true);
}

// Whether it leaves open where its ends go: a length does so across, what compares directions or sizes anyway.
bool LeavesAChoice(const Relation& relation) {
  switch (relation.form) {
    case Form::Distance:
      return relation.imposesValue && relation.value != 0;
    case Form::Parallel:
    case Form::Perpendicular:
    case Form::Angle:
    case Form::FirstSize:
    case Form::SecondSize:
    case Form::EqualSize:
      return true;
    default:
      return false;
  }
}

// Hundreds of lengths, one after the other, are hard to bend, and all that hangs on them can go along as it is.
State ShiftAsOne(Component& component) {
  const auto isStill = [&](const End& end) { return end.body == End::kStill || !component.bodies[end.body].CanMove(); };
  Component one;
  one.radius = component.radius;
  one.bodies.emplace_back();
  bool isRow = false;
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld) continue;
    if (std::ranges::none_of(condition.ends, isStill)) {
      if (!LeavesAChoice(condition.relation)) return State::Failed;
      isRow = isRow || condition.relation.form == Form::Distance;
      continue;
    }
    Condition& held = one.conditions.emplace_back(condition);
    for (End& end : held.ends) {
      end.start = component.Now(end);
      end.body = isStill(end) ? End::kStill : 0;
    }
  }
  const State state = isRow ? Newton(one, [] { return true; }).Go(Freedom::Shifts) : State::Failed;
  if (state != State::Solved) return state;
  for (Body& body : component.bodies) {
    if (body.CanMove() && !body.isNumber) body.shift = body.shift + one.bodies[0].shift;
  }
  return component.Evaluate().hold ? State::Solved : State::Failed;
}

// The dearest line that has turned in the plane in which it is drawn; null when none has.
const Body* FindTurnedLine(const Component& component) {
  const Body* turned = nullptr;
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const End &plane = condition.ends[i], &line = condition.ends[1 - i];
      const bool isDrawn = plane.body == End::kStill && plane.start.type == G::Plane && line.body != End::kStill &&
                           line.start.type == G::Line;
      if (!isDrawn || ChordBetween({}, component.bodies[line.body].rotation) < kAlike) continue;
      const Body& body = component.bodies[line.body];
      if (!turned || std::pair(turned->isGiven, turned->rank) < std::pair(body.isGiven, body.rank)) turned = &body;
    }
  }
  return turned;
}

// Takes all that conditions join to what is taken already, from one to the next.
void TakeJoined(const Component& component, std::vector<bool>& taken, const auto& joins, const auto& canTake) {
  const auto isTaken = [&](const End& end) { return end.body != End::kStill && taken[end.body]; };
  for (bool isAnyNew = true; isAnyNew;) {
    isAnyNew = false;
    for (const Condition& condition : component.conditions) {
      if (!condition.isHeld || !joins(condition) || std::ranges::none_of(condition.ends, isTaken)) continue;
      for (const End& end : condition.ends) {
        if (end.body != End::kStill && !taken[end.body] && canTake(end.body)) taken[end.body] = isAnyNew = true;
      }
    }
  }
}

// What goes where the line does: all that hangs together with it by its place, but for what has turned otherwise or
// hangs on that.
std::vector<bool> FindWhoGoAlong(const Component& component, const Body& line) {
  std::vector<bool> areElsewhere(component.bodies.size()), areLines(component.bodies.size());
  for (const Condition& condition : component.conditions) {
    for (const End& end : condition.ends) {
      if (end.body == End::kStill || end.start.type != G::Line) continue;
      areLines[end.body] = true;
      areElsewhere[end.body] = ChordBetween(component.bodies[end.body].rotation, line.rotation) > kAlike;
    }
  }
  const auto isStillCurve = [](const End& end) {
    return end.body == End::kStill && (end.start.type == G::Line || end.start.type == G::Circle);
  };
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld || std::ranges::none_of(condition.ends, isStillCurve)) continue;
    for (const End& end : condition.ends) {
      if (end.body != End::kStill && !areLines[end.body]) areElsewhere[end.body] = true;
    }
  }
  const auto any = [](const Condition&) { return true; };
  TakeJoined(component, areElsewhere, any, [&](int body) { return !areLines[body]; });
  const auto isOfPlaces = [](const Condition& condition) {
    const Form form = condition.relation.form;
    return form != Form::Parallel && form != Form::Perpendicular && form != Form::Angle && form != Form::PlanarAngle;
  };
  std::vector<bool> goAlong(component.bodies.size());
  goAlong[&line - component.bodies.data()] = true;
  TakeJoined(component, goAlong, isOfPlaces, [&](int body) { return !areElsewhere[body]; });
  return goAlong;
}

// Turned each about its own middle, the lines of a drawing would lie beside each other in another order. So what turns
// alike sets out from where it goes as one body.
void GoAsOne(Component& component) {
  const Body* const line = FindTurnedLine(component);
  if (!line) return;
  const std::vector<bool> goAlong = FindWhoGoAlong(component, *line);
  Component one;
  one.radius = component.radius;
  one.bodies = {*line};
  const auto isStill = [](const End& end) { return end.body == End::kStill; };
  const auto belongs = [&](const End& end) { return isStill(end) || goAlong[end.body]; };
  for (const Condition& condition : component.conditions) {
    const bool holdsIt = condition.isHeld && condition.terms.empty() && std::ranges::any_of(condition.ends, isStill) &&
                         std::ranges::all_of(condition.ends, belongs);
    if (!holdsIt) continue;
    one.conditions.push_back(condition);
    for (End& end : one.conditions.back().ends) end.body = isStill(end) ? End::kStill : 0;
  }
  if (line->CanMove()) Newton(one, [] { return true; }).Go(Freedom::Shifts);
  for (size_t i = 0; i < goAlong.size(); ++i) {
    Body& body = component.bodies[i];
    if (goAlong[i] && body.CanMove() && !body.isNumber) body.shift = one.bodies[0].Moved(body.centre) - body.centre;
  }
  // A line by itself does not slide in itself.
  for (const Condition& condition : component.conditions) {
    for (const End& end : condition.ends) {
      if (end.body == End::kStill || end.start.type != G::Line || end.node->set || !goAlong[end.body]) continue;
      Body& body = component.bodies[end.body];
      const Vec along = body.rotation * end.start.z;
      if (body.CanMove()) body.shift = body.shift - along * Dot(body.shift, along);
    }
  }
}

// What a dragged line takes along by its sizes alone may have slid along it on the way.
void GoBackAsOne(Component& component) {
  const Body* const line = FindTurnedLine(component);
  if (!line || (!line->isGiven && line->rank <= Rank::Edge)) return;
  const auto answer = component.bodies;
  GoAsOne(component);
  if (!component.Evaluate().hold) component.bodies = answer;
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

// After half a turn a line lies as it did, and asks nothing of the others. So these may have to be taken along.
bool TakesAlongByHalfTurn(Component& component) {
  const Body* const turned = FindTurnedLine(component);
  if (!turned || ChordBetween({}, turned->rotation) < 2 - kAlike || !KnowsAllEnds(component)) return false;
  const Body line = *turned;
  for (Body& body : component.bodies) {
    if (!body.CanMove() || body.isNumber) continue;
    body.rotation = line.rotation;
    body.shift = line.Moved(body.centre) - body.centre;
  }
  return component.Evaluate().hold;
}

State TurnThenShift(Component& component, Newton& newton) {
  if (component.Evaluate(Freedom::Turns).hold) return State::Failed;  // no direction has to change
  const State state = newton.Go(Freedom::Turns);
  if (state != State::Solved) return state;
  GoAsOne(component);
  const auto turned = component.bodies;
  const State shifted = ShiftAboutPivots(component, newton);
  if (shifted == State::Aborted || (shifted == State::Solved && !HasTurnedOver(component))) return shifted;
  const auto answer = std::exchange(component.bodies, turned);
  if (TakesAlongByHalfTurn(component)) return State::Solved;
  component.bodies = answer;
  return shifted;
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
    if (state == State::Solved) GoBackAsOne(component);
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
      return ShiftResized(component, newton, false);
    case Motion::ShiftRound:
      return ShiftRound(component, newton);
    case Motion::Shift:
      return newton.Go(Freedom::Shifts);
    case Motion::ShiftAsOne:
      return ShiftAsOne(component);
    case Motion::TurnThenShift:
      return TurnThenShift(component, newton);
    case Motion::InLevel:
      return MoveInLevel(component, newton, whole);
    default:
      return newton.Go(Freedom::All);
  }
}

}  // namespace QS3X160000
