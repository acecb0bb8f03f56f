/*
 * Leads the search between the two sides of each symmetry and their mirror plane, if there is one.
 * A rigid group is stored as a symmetry with an empty right side and no plane, so the same walk
 * serves both kinds. Symmetries are added one by one after construction, and FollowFrom goes by
 * those present when it is called.
 */
#include "configure/behaviour/BehaviourGraphMirror.h"

#include <algorithm>

#include "features/patterns/Mirror.h"

namespace VOVERAD019 {

BehaviourGraphMirror::BehaviourGraphMirror(BehaviourGraph& graph, const Mirror& mirror, BehaviourNode& plane)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Mirror, CompletedBy::All),
      mirror_(&mirror),
      plane_(&plane) {
  Register({plane_});
}

BehaviourGraphMirror::BehaviourGraphMirror(BehaviourGraph& graph, const Mirror* mirror, const Nodes& rigidGroup)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Mirror, CompletedBy::All),
      mirror_(mirror),
      plane_(nullptr) {
  AddSymmetry(rigidGroup, {});
}

void BehaviourGraphMirror::AddSymmetry(const Nodes& left, const Nodes& right) {
  Register(left);
  Register(right);
  symmetries_.push_back({left, right});
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphMirror::GetNodes() const {
  Nodes nodes;
  // All left sides come first, then all right sides, and the plane last.
  for (const auto side : {&Symmetry::left, &Symmetry::right}) {
    for (const Symmetry& symmetry : symmetries_) {
      nodes.insert(nodes.end(), (symmetry.*side).begin(), (symmetry.*side).end());
    }
  }
  if (plane_) nodes.push_back(plane_);
  return nodes;
}

std::string BehaviourGraphMirror::GetDebugString() const {
  if (!mirror_) return "";
  return "Mirror: tag = " + std::to_string(mirror_->GetTag()) + ", id = " + std::to_string(mirror_->GetId());
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphMirror::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  // Seen from the plane both sides are alike, so the nodes of every symmetry lie a step away.
  if (&from == plane_) {
    for (const Symmetry& symmetry : symmetries_) {
      AddSteps(symmetry.left, from, 1, steps);
      AddSteps(symmetry.right, from, 1, steps);
    }
    return steps;
  }
  for (const Symmetry& symmetry : symmetries_) {
    const bool isLeft = std::ranges::count(symmetry.left, &from) > 0;
    if (!isLeft && !std::ranges::count(symmetry.right, &from)) continue;
    if (plane_) steps.push_back({plane_, 1});
    // The side that holds from costs nothing and the opposite one a step: from a left node, left
    // gets 0 and right 1.
    AddSteps(symmetry.left, from, isLeft ? 0 : 1, steps);
    AddSteps(symmetry.right, from, isLeft ? 1 : 0, steps);
    // Just the first symmetry that holds the node is followed, also when a later one holds it too.
    break;
  }
  return steps;
}

}  // namespace VOVERAD019
