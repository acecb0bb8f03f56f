/*
 * Makes the chains of a face's edges, one for each loop at first, and finds them by edge or loop.
 * The chains are made at the first need, which is why the lookups go through GetConnectedEdgeTags
 * before they touch the containers. Splitting at the border and undoing it replace chains, so the
 * maps, which hold plain pointers, have to be built anew each time.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/EdgeElement.h"
#include "features/clones/FaceEdgeGraph.h"
#include "features/clones/FaceElement.h"

namespace VOVERAD019 {

const KernelTags& FaceElement::GetConnectedEdgeTags() {
  if (!hasChains_) MakeLoops();
  return edges_;
}

void FaceElement::MakeLoops() {
  BXUtils kernel;
  hasChains_ = true;
  for (const KernelTag loop : GetLoopTags()) {
    std::vector<EdgeElement*> edges;
    for (const KernelTag fin : kernel.LoopGetFins(loop)) {
      edges.push_back(graph_.GetOrCreateEdgeElement(kernel.FinGetEdge(fin)));
      // An edge that the loops pass twice, such as a seam, stands here twice and counts twice in
      // GetNumEdges.
      edges_.push_back(edges.back()->GetTag());
    }
    chains_.push_back(std::make_unique<EdgeChainElement>(*this, loop, std::move(edges)));
  }
  IndexChains();
}

// What comes twice is found where it comes first.
void FaceElement::IndexChains() {
  chainOfEdge_.clear();
  chainOfLoop_.clear();
  for (const auto& chain : chains_) {
    chainOfLoop_.emplace(chain->GetLoopTagAndInstance().first, chain.get());
    for (const KernelTag edge : chain->GetEdgeTags()) chainOfEdge_.emplace(edge, chain.get());
  }
}

int FaceElement::GetNumLoopElements() {
  GetConnectedEdgeTags();
  return int(chains_.size());
}

EdgeChainElement* FaceElement::GetLoop(KernelTag edge) {
  GetConnectedEdgeTags();
  const auto found = chainOfEdge_.find(edge);
  return found == chainOfEdge_.end() ? nullptr : found->second;
}

EdgeChainElement* FaceElement::GetLoopChain(KernelTag loop) {
  GetConnectedEdgeTags();
  const auto found = chainOfLoop_.find(loop);
  return found == chainOfLoop_.end() ? nullptr : found->second;
}

EdgeChainElement* FaceElement::GetLoopZero() {
  GetConnectedEdgeTags();
  return chains_.empty() ? nullptr : chains_[zeroLoop_].get();
}

EdgeElement* FaceElement::GetFirstEdge() {
  const EdgeChainElement* const loop = GetLoopZero();
  return loop ? loop->GetZeroEdge() : nullptr;
}

EdgeElement* FaceElement::GetThisEdge(KernelTag edge) {
  const EdgeChainElement* const loop = GetLoop(edge);
  return loop ? loop->GetThisEdge(edge) : nullptr;
}

void FaceElement::MakeThisEdgeZero(KernelTag edge) {
  EdgeChainElement* const loop = GetLoop(edge);
  if (!loop) return;
  loop->MakeThisEdgeZero(edge);
  // GetFirstEdge starts from this chain, so an edge in the second chain sets it to 1. An edge that
  // is in no chain leaves the former start.
  zeroLoop_ = int(std::ranges::find(chains_, loop, &std::unique_ptr<EdgeChainElement>::get) - chains_.begin());
}

void FaceElement::SetBoundaryEdge(KernelTag edge, bool isBoundary) {
  isBoundary_ = isBoundary;
  if (!isBoundary) return;
  if (EdgeChainElement* const loop = GetLoop(edge)) loop->SetBoundaryEdge(edge);
}

// A loop that yields no branches is kept whole. Pointers to chains that were split are dead
// afterwards, and the start goes back to the first chain, as the old index may now mean another.
// The list of edges stays that of the whole face.
void FaceElement::ProcessBoundaryLoops() {
  GetConnectedEdgeTags();
  std::vector<std::unique_ptr<EdgeChainElement>> chains;
  for (auto& chain : chains_) {
    auto branches = chain->SplitAtBoundaryEdges();
    if (branches.empty()) branches.push_back(std::move(chain));
    std::ranges::move(branches, std::back_inserter(chains));
  }
  chains_ = std::move(chains);
  zeroLoop_ = 0;
  IndexChains();
}

void FaceElement::UnProcessBoundaryLoops() {
  chains_.clear();
  // MakeLoops appends, so without this each edge would be listed twice. The chains are new
  // objects: what was set on the old ones themselves is gone.
  edges_.clear();
  zeroLoop_ = 0;
  MakeLoops();
}

bool FaceElement::HasSeveralSplitBoundaryLoops() {
  GetConnectedEdgeTags();
  // Loops that lie wholly on the border are left out: two that are partly on it and one that is
  // wholly so count as 2, which is several.
  return std::ranges::count_if(
             chains_, [](const auto& chain) { return chain->HasBoundaryEdges() && !chain->IsAllBoundary(); }) > 1;
}

}  // namespace VOVERAD019
