/*
 * Finds the closed curves in which two faces now meet where an edge once ran, and hangs round
 * faces back into a net by them. AddRounds first restores the opened faces without their edge
 * loops, then asks RingFor for a curve at each edge beside them and gives both neighbours a loop
 * of one fin. Surplus rings go next, and planes left with several areas are parted last. A ring
 * keeps the index of its old edge, so the edges of the closed net must be numbered as those of the
 * net before, and around.sides serves both.
 */
#include "toolkit/change/placing/Rings.h"

#include <algorithm>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Placement.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

std::optional<Net::Edge> RingFor(const Shape& shape, int index, const Around& around) {
  const auto [left, right] = around.sides[index];
  Net::Edge ring = shape.before.edges[index];
  if (left < 0 || right < 0 || !ring.curve) return std::nullopt;
  const auto isAsItWas = [&](int face) { return !shape.IsChanged(face); };
  // An edge without vertices is closed already. Between unchanged faces it keeps its curve,
  // interval and sense.
  if (ring.start < 0 && isAsItWas(left) && isAsItWas(right)) return ring;

  const double middle = IntervalOf(ring).Middle();
  const Vec3 old = ring.curve->Point(middle), along = (ring.forward ? 1 : -1) * ring.curve->Tangent(middle);
  Vec3 place = old, way = along;
  // Where both faces moved, the motion of the right one counts, as it comes last.
  for (const int face : {left, right})
    if (shape.motions[face] && !isAsItWas(face))
      place = shape.motions[face]->Point(old), way = shape.motions[face]->Direction(along);
  double least = kEndless;
  for (const MeetingPiece& piece :
       IntersectSurfaces(shape.wished.faces[left].surface, shape.wished.faces[right].surface).pieces) {
    const auto& [low, high] = piece.interval;
    // Only a piece whose two ends coincide can close a ring. Of those the nearest to the moved
    // place wins, and the first one on a tie.
    if (!piece.curve || !SamePoint(piece.curve->Point(low), piece.curve->Point(high))) continue;
    const double distance = Distance(place, piece.curve->Point(piece.curve->Nearest(place)));
    if (distance >= least) continue;
    least = distance;
    ring.curve = piece.curve, ring.t0 = low, ring.t1 = high;
  }
  if (least == kEndless) return std::nullopt;

  const double t = ring.curve->Nearest(place);
  const Vec3 p = ring.curve->Point(t);
  // At the ends of the edge, and where a round face ends all round.
  std::vector<int> ends;
  for (const int vertex : {ring.start, ring.end})
    if (vertex >= 0) ends.insert(ends.end(), around.faces[vertex].begin(), around.faces[vertex].end());
  for (const int face : {left, right})
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      if (loop.fins.size() == 1 && !As<Plane>(shape.wished.faces[face].surface))
        ends.push_back(around.sides[loop.fins[0].edge].Other(face));
  for (const int end : ends) {
    if (end < 0 || end == left || end == right || !As<Plane>(shape.wished.faces[end].surface)) continue;
    // Opposite signs mean that the ring has passed through the plane that ends the face: 1 before
    // and -1 now give -1, so there is no ring. A 0 on either side passes.
    if (SideOf(shape.before.faces[end], old) * SideOf(shape.wished.faces[end], p) < 0) return std::nullopt;
  }
  // The old direction includes the sense of the edge, the new tangent does not, so the product of
  // both tells the new sense: 0.8 before and -0.5 now give -0.4, and the ring runs against its
  // curve.
  const auto sense = [&](const Net& net, const Vec3& at, const Vec3& direction) {
    return Dot(FoldAt(net, around.sides[index], at), direction);
  };
  const Vec3 next = ring.curve->Tangent(t);
  // The normals of faces that go on into each other tell nothing.
  ring.forward = IsSmooth(shape.before, around, index)
                     ? Dot(way, next) > 0
                     : sense(shape.before, old, along) * sense(shape.wished, p, next) > 0;
  ring.start = ring.end = -1;
  return ring;
}

