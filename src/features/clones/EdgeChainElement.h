#pragma once

#include <map>
#include <memory>
#include <vector>

#include "adaptors/kernel/KernelTag.h"
#include "features/clones/CloneFeatureDataUnit.h"

namespace VOVERAD019 {

class EdgeElement;
class FaceElement;

// What Compare checks of a chain.
enum class EdgeChainElementPropertyType { ChainNumEdges, ChainNumVertices };

// Edges of a face as they follow one another: a whole loop, or a branch, which is what lies between edges of the border
// of the feature. An edge on both sides of which the face lies comes twice. A cursor walks along the chain.
class EdgeChainElement {
 public:
  EdgeChainElement(FaceElement& face, KernelTag loop, std::vector<EdgeElement*> edges);
  EdgeChainElement(const EdgeChainElement&) = delete;
  EdgeChainElement& operator=(const EdgeChainElement&) = delete;

  FaceElement& GetFace() const { return face_; }
  PlacedEntity GetLoopTagAndInstance() const;
  int GetLoopID() const { return loopID_; }  // no two chains have the same
  bool IsBranch() const { return isBranch_; }
  bool HasBoundaryEdges() const { return hasBoundaryEdges_; }
  bool IsAllBoundary() const { return isAllBoundary_; }
  // The neighbouring branches of a loop that was split, round and round; null for a loop.
  EdgeChainElement* GetNextChain() const { return next_; }
  EdgeChainElement* GetPreviousChain() const { return previous_; }

  int GetNumEdges() const { return int(edges_.size()); }
  int GetNumVertices();  // of the loop
  KernelTags GetEdgeTags() const;
  // Null when the chain has no edge, or not this one.
  EdgeElement* GetZeroEdge() const;
  EdgeElement* GetFirstEdge() const;
  EdgeElement* GetLastEdge() const;
  EdgeElement* GetThisEdge(KernelTag edge) const;
  void MakeThisEdgeZero(KernelTag edge);
  int GetEdgeDistance(KernelTag from, KernelTag to) const;  // steps forward; -1 when one of them is not here

  void SetEdgeIndex(KernelTag edge);          // puts the cursor there; on the zero edge when 0
  void StepCurrentEdge(int step);             // round a loop, off a branch
  EdgeElement* GetCurrentEdge(int step = 0);  // after the step; null off a branch

  void AddProperty(EdgeChainElementPropertyType property);
  void AddComparisonProperties(int level);
  bool Compare(EdgeChainElement& other);

  void SetBoundaryEdge(KernelTag edge);
  // The branches of a loop with boundary edges, in order. None when all its edges are such, or none is.
  std::vector<std::unique_ptr<EdgeChainElement>> SplitAtBoundaryEdges();

 private:
  int FindEdge(KernelTag edge) const;  // its place, or -1
  bool StartsBranch(int place) const;
  std::unique_ptr<EdgeChainElement> MakeBranch(int start) const;

  FaceElement& face_;
  const KernelTag loop_;
  const int loopID_;
  const std::vector<EdgeElement*> edges_;
  std::map<KernelTag, int> places_;  // the later one of an edge that comes twice
  int zeroEdge_ = 0;
  int current_ = 0;
  int vertices_ = -1;
  bool isBranch_ = false;
  bool hasBoundaryEdges_ = false;
  bool isAllBoundary_ = false;
  EdgeChainElement* next_ = nullptr;
  EdgeChainElement* previous_ = nullptr;
  std::vector<EdgeChainElementPropertyType> properties_;
};

}  // namespace VOVERAD019
