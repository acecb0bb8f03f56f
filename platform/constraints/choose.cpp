#include "constraints/choose.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <utility>

#include "constraints/answer.h"
#include "constraints/detours.h"
#include "constraints/directions.h"
#include "constraints/figures.h"
#include "constraints/settle.h"
#include "constraints/starts.h"
#include "constraints/tries.h"

namespace QS3X160000 {
namespace {

using State = Component::State;
using Freedom = Component::Freedom;

// Round ends beside an edge that is edited, and what stands for them: they are as wide as it has left them room. So are
// fillets that run round something.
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
  std::map<int, int> rings;  // with how many faces they touch
  forEachPair(Form::Distance, [&](const End& end, const End&) { rings[end.body] += end.start.type == G::Torus; });
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld || condition.relation.form != Form::SecondSize) continue;
    if (rings[condition.ends[0].body] > 1) open.insert(condition.ends[0].body);
  }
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

// One solve at work on its copy of the problem.
class Search {
 public:
  Search(Component& component, const Terms& terms, const GoOn& goOn)
      : component_(component), terms_(terms), goOn_(goOn) {}

  State Run();
  const Account& Found() const { return account_; }

 private:
  // A way to begin, and where it leads.
  struct Proposal {
    Cost cost;
    Motion motion;
    double needed;  // how far the farthest has to go
    std::vector<Body> from, bodies;
  };

  State Move();
  State MoveSimply(const std::vector<Body>& start);
  State Propose(const std::vector<Body>& start, Best<Proposal>& best);
  State Settle(const std::vector<Body>& start, const Proposal& proposal);
  State MoveAs(Motion motion, Newton& newton) {
    return QS3X160000::Move(component_, newton, motion, terms_.whole ? *terms_.whole : component_);
  }

  Component& component_;
  const Terms& terms_;
  const GoOn& goOn_;
  Account account_;
  bool isHopeless_ = false;  // wherever it sets out from
};

// What a proposal leaves open; preference.h says why in this order.
State Search::Settle(const std::vector<Body>& start, const Proposal& proposal) {
  if (HasTurnedAsOne(component_)) return State::Solved;  // it leaves nothing open
  const Motion motion = proposal.motion;
  Newton newton(component_, goOn_);
  const bool isDrawing = motion > Motion::ShiftRound && IsDrawing(component_);
  const auto move = [&] {
    const State state = MoveAs(motion, newton);
    const bool isDetour = isDrawing && motion == Motion::TurnThenShift && state == State::Solved;
    return isDetour ? GoStraight(component_, newton, motion) : state;
  };
  State state = isDrawing ? GoStraight(component_, newton, motion) : State::Solved;
  if (state == State::Solved) state = HoldWhoNeedNotMove(component_, proposal.from, account_.off, move);
  if (state == State::Solved && isDrawing) state = KeepDirections(component_, proposal.from, account_.off, move);
  if (state == State::Solved && isDrawing) state = GoStraight(component_, newton, motion);
  return state == State::Solved ? GoHome(component_, newton, start) : state;
}

