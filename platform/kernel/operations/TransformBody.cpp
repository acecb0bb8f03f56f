/*
 * Moves a whole body in place. TransformBody collects the content first, then transforms its
 * geometry and scales what is measured by length. A mirroring transform also swaps left and right,
 * so it then turns all loops and only after that puts the fins of each edge in order again.
 */
#include "kernel/operations/TransformBody.h"

#include <algorithm>

#include "kernel/topology/Walk.h"

namespace kernel {

namespace {

void TurnLoop(Model& model, int loop) {
  // Collected first, because swapping the links during the walk would lead it astray.
  std::vector<int> fins;
  for (const int fin : FinsIn(model, model.Get<Loop>(loop))) fins.push_back(fin);
  for (const int tag : fins) {
    Fin& fin = model.Edit<Fin>(tag);
    fin.forward = !fin.forward;
    std::swap(fin.inLoop.previous, fin.inLoop.next);
  }
}

// Those that run with the edge come first.
void OrderFins(Model& model, int edge) {
  std::vector<int> fins;
  for (const int fin : FinsOn(model, model.Get<Edge>(edge))) fins.push_back(fin);
  std::ranges::stable_partition(fins, [&](int fin) { return model.Get<Fin>(fin).forward; });
  // The 0 ends the chain, and is also the first fin of an edge that has none. Fins 11 against and
  // 12 along the edge give 12, 11, 0.
  fins.push_back(0);
  model.Edit<Edge>(edge).firstFin = fins.front();
  for (std::size_t i = 0; i + 1 < fins.size(); ++i) model.Edit<Fin>(fins[i]).nextOnEdge = fins[i + 1];
}

}  // namespace

GeometryValue Moved(const GeometryValue& value, const Transform& transform) {
  if (const Vec3* const point = std::get_if<Vec3>(&value)) return transform.Point(*point);
  if (const CurvePtr* const curve = std::get_if<CurvePtr>(&value)) return (*curve)->Transformed(transform);
  return std::get<SurfacePtr>(value)->Transformed(transform);
}

void TransformBody(int body, const Transform& transform) {
  Model& model = TheModel();
  const std::vector<int> content = ContentOf(model, body);
  if (transform.IsIdentity()) return;

  const double scale = transform.Scale();
  for (const int tag : content) {
    // A face holds no lengths of its own here, so it is only marked as changed.
    if (model.Find<Face>(tag)) {
      model.Touch(tag);
    } else if (model.Find<Vertex>(tag)) {
      model.Modify<Vertex>(tag).precision *= scale;
    } else if (model.Find<Geometry>(tag)) {
      Geometry& geometry = model.Modify<Geometry>(tag);
      geometry.value = Moved(geometry.value, transform);
    } else if (model.Find<Edge>(tag)) {
      Edge& edge = model.Modify<Edge>(tag);
      edge.precision *= scale;
      // Of all curves only lines are measured by length.
      if (As<Line>(CurveOf(model, edge))) edge.t0 *= scale, edge.t1 *= scale;
    }
  }
  if (!transform.Reflects()) return;
  for (const int tag : content) {
    if (model.Find<Loop>(tag)) TurnLoop(model, tag);
  }
  // Needs every loop turned, since the order depends on the new directions of all fins on the
  // edge.
  for (const int tag : content) {
    if (model.Find<Edge>(tag)) OrderFins(model, tag);
  }
}

}  // namespace kernel
