/*
 * Solves again the groups of geometry that have become due and answers how their bodies moved. An
 * evaluation first regroups, then EvaluateDue asks the application for current values, sorts the
 * due groups and solves one after the other. Solve starts a group from a drag, from given
 * positions or from the bodies as they stand, and leaves the outcome in the group's component,
 * where Motion reads it. The flag isEvaluated_ holds only after a run that nothing aborted;
 * isBusy_ turns away an evaluation asked for during another. A group that has moved stays due for
 * the next evaluation.
 */
#include <algorithm>
#include <numbers>

#include "constraints/answer.h"
#include "constraints/choose.h"
#include "constraints/figures.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

// A line that turned there and back on its way may have slid in itself. What ends it must not go along.
bool HasOnlySlid(const QS3X_g_node& node, const Body& body) {
  const bool isLine =
      node.role == QS3X_g_node::Role::Geometry && node.type == QS3X_QSN3_g_type::Line && !node.set && !node.shown;
  // The cross product leaves only the part of the shift that leads off the line: a shift of 5
  // along it and 0 across counts as slid. The rotation must be exactly none, not merely small.
  return isLine && body.rotation == Rotation() && Length(Cross(body.shift, node.start.z)) < kLinearTolerance / 1000;
}

// What would move a part to another place can only turn and shift it. Its lines would hold mirrored ones, too.
bool CanFollow(const QS3X_g_node& dragged, const Rotation& r) {
  const auto placesPart = [](const Node* use) {
    const QS3X_g_node* const transform = TransformOf(*use);
    return transform && !transform->IsConstant();
  };
  const auto isPlaced = [&](const QS3X_g_node* member) { return std::ranges::any_of(member->uses, placesPart); };
  // In a right-handed frame x cross y is z and y cross z is x, so both terms vanish. A mirrored
  // one such as x, y, -z gives 2 + 2 = 4, and then no member may be placed by a transform that can
  // change.
  return Length(Cross(r.x, r.y) - r.z) + Length(Cross(r.y, r.z) - r.x) < kAlike ||
         std::ranges::none_of(dragged.members, isPlaced);
}

Heading HeadingOf(const Body& dragged, double radius) {
  // The radius makes a length of the turn, so that it can be weighed against the shift. A shift of
  // 3 and a turn worth 4 give 5 together and the heading 0.6 and 0.8; without any motion both stay
  // zero, and nothing is divided by zero.
  const Heading whole{dragged.shift, TurnBetween({}, dragged.rotation) * radius};
  const double far = std::hypot(Length(whole.shift), Length(whole.turn));
  return far > 0 ? Heading{whole.shift * (1 / far), whole.turn * (1 / far)} : whole;
}
bool AreAlike(const Heading& one, const Heading& other) {
  return Length(one.shift - other.shift) < kAlike && Length(one.turn - other.turn) < kAlike;
}

bool AreTurnedAlike(const Body& one, const Body& other) { return ChordBetween(one.rotation, other.rotation) < kAlike; }

// In how many steps others follow there. In one that turns them far a solve finds nothing, or turns a crank over. Who
// only shifted, as a screw in a plate, or went along with what is dragged has turned over nowhere.
int CountSteps(const Component& component, int dragged, const Body& wanted, bool isSolved) {
  // In radians, for one step. A farthest turn of 1.0 gives 1.0 / 0.35 = 2.86, hence 3 steps.
  constexpr double kFar = 0.35;
  const double own = Length(TurnTo(wanted.rotation));
  // Equal rotation is not enough: the body's centre must also land where the wanted motion would
  // carry it.
  const auto hasGoneAlong = [&](const Body& body) {
    return ChordBetween(body.rotation, wanted.rotation) < kAngularTolerance &&
           Length(body.Moved(body.centre) - wanted.Moved(body.centre)) < kLinearTolerance;
  };
  // After a solve that succeeded at once, the turn of the dragged body counts only if some other
  // body has turned on its own. After a failure it counts in any case, as the other bodies then
  // tell nothing reliable.
  double farthest = isSolved ? 0 : own;
  for (int i = 0; i < static_cast<int>(component.bodies.size()); ++i) {
    const Body& body = component.bodies[i];
    const double turn = Length(TurnTo(body.rotation));
    if (i == dragged || body.rank != Rank::Placed || turn < kAngularTolerance || hasGoneAlong(body)) continue;
    farthest = std::max({farthest, own, turn});
  }
  return std::max(1, static_cast<int>(std::ceil(farthest / kFar)));
}

