/*
 * Base for objects that join two nodes: it registers both, and from either one leads to the other
 * with the same increment. The nodes are held by reference, so they have to outlive the link.
 */
#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

// Two nodes that lead to each other.
class BehaviourGraphLink : public BehaviourGraphConnectingObject {
 public:
  Nodes GetNodes() const override { return {&first_, &second_}; }

 protected:
  BehaviourGraphLink(BehaviourGraph& graph, BehaviourGraphObjectType type, BehaviourNode& first, BehaviourNode& second,
                     int increment)
      : BehaviourGraphConnectingObject(graph, type, CompletedBy::All),
        first_(first),
        second_(second),
        increment_(increment) {
    Register({&first_, &second_});
  }

  BehaviourNode& GetSecond() const { return second_; }

 private:
  std::vector<Step> FollowFrom(BehaviourNode& from) override {
    // Whatever isn't first_ counts as second_, so from has to be one of the two.
    return {{&from == &first_ ? &second_ : &first_, increment_}};
  }

  BehaviourNode& first_;
  BehaviourNode& second_;
  const int increment_;
};

}  // namespace VOVERAD019
