/*
 * Cuts the piece around the unmet conditions out of a component, solves a copy of it and writes
 * the result back. SolveReached adds the smooth joints as temporary conditions and calls
 * SolveParts, which lists the unmet ones. FindReached spreads from these through a union-find over
 * parts of bodies, and SolvePart copies, renumbers, solves and merges. The first round follows
 * shifts alone, the second turns and sizes too.
 */
#include <algorithm>
#include <numeric>
#include <optional>

#include "constraints/choose.h"
#include "constraints/joints.h"

// A solve where most conditions hold: only what hangs together with the others can move.
namespace QS3X160000 {
namespace {

using State = Component::State;

// What conditions may have to do with of a body: some only compare directions or sizes.
enum Part { kShift, kTurn, kFirstSize, kSecondSize, kParts };

// Parts of bodies that conditions tie together.
class Ties {
 public:
  // Part p of body b has the index b * kParts + p: with kParts at 4, the second size of body 2 is
  // 11.
  explicit Ties(std::size_t bodies) : parent_(bodies * kParts) { std::iota(parent_.begin(), parent_.end(), 0); }

  // Points each visited part at its grandparent on the way to the root, so later searches get
  // shorter.
  int Find(int part) {
    while (parent_[part] != part) part = parent_[part] = parent_[parent_[part]];
    return part;
  }
  void Tie(int a, int b) { parent_[Find(a)] = Find(b); }

