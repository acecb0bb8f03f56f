#pragma once

#include "configure/behaviour/BehaviourGraphRelation.h"

namespace VOVERAD019 {

// The points of a directed distance, with the faces that move with them. Each is an end.
class BehaviourGraphRelationMostNormal : public BehaviourGraphRelation {
 public:
  BehaviourGraphRelationMostNormal(BehaviourGraph& graph, Relation& relation, std::vector<Nodes> ends)
      : BehaviourGraphRelation(graph, BehaviourGraphObjectType::RelationMostNormal, relation, std::move(ends), {}) {}

  std::string GetDebugString() const override;
};

}  // namespace VOVERAD019
