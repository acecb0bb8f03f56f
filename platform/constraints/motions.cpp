#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <set>
#include <span>
#include <utility>

#include "constraints/component.h"
#include "constraints/figures.h"

// The motions that a solve tries, in the order of preference.
namespace QS3X160000 {
namespace {

// False when there is none that could change.
bool KeepSizes(std::vector<Body>& bodies) {
  bool holds = false;
  for (Body& body : bodies) {
    if (body.isNumber || !body.CanMove()) continue;
    for (int i = 0; i < body.sizes; ++i) holds = !std::exchange(body.isHeld[i], true) || holds;
  }
  return holds;
}

bool IsResized(const Body& body) {
  return body.CanMove() && !body.isNumber && (body.size[0] != 0 || body.size[1] != 0);
}

// What is said for now of each body or condition ends with this.
template <class T>
class ForNow {
 public:
  ForNow(std::vector<T>& all, bool T::*said) : all_(all), said_(said) {
    for (const T& one : all) before_.push_back(one.*said);
  }
  ~ForNow() {
    for (size_t i = 0; i < all_.size(); ++i) all_[i].*said_ = before_[i];
  }
  ForNow(const ForNow&) = delete;
  ForNow& operator=(const ForNow&) = delete;

 private:
  std::vector<T>& all_;
  bool T::*said_;
  std::vector<bool> before_;
};

constexpr double kEqual = 1 + 1e-6;  // times as much, for rounding

// The same plane, axis or middle.
bool AreOne(const Shape& a, const Shape& b) {
  using enum QS3X_QSN3_g_type;
  if (a.type != b.type) return false;
  const Vec apart = b.point - a.point;
  if (a.type != Plane && !IsLineLike(a.type)) return Length(apart) < kLinearTolerance;
  const double off = a.type == Plane ? std::abs(Dot(apart, a.z)) : Length(Cross(apart, a.z));
  return off < kLinearTolerance && Length(Cross(a.z, b.z)) < kAlike;
}

bool AreBothPlanes(const std::vector<End>& ends) {
  constexpr auto kPlane = QS3X_QSN3_g_type::Plane;
  return ends[0].start.type == kPlane && ends[1].start.type == kPlane;
}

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

Component::Freedom FreedomOf(Motion motion) {
  if (motion == Motion::Any) return Component::Freedom::All;
  return motion == Motion::InLevel ? Component::Freedom::InLevel : Component::Freedom::Shifts;
}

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

// A number that is the same for them, and hardly ever for others.
double KeyOf(const Shape& shape) {
  const double along = Dot(shape.point, shape.z);
  if (shape.type == QS3X_QSN3_g_type::Plane) return std::abs(along);
  return Dot(IsLineLike(shape.type) ? shape.point - shape.z * along : shape.point, {0.479, 0.623, 0.618});
}

}  // namespace

// A drawn edge that gets longer need not move for that.
Component::State Component::SlideCorners(const GoOn& goOn) {
  if (std::ranges::none_of(bodies_, [](const Body& body) { return body.rank == Rank::Corner; })) return State::Failed;
  const ForNow areStill(bodies_, &Body::isStill);
  for (Body& body : bodies_) body.isStill = body.isStill || body.rank >= Rank::Edge;
  return Iterate(Freedom::Shifts, goOn);
}

// What got another size finds its place among all others, once those have theirs. The edges of a face go with it, as
// does the axis of a bend.
Component::State Component::ShiftResized(bool isRoundFree, const GoOn& goOn) {
  if (std::ranges::none_of(bodies_, IsResized)) return State::Failed;
  const bool isFace =
      std::ranges::any_of(bodies_, [](const Body& body) { return IsResized(body) && body.rank == Rank::Face; });
  std::vector<bool> areFree;
  for (const Body& body : bodies_) {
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
    const ForNow areStill(bodies_, &Body::isStill);
    const ForNow areHeld(conditions_, &Condition::isHeld);
    for (size_t i = 0; i < bodies_.size(); ++i) bodies_[i].isStill = bodies_[i].isStill || areFree[i] != isLater;
    for (Condition& condition : conditions_) {
      condition.isHeld = condition.isHeld && (isLater || !touchesFree(condition));
    }
    const bool isInPlace = !isLater && Evaluate(Freedom::Shifts).hold;
    return isInPlace ? State::Solved : Iterate(Freedom::Shifts, goOn);
  };
  const State state = shift(false);
  return state == State::Solved ? shift(true) : state;
}

double Component::TurnOf(const Body& body) const { return Length(TurnBetween({}, body.rotation)) / 4 * radius_; }

// How far it goes, and how much it grows.
double Component::WayOf(const Body& body) const {
  if (body.isNumber || StandsForOthers(body.rank)) return 0;
  const double sizes = std::abs(body.size[0]) * (body.isFirstAngle ? radius_ / 2 : 1) + std::abs(body.size[1]);
  return Length(body.shift) + TurnOf(body) + sizes;
}

// An edge may turn about its end, and the centre of an arc that is bent may lie anywhere.
double Component::LongestWay() const {
  double longest = 0;
  for (const Body& body : bodies_) {
    if (body.CanMove() && !body.canInvert)
      longest = std::max(longest, WayOf(body) - (body.rank == Rank::Edge ? TurnOf(body) : 0));
  }
  return longest;
}

// Whether it touches two flat sides that only shift.
bool Component::IsBetweenSides(size_t round) const {
  std::set<const QS3X_g_node*> sides;
  bool haveTurned = false;
  for (const Condition& condition : conditions_) {
    const auto& [relation, ends] = static_cast<const Measure&>(condition);
    if (!condition.isHeld || relation.form != Form::Distance || relation.value != 0) continue;
    for (const int i : {0, 1}) {
      const End& side = ends[1 - i];
      const bool isFlat = side.start.type == G::Line || side.start.type == G::Plane;
      if (ends[i].body != static_cast<int>(round) || !isFlat) continue;
      sides.insert(side.node);
      haveTurned = haveTurned || Length(Cross(Now(side).z, side.start.z)) > kAlike;
    }
  }
  return sides.size() > 1 && !haveTurned;
}

// The same where only its ends are known to lie on them, and it ran smoothly into both. Sides that have passed each
// other leave no room for it, and nothing else gives way for that.
bool Component::EndsOnSides(size_t round) const {
  std::map<const QS3X_g_node*, const End*> corners;  // each with the round edge that ends there
  std::set<const QS3X_g_node*> sides;
  const auto forEachPair = [this](const auto& take) {
    for (const Condition& condition : conditions_) {
      if (!condition.isHeld || condition.relation.form != Form::Coincident || condition.ends.size() != 2) continue;
      for (const int i : {0, 1}) take(condition.ends[i], condition.ends[1 - i]);
    }
  };
  forEachPair([&](const End& end, const End& corner) {
    if (end.body == static_cast<int>(round) && corner.start.type == G::Point) corners[corner.node] = &end;
  });
  forEachPair([&](const End& corner, const End& side) {
    const auto known = corners.find(corner.node);
    if (known == corners.end() || side.start.type != G::Line) return;
    const Shape& arc = known->second->start;
    const double apart = Length(Cross(arc.point - side.start.point, side.start.z));
    const bool wasSmooth = std::abs(apart - arc.a) < kNearby;
    const bool hasTurned = Length(Cross(Now(side).z, side.start.z)) > kAlike;
    if (wasSmooth && !hasTurned) sides.insert(side.node);
  });
  return sides.size() > 1;
}

// Whether its size is told, or it fits between such sides. Where these tip, it gets small for them.
bool Component::IsMeantSmall(size_t round) const {
  return IsBetweenSides(round) || EndsOnSides(round) ||
         std::ranges::any_of(conditions_, [=](const Condition& condition) {
           return condition.isHeld && condition.relation.form == Form::FirstSize &&
                  condition.ends[0].body == static_cast<int>(round);
         });
}

std::vector<size_t> Component::ListWithered() const {
  std::vector<size_t> withered;
  for (size_t i = 0; i < bodies_.size(); ++i) {
    const Body& body = bodies_[i];
    const bool isRound =
        body.CanMove() && body.sizes > 0 && !body.isFirstAngle && !body.canInvert && !StandsForOthers(body.rank);
    if (isRound && body.size[0] < body.least[0] * (1 - 1 / kFarther) && !IsMeantSmall(i)) withered.push_back(i);
  }
  return withered;
}

// Of those that keep their size.
double Component::LongestWayOfOthers(const std::vector<Body>& start) const {
  double longest = 0;
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (bodies_[i].CanMove() && !IsResized(start[i])) longest = std::max(longest, WayOf(bodies_[i]));
  }
  return longest;
}

