#pragma once

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class Mirror;

// Groups that mirror each other in a plane. The plane and the other side lie a step away, what moves with a node does
// not. Without a plane all its nodes move as one.
class BehaviourGraphMirror : public BehaviourGraphConnectingObject {
 public:
  BehaviourGraphMirror(BehaviourGraph& graph, const Mirror& mirror, BehaviourNode& plane);
  BehaviourGraphMirror(BehaviourGraph& graph, const Mirror* mirror, const Nodes& rigidGroup);  // null: of no mirror

  Nodes GetNodes() const override;
  std::string GetDebugString() const override;
  void AddSymmetry(const Nodes& left, const Nodes& right);

 private:
  struct Symmetry {
    Nodes left, right;
  };

  std::vector<Step> FollowFrom(BehaviourNode& from) override;

  const Mirror* const mirror_;
  BehaviourNode* const plane_;
  std::vector<Symmetry> symmetries_;  // of a rigid group, one with its left side alone
};

}  // namespace VOVERAD019
