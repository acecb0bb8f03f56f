#include "constraints/settle.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <utility>

#include "constraints/answer.h"
#include "constraints/figures.h"
#include "constraints/fornow.h"
#include "constraints/limits.h"

namespace QS3X160000 {
namespace {

using State = Component::State;
using Freedom = Component::Freedom;

constexpr double kEqual = 1 + 1e-6;  // times as much, for rounding

// Where something new is to hold between a hole or boss by itself and others that hang together, it goes to them: the
// round corner of a plate would take the walls along. Only those that `count` are things of the model.
std::vector<size_t> FindWhoAreFollowed(const std::vector<Condition>& conditions, const std::vector<Body>& bodies,
                                       const std::vector<bool>& count) {
  const auto hasMoved = [&](const End& end) { return end.body != End::kStill && bodies[end.body].Moves(); };
  const auto isNew = [&](const Condition& condition) {
    return condition.isHeld && condition.isBroken && std::ranges::count_if(condition.ends, hasMoved) > 1;
  };
  if (std::ranges::none_of(conditions, isNew)) return {};

  std::vector<size_t> leaders(bodies.size());
  std::iota(leaders.begin(), leaders.end(), 0);
  const auto leaderOf = [&](size_t body) {
    while (leaders[body] != body) body = leaders[body] = leaders[leaders[body]];
    return body;
  };
  const auto listLeaders = [&](const Condition& condition) {
    std::set<size_t> listed;
    const auto add = [&](const Measure& measure) {
      for (const End& end : measure.ends) {
        if (hasMoved(end)) listed.insert(leaderOf(end.body));
      }
    };
    add(condition);
    for (const auto& term : condition.terms) add(term.measure);
    return listed;
  };
  for (const Condition& condition : conditions) {
    if (!condition.isHeld || condition.isBroken) continue;
    const auto joined = listLeaders(condition);
    for (const size_t leader : joined) leaders[leader] = *joined.begin();
  }
  std::map<size_t, std::vector<size_t>> groups;
  for (size_t i = 0; i < bodies.size(); ++i) {
    if (count[i]) groups[leaderOf(i)].push_back(i);
  }
  std::set<size_t> followed;
  for (const Condition& condition : conditions) {
    if (!isNew(condition)) continue;
    const auto apart = listLeaders(condition);
    const bool hasLoner = std::ranges::any_of(apart, [&](size_t leader) {
      const auto& group = groups[leader];
      return group.size() == 1 && bodies[group[0]].sizes > 0;
    });
    for (const size_t leader : apart) {
      if (hasLoner && groups[leader].size() > 1) followed.insert(groups[leader].begin(), groups[leader].end());
    }
  }
  return {followed.begin(), followed.end()};
}

// Drawn circles on which nothing lies but one corner, that nobody else holds or drives: it goes along.
std::set<size_t> FindWholeCircles(const Component& component) {
  std::map<int, std::set<int>> corners;  // of each circle
  std::map<int, std::set<int>> tied;     // of each body, what else can move
  std::set<int> driven;
  for (const Condition& condition : component.conditions) {
    if (!condition.isHeld) continue;
    std::set<int> moving;
    const auto add = [&](const Measure& measure) {
      for (const End& end : measure.ends) {
        if (end.body != End::kStill && !StandsForOthers(component.bodies[end.body].rank)) moving.insert(end.body);
      }
    };
    add(condition);
    for (const auto& term : condition.terms) add(term.measure);
    for (const int body : moving) tied[body].insert(moving.begin(), moving.end());
    if (condition.isDriving) driven.insert(moving.begin(), moving.end());
    const auto& ends = condition.ends;
    if (condition.relation.form != Form::Coincident || moving.size() != 2) continue;
    for (const int i : {0, 1}) {
      if (ends[i].start.type == G::Circle && ends[1 - i].start.type == G::Point)
        corners[ends[i].body].insert(ends[1 - i].body);
    }
  }
  std::set<size_t> whole;
  for (const auto& [circle, on] : corners) {
    const int corner = *on.begin();
    const bool isFree =
        component.bodies[corner].rank == Rank::Corner && !component.bodies[corner].isGiven && !driven.contains(corner);
    if (on.size() == 1 && isFree && tied[corner].size() == 2 && component.bodies[circle].rank == Rank::Edge)
      whole.insert(circle);
  }
  return whole;
}

// Where the motion leaves a choice to what is round. Between sides that taper it grows as it goes along, and a solve
// has it do some of both: it belongs where it was, as does a whole circle. Between others that are round and shift
// alike, as the end of a curved slot, it belongs where it was beside them. An arc of a drawing has no home: its corners
// would run along.
std::map<size_t, Vec> FindHomes(const Component& component, const std::vector<Body>& start) {
  std::map<size_t, Vec> homes;
  const std::set<size_t> circles = FindWholeCircles(component);
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (!component.bodies[i].CanMove() || component.bodies[i].shift == start[i].shift) continue;
    const bool isBetween =
        IsResized(component.bodies[i]) && (component.bodies[i].rank != Rank::Edge || component.bodies[i].isRoundEnd);
    if (isBetween || circles.contains(i)) homes[i] = start[i].shift;
  }
  std::map<int, std::set<int>> beside;  // what touches each round face
  const auto isRound = [](const End& end) { return end.start.type == G::Cylinder; };
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    const bool areTouching = condition.relation.form == Form::Distance && condition.relation.value == 0;
    if (!condition.isHeld || !areTouching || ends.size() != 2) continue;
    for (const int i : {0, 1})
      if (isRound(ends[i])) beside[ends[i].body].insert(isRound(ends[1 - i]) ? ends[1 - i].body : End::kStill);
  }
  for (const auto& [own, others] : beside) {
    const bool isFree = own != End::kStill && component.bodies[own].CanMove() &&
                        TurnOf(component, component.bodies[own]) < kLinearTolerance && !homes.contains(own) &&
                        component.bodies[own].rank == Rank::Face;
    if (!isFree || others.size() < 2 || others.contains(End::kStill)) continue;
    const Vec& shift = component.bodies[*others.begin()].shift;
    const bool areAlike = std::ranges::all_of(others, [&](int other) {
      return TurnOf(component, component.bodies[other]) < kLinearTolerance &&
             Length(component.bodies[other].shift - shift) < kLinearTolerance;
    });
    if (areAlike && Length(component.bodies[own].shift - shift) > kLinearTolerance) homes[own] = shift;
  }
  return homes;
}

