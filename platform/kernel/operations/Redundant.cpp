/*
 * Finds and removes edges and vertices that do not shape a body: edges between faces on the same
 * surface, and vertices where one curve simply runs on. FindRedundant only reports them, while
 * DeleteRedundant first merges faces across such edges and then drops vertices. MergeFaces works
 * on a Net read from the model and writes it back with CommitNet, so a group of faces that cannot
 * become one face is left as it was. What changed is told through a list of events.
 */
#include "kernel/operations/Redundant.h"

#include <map>
#include <set>

#include "kernel/model/Call.h"
#include "kernel/model/ShortList.h"
#include "kernel/operations/EditWire.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Relink.h"

namespace kernel {
namespace {

struct Sides {
  int fins[2] = {};
  int count = 0;
};
Sides SidesOf(const Model& model, int edge) {
  Sides sides;
  for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
    // Only two fins are stored but all are counted, so an edge with three or more can be told from
    // one with two.
    if (sides.count < 2) sides.fins[sides.count] = fin;
    ++sides.count;
  }
  return sides;
}

// The tangent with which an edge leaves the vertex.
Vec3 WayOut(const Model& model, EdgeEnd end) {
  // Points from the vertex into the edge at either end: at end 1 the tangent runs into the vertex
  // and is therefore turned round.
  const Arc arc = ArcOf(model, EdgeOf(end));
  return SideOf(end) == 0 ? arc.Tangent(arc.forward ? arc.within.low : arc.within.high)
                          : -arc.Tangent(arc.forward ? arc.within.high : arc.within.low);
}

// Each fin of the one edge goes on as a fin of the other.
bool HaveSameFaces(const Model& model, EdgeEnd a, EdgeEnd b) {
  // Edges without fins, as in a wire, pass with a count of 0.
  const int other = EdgeOf(b);
  int count = 0;
  for (const int fin : FinsOn(model, model.Get<Edge>(EdgeOf(a)))) {
    const Fin& record = model.Get<Fin>(fin);
    // A fin that starts at the vertex is preceded in its loop by the fin on the other edge; one
    // that ends there is followed by it.
    const bool leaves = record.forward == (SideOf(a) == 0);
    const int next = leaves ? record.inLoop.previous : record.inLoop.next;
    if (model.Get<Fin>(next).edge != other) return false;
    ++count;
  }
  // Takes away the fins of the other edge, so that one with more fins than the first does not
  // pass.
  for ([[maybe_unused]] const int fin : FinsOn(model, model.Get<Edge>(other))) --count;
  return count == 0;
}

// The whole stretch of both edges lies between the ends of one curve.
bool FitsOneCurve(const Model& model, EdgeEnd a, EdgeEnd b, int vertex) {
  const CurvePtr& curve = CurveOf(model, model.Get<Edge>(EdgeOf(a)));
  const Range range = curve->Parameters();
  // A periodic curve has no end that the joined edge could run over.
  if (range.periodic) return true;
  const auto farOf = [&](EdgeEnd end) {
    const Vec3 p = PointOf(model, model.Get<Edge>(EdgeOf(end)).ends[1 - SideOf(end)].vertex);
    return curve->Nearest(p);
  };
  const double at = curve->Nearest(PointOf(model, vertex)), first = farOf(a), second = farOf(b);
  // On a curve from 0 to 10 with far ends at 3 and 8, a vertex at 5 passes. A vertex at 0, where
  // such a curve closes, does not, as the joined edge would have to run across the end of the
  // range.
  return (first < at && at < second) || (second < at && at < first);
}

// The tip of a cone keeps its vertex when the edges that ran into it go.
void KeepTip(Net& net, const std::set<int>& gone) {
  // Expects the merged face in front and its loops already rebuilt. If no remaining fin starts at
  // the tip, it gets a loop of its own that consists of the vertex alone.
  Net::Face& face = net.faces[0];
  const auto* cone = As<Cone>(face.surface);
  if (!cone) return;
  int tip = -1;
  for (const Net::Edge& edge : net.edges)
    for (const int vertex : {edge.start, edge.end})
      if (vertex >= 0 && gone.contains(edge.tag) && SamePoint(net.vertices[vertex].point, cone->Apex())) tip = vertex;
  if (tip < 0) return;
  for (const Net::Loop& loop : face.loops)
    for (const Net::Fin& fin : loop.fins)
      if (StartOf(net, fin) == tip) return;
  face.loops.push_back({.vertex = tip});
}

void DropVertexOf(int ring) {
  Model& model = TheModel();
  // Read before the ends are let go, and erased only when no end refers to it any more. The ring
  // is left as a closed edge without vertices.
  const int vertex = model.Get<Edge>(ring).ends[0].vertex;
  LinkEnd(ring, 0, 0), LinkEnd(ring, 1, 0);
  EraseVertex(vertex);
  FitInterval(model, ring);
}

void DropVertex(int vertex, std::vector<Event>& events) {
  const Model& model = TheModel();
  const Vertex& record = model.Get<Vertex>(vertex);
  // Both edges are noted first, since the merge changes the record they come from.
  const int a = EdgeOf(record.firstEnd), b = EdgeOf(record.lastEnd);
  if (a == b) {
    DropVertexOf(a);
  } else {
    // The lower tag survives: of edges 31 and 12, 12 is kept and the event names both.
    const int kept = std::min(a, b), gone = std::max(a, b);
    MergeEdges(vertex, kept);
    events.push_back({EventKind::Merged, {kept, gone}, {kept}});
  }
  events.push_back({EventKind::Deleted, {vertex}, {}});
}

}  // namespace

