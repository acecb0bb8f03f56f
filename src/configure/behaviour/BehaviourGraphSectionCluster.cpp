/*
 * Names a section cluster for debug output by asking the kernel whether its centre is an edge, a
 * vertex or neither.
 */
#include "configure/behaviour/BehaviourGraphSectionCluster.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

std::string BehaviourGraphSectionCluster::GetDebugString() const {
  BXUtils kernel;
  const int entity = GetCentre().GetRefDefPair().entity;
  if (kernel.EntityIsEdge(entity)) return "Section E";
  return kernel.EntityIsVertex(entity) ? "Section V" : "Section VV";
}

}  // namespace VOVERAD019