// Who could do without moving, or without turning, as long as those do that are held or went less. Equals do as one,
// and nobody else begins to turn for that: the least turn would take others far. The one that went least comes first.
// So do images of each other: when their mirror moves and one of them stays, the other goes twice as far.
std::vector<size_t> FindNeedless(const Component& component, const std::vector<size_t>& held, std::vector<size_t> moved,
                                 const std::function<double(size_t)>& wayOf, bool onlyTurns) {
  if (moved.empty()) return {};
  std::vector<double> ways(component.bodies.size());
  for (const size_t i : moved) ways[i] = wayOf(i);
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    const bool areImages = condition.isHeld && condition.relation.form == Form::Symmetric &&
                           ends[0].body != End::kStill && ends[1].body != End::kStill;
    if (areImages) ways[ends[0].body] = ways[ends[1].body] = std::max(ways[ends[0].body], ways[ends[1].body]);
  }
  std::ranges::sort(moved, {}, [&](size_t i) { return ways[i]; });
  Component unweighted = component;
  for (Body& body : unweighted.bodies) {
    body.hasNoRank = true;
    body.onlyShifts = body.onlyShifts || body.rotation == Rotation();
  }
  const Rows rows = unweighted.Linearise(Freedom::All).rows;
  std::vector<int> still(rows.Count());
  std::iota(still.begin(), still.end(), 0);
  RowBasis basis(rows, std::move(still), component.Columns());
  const auto [first, end] = onlyTurns ? std::pair(Body::kTurns, Body::kSizes) : std::pair(0, Body::kUnknowns);
  const auto canGoBack = [&, first = first, end = end](size_t i) {
    Body start = component.bodies[i];
    start.Rest();
    const auto way = component.bodies[i].WayTo(start, component.radius);
    for (int unknown = first; unknown < end; ++unknown) {
      const Entry entry{.column = static_cast<int>(i) * Body::kUnknowns + unknown, .value = 1};
      if (basis.Add({&entry, 1}, way[unknown]) == RowBasis::Answer::Contradictory) return false;
    }
    return true;
  };
  std::ranges::for_each(held, canGoBack);
  std::vector<size_t> needless;
  for (auto next = moved.begin(); next != moved.end();) {
    const auto last = std::find_if(next, moved.end(), [&](size_t i) { return ways[i] > ways[*next] * kEqual; });
    basis.Mark();
    if (std::all_of(next, last, canGoBack)) {
      needless.insert(needless.end(), next, last);
    } else {
      basis.Restore();
    }
    next = last;
  }
  return needless;
}