// How a body gets there, as the thread of a screw: so a lever stays on its pin.
std::vector<Body> StepsTo(const Body& wanted, int count) {
  const Vec turn = TurnTo(wanted.rotation), axis = Unit(turn, {});
  const double angle = Length(turn);
  Body last = wanted;
  if (angle > kAngularTolerance) {
    // Only the shift across the axis can be explained by a turn about another point. What runs
    // along the axis remains as the pitch of the screw.
    const Vec across = last.shift - axis * Dot(last.shift, axis);
    // Finds the point that the turn leaves on its axis. With a quarter turn about z and a shift of
    // (2, 0), the tangent is 1 and the point lies (1, 1) from the centre: turning the centre about
    // it leads to (2, 0). For a tiny angle the tangent nears zero, hence the check before.
    last.TurnAbout(last.centre + (across + Cross(axis, across) * (1 / std::tan(angle / 2))) * 0.5);
  }
  std::vector<Body> steps(count, last);
  for (int i = 0; i < count; ++i) {
    const double part = (i + 1.0) / count;
    // Turn and pitch grow in equal parts: with four steps the first has a quarter of each. Each
    // step is then expressed about the wanted centre again, which the callers' bodies use.
    steps[i].rotation = Turn(turn * part);
    steps[i].shift = last.shift * part;
    steps[i].TurnAbout(wanted.centre);
  }
  // The last step is the wanted body itself, so that rounding on the way does not shift the goal.
  steps.back() = wanted;
  return steps;
}

}  // namespace

void System::MakeDue(Group& group) {
  // The flag mirrors membership in due_, so a group stands there once however often it is
  // reported. Whoever takes a group out must clear it, as EvaluateDue does.
  if (!group.isDue) due_.push_back(&group);
  group.isDue = true;
}

// Dimensions and equations change their values without a word.
void System::AskValues() {
  for (Watch& watch : watches_) {
    // Without a callback a dimension counts as 0 and as not rigid. The comparison below is exact:
    // even the smallest change makes the group due.
    const double value = ask.qsn.value_of_d ? ask.qsn.value_of_d(watch.application) : 0;
    const bool isRigid = ask.qsn.rigid_d && ask.qsn.rigid_d(watch.application) != 0;
    if (value == watch.value && isRigid == watch.isRigid) continue;
    watch.dimension->value = watch.value = value;
    watch.dimension->isRigid = watch.isRigid = isRigid;
    watch.dimension->isTold = true;
    MakeDue(*watch.group);
  }
  for (const auto& [equation, group] : equations_) {
    if (auto told = AskNumbers(*equation); told != equation->told) {
      equation->told = std::move(told);
      MakeDue(*group);
    }
  }
}

bool System::StillHolds() const {
  // Asks the same values as AskValues but stores nothing and makes nothing due, so a later
  // evaluation still notices the change.
  if (!isEvaluated_ || !touched_.empty()) return false;
  return std::ranges::all_of(watches_,
                             [this](const Watch& watch) {
                               return AskValue(*watch.dimension) == watch.value &&
                                      AskRigid(*watch.dimension) == watch.isRigid;
                             }) &&
         std::ranges::all_of(equations_,
                             [this](const auto& watch) { return AskNumbers(*watch.first) == watch.first->told; });
}

bool System::Evaluate(bool full) {
  if (isBusy_) return false;
  Regroup();
  if (full) {
    ReadAnew();
    for (const auto& group : groups_) MakeDue(*group);
  }
  // The answer tells whether anything was due, not whether it could be solved.
  return EvaluateDue(nullptr);
}

