#include "constraints/detours.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/limits.h"

namespace QS3X160000 {
namespace {

using State = Component::State;
using Freedom = Component::Freedom;

// Leaves out shifts, turns and sizes of bodies of which the rows say nothing. How the axes of a body lie does not
// count.
void LeaveNamed(const Rows& rows, std::vector<double>& motion) {
  std::vector<double> named(motion.size());
  for (int row = 0; row < rows.Count(); ++row) {
    for (const Entry& entry : rows[row]) {
      const int unknown = entry.column % Body::kUnknowns;
      const bool isSize = unknown >= Body::kSizes;
      const int first = isSize ? entry.column : entry.column - unknown % Body::kTurns;
      std::copy_n(motion.begin() + first, isSize ? 1 : Body::kTurns, named.begin() + first);
    }
  }
  motion = std::move(named);
}

Freedom FreedomOf(Motion motion) {
  if (motion == Motion::Any) return Freedom::All;
  return motion == Motion::InLevel ? Freedom::InLevel : Freedom::Shifts;
}

// Of each body the line that it is; null where it is none.
std::vector<const Shape*> FindLines(const Component& component) {
  std::vector<const Shape*> lines(component.bodies.size());
  for (const Condition& condition : component.conditions) {
    for (const End& end : condition.ends) {
      if (end.body == End::kStill || end.place || end.start.type != G::Line) continue;
      if (component.bodies[end.body].rank == Rank::Edge) lines[end.body] = &end.start;
    }
  }
  return lines;
}

// A line has no place of its own, and the middle of its edge is another one after an edit. So it turns about its point
// that is nearest to the middle of the drawing halfway: on the way back that is the same one.
void MeasureFromMiddle(Component& component, const std::vector<const Shape*>& lines) {
  std::vector<Vec> places, ofLines;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (component.bodies[i].isNumber || StandsForOthers(component.bodies[i].rank)) continue;
    (lines[i] ? ofLines : places).push_back(component.bodies[i].centre + component.bodies[i].shift * 0.5);
  }
  if (places.empty()) places = ofLines;
  Vec middle;
  for (const Vec& place : places) middle = middle + place * (1.0 / places.size());
  double radius = 0;
  for (const Vec& place : places) radius = std::max(radius, 2 * Length(place - middle));
  component.radius = radius > Component::kLeastSize ? radius : 1;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (!lines[i]) continue;
    const Shape halfway = Moved(*lines[i], component.bodies[i].Halfway());
    component.bodies[i].TurnAbout(lines[i]->point + lines[i]->z * Dot(middle - halfway.point, halfway.z));
  }
}

// What the motion since the start has that changes nothing halfway.
std::vector<double> FindDetour(Component& component, Freedom freedom) {
  const auto reached = component.bodies;
  std::vector<double> motion(component.Columns());
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (!component.bodies[i].CanMove()) continue;
    Body start = reached[i];
    start.Rest();
    component.bodies[i] = reached[i].Halfway();
    const auto there = component.bodies[i].WayTo(reached[i], component.radius),
               back = component.bodies[i].WayTo(start, component.radius);
    std::ranges::transform(there, back, motion.begin() + i * Body::kUnknowns,
                           [&](double to, double from) { return (to - from) * reached[i].Weight(); });
  }
  const Rows rows = component.Linearise(freedom).rows;
  component.bodies = reached;
  LeaveNamed(rows, motion);
  return LeftFree(motion, rows, component.Weights());
}

// Takes the detours out of an answer, until nothing is left of them. Where that leads nowhere the answer stays.
State LeaveDetours(Component& component, Newton& newton, Freedom freedom) {
  constexpr int kMostSteps = 20;
  const auto lines = FindLines(component);
  auto nearest = component.bodies;
  std::vector<double> shortest;  // the detour there
  double share = 1;              // of it that the next step takes out, as the last one tells what that changes
  for (int step = 0; step < kMostSteps; ++step) {
    MeasureFromMiddle(component, lines);
    auto detour = FindDetour(component, freedom);
    if (LengthOf(detour) < kLinearTolerance) return State::Solved;
    if (step > 0) {
      std::vector<double> change(detour.size());
      std::ranges::transform(shortest, detour, change.begin(), std::minus());
      share *= Dot(shortest, change) / Dot(change, change);
      if (!(share > kLeastDetour && share < kMostDetour)) break;
    }
    if (step == 0 || LengthOf(detour) < LengthOf(shortest)) {
      nearest = component.bodies;
      shortest = std::move(detour);
    }
    component.Advance(nearest, shortest, -share);
    const State state = newton.Go(freedom);
    if (state == State::Aborted) return state;
    if (state == State::Failed) break;
  }
  component.bodies = nearest;
  return State::Solved;
}

}  // namespace

State GoStraight(Component& component, Newton& newton, Motion motion) {
  const auto answer = component.bodies;
  const double radius = component.radius, longest = LongestWay(component);
  const State state = LeaveDetours(component, newton, FreedomOf(motion));
  component.radius = radius;
  for (size_t i = 0; i < component.bodies.size(); ++i) component.bodies[i].TurnAbout(answer[i].centre);
  // Without detours nobody goes much farther: where one does, that is another answer, as a slot turned inside out.
  if (PowersOf(LongestWay(component), longest) > 0) component.bodies = answer;
  return state;
}

}  // namespace QS3X160000
