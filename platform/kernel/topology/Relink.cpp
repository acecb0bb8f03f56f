/*
 * Changes the chains that tie vertices to edge ends and edges to fins, and creates or erases the
 * records at their ends. The chain of ends at a vertex is linked both ways and that of fins on an
 * edge one way, so unhooking a fin has to search. An edge must have lost its fins before it is
 * erased, and a vertex its edges.
 */
#include "kernel/topology/Relink.h"

#include "kernel/model/Call.h"

namespace kernel {
namespace {

Edge::End& EditEnd(EdgeEnd end) { return TheModel().Edit<Edge>(EdgeOf(end)).ends[SideOf(end)]; }

void UnlinkEnd(int edge, int side) {
  Edge::End& end = TheModel().Edit<Edge>(edge).ends[side];
  if (end.vertex == 0) return;
  Vertex& vertex = TheModel().Edit<Vertex>(end.vertex);
  (end.previous ? EditEnd(end.previous).next : vertex.firstEnd) = end.next;
  (end.next ? EditEnd(end.next).previous : vertex.lastEnd) = end.previous;
  end = {};
}

}  // namespace

int CreateVertex(int body, const Vec3& point) {
  Model& model = TheModel();
  Geometry geometry;
  geometry.value = point;
  Vertex record;
  record.point = CreateIn(body, std::move(geometry));
  const int vertex = CreateIn(body, record);
  model.Edit<Geometry>(record.point).users = {vertex, vertex};
  Append(model, kVertices, body, vertex);
  return vertex;
}

void LinkEnd(int edge, int side, int vertex) {
  Model& model = TheModel();
  if (model.Get<Edge>(edge).ends[side].vertex == vertex) return;
  UnlinkEnd(edge, side);
  if (vertex == 0) return;
  Edge::End& end = model.Edit<Edge>(edge).ends[side];
  // The sign tells the side: edge 7 stands in the chain as 7 for its start and as -7 for its end,
  // so a closed edge can be at one vertex twice.
  const EdgeEnd own = side == 0 ? edge : -edge;
  Vertex& record = model.Edit<Vertex>(vertex);
  end = {vertex, record.lastEnd, 0};
  (record.lastEnd ? EditEnd(record.lastEnd).next : record.firstEnd) = own;
  record.lastEnd = own;
}

void HookFin(int fin) {
  Model& model = TheModel();
  const Fin& record = model.Get<Fin>(fin);
  int before = 0, next = model.Get<Edge>(record.edge).firstFin;
  // With two forward fins and a reversed one on the edge, a new forward fin becomes the third and
  // a new reversed one the last.
  while (next && (model.Get<Fin>(next).forward || !record.forward))
    before = next, next = model.Get<Fin>(next).nextOnEdge;
  model.Edit<Fin>(fin).nextOnEdge = next;
  (before ? model.Edit<Fin>(before).nextOnEdge : model.Edit<Edge>(record.edge).firstFin) = fin;
  model.Touch(record.edge);
}

void UnhookFin(int fin) {
  Model& model = TheModel();
  const Fin& record = model.Get<Fin>(fin);
  int before = 0;
  // The fin must be in the chain of its edge, as nothing else ends this search.
  for (int at = model.Get<Edge>(record.edge).firstFin; at != fin; at = model.Get<Fin>(at).nextOnEdge) before = at;
  (before ? model.Edit<Fin>(before).nextOnEdge : model.Edit<Edge>(record.edge).firstFin) = record.nextOnEdge;
  model.Touch(record.edge);
}

void EraseEdge(int edge) {
  Model& model = TheModel();
  Require(model.Get<Edge>(edge).firstFin == 0, BX::Error::CannotDo);
  LabelsDeleted(edge);
  LinkEnd(edge, 0, 0), LinkEnd(edge, 1, 0);
  // The curve goes only with its last user.
  if (const int curve = model.Get<Edge>(edge).curve) LeaveGeometry(kEdgesOnCurve, curve, edge);
  Remove(model, kEdges, model.Get<Edge>(edge).body, edge);
  model.Erase(edge);
}

void EraseVertex(int vertex) {
  Model& model = TheModel();
  Require(model.Get<Vertex>(vertex).firstEnd == 0, BX::Error::CannotDo);
  LabelsDeleted(vertex);
  if (const int point = model.Get<Vertex>(vertex).point) {
    LabelsDeleted(point);
    model.Erase(point);
  }
  Remove(model, kVertices, model.Get<Vertex>(vertex).body, vertex);
  model.Erase(vertex);
}

}  // namespace kernel