bool IsRedundantVertex(int vertex) {
  const Model& model = TheModel();
  const Vertex& record = model.Get<Vertex>(vertex);
  const EdgeEnd a = record.firstEnd, b = record.lastEnd;
  // Passes only with exactly two ends: with none or one the first and last end are equal, and with
  // three or more another end follows the first.
  if (a == b || model.Get<Edge>(EdgeOf(a)).ends[SideOf(a)].next != b) return false;
  const CurvePtr &curve = CurveOf(model, model.Get<Edge>(EdgeOf(a))),
                 &other = CurveOf(model, model.Get<Edge>(EdgeOf(b)));
  if (!curve || !other) return false;
  // Wires keep a vertex also where a circle closes.
  if (EdgeOf(a) == EdgeOf(b)) return curve->Parameters().periodic && model.Get<Edge>(EdgeOf(a)).firstFin;
  // On a common curve the ways out must be opposed; if they point the same way, the edges lie over
  // each other instead of going on.
  return (curve == other || Coincident(*curve, *other)) && Dot(WayOut(model, a), WayOut(model, b)) < 0 &&
         HaveSameFaces(model, a, b) && FitsOneCurve(model, a, b, vertex);
}

bool IsRedundantEdge(int edge) {
  const Model& model = TheModel();
  const Sides sides = SidesOf(model, edge);
  if (sides.count != 2) return false;
  const Fin &first = model.Get<Fin>(sides.fins[0]), &second = model.Get<Fin>(sides.fins[1]);
  // Along an edge between two faces the fins run in opposite directions.
  if (first.forward == second.forward) return false;
  const Face &a = model.Get<Face>(FaceOf(model, first)), &b = model.Get<Face>(FaceOf(model, second));
  // With the same face on both sides the surface does not matter. Whether that face stays in one
  // piece without the edge is found out by MergeFaces.
  if (&a == &b) return true;
  const SurfacePtr &surface = SurfaceOf(model, a), &other = SurfaceOf(model, b);
  if (!surface || !other) return false;
  const Facing facing = surface == other ? Facing::Same : Coincident(*surface, *other);
  // Both faces must look to the same side. If the surfaces face opposite ways, the forward flags
  // have to differ to make up for it; two forward faces would then look away from each other.
  return facing != Facing::No && (facing == Facing::Same) == (a.forward == b.forward);
}

// Judges the model as it stands, so a vertex that becomes redundant only once an edge is gone is
// not reported.
std::vector<int> FindRedundant(std::span<const int> topols, bool bounds) {
  const Model& model = TheModel();
  UniqueTags told;
  std::vector<int> found;
  const auto ask = [&](int tag) {
    if (!told.Add(tag)) return;
    if (model.Find<Vertex>(tag) ? IsRedundantVertex(tag) : IsRedundantEdge(tag)) found.push_back(tag);
  };
  const auto askEdge = [&](int edge) {
    ask(edge);
    if (!bounds) return;
    for (const Edge::End& end : model.Get<Edge>(edge).ends)
      if (end.vertex) ask(end.vertex);
  };
  for (const int tag : topols) {
    if (model.Find<Vertex>(tag)) {
      ask(tag);
    } else if (model.Find<Edge>(tag)) {
      askEdge(tag);
    } else if (const Body* body = model.Find<Body>(tag)) {
      for (const int edge : Items(model, kEdges, *body)) ask(edge);
      for (const int vertex : Items(model, kVertices, *body)) ask(vertex);
    } else {
      const Face& face = model.Get<Face>(tag);
      // A face itself is never redundant; it counts only for the edges and vertices round it.
      if (!bounds) continue;
      for (const int loop : Items(model, kLoops, face))
        for (const int fin : FinsIn(model, model.Get<Loop>(loop))) askEdge(model.Get<Fin>(fin).edge);
    }
  }
  return found;
}

