/*
 * Judges which faces a proposal takes out, and adds the edges and vertices that found no place.
 */
#include "toolkit/change/building/Proposal.h"

#include <algorithm>

#include "toolkit/identify.h"

namespace toolkit {

bool Proposal::TakesBlendsAlone(const Blends& blends, const Shape& shape) const {
  BlendFinder finder(kernel::kLinear);
  const auto isBlend = [&](int face) {
    return blends.Has(face) || (!shape.IsChanged(face) && finder.Find(shape.before.faces[face].tag));
  };
  // Without the first test, a proposal that takes no faces would pass, as all_of holds for an
  // empty set.
  return !taken.faces.empty() && std::ranges::all_of(taken.faces, isBlend);
}

void Proposal::TakePlaceless(const Shape& shape, const Faults& faults) {
  const Around& around = shape.Neighbours();
  const auto isAlive = [&](int edge) {
    const auto [left, right] = around.sides[edge];
    return !taken.faces.contains(left) && !taken.faces.contains(right) && !shape.IsBetween(turned, edge);
  };
  // A hole whose rim has opened still cuts its plate: that does not close over it.
  const auto mayGo = [&](int edge) { return isAlive(edge) && !faults.openedRims.contains(edge); };
  // The faces taken and turned must be settled by now, as they decide which edges are alive.
  std::ranges::copy_if(faults.EdgesAmiss(), std::inserter(taken.edges, taken.edges.end()), mayGo);
  for (const int vertex : faults.missedVertices) {
    const std::vector<int>& edges = around.edges[vertex];
    const auto isDead = [&](int edge) { return !isAlive(edge) || taken.edges.contains(edge); };
    // Edges come before vertices for this test: a vertex goes by itself only if all its edges
    // stay, so one edge taken just above is enough to hold it back.
    if (std::none_of(edges.begin(), edges.end(), isDead)) taken.vertices.insert(vertex);
  }
}

}  // namespace toolkit
