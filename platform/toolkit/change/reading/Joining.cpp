/*
 * Edits loops, edges and faces of a net by index and leaves items in their lists, so that indices
 * held by a caller stay good. JoinFaces merges the loops on both sides of an edge, after which a
 * corner may have just two edges left; JoinEdges merges such edges through VertexUses, and
 * DropOldCorners picks the corners by comparing with the state before. An edge or vertex that is
 * no longer needed merely loses its uses. Packed drops the emptied faces and shifts the face
 * indices, so it belongs after the other steps.
 */
#include "toolkit/change/reading/Joining.h"

#include <algorithm>
#include <array>
#include <unordered_map>
#include <utility>

#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

struct Place {
  int face = -1, loop = -1, fin = -1;
};

// Walks the fins until the first that uses the edge in this direction; all three indices stay -1
// when there is none. The answer holds until loops or fins are next inserted or erased.
Place PlaceOf(const Net& net, int edge, bool forward) {
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    for (std::size_t k = 0; k < net.faces[i].loops.size(); ++k) {
      const Fins& fins = net.faces[i].loops[k].fins;
      for (std::size_t n = 0; n < fins.size(); ++n)
        if (fins[n].edge == edge && fins[n].forward == forward)
          return {static_cast<int>(i), static_cast<int>(k), static_cast<int>(n)};
    }
  return {};
}

// A loop from one place on, without the fin there.
Fins OpenedAt(const Fins& fins, int place) {
  // The order round the loop is kept: {a, b, c, d} opened at 1 gives {c, d, a}, which begins where
  // b ended and ends where b began. JoinFaces splices loops on the strength of that.
  Fins open(fins.begin() + place + 1, fins.end());
  open.insert(open.end(), fins.begin(), fins.begin() + place);
  return open;
}

// What hangs on some vertices, found in one walk over the net.
class VertexUses {
 public:
  VertexUses(Net& net, const std::vector<int>& vertices) : net_(net), isMeant_(net.vertices.size()) {
    for (const int vertex : vertices) isMeant_[vertex] = true;
    for (std::size_t i = 0; i < net.faces.size(); ++i)
      for (std::size_t k = 0; k < net.faces[i].loops.size(); ++k) {
        const Net::Loop& loop = net.faces[i].loops[k];
        if (IsMeant(loop.vertex)) ends_[loop.vertex].isLoop = true;
        for (const Net::Fin& fin : loop.fins) AddFin(fin.edge, {static_cast<int>(i), static_cast<int>(k)});
      }
  }

  // The lists in ends_ are updated after each merge, so a chain falls together vertex by vertex.
  // With edges 1 (u-v), 2 (v-w) and 3 (w-u), joining at u keeps 1 as w-v, joining at v makes it
  // w-w, and joining at w makes it a ring without vertices.
  void Join(int vertex) {
    const auto [edges, isLoop] = ends_[vertex];
    if (isLoop || net_.vertices[vertex].fixed || edges.empty() || edges.size() > 2) return;
    // The edge that the walk met first survives, whatever order earlier merges left in the list.
    const bool isInOrder = edges.size() == 1 || edges_[edges[0]].rank < edges_[edges[1]].rank;
    const int first = edges[isInOrder ? 0 : 1];
    Net::Edge& kept = net_.edges[first];
    if (edges.size() == 1) {
      if (kept.start != kept.end) return;
      kept.start = kept.end = -1;
      if (kept.curve) FitEnds(net_, kept);
      ends_[vertex].edges.clear();
      return;
    }
    const int second = edges[isInOrder ? 1 : 0];
    const Net::Edge& other = net_.edges[second];
    // A closed edge has both its ends here, so it has no free end to run on with.
    if (kept.start == kept.end || other.start == other.end) return;
    const int far = other.start == vertex ? other.end : other.start;
    (kept.end == vertex ? kept.end : kept.start) = far;
    if (kept.curve && other.curve && Coincident(*kept.curve, *other.curve)) FitEnds(net_, kept);  // it runs over both
    // A new piece joins an old edge. Of two new ones the first tells what they were split off.
    if (!kept.tag && other.tag) {
      kept.tag = other.tag, kept.from = other.from;
    } else if (kept.tag || kept.from.empty()) {
      kept.from.insert(kept.from.end(), other.from.begin(), other.from.end());
      if (other.tag) kept.from.push_back(other.tag);
    }
    // The fins of the kept edge stay and now span both, so each loop still runs from corner to
    // corner. Loops are found by index here, so none may be erased between the walk and this.
    for (const auto& [face, loop] : edges_[second].loops)
      std::erase_if(net_.faces[face].loops[loop].fins, [&](const Net::Fin& fin) { return fin.edge == second; });
    // Emptied so that a vertex given twice does nothing the second time.
    ends_[vertex].edges.clear();
    if (!IsMeant(far)) return;
    std::vector<int>& there = ends_[far].edges;
    std::erase(there, second);
    // Where both edges ran between the same two vertices, the kept one is listed already; one edge
    // is then left there, and a Join at that vertex makes the ring.
    if (std::ranges::find(there, first) == there.end()) there.push_back(first);
  }