bool Component::LeavesModel(const Body& body) const { return !body.canInvert && WayOf(body) > off_ + radius_; }

// So far that rules give way before that. A corner slides along its edges however far that takes it.
bool Component::GoesAway(const Body& body) const {
  if (!body.CanMove()) return false;
  if (IsPoint(body.rank)) return LeavesModel(body) || WayOf(body) > kRunsAway * off_;
  return LeavesModel(body) && WayOf(body) > kAway * radius_;
}

// Whether nothing is left of what runs between two others, since these have become one: an arc between its ends or
// between lines, the flat between two round ends.
bool Component::HasLostPiece() const {
  struct Touch {
    const QS3X_g_node* shape;
    double key;
    const End* other;  // that touches it
  };
  std::vector<Touch> touches;
  for (const Condition& condition : conditions_) {
    const auto& ends = condition.ends;
    if (!condition.isHeld) continue;
    if (condition.relation.form == Form::AsFarFromBoth) {
      if (Length(Now(ends[0]).point - Now(ends[1]).point) < kLinearTolerance) return true;
    } else if (condition.relation.form == Form::Distance && condition.relation.value == 0 && !AreBothPlanes(ends)) {
      for (const int i : {0, 1}) touches.push_back({ends[i].node, KeyOf(Now(ends[1 - i])), &ends[1 - i]});
    }
  }
  std::ranges::sort(touches, {}, [](const Touch& touch) { return std::pair(touch.shape, touch.key); });
  return std::ranges::adjacent_find(touches, [this](const Touch& a, const Touch& b) {
           return a.shape == b.shape && AreOne(Now(*a.other), Now(*b.other)) && !AreOne(a.other->start, b.other->start);
         }) != touches.end();
}

