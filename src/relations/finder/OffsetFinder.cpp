/*
 * Builds chains of offset pairs by walking from a pair to its neighbours, level by level, and
 * remembers for each pair the chain that holds it. A request is answered from that map if it can
 * be; otherwise a new chain is grown until it is strong, runs out of neighbours or meets older
 * chains. In the last case they are merged and the map is pointed at the chain that is kept.
 * Changing the options drops the chains.
 */
#include "relations/finder/OffsetFinder.h"

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "relations/GeometricFindOptions.h"
#include "relations/offsets/OffsetChain.h"
#include "relations/offsets/OffsetEntityGroup.h"

namespace VOVERAD019 {

GeometricFinder::OffsetFinder::OffsetFinder(GeometricFinder& finder) : finder_(finder) {}
GeometricFinder::OffsetFinder::~OffsetFinder() = default;

void GeometricFinder::OffsetFinder::Initialise(const GeometricFindOptions& options) {
  // Chains take the ratio when they are made, so those grown with an earlier one are cleared.
  minimumOffsetSizeRatio_ = options.GetMinimumOffsetSizeRatio();
  Clear();
}

OffsetChain* GeometricFinder::OffsetFinder::GetFoundOffsetChain(const OffsetEntityPair& pair) const {
  const auto found = chains_.find(pair);
  return found == chains_.end() ? nullptr : found->second.get();
}

const OffsetChain& GeometricFinder::OffsetFinder::FindOffsetChain(const OffsetEntityPair& pair) {
  if (const OffsetChain* const known = GetFoundOffsetChain(pair)) return *known;
  std::vector<Chain> parts = {std::make_shared<OffsetChain>(minimumOffsetSizeRatio_)};
  const std::vector<Chain> met = Grow(*parts.front(), pair);
  parts.insert(parts.end(), met.begin(), met.end());

  // A chain that was met takes in the new one and all others.
  const Chain kept = met.empty() ? parts.front() : met.front();
  // If the new chain N meets A and B, A is kept: the pairs of N and B are pointed at A. When
  // nothing was met, this loop enters the pairs of N itself. A part that cannot be merged keeps
  // its old entries. The list of parts holds B alive while its last entries in the map are
  // overwritten.
  for (const Chain& part : parts) {
    if (part != kept && !kept->Merge(*part)) continue;
    for (const OffsetEntityPair& held : part->GetOffsetEntityPairs()) chains_[held] = kept;
  }
  // The pair asked for gets an entry even if growing never put it into the chain, so the next
  // request finds it. An entry made above is left as it is.
  return *chains_.emplace(pair, kept).first->second;
}

// Stops as soon as the chain is strong, or meets chains that were grown before: the answer.
std::vector<GeometricFinder::OffsetFinder::Chain> GeometricFinder::OffsetFinder::Grow(OffsetChain& chain,
                                                                                      const OffsetEntityPair& start) {
  std::vector<Chain> met;
  std::set<OffsetEntityPair, OffsetEntityPairLessThan> processed;
  for (Pairs current = {start}, next; !current.empty(); current = std::move(next)) {
    // A vector that was moved from has no promised content, so it is emptied before it is filled
    // again.
    next.clear();
    for (const OffsetEntityPair& pair : current) {
      const OffsetEntityGroup* const group = finder_.GetOffsetEntityGroup({pair.first, nullptr});
      // The pair counts as processed even when it has no group, so it is not tried twice.
      if (!processed.insert(pair).second || !group) continue;
      const OffsetEntityGroup::ConnectedPairs connected = group->GetConnectedSameValueOffsetPairs(pair.first);
      chain.AddConnectedOffsetPairs(connected.pairs, connected.overlap);
      if (chain.IsStrong()) return {};

      // These were added together with the pair; walking on from them again would bring nothing
      // new.
      processed.insert(connected.pairs.begin(), connected.pairs.end());
      for (const auto& [own, neighbour] : FindNeighbourOffsetPairs(connected.pairs, *group)) {
        // The link is added before the check below, so one that closes a ring to a processed pair
        // counts too.
        chain.AddConnectedOffsetPairs({own, neighbour});
        if (processed.contains(neighbour)) continue;
        const auto known = chains_.find(neighbour);
        if (known != chains_.end() && std::ranges::find(met, known->second) == met.end()) met.push_back(known->second);
        next.push_back(neighbour);
      }
      // Checked after all neighbours of the pair, so that several chains met at once are returned
      // together.
      if (!met.empty()) return met;
    }
  }
  return met;
}

// Pairs of neighbours that go on at the same distance on the same side, each with the pair that it continues.
std::vector<std::pair<OffsetEntityPair, OffsetEntityPair>> GeometricFinder::OffsetFinder::FindNeighbourOffsetPairs(
    const Pairs& pairs, const OffsetEntityGroup& group) {
  std::vector<std::pair<OffsetEntityPair, OffsetEntityPair>> links;
  // Entities whose neighbours were looked up are in the first set, entities that already have a
  // link in the second.
  std::set<int> visited, seen;
  for (const OffsetEntityPair& pair : pairs) {
    for (const int entity : {pair.first, pair.second}) {
      if (!visited.insert(entity).second) continue;
      const int side = group.FindSideOfOffsetPartner(entity, pair.GetPartnerEntity(entity));
      for (const auto& [neighbour, sense] : GetNeighbours(entity, seen)) {
        if (seen.contains(neighbour) || finder_.IgnoreEntity(neighbour)) continue;
        const OffsetEntityGroup* const others = finder_.GetOffsetEntityGroup({neighbour, nullptr});
        if (!others) continue;
        // The sign tells the side. With side 1, sense -1 and offset 5 the neighbour is asked at
        // -5, because it runs the other way and has its partner on its other side.
        for (const OffsetEntityPair& next : others->GetOffsetPairsAtDistance(neighbour, side * sense * pair.offset)) {
          // Both ends are marked, or the same pair would be linked again when its partner is
          // reached.
          seen.insert({next.first, next.second});
          links.emplace_back(pair, next);
        }
      }
    }
  }
  return links;
}

// Faces at the same edges, or edges at the same vertices with their senses, also beyond a chamfer.
GeometricFinder::OrientedEdges GeometricFinder::OffsetFinder::GetNeighbours(int entity, std::set<int>& seen) {
  BXUtils& kernel = BaseOf(finder_.GetInteraction())->GetBXUtils();
  OrientedEdges neighbours;
  if (kernel.EntityIsEdge(entity)) {
    neighbours = kernel.EdgeGetAdjacentEdgesWithSenses(entity);
    // Beyond a chamfer the way may lead back to this edge, so it is marked as seen and cannot
    // become its own neighbour.
    if (finder_.AddEdgesAdjacentToChamfers(neighbours)) seen.insert(entity);
  } else {
    for (const int face : kernel.FaceGetAdjacentFaceSet(entity)) neighbours.emplace_back(face, 1);
  }
  return neighbours;
}

}  // namespace VOVERAD019
