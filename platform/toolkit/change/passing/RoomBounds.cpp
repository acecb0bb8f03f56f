/*
 * Reads bounding planes and neighbourhoods off the shape before a change. Neighbours become
 * planes, which can be compared or cut three at a time, while the functions on whole faces answer
 * with sets of face indices in the net before. None of them keeps any state between calls.
 */
#include "toolkit/change/passing/RoomBounds.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

std::optional<Neighbour> NeighbourOf(const Shape& shape, int face, const Net::Fin& fin) {
  const int beside = shape.Sides()[fin.edge].Other(face);
  if (beside < 0 || beside == face) return std::nullopt;
  const Arc arc = ArcOf(shape.before, fin);
  const Vec3 p = arc.curve->Point(arc.within.Middle()), out = OutwardAt(shape.before.faces[beside], p);
  // Positive where the faces make a ridge: for the top of a box and its side towards x, z cross x
  // gives y, the way the arc runs there. Near zero the two go on into each other.
  const double rise = Dot(Cross(OutwardAt(shape.before.faces[face], p), out), arc.Tangent(arc.within.Middle()));
  if (std::abs(rise) < kSmooth) return std::nullopt;
  return Neighbour{{p, out}, rise > 0};
}

bool AreSame(const Bound& a, const Bound& b) {
  return SamePoint(a.outwards, b.outwards) && std::abs(a.HeightOf(b.place)) < kLinear;
}

std::optional<Vec3> CornerOf(const Bound& a, const Bound& b, const Bound& c) {
  const Vec3 rows[] = {a.outwards, b.outwards, c.outwards};
  const Vec3 heights{Dot(rows[0], a.place), Dot(rows[1], b.place), Dot(rows[2], c.place)};
  Vec3 p;
  // The triple product is tested first, as three planes without a single common point cannot be
  // solved. Planes at x = 2, y = 3 and z = 5 give (2, 3, 5).
  const bool isThere = std::abs(Dot(rows[0], Cross(rows[1], rows[2]))) >= kSmooth && Solve(rows, heights, p);
  return isThere ? std::optional(p) : std::nullopt;
}

namespace {

bool HaveSameEdges(const Net::Face& a, const Net::Face& b) {
  const auto edgesOf = [](const Net::Face& face) {
    std::set<int> edges;
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins) edges.insert(fin.edge);
    return edges;
  };
  // Order and loops do not count, but an edge must have the same index in both nets.
  return edgesOf(a) == edgesOf(b);
}

}  // namespace

std::set<int> FacesInReach(const Shape& shape, int face) {
  using Rim = std::pair<int, std::size_t>;  // a face and a loop of it
  std::set<int> reached{face};
  std::set<Rim> seen;
  std::vector<Rim> next;
  const auto add = [&](int at, std::size_t loop) {
    if (seen.insert({at, loop}).second) next.push_back({at, loop});
  };
  for (std::size_t i = 0; i < shape.before.faces[face].loops.size(); ++i) add(face, i);
  while (!next.empty()) {
    const auto [at, rim] = next.back();
    next.pop_back();
    for (const Net::Fin& fin : shape.before.faces[at].loops[rim].fins) {
      const int other = shape.Sides()[fin.edge].Other(at);
      reached.insert(other);
      const std::vector<Net::Loop>& loops = shape.before.faces[other].loops;
      const auto isHere = [&](const Net::Loop& loop) {
        return std::ranges::count(loop.fins, fin.edge, &Net::Fin::edge);
      };
      add(other, std::ranges::find_if(loops, isHere) - loops.begin());
    }
    const Patch patch = PatchOf(shape.before, at);
    const auto isHole = [&](std::size_t loop) { return SweepOf(patch, patch.loops[loop]).IsHole(); };
    // Reached at a rim that is no hole, a face leads on to its other such rims, as from one end of
    // a tube to the other. Reached at a hole, it leads no farther than round that hole.
    for (std::size_t i = 0; i < patch.loops.size() && !isHole(rim); ++i)
      if (!isHole(i)) add(at, i);
  }
  return reached;
}

std::set<int> TouchedOf(const Shape& shape, const Net& net) {
  std::set<int> touched;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Net::Face& old = shape.before.faces[i];
    const auto now = std::ranges::find(net.faces, old.tag, &Net::Face::tag);
    // Faces are matched by tag, and those found only in `net` are not reported.
    if (now == net.faces.end() || !HaveSameEdges(*now, old)) touched.insert(static_cast<int>(i));
  }
  return touched;
}

}  // namespace toolkit
