#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "constraints/component.h"
#include "constraints/figures.h"

// From where a solve sets out, when that is not where the geometry stands.
namespace QS3X160000 {
namespace {

constexpr double kProbe = 1e-6;  // of the model's size: a step that shows how slopes change
constexpr double kOther = 1e-6;  // sizes that differ by more are not the same, however they were worked out

// Round shapes that lie in each other all round.
bool HaveSameSizes(const Measure& measure) {
  if (measure.relation.form != Form::Coincident) return false;
  const auto first = measure.ends[0].start.type, second = measure.ends[1].start.type;
  const auto areOf = [=](G a, G b) { return (first == a && second == b) || (first == b && second == a); };
  return first == second || areOf(G::Circle, G::Cylinder);
}

}  // namespace

// Sizes and spacings that are given, by a value or through others that are equal, are had at once. What hangs on them
// then follows in few steps, however far it has to go. False when one would need to have two values.
bool Component::StartSizes() {
  constexpr int kSizes = Body::kUnknowns - Body::kSizes;
  struct Size {
    const End* end;
    bool isSecond;
  };
  std::vector<std::vector<std::pair<Size, Size>>> equal(bodies_.size() * kSizes);
  std::vector<std::pair<Size, double>> known;
  auto indexOf = [](const Size& size) { return size.end->body * kSizes + size.isSecond; };
  auto canChange = [&](const Size& size) {
    return size.end->body != End::kStill && !bodies_[size.end->body].isGiven &&
           !bodies_[size.end->body].isHeld[size.isSecond] && bodies_[size.end->body].sizes > int{size.isSecond};
  };
  auto startOf = [](const Size& size) { return size.isSecond ? size.end->start.b : size.end->start.a; };
  auto present = [&](const Size& size) {
    const Shape now = Now(*size.end);
    return size.isSecond ? now.b : now.a;
  };

  const auto tie = [&](const Size& first, const Size& second) {
    for (const auto& [one, other] : {std::pair(first, second), std::pair(second, first)}) {
      canChange(one) ? equal[indexOf(one)].push_back({one, other}) : known.push_back({other, present(one)});
    }
  };
  for (const auto& condition : conditions_) {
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
    const auto [size, value] = known[i];
    const bool isSize = size.end->body != End::kStill && bodies_[size.end->body].sizes > int{size.isSecond};
    if (isSize && !canChange(size) && std::abs(present(size) - value) > kOther) return false;
    if (!canChange(size)) continue;
    const double change = value - startOf(size);
    Body& body = bodies_[size.end->body];
    body.isHeld[size.isSecond] = true;
    if (std::abs(change) > kLinearTolerance) body.size[size.isSecond] = change;
    for (const auto& [one, other] : equal[indexOf(size)]) known.push_back({other, value});
  }
  return true;
}

// The same for all that touch with the sizes that they have now.
bool Component::TouchOnOneSide() {
  bool changes = false;
  for (auto& condition : conditions_) {
    if (!condition.isHeld || !condition.relation.imposesValue || condition.ends.size() < 2) continue;
    const auto& ends = condition.ends;
    if (!QS3X160000::TouchOnOneSide(condition.relation, Now(ends[0]), Now(ends[1]))) continue;
    changes = true;
    condition.isChanged = true;
    Keep(condition);
  }
  return changes;
}

// No small step turns an arc over: its centre would have to pass infinity. So the points on it go first, and it is put
// through its ends and the one that went farthest. Its middle goes along.
Component::State Component::PutThroughPoints(const std::vector<Body>& start, const GoOn& goOn) {
  struct Touch {
    Condition* condition;
    const End *circle, *point;
  };
  std::map<int, std::vector<Touch>> circles;
  for (Condition& condition : conditions_) {
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const End &circle = condition.ends[i], &point = condition.ends[1 - i];
      const bool isOnCircle = circle.start.type == G::Circle && point.start.type == G::Point;
      const bool canMove = circle.body != End::kStill && start[circle.body].CanMove();
      if (isOnCircle && canMove) circles[circle.body].push_back({&condition, &circle, &point});
    }
  }
  std::vector<std::pair<const Condition*, const std::vector<Touch>*>> arcs;  // with what holds their middle
  for (const Condition& middle : conditions_) {
    if (!middle.isHeld || middle.relation.form != Form::AsFarFromBoth) continue;
    for (const auto& [circle, touches] : circles) {
      const auto isMiddle = [&](const Touch& touch) { return touch.point->node == middle.ends[2].node; };
      if (std::ranges::any_of(touches, isMiddle)) arcs.emplace_back(&middle, &touches);
    }
  }
  if (arcs.empty()) return State::Failed;
  const auto hold = [&arcs](bool isHeld) {
    for (const auto& [middle, touches] : arcs) {
      for (const Touch& touch : *touches) touch.condition->isHeld = isHeld;
    }
  };
  bodies_ = start;
  hold(false);
  const State state = Evaluate().hold ? State::Solved : Move(goOn);
  hold(true);
  if (state != State::Solved) return state;

