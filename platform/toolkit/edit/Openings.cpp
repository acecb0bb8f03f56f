/*
 * Finds the holes in a face of the body that a tool's foot surrounds, and matches one of them edge
 * by edge to an opening of the tool. The loops that LoopsWithin gives for a foot are the
 * candidates FindPassage tries in turn; the first that fits wins. Both only read the model and the
 * net.
 */
#include "toolkit/edit/Openings.h"

#include <algorithm>
#include <set>

#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

using namespace kernel;

namespace {

int FaceBeyond(int edge, int loop) {
  const Model& model = TheModel();
  for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
    if (model.Get<Fin>(fin).loop != loop) return FaceOf(model, model.Get<Fin>(fin));
  // No other loop uses the edge, which ends the match in FindPassage.
  return 0;
}

Vec3 MiddleOf(const Arc& arc) { return arc.curve->Point(arc.within.Middle()); }

}  // namespace

std::vector<int> LoopsWithin(const Way& foot) {
  if (!StaysInside(foot)) return {};
  const Model& model = TheModel();
  const int face = foot[0].face;
  Box room;
  for (const Leg& leg : foot) room.Add(BoxOf(*leg.curve, ArcOf(leg).within));
  std::set<int> loops;
  // A nearby edge also has a fin on the neighbouring face, whose loop must not count.
  for (const int edge : EdgesNear(face, room))
    for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
      if (FaceOf(model, model.Get<Fin>(fin)) == face) loops.insert(model.Get<Fin>(fin).loop);
  std::vector<int> within;
  for (const int loop : loops) {
    Box box;
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) box.Add(BoxOfEdge(model, model.Get<Fin>(fin).edge));
    if (!box.IsEmpty() && room.Contains(box.low) && room.Contains(box.high)) within.push_back(loop);
  }
  return within;
}

std::optional<Passage> FindPassage(const Net& tool, const OpenLoop& opening, const std::vector<int>& loops) {
  const Model& model = TheModel();
  for (const int loop : loops) {
    Passage passage{opening, loop};
    for (const int fin : FinsIn(model, model.Get<Loop>(loop))) passage.edges.push_back(model.Get<Fin>(fin).edge);
    if (passage.edges.size() != opening.size()) continue;
    const Vec3 first = MiddleOf(ArcOf(tool, opening[0]));
    const auto away = [&](int edge) { return Distance(first, MiddleOf(ArcOf(model, edge))); };
    // Only the start is shifted, the cyclic order stays: with c nearest, a b c d becomes c d a b.
    std::ranges::rotate(passage.edges, std::ranges::min_element(passage.edges, {}, away));
    for (const int edge : passage.edges) passage.walls.push_back(FaceBeyond(edge, loop));
    std::size_t along = 0;
    // Every edge of the opening must lie on the surface of its wall, so that the wall can end
    // there.
    while (along < opening.size() && passage.walls[along]) {
      const Arc arc = ArcOf(tool, opening[along]);
      if (!LiesOn(*arc.curve, arc.within, *AsItIs(passage.walls[along]).surface)) break;
      ++along;
    }
    if (along == opening.size()) return passage;
  }
  return std::nullopt;
}

}  // namespace toolkit
