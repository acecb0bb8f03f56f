#pragma once

#include <unordered_set>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class EquivalenceClass;

// The members of a class lie a step from each other. Those that are identical are equally deep.
class BehaviourGraphECObject : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphECObject(BehaviourGraph& graph, const EquivalenceClass& equivalenceClass, const Nodes& members);

  Nodes GetNodes() const override { return members_; }
  std::string GetDebugString() const override;
  void ResetSearch() override;
  void AddHeadReference(BehaviourNode& head);  // once

 private:
  using NodeSet = std::set<const BehaviourNode*, BehaviourNodeLessThan>;

  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  NodeSet FindIdenticalNodes(const BehaviourNode& node);

  const EquivalenceClass& equivalenceClass_;
  Nodes members_;
  bool areAllOffered_ = false;
  std::unordered_set<const EquivalenceClass*> offeredIdentical_;  // of which a member was followed
};

}  // namespace VOVERAD019
