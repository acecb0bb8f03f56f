/*
 * Holds one node for each pair of entity and instance, and the objects that link the nodes. Nodes
 * come from FindOrCreateBehaviourNode, which also ties an instance's node to the part's; objects
 * arrive through AddObject, behind the Add template, which files them by type and tag for
 * FindObject. Both are held by unique_ptr, so references and pointers handed out stay good while
 * the containers grow.
 */
#include "configure/behaviour/BehaviourGraph.h"

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "configure/behaviour/BehaviourGraphInstance.h"
#include "configure/behaviour/OrderedRuleCluster.h"

namespace VOVERAD019 {

BehaviourGraph* BehaviourGraph::OfManager(ConfigureManagerBase& manager) {
  const auto* const owner = dynamic_cast<ConfigureManager2*>(&manager);
  return owner ? &owner->GetBehaviourGraph() : nullptr;
}

BehaviourGraph::BehaviourGraph(ConfigureManager2& manager) : manager_(manager) {}
BehaviourGraph::~BehaviourGraph() = default;

Interaction& BehaviourGraph::GetInteraction() const { return *manager_.GetInteraction(); }

// An entity in an instance hangs on the same one in the part.
BehaviourNode& BehaviourGraph::FindOrCreateBehaviourNode(const RefDefPair& pair) {
  if (BehaviourNode* const known = FindBehaviourNode(pair)) return *known;
  // The argument is built before the insertion, so size() still leaves this node out: the first
  // gets number 0, the next 1.
  BehaviourNode& node =
      *nodes_.emplace(pair, std::make_unique<BehaviourNode>(static_cast<int>(nodes_.size()), pair)).first->second;
  // The recursion goes one step deep, since the part's pair has no instance.
  if (pair.instance) {
    Add(std::make_unique<BehaviourGraphInstance>(*this, FindOrCreateBehaviourNode({pair.entity, nullptr}), node));
  }
  return node;
}

BehaviourNode* BehaviourGraph::FindBehaviourNode(const RefDefPair& pair) const {
  const auto found = nodes_.find(pair);
  return found == nodes_.end() ? nullptr : found->second.get();
}

BehaviourGraphConnectingObject* BehaviourGraph::FindObject(int tag, BehaviourGraphObjectType type) const {
  const auto found = objectsByTag_.find({type, tag});
  return found == objectsByTag_.end() ? nullptr : found->second;
}

std::vector<BehaviourGraphConnectingObject*> BehaviourGraph::GetAllObjectsOfType(BehaviourGraphObjectType type) const {
  std::vector<BehaviourGraphConnectingObject*> objects;
  for (const auto& object : objects_) {
    if (object->GetObjectType() == type) objects.push_back(object.get());
  }
  return objects;
}

void BehaviourGraph::AddObject(std::unique_ptr<BehaviourGraphConnectingObject> object, int tag) {
  // This must come before the move, which empties the pointer. Tag 0 leaves the object in the list
  // only.
  if (tag) objectsByTag_.try_emplace({object->GetObjectType(), tag}, object.get());
  objects_.push_back(std::move(object));
}

void BehaviourGraph::AddInitialSeeds(const Pairs& seeds) {
  for (const RefDefPair& seed : seeds) {
    if (seed.instance) FindOrCreateBehaviourNode(seed);
  }
}

void BehaviourGraph::AddEffectivelySelectedEntities(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) FindOrCreateBehaviourNode(pair);
}

}  // namespace VOVERAD019
