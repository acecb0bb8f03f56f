/*
 * Answers what the checks of one net ask repeatedly: boxes of edges and arcs, walls to be pierced,
 * and the places that a face's changes went over. The constructor makes a slot for each edge and
 * face and sorts the loops that were read; the slots are filled on first demand and then kept. So
 * the net and its changes, held by reference, must outlive the object and stay as they are.
 * FindPlacesOfChange compares the net with what the model holds under the same tags.
 */
#include "kernel/topology/CheckedNet.h"

#include <algorithm>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Nearby.h"

namespace kernel {

// At a right angle 4 kLinear are allowed, at a sine of 0.1 already 40. The lower clamp keeps a
// sine of 0 from dividing by zero.
bool IsAt(const Vec3& end, const Vec3& hit, double sine) {
  return Distance(end, hit) <= 4 * kLinear / std::clamp(sine, 1e-6, 1.0);
}

bool IsOn(int edge, int face) {
  const Model& model = TheModel();
  for (const int fin : FinsOn(model, model.Get<Edge>(edge)))
    if (FaceOf(model, model.Get<Fin>(fin)) == face) return true;
  return false;
}

CheckedNet::CheckedNet(const Net& net, const NetChanges& changes)
    : net(net),
      changes(changes),
      type(net.body ? TheModel().Get<Body>(net.body).type : net.type),
      read(ReadTags(net)),
      model_(TheModel()),
      boxes_(net.edges.size()),
      walls_(net.faces.size()),
      places_(net.faces.size()) {
  for (const int tag : net.read)
    if (const Loop* loop = model_.Find<Loop>(tag)) oldLoops_.push_back({loop->face, tag});
  // By face, then by tag: the binary search in OldLoopsOf needs this order.
  std::ranges::sort(oldLoops_);
  for (const Net::Face& face : net.faces)
    for (const Net::Loop& loop : face.loops) owners_.Add(loop.tag, face.tag);
}

NetResult& CheckedNet::Fail(NetFault fault, int at) {
  if (result) result.fault = fault, result.at = at;
  return result;
}

const Box& CheckedNet::BoxOfEdge(int edge) {
  Box& box = boxes_[edge];
  if (box.IsEmpty()) box = BoxOf(*net.edges[edge].curve, {net.edges[edge].t0, net.edges[edge].t1}).Grown(kLinear);
  return box;
}

Box CheckedNet::BoxOfArc(const Arc& arc) {
  // Above 0 it is an index into the net's edges plus one, so 5 means edges[4]; otherwise it is a
  // negated tag, so -12 means edge 12 of the body.
  return arc.edge > 0 ? BoxOfEdge(arc.edge - 1) : Nearby::Of(net.body).BoxOf(-arc.edge);
}

Box CheckedNet::NewPlaceOf(int index) {
  if (!HasGrown(index)) return BoxOfEdge(index);
  const Net::Edge& edge = net.edges[index];
  const kernel::Edge& old = model_.Get<kernel::Edge>(edge.tag);
  Box grown;
  // An edge that went from 0..10 to -2..10 gives only the stretch -2..0; one cut back to 0..8 adds
  // nothing.
  if (edge.t0 < old.t0) grown.Add(BoxOf(*edge.curve, {edge.t0, old.t0}));
  if (edge.t1 > old.t1) grown.Add(BoxOf(*edge.curve, {old.t1, edge.t1}));
  return grown.Grown(kLinear);
}

const CheckedNet::Wall& CheckedNet::WallOf(int face) {
  const Net::Face& f = net.faces[face];
  if (!walls_[face]) walls_[face] = Wall{f.surface, f.forward, BoundaryOf(net, face, read)};
  return *walls_[face];
}

std::span<const std::array<int, 2>> CheckedNet::OldLoopsOf(int face) const {
  const auto loops = std::ranges::equal_range(oldLoops_, face, {}, [](const auto& loop) { return loop[0]; });
  return {loops.begin(), loops.end()};
}

const std::vector<Box>& CheckedNet::PlacesOfChange(int face) {
  if (!places_[face]) places_[face] = FindPlacesOfChange(face);
  return *places_[face];
}

std::vector<Box> CheckedNet::FindPlacesOfChange(int face) {
  const Net::Face& f = net.faces[face];
  std::vector<Box> places;
  bool isRedrawn = false;  // edges came or went: only all together tell what lies between them
  TagNumbers left;         // edges
  for (const Net::Loop& loop : f.loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = net.edges[fin.edge];
      // Noted before unchanged edges are skipped, since the search for lost edges below needs all
      // that the face still has.
      left.Add(edge.tag);
      if (!changes.edges[fin.edge]) continue;
      const kernel::Edge* old = edge.tag ? model_.Find<kernel::Edge>(edge.tag) : nullptr;
      isRedrawn = isRedrawn || !old;
      if (!HasGrown(fin.edge)) {
        places.push_back(BoxOfEdge(fin.edge));
        if (old) places.back().Add(kernel::BoxOfEdge(model_, edge.tag));
        continue;
      }
      // Either end may have moved either way: from 0..10 to 0..8 the stretch is 8..10.
      for (const auto& [was, is] : {std::pair{old->t0, edge.t0}, {old->t1, edge.t1}})
        if (was != is) places.push_back(BoxOf(*edge.curve, {std::min(was, is), std::max(was, is)}).Grown(kLinear));
    }
  // What a lost loop enclosed belongs to the face now: on a round one that may be anywhere, as the tip of a cone. So
  // may what a wall gains that comes to go all round.
  for (const auto& [owner, loop] : OldLoopsOf(f.tag)) {
    const int* const now = owners_.Find(loop);
    const bool isThere = now && *now == owner;
    // Of a loop that is gone or has another face now every edge counts, of one that stayed only
    // those that the face no longer has.
    Box lost;
    for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) {
      const int edge = model_.Get<Fin>(fin).edge;
      if (!isThere || !left.contains(edge)) lost.Add(kernel::BoxOfEdge(model_, edge));
    }
    if (isThere && lost.IsEmpty()) continue;
    if (!As<Plane>(*f.surface)) return {BoxOf(PatchOf(net, face)).Grown(kLinear)};
    places.push_back(lost.Grown(kLinear));
    isRedrawn = isRedrawn || isThere;
  }
  if (!isRedrawn) return places;
  Box all;
  for (const Box& place : places) all.Add(place);
  return {all};
}

}  // namespace kernel
