/*
 * Answers questions about how things stand after an evaluation: how a node fared, what is to blame
 * for a failure, and whether a value or an equation holds. Blames and free motions are worked out
 * when first asked for and then kept in the group, so the first question costs a linearisation and
 * later ones do not. A failed group is told through its blame. In a solved one, a motion that uses
 * all the freedom left shows whether a geometry or a variable can still change. Without an
 * evaluation, geometry that is not fixed is Unknown, while numbers and measures begin a new
 * reading.
 */
#include <algorithm>
#include <cmath>
#include <numeric>

#include "constraints/figures.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using GStatus = QS3X_QSN3_g_node_status;
using DStatus = QS3X_QSN3_d_node_status;
using State = Component::State;

// There is no angle about an axis along which one of the legs points, and no arc between ends that meet.
bool HasCollapsed(const Measure& measure) {
  if (measure.relation.form == Form::ArcLength) return ValueAtStart(measure) < kNearby;
  if (measure.relation.form != Form::PlanarAngle) return false;
  const auto& ends = measure.ends;
  // The third end is the axis. With unit directions, each cross product is as long as the sine
  // between a leg and the axis, so one leg along the axis is enough to bring the product to 0.
  return Length(Cross(ends[0].start.z, ends[2].start.z)) * Length(Cross(ends[1].start.z, ends[2].start.z)) < kNearby;
}

// The form is tested first, since a measure without one has no ends to rely on.
bool IsMeasurable(const Measure& measure) { return measure.relation.form != Form::None && !HasCollapsed(measure); }

constexpr double kDrift = 1e-6;  // more, and a free motion changes the shape

// Looks in the list that the geometry keeps of its relations, so it costs no walk through the
// ends.
bool Names(const Node& relation, const QS3X_g_node& node) {
  return std::ranges::find(node.uses, &relation) != node.uses.end();
}

// Each row is held to the tolerance of its own kind, and an error equal to that still passes.
// Without rows the answer is true.
bool Holds(const RowsOf<double>& rows, double linear, double angular) {
  return std::ranges::all_of(rows,
                             [=](const auto& row) { return std::abs(row.error) <= (row.isAngle ? angular : linear); });
}

}  // namespace

// Adds the rows one by one to a basis until one contradicts those before it; its node is the one
// to blame. So the order of adding decides who is blamed, and the sort below is part of the
// result. When no row contradicts, the failure is not one of too many conditions, and the worst
// condition is named instead.
Blame System::FindBlame(const Group& group) {
  const Component& component = group.component;
  // A lone geometry that stands nowhere.
  if (component.conditions.empty()) return {group.geometries.front(), false, {}};
  const auto linear = component.Linearise(Component::Freedom::All);
  auto nodeOf = [&](int row) { return component.conditions[linear.infos[row].condition].node; };

  // What drives comes early: not the drag is to blame, but the relation that stops it. Fixed geometry comes before it:
  // when no relation stops the drag, that is told at the drag, since geometry cannot tell it.
  auto rankOf = [&](int row) {
    const Condition& condition = component.conditions[linear.infos[row].condition];
    return condition.node->kind == QS3X_VRM_all_node_types::G ? 0 : condition.isDriving ? 1 : 2;
  };
  RowBasis basis(linear.rows, {}, component.Columns());
  std::vector<int> order(linear.rows.Count());
  std::iota(order.begin(), order.end(), 0);
  // The sort has to be stable: rows of equal rank keep the order of their conditions, so among
  // plain relations the blame falls on a later one.
  std::ranges::stable_sort(order, {}, rankOf);
  Rows needed;  // without those that only repeat others, the last one to blame
  std::vector<Node*> nodes;
  bool isContradictory = false;
  for (const int row : order) {
    const RowBasis::Answer answer = basis.Add(linear.rows[row], -linear.infos[row].error);
    if (answer == RowBasis::Answer::Redundant) continue;
    // `needed` and `nodes` grow together: row i of the one belongs to entry i of the other, which
    // the search for partners below relies on.
    for (const Entry& entry : linear.rows[row]) needed.Add(entry.column, entry.value, entry.follows);
    needed.End();
    nodes.push_back(nodeOf(row));
    isContradictory = answer == RowBasis::Answer::Contradictory;
    // Stopping here makes the contradicting row the last one in `needed`, as `nodes.back()` and
    // `wanted.back()` expect.
    if (isContradictory) break;
  }
  if (!isContradictory) return {component.conditions[component.worst].node, false, {}};

  // Asked for alone, its change cannot be had without the rows that it depends on.
  Blame blame{nodes.back(), true, {}};
  // Asks for a change of 1 in the contradicting row and of 0 in the others. Rows that have no part
  // in the conflict can keep their 0 exactly; those that do are left with an error.
  std::vector<double> wanted(needed.Count());
  wanted.back() = 1;
  LeastNorm solver(needed, component.Columns());
  solver.Solve(wanted);
  for (int row = 0; row < needed.Count(); ++row) {
    // One relation can give several rows, so its own node may turn up again among them and is left
    // out.
    if (std::abs(solver.Error()[row]) > kDrift && nodes[row] != blame.node) blame.with.push_back(nodes[row]);
  }
  // `unique` drops only neighbours that are equal, so the sort must come first. It also gives the
  // promised order of making.
  std::ranges::sort(blame.with, {}, &Node::id);
  const auto repeated = std::ranges::unique(blame.with);
  blame.with.erase(repeated.begin(), repeated.end());
  return blame;
}