// Planes that have moved though something round could slide along them and keep its size, as the fillet of a corner
// whose other side is edited. Who is asked to move himself takes them along.
std::vector<size_t> FindSidesOfCorners(const Component& component) {
  std::vector<bool> areAsked(component.bodies.size());
  const auto isAsked = [&](const End& end) { return end.body != End::kStill && areAsked[end.body]; };
  const auto ask = [&](const auto& asks) {
    bool isAnyNew = false;
    for (const Condition& condition : component.conditions) {
      if (!condition.isHeld || !asks(condition)) continue;
      for (const End& end : condition.ends) {
        if (end.body != End::kStill && !areAsked[end.body]) areAsked[end.body] = isAnyNew = true;
      }
    }
    return isAnyNew;
  };
  ask([](const Condition& condition) { return condition.isDriving || condition.isBroken; });
  // So is an eye by its bore, also where a hub stands between.
  const auto isCarried = [&](const Condition& condition) {
    return condition.relation.form == Form::Concentric && std::ranges::any_of(condition.ends, isAsked);
  };
  while (ask(isCarried)) continue;
  const auto hasFollowed = [&](const End& end) {
    if (end.body == End::kStill || isAsked(end)) return false;
    const Body& body = component.bodies[end.body];
    return body.rank == Rank::Face && body.CanMove() && body.Moves();
  };
  std::set<size_t> sides;
  for (const Condition& condition : component.conditions) {
    const auto& ends = condition.ends;
    const bool areTouching = condition.relation.form == Form::Distance && condition.relation.value == 0;
    if (!condition.isHeld || !areTouching || ends.size() != 2 || !std::ranges::all_of(ends, hasFollowed)) continue;
    for (const int i : {0, 1}) {
      const Body& corner = component.bodies[ends[i].body];
      const bool slides = HasAxis(ends[i].start.type) && corner.RoundsCorner() && !IsResized(corner);
      if (slides && ends[1 - i].start.type == G::Plane) sides.insert(ends[1 - i].body);
    }
  }
  return {sides.begin(), sides.end()};
}

// An answer, until another one that costs no more takes its place. All are measured by how far the first one goes.
class Standing {
 public:
  Standing(const Component& component, double off)
      : account_{.off = off, .needed = std::max(LongestWay(component), off), .isOfMotions = true} {
    best_.Offer({CostOf(component, account_), component.bodies});
  }

  // To where the component is now. Else that goes back.
  bool GivesWay(State state, Component& component, bool isAnyWay = false) {
    const bool serves = state == State::Solved && !HasLostPiece(component);
    account_.isAnyWay = isAnyWay;
    if (serves && best_.OfferLast({CostOf(component, account_), component.bodies})) return true;
    component.bodies = best_->bodies;
    return false;
  }

 private:
  struct Answer {
    Cost cost;
    std::vector<Body> bodies;
  };
  Account account_;
  Best<Answer> best_;
};

}  // namespace

