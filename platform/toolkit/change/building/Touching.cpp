#include "toolkit/change/building/Touching.h"

#include <algorithm>
#include <array>
#include <optional>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/Imprint.h"

namespace toolkit {

using namespace kernel;

namespace {

bool IsRing(const Net& net, const Arc& arc) { return net.edges[arc.edge - 1].start < 0; }

// A ring has no end, though its curve begins somewhere.
bool EndsAt(const Net& net, const Arc& arc, const Vec3& p) {
  return !IsRing(net, arc) && (SamePoint(arc.Start(), p) || SamePoint(arc.End(), p));
}

// Where two edges touch that have no end there in common. None when they cross, or run along each other.
std::optional<std::vector<Vec3>> TouchesOf(const Net& net, const Arc& a, const Arc& b) {
  if (IsRing(net, a) && IsRing(net, b) && Coincident(*a.curve, *b.curve)) return std::nullopt;
  constexpr double kTouching = 1e-3;  // sine: off by less than places are told apart, round edges cross at so little
  const std::vector<CurvesHit> hits = IntersectCurves(*a.curve, a.within, *b.curve, b.within);
  std::vector<Vec3> touches;
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const CurvesHit& hit = hits[i];
    const bool isEnd = EndsAt(net, a, hit.point), isOtherEnd = EndsAt(net, b, hit.point);
    if (isEnd && isOtherEnd) continue;
    if (hit.overlaps) return std::nullopt;
    if (!isEnd && !isOtherEnd && Length(Cross(a.curve->Tangent(hit.ta), b.curve->Tangent(hit.tb))) > kTouching)
      return std::nullopt;
    // Two that are as good as one: in between the edges do not part.
    Vec3 place = hit.point;
    if (i + 1 < hits.size()) {
      const Vec3 middle = a.curve->Point((hit.ta + hits[i + 1].ta) / 2);
      if (SamePoint(middle, b.curve->Point(b.curve->Nearest(middle, b.within)))) place = middle, ++i;
    }
    touches.push_back(place);
  }
  return touches;
}

// The corner of an edge at a place on it, which may be a new one.
int CornerAt(Net& net, int index, const Vec3& p) {
  const Net::Edge& edge = net.edges[index];
  for (const int end : {edge.start, edge.end})
    if (end >= 0 && SamePoint(net.vertices[end].point, p)) return end;
  return PartEdge(net, index, edge.curve->Nearest(p, IntervalOf(edge)));
}

// Both edges pass through one corner from now on, and so does their face.
bool Join(Net& net, int face, std::array<int, 2> edges, const Vec3& p) {
  int corner = CornerAt(net, edges[0], p), other = CornerAt(net, edges[1], p);
  if (corner == other || (net.vertices[corner].tag && net.vertices[other].tag)) return false;
  if (net.vertices[other].tag) std::swap(corner, other);
  for (Net::Edge& edge : net.edges)
    for (int* const end : {&edge.start, &edge.end})
      if (*end == other) *end = corner;
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  Reloop(net, face, fins);
  return true;
}

// Whether the edges of a face that end in a place stay on one side of another one there.
bool StayBeside(const Net& net, int face, const Arc& passing, const Vec3& p) {
  constexpr double kLittle = 0.01;  // of an edge
  const Vec3 up = OutwardAt(net.faces[face], p);
  double side = 0;
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins)
      for (const bool isForward : {true, false}) {
        const Arc arc = ArcOf(net, {fin.edge, isForward});
        if (arc.edge == passing.edge || !SamePoint(arc.Start(), p)) continue;
        const Vec3 next = arc.curve->Point(arc.within.At(arc.forward ? kLittle : 1 - kLittle));
        const double at = passing.curve->Nearest(next);
        const double own = Dot(Cross(up, passing.curve->Tangent(at)), next - passing.curve->Point(at));
        if (side * own < 0) return false;
        side = own;
      }
  return true;
}

struct Touch {
  int edge;
  Vec3 place;
};
// The first other edge of a face that one of them touches. False where it crosses any.
bool FindTouch(const Net& net, int face, int edge, std::optional<Touch>& touch) {
  touch.reset();
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      if (fin.edge == edge) continue;
      const Arc own = ArcOf(net, {edge, true}), other = ArcOf(net, {fin.edge, true});
      const auto places = TouchesOf(net, own, other);
      const auto isTouch = [&](const Vec3& p) {
        return (!EndsAt(net, own, p) || StayBeside(net, face, other, p)) &&
               (!EndsAt(net, other, p) || StayBeside(net, face, own, p));
      };
      if (!places || !std::ranges::all_of(*places, isTouch)) return false;
      if (!touch && !places->empty()) touch = {fin.edge, places->front()};
    }
  return true;
}

}  // namespace

bool JoinTouches(Net& net, int edge) {
  const Around::Sides sides = SidesOf(net)[edge];
  bool isAny = false;
  for (const int face : {sides.left, sides.right}) {
    if (face < 0) continue;
    if (!net.faces[face].whole) ExtendShape(net, std::array{net.faces[face].tag});
    for (std::optional<Touch> touch;; isAny = true) {
      if (!FindTouch(net, face, edge, touch)) return false;
      if (!touch) break;
      if (!Join(net, face, {edge, touch->edge}, touch->place)) return false;
    }
  }
  return isAny;
}

}  // namespace toolkit
