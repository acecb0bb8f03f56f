/*
 * Gives a component a better start than where its bodies stand, so that the solve has less to find
 * or does not get stuck. Sizes that follow directly from conditions are passed along and held,
 * points are moved off the centres of circles they should lie on, touching shapes get their side,
 * and arcs are laid through points that were solved first. All of it changes the component in
 * place, and nothing here puts it back after a failure.
 */
#include "constraints/starts.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "constraints/figures.h"

namespace QS3X160000 {
namespace {

constexpr double kOther = 1e-6;  // sizes that differ by more are not the same, however they were worked out

// Round shapes that lie in each other all round. So does the rim at which a fillet runs into a plane: there the formula
// would leave its radius less exact than all others.
bool HaveSameSizes(const Measure& measure) {
  if (measure.relation.form != Form::Coincident) return false;
  const Shape &one = measure.ends[0].start, &other = measure.ends[1].start;
  const auto areOf = [&](G a, G b) { return (one.type == a && other.type == b) || (one.type == b && other.type == a); };
  // Two planes pass as well, which does no harm: StartSizes passes over ends that have no such
  // size.
  return one.type == other.type || areOf(G::Circle, G::Cylinder) ||
         (areOf(G::Circle, G::Torus) && std::abs(one.a - other.a) < kNearby);
}

}  // namespace

// Works through `known` as a queue: a value is set, held and handed to all sizes tied to it, so if
// A is 5, A equals B and B equals C, all three become 5. False when a size that cannot change
// would need another value; what was set until then stays.
bool StartSizes(Component& component) {
  constexpr int kSizes = Body::kUnknowns - Body::kSizes;
  struct Size {
    const End* end;
    bool isSecond;
  };
  std::vector<std::vector<std::pair<Size, Size>>> equal(component.bodies.size() * kSizes);
  std::vector<std::pair<Size, double>> known;
  // The second size of body 3 is at 3 * 2 + 1 = 7. Ask canChange first, since what stands still
  // has no place in the list.
  auto indexOf = [](const Size& size) { return size.end->body * kSizes + size.isSecond; };
  auto canChange = [&](const Size& size) {
    return size.end->body != End::kStill && !component.bodies[size.end->body].isGiven &&
           !component.bodies[size.end->body].isHeld[size.isSecond] &&
           component.bodies[size.end->body].sizes > int{size.isSecond};
  };
  auto startOf = [](const Size& size) { return size.isSecond ? size.end->start.b : size.end->start.a; };
  auto present = [&](const Size& size) {
    const Shape now = component.Now(*size.end);
    return size.isSecond ? now.b : now.a;
  };

  const auto tie = [&](const Size& first, const Size& second) {
    for (const auto& [one, other] : {std::pair(first, second), std::pair(second, first)}) {
      // A size that can change waits for a value; one that cannot gives its present value to the
      // other. If neither can, each is checked against the other below.
      canChange(one) ? equal[indexOf(one)].push_back({one, other}) : known.push_back({other, present(one)});
    }
  };
  for (const auto& condition : component.conditions) {
    const auto& relation = condition.relation;
    if (!condition.isHeld || !condition.terms.empty()) continue;
    if (relation.form == Form::FirstSize || relation.form == Form::SecondSize) {
      const Size own{&condition.ends[0], relation.form == Form::SecondSize};
      if (relation.imposesValue) known.push_back({own, relation.value});
    } else if (relation.form == Form::EqualSize) {
      tie({&condition.ends[0], relation.second[0]}, {&condition.ends[1], relation.second[1]});
    } else if (relation.form == Form::Image || HaveSameSizes(condition)) {
      const End &first = condition.ends[0], &second = condition.ends[1];
      tie({&first, false}, {&second, false});
      // The centre circle of a ring has nothing of its tube.
      const bool isCircle = first.start.type == G::Circle || second.start.type == G::Circle;
      if (!isCircle) tie({&first, true}, {&second, true});
    }
  }
  for (size_t i = 0; i < known.size(); ++i) {
    // Copied, and counted by index, because push_back below may move the whole list.
    const auto [size, value] = known[i];
    const bool isSize = size.end->body != End::kStill && component.bodies[size.end->body].sizes > int{size.isSecond};
    // If 5 and 7 are asked of one size, 5 is set and held, and 7 then finds it fixed and 2 away. A
    // value that agrees is passed over in the next line, which also ends rings of equal sizes.
    if (isSize && !canChange(size) && std::abs(present(size) - value) > kOther) return false;
    if (!canChange(size)) continue;
    const double change = value - startOf(size);
    Body& body = component.bodies[size.end->body];
    // Held even if the change is too small to be applied, so that the solve leaves the size alone.
    body.isHeld[size.isSecond] = true;
    if (std::abs(change) > kLinearTolerance) body.size[size.isSecond] = change;
    for (const auto& [one, other] : equal[indexOf(size)]) known.push_back({other, value});
  }
  return true;
}

void LeaveCentres(Component& component) {
  constexpr double kLittle = 1e-3;  // of the radius
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const End &circle = condition.ends[i], &point = condition.ends[1 - i];
      if (circle.start.type != G::Circle || point.start.type != G::Point) continue;
      if (Length(component.Now(point).point - component.Now(circle).point) > kLinearTolerance) continue;
      // At the centre itself no direction leads out to the circle. A thousandth of the arm at the
      // start gives one: 0.005 for an arm of 5.
      const Vec aside = (point.start.point - circle.start.point) * kLittle;
      const auto canMove = [&](const End& end) {
        return end.body != End::kStill && component.bodies[end.body].CanMove();
      };
      if (canMove(point)) {
        component.bodies[point.body].shift = component.bodies[point.body].shift + aside;
      } else if (canMove(circle)) {
        // The opposite shift of the circle leaves the same gap between the two.
        component.bodies[circle.body].shift = component.bodies[circle.body].shift - aside;
      }
    }
  }
}

