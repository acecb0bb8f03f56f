#include <algorithm>
#include <optional>
#include <utility>

#include "constraints/answer.h"
#include "constraints/choose.h"
#include "constraints/figures.h"
#include "constraints/joints.h"

namespace QS3X160000 {
namespace {

using State = Component::State;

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

// Finds distances across two lines that have come to be parallel. False when there are none.
bool AlignLines(Component& component) {
  bool aligns = false;
  auto align = [&](Measure& measure) {
    if (measure.relation.form != Form::Distance) return false;
    const bool isAligned =
        QS3X160000::AlignLines(measure.relation, component.Now(measure.ends[0]), component.Now(measure.ends[1]));
    aligns = aligns || isAligned;
    return isAligned;
  };
  for (auto& condition : component.conditions) {
    if (condition.relation.imposesValue && align(condition)) {
      component.Keep(condition);
      condition.isChanged = true;
    }
    for (auto& term : condition.terms) {
      if (align(term.measure)) condition.isChanged = true;
    }
  }
  return aligns;
}

// Solves with the distances between lines that the answer leaves parallel, and across the others.
State SolveLines(Component& component, const std::vector<Body>& start, const GoOn& goOn) {
  auto solve = [&] {
    component.bodies = start;
    return Solve(component, goOn);
  };
  std::vector<Condition*> across;
  for (auto& condition : component.conditions) {
    const auto isAcross = [](const auto& term) { return IsAcrossLines(term.measure); };
    const bool isOne = IsAcrossLines(condition) || std::ranges::any_of(condition.terms, isAcross);
    if (condition.isHeld && isOne) across.push_back(&condition);
  }
  State state = solve();
  if (across.empty() || (component.whole && state == State::Failed)) return state;

  const auto conditions = component.conditions;
  if (state == State::Failed) {
    // The way across lines does not lead to where the others make them parallel.
    for (auto* condition : across) condition->isHeld = false;
    const State rest = solve();
    for (auto* condition : across) condition->isHeld = true;
    if (rest == State::Aborted) return rest;
    if (rest == State::Solved && AlignLines(component)) state = solve();
  }
  while (state == State::Solved && AlignLines(component)) state = solve();
  if (state != State::Solved) component.conditions = conditions;
  return state;
}

State SolveSizes(Component& component, const GoOn& goOn) {
  auto start = component.bodies;
  State state = SolveLines(component, start, goOn);
  while (state == State::Solved && !std::ranges::all_of(component.bodies, &Body::IsSound)) {
    // The places take the whole change.
    state = HoldSizes(component.bodies, start) ? SolveLines(component, start, goOn) : State::Failed;
  }
  for (Body& body : component.bodies) {
    if (state != State::Solved) body.Rest();
    body.isHeld[0] = body.isHeld[1] = false;
  }
  return state;
}

// Whether the sides of a round end have passed each other: it would be turned inside out.
bool HavePassedEnd(const Component& component, const std::vector<Condition>& joints) {
  return std::ranges::any_of(joints, [&](const Condition& joint) {
    const int line = joint.ends[0].start.type == G::Line ? 0 : 1;
    const End &side = joint.ends[line], &end = joint.ends[1 - line];
    if (side.start.type != G::Line || end.start.type != G::Circle || end.body == End::kStill) return false;
    const Body& body = component.bodies[end.body];
    return body.isRoundEnd && body.CanMove() && !body.canInvert &&
           Beside(side.start, end.start) * Beside(component.Now(side), component.Now(end)) < 0;
  });
}

// Joints stay smooth, unless that costs more than kinks do. The one that is dragged opens first.
State SolveSmoothly(Component& component, std::vector<Condition> joints, const std::function<State()>& solve) {
  struct Answer {
    Cost cost;
    std::vector<Body> bodies;
    std::vector<Condition> conditions;
  };
  std::optional<Answer> best;
  const auto start = component.bodies;
  const auto conditions = component.conditions;
  const auto all = joints;
  const auto isDragged = [&component](const Condition& joint) {
    return component.bodies[joint.ends.back().body].rank != Rank::Corner;
  };
  State state = State::Failed;
  for (int kinks = 0;; ++kinks) {
    state = SolveWith(component, joints, solve);
    if (state == State::Aborted) return state;
    if (state == State::Solved && HavePassedEnd(component, all)) state = State::Failed;
    component.cost.kinks = kinks;
    if (component.most && IsBetter(*component.most, component.cost)) state = State::Failed;
    if (component.most == Cost()) return state;
    const bool isPlain = component.cost == Cost{.kinks = kinks};
    if (state == State::Solved && !best && (isPlain || joints.empty())) return state;
    if (state == State::Solved && (!best || IsBetter(component.cost, best->cost))) {
      best = {component.cost, component.bodies, component.conditions};
    }
    if (joints.empty() || (state == State::Solved && isPlain)) break;
    if (std::erase_if(joints, isDragged) == 0) joints.clear();
    component.bodies = start;
    component.conditions = conditions;
  }
  if (!best) return state;
  component.cost = best->cost;
  component.bodies = std::move(best->bodies);
  component.conditions = std::move(best->conditions);
  return State::Solved;
}

}  // namespace

State SolveWith(Component& component, const std::vector<Condition>& further, const std::function<State()>& solve) {
  const auto count = static_cast<std::ptrdiff_t>(component.conditions.size());
  component.conditions.insert(component.conditions.end(), further.begin(), further.end());
  const State state = solve();
  component.conditions.erase(component.conditions.begin() + count, component.conditions.end());
  if (component.worst >= count) component.worst = 0;  // it is gone
  return state;
}

State SolveSoundly(Component& component, const GoOn& goOn) {
  return SolveSmoothly(component, component.whole ? std::vector<Condition>() : FindSmoothJoints(component),
                       [&] { return SolveSizes(component, goOn); });
}

}  // namespace QS3X160000
