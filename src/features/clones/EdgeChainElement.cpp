/*
 * Keeps the edges of a loop in order, walks along them with a cursor and cuts the loop into
 * branches at the border of the feature. Border edges have to be marked with SetBoundaryEdge
 * before SplitAtBoundaryEdges is called, which otherwise returns nothing. Loops wrap round at
 * their ends, while branches stop there. The edges are only pointed to and must outlive the chain.
 */
#include "features/clones/EdgeChainElement.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/EdgeElement.h"
#include "features/clones/FaceEdgeGraph.h"

namespace VOVERAD019 {
namespace {

// Counts from 1 through all graphs. Branches draw numbers as well, since they use the same
// constructor.
int NextLoopID() {
  static int last = 0;
  return ++last;
}

}  // namespace

EdgeChainElement::EdgeChainElement(FaceElement& face, KernelTag loop, std::vector<EdgeElement*> edges)
    : face_(face), loop_(loop), loopID_(NextLoopID()), edges_(std::move(edges)) {
  for (int i = 0; i < GetNumEdges(); ++i) places_[edges_[i]->GetTag()] = i;
}

PlacedEntity EdgeChainElement::GetLoopTagAndInstance() const { return {loop_, face_.GetGraph().GetInstance()}; }

int EdgeChainElement::GetNumVertices() {
  // -1 means not yet asked, because 0 is a possible answer. A branch asks about its whole loop.
  if (vertices_ < 0) vertices_ = int(BXUtils().LoopGetVertices(loop_).size());
  return vertices_;
}

KernelTags EdgeChainElement::GetEdgeTags() const {
  KernelTags tags;
  for (const EdgeElement* edge : edges_) tags.push_back(edge->GetTag());
  return tags;
}

int EdgeChainElement::FindEdge(KernelTag edge) const {
  const auto found = places_.find(edge);
  return found == places_.end() ? -1 : found->second;
}

EdgeElement* EdgeChainElement::GetZeroEdge() const { return edges_.empty() ? nullptr : edges_[zeroEdge_]; }
// front() needs an edge to be there; MakeBranch never leaves a branch empty.
EdgeElement* EdgeChainElement::GetFirstEdge() const { return isBranch_ ? edges_.front() : GetZeroEdge(); }
EdgeElement* EdgeChainElement::GetLastEdge() const { return edges_.empty() ? nullptr : edges_.back(); }

EdgeElement* EdgeChainElement::GetThisEdge(KernelTag edge) const {
  const int place = FindEdge(edge);
  return place < 0 ? nullptr : edges_[place];
}

// An edge that is not in the chain makes the first one zero.
void EdgeChainElement::MakeThisEdgeZero(KernelTag edge) { zeroEdge_ = std::max(FindEdge(edge), 0); }

// Goes on over the end: among five edges, from place 3 to place 1 is 1 - 3 + 5 = 3 steps.
int EdgeChainElement::GetEdgeDistance(KernelTag from, KernelTag to) const {
  const int start = FindEdge(from), end = FindEdge(to);
  if (start < 0 || end < 0) return -1;
  return end >= start ? end - start : end - start + GetNumEdges();
}

// An unknown edge puts the cursor at -1, for which GetCurrentEdge returns null unless a step
// brings it back.
void EdgeChainElement::SetEdgeIndex(KernelTag edge) { current_ = edge ? FindEdge(edge) : zeroEdge_; }

// Corrects by one round only, so a step must not be longer than the loop. With four edges, place 3
// and a step of 1 give 4 - 4 = 0.
void EdgeChainElement::StepCurrentEdge(int step) {
  current_ += step;
  if (current_ >= 0 && current_ < GetNumEdges()) return;
  if (isBranch_ || edges_.empty()) {
    current_ = -1;
  } else {
    current_ += current_ < 0 ? GetNumEdges() : -GetNumEdges();
  }
}

EdgeElement* EdgeChainElement::GetCurrentEdge(int step) {
  StepCurrentEdge(step);
  return current_ < 0 ? nullptr : edges_[current_];
}

// Branches take no properties, so their Compare is always true.
void EdgeChainElement::AddProperty(EdgeChainElementPropertyType property) {
  if (!isBranch_) properties_.push_back(property);
}

void EdgeChainElement::AddComparisonProperties(int level) {
  if (level != 1) return;
  AddProperty(EdgeChainElementPropertyType::ChainNumEdges);
  AddProperty(EdgeChainElementPropertyType::ChainNumVertices);
}

// Checks the properties of this chain, not those of the other, so the answer may depend on which
// side asks.
bool EdgeChainElement::Compare(EdgeChainElement& other) {
  return std::ranges::all_of(properties_, [&](EdgeChainElementPropertyType each) {
    return each == EdgeChainElementPropertyType::ChainNumEdges ? GetNumEdges() == other.GetNumEdges()
                                                               : GetNumVertices() == other.GetNumVertices();
  });
}

void EdgeChainElement::SetBoundaryEdge(KernelTag edge) {
  const int place = FindEdge(edge);
  if (place < 0) return;
  hasBoundaryEdges_ = true;
  edges_[place]->SetIsBoundary(true);
  if (isBranch_) return;
  const int count = GetNumEdges();
  // Adding count before taking the rest keeps the place from going negative: of five edges, place
  // 0 has the neighbours 4 and 1.
  edges_[(place + count - 1) % count]->SetIsAdjacentToBoundary(true);
  edges_[(place + 1) % count]->SetIsAdjacentToBoundary(true);
}

std::vector<std::unique_ptr<EdgeChainElement>> EdgeChainElement::SplitAtBoundaryEdges() {
  std::vector<std::unique_ptr<EdgeChainElement>> branches;
  if (isBranch_ || !hasBoundaryEdges_) return branches;

  const int count = GetNumEdges();
  // Starts behind the zero edge and ends on it, which sets the order of the branches: with four
  // edges and zero edge 1 the places are 2, 3, 0, 1.
  for (int step = 1; step <= count; ++step) {
    const int place = (zeroEdge_ + step) % count;
    if (StartsBranch(place)) branches.push_back(MakeBranch(place));
  }
  isAllBoundary_ = branches.empty();
  // A single branch becomes its own neighbour on both sides. The pointers survive moving the
  // vector, as the chains lie on the heap.
  for (std::size_t i = 0; i < branches.size(); ++i) {
    EdgeChainElement& next = *branches[(i + 1) % branches.size()];
    branches[i]->next_ = &next;
    next.previous_ = branches[i].get();
  }
  return branches;
}

// The first edge behind one of the border. Seams between them do not count.
bool EdgeChainElement::StartsBranch(int place) const {
  if (edges_[place]->GetIsBoundary() || edges_[place]->IsSelfConnecting()) return false;
  const int count = GetNumEdges();
  // Walking back over seams comes to an end at the latest at the starting place, which is no seam.
  int before = (place + count - 1) % count;
  while (edges_[before]->IsSelfConnecting()) before = (before + count - 1) % count;
  return edges_[before]->GetIsBoundary();
}

std::unique_ptr<EdgeChainElement> EdgeChainElement::MakeBranch(int start) const {
  std::vector<EdgeElement*> edges;
  // Ends only at a border edge, so the loop must have one. Seams at the end are dropped, those
  // between stay: border, seam, a, seam, b, seam, border gives a, seam, b.
  for (int i = start; !edges_[i]->GetIsBoundary(); i = (i + 1) % GetNumEdges()) edges.push_back(edges_[i]);
  while (edges.back()->IsSelfConnecting()) edges.pop_back();
  auto branch = std::make_unique<EdgeChainElement>(face_, loop_, std::move(edges));
  branch->isBranch_ = true;
  branch->hasBoundaryEdges_ = true;
  return branch;
}

}  // namespace VOVERAD019
