#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// One node on which others hang. It leads to each of them, and they lead to it.
class BehaviourGraphStar : public BehaviourGraphConnectingObject {
 public:
  Nodes GetNodes() const override;  // the centre comes last

 protected:
  BehaviourGraphStar(BehaviourGraph& graph, BehaviourGraphObjectType type, BehaviourNode& centre, Nodes others);

  BehaviourNode& GetCentre() const { return centre_; }
  virtual int GetIncrement(const BehaviourNode&) const { return 1; }  // between the centre and another one

 private:
  friend class BehaviourGraphTester;

  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  BehaviourNode& centre_;
  const Nodes others_;
};

}  // namespace VOVERAD019