// Whether the geometry can stand there, or be so large.
bool System::IsSound(const Drag& drag) {
  using enum QS3X_QSN3_drag_transformation;
  // Relies on the enumerators from Radius to HalfAngle standing together. For these the wanted
  // size comes in shift.x; the others are judged as a motion.
  if (drag.transformation < Radius || drag.transformation > HalfAngle) {
    return Body{.rotation = drag.rotation, .shift = drag.shift}.IsSound();
  }
  using D = QS3X_QSN3_d_type;
  const auto size = drag.transformation == Radius        ? D::Radius
                    : drag.transformation == MinorRadius ? D::MinorRadius
                                                         : D::HalfAngle;
  const Shape shape{.type = drag.node->type};
  // A bare shape of the same type is enough to learn whether such a size exists for it at all. A
  // set has none.
  const bool hasSize = !drag.node->set && Relate(size, 0, true, &shape, 1, nullptr).form != Form::None;
  const double most = size == D::HalfAngle ? std::numbers::pi / 2 : Body::kUnlimited;
  return hasSize && drag.shift.x > kLinearTolerance && drag.shift.x < most;
}

bool System::Evaluate(const Drag& drag) {
  if (isBusy_ || drag.node->IsStill() || !IsSound(drag)) return false;
  Regroup();
  Group& group = *drag.node->Root()->group;
  MakeDue(group);
  group.hasMoved = true;  // so that the next evaluation starts it anew
  EvaluateDue(&drag);
  // Other due groups are solved in the same run, and one that aborts makes this false too.
  // Otherwise only the state of the dragged group counts.
  return isEvaluated_ && group.state == Component::State::Solved;
}

void System::Give(QS3X_g_node& node, const Given& given) {
  if (node.IsStill() || node.set || !Body{.rotation = given.rotation, .shift = given.shift}.IsSound()) return;
  // Replaces what was given before and waits on the node until SolveGiven uses it up.
  node.given = std::make_unique<const Given>(given);
  Touch(&node);
}

bool System::Follow() {
  if (isBusy_) return false;
  Regroup();
  EvaluateDue(nullptr);
  const auto isSolved = [](const auto& group) { return group->state == Component::State::Solved; };
  // Looks at all groups, also those that were not due: one that failed earlier still makes the
  // answer false.
  return isEvaluated_ && std::ranges::all_of(groups_, isSolved);
}

bool System::EvaluateDue(const Drag* drag) {
  const Busy busy(isBusy_);
  AskValues();
  ++reading_;
  // By the id of the first geometry, so that the order of solving does not depend on which group
  // became due first. No due group may be without geometry.
  std::ranges::sort(due_, {}, [](const Group* group) { return group->geometries.front()->id; });

  isEvaluated_ = false;
  const bool isNeeded = !due_.empty();
  const size_t known = moved_.size();
  // Stops at the first group that is aborted. The return below then leaves due_ untouched, so the
  // next evaluation takes up all of them again.
  const bool isWhole = std::ranges::all_of(due_, [&](Group* group) {
    Solve(*group, drag);
    return group->state != Component::State::Aborted;
  });
  if (moved_.size() != known) std::ranges::sort(moved_, {}, &Node::id);
  if (!isWhole) return isNeeded;
  isEvaluated_ = true;
  lastKnown_ = lastId_;
  // The assignment is meant: it sets the flag anew and at once decides who stays. Groups that have
  // moved remain due, the others leave.
  std::erase_if(due_, [](Group* group) { return !(group->isDue = group->hasMoved); });
  return isNeeded;
}

bool System::GoOn(QS3X_QSN3_abort_code code) const {
  return !ask.qsn.abort_check || ask.qsn.abort_check(application_, code) != QS3X_QSN3_abort_response::Stop;
}

void System::Solve(Group& group, const Drag* drag) {
  Renew(group);
  const bool isDragged = drag && drag->node->Root()->group == &group;
  const bool isGiven = std::ranges::any_of(group.geometries, [](const auto* node) { return node->given != nullptr; });
  // A drag goes before given positions, which then stay on their nodes for a later solve.
  group.state = isDragged ? SolveDrag(group, *drag) : isGiven ? SolveGiven(group) : SolveFromStart(group);
  group.blame.reset();
  group.freeMotion.clear();
  group.undrivenMotion.clear();
  const auto moves = [&](const QS3X_g_node* control) {
    return control && control->group == &group && group.component.bodies[control->body].Moves();
  };
  for (auto* node : group.geometries) {
    Body& body = group.component.bodies[node->body];
    // Must come before the check for motion below, or a line that only slid in itself would be
    // reported as moved. The dragged line is exempt, since its sliding was asked for.
    if (HasOnlySlid(*node, body) && !(isDragged && drag->node == node)) body.Rest();
    // A node enters moved_ only when its mark is first set, so it is not listed twice. It also
    // counts as moved when a control of it in the same group does.
    if (!node->hasMoved && (body.Moves() || std::ranges::any_of(node->controls, moves))) {
      node->hasMoved = true;
      moved_.push_back(node);
    }
    group.hasMoved |= node->hasMoved;
  }
}

