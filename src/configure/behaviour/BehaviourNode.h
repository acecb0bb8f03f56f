#pragma once

#include <vector>

#include "interaction/base/RefDefPair.h"

namespace VOVERAD019 {

class BehaviourGraphConnectingObject;

// One entity as it is seen, and what the last search has made of it.
class BehaviourNode {
 public:
  enum class Status { Unvisited, EnqueuedForExpansion, ExpandedOwningObjects, NotConfiguredOrNotAbleToMove };

  BehaviourNode(int id, const RefDefPair& pair) : id_(id), pair_(pair) {}

  int GetId() const { return id_; }  // by the order of making
  const RefDefPair& GetRefDefPair() const { return pair_; }
  const std::vector<BehaviourGraphConnectingObject*>& GetOwningObjects() const { return owningObjects_; }
  void AddOwningObject(BehaviourGraphConnectingObject& object) { owningObjects_.push_back(&object); }

  Status GetStatus() const { return status_; }
  void SetStatus(Status status) { status_ = status; }
  // How far it is from the seeds. A search that does not reach it leaves it as it was.
  static constexpr int kNeverReached = -2;
  int GetMinDepthFromSeed() const { return depth_; }
  int GetGreatestDepth() const { return greatestDepth_; }    // -1 before the first
  int GetExpansionOrder() const { return expansionOrder_; }  // in the last search, -1 when it did not get there
  void SetExpansionOrder(int order) { expansionOrder_ = order; }
  void SetMinDepthFromSeed(int depth);

 private:
  const int id_;
  const RefDefPair pair_;
  std::vector<BehaviourGraphConnectingObject*> owningObjects_;
  Status status_ = Status::Unvisited;
  int depth_ = kNeverReached;
  int greatestDepth_ = -1;
  int expansionOrder_ = -1;
};

struct BehaviourNodeLessThan {
  bool operator()(const BehaviourNode* a, const BehaviourNode* b) const { return a->GetId() < b->GetId(); }
};

}  // namespace VOVERAD019
