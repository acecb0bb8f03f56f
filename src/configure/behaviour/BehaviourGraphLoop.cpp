/*
 * Leads the search along the edges of a loop and their end vertices. An edge and its ends lie a
 * step apart, while an end and the neighbouring edge's end that meets it lie at the same depth.
 * Neighbours are found by their index in edges_, so the edges have to come in their order along
 * the loop.
 */
#include "configure/behaviour/BehaviourGraphLoop.h"

#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

BehaviourGraphLoop::BehaviourGraphLoop(BehaviourGraph& graph, const Loop& loop, const std::vector<Edge>& edges,
                                       bool isClosed)
    : BehaviourGraphConnectingObject(graph, BehaviourGraphObjectType::Loop, CompletedBy::All),
      loop_(loop),
      edges_(edges),
      isClosed_(isClosed) {
  Register(BehaviourGraphLoop::GetNodes());
}

BehaviourGraphConnectingObject::Nodes BehaviourGraphLoop::GetNodes() const {
  Nodes nodes;
  std::set<const BehaviourNode*, BehaviourNodeLessThan> taken;
  const auto add = [&](BehaviourNode* Edge::*part) {
    for (const Edge& each : edges_) {
      // Neighbours may share a vertex, which is then listed once; missing vertices are left out.
      if (each.*part && taken.insert(each.*part).second) nodes.push_back(each.*part);
    }
  };
  add(&Edge::edge);
  add(&Edge::start);
  add(&Edge::end);
  return nodes;
}

std::string BehaviourGraphLoop::GetDebugString() const { return "Loop " + std::to_string(loop_.GetId()) + "\n"; }

// Ends that meet lie equally deep, also when each edge has its own vertex there.
std::vector<BehaviourGraphConnectingObject::Step> BehaviourGraphLoop::FollowFrom(BehaviourNode& from) {
  std::vector<Step> steps;
  const auto add = [&](BehaviourNode* node, int increment) {
    if (node && node != &from) steps.push_back({node, increment});
  };
  const std::size_t count = edges_.size();
  for (std::size_t i = 0; i < count; ++i) {
    const Edge& own = edges_[i];
    if (own.edge == &from) {
      add(own.start, 1);
      add(own.end, 1);
    }
    if (own.start == &from) {
      add(own.edge, 1);
      // A start meets the end of the edge before. Adding count first keeps the unsigned index from
      // wrapping below zero: with 5 edges, i = 0 gives (0 + 5 - 1) % 5 = 4. In an open loop the
      // first start meets nothing.
      if (i > 0 || isClosed_) add(edges_[(i + count - 1) % count].end, 0);
    }
    if (own.end == &from) {
      add(own.edge, 1);
      if (i + 1 < count || isClosed_) add(edges_[(i + 1) % count].start, 0);
    }
  }
  return steps;
}

}  // namespace VOVERAD019
