// A face may sink or rise on past the ends of those beside it. What stood on its way goes.
#include <functional>

#include "toolkit/change/building/Rooms.h"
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

// The faces that have changed, where all lie in one plane and have come to another one.
std::vector<int> FindPlane(const Shape& shape) {
  std::vector<int> moved;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face)) moved.push_back(face);
  const auto isOnOne = [&](int face) {
    return shape.IsOneSurface(face, moved[0]) &&
           FacingOf(shape.before.faces[face], shape.before.faces[moved[0]]) == Facing::Same;
  };
  return std::ranges::all_of(moved, isOnOne) ? moved : std::vector<int>();
}

bool Go(Case& change, const std::function<std::optional<Made>(const std::vector<int>&)>& make) {
  Shape& shape = change.shape;
  const int growing = change.task.options.growingFaces;
  const bool mayGrow = growing != KYM::GrowingFaces::None && growing != KYM::GrowingFaces::Fail;
  const std::vector<int> moved = FindPlane(shape);
  if (!mayGrow || !change.task.blends.IsEmpty() || moved.empty() || !shape.ReadSolid()) return false;
  std::optional<Made> made = make(moved);
  if (!made) return false;
  const std::set<int> gone = shape.GoneFrom(made->body);
  Proposal proposal;
  // What has stood on the body alone comes off only where the host wants all mended.
  if (!change.task.options.repairsDistantClashes) proposal.taken.edges = LostEdges(shape, made->body);
  return change.clashes.MayTakeOut(shape.Tags(gone)) && change.builder.Finish(std::move(*made), proposal);
}

}  // namespace

bool GoOnward(Case& change) {
  return Go(change, [&](const std::vector<int>& moved) {
    std::optional<Made> cut = moved.size() == 1 ? CutOnward(change.shape, moved[0]) : std::nullopt;
    return cut ? std::move(cut)
               : FillOnward(change.shape, moved,
                            {.isOutrun = true, .mayClash = change.task.options.repairsDistantClashes});
  });
}

bool RiseOnward(Case& change) {
  return Go(change, [&](const std::vector<int>& moved) {
    return FillOnward(change.shape, moved, {.mayClash = change.task.options.repairsDistantClashes});
  });
}

}  // namespace toolkit
