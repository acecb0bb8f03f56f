// The underside of a boss that stood out over a side lies in the plane of the face on which the boss stands. Once the
// side is beyond the boss nothing is left of it, nor of the ends that fillets had at the side.
#include <array>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/SharedSurfaces.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where what moved has met a side that stays, from vertices on that have no place any more. False when no fillet ended
// there.
bool AddEnds(const Shape& shape, const Blends& blends, std::set<int> open, std::set<int>& edges) {
  const Around& around = shape.Neighbours();
  const auto hasMoved = [&](int face) { return blends.Has(face) || shape.motions[face]; };
  const auto isEnd = [&](int edge) {
    const auto [left, right] = around.sides[edge];
    if (left < 0 || right < 0 || hasMoved(left) == hasMoved(right)) return false;
    return IsConvex(shape.before, around, edge) && !IsSmooth(shape.before, around, edge);
  };
  bool isAnyFillet = false;
  for (std::size_t count = 0; count != open.size();) {
    count = open.size();
    for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
      const Net::Edge& edge = shape.before.edges[i];
      const int index = static_cast<int>(i);
      if (edge.start < 0 || (!open.contains(edge.start) && !open.contains(edge.end)) || !isEnd(index)) continue;
      edges.insert(index);
      open.insert({edge.start, edge.end});
      isAnyFillet = isAnyFillet || blends.Has(around.sides[i].left) || blends.Has(around.sides[i].right);
    }
  }
  return isAnyFillet;
}

// A hole that had come out beside a boss ends under that all round: the top has lost it, and the underside the boss.
bool CloseBeneath(Case& change, const std::set<int>& undersides) {
  const Shape& shape = change.shape;
  Proposal proposal;
  const Around around(shape.before);
  for (const int underside : undersides) {
    const Net::Face& f = shape.before.faces[underside];
    for (const Net::Fin& own : f.loops[0].fins) {
      const int corner = StartOf(shape.before, own);
      if (corner < 0) return false;
      proposal.taken.vertices.insert(corner);
      for (const int edge : around.edges[corner]) {
        const auto [left, right] = around.sides[edge];
        if (left < 0 || right < 0) continue;
        const auto isLevel = [&](int face) { return Coincident(*shape.before.faces[face].surface, *f.surface); };
        if ((isLevel(left) == Facing::No) == (isLevel(right) == Facing::No)) return false;
        const int level = isLevel(left) == Facing::No ? right : left, wall = around.sides[edge].Other(level);
        const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape.before, wall));
        if (!inside) return false;
        const bool isBelow = HeightOver(f, *inside) > 0;
        if (isBelow != (level == underside)) proposal.taken.edges.insert(edge);
      }
    }
  }
  // What goes on beside the boss, as a groove below a bridge, stays open there.
  const auto goesOn = [&](int edge) {
    return std::ranges::any_of(std::array{shape.before.edges[edge].start, shape.before.edges[edge].end}, [&](int end) {
      const auto isTaken = [&](int other) { return other != edge && proposal.taken.edges.contains(other); };
      return !proposal.taken.vertices.contains(end) && std::ranges::none_of(around.edges[end], isTaken);
    });
  };
  if (std::ranges::any_of(proposal.taken.edges, goesOn)) return false;
  return change.builder.Close(proposal);
}

}  // namespace

bool CloseUndersides(Case& change) {
  Shape& shape = change.shape;
  const Faults& faults = change.faults;
  std::set<int> ends(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : faults.EdgesAmiss())
    ends.insert({shape.before.edges[edge].start, shape.before.edges[edge].end});
  const SharedSurfaces surfaces(shape.before);
  const auto isUnderside = [&](int face) {
    const Net::Face& f = shape.before.faces[face];
    if (!As<Plane>(f.surface) || f.surface != shape.wished.faces[face].surface || f.loops.size() != 1) return false;
    const auto isTop = [&](int top) { return FacingOf(f, shape.before.faces[top]) == Facing::Opposed; };
    const auto isOpen = [&](const Net::Fin& fin) { return ends.contains(StartOf(shape.before, fin)); };
    return std::ranges::all_of(f.loops[0].fins, isOpen) && std::ranges::any_of(surfaces.OnThatOf(face), isTop);
  };
  Proposal proposal;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i)
    if (isUnderside(static_cast<int>(i))) proposal.taken.faces.insert(static_cast<int>(i));
  if (!proposal.taken.faces.empty()) {
    shape.ReadAround(faults.EdgesAmiss());
    if (change.builder.Close(proposal) || CloseBeneath(change, proposal.taken.faces)) return true;
  }
  if (!change.task.options.repairsDistantClashes || !AddEnds(shape, change.task.blends, ends, proposal.taken.edges))
    return false;
  proposal.TakePlaceless(shape, faults);
  return change.builder.Close(proposal);
}

}  // namespace toolkit