// Goes through the ways to begin until one costs nothing but what was asked. Failed when none can lead anywhere.
State Search::Propose(const std::vector<Body>& start, Best<Proposal>& best) {
  const std::set<int> open = FindOpenEnds(component_);
  bool haveFailed = false;
  for (const bool haveRanks : {true, false}) {
    if (!haveRanks && (terms_.whole || AreAllAlike(component_))) break;
    for (const auto& [motion, keepsSizes] : kTries) {
      if (terms_.onlyShifts && !(keepsSizes && motion <= Motion::ShiftAsOne)) continue;
      component_.bodies = start;
      for (Body& body : component_.bodies) body.hasNoRank = !haveRanks;
      if (keepsSizes && !KeepSizes(component_.bodies, open) && !terms_.onlyShifts) continue;
      auto from = component_.bodies;
      Newton newton(component_, goOn_);
      const State state = MoveAs(motion, newton);
      if (state == State::Aborted) return state;
      if (state == State::Failed) {
        component_.bodies = start;
        if (std::exchange(haveFailed, true)) continue;
        isHopeless_ = DoDirectionsContradict(component_);
        if (isHopeless_ || IsStuck(component_)) return state;
        continue;
      }
      if (HasLostPiece(component_)) continue;
      account_.isChance = newton.hasChosenSide;
      // What hangs on something that turns about its joints has to go as far as that takes it.
      const bool isTakenAlong =
          motion == Motion::TurnThenShift && !component_.pivots.empty() && !CountSlides(component_);
      account_.needed = isTakenAlong ? std::max(account_.off, LongestWay(component_)) : account_.off;
      best.Offer({CostOf(component_, account_), motion, account_.needed, std::move(from), component_.bodies});
      if (best->cost.IsNothingButJoints()) return State::Solved;
    }
  }
  return State::Solved;
}

// Of all ways to begin the best answer counts.
State Search::MoveSimply(const std::vector<Body>& start) {
  Best<Proposal> best;
  account_ = {.off = account_.off, .needed = account_.off, .follows = terms_.follows, .joints = terms_.joints};
  const State proposed = Propose(start, best);
  if (proposed == State::Aborted) return proposed;
  const bool serves = proposed == State::Solved && best && (!terms_.whole || best->cost.IsNothingButJoints());
  if (!serves) {
    component_.bodies = start;
    return State::Failed;
  }
  component_.bodies = std::move(best->bodies);
  // Who goes farther so that others stay does not stray.
  account_.longest = LongestWay(component_);
  account_.needed = best->needed;
  account_.isChance = best->cost.isChance;
  const State state = Settle(start, *best);
  for (Body& body : component_.bodies) body.hasNoRank = false;
  return state;
}

// Sets out from where the bodies stand now.
State Search::Move() {
  const auto start = component_.bodies;
  State state = MoveSimply(start);
  if (state != State::Failed || terms_.whole || isHopeless_) return state;
  // What is found now is the only answer there is.
  account_ = {.off = account_.off, .isOnlyOne = true, .joints = terms_.joints};
  Newton newton(component_, goOn_);
  const auto conditions = component_.conditions;
  if (TouchOnOneSide(component_)) state = newton.Go(Freedom::All);
  if (state != State::Failed) return state;
  component_.conditions = conditions;
  component_.bodies = start;
  return newton.LeaveDeadCentre(Freedom::All) ? newton.Go(Freedom::All) : State::Failed;
}

State Search::Run() {
  account_.off = std::max(component_.FindOff(), terms_.told);
  const bool haveSizes = StartSizes(component_);
  StartRings(component_);
  LeaveCentres(component_);
  account_.off = std::max(account_.off, FindTurnedWay(component_));
  if (!goOn_()) return State::Aborted;
  if (!haveSizes) return State::Failed;
  const auto start = component_.bodies;
  const State state = Move();
  if (state != State::Failed || isHopeless_) return state;
  Newton newton(component_, goOn_);
  return PutThroughPoints(component_, newton, start, [&] { return Move(); });
}

// The part of a step that turns nobody far. More of it could turn a crank over its dead centre.
double FindCarefulPart(const Component& component, std::span<const double> step) {
  constexpr double kFar = 0.5;
  double farthest = kFar;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    const Body& body = component.bodies[i];
    const auto turn = step.subspan(i * Body::kUnknowns + Body::kTurns, Body::kSizes - Body::kTurns);
    if (body.CanMove()) farthest = std::max(farthest, LengthOf(turn) / body.Weight() / component.radius);
  }
  return kFar / farthest;
}

}  // namespace

