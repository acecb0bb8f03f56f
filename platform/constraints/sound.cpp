#include <algorithm>

#include "constraints/component.h"
#include "constraints/figures.h"

namespace QS3X160000 {
namespace {

constexpr double kLeaning = 0.5;  // lines that lean less may have to become parallel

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

// The way across two lines ends where they are parallel. From there on, the distance between those is meant.
bool Component::AlignLines(double leaning) {
  bool aligns = false;
  auto align = [&](Measure& measure) {
    Relation& relation = measure.relation;
    if (relation.form != Form::Distance || relation.parallel) return false;
    const Shape a = Now(measure.ends[0]), b = Now(measure.ends[1]);
    if (!IsLineLike(a.type) || !IsLineLike(b.type) || Length(Cross(a.z, b.z)) > leaning) return false;
    return aligns = relation.parallel = true;
  };
  for (auto& condition : conditions_) {
    if (condition.relation.imposesValue && align(condition)) Keep(condition);
    for (auto& term : condition.terms) align(term.measure);
  }
  return aligns;
}

Component::State Component::SolveSoundly(const GoOn& goOn) {
  auto start = bodies_;
  State state = Solve(goOn);
  if (state == State::Solved && AlignLines(kAlike)) {
    bodies_ = start;
    state = Solve(goOn);
  }
  if (state == State::Failed) {
    const auto leaning = conditions_;
    bodies_ = start;
    if (AlignLines(kLeaning)) state = Solve(goOn);
    if (state == State::Failed) conditions_ = leaning;
  }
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