 private:
  struct End {
    std::vector<int> edges;
    bool isLoop = false;  // by itself
  };
  struct Uses {
    int rank = 0;  // the first one found stays
    std::vector<std::pair<int, int>> loops;
  };

  bool IsMeant(int vertex) const { return vertex >= 0 && isMeant_[vertex]; }

  void AddFin(int edge, const std::pair<int, int>& loop) {
    for (const int vertex : {net_.edges[edge].start, net_.edges[edge].end}) {
      if (!IsMeant(vertex)) continue;
      Uses& uses = edges_[edge];
      if (uses.loops.empty()) uses.rank = ++ranks_;
      // An edge may pass a loop both ways or have both ends meant. The walk finishes one loop
      // before the next, so comparing with the last entry is enough to list each once.
      if (uses.loops.empty() || uses.loops.back() != loop) uses.loops.push_back(loop);
      std::vector<int>& edges = ends_[vertex].edges;
      if (std::ranges::find(edges, edge) == edges.end()) edges.push_back(edge);
    }
  }

  Net& net_;
  std::vector<bool> isMeant_;
  std::unordered_map<int, End> ends_;    // by vertex
  std::unordered_map<int, Uses> edges_;  // that end there
  int ranks_ = 0;
};

}  // namespace

bool MeetsItself(const Curve& curve) {
  const Range range = curve.Parameters();
  // The length is tested before the points, as an unbounded curve has no ends to evaluate.
  return !range.periodic && std::isfinite(range.Length()) && SamePoint(curve.Point(range.low), curve.Point(range.high));
}

void FitEnds(const Net& net, Net::Edge& edge) {
  const Curve& curve = *edge.curve;
  const Range range = curve.Parameters();
  if (edge.start < 0) {
    edge.t0 = range.low, edge.t1 = range.high;
    return;
  }
  // t0 to t1 follows the curve, so an edge that runs against it has its end vertex at t0.
  const Vec3& from = net.vertices[edge.forward ? edge.start : edge.end].point;
  const Vec3& to = net.vertices[edge.forward ? edge.end : edge.start].point;
  edge.t0 = curve.Nearest(from), edge.t1 = range.Wrap(curve.Nearest(to), edge.t0);
  // At the joint both ends of the range are equally near. With a range from 0 to 1, an edge that
  // leaves the joint has to begin at 0 and one that arrives there has to end at 1.
  if (MeetsItself(curve)) {
    const Vec3 joint = curve.Point(range.low);
    if (SamePoint(from, joint)) edge.t0 = range.low;
    if (SamePoint(to, joint)) edge.t1 = range.high;
  }
  // Both ends have the same nearest parameter, which says nothing about the way round: on a circle
  // with period 2 pi that is entered at 1, t1 becomes 1 + 2 pi.
  if (edge.start == edge.end) edge.t1 = edge.t0 + range.Length();
}

void TakeOut(Net& net, int face) {
  net.faces[face].surface = nullptr;
  net.faces[face].loops.clear();
}

Net Packed(Net net) {
  std::erase_if(net.faces, IsGone);
  return net;
}

void Append(Net& net, const Net& other) {
  // Read before anything is inserted, as these are the offsets: behind 8 vertices and 12 edges,
  // the other net's vertex 0 becomes 8 and its edge 0 becomes 12. A ring keeps its -1.
  const int vertices = static_cast<int>(net.vertices.size()), edges = static_cast<int>(net.edges.size());
  net.vertices.insert(net.vertices.end(), other.vertices.begin(), other.vertices.end());
  for (Net::Edge edge : other.edges) {
    if (edge.start >= 0) edge.start += vertices, edge.end += vertices;
    net.edges.push_back(edge);
  }
  for (Net::Face face : other.faces) {
    for (Net::Loop& loop : face.loops) {
      for (Net::Fin& fin : loop.fins) fin.edge += edges;
      if (loop.vertex >= 0) loop.vertex += vertices;
    }
    net.faces.push_back(face);
  }
}

