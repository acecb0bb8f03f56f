#pragma once

#include <map>
#include <set>
#include <vector>

#include "features/clones/CloneFeatureDataUnit.h"

namespace VOVERAD019 {

// The connected regions of a sample's faces, and the edges within and around them. The border of the sample is made of
// the edges beyond which another face lies that is not in the sample.
class TopologyAnalyser {
 public:
  using Entities = std::set<PlacedEntity>;

  TopologyAnalyser() = default;
  explicit TopologyAnalyser(const std::vector<PlacedEntity>& faces);

  void MoveRegionToFront(const PlacedEntity& entity);  // the one that holds the face or edge

  const std::vector<Entities>& GetRegions() const { return regions_; }
  const std::vector<Entities>& GetRegionEdges() const { return regionEdges_; }  // of each region, the border too
  const Entities& GetInternalEdges() const { return internalEdges_; }
  const std::map<PlacedEntity, PlacedEntity>& GetBoundaryEdgeFaces() const { return boundaryEdgeFaces_; }
  const std::vector<PlacedEntity>& GetBoundaryEdges() const { return boundaryEdges_; }  // as they were found

 private:
  void AddRegion(int placement, std::set<int>& remaining);

  std::vector<Entities> regions_;
  std::vector<Entities> regionEdges_;
  Entities internalEdges_;
  std::map<PlacedEntity, PlacedEntity> boundaryEdgeFaces_;  // each with the sample's face beside it
  std::vector<PlacedEntity> boundaryEdges_;
};

}  // namespace VOVERAD019
