/*
 * Judges the motion of a component and turns it into a `Cost` that can be compared with others.
 * `CostOf` gathers it all: checks for loss, counts of withered rounds, slides and kinks, and ways
 * measured as lengths. The ways rest on `WayOf`, which adds up shift, turn and change of size of
 * one body; `LongestWay` takes the greatest of them, and `CountMotions` sums them. `IsDrawing`
 * decides whether edges in a plane are weighed more lightly. Nothing here changes the component,
 * so the checks may run in any order.
 */
#include "constraints/answer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "constraints/component.h"
#include "constraints/figures.h"
#include "constraints/joints.h"
#include "constraints/limits.h"
#include "constraints/roundends.h"

namespace QS3X160000 {
namespace {

// The same plane, axis or middle.
bool AreOne(const Shape& a, const Shape& b) {
  using enum QS3X_QSN3_g_type;
  // For points the distance counts; for planes just the part along the normal, and for axes just
  // the part across them. The cross product below ignores the sign, so opposite directions are one
  // as well. Radii are not compared.
  if (a.type != b.type) return false;
  const Vec apart = b.point - a.point;
  if (a.type != Plane && !IsLineLike(a.type)) return Length(apart) < kLinearTolerance;
  const double off = a.type == Plane ? std::abs(Dot(apart, a.z)) : Length(Cross(apart, a.z));
  return off < kLinearTolerance && Length(Cross(a.z, b.z)) < kAlike;
}

// Round faces of one axis that stand apart on it have nothing between them.
bool AreLevel(const Shape& a, const Shape& b) {
  // Cylinders can share an axis and still lie at different heights, which `AreOne` does not see.
  // Other types pass.
  return a.type != QS3X_QSN3_g_type::Cylinder || std::abs(Dot(b.point - a.point, a.z)) < kLinearTolerance;
}

// Needs both ends to be there, and looks at their shapes at the start.
bool AreBothPlanes(const std::vector<End>& ends) {
  constexpr auto kPlane = QS3X_QSN3_g_type::Plane;
  return ends[0].start.type == kPlane && ends[1].start.type == kPlane;
}

// A number that is the same for those that are one and level, and hardly ever for others.
double KeyOf(const Shape& shape) {
  // A plane through z = 5 gives 5 with its normal up and -5 with it down, so the absolute value
  // makes them equal. For a line, the part along it is taken off first, so that any point on it
  // gives the same number.
  const double along = Dot(shape.point, shape.z);
  if (shape.type == QS3X_QSN3_g_type::Plane) return std::abs(along);
  return Dot(shape.type == QS3X_QSN3_g_type::Line ? shape.point - shape.z * along : shape.point, {0.479, 0.623, 0.618});
}

// Compares each side with itself at the start. Sides without a direction cannot turn and are
// passed over.
bool HasTurnedSide(const Component& component, size_t round) {
  return std::ranges::any_of(SidesOf(component, round), [&](const End* side) {
    return HasDirection(side->start.type) && Length(Cross(component.Now(*side).z, side->start.z)) > kAlike;
  });
}

// Whether its size is told, or it is as wide as its sides are apart. Where these tip, it gets small for them. The rim
// of a cone is as wide as the cone is there.
bool IsMeantSmall(const Component& component, size_t round) {
  // A round end counts as meant small without any condition, as long as none of its sides has
  // turned. Otherwise a held condition has to say so: a size of its own, or a coincidence with a
  // cone.
  return (component.bodies[round].isRoundEnd && !HasTurnedSide(component, round)) ||
         std::ranges::any_of(component.conditions, [=](const Condition& condition) {
           const auto& ends = condition.ends;
           const auto isOwn = [=](const End& end) { return end.body == static_cast<int>(round); };
           const auto isCone = [](const End& end) { return end.start.type == G::Cone; };
           if (!condition.isHeld) return false;
           if (condition.relation.form == Form::FirstSize) return isOwn(ends[0]);
           return condition.relation.form == Form::Coincident && std::ranges::any_of(ends, isOwn) &&
                  std::ranges::any_of(ends, isCone);
         });
}

// Whether something has left the model or changed sides, or nothing is left of it.
bool LosesSomething(const Component& component, const Account& account) {
  // The farthest that a body may go: what was off at the start, plus the size of the whole
  // component.
  const double most = account.off + component.radius;
  return HasSpike(component) || HasJumped(component) || (!account.follows && HasTurnedOver(component)) ||
         std::ranges::any_of(component.bodies, [&](const Body& body) {
           // Bodies that may invert are left out, since passing through nothing is no loss for
           // them.
           if (!body.CanMove() || body.canInvert) return false;
           for (int i = 0; i < body.sizes; ++i) {
             // `size` holds the change and not the size itself, so `least` is the change at which
             // nothing is left. The check fires slightly before that.
             if (body.size[i] < body.least[i] * (1 - kNothingLeft)) return true;
           }
           // Going far is no loss where the rest follows what is given, or where a drawing has
           // turned as a whole: then its outer parts travel far without harm.
           return !account.follows && WayOf(component, body) > most && !HasTurnedAsOne(component);
         });
}

// Rounds that have shrunk to almost nothing though no condition asks for it. Unlike
// `LosesSomething`, this looks at the first size alone, and not where that is an angle.
int CountWithered(const Component& component) {
  int withered = 0;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    const Body& body = component.bodies[i];
    const bool isRound =
        body.CanMove() && body.sizes > 0 && !body.isFirstAngle && !body.canInvert && !StandsForOthers(body.rank);
    withered += isRound && body.size[0] < body.least[0] * (1 - kLittleLeft) && !IsMeantSmall(component, i);
  }
  return withered;
}

}  // namespace

