/*
 * Wraps the plain solve in layers that repeat it until the answer can stand. The outermost adds
 * the smooth joints of a drawing and gives them up in stages; within it, sizes that went beyond
 * their limits are held, and innermost, distances between lines are switched where the answer
 * leaves the lines parallel. A repeated solve begins again from the bodies of the problem rather
 * than from the last answer. An abort goes out without another try.
 */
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
      // A size that `start` already holds does not count again, so each round of SolveSizes holds
      // at least one more or gives up, and the rounds come to an end.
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
Answer SolveLines(Component problem, const Terms& terms, const GoOn& goOn) {
  std::vector<size_t> across;
  for (size_t i = 0; i < problem.conditions.size(); ++i) {
    const Condition& condition = problem.conditions[i];
    const auto isAcross = [](const auto& term) { return IsAcrossLines(term.measure); };
    const bool isOne = IsAcrossLines(condition) || std::ranges::any_of(condition.terms, isAcross);
    // Indices stay usable while components are copied and moved between solves, provided that
    // Solve keeps the order of the conditions.
    if (condition.isHeld && isOne) across.push_back(i);
  }
  if (across.empty()) return Solve(std::move(problem), terms, goOn);

  const auto solveAgain = [&](Component component) {
    // Only the conditions learn from the last answer; the bodies go back to where the problem had
    // them.
    component.bodies = problem.bodies;
    return Solve(std::move(component), terms, goOn);
  };
  Answer answer = Solve(problem, terms, goOn);
  if (answer.state == State::Failed && !terms.whole) {
    // The way across lines does not lead to where the others make them parallel.
    Component others = problem;
    const auto hold = [&across](Component& component, bool isHeld) {
      for (const size_t i : across) component.conditions[i].isHeld = isHeld;
    };
    // The other conditions alone show where the lines end up. Then the distances are held again,
    // and another try is made only if some of them have come to be parallel.
    hold(others, false);
    Answer rest = Solve(std::move(others), terms, goOn);
    if (rest.state == State::Aborted) return rest;
    hold(rest.component, true);
    if (rest.state == State::Solved && AlignLines(rest.component)) answer = solveAgain(std::move(rest.component));
  }
  while (answer.state == State::Solved && AlignLines(answer.component))
    answer = solveAgain(std::move(answer.component));
  // Relations may have been switched on the way to a failure, so those of the problem come back.
  // That is why the first solve above gets a copy.
  if (answer.state != State::Solved) answer.component.conditions = std::move(problem.conditions);
  return answer;
}

Answer SolveSizes(Component problem, const Terms& terms, const GoOn& goOn) {
  auto start = problem.bodies;
  Answer answer = SolveLines(std::move(problem), terms, goOn);
  auto& bodies = answer.component.bodies;
  while (answer.state == State::Solved && !std::ranges::all_of(bodies, &Body::IsSound)) {
    // The places take the whole change.
    if (!HoldSizes(bodies, start)) {
      // No size is left to hold, so what is wrong cannot be mended this way.
      answer.state = State::Failed;
      break;
    }
    bodies = start;
    answer = SolveLines(std::move(answer.component), terms, goOn);
  }
  for (Body& body : bodies) {
    if (answer.state != State::Solved) body.Rest();
    // Holds serve only within this solve, so they are released whatever its outcome.
    body.isHeld[0] = body.isHeld[1] = false;
  }
  return answer;
}

// Whether the sides of a round end have passed each other: it would be turned inside out.
bool HavePassedEnd(const Component& component, const std::vector<Condition>& joints) {
  return std::ranges::any_of(joints, [&](const Condition& joint) {
    const int line = joint.ends[0].start.type == G::Line ? 0 : 1;
    const End &side = joint.ends[line], &end = joint.ends[1 - line];
    if (side.start.type != G::Line || end.start.type != G::Circle || end.body == End::kStill) return false;
    const Body& body = component.bodies[end.body];
    // The product is negative when the side has changed: 2 at the start and -1 now give -2.
    // Exactly 0 does not count as passed.
    return body.isRoundEnd && body.CanMove() && !body.canInvert &&
           Beside(side.start, end.start) * Beside(component.Now(side), component.Now(end)) < 0;
  });
}

}  // namespace

// The further conditions stand at the end, so those of the problem keep their indices and the rest
// is cut off by count: with 5 and 2 more, indices 5 and 6 go. `solve` must therefore keep their
// order and number.
Answer SolveWith(Component problem, const std::vector<Condition>& further,
                 const std::function<Answer(Component)>& solve) {
  const auto count = static_cast<std::ptrdiff_t>(problem.conditions.size());
  problem.conditions.insert(problem.conditions.end(), further.begin(), further.end());
  Answer answer = solve(std::move(problem));
  Component& component = answer.component;
  component.conditions.erase(component.conditions.begin() + count, component.conditions.end());
  if (component.worst >= count) component.worst = 0;  // it is gone
  return answer;
}

// Joints of a drawing stay smooth, unless that costs more than kinks do. The one that is dragged opens first.
Answer SolveSoundly(const Component& problem, const Terms& terms, const GoOn& goOn) {
  const auto all = terms.whole ? std::vector<Condition>() : FindSmoothJoints(problem);
  const auto isDragged = [&](const Condition& joint) {
    // Needs a joint whose last end belongs to a body, as its index is used unchecked.
    const Body& point = problem.bodies[joint.ends.back().body];
    return point.rank != Rank::Corner || (terms.follows && point.isGiven);
  };
  auto joints = all;
  Terms own = terms;
  Best<Answer> best;
  while (true) {
    Answer answer = SolveWith(problem, joints, [&](Component with) { return SolveSizes(std::move(with), own, goOn); });
    if (answer.state == State::Aborted) return answer;
    // Tested against all joints, not just those still held, since a side can pass its end after
    // its joint was given up, too.
    if (HavePassedEnd(answer.component, all)) answer.state = State::Failed;
    if (terms.follows && answer.cost.isLossy) answer.state = State::Failed;
    const bool serves = answer.state == State::Solved && (terms.follows || answer.cost.IsNothingButJoints());
    const bool areFirm = terms.follows && std::ranges::none_of(joints, isDragged);
    // Settled before the answer is moved into `best`, after which its state can no longer be
    // relied on.
    const bool isLast = joints.empty() || serves || areFirm;
    if (answer.state == State::Solved) best.Offer(std::move(answer));
    if (isLast) return best ? std::move(*best) : std::move(answer);
    // At most three rounds come of this: with all joints, without the dragged ones, and with none.
    if (std::erase_if(joints, isDragged) == 0) joints.clear();
    ++own.joints;
  }
}

}  // namespace QS3X160000
