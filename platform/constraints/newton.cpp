#include "constraints/newton.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "constraints/figures.h"

namespace QS3X160000 {
namespace {

constexpr int kMostIterations = 50;
constexpr int kMostHalvings = 10;
constexpr int kAbortInterval = 16;
constexpr double kExact = 1e-14;   // of the model's size: no further step makes it better
constexpr double kSlowest = 0.99;  // an error that falls less in each of some steps is stuck
constexpr int kMostSlow = 4;
constexpr double kOpposed = 0.05;      // of what a step wants: it leaves more only where rows contradict each other
constexpr double kStillOpposed = 0.5;  // of what the next one wants: else they agree from there on
constexpr double kGivenWay = 1e-3;     // of what the next one wants: with more left a long chain may have given way
constexpr double kAgreed = 1e-8;       // and it has when so little is left with less damping
constexpr double kHalfWay = 1.0 / 16;  // what half the way leaves of the square of an error that grows by the square
constexpr double kProbe = 1e-6;        // of the model's size: a step that shows how slopes change

// As if the model grew from its middle: so wherever it lies, it leaves a dead centre to the same side.
std::vector<double> Outwards(const Component& component) {
  const auto counts = [](const Body& body) { return !body.isNumber && !StandsForOthers(body.rank); };
  const double share = 1.0 / std::max<std::ptrdiff_t>(std::ranges::count_if(component.bodies, counts), 1);
  Vec middle;
  for (const Body& body : component.bodies) {
    if (counts(body)) middle = middle + body.centre * share;
  }
  std::vector<double> motion(component.Columns());
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (!counts(component.bodies[i]) || !component.bodies[i].CanMove()) continue;
    const Rotation axes = component.bodies[i].rotation * component.bodies[i].axes;
    const Vec way = (component.bodies[i].centre - middle) * (1 / component.radius);
    std::ranges::copy(std::array{Dot(way, axes.x), Dot(way, axes.y), Dot(way, axes.z)},
                      motion.begin() + i * Body::kUnknowns);
  }
  return motion;
}

// Whether something is off that nothing can mend: all that it hangs on stands still.
bool IsBlocked(const Linearised& linear) {
  for (int row = 0; row < linear.rows.Count(); ++row) {
    if (!linear.infos[row].holds && linear.rows[row].empty()) return true;
  }
  return false;
}

std::vector<double> Wanted(const Linearised& linear) {
  std::vector<double> wanted;
  for (const auto& info : linear.infos) wanted.push_back(-info.error);
  return wanted;
}

struct Step {
  std::vector<double> way;
  double opposed;  // what share of the wanted it leaves, where rows contradict each other
};
Step StepOf(const Linearised& linear, int columns, double damping) {
  const std::vector<double> wanted = Wanted(linear);
  const LeastNorm solver(linear.rows, columns, damping);
  std::vector<double> way = solver.Solve(wanted);
  return {std::move(way), LengthOf(solver.Error()) / LengthOf(wanted)};
}
Step StepOf(const Linearised& linear, int columns) {
  Step step = StepOf(linear, columns, LeastNorm::kExact);
  if (step.opposed > kGivenWay) {
    if (Step other = StepOf(linear, columns, LeastNorm::kOfChains); other.opposed < kAgreed) return other;
  }
  return step;
}

// A step that mends one large error leaves a small one in each condition that it reaches. Thousands of those may sum up
// to more, and yet the next step mends them all.
bool AreLevelled(const Component::Errors& errors, const Component::Errors& next) {
  return !errors.hold && next.worst < errors.worst / 2;
}

}  // namespace

