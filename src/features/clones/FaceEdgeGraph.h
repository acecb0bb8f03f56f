#pragma once

#include <map>
#include <memory>

#include "features/clones/EdgeElement.h"
#include "features/clones/FaceElement.h"
#include "host/Names.h"

namespace VOVERAD019 {

// The faces of one connected region of a sample, with what the matcher compares of each, or those of candidates: an
// empty graph, to which the matcher adds what it reaches. Faces beyond the border stand in it too, on their own.
class FaceEdgeGraph {
 public:
  FaceEdgeGraph();
  // Reaches what is connected with the root face. The walk over the root face starts at the zero edge, or when that is
  // 0 at an edge within the region. With checkSeveralBoundaryLoops, faces whose loops are cut into several branches
  // are compared with whole loops.
  FaceEdgeGraph(const KernelTagSet& faces, int instance, KernelTag rootFace, KernelTag zeroEdge, int level,
                QOR::BoundaryMatchType matchType, bool checkSeveralBoundaryLoops);
  FaceEdgeGraph(const FaceEdgeGraph&) = delete;
  FaceEdgeGraph& operator=(const FaceEdgeGraph&) = delete;

  int GetInstance() const { return instance_; }
  QOR::BoundaryMatchType GetBoundaryMatchType() const { return matchType_; }

  FaceElement* GetFaceElement(KernelTag face);  // null when it is not here
  FaceElement* GetOrCreateFaceElement(KernelTag face);
  EdgeElement* GetOrCreateEdgeElement(KernelTag edge);
  FaceElement* GetRootFaceElement();
  bool IsInRegion(KernelTag face) const { return region_.contains(face); }

  // The graph of the next region of the sample.
  FaceElement* GetNextGraphRootFaceElement() const;
  void SetNextGraph(FaceEdgeGraph* next) { next_ = next; }

 private:
  void Grow(const KernelTagSet& faces, bool checkSeveralBoundaryLoops);
  KernelTag FindZeroEdge();

  std::map<KernelTag, std::unique_ptr<EdgeElement>> edges_;
  std::map<KernelTag, std::unique_ptr<FaceElement>> faces_;
  KernelTagSet region_;
  const int instance_ = -1;
  const KernelTag rootFace_ = 0;
  const QOR::BoundaryMatchType matchType_;
  FaceEdgeGraph* next_ = nullptr;
};

}  // namespace VOVERAD019
