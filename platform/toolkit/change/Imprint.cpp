/*
 * Draws the curves where a surface meets a face into the net as new edges. Each curve is
 * intersected with the face's boundary, a corner is found or made at each hit, and the stretches
 * between neighbouring corners that lie inside the face become edges. Boundary edges may be parted
 * on the way, so the face's fins are gathered only at the end and go to Reloop together with those
 * of the new edges.
 */
#include "toolkit/change/Imprint.h"

#include <algorithm>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

// Answers the vertex that comes between the two parts.
int PartEdge(Net& net, int index, double t) {
  const int vertex = static_cast<int>(net.vertices.size()), added = static_cast<int>(net.edges.size());
  net.vertices.push_back({.point = net.edges[index].curve->Point(t)});
  Net::Edge& edge = net.edges[index];
  // An edge without corners stays one edge: the vertex becomes both its ends and its interval
  // moves to begin there with its length kept, so 0 to 6 parted at 2 becomes 2 to 8.
  if (edge.start < 0) {
    edge.start = edge.end = vertex;
    edge.t1 += t - edge.t0, edge.t0 = t;
    return vertex;
  }
  Net::Edge rest = edge;
  // The tag stays with the first part, and the second one names it as its origin, so that no two
  // edges bear the same tag.
  if (rest.tag) rest.from = {std::exchange(rest.tag, 0)};
  // An edge that runs against its curve starts at t1: of 0 to 10 parted at 4 it keeps 4 to 10, and
  // the rest gets 0 to 4.
  edge.end = rest.start = vertex;
  (edge.forward ? edge.t1 : edge.t0) = (edge.forward ? rest.t0 : rest.t1) = t;
  net.edges.push_back(rest);
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops) {
      const auto fin = std::ranges::find(loop.fins, index, &Net::Fin::edge);
      if (fin == loop.fins.end()) continue;
      const Net::Fin behind{added, fin->forward};
      // A backward fin comes to the added part first, so that part goes in front of it.
      loop.fins.insert(fin->forward ? fin + 1 : fin, behind);
      // A seam runs through its loop both ways.
      const auto isBack = [&](const Net::Fin& other) { return other.edge == index && other.forward != behind.forward; };
      const auto back = std::ranges::find_if(loop.fins, isBack);
      if (back != loop.fins.end()) loop.fins.insert(back->forward ? back + 1 : back, {added, back->forward});
    }
  return vertex;
}

// The corner of a face at a place on its boundary, which may be a new one; -1 where there is no boundary.
int CornerAt(Net& net, int face, const Vec3& p) {
  // Existing corners are tried before any edge is parted, or a hit on a corner could split off a
  // part without length.
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = net.edges[fin.edge];
      for (const int end : {edge.start, edge.end})
        if (end >= 0 && SamePoint(net.vertices[end].point, p)) return end;
    }
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = net.edges[fin.edge];
      const double t = edge.curve->Nearest(p, IntervalOf(edge));
      if (SamePoint(edge.curve->Point(t), p)) return PartEdge(net, fin.edge, t);
    }
  return -1;
}

struct Cut {
  double at;
  int corner;
};

}  // namespace

std::vector<int> Imprint(Net& net, int face, const SurfacePtr& blade) {
  const Patch patch = PatchOf(net, face);
  const Box room = BoxOf(patch).Grown(1e-3 * BoxOf(patch).Diagonal());
  std::vector<int> lines;
  for (const MeetingPiece& piece : IntersectSurfaces(net.faces[face].surface, blade, room).pieces) {
    if (!piece.curve || piece.touches) continue;
    std::vector<Cut> cuts;
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop)
        for (const CurvesHit& hit : IntersectCurves(*piece.curve, piece.interval, *arc.curve, arc.within)) {
          if (hit.overlaps) return {};
          const int corner = CornerAt(net, face, hit.point);
          if (corner < 0) return {};
          // A curve through a corner can hit both edges that meet there, but must be cut there
          // only once.
          if (std::ranges::count(cuts, corner, &Cut::corner) == 0) cuts.push_back({hit.ta, corner});
        }
    std::ranges::sort(cuts, {}, &Cut::at);
    const Range range = piece.curve->Parameters();
    const bool isRing = range.periodic && piece.interval.Length() > range.Length() - kAngular;
    if (cuts.empty() && isRing && HoldingOf(patch, piece.curve->Point(piece.interval.Middle())).place == Holding::In) {
      lines.push_back(static_cast<int>(net.edges.size()));
      net.edges.push_back({.curve = piece.curve, .t0 = piece.interval.low, .t1 = piece.interval.high});
    }
    if (cuts.empty()) continue;
    // The first cut returns one period later to close the round: cuts at 1 and 4 with a period of
    // 6 give the spans 1 to 4 and 4 to 7.
    if (isRing) cuts.push_back({cuts.front().at + range.Length(), cuts.front().corner});
    bool wasIn = false;
    for (std::size_t i = 0; i + 1 < cuts.size(); ++i) {
      const Interval within{cuts[i].at, cuts[i + 1].at};
      const bool isIn = HoldingOf(patch, piece.curve->Point(within.Middle())).place == Holding::In;
      if (isIn && wasIn) return {};  // it only touches the boundary there
      wasIn = isIn;
      if (!isIn) continue;
      lines.push_back(static_cast<int>(net.edges.size()));
      net.edges.push_back({.curve = piece.curve,
                           .t0 = within.low,
                           .t1 = within.high,
                           .start = cuts[i].corner,
                           .end = cuts[i + 1].corner});
    }
  }
  if (lines.empty()) return {};
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  // A line has the face on both sides, so it gets a fin each way.
  for (const int line : lines) fins.push_back({line, true}), fins.push_back({line, false});
  Reloop(net, face, fins);
  return lines;
}

}  // namespace toolkit