// Whether a circle that runs smoothly into a line has changed to its other side, where the two no longer go on from
// each other.
bool Component::HasChangedSides() const {
  const auto sideOf = [](const Shape& line, const Shape& circle) {
    return Dot(Cross(line.z, circle.point - line.point), circle.z);
  };
  return std::ranges::any_of(conditions_, [&](const Condition& condition) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != Form::Distance || condition.relation.value != 0) return false;
    const int line = ends[0].start.type == G::Line ? 0 : 1;
    if (ends[line].start.type != G::Line || ends[1 - line].start.type != G::Circle) return false;
    return sideOf(ends[line].start, ends[1 - line].start) * sideOf(Now(ends[line]), Now(ends[1 - line])) < 0;
  });
}

// Whether something has left the model or changed sides, or nothing is left of it.
bool Component::LosesSomething() const {
  return HasChangedSides() || HasJumped() || std::ranges::any_of(bodies_, [&](const Body& body) {
           if (!body.CanMove() || body.canInvert) return false;
           for (int i = 0; i < body.sizes; ++i) {
             if (body.size[i] < body.least[i] * (1 - kNothing)) return true;
           }
           return LeavesModel(body);
         });
}

// Weights leave everyone a share of the motion. Who can do without stays where he is, unless all together go farther
// for that, or a joint opens much farther. So does what only gets another size, when others go hardly farther for that,
// or much less than it would. A row keeps its spacing, and a plate turns about its bend, where that can stay.
Component::State Component::HoldWhoNeedNotMove(const std::vector<Body>& start, const std::function<State()>& move) {
  for (Body& body : bodies_) {
    if (!body.isGiven) body.Round();  // who only moves by rounding does not count
  }
  // Corners go where edges do.
  const auto wayOfAll = [this] {
    double sum = 0;
    for (const Body& body : bodies_) sum += body.rank >= Rank::Edge ? WayOf(body) : 0;
    return sum;
  };
  const auto answer = bodies_;
  const double longest = LongestWay(), ofOthers = LongestWayOfOthers(start), ofAll = wayOfAll();
  const auto kinks = FindKinks();
  const auto openNoFarther = [&] {
    return std::ranges::equal(FindKinks(), kinks,
                              [](double other, double kink) { return other < kink * (1 + 1 / kFarther) + kAlike; });
  };
  double saved = 0;
  std::vector<size_t> resized, numbers, hinges, edges, shares;
  for (size_t i = 0; i < answer.size(); ++i) {
    const double way = WayOf(answer[i]);
    if (IsResized(start[i])) {
      resized.push_back(i);
      saved = std::max(saved, Length(answer[i].shift));
    }
    if (!start[i].CanMove() || start[i].Moves()) continue;
    if (answer[i].isNumber && answer[i].size[0] != 0) {
      numbers.push_back(i);
    } else if (answer[i].rank == Rank::Edge) {
      edges.push_back(i);
    } else if (answer[i].rank == Rank::Frame && way > 0) {
      hinges.push_back(i);
    } else if (answer[i].rank > Rank::Edge && way > 0 && way < kNeedless * off_) {
      shares.push_back(i);
    }
  }
  std::vector<bool> count;
  for (size_t i = 0; i < answer.size(); ++i) count.push_back(!start[i].Moves() && WayOf(answer[i]) > 0);
  std::vector<size_t> followed = FindWhoAreFollowed(conditions_, answer, count);
  const auto wayOf = [&](size_t i) { return WayOf(answer[i]); };
  // Who can do without depends on who is held: beside an arc that stays its lines may have to move.
  const auto hold = [&] {
    for (const auto* const held : {&followed, &resized, &hinges, &numbers, &shares}) {
      if (held->empty() && held != &shares) continue;
      auto still = FindNeedless(*held, edges, wayOf, false);
      still.insert(still.end(), shares.begin(), shares.end());
      still.insert(still.end(), held->begin(), held->end());
      if (held != &numbers && std::ranges::none_of(still, wayOf)) continue;
      bodies_ = start;
      for (const size_t i : still) bodies_[i].isStill = true;
      const State state = move();
      if (state == State::Aborted) return state;
      const double most = held == &resized
                              ? ofOthers + std::max(kSmallShare * std::max(off_, ofOthers), saved / kFarther)
                              : kFarther * longest;
      const bool mayCost = held == &followed || held == &resized;
      const bool isAsGood = wayOfAll() < ofAll * (1 + kSmallShare) && openNoFarther();
      const bool isWorthIt = LongestWay() < most && (mayCost || isAsGood);
      if (state == State::Solved && isWorthIt && !LosesSomething() && !HasLostPiece()) return state;
      bodies_ = answer;
    }
    return State::Pending;
  };
  State state = hold();
  if (state == State::Pending && shares.size() > 1) {
    const size_t all = shares.size();
    shares = FindNeedless({}, std::move(shares), wayOf, false);  // some may have to go their little way
    if (!shares.empty() && shares.size() < all) state = hold();
  }
  return state == State::Aborted ? state : State::Solved;
}