// The sizes are changes since the start, so 0 in both means that it kept its size.
bool IsResized(const Body& body) {
  return body.CanMove() && !body.isNumber && (body.size[0] != 0 || body.size[1] != 0);
}

// The radius of the component makes a length of the turn, so that it can be added to a shift.
double TurnOf(const Component& component, const Body& body) {
  return Length(TurnBetween({}, body.rotation)) / 4 * component.radius;
}

double WayOf(const Component& component, const Body& body) {
  if (body.isNumber || StandsForOthers(body.rank)) return 0;
  const double sizes = std::abs(body.size[0]) * (body.isFirstAngle ? component.radius / 2 : 1) + std::abs(body.size[1]);
  return Length(body.shift) + TurnOf(component, body) + sizes;
}

namespace {

// Whether it rounds a corner between sides that stay, and takes nothing else along. Where it goes follows from its size
// then.
bool RoundsStillCorner(const Component& component, size_t round) {
  const auto isStill = [&](const End& end) { return end.body == End::kStill || !component.bodies[end.body].Moves(); };
  const auto isSide = [&](const End* side) { return isStill(*side); };
  const auto goesAlong = [&](const End& end) {
    // A resized body does not count as taken along. The round itself is one of the ends checked,
    // and passes for that reason: `LongestWay` asks only about resized bodies.
    return !isStill(end) && !IsResized(component.bodies[end.body]) && component.bodies[end.body].rank >= Rank::Edge;
  };
  const auto takesAlong = [&](const Condition& condition) {
    const auto isOwn = [=](const End& end) { return end.body == static_cast<int>(round); };
    return condition.isHeld && std::ranges::any_of(condition.ends, isOwn) &&
           std::ranges::any_of(condition.ends, goesAlong);
  };
  // At least two sides have to stay, since one alone would not fix where the round goes.
  return component.bodies[round].RoundsCorner() && std::ranges::count_if(SidesOf(component, round), isSide) > 1 &&
         std::ranges::none_of(component.conditions, takesAlong);
}

}  // namespace

// An edge may turn about its end, the side of an ear leans, and the centre of an arc that is bent may lie anywhere.
double LongestWay(const Component& component) {
  double longest = 0;
  const std::set<int> tapered = FindTaperedSides(component);
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    const Body& body = component.bodies[i];
    if (!body.CanMove() || body.canInvert) continue;
    double way = WayOf(component, body) - (body.rank == Rank::Edge ? TurnOf(component, body) : 0);
    // What is taken off can only lower the way, so the costlier questions are asked just where the
    // body would set a new maximum.
    if (way > longest && tapered.contains(static_cast<int>(i))) way -= TurnOf(component, body);
    if (way > longest && IsResized(body) && RoundsStillCorner(component, i)) way -= Length(body.shift);
    longest = std::max(longest, way);
  }
  return longest;
}

// The two ends of a pivot shared a point; each pair that is now farther apart than the tolerance
// counts once.
int CountSlides(const Component& component) {
  return static_cast<int>(std::ranges::count_if(component.pivots, [&](const Condition& pivot) {
    return Length(component.Now(pivot.ends[0]).point - component.Now(pivot.ends[1]).point) > kLinearTolerance;
  }));
}

bool HasLostPiece(const Component& component) {
  struct Touch {
    const QS3X_g_node* shape;
    double key;
    const End* other;  // that touches it
  };
  // One entry for each shape and what touches it. Sorting by shape and key brings those of one
  // shape that have become one next to each other, which saves comparing all pairs.
  std::vector<Touch> touches;
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    if (!condition.isHeld) continue;
    if (condition.relation.form == Form::AsFarFromBoth) {
      // Here the first two ends are what the piece runs between, so their meeting is enough.
      if (Length(component.Now(ends[0]).point - component.Now(ends[1]).point) < kLinearTolerance) return true;
    } else if (condition.relation.form == Form::Distance && condition.relation.value == 0 && !AreBothPlanes(ends)) {
      // A contact is entered from both sides, as either end may be the piece that vanishes.
      for (const int i : {0, 1}) touches.push_back({ends[i].node, KeyOf(component.Now(ends[1 - i])), &ends[1 - i]});
    }
  }
  std::ranges::sort(touches, {}, [](const Touch& touch) { return std::pair(touch.shape, touch.key); });
  // Neighbours that were one from the start have lost nothing, so they must have been apart then.
  return std::ranges::adjacent_find(touches, [&component](const Touch& a, const Touch& b) {
           const Shape one = component.Now(*a.other), other = component.Now(*b.other);
           return a.shape == b.shape && AreOne(one, other) && AreLevel(one, other) &&
                  !AreOne(a.other->start, b.other->start);
         }) != touches.end();
}