// The same for all that touch with the sizes that they have now.
bool TouchOnOneSide(Component& component) {
  bool changes = false;
  for (auto& condition : component.conditions) {
    if (!condition.isHeld || !condition.relation.imposesValue || condition.ends.size() < 2) continue;
    const auto& ends = condition.ends;
    // Judged by where the bodies are now, so sizes that are to count must be set before.
    if (!QS3X160000::TouchOnOneSide(condition.relation, component.Now(ends[0]), component.Now(ends[1]))) continue;
    changes = true;
    condition.isChanged = true;
    component.Keep(condition);
  }
  return changes;
}

// First the points are solved with the circles let go, then each circle is worked out from three
// points, and Newton finishes with everything held. Fails before it changes anything if no point
// on a movable circle is also held midway between two others. `move` must not reallocate the
// conditions, as pointers to them are used after it.
Component::State PutThroughPoints(Component& component, Newton& newton, const std::vector<Body>& start,
                                  const std::function<Component::State()>& move) {
  struct Touch {
    Condition* condition;
    const End *circle, *point;
  };
  std::map<int, std::vector<Touch>> circles;
  for (Condition& condition : component.conditions) {
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const End &circle = condition.ends[i], &point = condition.ends[1 - i];
      const bool isOnCircle = circle.start.type == G::Circle && point.start.type == G::Point;
      const bool canMove = circle.body != End::kStill && start[circle.body].CanMove();
      if (isOnCircle && canMove) circles[circle.body].push_back({&condition, &circle, &point});
    }
  }
  std::vector<std::pair<const Condition*, const std::vector<Touch>*>> arcs;  // with what holds their middle
  for (const Condition& middle : component.conditions) {
    if (!middle.isHeld || middle.relation.form != Form::AsFarFromBoth) continue;
    for (const auto& [circle, touches] : circles) {
      const auto isMiddle = [&](const Touch& touch) { return touch.point->node == middle.ends[2].node; };
      if (std::ranges::any_of(touches, isMiddle)) arcs.emplace_back(&middle, &touches);
    }
  }
  if (arcs.empty()) return Component::State::Failed;
  const auto hold = [&arcs](bool isHeld) {
    for (const auto& [middle, touches] : arcs) {
      for (const Touch& touch : *touches) touch.condition->isHeld = isHeld;
    }
  };
  component.bodies = start;
  hold(false);
  const auto state = component.Evaluate().hold ? Component::State::Solved : move();
  // Comes before the state is looked at, so that a failure does not leave the circles loose.
  hold(true);
  if (state != Component::State::Solved) return state;

  for (const auto& [middle, touches] : arcs) {
    const auto wayOf = [&component](const Touch& touch) {
      return Length(component.Now(*touch.point).point - touch.point->start.point);
    };
    // The touching point that went farthest from its start leads, and the circle follows it.
    const Vec place = component.Now(*std::ranges::max_element(*touches, {}, wayOf)->point).point;
    const Vec a = component.Now(middle->ends[0]).point - place, b = component.Now(middle->ends[1]).point - place,
              across = Cross(a, b);
    // Divided by the length between the two ends, this is how far `place` is from their line. On
    // that line there is no circle through all three.
    if (Length(across) < kLinearTolerance * Length(a - b)) return Component::State::Failed;
    // From `place` to the centre of the circle through all three: a = (2, 0, 0) and b = (0, 2, 0)
    // give across = (0, 0, 4) and (32, 32, 0) / 32 = (1, 1, 0), so the radius is the root of 2.
    const Vec toCentre = Cross(b * Dot(a, a) - a * Dot(b, b), across) * (1 / (2 * Dot(across, across)));
    const End& circle = *touches->front().circle;
    Body& body = component.bodies[circle.body];
    body.shift = body.shift + place + toCentre - component.Now(circle).point;
    // `place` lies on the circle, so this length is the new radius, kept as a change from the
    // first one.
    body.size[0] = Length(toCentre) - circle.start.a;
    const End& point = middle->ends[2];
    if (point.body == End::kStill || !start[point.body].CanMove()) continue;
    // The middle point joins the others on the circle, so Newton starts close to an answer.
    component.bodies[point.body].shift = component.bodies[point.body].shift + place - component.Now(point).point;
  }
  return newton.Go(Component::Freedom::All);
}

}  // namespace QS3X160000
