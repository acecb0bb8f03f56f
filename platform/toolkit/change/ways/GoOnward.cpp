// A single face may sink on past the ends of those beside it. What stood on its way goes.
#include "toolkit/change/Rooms.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Edges between faces that do not meet any more.
std::set<int> LostEdges(const Shape& shape, const Net& cut) {
  const auto tagsAt = [](const Net& net, const Around::Sides& sides) {
    const auto tagOf = [&](int face) { return face < 0 ? 0 : net.faces[face].tag; };
    return std::minmax({tagOf(sides.left), tagOf(sides.right)});
  };
  std::set<std::pair<int, int>> left;
  for (const Around::Sides& sides : SidesOf(cut)) left.insert(tagsAt(cut, sides));
  std::set<int> lost;
  for (int edge = 0; edge < std::ssize(shape.before.edges); ++edge)
    if (!left.contains(tagsAt(shape.before, shape.Sides()[edge]))) lost.insert(edge);
  return lost;
}

}  // namespace

bool GoOnward(Case& change) {
  Shape& shape = change.shape;
  int moved = -1;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i)) continue;
    if (moved >= 0) return false;
    moved = static_cast<int>(i);
  }
  const int growing = change.task.options.growingFaces;
  const bool mayGrow = growing != KYM::GrowingFaces::None && growing != KYM::GrowingFaces::Fail;
  if (!mayGrow || !change.task.blends.IsEmpty() || moved < 0 || !shape.ReadSolid()) return false;
  std::optional<Made> cut = CutOnward(shape, moved);
  if (!cut) return false;
  const std::set<int> gone = shape.GoneFrom(cut->body);
  Proposal proposal;
  // What has stood on the body alone comes off only where the host wants all mended.
  if (!change.task.options.repairsDistantClashes) proposal.taken.edges = LostEdges(shape, cut->body);
  return change.clashes.MayTakeOut(shape.Tags(gone)) && change.builder.Finish(std::move(*cut), proposal);
}

}  // namespace toolkit
