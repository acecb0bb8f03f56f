/*
 * Builds one graph for each region of a sample, in the order given, owns them and ties each to the
 * one before, so that who holds the first can go on to the rest. Root face and zero edge have to
 * be set before Build, as only the first graph takes them. Clear leaves both as they are, so Build
 * can be repeated.
 */
#include "features/clones/FaceEdgeGraphChain.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/FaceEdgeGraph.h"

namespace VOVERAD019 {

FaceEdgeGraphChain::FaceEdgeGraphChain() = default;
FaceEdgeGraphChain::~FaceEdgeGraphChain() = default;

void FaceEdgeGraphChain::SetRootFaceAndZeroEdge(const PlacedEntity& rootFace, const PlacedEntity& zeroEdge) {
  rootFace_ = rootFace;
  zeroEdge_ = zeroEdge;
}

void FaceEdgeGraphChain::Build(const std::vector<std::set<PlacedEntity>>& regions, QOR::BoundaryMatchType matchType,
                               bool checkSeveralBoundaryLoops) {
  Clear();
  const auto identify = [](const PlacedEntity& face) { return BXUtils().EntityGetIdentifier(face.first); };
  for (const std::set<PlacedEntity>& region : regions) {
    const bool isFirst = graphs_.empty();
    // A later region starts at its face with the lowest identifier, not the lowest tag: faces 40
    // and 50 with identifiers 9 and 3 give 50.
    const PlacedEntity root = isFirst ? rootFace_ : *std::ranges::min_element(region, {}, identify);
    KernelTagSet faces;
    for (const PlacedEntity& face : region) faces.insert(face.first);
    // One face gives the instance for the whole region, so a region holds faces of one instance
    // only.
    auto graph =
        std::make_unique<FaceEdgeGraph>(faces, region.begin()->second, root.first, isFirst ? zeroEdge_.first : 0, 1,
                                        matchType, checkSeveralBoundaryLoops);
    if (!isFirst) graphs_.back()->SetNextGraph(graph.get());
    graphs_.push_back(std::move(graph));
  }
}

void FaceEdgeGraphChain::Clear() { graphs_.clear(); }

FaceEdgeGraph* FaceEdgeGraphChain::GetFirstGraph() const { return graphs_.empty() ? nullptr : graphs_.front().get(); }

FaceElement* FaceEdgeGraphChain::FindFaceElement(const PlacedEntity& face) const {
  for (const auto& graph : graphs_) {
    if (graph->GetInstance() != face.second) continue;
    if (FaceElement* const element = graph->GetFaceElement(face.first)) return element;
  }
  return nullptr;
}

}  // namespace VOVERAD019