std::vector<int> MergeFaces(std::span<const int> edges, std::vector<Event>& events) {
  const Model& model = TheModel();
  // Faces that become one, each group with the edges between them.
  std::map<int, int> leaders;
  // A face not seen before becomes its own leader. The higher leader is put under the lower one:
  // after the pairs 7 and 9, then 9 and 4, the chain runs from 9 over 7 to 4, and all three are
  // led by 4.
  const auto leaderOf = [&](int face) {
    while (leaders.emplace(face, face).first->second != face) face = leaders[face];
    return face;
  };
  std::vector<std::pair<int, int>> between;  // edge and one of its faces
  // The set drops edges given twice and fixes the order.
  for (const int edge : std::set<int>(edges.begin(), edges.end())) {
    if (!IsRedundantEdge(edge)) continue;
    const Sides sides = SidesOf(model, edge);
    const int a = leaderOf(FaceOf(model, model.Get<Fin>(sides.fins[0])));
    const int b = leaderOf(FaceOf(model, model.Get<Fin>(sides.fins[1])));
    leaders[std::max(a, b)] = std::min(a, b);
    between.push_back({edge, a});
  }
  std::map<int, std::set<int>> groups, inner;
  for (const auto& [face, above] : leaders) groups[leaderOf(face)].insert(face);
  // The face noted with an edge may have come under another leader since, so it is looked up
  // again.
  for (const auto& [edge, face] : between) inner[leaderOf(face)].insert(edge);

  std::vector<int> gone;
  for (const auto& [leader, faces] : groups) {
    Net net = ReadNet(std::vector<int>(faces.begin(), faces.end()));
    const std::size_t count = faces.size();
    std::size_t kept = 0;
    double largest = -1;
    for (std::size_t i = 0; i < count; ++i) {
      const double area = AreaOf(PatchOf(net, static_cast<int>(i))).amount;
      // The largest face takes in the others. The margin keeps the earlier one when areas are
      // equal but for rounding.
      if (area > largest + kLinear) largest = area, kept = i;
    }
    std::swap(net.faces[0], net.faces[kept]);
    for (std::size_t i = 1; i < count; ++i) {
      Net::Face& other = net.faces[i];
      net.faces[0].from.push_back(other.tag);
      for (Net::Loop& loop : other.loops) net.faces[0].loops.push_back(std::move(loop));
    }
    net.faces.erase(net.faces.begin() + 1, net.faces.begin() + static_cast<std::ptrdiff_t>(count));
    // Both fins of an inner edge drop out and the others form new loops: two four-sided faces with
    // one common edge have 8 fins, of which 6 remain in a single loop.
    std::vector<Net::Fin> fins;
    for (const Net::Loop& loop : net.faces[0].loops)
      for (const Net::Fin& fin : loop.fins)
        if (!inner[leader].contains(net.edges[fin.edge].tag)) fins.push_back(fin);
    const std::size_t before = net.faces.size();
    Reloop(net, 0, fins);
    // More faces than before mean that the rest does not bound a single face. So far only the net
    // was changed, and the group is passed over.
    if (net.faces.size() != before) continue;
    KeepTip(net, inner[leader]);
    const NetResult result = CommitNet(net);
    if (!result) continue;
    gone.insert(gone.end(), inner[leader].begin(), inner[leader].end());
    for (const Event& event : result.events)
      if (event.kind == EventKind::Merged || event.kind == EventKind::Deleted) events.push_back(event);
  }
  // Holds only edges of groups that were committed, which may be fewer than those asked for.
  return gone;
}

std::vector<Event> DeleteRedundant(std::span<const int> topols) {
  const Model& model = TheModel();
  std::set<int> faces, edges, vertices;
  for (const int tag : topols) {
    if (model.Find<Face>(tag)) {
      faces.insert(tag);
    } else if (model.Find<Edge>(tag)) {
      edges.insert(tag);
    } else {
      model.Get<Vertex>(tag);
      vertices.insert(tag);
    }
  }
  for (const int face : faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const int edge = model.Get<Fin>(fin).edge;
        for (const int other : FinsOn(model, model.Get<Edge>(edge))) {
          const int neighbour = FaceOf(model, model.Get<Fin>(other));
          // Of the given faces only edges between two different ones are gathered. An edge with
          // the same face on both sides has to be given itself.
          if (neighbour != face && faces.contains(neighbour)) edges.insert(edge);
        }
      }

  // The ends are collected before the merge, as the edges that lead to them may be gone
  // afterwards.
  std::vector<Event> events;
  for (const int edge : edges)
    if (IsRedundantEdge(edge))
      for (const Edge::End& end : model.Get<Edge>(edge).ends)
        if (end.vertex) vertices.insert(end.vertex);
  MergeFaces(std::vector<int>(edges.begin(), edges.end()), events);
  // A vertex may have gone with its edges, and the others are asked anew: where an edge met a
  // straight line from the side there were three ends, and only after the merge are there two.
  // Each drop can also change the edges at the next vertex.
  for (const int vertex : vertices)
    if (model.IsLive(vertex) && IsRedundantVertex(vertex)) DropVertex(vertex, events);
  return events;
}

}  // namespace kernel
