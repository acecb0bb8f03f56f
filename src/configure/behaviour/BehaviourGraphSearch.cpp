// How deep each node lies: the shortest way from the seeds.

#include <algorithm>
#include <utility>

#include "common/Stopwatch.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundData.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

// The id settles ties in depth, so different nodes at one depth can wait in the queue together and
// leave it in a fixed order.
bool BehaviourGraph::SearchOrder::operator()(const BehaviourNode* a, const BehaviourNode* b) const {
  return std::pair(a->GetMinDepthFromSeed(), a->GetId()) < std::pair(b->GetMinDepthFromSeed(), b->GetId());
}

// Given seeds replace the remembered ones, while null keeps them. Returns false if the search was
// stopped.
bool BehaviourGraph::CompleteGraphDepthsWithBFS(const Pairs* seeds) {
  const Stopwatch stopwatch;
  NoteChange();
  // SearchIfNeeded has already done this when it calls here. By then triedRule_ is empty, so the
  // same attempt is not counted again.
  LearnWhatBecameOfRules();
  if (seeds) seeds_ = *seeds;
  const bool isDone = SearchFrom(GetSeedNodes());
  haveStatusesChanged_ = HaveStatusesChanged();
  InfoCollector& collector = GetInteraction().GetInfoCollector();
  collector.IncrementNextRuleBFSearchTime(stopwatch.TimeElapsedSeconds());
  collector.IncrementNextRuleBFSearches();
  return isDone;
}

// Most rules only say what is so: everything lies as deep as before then, and thousands may come one after the other.
bool BehaviourGraph::SearchIfNeeded() {
  LearnWhatBecameOfRules();
  const DimSys& dimSys = manager_.GetSolver()->GetDimSys();
  // These counts stand for all that makes a new search necessary. They are read after
  // LearnWhatBecameOfRules, which can raise changesOfTies_. If none differs from last time, the
  // depths are kept and OrderRuleClusters can skip its work too.
  const std::tuple state(dimSys.CountChangesOfFreedom(), dimSys.CountNodes(), nodes_.size(), objects_.size(),
                         changesOfTies_);
  if (std::exchange(searched_, state) != state) return CompleteGraphDepthsWithBFS();
  haveStatusesChanged_ = false;
  return true;
}

BehaviourGraph::Nodes BehaviourGraph::GetSeedNodes() const {
  if (!manager_.GetOperationsManager()) return {};
  // Remembered seeds take precedence over those of the operations manager, and the selected
  // entities are added in both cases. A pair without a node in the graph is dropped.
  Pairs pairs = seeds_;
  if (pairs.empty()) manager_.GetOperationsManager()->GetSeedData(pairs);
  const Pairs selected = manager_.GetEffectivelySelectedEntities();
  pairs.insert(pairs.end(), selected.begin(), selected.end());
  Nodes nodes;
  for (const RefDefPair& pair : pairs) {
    if (BehaviourNode* const node = FindBehaviourNode(pair)) nodes.push_back(node);
  }
  return nodes;
}

void BehaviourGraph::ResetSearch() {
  for (const auto& [pair, node] : nodes_) {
    node->SetStatus(BehaviourNode::Status::Unvisited);
    node->SetExpansionOrder(-1);
  }
  for (const auto& object : objects_) object->ResetSearch();
}

// What the library has not reached, or what stays, leads no further.
bool BehaviourGraph::SearchFrom(const Nodes& seeds) {
  ResetSearch();
  SearchQueue queue;
  for (BehaviourNode* const seed : seeds) Enqueue(queue, *seed, 0);
  // The nearest waiting node is taken first. As the increments are not negative, no shorter way to
  // it can turn up later, and its depth is final.
  for (int order = 0; !queue.empty(); ++order) {
    BehaviourNode& node = **queue.begin();
    queue.erase(queue.begin());
    node.SetExpansionOrder(order);
    // The depth is passed on before the test below, so objects also learn of nodes that lead no
    // further.
    for (BehaviourGraphConnectingObject* const object : node.GetOwningObjects()) {
      object->RecordNodeDepth(node.GetMinDepthFromSeed());
    }
    // With remembered seeds this test is skipped, and nodes that cannot move are expanded as well.
    if (seeds_.empty() && !IsConfiguredAndFreeToMove(node)) {
      node.SetStatus(BehaviourNode::Status::NotConfiguredOrNotAbleToMove);
    } else if (!ExpandNode(queue, node)) {
      return false;
    }
  }
  return true;
}

