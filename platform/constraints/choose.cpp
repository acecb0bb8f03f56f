#include "constraints/choose.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <span>
#include <utility>

#include "constraints/answer.h"
#include "constraints/detours.h"
#include "constraints/figures.h"
#include "constraints/settle.h"
#include "constraints/starts.h"
#include "constraints/tries.h"

namespace QS3X160000 {
namespace {

using State = Component::State;
using Freedom = Component::Freedom;

struct Answer {
  Cost cost;
  Motion motion;
  bool areAlike;
  std::vector<Body> from, bodies;
};

// Round ends beside an edge that is edited, and what stands for them: they are as wide as it has left them room.
std::set<int> FindOpenEnds(const Component& component) {
  const auto& bodies = component.bodies;
  std::set<int> edited, open;
  for (int i = 0; i < static_cast<int>(bodies.size()); ++i) {
    if (bodies[i].isGiven) edited.insert(i);
  }
  for (const Condition& condition : component.conditions) {
    if (!condition.isDriving) continue;
    for (const End& end : condition.ends) edited.insert(end.body);
  }
  const auto forEachPair = [&](Form form, const auto& take) {
    for (const Condition& condition : component.conditions) {
      const bool isOne = condition.relation.form == form && condition.relation.value == 0;
      if (!condition.isHeld || !isOne || condition.ends.size() < 2) continue;
      for (const int i : {0, 1}) {
        if (condition.ends[i].body != End::kStill) take(condition.ends[i], condition.ends[1 - i]);
      }
    }
  };
  forEachPair(Form::Distance, [&](const End& end, const End& side) {
    const bool isOpen = bodies[end.body].isRoundEnd && !bodies[end.body].isFirmEnd;
    if (isOpen && side.start.type == G::Line && edited.contains(side.body)) open.insert(end.body);
  });
  forEachPair(Form::Coincident, [&](const End& other, const End& end) {
    if (bodies[other.body].rank == Rank::StandIn && open.contains(end.body)) open.insert(other.body);
  });
  return open;
}

// False when there is none that could change.
bool KeepSizes(std::vector<Body>& bodies, const std::set<int>& open) {
  bool holds = false;
  for (size_t at = 0; at < bodies.size(); ++at) {
    Body& body = bodies[at];
    if (body.isNumber || !body.CanMove() || open.contains(static_cast<int>(at))) continue;
    for (int i = 0; i < body.sizes; ++i) holds = !std::exchange(body.isHeld[i], true) || holds;
  }
  return holds;
}

// Whether no weight prefers one to another as it is.
bool AreAllAlike(const Component& component) {
  const auto haveOtherRanks = [](const Body& a, const Body& b) { return a.rank != b.rank; };
  return std::ranges::adjacent_find(component.bodies, haveOtherRanks) == component.bodies.end();
}

// Whether no motion would change what does not hold, nor any direction have to.
bool IsStuck(const Component& component) {
  const auto linear = component.Linearise(Freedom::All);
  for (int row = 0; row < linear.rows.Count(); ++row) {
    if (!linear.infos[row].holds && linear.rows[row].empty()) return component.Evaluate(Freedom::Turns).hold;
  }
  return false;
}

// What an answer leaves open; preference.h says why in this order.
State Settle(Component& component, const std::vector<Body>& start, const std::vector<Body>& from, Motion motion,
             const GoOn& goOn) {
  Newton newton(component, goOn);
  const auto move = [&] { return Move(component, newton, motion); };
  const bool isDrawing = motion > Motion::ShiftRound && IsDrawing(component);
  State state = isDrawing ? GoStraight(component, newton, motion) : State::Solved;
  if (state == State::Solved) state = HoldWhoNeedNotMove(component, from, move);
  if (state == State::Solved && isDrawing) state = KeepDirections(component, from, move);
  if (state == State::Solved && isDrawing) state = GoStraight(component, newton, motion);
  return state == State::Solved ? GoHome(component, newton, start) : state;
}

// Of all ways to begin the best answer counts. One that costs nothing but what was asked ends the search.
State MoveSimply(Component& component, const std::vector<Body>& start, const GoOn& goOn) {
  const std::set<int> open = FindOpenEnds(component);
  std::optional<Answer> best;
  bool haveFailed = false;
  for (const bool areAlike : {false, true}) {
    if (areAlike && (component.whole || AreAllAlike(component))) break;
    component.areAlike = areAlike;
    for (const auto& [motion, keepsSizes] : kTries) {
      if (component.onlyShifts && !(keepsSizes && motion <= Motion::Shift)) continue;
      component.bodies = start;
      if (keepsSizes && !KeepSizes(component.bodies, open) && !component.onlyShifts) continue;
      auto from = component.bodies;
      Newton newton(component, goOn);
      const State state = Move(component, newton, motion);
      if (state == State::Aborted) return state;
      if (state == State::Failed) {
        component.bodies = start;
        if (!std::exchange(haveFailed, true) && IsStuck(component)) return state;
        continue;
      }
      if (HasLostPiece(component)) continue;
      Cost cost = CostOf(component);
      cost.isChance = newton.hasChosenSide;
      if (!best || IsBetter(cost, best->cost)) {
        best = {cost, motion, areAlike, std::move(from), std::move(component.bodies)};
      }
      if (best->cost == Cost()) break;
    }
    if (best && best->cost == Cost()) break;
  }
  if (!best || (component.whole && best->cost != Cost())) {
    component.bodies = start;
    return State::Failed;
  }
  component.areAlike = best->areAlike;
  component.bodies = std::move(best->bodies);
  const State state = Settle(component, start, best->from, best->motion, goOn);
  // Who goes farther so that others stay does not stray.
  component.cost = CostOf(component);
  component.cost.isChance = best->cost.isChance;
  component.cost.far = std::min(component.cost.far, best->cost.far);
  return state;
}

// Sets out from where the bodies stand now.
State Move(Component& component, const GoOn& goOn) {
  const auto start = component.bodies;
  State state = MoveSimply(component, start, goOn);
  component.areAlike = false;
  Newton newton(component, goOn);
  if (state == State::Failed && !component.whole) {
    component.bodies = start;
    const auto conditions = component.conditions;
    if (TouchOnOneSide(component)) state = newton.Go(Freedom::All);
    if (state == State::Failed) component.conditions = conditions;
  }
  if (state == State::Failed && !component.whole) {
    component.bodies = start;
    if (newton.LeaveDeadCentre(Freedom::All)) state = newton.Go(Freedom::All);
  }
  return state;
}

}  // namespace

State Solve(Component& component, const GoOn& goOn) {
  component.cost = {};
  if (component.Evaluate().hold) {
    if (component.most) component.cost = CostOf(component);
    return State::Solved;
  }
  component.off = std::max(component.FindOff(), component.told);
  auto& bodies = component.bodies;
  const auto before = bodies;
  const bool haveSizes = StartSizes(component);
  StartRings(component);
  State state = goOn() ? State::Failed : State::Aborted;
  if (state == State::Failed && haveSizes) {
    const auto start = bodies;
    state = Move(component, goOn);
    Newton newton(component, goOn);
    if (state == State::Failed) {
      state = PutThroughPoints(component, newton, start, [&] { return Move(component, goOn); });
    }
  }
  for (size_t i = 0; i < bodies.size(); ++i) {
    std::ranges::copy(before[i].isHeld, bodies[i].isHeld);
    bodies[i].isStill = before[i].isStill;
    bodies[i].onlyShifts = before[i].onlyShifts;
    bodies[i].axes = before[i].axes;
  }
  if (state == State::Failed) {
    const auto infos = component.Linearise(Freedom::All).infos;
    const auto error = [](const Linearised::Info& info) { return std::abs(info.error); };
    component.worst = std::ranges::max_element(infos, {}, error)->condition;
  }
  for (auto& body : bodies) {
    if (state != State::Solved) body.Rest();
    if (!body.isGiven) body.Round();
  }
  return state;
}

// Each time the body sets out for its place, and the others hold it back no more than they must. Where it is to shift
// it turns only if it cannot get nearer otherwise.
State Approach(Component& component, int body, const Body& wanted, const GoOn& goOn) {
  constexpr int kMostSteps = 50, kMostHalvings = 5;
  constexpr double kAlike = 1e-12;  // of the model's size: what rounding makes of one place
  Newton newton(component, goOn);
  const double cost = component.CostOf(component.bodies[body]);
  bool canTurn = wanted.rotation != component.bodies[body].rotation;
  for (int step = 0; step < kMostSteps; ++step) {
    const auto reached = component.bodies;
    const auto way = component.bodies[body].WayTo(wanted, component.radius);
    std::vector<double> motion(component.Columns());
    const std::span own(motion.begin() + body * Body::kUnknowns, Body::kUnknowns);
    std::ranges::transform(way, own.begin(), [=](double part) { return part * cost; });
    Rows rows = component.Linearise(Freedom::All).rows;
    for (int i = Body::kTurns; i < Body::kSizes && !canTurn; ++i) {
      rows.Add(body * Body::kUnknowns + i, 1);
      rows.End();
    }
    std::ranges::copy(LeftFree(motion, rows, component.Costs()), motion.begin());
    if (LengthOf(own) < kLinearTolerance * cost) {
      if (step > 0 || canTurn) break;
      canTurn = true;
      continue;
    }

    bool isNearer = false;
    double part = 1;
    for (int i = 0; i <= kMostHalvings && !isNearer; ++i, part /= 2) {
      component.Advance(reached, motion, part);
      const State state = newton.Go(Freedom::All);
      if (state == State::Aborted) return state;
      isNearer =
          state == State::Solved && std::ranges::all_of(component.bodies, &Body::IsSound) &&
          LengthOf(component.bodies[body].WayTo(wanted, component.radius)) < LengthOf(way) + kAlike * component.radius;
    }
    if (isNearer) continue;
    component.bodies = reached;
    break;
  }
  return State::Solved;
}

}  // namespace QS3X160000