// The reference points into the group, so it lasts no longer than the blame that is kept there.
const Blame& System::BlameOf(Group& group) const {
  if (!group.blame) group.blame = FindBlame(group);
  return *group.blame;
}

// Takes an angle with a reference or a third end, the ones that can be measured about an axis.
bool System::CanCollapse(const Dimension& dimension) {
  return dimension.type == QS3X_QSN3_d_type::Angle && (dimension.reference || dimension.ends.size() > 2);
}

// Both tests need an evaluation, so the answer is true before there is one. Only dimensions listed
// as collapsible are looked at one by one; the rest are covered by the states of their groups.
bool System::DoAllHold() {
  const auto hasFailed = [this](const auto& group) { return isEvaluated_ && group->state == State::Failed; };
  const auto hasCollapsed = [this](const Dimension* dimension) { return Status(*dimension) == DStatus::Collapsed; };
  return std::ranges::none_of(groups_, hasFailed) && std::ranges::none_of(collapsible_, hasCollapsed);
}

std::vector<const Blame*> System::Failures() {
  std::vector<Group*> failed;
  for (const auto& group : groups_) {
    if (isEvaluated_ && group->state == State::Failed) failed.push_back(group.get());
  }
  // Groups have no order of their own that a caller could count on, so they go by the id of their
  // first geometry, the earliest made.
  std::ranges::sort(failed, {}, [](const Group* group) { return group->geometries.front()->id; });
  std::vector<const Blame*> failures;
  for (Group* group : failed) failures.push_back(&BlameOf(*group));
  return failures;
}

// In a failed group just the blamed relation is told as failing. The others count as Solved, so
// that the application marks one culprit and not the whole group.
DStatus System::GroupStatus(Group& group, const Node& relation) const {
  if (group.state == State::Solved) return DStatus::Solved;
  if (group.state != State::Failed) return DStatus::Unknown;
  const Blame& blame = BlameOf(group);
  if (blame.node != &relation) return DStatus::Solved;
  return blame.isOverDefined ? DStatus::OverDefined : DStatus::NotConsistent;
}

DStatus System::Status(const Dimension& dimension) {
  const Standing standing = StandingOf(dimension);
  if (!IsKnown(dimension) || standing == Standing::Orphan) return DStatus::Unknown;
  if (standing == Standing::Passive) return DStatus::Unknown;
  if (standing == Standing::BetweenFixed) return DStatus::BetweenFixed;
  if (standing == Standing::InOneSet) return DStatus::InOneSet;
  const DStatus status = JoiningStatus(dimension);
  // A collapse overrides what the group says, as the group may well be solved with a leg along the
  // axis. `CanCollapse` comes before the measure, which is then built only where it can matter.
  return isEvaluated_ && CanCollapse(dimension) && HasCollapsed(SolvedMeasureOf(dimension)) ? DStatus::Collapsed
                                                                                            : status;
}

