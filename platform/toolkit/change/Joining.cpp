/*
 * Removes an edge between faces or a vertex between edges by rewriting the loops of a net. What is
 * joined away stays in its list, a face emptied and an edge without fins, so indices held by
 * callers remain valid through a series of joins. Packed then gives a copy without the emptied
 * faces, in which later faces may have other indices.
 */
#include "toolkit/change/Joining.h"

#include <algorithm>

namespace toolkit {
namespace {

using Fins = std::vector<Net::Fin>;

struct Place {
  int face = -1, loop = -1, fin = -1;
};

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
  // The order round the loop is kept: a, b, c, d opened at b gives c, d, a.
  Fins open(fins.begin() + place + 1, fins.end());
  open.insert(open.end(), fins.begin(), fins.begin() + place);
  return open;
}

}  // namespace

void TakeOut(Net& net, int face) {
  net.faces[face].surface = nullptr;
  net.faces[face].loops.clear();
}

Net Packed(const Net& net) {
  Net packed = net;
  std::erase_if(packed.faces, IsGone);
  return packed;
}

int JoinFaces(Net& net, int edge) {
  // The edge needs a fin each way in the net, as the places found are used as indices directly.
  Place a = PlaceOf(net, edge, true), b = PlaceOf(net, edge, false);
  if (a.face == b.face && a.loop == b.loop) {
    // Both ways in one loop: what lies between them on either side becomes a loop of its own.
    std::vector<Net::Loop>& loops = net.faces[a.face].loops;
    // With the edge as e, a loop e, a, b, e, c leaves a, b in rest and c in other. If one side is
    // empty, the edge was a spur and the loop just closes without it; if both are, the loop goes.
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
    return std::pair(!net.faces[place.face].whole, net.faces[place.face].loops.size());
  };
  // The greater weight stays: a face not read whole before a whole one, then the one with more
  // loops, which leaves fewer to move.
  if (weight(a) < weight(b)) std::swap(a, b);
  Net::Face &stays = net.faces[a.face], &goes = net.faces[b.face];
  Fins joined = OpenedAt(stays.loops[a.loop].fins, a.fin);
  const Fins other = OpenedAt(goes.loops[b.loop].fins, b.fin);
  // Each opened loop ends where the other begins, at the ends of the removed edge, so e, a, b and
  // e, c, d close as a, b, c, d.
  joined.insert(joined.end(), other.begin(), other.end());
  stays.loops[a.loop].fins = joined;
  // This comes after the joined fins are stored, because both loops may be of one face, where
  // erasing can shift a.loop.
  goes.loops.erase(goes.loops.begin() + b.loop);
  if (a.face != b.face) {
    stays.loops.insert(stays.loops.end(), goes.loops.begin(), goes.loops.end());
    stays.whole = stays.whole && goes.whole;
    stays.from.insert(stays.from.end(), goes.from.begin(), goes.from.end());
    if (goes.tag) stays.from.push_back(goes.tag);
    TakeOut(net, b.face);
  }
  // Nothing is left when the edge alone made up both loops, as a ring does; loops that consist of
  // a vertex are kept.
  if (joined.empty())
    std::erase_if(stays.loops, [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
  return a.face == b.face ? -1 : b.face;
}

bool JoinEdges(Net& net, int vertex) {
  std::vector<int> edges;
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops) {
      if (loop.vertex == vertex) return false;
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = net.edges[fin.edge];
        const bool isHere = edge.start == vertex || edge.end == vertex;
        if (isHere && std::find(edges.begin(), edges.end(), fin.edge) == edges.end()) edges.push_back(fin.edge);
      }
    }
  if (net.vertices[vertex].fixed || edges.empty() || edges.size() > 2) return false;
  Net::Edge& kept = net.edges[edges[0]];
  if (edges.size() == 1) {
    // A single edge can lose the vertex only if it closes there, and then becomes a ring without
    // corners; a loose end must keep it.
    if (kept.start != kept.end) return false;
    kept.start = kept.end = -1;
    return true;
  }
  const Net::Edge& other = net.edges[edges[1]];
  if (kept.start == kept.end || other.start == other.end) return false;
  // The kept edge reaches on to the far corner: 3 to 5 and 8 to 5, joined at 5, give 3 to 8.
  const int far = other.start == vertex ? other.end : other.start;
  (kept.end == vertex ? kept.end : kept.start) = far;
  kept.from.insert(kept.from.end(), other.from.begin(), other.from.end());
  if (other.tag) kept.from.push_back(other.tag);
  for (Net::Face& face : net.faces)
    for (Net::Loop& loop : face.loops)
      std::erase_if(loop.fins, [&](const Net::Fin& fin) { return fin.edge == edges[1]; });
  return true;
}

}  // namespace toolkit
