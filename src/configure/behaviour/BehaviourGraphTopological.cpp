/*
 * Supplies the debug name, step costs and rule depth of a star around a topological entity.
 */
#include "configure/behaviour/BehaviourGraphTopological.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

std::string BehaviourGraphTopological::GetDebugString() const {
  BXUtils kernel;
  const int entity = GetCentre().GetRefDefPair().entity;
  if (kernel.EntityIsEdge(entity)) return "E";
  return kernel.EntityIsVertex(entity) ? "V" : "VV";
}

int BehaviourGraphTopological::GetIncrement(const BehaviourNode& neighbour) const {
  // Marked neighbours cost 0 and so share the depth of the centre.
  return atSameDepth_.contains(neighbour.GetRefDefPair().entity) ? 0 : 1;
}

int BehaviourGraphTopological::GetDepthForARuleOnThisObject() const {
  // An unvisited centre may still carry the depth of an earlier search, so its status is asked
  // first.
  return GetCentre().GetStatus() == BehaviourNode::Status::Unvisited ? -1 : GetCentre().GetMinDepthFromSeed();
}

}  // namespace VOVERAD019
