// What the side of a block had cut open, as a pocket, closes beyond it again where that has moved off: the edges that
// it has left behind go, and it ends at what comes next. A bend that moves would run on into the sheet so.
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a face has gone by an edge that ends on it: by its other end or, where that lies on the face, too, by its
// middle.
bool HasPassed(const Shape& shape, int by, const Net::Edge& edge) {
  const Net::Face &was = shape.before.faces[by], &is = shape.wished.faces[by];
  const auto lies = [&](const Vec3& p) { return std::abs(HeightOver(was, p)) < kLinear; };
  Vec3 p = edge.curve->Point(IntervalOf(edge).Middle());
  for (const int vertex : {edge.start, edge.end})
    if (vertex >= 0 && !lies(shape.before.vertices[vertex].point)) p = shape.before.vertices[vertex].point;
  const double height = HeightOver(is, p);
  return !lies(p) && std::abs(height) > kLinear && (HeightOver(was, p) > 0) != (height > 0);
}

}  // namespace

bool EndBeyond(Case& change) {
  const Shape& shape = change.shape;
  const Around& around = shape.Neighbours();
  const std::set<int> missed(change.faults.missedVertices.begin(), change.faults.missedVertices.end());
  const auto isChanged = [&](int face) { return shape.IsChanged(face); };
  const auto isWall = [&](int face) { return isChanged(face) && As<Plane>(shape.before.faces[face].surface); };
  Proposal proposal;
  for (const int vertex : missed)
    for (const int index : around.edges[vertex]) {
      const Net::Edge& edge = shape.before.edges[index];
      const auto [left, right] = around.sides[index];
      if (left < 0 || right < 0 || !edge.curve) continue;
      const auto isBehind = [&](int face) { return isWall(face) && HasPassed(shape, face, edge); };
      const bool isOther = !isChanged(left) && !isChanged(right);
      const bool isOwn = (isWall(left) && !isChanged(right)) || (isWall(right) && !isChanged(left));
      // Of its own edges those go that have lost both corners.
      if ((isOwn && missed.contains(edge.start) && missed.contains(edge.end)) ||
          (isOther && std::ranges::any_of(around.faces[vertex], isBehind)))
        proposal.taken.edges.insert(index);
    }
  if (proposal.taken.edges.empty()) return false;
  proposal.TakePlaceless(shape, change.faults);
  return change.builder.Close(proposal);
}

}  // namespace toolkit