Answer Solve(Component problem, const Terms& terms, const GoOn& goOn) {
  Answer answer{.component = std::move(problem), .account = {.follows = terms.follows, .joints = terms.joints}};
  Component& component = answer.component;
  if (component.Evaluate().hold) {
    answer.state = State::Solved;
    answer.account.off = answer.account.needed = terms.told;
    answer.account.isOnlyOne = !terms.follows;
    answer.cost = CostOf(component, answer.account);
    return answer;
  }
  auto& bodies = component.bodies;
  const auto before = bodies;
  Search search(component, terms, goOn);
  answer.state = search.Run();
  answer.account = search.Found();
  for (size_t i = 0; i < bodies.size(); ++i) {
    std::ranges::copy(before[i].isHeld, bodies[i].isHeld);
    bodies[i].isStill = before[i].isStill;
    bodies[i].onlyShifts = before[i].onlyShifts;
    bodies[i].hasNoRank = before[i].hasNoRank;
    bodies[i].axes = before[i].axes;
  }
  if (answer.state == State::Failed) {
    const auto infos = component.Linearise(Freedom::All).infos;
    const auto error = [](const Linearised::Info& info) { return std::abs(info.error); };
    component.worst = std::ranges::max_element(infos, {}, error)->condition;
  }
  for (auto& body : bodies) {
    if (answer.state != State::Solved) body.Rest();
    if (!body.isGiven) body.Round();
  }
  if (answer.state == State::Solved) answer.cost = CostOf(component, answer.account);
  return answer;
}

// Each time the body sets out for its place, and the others hold it back no more than they must. Where it is to shift
// it turns only if it cannot get nearer otherwise.
State Approach(Component& component, int body, const Body& wanted, bool isPlaceAll, const GoOn& goOn) {
  constexpr int kMostSteps = 50, kMostHalvings = 5;
  constexpr double kAlike = 1e-12;  // of the model's size: what rounding makes of one place
  Newton newton(component, goOn);
  const double cost = component.bodies[body].Weight();
  bool canTurn = isPlaceAll || wanted.rotation != component.bodies[body].rotation;
  const auto findWay = [&] {
    auto way = component.bodies[body].WayTo(wanted, component.radius);
    if (isPlaceAll) std::fill(way.begin() + Body::kTurns, way.begin() + Body::kSizes, 0);
    return way;
  };
  // What is dragged is so dear that it would rather leave its relations a little off than come back to them.
  const auto settle = [&] {
    const bool hadNoRank = std::exchange(component.bodies[body].hasNoRank, true);
    const State state = newton.Go(Freedom::All);
    component.bodies[body].hasNoRank = hadNoRank;
    return state;
  };
  for (int step = 0; step < kMostSteps; ++step) {
    const auto reached = component.bodies;
    const auto way = findWay();
    std::vector<double> motion(component.Columns());
    const std::span own(motion.begin() + body * Body::kUnknowns, Body::kUnknowns);
    std::ranges::transform(way, own.begin(), [=](double part) { return part * cost; });
    Rows rows = component.Linearise(Freedom::All).rows;
    for (int i = Body::kTurns; i < Body::kSizes && !canTurn; ++i) {
      rows.Add(body * Body::kUnknowns + i, 1);
      rows.End();
    }
    std::ranges::copy(LeftFree(motion, rows, component.Weights()), motion.begin());
    if (LengthOf(own) < kLinearTolerance * cost) {
      if (step > 0 || canTurn) break;
      canTurn = true;
      continue;
    }

    bool isNearer = false;
    double part = FindCarefulPart(component, motion);
    for (int i = 0; i <= kMostHalvings && !isNearer; ++i, part /= 2) {
      component.Advance(reached, motion, part);
      const State state = settle();
      if (state == State::Aborted) return state;
      isNearer = state == State::Solved && std::ranges::all_of(component.bodies, &Body::IsSound) &&
                 LengthOf(findWay()) < LengthOf(way) + kAlike * component.radius;
    }
    if (isNearer) continue;
    component.bodies = reached;
    break;
  }
  return State::Solved;
}

}  // namespace QS3X160000