  for (const auto& [middle, touches] : arcs) {
    const auto wayOf = [this](const Touch& touch) {
      return Length(Now(*touch.point).point - touch.point->start.point);
    };
    const Vec place = Now(*std::ranges::max_element(*touches, {}, wayOf)->point).point;
    const Vec a = Now(middle->ends[0]).point - place, b = Now(middle->ends[1]).point - place, across = Cross(a, b);
    if (Length(across) < kLinearTolerance * Length(a - b)) return State::Failed;
    const Vec toCentre = Cross(b * Dot(a, a) - a * Dot(b, b), across) * (1 / (2 * Dot(across, across)));
    const End& circle = *touches->front().circle;
    Body& body = bodies_[circle.body];
    body.shift = body.shift + place + toCentre - Now(circle).point;
    body.size[0] = Length(toCentre) - circle.start.a;
    const End& point = middle->ends[2];
    if (point.body == End::kStill || !start[point.body].CanMove()) continue;
    bodies_[point.body].shift = bodies_[point.body].shift + place - Now(point).point;
  }
  return Iterate(Freedom::All, goOn);
}

// As if the model grew from its middle: so wherever it lies, it leaves a dead centre to the same side.
std::vector<double> Component::Outwards() const {
  const auto counts = [](const Body& body) { return !body.isNumber && !StandsForOthers(body.rank); };
  const double share = 1.0 / std::max<std::ptrdiff_t>(std::ranges::count_if(bodies_, counts), 1);
  Vec middle;
  for (const Body& body : bodies_) {
    if (counts(body)) middle = middle + body.centre * share;
  }
  std::vector<double> motion(Columns());
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (!counts(bodies_[i]) || !bodies_[i].CanMove()) continue;
    const Rotation axes = bodies_[i].rotation * bodies_[i].axes;
    const Vec way = (bodies_[i].centre - middle) * (1 / radius_);
    std::ranges::copy(std::array{Dot(way, axes.x), Dot(way, axes.y), Dot(way, axes.z)},
                      motion.begin() + i * Body::kUnknowns);
  }
  return motion;
}

// What no small step mends, since all that could move moves across it, a larger step to the side may: goes there as far
// as the errors want. False when there is no such side.
bool Component::LeaveDeadCentre(Freedom freedom) {
  const double probe = kProbe * radius_;
  const auto from = bodies_;
  const auto linear = Linearise(freedom);
  std::vector<double> wanted;
  for (const auto& info : linear.infos) wanted.push_back(-info.error);
  const LeastNorm solver(linear.rows, Columns());
  solver.Solve(wanted);
  const auto left = solver.Error();

  // What a motion has that changes no relation.
  auto freed = [&](std::vector<double> motion) {
    const auto lost = solver.Solve(linear.rows * motion);
    for (size_t i = 0; i < motion.size(); ++i) motion[i] -= lost[i];
    return motion;
  };
  // How the slopes of what is left turn with a motion.
  auto bend = [&](const std::vector<double>& motion) {
    Advance(from, motion, probe);
    const auto turned = Linearise(freedom);
    bodies_ = from;
    std::vector<double> sum(Columns());
    for (int row = 0; row < std::min(linear.rows.Count(), turned.rows.Count()); ++row) {
      for (const auto& entry : turned.rows[row]) sum[entry.column] += left[row] * entry.value / probe;
      for (const auto& entry : linear.rows[row]) sum[entry.column] -= left[row] * entry.value / probe;
    }
    return sum;
  };

  const double error = Dot(left, left), least = kProbe * std::sqrt(error) / radius_;
  auto side = freed(bend(freed(Outwards())));
  if (LengthOf(side) < least) {
    std::vector<double> any(Columns());
    for (int i = 0; i < Columns(); ++i) {
      if (i % Body::kUnknowns < Body::kSizes) any[i] = Unlike(i);
    }
    side = freed(bend(freed(any)));
  }
  const double length = LengthOf(side);
  if (length < least) return false;
  for (double& part : side) part /= length;
  const double curvature = Dot(side, bend(side));
  if (curvature * radius_ * radius_ < error) return false;
  Advance(from, side, std::sqrt(2 * error / curvature));
  return true;
}

}  // namespace QS3X160000