namespace {

// A round face has two ends. What it passes on its way between them, or would meet beyond, shows when the faces are
// cut.
void DropRingsBetweenEnds(Net& net, const Around& around, const std::set<int>& opened, const std::vector<int>& rings) {
  // Looked up afresh for each erasure, because erasing a loop shifts those behind it.
  const auto loopOf = [&](int face, int ring) {
    return std::ranges::find_if(net.faces[face].loops,
                                [&](const Net::Loop& loop) { return !loop.fins.empty() && loop.fins[0].edge == ring; });
  };
  std::set<int> beside;
  for (const int ring : rings) beside.insert({around.sides[ring].left, around.sides[ring].right});
  for (const int face : beside) {
    std::vector<Net::Loop>& loops = net.faces[face].loops;
    const Patch patch = PatchOf(net, face);
    auto ends = std::ranges::count_if(
        patch.loops, [&](const std::vector<Arc>& loop) { return !loop.empty() && SweepOf(patch, loop).Winds(); });
    std::vector<int> needless, beyond;  // those beyond the others only where there are still too many
    for (const int ring : rings) {
      const auto loop = loopOf(face, ring);
      // Skips rings that are not on this face, or were erased from its other side, and those with
      // both faces opened or neither.
      if (loop == loops.end() || opened.contains(around.sides[ring].Other(face)) == opened.contains(face)) continue;
      // The loops of the patch stand in the order of those of the face, so one offset serves both.
      // Nothing is erased from the face until all rings are sorted.
      Patch without = patch;
      without.loops.erase(without.loops.begin() + (loop - loops.begin()));
      const Vec3 p = net.edges[ring].curve->Point(net.edges[ring].t0);
      (HoldingOf(without, p).place == Holding::In ? needless : beyond).push_back(ring);
    }
    needless.insert(needless.end(), beyond.begin(), beyond.end());
    // Each ring goes from both of its faces, or one would keep a loop without a partner. With 4
    // ends, one needless ring and two beyond, the needless one and the first beyond go, and 2 ends
    // stay.
    for (auto ring = needless.begin(); ring != needless.end() && ends > 2; ++ring, --ends)
      for (const int side : {face, around.sides[*ring].Other(face)}) net.faces[side].loops.erase(loopOf(side, *ring));
  }
}

bool HasSeveralAreas(const Net& net, int face) {
  return std::ranges::count_if(SweepsOf(PatchOf(net, face)), &Sweep::IsOuter) > 1;
}

}  // namespace

// False when no ring was found or a neighbour is gone. The closed net may have been altered by
// then.
bool AddRounds(const Shape& shape, Net& closed, const std::set<int>& opened) {
  for (const int face : opened) {
    Net::Face& round = closed.faces[face];
    round = shape.wished.faces[face];
    std::erase_if(round.loops, [](const Net::Loop& loop) { return loop.vertex < 0; });  // the tip of a cone stays
    PlaceTip(closed, face);
  }
  const Around& around = shape.Neighbours();
  const auto isPiece = [&](int face) {
    return !opened.contains(face) &&
           std::ranges::any_of(opened, [&](int other) { return shape.IsOneSurface(face, other); });
  };
  std::vector<int> rings;
  for (std::size_t i = 0; i < around.sides.size(); ++i) {
    const auto [left, right] = around.sides[i];
    const int index = static_cast<int>(i);
    if ((!opened.contains(left) && !opened.contains(right)) || left < 0 || right < 0) continue;
    if (isPiece(left) || isPiece(right)) continue;
    const std::optional<Net::Edge> ring = RingFor(shape, index, around);
    if (!ring) continue;
    if (IsGone(closed.faces[left]) || IsGone(closed.faces[right])) return false;
    // Several pieces of one rim become one ring.
    const Vec3 p = ring->curve->Point(ring->t0);
    // The sides must agree in order too. The first piece of a rim lends the ring its index, and
    // later ones are passed over.
    const auto isSame = [&](int known) {
      const Curve& curve = *closed.edges[known].curve;
      const auto& sides = around.sides[known];
      return sides.left == left && sides.right == right && SamePoint(p, curve.Point(curve.Nearest(p)));
    };
    if (std::ranges::any_of(rings, isSame)) continue;
    rings.push_back(index);
    closed.edges[i] = *ring;
    closed.faces[left].loops.push_back({.fins = {{index, true}}});
    closed.faces[right].loops.push_back({.fins = {{index, false}}});
  }
  // This comes before the areas are counted, as a surplus ring could pass for an area of its own.
  DropRingsBetweenEnds(closed, around, opened, rings);
  // What was one level top of two bosses is one for each.
  std::set<int> tops;
  for (const int ring : rings)
    for (const int face : {around.sides[ring].left, around.sides[ring].right})
      if (As<Plane>(closed.faces[face].surface) && HasSeveralAreas(closed, face)) tops.insert(face);
  for (const int face : tops) PartLoops(closed, face);
  return !rings.empty();
}

}  // namespace toolkit
