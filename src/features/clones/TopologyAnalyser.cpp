/*
 * Splits faces into regions that hang together over common edges, and sorts the edges met on the
 * way into internal ones and border. Each placement is treated by itself, since the same tags can
 * occur in several. regions_ and regionEdges_ go by the same index, so they have to change
 * together.
 */
#include "features/clones/TopologyAnalyser.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

TopologyAnalyser::TopologyAnalyser(const std::vector<PlacedEntity>& faces) {
  std::map<int, std::set<int>> groups;
  for (const auto& [face, placement] : faces) groups[placement].insert(face);
  for (auto& [placement, remaining] : groups) {
    while (!remaining.empty()) AddRegion(placement, remaining);
  }
}

// Spreads from the first of the remaining faces over common edges, and takes what it reaches.
void TopologyAnalyser::AddRegion(int placement, std::set<int>& remaining) {
  BXUtils kernel;
  Entities region, edges;
  std::set<int> open = {*remaining.begin()};
  while (!open.empty()) {
    const PlacedEntity face(open.extract(open.begin()).value(), placement);
    region.insert(face);
    for (const int tag : kernel.FaceGetEdges(face.first)) {
      const PlacedEntity edge(tag, placement);
      if (edges.contains(edge)) continue;
      for (const int other : kernel.EdgeGetFaces(tag)) {
        // An edge with the same face on both sides is passed over, so it gets into none of the
        // edge lists.
        if (other == face.first) continue;
        edges.insert(edge);
        // The faces of this region stay in remaining until the spreading is over. Taken out
        // earlier, they would make edges between two of them count as border.
        if (remaining.contains(other)) {
          internalEdges_.insert(edge);
          if (!region.contains({other, placement})) open.insert(other);
        } else if (boundaryEdgeFaces_.emplace(edge, face).second) {
          boundaryEdges_.push_back(edge);
        }
      }
    }
  }
  for (const auto& [face, each] : region) remaining.erase(face);
  regions_.push_back(std::move(region));
  regionEdges_.push_back(std::move(edges));
}

void TopologyAnalyser::MoveRegionToFront(const PlacedEntity& entity) {
  for (std::size_t i = 0; i < regions_.size(); ++i) {
    if (!regions_[i].contains(entity) && !regionEdges_[i].contains(entity)) continue;
    // Of A B C D with i = 2 this makes C A B D, so the other regions keep their order.
    std::rotate(regions_.begin(), regions_.begin() + i, regions_.begin() + i + 1);
    std::rotate(regionEdges_.begin(), regionEdges_.begin() + i, regionEdges_.begin() + i + 1);
    return;
  }
}

}  // namespace VOVERAD019
