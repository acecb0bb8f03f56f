#pragma once

#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "geometry/EntityClass.h"

namespace VOVERAD019 {

class FaceElement;
class FaceEdgeGraph;

// What Compare checks of an edge.
enum class EdgeElementPropertyType {
  EdgeGeometryType,
  EdgeVertices,
  EdgeLength,
  EdgeConvexity,
  EdgeGeometricProperties,
};

// An edge in a graph of faces and edges, which owns it. The kernel is asked once for each thing, at the first need.
class EdgeElement {
 public:
  EdgeElement(FaceEdgeGraph& graph, KernelTag tag) : graph_(graph), tag_(tag) {}
  EdgeElement(const EdgeElement&) = delete;
  EdgeElement& operator=(const EdgeElement&) = delete;

  KernelTag GetTag() const { return tag_; }
  EntityClass GetGeoType();
  bool GetEdgeIsTolerant();
  const std::vector<double>& GetGeoProps();  // the radii of a circle or an ellipse
  const KernelTags& GetVertices();
  bool GetIsRing() { return GetVertices().size() < 2; }
  double GetLength();  // straight from vertex to vertex; 0 for a ring
  int GetConvexityType();

  const KernelTags& GetConnectedFaceTags();
  bool IsSelfConnecting();  // a seam: the one face lies on both sides
  // Across the edge: one, but where several sheets meet all the others, as one comes to them going round the edge to
  // the left of the face's loop. A copy has them in the same order.
  std::vector<FaceElement*> GetNextFaces(KernelTag face);

  // On the border of the feature, or next to such an edge in a loop: there it may be longer or shorter.
  bool GetIsBoundary() const { return isBoundary_; }
  void SetIsBoundary(bool isBoundary) { isBoundary_ = isBoundary; }
  bool GetIsAdjacentToBoundary() const { return isAdjacentToBoundary_; }
  void SetIsAdjacentToBoundary(bool isAdjacent) { isAdjacentToBoundary_ = isAdjacent; }

  void AddProperty(EdgeElementPropertyType property) { properties_.push_back(property); }
  void AddComparisonProperties(int level);
  bool Compare(EdgeElement& other);
  bool CompareGeometryType(EdgeElement& other, bool* isSameType = nullptr);
  bool CompareGeometricProperties(EdgeElement& other);
  bool CompareConvexity(EdgeElement& other) { return GetConvexityType() == other.GetConvexityType(); }
  // Curves of other classes, and those of tolerant edges, may be told differently from copy to copy.
  static bool EdgeTypeIsConsideredAnalytic(EntityClass entityClass, bool isTolerant);

 private:
  void SortFacesRoundEdge();
  bool CompareProperty(EdgeElementPropertyType property, EdgeElement& other);

  FaceEdgeGraph& graph_;
  const KernelTag tag_;
  std::vector<EdgeElementPropertyType> properties_;
  bool isBoundary_ = false;
  bool isAdjacentToBoundary_ = false;

  // As asked from the kernel.
  EntityClass geoType_ = EntityClass::None;
  bool isTolerant_ = false;
  double length_ = -1;
  int convexity_ = 0;
  KernelTags vertices_;
  KernelTags faces_;
  bool hasVertices_ = false;
  bool hasFaces_ = false;
  std::vector<double> geoProps_;
};

}  // namespace VOVERAD019