bool IsClosed(const Net& net) {
  std::vector<std::array<bool, 2>> uses(net.edges.size());
  const auto closes = [&](const Net::Loop& loop) {
    for (std::size_t i = 0; i < loop.fins.size(); ++i) {
      // The last fin is followed by the first, so a lone fin is compared with itself. A ring
      // passes that way with -1 on both sides, but fails beside other fins. An edge used in one
      // direction only does not count against the net.
      const Net::Fin &fin = loop.fins[i], &next = loop.fins[(i + 1) % loop.fins.size()];
      if (std::exchange(uses[fin.edge][fin.forward], true)) return false;
      const int end = EndOf(net, fin);
      if (end != StartOf(net, next) || (end < 0 && loop.fins.size() > 1)) return false;
    }
    return !loop.fins.empty() || loop.vertex >= 0;
  };
  return std::ranges::all_of(net.faces, [&](const Net::Face& face) {
    return IsGone(face) ? face.loops.empty() : std::ranges::all_of(face.loops, closes);
  });
}

int JoinFaces(Net& net, int edge) {
  Place a = PlaceOf(net, edge, true), b = PlaceOf(net, edge, false);
  if (a.face < 0 || b.face < 0) return -1;  // a face beside it has gone with all its loops
  if (a.face == b.face && a.loop == b.loop) {
    // Both ways in one loop: what lies between them on either side becomes a loop of its own.
    std::vector<Net::Loop>& loops = net.faces[a.face].loops;
    // If the loop is {e, a, b, e back, c}, this gives {a, b, e back, c}, which is then cut into
    // {a, b} and {c}. When one side is empty the edge was a spur, and the other side takes the
    // place of the loop.
    Fins rest = OpenedAt(loops[a.loop].fins, a.fin);
    const auto back = std::find_if(rest.begin(), rest.end(), [&](const Net::Fin& fin) { return fin.edge == edge; });
    const Fins other(back + 1, rest.end());
    rest.erase(back, rest.end());
    if (rest.empty() && other.empty()) {
      loops.erase(loops.begin() + a.loop);
      return -1;
    }
    loops[a.loop].fins = rest.empty() ? other : rest;
    if (!rest.empty() && !other.empty()) loops.push_back({.fins = other});
    return -1;
  }

  // One that was not read whole cannot go.
  const auto weight = [&](const Place& place) {
    // Pairs compare by their first part: a face not read whole with 1 loop outweighs a whole one
    // with 5. On a tie the face that uses the edge forward stays.
    return std::pair(!net.faces[place.face].whole, net.faces[place.face].loops.size());
  };
  if (weight(a) < weight(b)) std::swap(a, b);
  Net::Face &stays = net.faces[a.face], &goes = net.faces[b.face];
  Fins joined = OpenedAt(stays.loops[a.loop].fins, a.fin);
  const Fins other = OpenedAt(goes.loops[b.loop].fins, b.fin);
  // The first run ends where the edge began, and the second begins there, so the two close into
  // one loop.
  joined.insert(joined.end(), other.begin(), other.end());
  stays.loops[a.loop].fins = joined;
  // Comes after the joined loop is stored: when both loops lie in one face, erasing moves up those
  // behind and a.loop could point to another.
  goes.loops.erase(goes.loops.begin() + b.loop);
  if (a.face != b.face) {
    stays.loops.insert(stays.loops.end(), goes.loops.begin(), goes.loops.end());
    stays.whole = stays.whole && goes.whole;
    stays.from.insert(stays.from.end(), goes.from.begin(), goes.from.end());
    if (goes.tag) stays.from.push_back(goes.tag);
    TakeOut(net, b.face);
  }
  // Both loops were nothing but this edge, as with a ring between a disc and the face around it.
  // The loop left without fins bounds nothing and would make IsClosed fail.
  if (joined.empty())
    std::erase_if(stays.loops, [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
  return a.face == b.face ? -1 : b.face;
}

void PartLoops(Net& net, int face) {
  Fins fins;
  for (const Net::Loop& loop : net.faces[face].loops) fins.insert(fins.end(), loop.fins.begin(), loop.fins.end());
  // The borders between the loops are lost in the list, so Reloop has to find them anew. A loop
  // that is a single vertex adds no fin.
  Reloop(net, face, fins);
}

void JoinEdges(Net& net, const std::vector<int>& vertices) {
  if (vertices.empty()) return;
  VertexUses uses(net, vertices);
  for (const int vertex : vertices) uses.Join(vertex);
}

void DropOldCorners(Net& net, const Around& before) {
  const Around around(net);
  std::vector<int> corners;
  for (std::size_t i = 0; i < before.edges.size(); ++i) {
    const std::vector<int>& own = around.edges[i];
    if (before.edges[i].size() < 3 || own.empty() || own.size() > 2) continue;
    const Curve &first = *net.edges[own.front()].curve, &last = *net.edges[own.back()].curve;
    // Two edges must lie on the same curve, and a single one on a periodic curve, or the corner is
    // a real one. Vertices must have kept their indices since before was taken.
    if (own.size() == 2 ? !Coincident(first, last) : !first.Parameters().periodic) continue;
    corners.push_back(static_cast<int>(i));
  }
  JoinEdges(net, corners);
}

}  // namespace toolkit
