// Ways through the records of topology, and their geometry.
#pragma once

#include <cstdlib>

#include "kernel/model/Lists.h"
#include "kernel/topology/Patch.h"

namespace kernel {

// Numbers one after the other until 0.
template <class Next>
class Trail {
 public:
  struct End {};
  struct Iterator {
    const Trail* trail;
    int at;
    int operator*() const { return at; }
    Iterator& operator++() { return at = trail->next_(at), *this; }
    bool operator!=(End) const { return at != 0; }
  };
  Trail(int first, Next next) : first_(first), next_(std::move(next)) {}
  Iterator begin() const { return {this, first_}; }
  End end() const { return {}; }

 private:
  int first_;
  Next next_;
};

// In loop order.
inline auto FinsIn(const Model& model, const Loop& loop) {
  return Trail(loop.firstFin, [&model, first = loop.firstFin](int fin) {
    const int next = model.Get<Fin>(fin).inLoop.next;
    return next == first ? 0 : next;
  });
}
// Those that run with the edge first.
inline auto FinsOn(const Model& model, const Edge& edge) {
  return Trail(edge.firstFin, [&model](int fin) { return model.Get<Fin>(fin).nextOnEdge; });
}

inline int EdgeOf(EdgeEnd end) { return std::abs(end); }
inline int SideOf(EdgeEnd end) { return end < 0; }  // 0: the edge starts here
inline auto EndsAt(const Model& model, const Vertex& vertex) {
  return Trail(vertex.firstEnd, [&model](EdgeEnd end) { return model.Get<Edge>(EdgeOf(end)).ends[SideOf(end)].next; });
}

inline int FaceOf(const Model& model, const Fin& fin) { return model.Get<Loop>(fin.loop).face; }

// Null for a face or an edge without geometry. Good until the geometry is written or erased.
inline const SurfacePtr kNoSurface;
inline const SurfacePtr& SurfaceOf(const Model& model, const Face& face) {
  return face.surface ? std::get<SurfacePtr>(model.Get<Geometry>(face.surface).value) : kNoSurface;
}
inline const CurvePtr kNoCurve;
inline const CurvePtr& CurveOf(const Model& model, const Edge& edge) {
  return edge.curve ? std::get<CurvePtr>(model.Get<Geometry>(edge.curve).value) : kNoCurve;
}
inline Vec3 PointOf(const Model& model, int vertex) {
  return std::get<Vec3>(model.Get<Geometry>(model.Get<Vertex>(vertex).point).value);
}

// Of a fin, or of an edge without one. Edges without a curve give no arc.
inline Arc ArcOf(const Model& model, int edge, bool forward = true) {
  const Edge& e = model.Get<Edge>(edge);
  return {CurveOf(model, e).get(), {e.t0, e.t1}, e.forward == forward, edge};
}
Patch PatchOf(const Model& model, int face);
// Without the holes of a plane: enough for questions of its extent.
Patch OutlineOf(const Model& model, int face);

int TypeOfLoop(const Model& model, int loop);  // BX::LoopType

// Sets an edge's interval by its vertices, at their nearest points when they lie off the curve. One that runs
// backwards (t0 > t1) tells that the vertices stand in the wrong order along the curve.
void FitInterval(Model& model, int edge);

}  // namespace kernel
