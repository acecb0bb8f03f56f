/*
 * Finds edges for which a place was computed where their two faces should not meet, although the
 * surfaces do, and records them as lost. The finders look at edges with one face that has changed
 * and one that has not. Three of them just return indices into shape.before.edges, which take
 * effect once they are given to Lose. LeaveBevels calls Lose itself, puts the placed net back at
 * those edges and may read more of the body into the shape. It shares its search with
 * EdgesPastTheirEnd, parted by whether the face that ends is a bevel.
 */
#include "toolkit/change/placing/LostEdges.h"

#include <algorithm>
#include <array>
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/placing/BeyondEnds.h"
#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a round face does so into another one, as a fillet and a bend do.
bool RunsOnSmoothly(int tag) {
  // Compares both in the middle of their common edge, in the model as it stands. Two halves of one
  // cylinder are smooth there as well, but coincide and so do not count.
  return std::ranges::any_of(FacesAcross(tag), [&](const FaceAcross& beside) {
    const Arc arc = ArcOf(TheModel(), beside.edge);
    const Vec3 p = arc.curve->Point(arc.within.Middle());
    const Target own = AsItIs(tag), other = AsItIs(beside.face);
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
    // Puts the changed face first. If both have changed, or neither, the next line drops the edge.
    if (shape.IsChanged(fillet)) std::swap(side, fillet);
    if (!shape.IsChanged(side) || shape.IsChanged(fillet) || !As<Plane>(shape.wished.faces[side].surface)) continue;
    const Net::Face& round = shape.before.faces[fillet];
    if (As<Plane>(round.surface)) continue;
    const Vec3 p = edge.curve->Point(IntervalOf(edge).Middle()), out = OutwardAt(shape.before.faces[side], p),
               up = OutwardAt(round, p);
    // Positive when the side has moved outwards past the old edge. Unless the side stands upright
    // on the round face there, the edge did not lie in its lowest line.
    const double way = -HeightOver(shape.wished.faces[side], p);
    if (way < kLinear || std::abs(Dot(out, up)) > kSmooth) continue;
    // In a hollow of radius 5 whose side moves out by 3, the nearest point lies 5 - 25 / sqrt(34),
    // about 0.71, above p: the surface rises again and the edge is lost. A bulge falls away
    // instead, and its edge stays.
    const Vec3 beyond = round.surface->Point(round.surface->Nearest(p + way * out));
    if (Dot(beyond - p, up) > kLinear && RunsOnSmoothly(round.tag)) edges.push_back(static_cast<int>(i));
  }
  return edges;
}

std::vector<int> EdgesPastTheirBend(const Shape& shape, const Faults& faults) {
  // Start, middle and end of each arc must lie behind, as an arc may bulge through a plane that
  // has both its ends behind it. The old net serves here because the bend has not changed.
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
    // The axis has to run along the plane.
    if (std::abs(Dot(plane->frame.z, cylinder->frame.z)) > kSmooth) continue;
    if (liesBehind(bend, shape.wished.faces[side]) && RunsOnSmoothly(shape.before.faces[bend].tag))
      edges.push_back(static_cast<int>(i));
  }
  return edges;
}

void Lose(const Shape& shape, const std::vector<int>& edges, Faults& faults) {
  // Begins with the corners missed earlier: none gets listed twice, and an edge from one of those
  // to a new one also counts as running between missed ends below.
  std::set<int> missed(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : edges) {
    faults.lostEdges.push_back(edge);
    for (const int end : {shape.before.edges[edge].start, shape.before.edges[edge].end})
      if (end >= 0 && missed.insert(end).second) faults.missedVertices.push_back(end);
  }
  if (edges.empty()) return;
  std::erase_if(faults.turnedEdges, [&](int edge) {
    return missed.contains(shape.before.edges[edge].start) && missed.contains(shape.before.edges[edge].end);
  });
}