// A node can be met again on a shorter way while it waits.
void BehaviourGraph::Enqueue(SearchQueue& queue, BehaviourNode& node, int depth) {
  // The queue is sorted by depth, so the node has to leave it before its depth changes. Otherwise
  // it could not be found again and the order would break.
  queue.erase(&node);
  node.SetMinDepthFromSeed(depth);
  node.SetStatus(BehaviourNode::Status::EnqueuedForExpansion);
  queue.insert(&node);
}

bool BehaviourGraph::ExpandNode(SearchQueue& queue, BehaviourNode& node) {
  using Status = BehaviourNode::Status;
  node.SetStatus(Status::ExpandedOwningObjects);
  for (BehaviourGraphConnectingObject* const object : node.GetOwningObjects()) {
    if (object->IsCompleted()) continue;
    for (const auto& [reached, increment] : object->GetConnectedNodes(node)) {
      // Checked for every step, so that a stop also takes effect within large objects. The depths
      // are then incomplete, which the callers learn from the false.
      if (QOR::StaticData::IsStoppedAt(QOR::CodePositionBehaviourGraphNode)) {
        manager_.SetConfigureResult(QOR::ResultTypeAborted);
        return false;
      }
      const int depth = node.GetMinDepthFromSeed() + increment;
      // A node waiting at depth 5 that is now reached from depth 2 with increment 1 moves up to 3.
      // Nodes that were already expanded are left alone.
      const bool isCloser =
          reached->GetStatus() == Status::EnqueuedForExpansion && depth < reached->GetMinDepthFromSeed();
      if (reached->GetStatus() == Status::Unvisited || isCloser) Enqueue(queue, *reached, depth);
    }
  }
  return true;
}

bool BehaviourGraph::IsConfiguredAndFreeToMove(const BehaviourNode& node) const {
  const RefDefPair& pair = node.GetRefDefPair();
  // An unknown answer counts as no here, unlike in the test for a held symmetry plane.
  return IsConfigured(pair).value_or(false) && IsAbleToMove(pair).value_or(false);
}

bool BehaviourGraph::HaveStatusesChanged() {
  bool haveChanged = false;
  // Both maps are walked side by side, which needs them to have the same order. A mismatch
  // therefore means a new node, which is inserted at this place and counts as a change.
  auto last = lastStatuses_.begin();  // no node is ever gone
  for (const auto& [pair, node] : nodes_) {
    const bool isKnown = last != lastStatuses_.end() && last->first == pair;
    if (!isKnown) last = lastStatuses_.emplace_hint(last, pair, node->GetStatus());
    // There is no early exit on a change, since every status has to be stored for the next
    // comparison.
    haveChanged = haveChanged || !isKnown || last->second != node->GetStatus();
    (last++)->second = node->GetStatus();
  }
  return haveChanged;
}

// What others ask.

int BehaviourGraph::GetDepth(const FoundData& data) const {
  // A relation is looked up by its own tag, an equivalence class by those of its top-level
  // parents, of which the least depth counts. Anything else, or an object the graph does not have,
  // gives -1.
  Object* const found = data.GetQORObject();
  if (dynamic_cast<const Relation*>(found)) {
    const auto* const relation = FindObject(found->GetTag(), BehaviourGraphObjectType::Relation);
    return relation ? relation->GetDepthForARuleOnThisObject() : -1;
  }
  if (!dynamic_cast<const EquivalenceClass*>(found)) return -1;
  int least = -1;
  for (const Object* const top : EquivalenceClassMemberAnalyser::GetTopLevelParents(found)) {
    const auto* const members = FindObject(top->GetTag(), BehaviourGraphObjectType::ECObject);
    const int depth = members ? members->GetDepthForARuleOnThisObject() : -1;
    if (depth >= 0 && (least < 0 || depth < least)) least = depth;
  }
  return least;
}

std::map<int, BehaviourGraph::Pairs> BehaviourGraph::GetRefDefPairsByMinDepthToSeeds() const {
  std::map<int, Pairs> pairs;
  for (const auto& [pair, node] : nodes_) pairs[node->GetMinDepthFromSeed()].push_back(pair);
  return pairs;
}

std::vector<BehaviourGraphEntityDepthStruct_s> BehaviourGraph::DebugGetEntitiesDepth() const {
  std::vector<BehaviourGraphEntityDepthStruct_s> depths;
  for (const auto& [pair, node] : nodes_) {
    // A pair without an instance is listed with 0 as its instance tag.
    depths.push_back({pair.entity, pair.instance ? pair.instance->GetTag() : 0, node->GetGreatestDepth(),
                      node->GetMinDepthFromSeed()});
  }
  return depths;
}

}  // namespace VOVERAD019
