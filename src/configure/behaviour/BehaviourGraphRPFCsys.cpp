/*
 * Links the origin and the axes of a feature's coordinate system in a star, with the origin at its
 * centre. The constructor registers whichever of these nodes exist, and FollowFrom then leads from
 * the origin to the axes or from an axis back to the origin. What a step costs is read from the
 * system's constraining type each time, so it follows a change of that type. A missing origin or
 * axis is null and is left out throughout.
 */
#include "configure/behaviour/BehaviourGraphRPFCsys.h"

#include "host/Enums.h"
#include "interaction/geometry/CoordinateSystem.h"

namespace VOVERAD019 {

BehaviourGraphRPFCsys::BehaviourGraphRPFCsys(BehaviourGraph& graph, int rigidFeature, const CoordinateSystem* system,
                                             BehaviourNode* origin, const Axes& axes)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::RPFCsys, CompletedBy::All),
      rigidFeature_(rigidFeature),
      system_(system),
      origin_(origin),
      axes_(axes) {
  Register(BehaviourGraphRPFCsys::GetNodes());
}

BehaviourNode* BehaviourGraphRPFCsys::GetNode(RuleData::CSysRuleType about) const {
  switch (about) {
    case RuleData::CsysAxisX:
      return axes_[0];
    case RuleData::CsysAxisY:
      return axes_[1];
    case RuleData::CsysAxisZ:
      return axes_[2];
    case RuleData::CsysOrigin:
      return origin_;
    default:
      return nullptr;
  }
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphRPFCsys::GetNodes() const {
  Nodes nodes;
  if (origin_) nodes.push_back(origin_);
  for (BehaviourNode* const axis : axes_) {
    if (axis) nodes.push_back(axis);
  }
  return nodes;
}

std::string BehaviourGraphRPFCsys::GetDebugString() const {
  if (!rigidFeature_ || !system_) return "";
  const char* constraint = "";
  switch (system_->GetConstrainingType()) {
    case QOR::CoordinateSystemConstrainingTypeFree:
      constraint = "(free)";
      break;
    case QOR::CoordinateSystemConstrainingTypeAxisLocking:
      constraint = "(axis locking)";
      break;
    case QOR::CoordinateSystemConstrainingTypeRigidToNCS:
      constraint = "(rigid)";
      break;
    default:
      break;
  }
  return "Feature " + std::to_string(rigidFeature_) + " csys " + std::to_string(system_->GetId()) + "\n" + constraint;
}

// Takes the smallest depth among the axes and skips negative ones, which stand for no depth: -1, 4
// and 2 give 2. The origin is not considered, and the result is -1 when no axis has a depth.
int BehaviourGraphRPFCsys::GetDepthForARuleOnThisObject() const {
  int least = -1;
  for (const BehaviourNode* const axis : axes_) {
    const int depth = axis ? axis->GetMinDepthFromSeed() : -1;
    if (depth >= 0 && (least < 0 || depth < least)) least = depth;
  }
  return least;
}

// One axis reaches another by way of the origin, so the increment counts twice: in a system that
// is not rigid, an axis at depth 1 puts the origin at 2 and the other axes at 3. Without an origin
// the first branch is taken for every node, and the axes lead nowhere.
std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphRPFCsys::FollowFrom(BehaviourNode& from) {
  const bool isRigid = system_ && system_->GetConstrainingType() == QOR::CoordinateSystemConstrainingTypeRigidToNCS;
  const int increment = isRigid ? 0 : 1;
  std::vector<Step> steps;
  if (&from != origin_) {
    if (origin_) steps.push_back({origin_, increment});
    return steps;
  }
  for (BehaviourNode* const axis : axes_) {
    if (axis) steps.push_back({axis, increment});
  }
  return steps;
}

}  // namespace VOVERAD019
