/*
 * Exchanges or takes away the geometry under a face, edge or vertex and keeps both sides of the
 * link in step: the field in the topology and the users in the geometry. Attaching first settles
 * which geometry will really be used, then unlinks the former one, links the new one and refits
 * the intervals of the edges concerned.
 */
#include "kernel/operations/Attach.h"

#include "kernel/model/Contents.h"
#include "kernel/topology/Relink.h"

namespace kernel {
namespace {

// The users are looked at after the item has left them: of two faces on one surface, the first to
// go leaves it in place, the second makes it an orphan.
template <class Item>
void LetGo(const Chain<Geometry, Item>& chain, int Item::*field, int item) {
  Model& model = TheModel();
  const int geometry = model.Get<Item>(item).*field;
  if (geometry == 0) return;
  Remove(model, chain, geometry, item);
  model.Modify<Item>(item).*field = 0;
  if (model.Get<Geometry>(geometry).users.first == 0) PlaceGeometry(geometry, 0);
}

// Ready to be carried by topology of the body.
int ReadyFor(int body, int geometry) {
  Model& model = TheModel();
  const Geometry& record = model.Get<Geometry>(geometry);
  const bool isFree = record.users.first == 0 && record.partition == model.Get<Body>(body).partition;
  if (isFree && record.body == body) {
    // It is about to gain a user, so it must leave the body's list of geometry without users.
    Remove(model, kFreeGeometry, body, geometry);
    return geometry;
  }
  if (isFree && record.body == 0) {
    PlaceGeometry(geometry, body);
    return geometry;
  }
  Geometry copy;
  copy.value = record.value;
  return CreateIn(body, std::move(copy));
}

}  // namespace

void DetachGeometry(int topol) {
  Model& model = TheModel();
  if (model.Find<Face>(topol)) return LetGo(kFacesOnSurface, &Face::surface, topol);
  if (model.Find<Edge>(topol)) return LetGo(kEdgesOnCurve, &Edge::curve, topol);
  const int point = model.Get<Vertex>(topol).point;
  if (point == 0) return;
  model.Modify<Vertex>(topol).point = 0;
  model.Edit<Geometry>(point).users = {};
  PlaceGeometry(point, 0);
}

int AttachCurve(int edge, int curve, Sense sense) {
  Model& model = TheModel();
  const int body = model.Get<Edge>(edge).body, former = model.Get<Edge>(edge).curve;
  // The curve it already has is in use, so ReadyFor would answer with a needless copy.
  const int own = former == curve ? curve : ReadyFor(body, curve);
  if (own != former) {
    if (former) LeaveGeometry(kEdgesOnCurve, former, edge);
    Append(model, kEdgesOnCurve, own, edge);
  }
  Edge& record = model.Modify<Edge>(edge);
  record.curve = own;
  record.forward = sense != Sense::Against;
  FitInterval(model, edge);
  // A fit to t0 = 5 and t1 = 2 shows that the edge runs against the curve.
  if (sense == Sense::Fitting && record.t0 > record.t1) {
    record.forward = false;
    FitInterval(model, edge);
  }
  return own;
}

int AttachPoint(int vertex, int point) {
  Model& model = TheModel();
  const int former = model.Get<Vertex>(vertex).point;
  if (former == point) return point;
  const int own = ReadyFor(model.Get<Vertex>(vertex).body, point);
  if (former) {
    LabelsDeleted(former);
    model.Erase(former);
  }
  // A point has one vertex at most, which is both first and last in the list.
  model.Edit<Geometry>(own).users = {vertex, vertex};
  model.Modify<Vertex>(vertex).point = own;
  for (const EdgeEnd end : EndsAt(model, model.Get<Vertex>(vertex))) FitInterval(model, EdgeOf(end));
  return own;
}

}  // namespace kernel