State HoldWhoNeedNotMove(Component& component, const std::vector<Body>& start, double off,
                         const std::function<State()>& move) {
  for (Body& body : component.bodies) {
    if (!body.isGiven) body.Round();  // who only moves by rounding does not count
  }
  const auto answer = component.bodies;
  Standing standing(component, off);
  std::vector<size_t> resized, numbers, hinges, edges, shares;
  for (size_t i = 0; i < answer.size(); ++i) {
    const double way = WayOf(component, answer[i]);
    if (IsResized(start[i])) resized.push_back(i);
    if (!start[i].CanMove() || start[i].Moves()) continue;
    if (answer[i].isNumber && answer[i].size[0] != 0) {
      numbers.push_back(i);
    } else if (answer[i].rank == Rank::Edge) {
      edges.push_back(i);
    } else if (answer[i].rank == Rank::Frame && way > 0) {
      hinges.push_back(i);
    } else if (answer[i].rank > Rank::Edge && way > 0 && way < kNeedless * off) {
      shares.push_back(i);
    }
  }
  std::vector<bool> count;
  for (size_t i = 0; i < answer.size(); ++i) count.push_back(!start[i].Moves() && WayOf(component, answer[i]) > 0);
  std::vector<size_t> followed = FindWhoAreFollowed(component.conditions, answer, count);
  const auto wayOf = [&](size_t i) { return WayOf(component, answer[i]); };
  // Who can do without depends on who is held: beside an arc that stays its lines may have to move.
  const auto hold = [&](const std::vector<size_t>& own) {
    const std::vector<size_t>* const groups[] = {&followed, &resized, &hinges, &numbers, &own};
    for (const auto* const held : groups) {
      if (held->empty() && held != &own) continue;
      auto still = FindNeedless(component, *held, edges, wayOf, false);
      still.insert(still.end(), own.begin(), own.end());
      still.insert(still.end(), held->begin(), held->end());
      if (held != &numbers && std::ranges::none_of(still, wayOf)) continue;
      component.bodies = start;
      for (const size_t i : still) component.bodies[i].isStill = true;
      const State state = move();
      if (state == State::Aborted) return state;
      if (standing.GivesWay(state, component)) return state;
    }
    return State::Pending;
  };
  // The others may have to go their little way.
  const auto holdSome = [&](const std::vector<size_t>& own) {
    if (own.size() < 2) return State::Pending;
    const std::vector<size_t> some = FindNeedless(component, {}, own, wayOf, false);
    return some.empty() || some.size() == own.size() ? State::Pending : hold(some);
  };
  const std::vector<size_t> sides = FindSidesOfCorners(component);
  std::vector<size_t> both = shares;
  both.insert(both.end(), sides.begin(), sides.end());
  State state = sides.empty() ? State::Pending : hold(both);
  if (state == State::Pending) state = hold(shares);
  if (state == State::Pending) state = holdSome(shares);
  if (state == State::Pending) state = holdSome(sides);
  return state == State::Aborted ? state : State::Solved;
}

State KeepDirections(Component& component, std::vector<Body> start, double off, const std::function<State()>& move) {
  const auto turnOf = [&component](size_t i) { return TurnOf(component, component.bodies[i]); };
  std::vector<size_t> turned;
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    if (component.bodies[i].rank == Rank::Edge && component.bodies[i].CanMove() && turnOf(i) > kLinearTolerance)
      turned.push_back(i);
  }
  if (turned.empty()) return State::Solved;
  const auto needless = FindNeedless(component, {}, turned, turnOf, true);
  if (needless.empty()) return State::Solved;
  Standing standing(component, off);
  for (size_t i = 0; i < start.size(); ++i) start[i].isStill = component.bodies[i].isStill;
  for (const size_t i : needless) start[i].onlyShifts = true;
  component.bodies = start;
  const State state = move();
  if (state == State::Aborted) return state;
  standing.GivesWay(state, component, needless.size() == turned.size());  // where none has to turn, none does
  return State::Solved;
}

State GoHome(Component& component, Newton& newton, const std::vector<Body>& start) {
  const auto homes = FindHomes(component, start);
  if (homes.empty()) return State::Solved;
  // A step takes a cone that opens only a part of the way.
  const auto isCone = [&](const auto& home) { return component.bodies[home.first].isFirstAngle; };
  const int mostSteps = std::ranges::any_of(homes, isCone) ? 20 : 5;
  const Rank follower = IsDrawing(component) ? Rank::Place : Rank::Edge;  // the edges of a face go with it
  const ForNow areStill(component.bodies, &Body::isStill);
  for (size_t i = 0; i < component.bodies.size(); ++i) {
    component.bodies[i].isStill =
        component.bodies[i].isStill || (!homes.contains(i) && component.bodies[i].rank > follower);
  }
  State state = State::Solved;
  for (int step = 0; step < mostSteps && state == State::Solved; ++step) {
    const auto reached = component.bodies;
    std::vector<double> motion(component.Columns());
    for (const auto& [i, shift] : homes) {
      Body home = component.bodies[i];
      home.shift = shift;
      const auto way = component.bodies[i].WayTo(home, component.radius);
      std::ranges::transform(way, motion.begin() + i * Body::kUnknowns,
                             [&](double part) { return part * component.bodies[i].Weight(); });
    }
    motion = LeftFree(motion, component.Linearise(Freedom::Shifts).rows, component.Weights());
    if (LengthOf(motion) < kLinearTolerance) break;
    component.Advance(reached, motion, 1);
    state = newton.Go(Freedom::Shifts);
    if (state != State::Solved) component.bodies = reached;
  }
  return state == State::Aborted ? state : State::Solved;
}

}  // namespace QS3X160000
