/*
 * Finds edges whose faces no longer meet as they did after one of the two has changed, even where
 * a place for the edge was found. Three searches each ask another question about an edge between a
 * changed face and one that stayed, and return places in shape.before.edges. Lose enters these
 * into the faults together with their end vertices. The later two searches leave out what
 * faults.lostEdges already holds, so a result has to be entered before the next search, or an edge
 * may be listed twice.
 */
#include "toolkit/change/LostEdges.h"

#include <algorithm>
#include <map>
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/BeyondEnds.h"
#include "toolkit/change/Targets.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a round face does so into another one, as a fillet and a bend do.
bool RunsOnSmoothly(int tag) {
  return std::ranges::any_of(FacesAcross(tag), [&](const FaceAcross& beside) {
    const Arc arc = ArcOf(TheModel(), beside.edge);
    const Vec3 p = arc.curve->Point(arc.within.Middle());
    const Target own = AsItIs(tag), other = AsItIs(beside.face);
    // Two pieces of one surface are smooth along their common edge as well. Coincident keeps a
    // round face that is merely split from counting as one that runs on.
    return AreSmoothAt(p, own, other) && Coincident(*own.surface, *other.surface) == Facing::No;
  });
}

}  // namespace

std::vector<int> EdgesPastTheirFoot(const Shape& shape) {
  std::vector<int> edges;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const Net::Edge& edge = shape.before.edges[i];
    auto [side, fillet] = shape.Sides()[i];
    if (side < 0 || fillet < 0) continue;
    if (shape.IsChanged(fillet)) std::swap(side, fillet);
    if (!shape.IsChanged(side) || shape.IsChanged(fillet) || !As<Plane>(shape.wished.faces[side].surface)) continue;
    const Net::Face& round = shape.before.faces[fillet];
    if (As<Plane>(round.surface)) continue;
    const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle()), out = OutwardAt(shape.before.faces[side], p),
               up = OutwardAt(round, p);
    const double way = -HeightOver(shape.wished.faces[side], p);
    if (way < kLinear || std::abs(Dot(out, up)) > kSmooth) continue;
    // Asks whether the rounding climbs where the plane has gone. With a hollow fillet of radius 5
    // and a plane that moved outwards by 3, the point 3 ahead of the edge lies 5.83 from the axis,
    // and the nearest one on the fillet is about 0.71 higher along up, so the edge is past its
    // foot. On an outer rounding it would be as much lower, and the edge is left out.
    const Vec3 beyond = round.surface->Point(round.surface->Nearest(p + way * out));
    if (Dot(beyond - p, up) > kLinear && RunsOnSmoothly(round.tag)) edges.push_back(static_cast<int>(i));
  }
  return edges;
}

std::vector<int> EdgesPastTheirBend(const Shape& shape, const Faults& faults) {
  const auto liesBehind = [&](int face, const Net::Face& side) {
    const Patch patch = PatchOf(shape.before, face);
    return std::ranges::all_of(patch.loops, [&](const std::vector<Arc>& loop) {
      return std::ranges::all_of(loop, [&](const Arc& arc) {
        const auto isBehind = [&](double share) {
          return HeightOver(side, arc.curve->Point(arc.within.At(share))) < -kLinear;
        };
        return isBehind(0) && isBehind(0.5) && isBehind(1);
      });
    });
  };
  std::vector<int> edges;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    auto [side, bend] = shape.Sides()[i];
    if (side < 0 || bend < 0 || std::ranges::count(faults.lostEdges, static_cast<int>(i))) continue;
    if (shape.IsChanged(bend)) std::swap(side, bend);
    const auto* plane = As<Plane>(shape.wished.faces[side].surface);
    const auto* cylinder = As<Cylinder>(shape.before.faces[bend].surface);
    if (!shape.IsChanged(side) || shape.IsChanged(bend) || !plane || !cylinder) continue;
    // The plane has to run along the cylinder's axis; one that cuts across the bend is not meant
    // here.
    if (std::abs(Dot(plane->frame.z, cylinder->frame.z)) > kSmooth) continue;
    if (liesBehind(bend, shape.wished.faces[side]) && RunsOnSmoothly(shape.before.faces[bend].tag))
      edges.push_back(static_cast<int>(i));
  }
  return edges;
}

std::vector<int> EdgesPastTheirEnd(const Shape& shape, const Blends& blends, const Faults& faults, const Net& placed) {
  // Many edges may share a face, so its ends are worked out once. A map keeps its elements in
  // place as it grows, so both references taken from endsOf below stay valid together.
  std::map<int, std::vector<SmoothEnd>> known;  // by face
  const auto endsOf = [&](int face) -> const std::vector<SmoothEnd>& {
    const auto [ends, isNew] = known.try_emplace(face);
    if (isNew) ends->second = SmoothEndsOf(shape, face);
    return ends->second;
  };
  std::vector<int> edges;
  for (int i = 0; i < std::ssize(placed.edges); ++i) {  // more may have been read since
    const auto [left, right] = shape.Sides()[i];
    if (left < 0 || right < 0 || shape.IsChanged(left) == shape.IsChanged(right)) continue;
    const int changed = shape.IsChanged(left) ? left : right, other = left + right - changed;
    const std::vector<SmoothEnd>&ends = endsOf(changed), &others = endsOf(other);
    if (!ends.empty() && !others.empty() && blends.Has(changed)) continue;  // of two fillets one may end at the other
    if ((ends.empty() && others.empty()) || std::ranges::count(faults.lostEdges, i)) continue;
    const Net::Edge& edge = shape.before.edges[i];
    Vec3 place = edge.curve->Point(IntervalOf(edge).Middle());
    // The old middle goes along with the changed face, so that the nearest point on the new curve
    // is sought from where the edge went.
    if (const auto& motion = shape.motions[changed]) place = motion->Point(place);
    const Curve& now = *placed.edges[i].curve;
    const Vec3 p = now.Point(now.Nearest(place));
    const auto isPassed = [&](const SmoothEnd& end) { return end.IsPassedBy(p); };
    if (std::ranges::any_of(ends, isPassed) || std::ranges::any_of(others, isPassed)) edges.push_back(i);
  }
  return edges;
}

void Lose(const Shape& shape, const std::vector<int>& edges, Faults& faults) {
  std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : edges) {
    faults.lostEdges.push_back(edge);
    for (const int end : {shape.before.edges[edge].start, shape.before.edges[edge].end})
      if (end >= 0 && missed.insert(end).second) faults.missedVertices.push_back(end);
  }
  if (edges.empty()) return;
  // Between two vertices without a place the direction of an edge tells nothing, so it no longer
  // counts as turned. With only one end missed it stays.
  std::erase_if(faults.turnedEdges, [&](int edge) {
    return missed.contains(shape.before.edges[edge].start) && missed.contains(shape.before.edges[edge].end);
  });
}

}  // namespace toolkit
