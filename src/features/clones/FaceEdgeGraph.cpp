/*
 * Builds the faces and edges that hang together with a root face and marks where they border on
 * the rest of the body. The constructor grows the region, then gives all elements their
 * properties, then fixes the zero edge; each step reads what the one before has set. Elements are
 * made at the first request and owned by the graph. Without a root face it starts empty and fills
 * only through such requests.
 */
#include "features/clones/FaceEdgeGraph.h"

#include <algorithm>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"

namespace VOVERAD019 {

FaceEdgeGraph::FaceEdgeGraph() : matchType_(QOR::BoundaryMatchTypeAuto) {}

FaceEdgeGraph::FaceEdgeGraph(const KernelTagSet& faces, int instance, KernelTag rootFace, KernelTag zeroEdge, int level,
                             QOR::BoundaryMatchType matchType, bool checkSeveralBoundaryLoops)
    : instance_(instance), rootFace_(rootFace), matchType_(matchType) {
  if (!rootFace) return;
  Grow(faces, checkSeveralBoundaryLoops);
  // -1 stands for the usual level, 1.
  const int comparisonLevel = level == -1 ? 1 : level;
  // Faces beyond the border get properties too, because asking for the faces across an edge has
  // created them.
  for (const auto& [tag, face] : faces_) face->AddComparisonProperties(comparisonLevel);
  for (const auto& [tag, edge] : edges_) edge->AddComparisonProperties(comparisonLevel);
  GetRootFaceElement()->MakeThisEdgeZero(zeroEdge ? zeroEdge : FindZeroEdge());
}

// Spreads over shared edges from the root. Faces of the set that can't be reached this way stay
// out of the region.
void FaceEdgeGraph::Grow(const KernelTagSet& faces, bool checkSeveralBoundaryLoops) {
  KernelTags reached = {rootFace_};
  region_ = {rootFace_};
  // Goes by index because the list grows during the loop, which would spoil iterators.
  for (std::size_t i = 0; i < reached.size(); ++i) {
    FaceElement& face = *GetOrCreateFaceElement(reached[i]);
    for (const KernelTag edge : face.GetConnectedEdgeTags()) {
      EdgeElement& element = *GetOrCreateEdgeElement(edge);
      // A seam is never border. Any other edge is, unless a face across it belongs to the set;
      // where several sheets meet, one such face is enough.
      bool isBoundary = !element.IsSelfConnecting();
      for (const FaceElement* other : element.GetNextFaces(reached[i])) {
        if (!faces.contains(other->GetTag())) continue;
        isBoundary = false;
        if (region_.insert(other->GetTag()).second) reached.push_back(other->GetTag());
      }
      if (isBoundary) face.SetBoundaryEdge(edge, true);
    }
    // Loops are split only for the automatic match, and only after all border edges of the face
    // are marked.
    if (matchType_ != QOR::BoundaryMatchTypeAuto) continue;
    face.ProcessBoundaryLoops();
    if (checkSeveralBoundaryLoops && face.HasSeveralSplitBoundaryLoops()) {
      face.UnProcessBoundaryLoops();
      face.SetIsMoreInternal();
    }
  }
}

// The oldest edge between the root face and another face of the region, so that the choice lasts from find to find.
KernelTag FaceEdgeGraph::FindZeroEdge() {
  BXUtils kernel;
  KernelTag zeroEdge = 0;
  int lowest = 0;
  for (const KernelTag edge : GetRootFaceElement()->GetConnectedEdgeTags()) {
    const auto isInside = [&](const FaceElement* each) { return IsInRegion(each->GetTag()); };
    // Leaves out border edges and seams, so the result is 0 when the root face has no neighbour in
    // the region.
    if (std::ranges::none_of(GetOrCreateEdgeElement(edge)->GetNextFaces(rootFace_), isInside)) continue;
    const int identifier = kernel.EntityGetIdentifier(edge);
    // Testing zeroEdge first lets the first edge in whatever its identifier, as lowest means
    // nothing until then.
    if (zeroEdge && identifier >= lowest) continue;
    zeroEdge = edge;
    lowest = identifier;
  }
  return zeroEdge;
}

FaceElement* FaceEdgeGraph::GetFaceElement(KernelTag face) {
  // Looks without creating, where the index operator would leave an empty entry behind.
  const auto found = faces_.find(face);
  return found == faces_.end() ? nullptr : found->second.get();
}

FaceElement* FaceEdgeGraph::GetOrCreateFaceElement(KernelTag face) {
  // The map holds pointers, so an element keeps its address while others are added.
  std::unique_ptr<FaceElement>& element = faces_[face];
  if (!element) element = std::make_unique<FaceElement>(*this, face);
  return element.get();
}

EdgeElement* FaceEdgeGraph::GetOrCreateEdgeElement(KernelTag edge) {
  std::unique_ptr<EdgeElement>& element = edges_[edge];
  if (!element) element = std::make_unique<EdgeElement>(*this, edge);
  return element.get();
}

FaceElement* FaceEdgeGraph::GetRootFaceElement() { return rootFace_ ? GetOrCreateFaceElement(rootFace_) : nullptr; }

FaceElement* FaceEdgeGraph::GetNextGraphRootFaceElement() const {
  return next_ ? next_->GetRootFaceElement() : nullptr;
}

}  // namespace VOVERAD019
