#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "constraints/component.h"
#include "constraints/figures.h"
#include "constraints/nodes.h"

// Where edges of a drawing run smoothly into each other.
namespace QS3X160000 {
namespace {

using NodePair = std::pair<int, int>;

NodePair PairOf(const End& a, const End& b) { return std::minmax(a.node->id, b.node->id); }

// Two that have to touch anyway, or lie on one curve.
std::set<NodePair> FindTied(const std::vector<Condition>& conditions) {
  std::set<NodePair> tied;
  for (const Condition& condition : conditions) {
    const auto& ends = condition.ends;
    const bool isTouch = condition.relation.form == Form::Distance && condition.relation.value == 0;
    if (!condition.isHeld || (!isTouch && condition.relation.form != Form::Coincident)) continue;
    if (ends.size() >= 2 && ends[0].node && ends[1].node) tied.insert(PairOf(ends[0], ends[1]));
  }
  return tied;
}

}  // namespace

// A condition for each such corner.
std::vector<Condition> Component::FindSmoothJoints() const {
  struct Corner {
    End point;
    std::vector<End> curves;
  };
  std::map<int, Corner> corners;  // by the node
  for (const Condition& condition : conditions_) {
    const auto& ends = condition.ends;
    if (condition.relation.form != Form::Coincident || condition.rule || ends.size() != 2) continue;
    for (const int i : {0, 1}) {
      const End &point = ends[i], &curve = ends[1 - i];
      const bool isCurve = curve.node && (curve.start.type == G::Line || curve.start.type == G::Circle);
      const bool isCorner = point.body != End::kStill && bodies_[point.body].rank == Rank::Corner;
      if (!isCurve || !isCorner) continue;
      auto& curves = corners.try_emplace(point.node->id, point).first->second.curves;
      // The length of an edge says once more that its ends lie on it.
      if (!std::ranges::count(curves, curve.node, &End::node)) curves.push_back(curve);
    }
  }
  std::vector<Condition> joints;
  if (corners.empty()) return joints;
  const std::set<NodePair> tied = FindTied(conditions_);
  for (const auto& [id, corner] : corners) {
    const auto& curves = corner.curves;
    if (curves.size() != 2 || tied.contains(PairOf(curves[0], curves[1]))) continue;
    if (curves[0].body == End::kStill && curves[1].body == End::kStill) continue;
    const Shape shapes[] = {curves[0].start, curves[1].start, corner.point.start};
    const EndOptions options[2];
    Condition joint;
    joint.relation = Relate(QS3X_QSN3_d_type::Tangent, 0, true, shapes, 2, options);
    if (!TouchInJoint(joint.relation, shapes)) continue;
    joint.ends = {curves[0], curves[1], corner.point};
    Keep(joint);
    joints.push_back(std::move(joint));
  }
  return joints;
}

Component::State Component::SolveWith(const std::vector<Condition>& further, const std::function<State()>& solve) {
  const auto count = static_cast<std::ptrdiff_t>(conditions_.size());
  conditions_.insert(conditions_.end(), further.begin(), further.end());
  const State state = solve();
  conditions_.erase(conditions_.begin() + count, conditions_.end());
  return state;
}

// Joints stay smooth, unless there is no such answer, or only one that is far away.
Component::State Component::SolveSmoothly(const std::function<State()>& solve) {
  const auto joints = whole_ ? std::vector<Condition>() : FindSmoothJoints();
  if (joints.empty()) return solve();
  const auto start = bodies_;
  const auto conditions = conditions_;
  const State state = SolveWith(joints, solve);
  if (state == State::Aborted || (state == State::Solved && !hasGoneAway_ && !GoesFar())) return state;
  bodies_ = start;
  conditions_ = conditions;
  return solve();
}

}  // namespace QS3X160000
