#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <utility>

#include "constraints/ask.h"
#include "constraints/limits.h"
#include "constraints/roundends.h"
#include "constraints/system.h"

namespace QS3X160000 {
namespace {

using Excited = QS3X_VRM_freedom_excitation_status;
using Result = QS3X_VRM_configure_result;

constexpr double kStandstill = 1e-8;  // rounding leaves less, also where many relations say the same
constexpr double kSoon = 1e-3;        // a small step, of the model's size

// Whether there may be something to ask about, of a body or its members.
bool IsNews(const QS3X_g_node* node) { return !node->isReached || !node->members.empty(); }

// A body with all its members, in the order in which they are asked: the members first.
void Collect(QS3X_g_node* node, std::vector<QS3X_g_node*>& nodes) {
  auto members = node->members;
  std::ranges::sort(members, {}, &Node::id);
  for (auto* member : members) Collect(member, nodes);
  nodes.push_back(node);
}

bool IsMoving(const Group& group, int body) {
  return group.speeds && group.speeds->IsDriven() && group.speeds->paces[body].Squares() > kStandstill * kStandstill;
}

Fastest FastestIn(const Group& group) {
  Fastest fastest;
  const std::set<int> tapered = FindTaperedSides(group.component);
  for (size_t i = 0; i < group.speeds->paces.size(); ++i) {
    const Body& body = group.component.bodies[i];
    const Pace& pace = group.speeds->paces[i];
    if (body.isNumber || body.canInvert) continue;
    if (body.rank >= Rank::Corner) fastest.shift = std::max(fastest.shift, pace.shift.Fastest());
    if (body.rank >= Rank::Edge) fastest.edge = std::max(fastest.edge, pace.shift.Fastest());
    if (body.rank < Rank::Placed) continue;
    const double turn = pace.turn.Fastest();
    if (turn > fastest.turn && !tapered.contains(static_cast<int>(i))) fastest.turn = turn;
  }
  return fastest;
}

// What it costs that a group moves as it does, told in the order in which a designer minds. These are speeds: nobody
// can compare them with the cost of an answer.
struct CostOfMoving {
  int missed = 0;             // of what is driven, in steps of kMissedStep
  int far = 0;                // how fast the fastest goes, in whole powers
  bool breaksMirror = false;  // which moves for something that would stay, or of whose images only one goes along
  int rules = 0;              // let go
  bool moveEdges = false;     // for a corner
  int corners = 0;            // that a rule would hold

  bool operator==(const CostOfMoving&) const = default;
  auto operator<=>(const CostOfMoving&) const = default;
};

// What is slower than the given speed stays.
bool BreaksMirror(const Group& group, double least) {
  const auto moves = [&](const End& end) {
    if (end.body == End::kStill) return false;
    const Pace& pace = group.speeds->paces[end.body];
    return std::max(pace.shift.Fastest(), pace.turn.Fastest()) > least;
  };
  return std::ranges::any_of(group.component.conditions, [&](const Condition& condition) {
    const auto& ends = condition.ends;
    if (condition.relation.form != Form::Symmetric || !moves(ends[2])) return false;
    return group.component.bodies[ends[2].body].rank == Rank::Datum || moves(ends[0]) != moves(ends[1]);
  });
}

// Measured by how fast the group would move without rules. A turn begins to count where it is as fast as anything then.
CostOfMoving CostOf(const Group& group) {
  const Fastest fastest = FastestIn(group), &free = group.free;
  const double most = std::max(free.shift, free.turn), turn = std::max(free.turn, most / kStrays);
  return {.missed = static_cast<int>(std::round(group.speeds->missed / kMissedStep)),
          .far = std::max(PowersOf(fastest.shift, most), PowersOf(fastest.turn, turn)),
          .breaksMirror = BreaksMirror(group, kEdgeMoves * most),
          .moveEdges = fastest.edge > kEdgeMoves * most};
}

// A mirror moves before a size changes that is to stay.
bool HoldsSize(const QS3X_rule_node& rule) {
  using enum QS3X_VRM_rule_type;
  return std::ranges::any_of(rule.records, [](const QS3X_VRM_rule_data& record) {
    return record.type == KeepRadius || record.type == KeepMinorRadius || record.type == KeepHalfAngle ||
           record.type == KeepDistance || record.type == KeepPatternValue;
  });
}

// Bodies go back to where they are now when it ends.
class Return {
 public:
  explicit Return(std::vector<Body>& bodies) : bodies_(bodies), now_(bodies) {}
  ~Return() { bodies_.swap(now_); }
  Return(const Return&) = delete;
  Return& operator=(const Return&) = delete;

