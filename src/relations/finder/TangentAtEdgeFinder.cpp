#include "relations/finder/TangentAtEdgeFinder.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

using TangentAtEdgeFinder = GeometricFinder::TangentAtEdgeFinder;

const std::vector<TangentAtEdgeFinder::Partner>& TangentAtEdgeFinder::FindTangentAtEdgePartners(int entity) {
  if (const auto known = partners_.find(entity); known != partners_.end()) return known->second;
  std::vector<int> neighbours = GetNeighbours(entity);
  std::vector<Partner>& partners = partners_[entity];
  std::set<int> asked{entity};
  for (const int neighbour : neighbours) {
    if (!asked.insert(neighbour).second) continue;
    if (std::optional<Partner> partner = TestNeighbour(entity, neighbour)) partners.push_back(std::move(*partner));
  }
  return partners;
}

// Also what a blend rests on, and blends that rest on the entity: on a tool body they do not touch.
std::vector<int> TangentAtEdgeFinder::GetNeighbours(int entity) {
  BXUtils kernel;
  std::vector<int> neighbours;
  Interaction* const interaction = finder_.GetInteraction();
  if (kernel.EntityIsFace(entity)) {
    neighbours = kernel.FaceGetAdjacentFaces(entity);
  } else if (kernel.EntityIsEdge(entity) && interaction && BaseOf(interaction)->IsProfileEntity(entity)) {
    neighbours = finder_.EdgesAreConnected(entity);
  }
  if (!interaction) return neighbours;

  std::vector<int> related;
  if (kernel.EntityGetGeometryClass(entity) == EntityClass::Cylinder &&
      BaseOf(interaction)->Model()->EntityIsBlendLabelledOnly(entity)) {
    BaseOf(interaction)->Model()->EntityGetBlendUnders(entity, related);
    neighbours.insert(neighbours.end(), related.begin(), related.end());
  }
  if (finder_.GetBodyOfEntity(entity) != QORBody::QORBodyOfEntity(entity)) {
    related.clear();
    BaseOf(interaction)->Model()->EntityGetDependentBlends(entity, related);
    neighbours.insert(neighbours.end(), related.begin(), related.end());
  }
  return neighbours;
}

// A neighbour that was asked before knows the answer.
std::optional<TangentAtEdgeFinder::Partner> TangentAtEdgeFinder::TestNeighbour(int entity, int neighbour) {
  if (const auto asked = partners_.find(neighbour); asked != partners_.end()) {
    const auto back = std::ranges::find(asked->second, entity, &Partner::entity);
    if (back == asked->second.end()) return {};
    return Partner{neighbour, back->connectingEntities};
  }
  Partner partner{neighbour, {}};
  if (!finder_.CheckTangentAtEdge({entity, nullptr}, {neighbour, nullptr}, &partner.connectingEntities)) return {};
  return partner;
}

GeometricFinder::Pairs TangentAtEdgeFinder::GetTangentAtEdgeRefDefPairs(const RefDefPair& pair,
                                                                        std::map<int, Pairs>* byConnectingEntity) {
  Pairs pairs;
  for (const Partner& partner : FindTangentAtEdgePartners(pair.entity)) {
    pairs.push_back({partner.entity, pair.instance});
    if (!byConnectingEntity) continue;
    for (const int connecting : partner.connectingEntities) (*byConnectingEntity)[connecting].push_back(pairs.back());
  }
  return pairs;
}

}  // namespace VOVERAD019