Component::State System::SolveFromStart(Group& group) {
  auto state = SolveReached(group.component, [this] { return GoOn(); });
  // The rules are brought in only if the plain solve fails; otherwise none of them stays marked as
  // let go.
  if (state == Component::State::Failed) {
    state = SolveWithRules(group, group.component.bodies, {}, false);
  } else {
    for (auto* rule : RulesOf(group)) rule->isLetGo = false;
  }
  if (state != Component::State::Solved || !HasTipped(group.component)) return state;
  // A solution that has tipped over is not kept: the bodies go back to rest and the group counts
  // as failed.
  for (Body& body : group.component.bodies) body.Rest();
  return Component::State::Failed;
}

// Puts what is dragged where the drag wants it, and answers which body that is.
int System::Place(const Drag& drag, std::vector<Body>& bodies) {
  using enum QS3X_QSN3_drag_transformation;
  const Shape& start = drag.node->start;
  Body& body = bodies[drag.node->body];
  if (drag.transformation >= Radius && drag.transformation <= HalfAngle) {
    const bool isSecond = drag.transformation == MinorRadius;
    // A body holds the change of its size, not the size: a wanted radius of 8 with 5 at the start
    // gives 3.
    body.size[isSecond] = drag.shift.x - (isSecond ? start.b : start.a);
    return drag.node->body;
  }
  if (drag.transformation == AlongCurve) {
    const auto places = PlacesUnder(*drag.node);
    // Here the body that answers is the one Slide names, which need not be that of the node.
    // Without a curve beneath, the drag goes on as a plain shift.
    if (!places.empty()) return Slide(*places.front(), start.point + drag.shift, bodies);
  }
  // As the drag sees it.
  const Shape* const place = drag.node->Root()->place.get();
  Body seen = place ? Seen(body, *place) : body;
  if (drag.held) seen.TurnAbout(*drag.held);
  if (drag.transformation == AxialRotation || drag.transformation == General) seen.rotation = drag.rotation;
  // The drag gives its shift about the origin, a body about its centre. After a half turn about z
  // with the centre at (2, 0, 0) and no shift in the drag, the centre goes to (-2, 0, 0), so the
  // body's shift is (-4, 0, 0).
  seen.shift = seen.rotation * seen.centre + drag.shift - seen.centre;
  if (place) seen = Seen(seen, Inverse(*place));
  body.centre = seen.centre;
  body.rotation = seen.rotation;
  body.shift = seen.shift;
  return drag.node->body;
}

// Solves with what is dragged where it is wanted, and takes others there in steps that none of them turns far in.
Component::State System::Lead(Group& group, const std::vector<Body>& start, int dragged) {
  const auto solve = [&](const std::vector<Body>& bodies) { return SolveWithRules(group, bodies, {}, false); };
  const auto state = solve(start);
  if (state == Component::State::Aborted) return state;
  const bool isSolved = state == Component::State::Solved;
  const int count = CountSteps(group.component, dragged, start[dragged], isSolved);
  if (count == 1) return state;
  const auto atOnce = group.component.bodies;
  auto bodies = start;
  for (const Body& step : StepsTo(start[dragged], count)) {
    // The others go on from where the last step left them; only the dragged body is set anew.
    bodies[dragged] = step;
    const auto next = solve(bodies);
    // The component now holds the failed step, so the solution found at once has to be solved for
    // again.
    if (next == Component::State::Failed && isSolved) return solve(start);
    if (next != Component::State::Solved) return next;
    bodies = group.component.bodies;
  }
  // The number of steps changes where what is free to slide comes to lie.
  const bool isSame = isSolved && std::ranges::equal(atOnce, bodies, AreTurnedAlike);
  return isSame ? solve(start) : Component::State::Solved;
}

