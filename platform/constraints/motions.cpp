#include <utility>

#include "constraints/component.h"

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

Component::State Component::TurnThenShift(const GoOn& goOn) {
  if (Evaluate(Freedom::Turns).hold) return State::Failed;  // no direction has to change
  const State state = Iterate(Freedom::Turns, goOn);
  return state == State::Solved ? Iterate(Freedom::Shifts, goOn) : state;
}

// Of all motions that serve, the simplest: who can shift does not turn, and who can turn does not tip. A size gives way
// where shifts alone do not do, before anything turns.
Component::State Component::MoveSimply(const std::vector<Body>& start, const GoOn& goOn) {
  bodies_ = start;
  State state = ShiftResized(goOn);
  using Motion = State (*)(Component&, const GoOn&);
  constexpr Motion kMotions[] = {
      [](Component& c, const GoOn& goOn) { return c.Iterate(Freedom::Shifts, goOn); },
      [](Component& c, const GoOn& goOn) { return c.TurnThenShift(goOn); },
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