 private:
  std::vector<int> parent_;
};

// Still ends are left out, since no motion passes through them: two bodies that touch the same
// still plane are not tied by it. A part may be visited twice, which changes nothing in the ties.
template <class Visit>
void VisitParts(const Measure& measure, const std::vector<Body>& bodies, const Visit& visit) {
  const auto visitSize = [&](const End& end, bool isSecond) {
    if (end.body == End::kStill) return;
    if (bodies[end.body].isNumber) visit(end.body * kParts + kShift);  // places hang on it
    // A body with one size has only the first: for the second the test is 1 > 1, and nothing is
    // visited.
    if (bodies[end.body].sizes > int{isSecond}) visit(end.body * kParts + (isSecond ? kSecondSize : kFirstSize));
  };
  const Relation& relation = measure.relation;
  // Bodies can share a middle whatever their radii, so a change of radius must not spread through
  // this form.
  const bool comparesSizes = relation.form != Form::Concentric;
  switch (relation.form) {
    case Form::FirstSize:
    case Form::SecondSize:
      return visitSize(measure.ends[0], relation.form == Form::SecondSize);
    case Form::EqualSize:
      for (const int i : {0, 1}) visitSize(measure.ends[i], relation.second[i]);
      return;
    case Form::Parallel:
    case Form::Perpendicular:
    case Form::Angle:
      for (const int i : {0, 1}) {
        if (measure.ends[i].body != End::kStill) visit(measure.ends[i].body * kParts + kTurn);
      }
      return;
    default:
      for (const End& end : measure.ends) {
        if (end.body == End::kStill) continue;
        visit(end.body * kParts + kShift);
        visit(end.body * kParts + kTurn);
        for (const bool isSecond : {false, true}) {
          if (comparesSizes) visitSize(end, isSecond);
        }
      }
  }
}

template <class Visit>
void VisitParts(const Condition& condition, const std::vector<Body>& bodies, const Visit& visit) {
  if (condition.terms.empty()) return VisitParts(static_cast<const Measure&>(condition), bodies, visit);
  for (const auto& term : condition.terms) VisitParts(term.measure, bodies, visit);
}

template <class Visit>
void VisitEnds(Condition& condition, const Visit& visit) {
  for (End& end : condition.ends) {
    if (end.body != End::kStill) visit(end);
  }
  for (auto& term : condition.terms) {
    for (End& end : term.measure.ends) {
      if (end.body != End::kStill) visit(end);
    }
  }
}

// The conditions that do not hold at the start, and all that hang together with them. None when shifts alone are to do
// and one of them is not about places.
std::optional<std::vector<int>> FindReached(const Component& component, const std::vector<int>& broken,
                                            bool onlyShifts) {
  constexpr int kNone = -1;
  Ties ties(component.bodies.size());
  std::vector<int> first(component.conditions.size(), kNone);
  for (std::size_t i = 0; i < component.conditions.size(); ++i) {
    // Tying each part to the first one visited lets that one stand for the whole condition. With
    // onlyShifts a Parallel condition keeps kNone and links no bodies.
    VisitParts(component.conditions[i], component.bodies, [&](int part) {
      if (onlyShifts && part % kParts != kShift) return;
      if (first[i] == kNone) first[i] = part;
      ties.Tie(part, first[i]);
    });
  }
  std::vector<bool> isReached(component.bodies.size() * kParts);
  for (const int i : broken) {
    // The mark sits on the root, so it may be set only once all ties are made.
    if (first[i] != kNone) isReached[ties.Find(first[i])] = true;
    if (first[i] == kNone && onlyShifts) return std::nullopt;
  }
  // What shifts keeps the sizes that it is told, though another one of its own may change.
  const auto tellsSize = [&](const Condition& condition) {
    const Form form = condition.relation.form;
    const int body = condition.ends.empty() ? End::kStill : condition.ends[0].body;
    return onlyShifts && (form == Form::FirstSize || form == Form::SecondSize) && body != End::kStill &&
           isReached[ties.Find(body * kParts + kShift)];
  };
  std::vector<int> reached;
  for (std::size_t i = 0; i < component.conditions.size(); ++i) {
    // The search needs broken in ascending order, as SolveParts fills it.
    const bool isPart = first[i] == kNone ? std::ranges::binary_search(broken, i) || tellsSize(component.conditions[i])
                                          : isReached[ties.Find(first[i])];
    if (isPart) reached.push_back(static_cast<int>(i));
  }
  return reached;
}

// Works on a copy with its own numbering, so component stays as it was unless the answer is
// Solved.
State SolvePart(Component& component, const std::vector<int>& reached, bool onlyShifts, const GoOn& goOn) {
  std::vector<int> places(component.bodies.size()), moving;
  std::vector<Condition> conditions;
  for (const int i : reached) {
    conditions.push_back(component.conditions[i]);
    VisitEnds(conditions.back(), [&](const End& end) { moving.push_back(end.body); });
  }
  // Sorted because unique removes only equal neighbours, and because the pivots are checked by
  // binary search.
  std::ranges::sort(moving);
  const auto repeated = std::ranges::unique(moving);
  moving.erase(repeated.begin(), repeated.end());

  Component part;
  part.radius = component.radius;
  for (const int body : moving) {
    // If bodies 3 and 7 take part, 3 becomes 0 and 7 becomes 1; the order of moving leads back
    // from the answer below.
    places[body] = static_cast<int>(part.bodies.size());
    part.bodies.push_back(component.bodies[body]);
  }
  for (Condition& condition : conditions) VisitEnds(condition, [&](End& end) { end.body = places[end.body]; });
  part.conditions = std::move(conditions);
  for (const Condition& pivot : component.pivots) {
    const auto isPart = [&](const End& end) {
      return end.body == End::kStill || std::ranges::binary_search(moving, end.body);
    };
    // A body outside the part still has 0 in places, so a pivot that names one must be dropped
    // here, or it would end up on the first body.
    if (!std::ranges::all_of(pivot.ends, isPart)) continue;
    part.pivots.push_back(pivot);
    VisitEnds(part.pivots.back(), [&](End& end) { end.body = places[end.body]; });
  }

  const Answer answer = SolveSoundly(part, {.whole = &component, .onlyShifts = onlyShifts}, goOn);
  if (answer.state != State::Solved) return answer.state;
  for (std::size_t i = 0; i < moving.size(); ++i) component.bodies[moving[i]] = answer.component.bodies[i];
  for (std::size_t i = 0; i < reached.size(); ++i) {
    const Condition& solved = answer.component.conditions[i];
    if (!solved.isChanged) continue;
    Condition& own = component.conditions[reached[i]];
    // The ends are not copied back: they carry the numbers of the part and would name the wrong
    // bodies in component.
    own.relation = solved.relation;
    own.kept = solved.kept;
    own.isBroken = solved.isBroken;
    own.isChanged = true;
    for (std::size_t term = 0; term < own.terms.size(); ++term) {
      own.terms[term].measure.relation = solved.terms[term].measure.relation;
    }
  }
  return State::Solved;
}

State SolveParts(Component& component, const GoOn& goOn) {
  std::vector<int> broken;
  for (std::size_t i = 0; i < component.conditions.size(); ++i) {
    const Condition& condition = component.conditions[i];
    const bool holds =
        condition.terms.empty() ? !condition.isBroken : std::abs(component.Sum(condition)) <= kLinearTolerance;
    if (!holds) broken.push_back(static_cast<int>(i));
  }
  if (broken.empty()) return State::Solved;
  // Who can shift does not turn. So what only compares directions or sizes need not be looked at first.
  State state = State::Failed;
  for (const bool onlyShifts : {true, false}) {
    const auto reached = FindReached(component, broken, onlyShifts);
    // Of 11 conditions 5 may be reached, while 6 are too many. If both rounds are skipped, the
    // result is Failed, just as after a failed solve.
    if (!reached || reached->size() > component.conditions.size() / 2) continue;
    state = SolvePart(component, *reached, onlyShifts, goOn);
    if (state != State::Failed) break;
  }
  return state;
}

}  // namespace

// Its joints stay smooth.
State SolveReached(Component& component, const GoOn& goOn) {
  auto& conditions = component.conditions;
  // A number rather than an iterator, which appending could invalidate.
  const auto count = static_cast<std::ptrdiff_t>(conditions.size());
  std::ranges::move(FindSmoothJoints(component), std::back_inserter(conditions));
  const State state = SolveParts(component, goOn);
  // The joints lie behind the component's own conditions, so this removes just them, whatever the
  // state. Bodies that moved stay moved.
  conditions.erase(conditions.begin() + count, conditions.end());
  return state;
}

}  // namespace QS3X160000
