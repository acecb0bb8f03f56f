#include <algorithm>

#include "constraints/component.h"
#include "constraints/figures.h"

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

bool IsAcrossLines(const Measure& measure) {
  const Relation& relation = measure.relation;
  return relation.form == Form::Distance && relation.imposesValue && !relation.parallel &&
         IsLineLike(measure.ends[0].start.type) && IsLineLike(measure.ends[1].start.type);
}

}  // namespace

// Finds distances across two lines that have come to be parallel. False when there are none.
bool Component::AlignLines() {
  bool aligns = false;
  auto align = [&](Measure& measure) {
    if (measure.relation.form != Form::Distance) return false;
    const bool isAligned = QS3X160000::AlignLines(measure.relation, Now(measure.ends[0]), Now(measure.ends[1]));
    aligns = aligns || isAligned;
    return isAligned;
  };
  for (auto& condition : conditions_) {
    if (condition.relation.imposesValue && align(condition)) {
      Keep(condition);
      condition.isChanged = true;
    }
    for (auto& term : condition.terms) {
      if (align(term.measure)) condition.isChanged = true;
    }
  }
  return aligns;
}

// Solves with the distances between lines that the answer leaves parallel, and across the others.
Component::State Component::SolveLines(const std::vector<Body>& start, const GoOn& goOn) {
  auto solve = [&] {
    bodies_ = start;
    return Solve(goOn);
  };
  std::vector<Condition*> across;
  for (auto& condition : conditions_) {
    const auto isAcross = [](const auto& term) { return IsAcrossLines(term.measure); };
    const bool isOne = IsAcrossLines(condition) || std::ranges::any_of(condition.terms, isAcross);
    if (condition.isHeld && isOne) across.push_back(&condition);
  }
  State state = solve();
  if (across.empty() || (whole_ && state == State::Failed)) return state;

  const auto conditions = conditions_;
  if (state == State::Failed) {
    // The way across lines does not lead to where the others make them parallel.
    for (auto* condition : across) condition->isHeld = false;
    const State rest = solve();
    for (auto* condition : across) condition->isHeld = true;
    if (rest == State::Aborted) return rest;
    if (rest == State::Solved && AlignLines()) state = solve();
  }
  while (state == State::Solved && AlignLines()) state = solve();
  if (state != State::Solved) conditions_ = conditions;
  return state;
}

Component::State Component::SolveSoundly(const GoOn& goOn) {
  return SolveSmoothly(whole_ ? std::vector<Condition>() : FindSmoothJoints(), [&] { return SolveSizes(goOn); });
}

Component::State Component::SolveSizes(const GoOn& goOn) {
  auto start = bodies_;
  State state = SolveLines(start, goOn);
  while (state == State::Solved && !std::ranges::all_of(bodies_, &Body::IsSound)) {
    // The places take the whole change.
    state = HoldSizes(bodies_, start) ? SolveLines(start, goOn) : State::Failed;
  }
  for (Body& body : bodies_) {
    if (state != State::Solved) body.Rest();
    body.isHeld[0] = body.isHeld[1] = false;
  }
  return state;
}

}  // namespace QS3X160000
