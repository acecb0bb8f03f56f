#pragma once

#include <map>
#include <memory>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "features/clones/EdgeChainElement.h"
#include "geometry/EntityClass.h"

namespace VOVERAD019 {

class FaceEdgeGraph;

// What Compare checks of a face.
enum class FaceElementPropertyType {
  FaceGeometryType,
  FaceNumEdges,
  FaceGeometricProperties,
  FaceSense,
  FaceNumInteriorLoops,
  FaceNumBoundaryLoops,
  FaceNumLoops,
};

// A face in a graph of faces and edges, which owns it. It owns the chains of its edges. The kernel is asked once for
// each thing, at the first need.
class FaceElement {
 public:
  FaceElement(FaceEdgeGraph& graph, KernelTag tag) : graph_(graph), tag_(tag) {}
  FaceElement(const FaceElement&) = delete;
  FaceElement& operator=(const FaceElement&) = delete;

  KernelTag GetTag() const { return tag_; }
  FaceEdgeGraph& GetGraph() const { return graph_; }
  EntityClass GetGeoType();
  const std::vector<double>& GetGeoProps();  // radii, the half angle of a cone
  int GetFaceSense();                        // 1 with its surface, 2 against it, 3 where it does not matter

  const KernelTags& GetLoopTags();
  int GetNumEdgeLoopsTypeInterior();
  int GetNumEdgeLoopsTypeBoundary();
  const KernelTags& GetConnectedEdgeTags();  // loop by loop
  int GetNumEdges() { return int(GetConnectedEdgeTags().size()); }

  // Its chains: the loops, or what is left of them between boundary edges. Null where there is none.
  int GetNumLoopElements();
  EdgeChainElement* GetLoop(KernelTag edge);
  EdgeChainElement* GetLoopChain(KernelTag loop);  // the first one of the loop
  EdgeChainElement* GetLoopZero();
  EdgeElement* GetFirstEdge();
  EdgeElement* GetThisEdge(KernelTag edge);
  void MakeThisEdgeZero(KernelTag edge);

  // The border of the feature. A face that is more internal is compared with its whole loops nonetheless.
  bool IsBoundary() const { return isBoundary_; }
  bool IsMoreInternal() const { return isMoreInternal_; }
  void SetIsMoreInternal() { isMoreInternal_ = true; }
  void SetBoundaryEdge(KernelTag edge, bool isBoundary);
  void ProcessBoundaryLoops();    // splits loops at boundary edges
  void UnProcessBoundaryLoops();  // makes them whole again
  bool HasSeveralSplitBoundaryLoops();

  void AddProperty(FaceElementPropertyType property) { properties_.push_back(property); }
  void AddComparisonProperties(int level);
  bool Compare(FaceElement& other);

 private:
  void CacheNumEdgeLoops();
  void MakeLoops();
  void IndexChains();
  bool CompareProperty(FaceElementPropertyType property, FaceElement& other);

  FaceEdgeGraph& graph_;
  const KernelTag tag_;
  std::vector<FaceElementPropertyType> properties_;
  bool isBoundary_ = false;
  bool isMoreInternal_ = false;

  std::vector<std::unique_ptr<EdgeChainElement>> chains_;
  std::map<KernelTag, EdgeChainElement*> chainOfEdge_;
  std::map<KernelTag, EdgeChainElement*> chainOfLoop_;
  int zeroLoop_ = 0;
  bool hasChains_ = false;

  // As asked from the kernel.
  EntityClass geoType_ = EntityClass::None;
  int sense_ = 0;
  std::vector<double> geoProps_;
  KernelTags loops_;
  KernelTags edges_;
  int interiorLoops_ = -1;
  int boundaryLoops_ = -1;
};

}  // namespace VOVERAD019
