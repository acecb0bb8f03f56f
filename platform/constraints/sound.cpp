#include <algorithm>

#include "constraints/component.h"

namespace QS3X160000 {
namespace {

// Sizes that would leave their limits stay as they are. False when there are none to hold.
bool HoldSizes(const std::vector<Body>& solved, std::vector<Body>& start) {
  bool holds = false;
  for (size_t i = 0; i < solved.size(); ++i) {
    const Body& body = solved[i];
    for (int size : {0, 1}) {
      const bool isWithin = body.size[size] > body.least[size] && body.size[size] < body.most[size];
      if (isWithin || body.size[size] == 0 || body.isGiven || start[i].isHeld[size]) continue;
      start[i].isHeld[size] = holds = true;
    }
  }
  return holds;
}

}  // namespace

Component::State Component::SolveSoundly(const GoOn& goOn) {
  auto start = bodies_;
  State state = Solve(goOn);
  while (state == State::Solved && !std::ranges::all_of(bodies_, &Body::IsSound)) {
    // The places take the whole change.
    const bool canHold = HoldSizes(bodies_, start);
    bodies_ = start;
    state = canHold ? Solve(goOn) : State::Failed;
  }
  for (Body& body : bodies_) {
    if (state != State::Solved) body.Rest();
    body.isHeld[0] = body.isHeld[1] = false;
  }
  return state;
}

}  // namespace QS3X160000
