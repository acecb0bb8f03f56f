#pragma once

#include <memory>
#include <set>
#include <vector>

#include "features/clones/CloneFeatureDataUnit.h"
#include "host/Names.h"

namespace VOVERAD019 {

class FaceEdgeGraph;
class FaceElement;

// The graphs of all regions of a sample, each tied to the next.
class FaceEdgeGraphChain {
 public:
  FaceEdgeGraphChain();
  ~FaceEdgeGraphChain();

  // Where a match of the first region starts.
  void SetRootFaceAndZeroEdge(const PlacedEntity& rootFace, const PlacedEntity& zeroEdge);
  const PlacedEntity& GetRootFace() const { return rootFace_; }
  const PlacedEntity& GetZeroEdge() const { return zeroEdge_; }

  // In place of the graphs that stand.
  void Build(const std::vector<std::set<PlacedEntity>>& regions, QOR::BoundaryMatchType matchType,
             bool checkSeveralBoundaryLoops);
  void Clear();

  FaceEdgeGraph* GetFirstGraph() const;
  FaceElement* FindFaceElement(const PlacedEntity& face) const;  // null when no graph has it

 private:
  std::vector<std::unique_ptr<FaceEdgeGraph>> graphs_;
  PlacedEntity rootFace_;
  PlacedEntity zeroEdge_;
};

}  // namespace VOVERAD019