DStatus System::JoiningStatus(const Node& relation) {
  if (!IsKnown(relation) || relation.isOrphan || !relation.isMeasurable) return DStatus::Unknown;
  // The first node that is not constant decides, because those that one relation joins and that
  // can move share a group.
  for (auto* node : relation.joined) {
    if (node->IsConstant()) continue;
    if (!node->group) return DStatus::Unknown;
    return isEvaluated_ ? GroupStatus(*node->group, relation) : DStatus::Solved;  // as far as configure can tell
  }
  // Reached when nothing joined can vary. BetweenFixed needs all of them to be still; a constant
  // that is not still makes it Solved.
  return std::ranges::all_of(relation.joined, &QS3X_g_node::IsStill) ? DStatus::BetweenFixed : DStatus::Solved;
}

DStatus System::Status(const QS3X_e_node& equation) { return JoiningStatus(equation); }

DStatus System::Status(const QS3X_rule_node& rule) {
  return rule.IsImposed() && !rule.isLetGo ? JoiningStatus(rule) : DStatus::Unknown;
}

// A motion in which every geometry moves that can.
std::vector<double> System::FindFreeMotion(const Component& component, const Linearised& structure, bool isDriven) {
  Rows held;
  held.Reserve(structure.rows);
  for (int row = 0; row < structure.rows.Count(); ++row) {
    const auto& info = structure.infos[row];
    // Without the rows of driving values, the motion may also change what is driven. Rows of the
    // same conditions that are no values stay held.
    if (!isDriven && info.isValue && component.conditions[info.condition].isDriving) continue;
    for (const auto& entry : structure.rows[row]) held.Add(entry.column, entry.value);
    held.End();
  }
  std::vector<double> any(component.Columns());
  // Equal numbers could hide a freedom. With equal weights and a row that holds a + b at 0, a
  // start of 1, 1 leaves nothing, while 1, 2 leaves -0.5, 0.5.
  for (int i = 0; i < component.Columns(); ++i) any[i] = Unlike(i);
  return LeftFree(any, held, component.Weights());
}

// An empty vector means not worked out yet. The two motions are kept apart, since holding the
// driving values gives another answer than letting them go.
const std::vector<double>& System::FreeMotion(Group& group, bool isDriven) {
  auto& motion = isDriven ? group.freeMotion : group.undrivenMotion;
  if (!motion.empty()) return motion;
  // The group may have been solved without its component being filled, so it is read here, rules
  // included, before it is linearised.
  if (group.component.bodies.empty()) Read(group, true);
  const Component& component = group.component;
  return motion = FindFreeMotion(component, component.Linearise(Component::Freedom::All), isDriven);
}

// Multiplies the slopes of the measure with the free motion. Slopes of 1 and -1 with motions of
// 0.3 and 0.3 give 0, so the distance stays though both ends move; 0.3 and 0.5 give -0.2, which is
// free.
bool System::IsFree(Group& group, const Measure& measure, bool isDriven) {
  const auto& motion = FreeMotion(group, isDriven);
  const Rows rows = group.component.Slopes(measure);
  for (int row = 0; row < rows.Count(); ++row) {
    double drift = 0;
    for (const auto& entry : rows[row]) drift += entry.value * motion[entry.column];
    if (std::abs(drift) > kDrift) return true;
  }
  return false;
}

// Measures the node against a copy of itself that stays where it is now; if the free motion parts
// them, the node is free. The node must have a group.
bool System::IsFree(const QS3X_g_node& node, bool isDriven) {
  Group& group = *node.group;
  // Called for its effect: it sees to it that the component has been read before `Now` asks it for
  // a place.
  FreeMotion(group, isDriven);
  Measure place;
  place.relation.form = node.IsNumber() ? Form::FirstSize : Form::Coincident;
  place.ends = {{nullptr, node.start, node.body, false, node.Root()->place.get()}};
  if (!node.IsNumber()) place.ends.push_back({nullptr, group.component.Now(place.ends[0])});
  return IsFree(group, place, isDriven);
}

// The tests go from cheap to dear. A fixed geometry is told even without an evaluation; the free
// motion is asked for last, and only in a solved group.
GStatus System::Status(const QS3X_g_node& node) {
  if (node.isFixed) return GStatus::Fixed;
  if (isEvaluated_ && node.isPlaced) return GStatus::WellDefined;
  if (!isEvaluated_ || !IsKnown(node) || node.IsStill() || !node.group) return GStatus::Unknown;
  Group& group = *node.group;
  if (group.state == State::Failed) {
    const Blame& blame = BlameOf(group);
    // Geometry that the blamed relation does not use is told as NotChanged, not as a part of the
    // conflict.
    if (!Names(*blame.node, node)) return GStatus::NotChanged;
    return blame.isOverDefined ? GStatus::OverDefined : GStatus::NotConsistent;
  }
  if (group.state != State::Solved) return GStatus::Unknown;
  // Working out the motion can take long, so the application may stop it, which leaves the status
  // Unknown. Once the motion is there, nobody is asked.
  if (group.freeMotion.empty() && !GoOn(QS3X_QSN3_abort_code::StatusCalcSize)) return GStatus::Unknown;
  return IsFree(node) ? GStatus::UnderDefined : GStatus::WellDefined;
}

