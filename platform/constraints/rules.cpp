#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "constraints/answer.h"
#include "constraints/ask.h"
#include "constraints/choose.h"
#include "constraints/figures.h"
#include "constraints/joints.h"
#include "constraints/roundends.h"
#include "constraints/system.h"

namespace QS3X160000 {

using State = Component::State;
using RuleStatus = QS3X_VRM_rule_status;

namespace {

constexpr double kTrialStep = 1e-3;  // of the model's size

// The body moves as it is dragged.
void AddSpeed(RowBasis& basis, const Body& body, int first, double radius) {
  std::vector<double> speeds;
  for (const Vec& speed : {body.shift, TurnBetween({}, body.rotation) * (radius / 2)}) {
    for (const Vec& axis : {body.axes.x, body.axes.y, body.axes.z}) speeds.push_back(Dot(speed, axis));
  }
  double fastest = 0;
  for (const double speed : speeds) fastest = std::max(fastest, std::abs(speed));
  if (fastest == 0) return;
  for (int i = 0; i < 6; ++i) {
    const Entry entry{.column = first + i, .value = 1};
    basis.Mark();
    if (basis.Add({&entry, 1}, speeds[i] / fastest) == RowBasis::Answer::Contradictory) basis.Restore();
  }
}

bool ImposesAngle(const Measure& measure) {
  return std::ranges::any_of(AtStart(measure), [](const auto& row) { return row.isValue && row.isAngle; });
}

// Of one between others, or of an equation with such.
bool TellsAngle(const Condition& condition) {
  const auto isAngle = [](const Measure& measure) { return measure.ends.size() > 1 && ImposesAngle(measure); };
  return isAngle(condition) ||
         std::ranges::any_of(condition.terms, [&](const auto& term) { return isAngle(term.measure); });
}

// Whether something is to turn, by its angle to another one or since it is dragged so.
bool AsksForTurn(const Component& component, const std::vector<Body>& start) {
  const auto drivesTurn = [](const Condition& condition) {
    return condition.isDriving && condition.ends.size() > 1 && ImposesAngle(condition);
  };
  const auto hasTurned = [](const Body& body) { return Length(TurnBetween({}, body.rotation)) > kAlike; };
  return std::ranges::any_of(component.conditions, drivesTurn) || std::ranges::any_of(start, hasTurned);
}

// What contradicts what does not hang on who gives way first. Without those weights small numbers say something.
Rows Unweighted(const Rows& rows, const Component& component) {
  Rows unweighted;
  unweighted.Reserve(rows);
  for (int row = 0; row < rows.Count(); ++row) {
    for (const Entry& entry : rows[row]) {
      unweighted.Add(entry.column, entry.value * WeightOf(component.bodies[entry.column / Body::kUnknowns].rank));
    }
    unweighted.End();
  }
  return unweighted;
}

void Hold(std::span<QS3X_rule_node* const> rules, bool isHeld, Component& component) {
  for (auto* rule : rules) rule->isLetGo = !isHeld;
  for (Condition& condition : component.conditions) {
    if (condition.rule) condition.isHeld = !condition.rule->isLetGo;
  }
}

}  // namespace

std::vector<QS3X_rule_node*> System::RulesOf(const Group& group) const {
  std::vector<QS3X_rule_node*> found;
  for (Node* relation : group.relations) {
    if (relation->kind == QS3X_VRM_all_node_types::Rule) found.push_back(static_cast<QS3X_rule_node*>(relation));
  }
  std::ranges::stable_sort(found, {}, [](const auto* rule) { return std::pair(rule->order, rule->askedAs); });
  return found;
}

// Whether faces have tipped for a length that cannot even begin to change, for what else must hold: they would do so to
// the other side as well, and for a change the other way there is no answer at all. Drawn lines and placed parts may
// leave such a dead centre.
bool System::HasTipped(const Component& answer) {
  const auto isTipped = [](const Body& body) {
    return body.rank >= Rank::Face && body.CanMove() && Length(TurnBetween({}, body.rotation)) > kAlike;
  };
  if (std::ranges::none_of(answer.bodies, isTipped)) return false;
  Component start = answer;
  for (Body& body : start.bodies) body.Rest();
  std::erase_if(start.conditions, [](const Condition& condition) { return condition.rule != nullptr; });
  const Linearised structure = start.Linearise(Component::Freedom::All);
  std::vector<int> still, changing;
  for (int row = 0; row < structure.rows.Count(); ++row) {
    const auto& info = structure.infos[row];
    const Condition& condition = start.conditions[info.condition];
    if (info.holds) {
      if (!info.isValue || !condition.isDriving) still.push_back(row);
    } else if (info.isValue) {
      if (TellsAngle(condition)) return false;
      changing.push_back(row);
    }
  }
  if (changing.empty()) return false;
  const Rows rows = Unweighted(structure.rows, start);
  RowBasis basis(rows, still, start.Columns());
  return std::ranges::any_of(changing, [&](int row) {
    basis.Mark();
    const bool isBlocked = basis.Add(rows[row], 1) == RowBasis::Answer::Contradictory;
    basis.Restore();
    return isBlocked;
  });
}

void System::BeginAssessment(Group& group, const Linearised& structure, const Body* dragged, int draggedBody) {
  const Component& component = group.component;
  const Rows rows = Unweighted(structure.rows, component);
  const auto drives = [&](int row) {
    return structure.infos[row].isValue && component.conditions[structure.infos[row].condition].isDriving;
  };
  std::vector<int> still, moving, driving;
  for (int row = 0; row < rows.Count(); ++row) {
    (drives(row) ? driving : structure.infos[row].holds ? still : moving).push_back(row);
  }
  // A body that many rules name stands last: otherwise it would fill in the rows of all others.
  std::vector<Condition> expected;
  for (auto* rule : RulesOf(group)) ReadRule(*rule, expected);
  for (auto& condition : expected) component.Keep(condition);
  const auto rules = component.Linearise(Component::Freedom::All, expected);
  RowBasis& basis = group.basis.emplace(rows, still, component.Columns(), Unweighted(rules.rows, component));
  const auto add = [&](RowBasis& to, int row, double speed) {
    to.Mark();
    const bool isBlocked = to.Add(rows[row], speed) == RowBasis::Answer::Contradictory;
    if (isBlocked) to.Restore();
    return !isBlocked;
  };
  const auto addMoving = [&](RowBasis& to) {
    for (const int row : moving) add(to, row, -structure.infos[row].error);
  };

  // What holds comes first. What does not hold yet moves to where it does, what drives at speeds of its own. A driving
  // dimension that contradicts the structure drives nothing. That is no fault where another one can still drive the
  // same geometry: a drag in a plane has two, and may go along one of them. Nor is it one where only others that drive
  // leave it a single speed: their values tell whether all agree.
  addMoving(basis);
  std::vector<int> blocked;
  std::vector<const QS3X_g_node*> driven;
  const auto nodeOf = [&](int row) { return component.conditions[structure.infos[row].condition].node; };
  for (const int row : driving) {
    if (!add(basis, row, Unlike(row))) {
      blocked.push_back(row);
    } else {
      for (auto* end : nodeOf(row)->joined) driven.push_back(end->Root());
    }
  }
  for (const int row : blocked) {
    const auto isDriven = [&](QS3X_g_node* end) {
      return !end->IsStill() && std::ranges::count(driven, end->Root()) > 0;
    };
    if (std::ranges::any_of(nodeOf(row)->joined, isDriven)) continue;
    RowBasis alone(rows, still, component.Columns());
    addMoving(alone);
    if (!add(alone, row, Unlike(row))) Fail(QS3X_VRM_configure_result::OverDefined, *nodeOf(row));
  }
  if (dragged) AddSpeed(basis, *dragged, draggedBody * Body::kUnknowns, component.radius);

  // No rule makes a kink where edges of a drawing could go on smoothly, nor has a set slide that only turns.
  std::vector<Condition> joints = FindSmoothJoints(component);
  if (AsksForTurn(component, component.bodies))
    joints.insert(joints.end(), component.pivots.begin(), component.pivots.end());
  const Rows kept = Unweighted(component.Linearise(Component::Freedom::All, joints).rows, component);
  basis.Mark();
  for (int row = 0; row < kept.Count(); ++row) {
    if (basis.Add(kept[row], 0) != RowBasis::Answer::Contradictory) continue;
    basis.Restore();
    break;
  }
}

Linearised System::Assess(Group& group, QS3X_rule_node& rule) {
  group.readAt = 0;
  Component& component = group.component;
  RowBasis& basis = *group.basis;
  std::vector<Condition> conditions;
  ReadRule(rule, conditions);
  for (auto& condition : conditions) component.Keep(condition);
  auto rows = component.Linearise(Component::Freedom::All, conditions);
  const Rows unweighted = Unweighted(rows.rows, component);

  // A rule keeps what holds; it does not bring about what does not.
  const bool isTrue = !rule.bonds.empty() || std::ranges::all_of(conditions, HoldsAtStart);
  rule.status = isTrue ? RuleStatus::Redundant : RuleStatus::OverDefining;
  basis.Mark();
  for (int row = 0; row < rows.rows.Count() && rule.status != RuleStatus::OverDefining; ++row) {
    const auto answer = basis.Add(unweighted[row], -rows.infos[row].error);
    if (answer == RowBasis::Answer::Independent) rule.status = RuleStatus::Imposed;
    if (answer == RowBasis::Answer::Contradictory) rule.status = RuleStatus::OverDefining;
  }
  if (rule.status == RuleStatus::OverDefining) {
    basis.Restore();
    return {};
  }
  std::ranges::move(conditions, std::back_inserter(component.conditions));
  return rows;
}

// By their order. Of those that share one none is there first, unless a configure has asked for one after the other.
void System::AssessRules(Group& group, std::span<QS3X_rule_node* const> rules) {
  for (auto first = rules.begin(); first != rules.end();) {
    const auto isLater = [&](const auto* rule) { return isConfigured_ || rule->order != (*first)->order; };
    const auto last = std::find_if(first + 1, rules.end(), isLater);
    AssessPeers(group, {first, last});
    first = last;
  }
}

// Those hold that do so whichever comes first: what contradicts only each other all goes.
void System::AssessPeers(Group& group, std::span<QS3X_rule_node* const> peers) {
  if (peers.size() == 1) return void(Assess(group, *peers.front()));
  const auto basis = group.basis;
  const auto conditions = group.component.conditions;
  std::vector<QS3X_rule_node*> rules(peers.begin(), peers.end());
  std::set<QS3X_rule_node*> declined;
  for ([[maybe_unused]] const int order : {0, 1}) {
    for (auto* rule : rules) {
      Assess(group, *rule);
      if (!rule->IsImposed()) declined.insert(rule);
    }
    if (declined.empty()) return;
    group.basis = basis;
    group.component.conditions = conditions;
    std::ranges::reverse(rules);
  }
  for (auto* rule : rules) {
    if (!declined.contains(rule)) Assess(group, *rule);
    if (declined.contains(rule)) rule->status = RuleStatus::OverDefining;
  }
}

// A distance kept across a drag is free to first order only. So the driving dimensions take a small step with all
// rules: those that have to be let go contradict the drag after all.
void System::Prove(Group& group) {
  Component& component = group.component;
  bool isDriven = false;
  for (size_t i = 0; i < component.conditions.size(); ++i) {
    Condition& condition = component.conditions[i];
    if (!condition.isDriving) continue;
    isDriven = true;
    const double radius = ImposesAngle(condition) ? 1 : component.radius;
    condition.relation.value += kTrialStep * radius * Unlike(static_cast<int>(i));
  }
  if (!isDriven || SolveWithRules(group, component.bodies, {}, true) != State::Solved) return;
  for (auto* rule : RulesOf(group)) {
    if (rule->isLetGo) rule->status = RuleStatus::OverDefining;
  }
}

// Who may give way when not all rules can hold; none when nothing would be gained. What must not move can only do so
// when a configure has asked for what hangs on it, or when this is a proof. A face gives way to no turn: that would
// only take it along.
System::Yielding System::FindYielding(const Group& group, const Answer& withAll, bool isProof) const {
  const bool isSolved = withAll.state == State::Solved;
  const bool isTurn = AsksForTurn(group.component, group.component.bodies);
  const auto yields = [&](const QS3X_rule_node* rule) {
    const auto isFirm = [](const auto& record) { return record.type == QS3X_VRM_rule_type::DoNotMove; };
    const auto isFace = [](const auto* node) { return RankOf(*node) >= Rank::Placed; };
    const bool canMove = isConfigured_ && !(isTurn && std::ranges::any_of(rule->joined, isFace));
    return isProof || canMove || std::ranges::none_of(rule->records, isFirm);
  };
  Yielding yielding{RulesOf(group)};
  auto& rules = yielding.rules;
  std::erase_if(rules, [&](const auto* rule) {
    return !rule->IsImposed() || (isSolved && Ask(ask.vrm.is_demanded_rule, 0, rule->application));
  });
  yielding.isAllowed = std::ranges::any_of(rules, yields);
  if (yielding.isAllowed) std::erase_if(rules, std::not_fn(yields));
  if (!yielding.isAllowed && withAll.cost.withered == 0) rules.clear();
  return yielding;
}

// Where the limit lies: of the rules that were let go as many hold as can be, by their order. Known is that not all do.
// `serves` answers Solved when the problem as it is now has an answer that is no worse.
State System::HoldMost(Component& problem, std::span<QS3X_rule_node* const> rules,
                       const std::function<State()>& serves) {
  if (rules.size() < 2) return State::Solved;
  const auto half = rules.size() / 2;
  bool doesHalfHold = false;  // then the other one cannot do so besides
  for (const auto part : {rules.first(half), rules.subspan(half)}) {
    Hold(part, true, problem);
    State state = doesHalfHold ? State::Failed : serves();
    doesHalfHold = state == State::Solved;
    if (doesHalfHold) continue;
    Hold(part, false, problem);
    if (state == State::Failed) state = HoldMost(problem, part, serves);
    if (state == State::Aborted) return state;
  }
  return State::Solved;
}

// Who goes along: what was to do so with something else, and only contradicted rules that have given way. Nothing more
// stays for that.
State System::TakeAlong(const Group& group, const std::function<State(const std::vector<Condition>&)>& serves) {
  const auto goesAlong = [](const QS3X_rule_node* rule) {
    const auto joins = [](const auto& record) { return record.type == QS3X_VRM_rule_type::KeepCoincident; };
    return !rule->IsImposed() && !rule->records.empty() && std::ranges::all_of(rule->records, joins);
  };
  std::vector<Condition> further;
  for (auto* rule : RulesOf(group)) {
    std::vector<Condition> conditions;
    if (goesAlong(rule)) ReadRule(*rule, conditions);
    if (conditions.empty() || !std::ranges::all_of(conditions, HoldsAtStart)) continue;
    for (auto& condition : conditions) group.component.Keep(condition);
    const size_t known = further.size();
    std::ranges::move(conditions, std::back_inserter(further));
    const State state = serves(further);
    if (state == State::Aborted) return state;
    if (state == State::Failed) further.resize(known);
  }
  return State::Solved;
}

// When the group cannot be solved with its rules, or only at a cost that it need not have without them, some give way.
// Where none may, there is no answer in which others wither for them.
State System::SolveWithRules(Group& group, std::vector<Body> start, const Terms& terms, bool isProof) {
  Component& problem = group.component;
  problem.bodies = std::move(start);
  for (auto* rule : RulesOf(group)) rule->isLetGo = false;
  const auto solveSoundly = [&](const Component& component) {
    return SolveSoundly(component, terms, [this] { return GoOn(); });
  };
  // No way to begin leads to where all ends of a link stay, unless they are held. A proof comes before all of them are
  // known.
  const auto solve = [&](const Component& component) {
    Answer answer = solveSoundly(component);
    if (answer.state != State::Solved || answer.cost.slid == 0) return answer;
    const std::vector<Condition> held = HoldEnds(component, !isProof);
    if (held.empty()) return answer;
    Answer leaning = SolveWith(component, held, solveSoundly);
    const bool serves = leaning.state == State::Solved && IsBetter(leaning.cost, answer.cost);
    if (serves || leaning.state == State::Aborted) return leaning;
    return answer;
  };
  const auto take = [&problem](Answer answer) {
    problem = std::move(answer.component);
    return answer.state;
  };

  Answer withAll = solve(problem);
  const bool isSolved = withAll.state == State::Solved;
  if (withAll.state == State::Aborted || (isSolved && withAll.cost.IsNothingButJoints()))
    return take(std::move(withAll));
  const Yielding yielding = FindYielding(group, withAll, isProof);
  const std::span rules(yielding.rules);
  if (rules.empty()) return take(std::move(withAll));

  // What goes far without rules, too, does not so for them.
  Hold(rules, false, problem);
  Answer without = solve(problem);
  const double needed = std::max({LongestWay(without.component), without.account.off, withAll.account.off});
  const auto measured = [needed](Answer answer, auto letGo) {
    answer.account.needed = needed;
    answer.account.longest = Body::kUnlimited;
    answer.account.rules = static_cast<int>(letGo);
    answer.cost = CostOf(answer.component, answer.account);
    return answer;
  };
  Best<Answer> best;
  if (isSolved) best.Offer(measured(withAll, 0));
  const State ended = without.state;
  const bool isWorthIt = ended == State::Solved && best.Offer(measured(std::move(without), rules.size()));
  if (!isWorthIt || !yielding.isAllowed) {
    Hold(rules, true, problem);
    if (ended == State::Aborted) return ended;
    if (!isWorthIt) return take(std::move(withAll));
    for (Body& body : problem.bodies) body.Rest();
    return State::Failed;
  }
  const auto serves = [&](Answer answer) {
    if (answer.state != State::Solved) return answer.state;
    const auto letGo = std::ranges::count(rules, true, &QS3X_rule_node::isLetGo);
    return best.OfferLast(measured(std::move(answer), letGo)) ? State::Solved : State::Failed;
  };
  State state = HoldMost(problem, rules, [&] { return serves(solve(problem)); });
  // There was no answer with all.
  if (state == State::Solved && !isSolved && !isProof) {
    state = TakeAlong(group, [&](const auto& further) { return serves(SolveWith(problem, further, solve)); });
  }
  return state == State::Aborted ? state : take(std::move(*best));
}

QS3X_VRM_autodefine_result System::Autodefine() {
  using enum QS3X_VRM_autodefine_result;
  if (isBusy_) return Failed;
  const auto code = QS3X_VRM_abort_code::AutodefineEvaluationStart;
  if (ask.vrm.abort_check && ask.vrm.abort_check(application_, code) == QS3X_VRM_abort_response::Stop) return Aborted;

  Regroup();
  const Busy busy(isBusy_);
  isEvaluated_ = false;
  AskValues();
  ++reading_;
  failures_.clear();
  for (const auto& rule : rules) {
    // Between what cannot move it holds anyway.
    const bool isStill = !rule->isOrphan && std::ranges::all_of(rule->joined, &QS3X_g_node::IsStill);
    rule->status = isStill ? RuleStatus::Redundant : RuleStatus::Unknown;
  }
  auto result = Succeeded;
  for (const auto& group : groups_) {
    MakeDue(*group);
    Read(*group, false);
    // The structure as it stands, driven by nothing yet.
    for (auto& condition : group->component.conditions) {
      if (condition.isDriving && condition.terms.empty()) condition.relation.value = ValueAtStart(condition);
    }
    Answer answer = SolveSoundly(group->component, {}, [this] { return GoOn(); });
    group->component = std::move(answer.component);
    group->state = answer.state;
    if (group->state == State::Aborted) return Aborted;
    if (group->state == State::Failed) {
      result = InitialModelFailed;
      continue;
    }
    if (RulesOf(*group).empty()) continue;
    BeginAssessment(*group, group->component.Linearise(Component::Freedom::All));
    AssessRules(*group, RulesOf(*group));
    Prove(*group);
  }
  return result;
}

}  // namespace QS3X160000