// Whether there are corners; or nothing but edges in a plane that stands still, beside the one thing that is dragged.
bool Component::IsDrawing() const {
  std::vector<bool> areDrawn(bodies_.size());
  for (const Condition& condition : conditions_) {
    const auto& ends = condition.ends;
    if (!condition.isHeld || condition.relation.form != Form::Coincident) continue;
    for (const int i : {0, 1}) {
      const bool isInPlane = ends[i].body == End::kStill && ends[i].start.type == G::Plane;
      if (isInPlane && ends[1 - i].body != End::kStill) areDrawn[ends[1 - i].body] = true;
    }
  }
  int others = 0;
  for (size_t i = 0; i < bodies_.size(); ++i) {
    const Rank rank = bodies_[i].rank;
    if (rank == Rank::Corner) return true;
    if (rank > Rank::Edge || (rank == Rank::Edge && !areDrawn[i])) ++others;
  }
  return others <= 1 && std::ranges::count(areDrawn, true) > 1;
}

// Who could do without moving, or without turning, as long as those do that are held or went less. Equals do as one,
// and nobody else begins to turn for that: the least turn would take others far. The one that went least comes first.
std::vector<size_t> Component::FindNeedless(const std::vector<size_t>& held, std::vector<size_t> moved,
                                            const std::function<double(size_t)>& wayOf, bool onlyTurns) const {
  if (moved.empty()) return {};
  std::ranges::sort(moved, {}, wayOf);
  Component unweighted = *this;
  unweighted.areAlike_ = true;
  for (Body& body : unweighted.bodies_) body.onlyShifts = body.onlyShifts || body.rotation == Rotation();
  const Rows rows = unweighted.Linearise(Freedom::All).rows;
  std::vector<int> still(rows.Count());
  std::iota(still.begin(), still.end(), 0);
  RowBasis basis(rows, std::move(still), Columns());
  const auto [first, end] = onlyTurns ? std::pair(Body::kTurns, Body::kSizes) : std::pair(0, Body::kUnknowns);
  const auto canGoBack = [&, first, end](size_t i) {
    Body start = bodies_[i];
    start.Rest();
    const auto way = bodies_[i].WayTo(start, radius_);
    for (int unknown = first; unknown < end; ++unknown) {
      const Entry entry{static_cast<int>(i) * Body::kUnknowns + unknown, 1};
      if (basis.Add({&entry, 1}, way[unknown]) == RowBasis::Answer::Contradictory) return false;
    }
    return true;
  };
  std::ranges::for_each(held, canGoBack);
  std::vector<size_t> needless;
  for (auto next = moved.begin(); next != moved.end();) {
    const auto last = std::find_if(next, moved.end(), [&](size_t i) { return wayOf(i) > wayOf(*next) * kEqual; });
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

// A line that has the choice shifts rather than turns, as long as nobody goes farther for that.
Component::State Component::KeepDirections(std::vector<Body> start, const std::function<State()>& move) {
  const auto turnOf = [this](size_t i) { return TurnOf(bodies_[i]); };
  std::vector<size_t> turned;
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (bodies_[i].rank == Rank::Edge && bodies_[i].CanMove() && turnOf(i) > kLinearTolerance) turned.push_back(i);
  }
  if (turned.size() < 2) return State::Solved;
  const auto needless = FindNeedless({}, turned, turnOf, true);
  if (needless.empty()) return State::Solved;
  const auto answer = bodies_;
  const double most = LongestWay() * (1 + kSmallShare);
  for (size_t i = 0; i < answer.size(); ++i) start[i].isStill = answer[i].isStill;
  for (const size_t i : needless) start[i].onlyShifts = true;
  bodies_ = start;
  const State state = move();
  if (state == State::Aborted) return state;
  if (state == State::Failed || LongestWay() > most || LosesSomething() || HasLostPiece()) bodies_ = answer;
  return State::Solved;
}

// Of each body the line that it is; null where it is none.
std::vector<const Shape*> Component::FindLines() const {
  std::vector<const Shape*> lines(bodies_.size());
  for (const Condition& condition : conditions_) {
    for (const End& end : condition.ends) {
      if (end.body == End::kStill || end.place || end.start.type != G::Line) continue;
      if (bodies_[end.body].rank == Rank::Edge) lines[end.body] = &end.start;
    }
  }
  return lines;
}

// A line has no place of its own, and the middle of its edge is another one after an edit. So it turns about its point
// that is nearest to the middle of the drawing halfway: on the way back that is the same one.
void Component::MeasureFromMiddle(const std::vector<const Shape*>& lines) {
  std::vector<Vec> places, ofLines;
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (bodies_[i].isNumber || StandsForOthers(bodies_[i].rank)) continue;
    (lines[i] ? ofLines : places).push_back(bodies_[i].centre + bodies_[i].shift * 0.5);
  }
  if (places.empty()) places = ofLines;
  Vec middle;
  for (const Vec& place : places) middle = middle + place * (1.0 / places.size());
  radius_ = 1;
  for (const Vec& place : places) radius_ = std::max(radius_, 2 * Length(place - middle));
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (!lines[i]) continue;
    const Shape halfway = Moved(*lines[i], bodies_[i].Halfway());
    bodies_[i].TurnAbout(lines[i]->point + lines[i]->z * Dot(middle - halfway.point, halfway.z));
  }
}