bool HasTurnedAsOne(const Component& component) {
  const auto hasTurned = [](const Body& body) { return ChordBetween({}, body.rotation) > kAlike; };
  // The first body that has turned serves as the measure: its motion is applied to the starting
  // shape of every end, and the result has to match where that end is now.
  const auto first = std::ranges::find_if(component.bodies, hasTurned);
  if (first == component.bodies.end() || !IsDrawing(component)) return false;
  const auto goesAlong = [&](const End& end) {
    if (end.body == End::kStill || !component.bodies[end.body].CanMove()) return true;
    const Shape now = component.Now(end), carried = Moved(end.start, *first);
    const Vec apart = carried.point - now.point;
    if (end.start.type != G::Line) return Length(apart) < kLinearTolerance && now.a == carried.a;
    // The offset along the line is ignored, which allows it to slide in itself. Its direction must
    // match in sign, too.
    return Length(Cross(apart, now.z)) < kLinearTolerance && Length(now.z - carried.z) < kAlike;
  };
  return std::ranges::all_of(
      component.conditions, [&](const Condition& condition) { return std::ranges::all_of(condition.ends, goesAlong); });
}

// If both factors were 10, a way of 500 by a measure of 1 would pass 10 and 100 but not 1000, and
// give 2. With a measure of 0 the bound would stay 0 and the loop would not end, so that gives 0
// at once.
int PowersOf(double way, double measure) {
  int powers = 0;
  for (double near = kStrays * measure; measure > 0 && way > near; near *= kStraysFurther) ++powers;
  return powers;
}

bool IsDrawing(const Component& component) {
  // Marks the bodies that are held in a plane that stands still.
  std::vector<bool> areDrawn(component.bodies.size());
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const bool isInPlane = ends[i].body == End::kStill && ends[i].start.type == G::Plane;
      if (isInPlane && ends[1 - i].body != End::kStill) areDrawn[ends[1 - i].body] = true;
    }
  }
  int others = 0;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    const Rank rank = component.bodies[i].rank;
    if (rank == Rank::Corner) return true;
    // Faces count as others even if they are marked, and edges only if they are not. One such body
    // is allowed, the dragged one.
    if (rank > Rank::Edge || (rank == Rank::Edge && !areDrawn[i])) ++others;
  }
  return others <= 1 && std::ranges::count(areDrawn, true) > 1;
}

namespace {

// That another one moves counts as much as what was off. The edges of a drawing all hang together: there it counts
// little, and a bit more where a line has to turn.
int CountMotions(const Component& component, double off) {
  // Each body that moved adds a share of `off` to its own way. With `off` at 2, two faces that
  // move by 3 make 2 * (3 + 2) = 10, so one face that moves by 6 is cheaper at 8.
  const bool isDrawing = IsDrawing(component);
  double way = 0;
  for (const Body& body : component.bodies) {
    if (body.isNumber || body.rank < Rank::Edge) continue;  // corners go where edges do
    const bool hasTurned = TurnOf(component, body) > kLinearTolerance;
    const bool hasMoved = hasTurned || Length(body.shift) > kLinearTolerance;
    const bool isDrawn = isDrawing && body.rank == Rank::Edge;
    const double share = !isDrawn ? 1 : hasTurned ? kTurnedEdge : kMovedEdge;
    way += WayOf(component, body) + (hasMoved ? share * off : 0);
  }
  // The tolerance keeps the divisor above 0 when nothing was off. The cap comes before the cast,
  // since a double too large for an int has no defined result.
  const double steps = way / (kWayStep * std::max(off, kLinearTolerance));
  return static_cast<int>(std::min(std::round(steps), double(std::numeric_limits<int>::max())));
}

}  // namespace

// Fields compare from first to last, so a later one decides only between answers equal in all
// before it. Without a choice, loss, withered rounds and slid ends are not counted, but `far`
// still is.
Cost CostOf(const Component& component, const Account& account) {
  return {.isLossy = !account.isOnlyOne && LosesSomething(component, account),
          .isChance = account.isChance,
          .far = PowersOf(std::min(LongestWay(component), account.longest), account.needed),
          .withered = account.isOnlyOne ? 0 : CountWithered(component),
          .slid = account.isOnlyOne ? 0 : CountSlid(component),
          .rules = account.rules,
          .joints = account.joints,
          .slides = account.isOfMotions ? CountSlides(component) : 0,
          .kinks = account.isOfMotions ? CountKinks(component) : 0,
          .way = account.isOfMotions && !account.isAnyWay ? CountMotions(component, account.off) : 0};
}

}  // namespace QS3X160000
