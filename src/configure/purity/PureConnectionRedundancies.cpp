// Pairs of a mirror that follow from other connections: the search must not meet the same symmetry twice.

#include <algorithm>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionMirrorSymmetryPair.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/purity/PureConnectionSearcher.h"
#include "configure/purity/PurityManager.h"
#include "diagnostics/ExpansionTimer.h"
#include "features/patterns/MirrorManager.h"

namespace VOVERAD019 {
namespace {

// A connection already settled as pure or impure counts as closed, so neither the check for need
// nor the walk looks at it again.
bool IsOpen(const ConfigureConnection& connection) {
  return connection.GetPurity() == ConfigureConnectionPurityStatusUndetermined;
}

}  // namespace

void PureConnectionSearcher::SetConnectionRedundancies(int entity) {
  // The walk is worth its time only if two open pairs of one mirror are tied to each other;
  // otherwise no pair is marked.
  const bool isNecessary = TimeExpansion(purity_.GetManager(), InfoCollector::kSettingRedundanciesIsNecessary,
                                         [this] { return IsSettingRedundanciesNecessary(); });
  if (!isNecessary) return;
  // One set serves the whole walk, not just one path, so a connection is followed from the first
  // entity that reaches it and not again from its other end.
  std::set<const ConfigureConnection*> visited;
  RedundanciesStep(entity, visited);
}

bool PureConnectionSearcher::IsSettingRedundanciesNecessary() const {
  for (const auto& group : purity_.GetConnections().GetMirrorSymmetryPairConnectionGroups()) {
    // Each two pairs of a group are compared once: with three pairs that is 1-2, 1-3 and 2-3. A
    // group of one pair has nothing after first and so never asks for the walk.
    for (auto first = group.begin(); first != group.end(); ++first) {
      const bool isConnected = IsOpen(**first) && std::any_of(first + 1, group.end(), [&](const auto* second) {
                                 return IsOpen(*second) && ArePairsConnected(**first, *second);
                               });
      if (isConnected) return true;
    }
  }
  return false;
}

// Side by side.
bool PureConnectionSearcher::ArePairsConnected(const MirrorConnection& first, const MirrorConnection& second) const {
  // The two entities of a pair come in no fixed order, so those on the same side of the plane must
  // be matched first. With pairs (10, 11) and (21, 20), where 10 and 20 share a side, the second
  // is swapped and the questions become 10 to 20 and 11 to 21.
  const auto [a, b] = first.GetPairEntities();
  auto [other, partner] = second.GetPairEntities();
  const Reference* const plane = second.GetPair().first->GetMirrorPlaneReference();
  const bool isSameSide = plane && purity_.GetManager().GetMirrorManager()->AreOnSameSide(*plane, a, other);
  if (!isSameSide) std::swap(other, partner);
  return AreDirectlyConnected(a, other) && AreDirectlyConnected(b, partner);
}

bool PureConnectionSearcher::AreDirectlyConnected(int entity, int other) const {
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  // A single step from entity must arrive at other; what lies two connections away does not count.
  return std::ranges::any_of(purity_.GetConnections().GetDependentObjects(entity), [&](const auto* connection) {
    const std::vector<int> next = connection->ConfigureConnectionGetNextSteps(entity, interaction);
    return std::ranges::count(next, other) > 0;
  });
}

// True when it has gone as deep as it may.
bool PureConnectionSearcher::RedundanciesStep(int entity, std::set<const ConfigureConnection*>& visited) {
  const ConfigureManager2& manager = purity_.GetManager();
  const ExpansionTimer timer(manager, InfoCollector::kRedundanciesStep);
  // The limit is checked before entityPath_ grows, so this return leaves both paths as they were.
  if (connectionPath_.size() == maxSearchDepth_) return true;
  bool isDeep = false;
  entityPath_.push_back(entity);
  for (ConfigureConnection* const connection : purity_.GetConnections().GetDependentObjects(entity)) {
    // The insertion stands last, so a connection refused by an earlier test is not marked as
    // visited. IsRedundant is asked anew at each connection because SetRedundancies may have
    // marked it earlier in this same walk.
    if (connection->IsRedundant() || !IsOpen(*connection) || !connection->IsSymmetryPreserving() ||
        !visited.insert(connection).second) {
      continue;
    }
    if (const auto* const mirrored = dynamic_cast<const MirrorConnection*>(connection)) {
      const ExpansionTimer setting(manager, InfoCollector::kSetRedundancies);
      SetRedundancies(*mirrored);
    }
    connectionPath_.push_back(connection);
    const std::vector<int> steps = TimeExpansion(manager, InfoCollector::kGetNextSteps, [&] {
      return connection->ConfigureConnectionGetNextSteps(entity, *manager.GetInteraction());
    });
    for (const int next : steps) {
      // entityPath_ holds the start and the current entity too, so a connection that leads back is
      // not followed round in a circle.
      if (std::ranges::count(entityPath_, next)) continue;
      isDeep = RedundanciesStep(next, visited);
      // Reaching the depth limit ends the walk at every level, not just on this branch. The loops
      // are left by break rather than return so that both paths are still popped on the way up.
      if (isDeep) break;
    }
    connectionPath_.pop_back();
    if (isDeep) break;
  }
  entityPath_.pop_back();
  return isDeep;
}

// What connections of one kind reach from both entities of a pair is mirrored by that pair already.
void PureConnectionSearcher::SetRedundancies(const MirrorConnection& mirrored) {
  const ConfigureConnectionArray& connections = purity_.GetConnections();
  Interaction& interaction = *purity_.GetManager().GetInteraction();
  const auto [first, second] = mirrored.GetPairEntities();
  // This is a local list of the pairs of the same mirror; taking one out below leaves the
  // connection array untouched.
  auto others = connections.GetMirrorSymmetryPairConnectionsOfMirror(mirrored.GetPair().first);
  const ConfigureConnectionArray::Connections ofFirst = connections.GetDependentObjects(first);
  const ConfigureConnectionArray::Connections ofSecond = connections.GetDependentObjects(second);
  for (const ConfigureConnection* const a : ofFirst) {
    // Mirror pairs cannot vouch for each other here. Since b must have the type of a, this one
    // test keeps them out on both sides.
    if (a->GetConfigureConnectionType() == ConfigureConnectionTypeMirrorSymmetryPair) continue;
    for (const ConfigureConnection* const b : ofSecond) {
      if (a->GetConfigureConnectionType() != b->GetConfigureConnectionType()) continue;
      const std::vector<int> nextToFirst = a->ConfigureConnectionGetNextSteps(first, interaction);
      const std::vector<int> nextToSecond = b->ConfigureConnectionGetNextSteps(second, interaction);
      const auto areReached = [&](int one, int other) {
        return std::ranges::count(nextToFirst, one) && std::ranges::count(nextToSecond, other);
      };
      // For the pair (1, 2), if one connection leads from 1 to 3 and another of the same type from
      // 2 to 4, then the pair (3, 4) is redundant, and so is (4, 3). A pair once marked leaves the
      // list and is not tested against further connections.
      std::erase_if(others, [&](MirrorConnection* other) {
        const auto [u, v] = other->GetPairEntities();
        if (!areReached(u, v) && !areReached(v, u)) return false;
        other->SetRedundancy(true);
        return true;
      });
    }
  }
}

}  // namespace VOVERAD019
