/*
 * Takes out of a net the edges that have shrunk to nothing, then the faces left without width.
 * Each shrunk edge gives way to one of its end vertices, which can leave a face with just two
 * edges, and such a face gives way to one of those. What vanishes leaves its tag in the `from` of
 * what stays. A refusal can come halfway, when `placed` has already been changed.
 */
#include "toolkit/change/placing/Collapse.h"

#include <algorithm>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

// The one that stays is that to which others hold, which were not read.
bool JoinEnds(Net& net, int edge) {
  int stays = net.edges[edge].start, goes = net.edges[edge].end;
  // A ring has no ends to join. Of two shrunk edges between the same vertices the second is
  // refused here, as the first has made these one.
  if (stays < 0 || stays == goes) return false;
  if (net.vertices[goes].fixed) std::swap(stays, goes);
  if (net.vertices[goes].fixed) return false;
  for (Net::Edge& other : net.edges) {
    if (other.start == goes) other.start = stays;
    if (other.end == goes) other.end = stays;
  }
  std::vector<int>& from = net.vertices[stays].from;
  if (net.vertices[goes].tag) from.push_back(net.vertices[goes].tag);
  return true;
}

bool AreOne(const Net& net, int edge, int other) {
  const Net::Edge &a = net.edges[edge], &b = net.edges[other];
  // Middles are enough: two edges that close a loop between them share their ends already.
  const Vec3 middle = a.curve->Point(IntervalOf(a).Middle());
  return SamePoint(middle, b.curve->Point(b.curve->Nearest(middle, {b.t0, b.t1})));
}

// Whether the faces beside an edge lie on each other there.
bool IsFoldedAt(const Net& net, int index) {
  const Net::Edge& edge = net.edges[index];
  const auto [left, right] = Around(net).sides[index];
  if (left < 0 || right < 0) return false;
  const double t = IntervalOf(edge).Middle();
  const Vec3 p = edge.curve->Point(t), along = (edge.forward ? 1 : -1) * edge.curve->Tangent(t);
  // Both point from the edge into their faces. With the edge along x and both faces looking along
  // z they are +y and -y, which is no fold; on a fold they agree.
  const Vec3 a = Cross(OutwardAt(net.faces[left], p), along), b = Cross(along, OutwardAt(net.faces[right], p));
  return Dot(a, b) > 0 && Length(Cross(a, b)) < kSmooth * Length(a) * Length(b);
}

// The two edges between which nothing is left of a face; none where something is. Those of a round wall are rings.
std::vector<Net::Fin> FlatFins(const Net& net, const Net::Face& face) {
  std::vector<Net::Fin> fins;
  for (const Net::Loop& loop : face.loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  const bool isFlat = fins.size() == 2 &&
                      std::ranges::none_of(face.loops, [](const auto& l) { return l.fins.empty(); }) &&
                      AreOne(net, fins[0].edge, fins[1].edge);
  return isFlat ? fins : std::vector<Net::Fin>();
}

// What lies beyond the second one takes the first in its place.
bool JoinSides(Net& net, int face, const std::vector<Net::Fin>& fins, bool mayFold) {
  if (!net.faces[face].whole || net.edges[fins[1].edge].fixed) return false;
  TakeOut(net, face);
  // The lost face runs from A to B on the first edge and back on the second. The face beyond walks
  // the second from A to B, so the first fin fits there with its sense unchanged.
  for (Net::Face& other : net.faces)
    for (Net::Loop& loop : other.loops)
      std::ranges::replace_if(
          loop.fins, [&](const Net::Fin& fin) { return fin.edge == fins[1].edge; }, fins[0]);
  std::vector<int>& from = net.edges[fins[0].edge].from;
  if (net.edges[fins[1].edge].tag) from.push_back(net.edges[fins[1].edge].tag);
  return mayFold || !IsFoldedAt(net, fins[0].edge);
}

}  // namespace

bool Collapse(const Placement& faults, Net& placed, bool mayFold) {
  if (!faults.lostEdges.empty() || (!mayFold && !faults.turnedEdges.empty()) || !faults.missedVertices.empty())
    return false;
  for (const int edge : faults.shrunkEdges) {
    if (placed.edges[edge].fixed || !JoinEnds(placed, edge)) return false;
    for (Net::Face& face : placed.faces)
      for (Net::Loop& loop : face.loops)
        std::erase_if(loop.fins, [&](const Net::Fin& fin) { return fin.edge == edge; });
  }
  bool isAny = !faults.shrunkEdges.empty();
  // Only now, as a three-sided face is down to two edges once its shrunk one is out.
  for (std::size_t i = 0; i < placed.faces.size(); ++i) {
    const std::vector<Net::Fin> fins = FlatFins(placed, placed.faces[i]);
    if (fins.empty()) continue;
    if (!JoinSides(placed, static_cast<int>(i), fins, mayFold)) return false;
    isAny = true;
  }
  return isAny;
}

}  // namespace toolkit
