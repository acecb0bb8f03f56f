// Where a corner of a hole comes to the foot of a boss, its edge runs along a face across from it. When all are offset
// into the material, that face comes to lie before the edge, and closes over it.
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where two planes that met at a place do now, straight across from it.
std::optional<Vec3> MeetingOf(const Shape& shape, int face, int other, const Vec3& p) {
  const Net::Face &first = shape.wished.faces[face], &second = shape.wished.faces[other];
  if (!As<Plane>(first.surface) || !As<Plane>(second.surface)) return std::nullopt;
  const Vec3 a = OutwardAt(first, p), b = OutwardAt(second, p);
  const double cosine = Dot(a, b), square = 1 - cosine * cosine;
  if (square < kLinear) return std::nullopt;
  const double toFirst = HeightOver(first, p), toSecond = HeightOver(second, p);
  return p - ((toFirst - cosine * toSecond) / square) * a - ((toSecond - cosine * toFirst) / square) * b;
}

}  // namespace

bool CloseOverEdges(Case& change) {
  Shape& shape = change.shape;
  const Around& around = shape.Neighbours();
  const auto isChanged = [&](int face) { return face >= 0 && shape.IsChanged(face); };
  Proposal proposal;
  for (const int vertex : change.faults.missedVertices)
    for (const int edge : around.edges[vertex]) {
      const auto [left, right] = around.sides[edge];
      if (!isChanged(left) || !isChanged(right) || IsConvex(shape.before, around, edge)) continue;
      const Net::Edge& e = shape.before.edges[edge];
      const Vec3 p = e.curve->Point(IntervalOf(e).Middle());
      const std::optional<Vec3> now = MeetingOf(shape, left, right, p);
      const auto closesOver = [&](int face) {
        return face != left && face != right && isChanged(face) &&
               LiesOn(*e.curve, IntervalOf(e), *shape.before.faces[face].surface) &&
               HeightOver(shape.wished.faces[face], *now) < -kLinear;
      };
      if (now && std::ranges::any_of(around.faces[vertex], closesOver)) proposal.taken.edges.insert(edge);
    }
  if (proposal.taken.edges.empty()) return false;
  proposal.TakePlaceless(shape, change.faults);
  return change.builder.Close(proposal);
}

}  // namespace toolkit