namespace {

// An edge that lies beyond an end of a face beside it.
struct PastEnd {
  int edge, face;
};

// Either of bevels or of round faces.
std::vector<PastEnd> FindPastEnds(const Shape& shape, const Blends& blends, const Faults& faults, const Net& placed,
                                  bool areBevels) {
  EndsAtPlanes ends(shape);
  const auto isBevel = [&](int face) { return IsBevel(shape.before.faces[face]); };
  // A single corner before the end is enough to keep the edge, since a part of it still lies on
  // the face.
  const auto liesInPart = [&](const Net::Edge& edge, const EndAtPlane& end) {
    return std::ranges::any_of(std::array{edge.start, edge.end},
                               [&](int corner) { return corner >= 0 && end.IsBefore(placed.vertices[corner].point); });
  };
  const auto liesOver = [&](const Net::Edge& edge, const EndAtPlane& end) {
    const auto isOver = [&](int corner) { return end.IsPassedBy(placed.vertices[corner].point); };
    // Corners before the end are ruled out by then, so one beyond it suffices and the other may
    // lie in the plane itself. A ring has no corners and is judged by the extremes of its curve
    // alone.
    return (edge.start < 0 || isOver(edge.start) || isOver(edge.end)) &&
           std::ranges::all_of(edge.curve->Extremes(end.onward, edge.curve->Parameters()),
                               [&](double t) { return end.IsPassedBy(edge.curve->Point(t)); });
  };
  const auto isPast = [&](int edge, const Vec3& p, int face) {
    return std::ranges::any_of(ends.Of(face), [&](const EndAtPlane& end) {
      if (liesInPart(placed.edges[edge], end)) return false;
      if (!isBevel(face)) return end.IsPassedBy(p);
      return GoesOver(shape.before, shape.Sides()[edge], edge, face, end) && liesOver(placed.edges[edge], end);
    });
  };

  std::vector<PastEnd> edges;
  for (int i = 0; i < std::ssize(placed.edges); ++i) {  // more may have been read since
    const Around::Sides sides = shape.Sides()[i];
    // Exactly one of the two faces must have changed.
    if (sides.left < 0 || sides.right < 0 || shape.IsChanged(sides.left) == shape.IsChanged(sides.right)) continue;
    const int changed = shape.IsChanged(sides.left) ? sides.left : sides.right, other = sides.Other(changed);
    const bool isFillet = blends.Has(changed) && !isBevel(changed);
    std::vector<int> ended;
    for (const int face : {changed, other})
      if (isBevel(face) == areBevels && !ends.Of(face).empty()) ended.push_back(face);
    // A bevel that moves by itself may go.
    if (areBevels && !blends.Has(changed)) std::erase(ended, changed);
    // Of two fillets one may end at the other, and a fillet may reach past a bevel.
    if (ended.empty() || (isFillet && (areBevels || ended.size() == 2))) continue;
    if (std::ranges::count(faults.lostEdges, i)) continue;
    const Net::Edge& edge = shape.before.edges[i];
    Vec3 place = edge.curve->Point(IntervalOf(edge).Middle());
    if (const auto& motion = shape.motions[changed]) place = motion->Point(place);
    const Curve& now = *placed.edges[i].curve;
    const Vec3 p = now.Point(now.Nearest(place));
    // The changed face is asked first and the search stops at the first hit, so an edge is listed
    // once at most.
    const auto left = std::ranges::find_if(ended, [&](int face) { return isPast(i, p, face); });
    if (left != ended.end()) edges.push_back({i, *left});
  }
  return edges;
}

}  // namespace

std::vector<int> EdgesPastTheirEnd(const Shape& shape, const Blends& blends, const Faults& faults, const Net& placed) {
  std::vector<int> edges;
  for (const PastEnd& past : FindPastEnds(shape, blends, faults, placed, false)) edges.push_back(past.edge);
  return edges;
}

bool LeaveBevels(Shape& shape, const Blends& blends, Net& placed, Faults& faults) {
  // Tried on a copy, so that the given shape grows only if an edge turns out to have left a bevel.
  if (blends.IsEmpty() && !faults.turnedEdges.empty()) {  // what a bevel ends at may not have been read yet
    Shape around = shape;
    around.ReadAround(faults.turnedEdges);
    if (!FindPastEnds(around, blends, faults, placed, true).empty()) shape.ReadAround(faults.turnedEdges);
  }
  std::vector<int> edges;
  std::set<std::pair<int, int>> leaving;  // corners, and what has left a bevel there
  for (const auto& [lost, bevel] : FindPastEnds(shape, blends, faults, placed, true)) {
    edges.push_back(lost);
    // There it has neither gone by anything, nor have its other edges turned.
    const Net::Edge& edge = shape.before.edges[lost];
    // Takes back the place that was found for the edge and its corners, and sets them as the
    // wished net has them.
    placed.edges[lost] = shape.wished.edges[lost];
    for (const int corner : {edge.start, edge.end}) {
      if (corner < 0) continue;
      placed.vertices[corner] = shape.wished.vertices[corner];
      leaving.emplace(corner, shape.Sides()[lost].Other(bevel));
    }
  }
  Lose(shape, edges, faults);
  // Lose drops a turned edge when both its ends are missed. Here one end is enough, provided that
  // a face beside the edge is the one that left the bevel at that corner.
  std::erase_if(faults.turnedEdges, [&](int turned) {
    const Net::Edge& edge = shape.before.edges[turned];
    const Around::Sides sides = shape.Sides()[turned];
    return std::ranges::any_of(std::array{edge.start, edge.end}, [&](int corner) {
      return leaving.contains({corner, sides.left}) || leaving.contains({corner, sides.right});
    });
  });
  return !edges.empty();
}

}  // namespace toolkit
