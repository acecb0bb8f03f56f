#include "configure/behaviour/BehaviourGraphTopological.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

BehaviourGraphTopological::BehaviourGraphTopological(BehaviourGraph& graph, BehaviourNode& centre,
                                                     const Nodes& neighbours, const std::set<int>& atSameDepth)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Topological, CompletedBy::All),
      centre_(centre),
      neighbours_(neighbours),
      atSameDepth_(atSameDepth) {
  Register(GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphTopological::GetNodes() const {
  Nodes nodes = {&centre_};
  nodes.insert(nodes.end(), neighbours_.begin(), neighbours_.end());
  return nodes;
}

std::string BehaviourGraphTopological::GetDebugString() const {
  BXUtils kernel;
  const int entity = centre_.GetRefDefPair().entity;
  if (kernel.EntityIsEdge(entity)) return "E";
  return kernel.EntityIsVertex(entity) ? "V" : "VV";
}

int BehaviourGraphTopological::GetIncrement(const BehaviourNode& neighbour) const {
  return atSameDepth_.contains(neighbour.GetRefDefPair().entity) ? 0 : 1;
}

std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphTopological::FollowFrom(BehaviourNode& from) {
  if (&from != &centre_) return {{&centre_, GetIncrement(from)}};
  std::vector<Step> steps;
  for (BehaviourNode* const neighbour : neighbours_) steps.push_back({neighbour, GetIncrement(*neighbour)});
  return steps;
}

int BehaviourGraphTopological::GetDepthForARuleOnThisObject() const {
  return centre_.GetStatus() == BehaviourNode::Status::Unvisited ? -1 : centre_.GetMinDepthFromSeed();
}

}  // namespace VOVERAD019