GStatus System::Status(const QS3X_v_node& variable) {
  if (variable.number) return Status(*variable.number);
  if (!variable.dimension || variable.dimension->isOrphan) return GStatus::Unknown;
  if (!isEvaluated_ || !IsKnown(variable)) return GStatus::Unknown;
  Measure measure = MeasureOf(*variable.dimension);
  if (!IsMeasurable(measure)) return GStatus::Unknown;
  // What counts is whether the value can change, so the measure has to include it even when the
  // dimension does not impose it.
  measure.relation.imposesValue = true;
  Group* group = nullptr;
  for (const End& end : measure.ends) {
    if (end.body == End::kStill) continue;
    // Something has changed since the evaluation.
    if (!end.node->group || (group && group != end.node->group)) return GStatus::Unknown;
    group = end.node->group;
  }
  // Without a group all ends are still and the value is settled. In a group that is not solved it
  // counts as UnderDefined.
  const bool isFree = group && (group->state != State::Solved || IsFree(*group, measure));
  return isFree ? GStatus::UnderDefined : GStatus::WellDefined;
}

GStatus System::Status(const QS3X_p_node& parameter) {
  return parameter.number ? Status(*parameter.number) : GStatus::Unknown;
}

// The start plus the change: a number that began at 5 and was moved by 2 is 7. Without an
// evaluation a new reading begins, so that an old start is not taken for the present one.
double System::NumberOf(QS3X_g_node& number) {
  if (!isEvaluated_) ++reading_;
  const auto motion = Motion(&number);
  return StartShape(&number).a + (motion ? motion->size[0] : 0);
}

std::optional<double> System::Measured(const QS3X_v_node& variable) {
  if (!isEvaluated_) ++reading_;
  if (variable.number) return NumberOf(*variable.number);
  if (!variable.dimension || variable.dimension->isOrphan) return {};
  const auto measure = SolvedMeasureOf(*variable.dimension);
  if (!IsMeasurable(measure)) return {};
  return ValueAtStart(measure);
}

// Goes by the geometry as it stands, not by the state of the group. Where the dimension touches a
// curve or a surface there may be several places, and one that holds is enough.
QS3X_QSN3_satisfied_status System::Satisfied(const Dimension& dimension, double linear, double angular) {
  using enum QS3X_QSN3_satisfied_status;
  if (dimension.isOrphan) return NotMeasurable;
  if (!isEvaluated_) ++reading_;
  const auto measure = SolvedMeasureOf(dimension);
  if (!IsMeasurable(measure)) return NotMeasurable;
  const bool holds = Holds(AtStart(measure), linear, angular) ||
                     std::ranges::any_of(FindPlaces(dimension, measure),
                                         [=](const Measure& there) { return Holds(AtStart(there), linear, angular); });
  return holds ? QS3X_QSN3_satisfied_status::Satisfied : NotSatisfied;
}

QS3X_QSN3_satisfied_status System::Satisfied(const QS3X_e_node& equation, double linear) {
  using enum QS3X_QSN3_satisfied_status;
  if (equation.isOrphan) return NotMeasurable;
  const auto numbers = AskNumbers(equation);
  double sum = numbers.front();
  for (size_t i = 0; i < equation.terms.size(); ++i) {
    const auto measured = Measured(*equation.terms[i].variable);
    if (!measured) return NotMeasurable;
    // `numbers` begins with the constant, so the factor of term i is at i + 1. With a constant of
    // -10, factors 2 and 1 and values 3 and 4, the sum is -10 + 6 + 4 = 0, and the equation is
    // satisfied.
    sum += numbers[i + 1] * *measured;
  }
  return std::abs(sum) > linear ? NotSatisfied : QS3X_QSN3_satisfied_status::Satisfied;
}

}  // namespace QS3X160000