Component::State System::SolveDrag(Group& group, const Drag& drag) {
  if (!CanFollow(*drag.node, drag.rotation)) return Component::State::Failed;
  Component& component = group.component;
  auto start = component.bodies;
  const int dragged = Place(drag, start);

  // With nothing else that drives, the drag itself tells which rules contradict it. One that leads another way is not
  // bound to what the last one has told.
  const bool isDriven = std::ranges::any_of(component.conditions, &Condition::isDriving);
  const Heading heading = HeadingOf(start[dragged], component.radius);
  const bool isAssessed = group.assessedFor && AreAlike(heading, *group.assessedFor);
  if (!isDriven && !isAssessed && !RulesOf(group).empty()) {
    Read(group, false);
    BeginAssessment(group, component.Linearise(Component::Freedom::All), &start[dragged], dragged);
    std::vector<QS3X_rule_node*> rules = RulesOf(group);
    if (group.IsDraggedAnyhow()) std::erase_if(rules, &QS3X_rule_node::isRefused);
    AssessRules(group, rules);
    group.assessedFor = heading;
  }

  // Taken before the solve, as Place may have set the dragged body about another centre. At the
  // end the motion is expressed about this one again.
  const Vec centre = component.bodies[dragged].centre;
  const Rank rank = start[dragged].rank;
  start[dragged].isGiven = true;
  auto state = Lead(group, start, dragged);
  // First the drag is binding. If that fails and the drag is not specific, the body becomes a wish
  // of its own rank, and Approach then works from that solution towards the wanted place.
  if (state == Component::State::Failed && !drag.isSpecific) {
    start[dragged].isGiven = false;
    start[dragged].rank = Rank::Dragged;
    state = SolveWithRules(group, start, {}, false);
    if (state == Component::State::Solved)
      state = Approach(component, dragged, start[dragged], drag.held.has_value(), [this] { return GoOn(); });
  }
  component.bodies[dragged].TurnAbout(centre);
  component.bodies[dragged].isGiven = false;
  component.bodies[dragged].rank = rank;
  return state;
}

// What was given goes there and no farther. Points that it takes along begin at the place on their curve that is
// nearest then.
Component::State System::SolveGiven(Group& group) {
  Component& component = group.component;
  auto start = component.bodies;
  Terms terms{.follows = true};
  for (const auto* node : group.geometries) {
    if (!node->given) continue;
    Body& body = start[node->body];
    body.rotation = node->given->rotation;
    body.shift = body.rotation * body.centre + node->given->shift - body.centre;
    std::ranges::copy(node->given->size, body.size);
    if (!node->given->stays) continue;
    body.isGiven = true;
    // Only what must stay counts here; a given body that need not stay is merely a place to begin
    // at.
    terms.told = std::max(terms.told, WayOf(component, body));
  }
  // A loop of its own, since the points must be read after every given body has its new position.
  for (const auto* node : group.geometries) {
    if (!node->given || node->type != G::Point) continue;
    for (const auto* place : PlacesUnder(*node)) Slide(*place, start[node->body].Moved(node->start.point), start);
  }
  const auto state = SolveWithRules(group, start, terms, false);
  for (auto* node : group.geometries) {
    if (node->given && node->given->stays) component.bodies[node->body].isGiven = false;
    // Given positions serve for one solve, whatever its outcome, and the bodies are released with
    // them.
    node->given.reset();
  }
  return state;
}

void System::Reset() {
  isEvaluated_ = isBusy_ = false;
  ReadAnew();  // a callback that failed has told nothing true
}

std::optional<Body> System::Motion(const QS3X_g_node* node) const {
  const Group* group = node->group;
  if (node->isFixed) return {};  // in a set that moves, it slides in itself
  // No answer also means that nothing is known: before an evaluation, or where the group was not
  // solved. A body at rest gives the same.
  if (!isEvaluated_ || !group || group->state != Component::State::Solved) return {};
  const Body& body = group->component.bodies[node->body];
  if (!body.Moves()) return {};
  const Shape* const place = node->Root()->place.get();
  return place ? Seen(body, *place) : body;
}

}  // namespace QS3X160000