// What the motion since the start has that changes nothing halfway.
std::vector<double> Component::FindDetour(Freedom freedom) {
  const auto reached = bodies_;
  std::vector<double> motion(Columns());
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (!bodies_[i].CanMove()) continue;
    Body start = reached[i];
    start.Rest();
    bodies_[i] = reached[i].Halfway();
    const auto there = bodies_[i].WayTo(reached[i], radius_), back = bodies_[i].WayTo(start, radius_);
    std::ranges::transform(there, back, motion.begin() + i * Body::kUnknowns,
                           [&](double to, double from) { return (to - from) * CostOf(reached[i]); });
  }
  const Rows rows = Linearise(freedom).rows;
  bodies_ = reached;
  LeaveNamed(rows, motion);
  return LeftFree(motion, rows, Costs());
}

// Takes the detours out of an answer, until nothing is left of them. Where that leads nowhere the answer stays.
Component::State Component::LeaveDetours(Freedom freedom, const GoOn& goOn) {
  constexpr int kMostSteps = 20;
  constexpr double kLeastShare = 0.05, kMostShare = 20;
  const auto lines = FindLines();
  auto nearest = bodies_;
  std::vector<double> shortest;  // the detour there
  double share = 1;              // of it that the next step takes out, as the last one tells what that changes
  for (int step = 0; step < kMostSteps; ++step) {
    MeasureFromMiddle(lines);
    auto detour = FindDetour(freedom);
    if (LengthOf(detour) < kLinearTolerance) return State::Solved;
    if (step > 0) {
      std::vector<double> change(detour.size());
      std::ranges::transform(shortest, detour, change.begin(), std::minus());
      share *= Dot(shortest, change) / Dot(change, change);
      if (!(share > kLeastShare && share < kMostShare)) break;
    }
    if (step == 0 || LengthOf(detour) < LengthOf(shortest)) {
      nearest = bodies_;
      shortest = std::move(detour);
    }
    Advance(nearest, shortest, -share);
    const State state = Iterate(freedom, goOn);
    if (state == State::Aborted) return state;
    if (state == State::Failed) break;
  }
  bodies_ = nearest;
  return State::Solved;
}