  const std::vector<Body>& Now() const { return now_; }

 private:
  std::vector<Body>& bodies_;
  std::vector<Body> now_;
};

// Adds how fast each body goes.
void AddPaces(const Component& component, const std::vector<double>& speeds, std::vector<Pace>& paces) {
  paces.resize(component.bodies.size());
  for (size_t i = 0; i < paces.size(); ++i) {
    const std::span own(speeds.begin() + static_cast<std::ptrdiff_t>(i) * Body::kUnknowns, Body::kUnknowns);
    if (std::ranges::all_of(own, [](double speed) { return speed == 0; })) continue;
    const double weight = component.bodies[i].Weight();
    const auto at = [&](int first) { return Vec{own[first], own[first + 1], own[first + 2]} * (1 / weight); };
    paces[i].shift.Add(at(0));
    paces[i].turn.Add(at(Body::kTurns));
    for (const double speed : own.subspan(Body::kSizes)) paces[i].size += speed * speed / (weight * weight);
  }
}

}  // namespace

void Velocities::Add(const Vec& velocity) {
  const auto& [x, y, z] = velocity;
  xx_ += x * x, yy_ += y * y, zz_ += z * z;
  yz_ += y * z, zx_ += z * x, xy_ += x * y;
}

// The root of the largest eigenvalue of their symmetric matrix.
double Velocities::Fastest() const {
  const double mean = Squares() / 3, x = xx_ - mean, y = yy_ - mean, z = zz_ - mean;
  const double spread = std::sqrt((x * x + y * y + z * z + 2 * (yz_ * yz_ + zx_ * zx_ + xy_ * xy_)) / 6);
  if (spread == 0) return std::sqrt(mean);
  const Vec along = Vec{x, y, z} * (1 / spread), across = Vec{yz_, zx_, xy_} * (1 / spread);
  const double determinant = along.x * along.y * along.z + 2 * across.x * across.y * across.z -
                             along.x * across.x * across.x - along.y * across.y * across.y -
                             along.z * across.z * across.z;
  return std::sqrt(mean + 2 * spread * std::cos(std::acos(std::clamp(determinant / 2, -1.0, 1.0)) / 3));
}

Result System::Fail(Result result, const Node& node) {
  failures_.push_back({result, node.kind, node.application});
  return result;
}

void System::ResetConfigure() {
  isConfigured_ = false;
  failures_.clear();
  for (const auto& node : g) {
    if (node->isPassive) Touch(node.get());
    node->isPassive = node->isReached = node->isSeed = false;
    node->excitation = Excited::NotReached;
  }
  for (const auto& rule : rules) {
    if (rule->IsImposed()) Touch(*rule);
    rule->status = QS3X_VRM_rule_status::Unknown;
    rule->isRefused = false;
  }
}

Result System::Configure() {
  if (isBusy_) return Result::Failed;
  ResetConfigure();
  Regroup();
  const Busy busy(isBusy_), configuring(isConfiguring_);
  isEvaluated_ = false;
  ++reading_;
  for (const auto& group : groups_) {
    group->speeds.reset();
    group->basis.reset();
    group->structure.reset();
    group->freeMotion.clear();
  }

  const auto result = Grow();
  if (result != Result::Succeeded) return result;
  return Conclude();
}

Result System::Grow() {
  while (true) {
    const auto code = QS3X_VRM_abort_code::Configure;
    if (ask.vrm.abort_check && ask.vrm.abort_check(application_, code) == QS3X_VRM_abort_response::Stop) {
      return Result::Aborted;
    }
    RegroupAndAsk();
    const auto reached = Spread();
    for (auto* node : reached) {
      // What was asked before may have fixed or erased it.
      if (node->isErased || node->IsStill() || !node->application) continue;
      if (ask.vrm.add_direct_conditions_g && ask.vrm.add_direct_conditions_g(node->application) != 0) {
        return Fail(Result::DirectConditionsFailed, *node);
      }
      if (node->isErased || node->IsStill() || !ask.vrm.add_supports_g) continue;
      if (ask.vrm.add_supports_g(node->application) != QS3X_VRM_add_supports_result::Added) {
        return Fail(Result::AddSupportsFailed, *node);
      }
    }
    auto result = Result::Succeeded;
    if (reached.empty() && !AssessNextRule(result)) return result;
  }
}

// Thousands of rules come one after the other, and most change no group.
void System::RegroupAndAsk() {
  Regroup();
  if (std::ranges::any_of(groups_, [](const auto& group) { return !group->speeds; })) AskValues();
}

// While a configure goes on: what is still to come may yet hold what moves.
void System::TellExcitation(QS3X_g_node& node) {
  const Excited now = IsMoving(*node.group, node.body) ? Excited::MovesWithFreedom : Excited::CannotMove;
  if (std::exchange(node.excitation, now) != now) ++changesOfFreedom_;
}

std::vector<QS3X_g_node*> System::Spread() {
  std::vector<Group*> changed;
  bool isSeeded = false;
  for (const auto& group : groups_) {
    FindSpeeds(*group);
    if (!std::exchange(group->isSpread, true)) changed.push_back(group.get());
    isSeeded = isSeeded || group->speeds->IsDriven();
  }
  std::vector<QS3X_g_node*> roots;
  if (!isSeeded && !changed.empty()) {
    changed.clear();
    for (const auto& group : groups_) changed.push_back(group.get());
  }
  for (const Group* group : changed) {
    const auto isMoving = [&](const QS3X_g_node* node) {
      return node && node->group == group && IsMoving(*group, node->body);
    };
    for (auto* node : group->geometries) {
      if (node->set || !IsNews(node)) continue;
      if (!isSeeded || node->isSeed || isMoving(node) || std::ranges::any_of(node->controls, isMoving)) {
        roots.push_back(node);
      }
    }
  }
  auto reached = Reach(std::move(roots));
  if (!reached.empty()) return reached;
  // What meets in a corner that moves then is asked, too: nobody shall tie that before the others can stay.
  std::set<QS3X_g_node*> later;
  for (const auto& group : groups_) {
    if (!AddLaterSpeeds(*group)) continue;
    for (auto* node : group->geometries) {
      if (node->set || !IsMoving(*group, node->body)) continue;
      if (IsNews(node)) later.insert(node);
      std::vector<QS3X_g_node*> beside;
      for (const Node* const relation : node->uses) {
        for (auto* const end : relation->joined) {
          if (end->Root()->group == group.get() && IsNews(end->Root())) beside.push_back(end->Root());
        }
      }
      if (!beside.empty() && RankOf(*node) == Rank::Corner) later.insert(beside.begin(), beside.end());
    }
  }
  return Reach({later.begin(), later.end()});
}

std::vector<QS3X_g_node*> System::Reach(std::vector<QS3X_g_node*> roots) {
  std::vector<QS3X_g_node*> reached;
  std::ranges::sort(roots, {}, &Node::id);
  for (auto* root : roots) Collect(root, reached);
  std::erase_if(reached, [](auto* node) { return node->isReached || node->IsStill(); });
  for (auto* node : reached) {
    node->isReached = true;
    TellExcitation(*node);
  }
  return reached;
}

// Rules are judged anew when their group has grown: what they counted on to give way may have turned out to be fixed.
void System::FindSpeeds(Group& group) {
  if (group.speeds) return;
  auto rules = RulesOf(group);
  std::erase_if(rules, [](const auto* rule) { return !rule->IsImposed(); });
  for (auto* rule : rules) rule->status = QS3X_VRM_rule_status::Unknown;
  Read(group, true);
  group.structure = group.component.Linearise(Component::Freedom::All);
  FindSpeedsAnew(group, *group.structure);
  group.free = FastestIn(group);
  if (AssessTogether(group, rules)) return;
  for (auto* rule : rules) AssessAlone(*rule);
}

void System::NeedBasis(Group& group) {
  if (!group.basis) BeginAssessment(group, *std::exchange(group.structure, {}));
}

// Mostly a group that has grown can go by all its rules as before. False when that costs more than it would without
// them: then each has to be judged by itself.
bool System::AssessTogether(Group& group, std::span<QS3X_rule_node* const> rules) {
  if (rules.size() < 2) return false;
  Linearised structure = *std::exchange(group.structure, {});
  BeginAssessment(group, structure);
  const auto basis = group.basis;
  const auto speeds = group.speeds;
  const CostOfMoving free = CostOf(group);
  auto& conditions = group.component.conditions;
  const size_t known = conditions.size();
  size_t last = known;
  Linearised perhapsRedundant;
  for (auto* rule : rules) {
    if (std::ranges::all_of(rule->joined, &QS3X_g_node::IsStill)) {
      rule->status = QS3X_VRM_rule_status::Redundant;
      continue;
    }
    const int before = static_cast<int>(conditions.size());
    perhapsRedundant.Append(Assess(group, *rule), before);
    if (rule->status != QS3X_VRM_rule_status::Imposed) continue;
    last = conditions.size();
    structure.Append(std::exchange(perhapsRedundant, {}), 0);
  }
  // As when each is judged by itself, what is redundant behind the last that adds something has no part in the speeds.
  const auto end = conditions.begin() + static_cast<std::ptrdiff_t>(last);
  std::vector<Condition> redundant(std::make_move_iterator(end), std::make_move_iterator(conditions.end()));
  conditions.erase(end, conditions.end());
  FindSpeedsAnew(group, structure);
  if (CostOf(group) == free) {
    std::ranges::move(redundant, std::back_inserter(conditions));
    return true;
  }
  for (auto* rule : rules) rule->status = QS3X_VRM_rule_status::Unknown;
  conditions.erase(conditions.begin() + static_cast<std::ptrdiff_t>(known), conditions.end());
  group.basis = basis;
  group.speeds = speeds;
  return false;
}

void System::FindSpeedsAnew(Group& group, const Linearised& structure) {
  group.isSpread = group.isSpreadFurther = false;
  group.speeds = SolveSpeeds(group, structure, true);
  for (auto* node : group.geometries) {
    if (node->isReached) TellExcitation(*node);
  }
}

// How all bodies of a group move when what drives it moves; none when nothing does. What does not hold at the start has
// to move too.
Speeds System::SolveSpeeds(const Group& group, const Linearised& structure, bool isAtStart, bool canTurn) {
  const Component& component = group.component;
  const auto easeOf = [&](int column) {
    const bool isSize =
        column % Body::kUnknowns >= Body::kSizes && !component.bodies[column / Body::kUnknowns].isNumber;
    return isSize ? 1 / kSizeWeight : 1;
  };
  Rows rows;
  rows.Reserve(structure.rows);
  std::vector<double> wanted;
  std::vector<size_t> drivers;
  auto add = [&](std::span<const Entry> row, double speed) {
    for (auto const& entry : row) rows.Add(entry.column, entry.value * easeOf(entry.column), entry.follows);
    rows.End();
    wanted.push_back(speed);
  };
  for (int row = 0; row < structure.rows.Count(); ++row) {
    const auto& condition = component.conditions[structure.infos[row].condition];
    const bool isNew = !structure.infos[row].holds && (isAtStart || condition.isBroken);
    const bool drives = structure.infos[row].isValue && (condition.isDriving || isNew);
    if (drives) {
      drivers.push_back(wanted.size());
      for (auto* node : condition.node->joined) node->Root()->isSeed = true;
    }
    add(structure.rows[row], drives || isNew ? Unlike(row) : 0);
  }
  for (auto* node : group.geometries) {
    if (!node->isDesired) continue;
    node->isSeed = true;
    const int first = node->body * Body::kUnknowns;
    for (int i = first; i < first + (canTurn ? Body::kUnknowns : Body::kTurns); ++i) {
      const Entry entry{.column = i, .value = 1};
      drivers.push_back(wanted.size());
      add({&entry, 1}, Unlike(i));
    }
  }
  if (drivers.empty()) return {};
  auto weights = component.Weights();
  for (int i = 0; i < component.Columns(); ++i) weights[i] /= easeOf(i);
  const Drive solver(rows, weights, wanted);
  const auto solve = [&](const std::vector<double>& right) {
    auto speeds = solver.Solve(right);
    for (int i = 0; i < component.Columns(); ++i) speeds[i] *= easeOf(i);
    return speeds;
  };
  Speeds speeds{solve(wanted)};
  const auto reached = structure.rows * speeds.motion;
  for (size_t i = 0; i < reached.size(); ++i) speeds.missed = std::max(speeds.missed, std::abs(reached[i] - wanted[i]));
  if (drivers.size() == 1) AddPaces(component, speeds.motion, speeds.paces);
  if (drivers.size() == 1) return speeds;
  for (const size_t driver : drivers) {
    std::vector<double> alone(wanted.size());
    alone[driver] = 1;
    AddPaces(component, solve(alone), speeds.paces);
    wanted[driver] = 0;
  }
  if (std::ranges::any_of(wanted, [](double speed) { return speed != 0; })) {
    AddPaces(component, solve(wanted), speeds.paces);
  }
  return speeds;
}

// What moves square to a distance leaves the other end where it is at first, and takes it along from then on. False
// when nothing else moves later.
bool System::AddLaterSpeeds(Group& group) {
  if (std::exchange(group.isSpreadFurther, true) || !group.speeds || !group.speeds->IsDriven()) return false;
  Speeds& speeds = *group.speeds;
  const auto isWaiting = [&](const auto* node) { return !node->IsStill() && !IsMoving(group, node->body); };
  if (std::ranges::none_of(group.geometries, isWaiting)) return false;
  double fastest = 0;  // as the faces count: a datum is dear, and moves little
  for (size_t i = 0; i < speeds.motion.size(); ++i) {
    const double weight = group.component.bodies[i / Body::kUnknowns].Weight();
    fastest = std::max(fastest, std::abs(speeds.motion[i]) / std::max(weight, 1.0));
  }
  if (fastest < kStandstill) return false;

  Component& component = group.component;
  const Return start(component.bodies);
  component.Advance(start.Now(), speeds.motion, kSoon * component.radius / fastest);
  const auto later = SolveSpeeds(group, component.Linearise(Component::Freedom::All), false);
  if (!later.IsDriven()) return false;  // what was to hold does so already
  bool isAnyAdded = false;
  const double least = kSoon * kSoon * fastest;
  for (int body = 0; body < static_cast<int>(component.bodies.size()); ++body) {
    if (IsMoving(group, body) || later.paces[body].Squares() < least * least) continue;
    speeds.paces[body] = later.paces[body];
    speeds.areSomeLater = isAnyAdded = true;
  }
  for (auto* node : group.geometries) {
    if (node->isReached) TellExcitation(*node);
  }
  return isAnyAdded;
}

// False when there is none, or no valid one.
bool System::AssessNextRule(Result& result) {
  if (ask.vrm.rule_assessment_begin) ask.vrm.rule_assessment_begin(application_);
  auto* const rule = ask.vrm.next_rule ? ask.vrm.next_rule(application_) : nullptr;
  if (rule) {
    const auto isRule = [=](const auto& known) { return known.get() == rule && !known->isErased; };
    if (std::ranges::none_of(rules, isRule)) {
      result = Result::InvalidNextRule;
    } else {
      RegroupAndAsk();
      rule->askedAs = ++askedRules_;
      AssessAlone(*rule);
    }
  }
  if (ask.vrm.rule_assessment_end) ask.vrm.rule_assessment_end(application_);
  return rule && result == Result::Succeeded;
}

// Whether all in a group go by some conditions anyway, whatever drives it. Most rules only say what is so.
bool System::AgreesWith(const Group& group, std::span<const Condition> conditions) {
  constexpr double kOff = 1e-10;  // what rounding leaves
  const Speeds& speeds = *group.speeds;
  if (!speeds.IsDriven()) return true;
  if (speeds.areSomeLater || speeds.missed > kStandstill) return false;
  const auto structure = group.component.Linearise(Component::Freedom::All, conditions);
  if (!std::ranges::all_of(structure.infos, &Linearised::Info::holds)) return false;
  const auto reached = structure.rows * speeds.motion;
  const double fastest = LengthOf(speeds.motion);
  for (int row = 0; row < structure.rows.Count(); ++row)
    if (std::abs(reached[row]) > kOff * fastest * LengthOf(structure.rows[row])) return false;
  return true;
}

void System::AssessAlone(QS3X_rule_node& rule) {
  const auto moves = std::ranges::find_if(rule.joined, [](auto* node) { return !node->IsStill(); });
  if (moves == rule.joined.end()) {
    rule.status = QS3X_VRM_rule_status::Redundant;
    return;
  }
  Group& group = *(*moves)->Root()->group;
  // Not yet judged, it is no part of what it is judged by.
  rule.status = QS3X_VRM_rule_status::Unknown;
  FindSpeeds(group);
  NeedBasis(group);
  auto& conditions = group.component.conditions;
  const size_t known = conditions.size();
  Assess(group, rule);
  if (rule.status != QS3X_VRM_rule_status::Imposed) return;
  if (AgreesWith(group, std::span(conditions).subspan(known))) {
    group.isSpread = group.isSpreadFurther = false;
    return;
  }
  // Others may have to move now in its place, if they can. Who holds a corner takes no edge along for it. What is
  // dragged anyhow is mostly shifted: a turn will tell itself which rules contradict it.
  const auto speeds = group.speeds;
  const bool isDraggedAnyhow = group.IsDraggedAnyhow();
  const auto shift = [&](size_t count) {
    const std::span held = std::span<const Condition>(conditions).first(count);
    group.speeds = SolveSpeeds(group, group.component.Linearise(Component::Freedom::All, held), true, false);
  };
  if (isDraggedAnyhow) shift(known);
  CostOfMoving without = CostOf(group);
  const bool holdsCorner = std::ranges::any_of(rule.joined, [](const auto* node) { return IsPoint(RankOf(*node)); });
  ++(holdsCorner ? without.corners : without.rules);
  without.breaksMirror = without.breaksMirror || HoldsSize(rule);
  if (isDraggedAnyhow) {
    shift(conditions.size());
  } else {
    FindSpeedsAnew(group, group.component.Linearise(Component::Freedom::All));
  }
  const bool isHeld = Ask(ask.vrm.is_demanded_rule, 0, rule.application) || without >= CostOf(group);
  if (isHeld && !isDraggedAnyhow) return;
  group.speeds = speeds;
  if (isHeld) return;
  rule.status = QS3X_VRM_rule_status::OverDefining;
  conditions.erase(conditions.begin() + static_cast<std::ptrdiff_t>(known), conditions.end());
  group.basis->Restore();
}

Result System::Conclude() {
  for (const auto& group : groups_) {
    if (!group->structure || !group->speeds->IsDriven()) continue;
    group->freeMotion = FindFreeMotion(group->component, *group->structure, true);
  }
  for (const auto& node : g) {
    if (node->isErased || node->IsStill()) continue;
    if (!node->isReached) {
      node->isPassive = true;
      Touch(node.get());
    } else if (node->group) {
      node->excitation = !IsMoving(*node->group, node->body) ? Excited::CannotMove
                         : IsFree(*node)                     ? Excited::MovesWithFreedom
                                                             : Excited::MovesDetermined;
    }
  }
  for (const auto& group : groups_) {
    MakeDue(*group);
    // Which tells what drives in vain.
    NeedBasis(*group);
  }
  for (const auto& rule : rules) rule->isRefused = !rule->IsImposed();
  isConfigured_ = true;
  lastKnown_ = lastId_;

  bool isDriven = false;
  auto check = [&](const Dimension& dimension) {
    if (dimension.isErased || dimension.isOrphan || TransformOf(dimension) || AskRigid(dimension)) return;
    isDriven = true;
    // One with a variable only tells an equation what stays.
    if (dimension.variables.empty() && StandingOf(dimension) == Standing::BetweenFixed) {
      Fail(Result::CouldNotBeExcited, dimension);
    }
  };
  for (const auto& dimension : d) check(*dimension);
  for (const auto& dimension : r) check(*dimension);
  for (const auto result : {Result::OverDefined, Result::CouldNotBeExcited}) {
    if (std::ranges::find(failures_, result, &QS3X_VRM_configure_failure::result) != failures_.end()) return result;
  }
  return isDriven ? Result::Succeeded : Result::NoDrivingDimension;
}

// Without a configure, it is told by how the geometry could move with and without what drives.
bool System::IsReached(QS3X_g_node* node) {
  if (!node) return false;
  if (isConfigured_ || isConfiguring_) return !node->IsStill() && node->excitation != Excited::NotReached;
  if (node->IsConstant()) return true;
  if (!isEvaluated_ && !isBusy_) {
    Regroup();
    AskValues();
  }
  return node->group && node->group->state != Component::State::Failed;
}

Excited System::Excitation(QS3X_g_node* node) {
  if (!IsReached(node)) return Excited::NotReached;
  if (isConfigured_ || isConfiguring_) return node->excitation;
  if (node->IsConstant() || !IsFree(*node, false)) return Excited::CannotMove;
  return IsFree(*node) ? Excited::MovesWithFreedom : Excited::MovesDetermined;
}

Excited System::Excitation(const QS3X_v_node& variable) {
  if (variable.number) return Excitation(variable.number);
  if (!variable.dimension) return Excited::NotReached;
  const auto& ends = variable.dimension->ends;
  const auto moves = std::ranges::find_if(ends, [](auto* end) { return end && !end->IsStill(); });
  return moves == ends.end() ? Excited::CannotMove : Excitation(*moves);
}

}  // namespace QS3X160000