// With e what the conditions are off by, and J how that changes with the unknowns (`Linearise`), each step is the
// shortest x with J x = -e. Of that as much is gone as makes |e| smaller: all, half, a quarter ...
Newton::State Newton::Go(Freedom freedom) {
  using Errors = Component::Errors;
  Errors errors = component_.Evaluate(freedom);
  const auto start = component_.bodies;
  int slow = 0;
  bool goesHalfWay = false;
  double opposedBefore = 0;
  const double exact = kExact * component_.radius * kExact * component_.radius * errors.count;
  for (int iteration = 1; iteration <= kMostIterations && errors.square > exact; ++iteration) {
    if (iteration % kAbortInterval == 0 && !goOn_()) return State::Aborted;
    const auto linear = component_.Linearise(freedom);
    if (IsBlocked(linear)) return State::Failed;

    // What is off then; none where no part of the step makes that less, and all stands where it stood.
    const auto descend = [&, from = component_.bodies](const Step& step, int halvings) -> std::optional<Errors> {
      const auto after = [&](double part) {
        component_.Advance(from, step.way, part);
        return component_.Evaluate(freedom);
      };
      // Where a line in a plane touches a cylinder two answers meet, and each step only goes half the way.
      if (goesHalfWay) {
        if (const Errors next = after(2); next.square / errors.square < kHalfWay / 4) return next;
      }
      double part = 1;
      for (int i = 0; i <= halvings; ++i, part /= 2) {
        if (const Errors next = after(part); next.square / errors.square < 1 || AreLevelled(errors, next)) return next;
      }
      component_.bodies = from;
      return std::nullopt;
    };
    const Step step = StepOf(linear, component_.Columns());
    // What holds already goes on as long as that makes it more exact.
    std::optional<Errors> next = descend(step, errors.hold ? 0 : kMostHalvings);

    const bool isStillOpposed = !errors.hold && opposedBefore > kOpposed && step.opposed > kStillOpposed;
    opposedBefore = step.opposed;
    if ((iteration == 1 && step.opposed > kOpposed && !next) || (iteration == 2 && isStillOpposed)) {
      hasChosenSide = true;
      const auto reached = std::exchange(component_.bodies, start);
      if (LeaveDeadCentre(freedom)) {
        errors = component_.Evaluate(freedom);
        continue;
      }
      component_.bodies = reached;
    }
    // More damping than that has never led to an answer.
    if (!errors.hold && freedom != Freedom::Shifts) {
      for (const double damping : {1e-3, 1e-2}) {
        if (!next) next = descend(StepOf(linear, component_.Columns(), damping), 0);
      }
    }
    if (!next) break;
    goesHalfWay = std::abs(next->square / errors.square - kHalfWay) < kHalfWay / 4;
    slow = next->square > errors.square * kSlowest * kSlowest && !AreLevelled(errors, *next) ? slow + 1 : 0;
    errors = *next;
    if (slow == kMostSlow) break;
  }
  return errors.hold ? State::Solved : State::Failed;
}

// With e what no such step takes away, and H the sum of the second derivatives of all rows, each times its part of e, a
// way t along a unit side s takes t^2/2 s.Hs of |e|^2 away. `bend` is H times a motion.
bool Newton::LeaveDeadCentre(Freedom freedom) {
  const double probe = kProbe * component_.radius;
  const auto from = component_.bodies;
  const auto linear = component_.Linearise(freedom);
  const LeastNorm solver(linear.rows, component_.Columns());
  solver.Solve(Wanted(linear));
  const auto left = solver.Error();

  // What a motion has that changes no relation.
  auto freed = [&](std::vector<double> motion) {
    const auto lost = solver.Solve(linear.rows * motion);
    for (size_t i = 0; i < motion.size(); ++i) motion[i] -= lost[i];
    return motion;
  };
  // How the slopes of what is left turn with a motion.
  auto bend = [&](const std::vector<double>& motion) {
    component_.Advance(from, motion, probe);
    const auto turned = component_.Linearise(freedom);
    component_.bodies = from;
    std::vector<double> sum(component_.Columns());
    for (int row = 0; row < std::min(linear.rows.Count(), turned.rows.Count()); ++row) {
      for (const auto& entry : turned.rows[row]) sum[entry.column] += left[row] * entry.value / probe;
      for (const auto& entry : linear.rows[row]) sum[entry.column] -= left[row] * entry.value / probe;
    }
    return sum;
  };

  const double error = Dot(left, left), least = kProbe * std::sqrt(error) / component_.radius;
  auto side = freed(bend(freed(Outwards(component_))));
  if (LengthOf(side) < least) {
    std::vector<double> any(component_.Columns());
    for (int i = 0; i < component_.Columns(); ++i) {
      if (i % Body::kUnknowns < Body::kSizes) any[i] = Unlike(i);
    }
    side = freed(bend(freed(any)));
  }
  const double length = LengthOf(side);
  if (length < least) return false;
  for (double& part : side) part /= length;
  const double curvature = Dot(side, bend(side));
  if (curvature * component_.radius * component_.radius < error) return false;
  component_.Advance(from, side, std::sqrt(2 * error / curvature));
  return true;
}

}  // namespace QS3X160000