// Each step towards an answer goes its own way. Without the detours the way back is the same one.
Component::State Component::GoStraight(Freedom freedom, const GoOn& goOn) {
  const auto answer = bodies_;
  const double radius = radius_;
  const State state = LeaveDetours(freedom, goOn);
  radius_ = radius;
  for (size_t i = 0; i < bodies_.size(); ++i) bodies_[i].TurnAbout(answer[i].centre);
  return state;
}

// Drawn circles on which nothing lies but one corner, that nobody else holds or drives: it goes along.
std::set<size_t> Component::FindWholeCircles() const {
  std::map<int, std::set<int>> corners, tied;  // of each circle; of each body, what else can move
  std::set<int> driven;
  for (const Condition& condition : conditions_) {
    if (!condition.isHeld) continue;
    std::set<int> moving;
    const auto add = [&](const Measure& measure) {
      for (const End& end : measure.ends) {
        if (end.body != End::kStill && !StandsForOthers(bodies_[end.body].rank)) moving.insert(end.body);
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
    const bool isFree = bodies_[corner].rank == Rank::Corner && !bodies_[corner].isGiven && !driven.contains(corner);
    if (on.size() == 1 && isFree && tied[corner].size() == 2 && bodies_[circle].rank == Rank::Edge)
      whole.insert(circle);
  }
  return whole;
}

// Where the motion leaves a choice to what is round. Between sides that taper it grows as it goes along, and a solve
// has it do some of both: it belongs where it was, as does a whole circle. Between others that are round and shift
// alike, as the end of a curved slot, it belongs where it was beside them. An arc of a drawing has no home: its corners
// would run along.
std::map<size_t, Vec> Component::FindHomes(const std::vector<Body>& start) const {
  std::map<size_t, Vec> homes;
  const std::set<size_t> circles = FindWholeCircles();
  for (size_t i = 0; i < bodies_.size(); ++i) {
    if (!bodies_[i].CanMove() || bodies_[i].shift == start[i].shift) continue;
    const bool isBetween = IsResized(bodies_[i]) && (bodies_[i].rank != Rank::Edge || IsBetweenSides(i));
    if (isBetween || circles.contains(i)) homes[i] = start[i].shift;
  }
  std::map<int, std::set<int>> beside;  // what touches each round face
  const auto isRound = [](const End& end) { return end.start.type == G::Cylinder; };
  for (const Condition& condition : conditions_) {
    const auto& ends = condition.ends;
    const bool areTouching = condition.relation.form == Form::Distance && condition.relation.value == 0;
    if (!condition.isHeld || !areTouching || ends.size() != 2) continue;
    for (const int i : {0, 1})
      if (isRound(ends[i])) beside[ends[i].body].insert(isRound(ends[1 - i]) ? ends[1 - i].body : End::kStill);
  }
  for (const auto& [own, others] : beside) {
    const bool isFree = own != End::kStill && bodies_[own].CanMove() && TurnOf(bodies_[own]) < kLinearTolerance &&
                        !homes.contains(own) && bodies_[own].rank == Rank::Face;
    if (!isFree || others.size() < 2 || others.contains(End::kStill)) continue;
    const Vec& shift = bodies_[*others.begin()].shift;
    const bool areAlike = std::ranges::all_of(others, [&](int other) {
      return TurnOf(bodies_[other]) < kLinearTolerance && Length(bodies_[other].shift - shift) < kLinearTolerance;
    });
    if (areAlike && Length(bodies_[own].shift - shift) > kLinearTolerance) homes[own] = shift;
  }
  return homes;
}

// Where the solve ends, what is round goes where it belongs, as far as that moves no other face, nor edge of a drawing.
Component::State Component::GoHome(const std::vector<Body>& start, const GoOn& goOn) {
  constexpr int kMostSteps = 5;
  const auto homes = FindHomes(start);
  if (homes.empty()) return State::Solved;
  const Rank follower = IsDrawing() ? Rank::Place : Rank::Edge;  // the edges of a face go with it
  const ForNow areStill(bodies_, &Body::isStill);
  for (size_t i = 0; i < bodies_.size(); ++i) {
    bodies_[i].isStill = bodies_[i].isStill || (!homes.contains(i) && bodies_[i].rank > follower);
  }
  State state = State::Solved;
  for (int step = 0; step < kMostSteps && state == State::Solved; ++step) {
    const auto reached = bodies_;
    std::vector<double> motion(Columns());
    for (const auto& [i, shift] : homes) {
      Body home = bodies_[i];
      home.shift = shift;
      const auto way = bodies_[i].WayTo(home, radius_);
      std::ranges::transform(way, motion.begin() + i * Body::kUnknowns,
                             [&](double part) { return part * CostOf(bodies_[i]); });
    }
    motion = LeftFree(motion, Linearise(Freedom::Shifts).rows, Costs());
    if (LengthOf(motion) < kLinearTolerance) break;
    Advance(reached, motion, 1);
    state = Iterate(Freedom::Shifts, goOn);
    if (state != State::Solved) bodies_ = reached;
  }
  return state == State::Aborted ? state : State::Solved;
}

Component::State Component::TurnThenShift(const GoOn& goOn) {
  if (Evaluate(Freedom::Turns).hold) return State::Failed;  // no direction has to change
  const State state = Iterate(Freedom::Turns, goOn);
  return state == State::Solved ? Iterate(Freedom::Shifts, goOn) : state;
}

// Directions along which or across which all others lie: none in a model that has no level.
std::vector<Vec> Component::FindLevels() const {
  const Component& all = whole_ ? *whole_ : *this;
  std::vector<Vec> directions;
  auto add = [&](const Measure& measure) {
    if (all.IsOfImages(measure)) return;
    const Shape* const place = PlaceOf(measure);
    for (const End& end : measure.ends) {
      if (!HasDirection(end.start.type)) continue;
      const Vec& z = end.start.z;
      directions.push_back(place ? Vec{Dot(place->x, z), Dot(place->y, z), Dot(place->z, z)} : z);
    }
  };
  for (const auto& condition : all.conditions_) {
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
Component::State Component::MoveInLevel(const GoOn& goOn) {
  for (const Vec& level : FindLevels()) {
    const auto from = bodies_;
    for (Body& body : bodies_) {
      const Rotation& turned = body.rotation;
      body.axes = FrameOf({Dot(turned.x, level), Dot(turned.y, level), Dot(turned.z, level)});
    }
    const State state = Iterate(Freedom::InLevel, goOn);
    if (state != State::Failed) return state;
    bodies_ = from;
  }
  return State::Failed;
}

Component::State Component::Move(Motion motion, const GoOn& goOn) {
  switch (motion) {
    case Motion::SlideCorners:
      return SlideCorners(goOn);
    case Motion::ShiftResized:
    case Motion::ShiftRound:
      return ShiftResized(motion == Motion::ShiftRound, goOn);
    case Motion::Shift:
      return Iterate(Freedom::Shifts, goOn);
    case Motion::TurnThenShift:
      return TurnThenShift(goOn);
    case Motion::InLevel:
      return MoveInLevel(goOn);
    default:
      return Iterate(Freedom::All, goOn);
  }
}

// Whether no motion would change what does not hold, nor any direction have to.
bool Component::IsStuck() const {
  const auto linear = Linearise(Freedom::All);
  for (int row = 0; row < linear.rows.Count(); ++row) {
    if (!linear.infos[row].holds && linear.rows[row].empty()) return Evaluate(Freedom::Turns).hold;
  }
  return false;
}

// Tries one motion after the other, until an answer is as near as any can be. Failed when no motion changes anything.
Component::State Component::TryMotions(const std::vector<Body>& start, const GoOn& goOn, Answers& answers) {
  for (const auto& [motion, keepsSizes] : kTries) {
    if (onlyShifts_ && !(keepsSizes && motion <= Motion::Shift)) continue;
    bodies_ = start;
    if (keepsSizes && !KeepSizes(bodies_) && !onlyShifts_) continue;
    auto from = bodies_;
    hasLeftDeadCentre_ = false;
    const State state = Move(motion, goOn);
    if (state == State::Aborted) return state;
    if (state == State::Failed) {
      bodies_ = start;
      if (!std::exchange(answers.haveFailed, true) && IsStuck()) return state;
      continue;
    }
    if (HasLostPiece()) continue;
    double way = LongestWay();
    const bool isLossy = LosesSomething();
    auto& best = isLossy ? answers.lossy : hasLeftDeadCentre_ ? answers.chancy : answers.best;
    // What only gets another size will stay where it can, and its way does not count then.
    if (best && !isLossy && kFarther * way >= best->way && kFarther * LongestWayOfOthers(start) < best->way) {
      if (HoldWhoNeedNotMove(from, [&] { return Move(motion, goOn); }) == State::Aborted) return State::Aborted;
      way = LongestWay();
    }
    if (!best || (!isLossy && kFarther * way < best->way)) {
      best = {motion, areAlike_, std::move(from), std::move(bodies_), way};
    }
    if (answers.best && answers.best->way < kFarther * off_) return State::Solved;
  }
  return State::Pending;
}

// Of all motions that serve the first counts, unless another one goes far less. What it leaves open is settled by the
// steps from GoStraight to GoHome; preference.h says why in this order.
Component::State Component::MoveSimply(const std::vector<Body>& start, const GoOn& goOn) {
  Answers answers;
  State state = TryMotions(start, goOn, answers);
  if (state == State::Pending && !whole_ && !AreAllAlike()) {
    areAlike_ = true;
    state = TryMotions(start, goOn, answers);
  }
  if (state == State::Aborted) return state;
  if (auto& best = answers.best || whole_ ? answers.best : answers.chancy;
      best && (state == State::Solved || !onlyShifts_)) {
    areAlike_ = best->areAlike;
    bodies_ = std::move(best->bodies);
    const bool isDrawing = best->motion > Motion::ShiftRound && IsDrawing();
    state = isDrawing ? GoStraight(FreedomOf(best->motion), goOn) : State::Solved;
    if (state == State::Solved) state = HoldWhoNeedNotMove(best->from, [&] { return Move(best->motion, goOn); });
    if (state == State::Solved && isDrawing) {
      state = KeepDirections(best->from, [&] { return Move(best->motion, goOn); });
      if (state == State::Solved) state = GoStraight(FreedomOf(best->motion), goOn);
    }
    if (state == State::Solved) state = GoHome(start, goOn);
    if (state == State::Aborted) return state;
    hasGoneAway_ = std::ranges::any_of(bodies_, [this](const Body& body) { return GoesAway(body); });
    return whole_ && hasGoneAway_ ? State::Failed : State::Solved;
  }
  if (!answers.lossy || whole_) {
    bodies_ = start;
    return State::Failed;
  }
  bodies_ = std::move(answers.lossy->bodies);
  hasGoneAway_ = HasChangedSides() || std::ranges::any_of(bodies_, [this](const Body& body) { return GoesAway(body); });
  return State::Solved;
}

// Each time the body sets out for its place, and the others hold it back no more than they must. Where it is to shift
// it turns only if it cannot get nearer otherwise.
Component::State Component::Approach(int body, const Body& wanted, const GoOn& goOn) {
  constexpr int kMostSteps = 50, kMostHalvings = 5;
  constexpr double kAlike = 1e-12;  // of the model's size: what rounding makes of one place
  const double cost = CostOf(bodies_[body]);
  bool canTurn = wanted.rotation != bodies_[body].rotation;
  for (int step = 0; step < kMostSteps; ++step) {
    const auto reached = bodies_;
    const auto way = bodies_[body].WayTo(wanted, radius_);
    std::vector<double> motion(Columns());
    const std::span own(motion.begin() + body * Body::kUnknowns, Body::kUnknowns);
    std::ranges::transform(way, own.begin(), [=](double part) { return part * cost; });
    Rows rows = Linearise(Freedom::All).rows;
    for (int i = Body::kTurns; i < Body::kSizes && !canTurn; ++i) {
      rows.Add(body * Body::kUnknowns + i, 1);
      rows.End();
    }
    std::ranges::copy(LeftFree(motion, rows, Costs()), motion.begin());
    if (LengthOf(own) < kLinearTolerance * cost) {
      if (step > 0 || canTurn) break;
      canTurn = true;
      continue;
    }

    bool isNearer = false;
    double part = 1;
    for (int i = 0; i <= kMostHalvings && !isNearer; ++i, part /= 2) {
      Advance(reached, motion, part);
      const State state = Iterate(Freedom::All, goOn);
      if (state == State::Aborted) return state;
      isNearer = state == State::Solved && std::ranges::all_of(bodies_, &Body::IsSound) &&
                 LengthOf(bodies_[body].WayTo(wanted, radius_)) < LengthOf(way) + kAlike * radius_;
    }
    if (isNearer) continue;
    bodies_ = reached;
    break;
  }
  return State::Solved;
}

}  // namespace QS3X160000
