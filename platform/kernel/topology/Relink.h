// Single changes of the links between records. Whoever joins or parts edges or faces with them calls RenewShells when
// all is done.
#pragma once

#include "kernel/model/Labels.h"
#include "kernel/topology/Walk.h"

namespace kernel {

template <class Record>
int CreateIn(int body, Record record) {
  Model& model = TheModel();
  record.ident = model.Edit<Body>(body).nextIdent++;
  return model.Create(model.Get<Body>(body).partition, body, std::move(record));
}
int CreateVertex(int body, const Vec3& point);

// An end of an edge goes to another vertex; 0: to none.
void LinkEnd(int edge, int side, int vertex);

// A fin takes its place on its edge: those that run with the edge come first. Then it is let go.
void HookFin(int fin);
void UnhookFin(int fin);

// Geometry that nothing uses any more goes.
template <class Item>
void LeaveGeometry(const Chain<Geometry, Item>& chain, int geometry, int user) {
  Model& model = TheModel();
  Remove(model, chain, geometry, user);
  if (model.Get<Geometry>(geometry).users.first) return;
  LabelsDeleted(geometry);
  model.Erase(geometry);
}

// With their geometry and labels. No fin may be left on the edge, no edge at the vertex.
void EraseEdge(int edge);
void EraseVertex(int vertex);

}  // namespace kernel
