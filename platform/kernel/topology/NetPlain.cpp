#include <map>

#include "kernel/topology/Net.h"

namespace kernel {
namespace {

// Whether an item, or what it comes from, has such a record in the model.
template <class Record, class Item, class Test>
bool HasRecord(const Item& item, const Test& test) {
  const auto isSuch = [&](int tag) {
    const Record* record = tag ? TheModel().Find<Record>(tag) : nullptr;
    return record && test(*record);
  };
  return isSuch(item.tag) || std::ranges::any_of(item.from, isSuch);
}

}  // namespace

PlainForms::PlainForms(const Net& net, Whose whose) {
  const Model& model = TheModel();
  const auto isFree = [](const SurfacePtr& surface) { return surface && surface->Class() >= BX_CLASS_bsurf; };
  const auto staysFace = [&](const Face& face) { return whose == New && isFree(SurfaceOf(model, face)); };
  const auto staysEdge = [&](const Edge& edge) {
    if (whose == New) return As<BCurve>(CurveOf(model, edge)) != nullptr;
    return HasLabels(edge) || (edge.curve && HasLabels(model.Get<Geometry>(edge.curve)));
  };
  // In wires and sheets lie the curves that somebody has drawn, and what was swept from them.
  const bool isSolid = (net.body ? model.Get<Body>(net.body).type : net.type) == BX::BodyType::Solid;
  std::map<SurfacePtr, PlainSurface> found;  // faces on one surface stay on one
  for (std::size_t i = 0; i < net.faces.size(); ++i) {
    const SurfacePtr& surface = net.faces[i].surface;
    if (!isFree(surface) || (!isSolid && !As<BSurface>(surface)) || HasRecord<Face>(net.faces[i], staysFace)) continue;
    const auto [at, isNew] = found.try_emplace(surface);
    if (isNew) at->second = PlainSurfaceOf(*surface);
    if (at->second.surface) faces.push_back({int(i), at->second});
  }
  // Who has written a face of a sheet as a spline has not drawn its edges either.
  std::vector<char> isWritten(net.edges.size(), isSolid);
  for (const auto& [i, plain] : faces)
    for (const Net::Loop& loop : net.faces[i].loops)
      for (const Net::Fin& fin : loop.fins) isWritten[fin.edge] = true;
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    const auto* spline = As<BCurve>(net.edges[i].curve);
    if (!isWritten[i] || !spline || HasRecord<Edge>(net.edges[i], staysEdge)) continue;
    if (const auto plain = PlainPieceOf(*spline, IntervalOf(net.edges[i]))) edges.push_back({int(i), *plain});
  }
}

void PlainForms::PutInto(Net& net) const {
  for (const auto& [i, point] : vertices) net.vertices[i].point = point;
  for (const auto& [i, plain] : faces) {
    net.faces[i].surface = plain.surface;
    net.faces[i].forward = net.faces[i].forward != plain.isTurned;
  }
  for (const auto& [i, plain] : edges) {
    net.edges[i].curve = plain.curve;
    net.edges[i].t0 = plain.interval.low, net.edges[i].t1 = plain.interval.high;
  }
}

}  // namespace kernel
