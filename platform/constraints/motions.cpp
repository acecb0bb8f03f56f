#include <algorithm>
#include <utility>

#include "constraints/component.h"
#include "constraints/figures.h"

// In which order a solve tries motions: the simplest that serves is the one that users expect.
namespace QS3X160000 {
namespace {

// False when there is none that could change.
bool KeepSizes(std::vector<Body>& bodies) {
  bool holds = false;
  for (Body& body : bodies) {
    if (body.isNumber || body.isGiven) continue;
    for (int i = 0; i < body.sizes; ++i) holds = !std::exchange(body.isHeld[i], true) || holds;
  }
  return holds;
}

}  // namespace

// What got another size finds its place among all others.
Component::State Component::ShiftResized(const GoOn& goOn) {
  KeepSizes(bodies_);
  bool isAny = false;
  for (Body& body : bodies_) {
    const bool isResized = !body.isGiven && !body.isNumber && (body.size[0] != 0 || body.size[1] != 0);
    isAny = isAny || isResized;
    body.isGiven = !isResized;
  }
  return isAny ? Iterate(Freedom::Shifts, goOn) : State::Failed;
}

// Adds what stands in conditions that do not hold now. False when it was all there already.
bool Component::AddBroken(std::vector<bool>& moving) const {
  bool isAny = false;
  const auto add = [&](const Measure& measure) {
    for (const End& end : measure.ends) {
      if (end.body == End::kStill || moving[end.body]) continue;
      moving[end.body] = isAny = true;
    }
  };
  for (const auto& info : Linearise(Freedom::All).infos) {
    if (info.holds) continue;
    add(conditions_[info.condition]);
    for (const auto& term : conditions_[info.condition].terms) add(term.measure);
  }
  return isAny;
}

// The axis of a bend finds its place between plates that need not move. What must move is found step by step.
Component::State Component::MoveFrames(const GoOn& goOn) {
  constexpr int kMostSteps = 4;
  if (std::ranges::none_of(whole_ ? whole_->bodies_ : bodies_, &Body::isFrame)) return State::Failed;
  KeepSizes(bodies_);
  const auto start = bodies_;
  const bool turns = !Evaluate(Freedom::Turns).hold;
  if (turns && onlyShifts_) return State::Failed;
  std::vector<bool> moving;
  for (const Body& body : bodies_) moving.push_back(body.isFrame);
  State state = State::Failed;
  for (int step = 0; step < kMostSteps && state == State::Failed && AddBroken(moving); ++step) {
    bodies_ = start;
    for (std::size_t i = 0; i < bodies_.size(); ++i) bodies_[i].isGiven = bodies_[i].isGiven || !moving[i];
    state = turns ? TurnThenShift(goOn) : Iterate(Freedom::Shifts, goOn);
  }
  return state;
}

Component::State Component::TurnThenShift(const GoOn& goOn) {
  if (Evaluate(Freedom::Turns).hold) return State::Failed;  // no direction has to change
  const State state = Iterate(Freedom::Turns, goOn);
  return state == State::Solved ? Iterate(Freedom::Shifts, goOn) : state;
}

// Directions along which or across which all others lie: none in a model that has no level.
std::vector<Vec> Component::FindLevels() const {
  std::vector<Vec> directions;
  auto add = [&](const Measure& measure) {
    for (const End& end : measure.ends) {
      if (HasDirection(end.start.type)) directions.push_back(end.start.z);
    }
  };
  for (const auto& condition : whole_ ? whole_->conditions_ : conditions_) {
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

// Of all motions that serve, the simplest: who can shift does not turn, and who can turn about one axis does not tip. A
// size gives way where shifts alone do not do, before anything turns.
Component::State Component::MoveSimply(const std::vector<Body>& start, const GoOn& goOn) {
  bodies_ = start;
  State state = ShiftResized(goOn);
  if (state == State::Failed) {
    bodies_ = start;
    state = MoveFrames(goOn);
  }
  if (state == State::Failed && onlyShifts_) {
    bodies_ = start;
    KeepSizes(bodies_);
    return Iterate(Freedom::Shifts, goOn);
  }
  using Motion = State (*)(Component&, const GoOn&);
  constexpr Motion kMotions[] = {
      [](Component& c, const GoOn& goOn) { return c.Iterate(Freedom::Shifts, goOn); },
      [](Component& c, const GoOn& goOn) { return c.TurnThenShift(goOn); },
      [](Component& c, const GoOn& goOn) { return c.MoveInLevel(goOn); },
      [](Component& c, const GoOn& goOn) { return c.Iterate(Freedom::All, goOn); },
  };
  for (const Motion move : kMotions) {
    for (const bool keepsSizes : {true, false}) {
      if (state != State::Failed) return state;
      bodies_ = start;
      if (!keepsSizes || KeepSizes(bodies_)) state = move(*this, goOn);
    }
  }
  return state;
}

}  // namespace QS3X160000
