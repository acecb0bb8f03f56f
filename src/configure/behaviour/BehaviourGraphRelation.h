#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class Relation;

// A relation leads from each of its ends to the others: a step further, or none where it holds them together.
class BehaviourGraphRelation : public BehaviourGraphConnectingObject {
 public:
  // Nodes that mirror each other at the boundary of a symmetry are linked through its plane, the third end.
  BehaviourGraphRelation(BehaviourGraph& graph, Relation& relation, std::vector<Nodes> ends,
                         std::vector<Nodes> boundary);

  Relation& GetRelation() const { return relation_; }
  Nodes GetNodes() const override;
  std::string GetDebugString() const override;

 protected:
  BehaviourGraphRelation(BehaviourGraph& graph, BehaviourGraphObjectType type, Relation& relation,
                         std::vector<Nodes> ends, std::vector<Nodes> boundary);

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  int GetIncrement() const;
  bool IsPlaneHeld() const;
  void FollowBoundary(BehaviourNode& from, int increment, std::vector<Step>& steps) const;

  Relation& relation_;
  const std::vector<Nodes> ends_;
  const std::vector<Nodes> boundary_;
  const bool isUsedByEquation_;
};

}  // namespace VOVERAD019
