#pragma once

#include "relations/finder/GeometricFinder.h"

namespace VOVERAD019 {

// Finds the neighbours that are tangent to an entity where they meet it, and remembers them. They are the same in every
// instance of the part.
class GeometricFinder::TangentAtEdgeFinder {
 public:
  explicit TangentAtEdgeFinder(GeometricFinder& finder) : finder_(finder) {}

  void Clear() { partners_.clear(); }

  struct Partner {
    int entity = 0;
    std::vector<int> connectingEntities;  // the vertices at which edges are tangent
  };
  const std::vector<Partner>& FindTangentAtEdgePartners(int entity);
  // The partners in the pair's instance. The map gets them by the entity that connects them.
  Pairs GetTangentAtEdgeRefDefPairs(const RefDefPair& pair, std::map<int, Pairs>* byConnectingEntity = nullptr);

 private:
  std::vector<int> GetNeighbours(int entity);
  std::optional<Partner> TestNeighbour(int entity, int neighbour);

  GeometricFinder& finder_;
  std::map<int, std::vector<Partner>> partners_;  // also of entities that have none
};

}  // namespace VOVERAD019
