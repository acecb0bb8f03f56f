/*
 * Draws the lines where a surface meets a face into the net, so that the face falls into pieces
 * along them. For each curve of the meeting, the hits with the boundary are sorted and thinned out
 * to the places where it passes in or out. A stretch inside becomes an edge between two corners,
 * and a boundary edge is parted where a corner is lacking. The loops are made anew last, from all
 * fins together.
 */
#include "toolkit/change/building/Imprint.h"

#include <algorithm>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

int PartEdge(Net& net, int index, double t) {
  const int vertex = static_cast<int>(net.vertices.size()), added = static_cast<int>(net.edges.size());
  net.vertices.push_back({.point = net.edges[index].curve->Point(t)});
  Net::Edge& edge = net.edges[index];
  // An edge without ends is not split: its range moves to begin at the new vertex. 0 to 6 parted
  // at 2 becomes 2 to 8, and t1 goes first because it needs the old t0. Only a second parting
  // makes two edges of it.
  if (edge.start < 0) {
    edge.start = edge.end = vertex;
    edge.t1 += t - edge.t0, edge.t0 = t;
    return vertex;
  }
  Net::Edge rest = edge;
  // A name stays with one edge, so the second piece carries it as its source.
  if (rest.tag) rest.from = {std::exchange(rest.tag, 0)};
  // The first piece keeps the start, which lies at t1 when the edge runs against its curve. 0 to
  // 10 parted at 4 leaves it 0 to 4 if forward, otherwise 4 to 10.
  edge.end = rest.start = vertex;
  (edge.forward ? edge.t1 : edge.t0) = (edge.forward ? rest.t0 : rest.t1) = t;
  net.edges.push_back(rest);
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops) {
      const auto fin = std::ranges::find(loop.fins, index, &Net::Fin::edge);
      if (fin == loop.fins.end()) continue;
      const Net::Fin behind{added, fin->forward};
      // A loop that passes the edge backward comes to the new piece first.
      loop.fins.insert(fin->forward ? fin + 1 : fin, behind);
      // A seam runs through its loop both ways.
      const auto isBack = [&](const Net::Fin& other) { return other.edge == index && other.forward != behind.forward; };
      const auto back = std::ranges::find_if(loop.fins, isBack);
      if (back != loop.fins.end()) loop.fins.insert(back->forward ? back + 1 : back, {added, back->forward});
    }
  return vertex;
}

namespace {

// The corner of a face at a place on its boundary, which may be a new one; -1 where there is no boundary.
int CornerAt(Net& net, int face, const Vec3& p) {
  // Existing corners of all loops are tried first: parting an edge at its very end would leave a
  // piece without length.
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
      // PartEdge inserts into the loop being walked here, so the walk must end with it.
      if (SamePoint(edge.curve->Point(t), p)) return PartEdge(net, fin.edge, t);
    }
  return -1;
}

// Where a curve passes the boundary of a face. In what only touches that it ends neither before nor behind.
struct Cut {
  double at;
  Vec3 place;
  bool goesIn = false;
};
std::vector<Cut> CutsOf(std::vector<Cut> hits, const Curve& curve, const Patch& patch, bool isRing) {
  std::ranges::sort(hits, {}, &Cut::at);
  const auto isSame = [](const Cut& a, const Cut& b) { return SamePoint(a.place, b.place); };
  // A corner can be hit on both edges that end there; on a ring these two hits may also come first
  // and last.
  hits.erase(std::unique(hits.begin(), hits.end(), isSame), hits.end());
  if (isRing && hits.size() > 1 && isSame(hits.front(), hits.back())) hits.pop_back();
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const bool isLast = i + 1 == hits.size();
    // Behind the last hit of an open piece goesIn stays false, so a cut that goes in is followed
    // by one that comes out.
    if (isLast && !isRing) break;
    const double next = isLast ? hits.front().at + curve.Parameters().Length() : hits[i + 1].at;
    // As good as on the boundary for a little while, as beside a round one, it has not passed that yet.
    const Holding holding = HoldingOf(patch, curve.Point((hits[i].at + next) / 2));
    hits[i].goesIn = holding.place == Holding::In || (holding && i > 0 && hits[i - 1].goesIn);
  }
  std::vector<Cut> cuts;
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const bool wasIn = i > 0 ? hits[i - 1].goesIn : isRing && hits.back().goesIn;
    // With hits at 1, 3, 5 and 8 on an open piece that is inside from 1 to 5, the cuts are 1 and
    // 5: at 3 nothing changes.
    if (wasIn != hits[i].goesIn) cuts.push_back(hits[i]);
  }
  return cuts;
}

}  // namespace

std::vector<int> Imprint(Net& net, int face, const SurfacePtr& blade) {
  const Patch patch = PatchOf(net, face);
  const Box room = BoxOf(patch).Grown(1e-3 * BoxOf(patch).Diagonal());
  std::vector<int> lines;
  for (const MeetingPiece& piece : IntersectSurfaces(net.faces[face].surface, blade, room).pieces) {
    if (!piece.curve || piece.touches) continue;
    std::vector<Cut> hits;
    for (const std::vector<Arc>& loop : patch.loops)
      for (const Arc& arc : loop)
        for (const CurvesHit& hit : IntersectCurves(*piece.curve, piece.interval, *arc.curve, arc.within)) {
          if (hit.overlaps) return {};
          hits.push_back({hit.ta, hit.point});
        }
    const Range range = piece.curve->Parameters();
    const bool isRing = range.periodic && piece.interval.Length() > range.Length() - kAngular;
    const std::vector<Cut> cuts = CutsOf(hits, *piece.curve, patch, isRing);
    if (cuts.empty() && isRing && HoldingOf(patch, piece.curve->Point(piece.interval.Middle())).place == Holding::In) {
      lines.push_back(static_cast<int>(net.edges.size()));
      net.edges.push_back({.curve = piece.curve, .t0 = piece.interval.low, .t1 = piece.interval.high});
    }
    for (std::size_t i = 0; i < cuts.size(); ++i) {
      if (!cuts[i].goesIn) continue;
      const bool isLast = i + 1 == cuts.size();
      // Only on a ring can the last cut go in. It then leads to the first, one period on: in at 5
      // and out at 1, with a period of 6, gives 5 to 7.
      const Cut& next = cuts[isLast ? 0 : i + 1];
      const int start = CornerAt(net, face, cuts[i].place), end = CornerAt(net, face, next.place);
      if (start < 0 || end < 0) return {};
      // Counted after both corners are found, since parting may have added edges.
      lines.push_back(static_cast<int>(net.edges.size()));
      net.edges.push_back({.curve = piece.curve,
                           .t0 = cuts[i].at,
                           .t1 = next.at + (isLast ? range.Length() : 0),
                           .start = start,
                           .end = end});
    }
  }
  if (lines.empty()) return {};
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  // A line has a piece of the face on either side, hence a fin each way.
  for (const int line : lines) fins.push_back({line, true}), fins.push_back({line, false});
  Reloop(net, face, fins);
  return lines;
}

}  // namespace toolkit
