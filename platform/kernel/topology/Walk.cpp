/*
 * Turns the linked records of a face into a patch of surface and arcs, and works out from geometry
 * what a loop is and which part of its curve an edge covers. The patch borrows its surface and
 * curves by plain pointer, so it must not outlive a change to that geometry.
 */
#include "kernel/topology/Walk.h"

#include "kernel/topology/Measure.h"

namespace kernel {
namespace {

// The loop gets its entry even when none of its edges has a curve, so a patch may hold an empty
// loop.
void AddLoop(const Model& model, int loop, Patch& patch) {
  std::vector<Arc>& arcs = patch.loops.emplace_back();
  for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
    const Fin& record = model.Get<Fin>(fin);
    const Arc arc = ArcOf(model, record.edge, record.forward);
    if (arc.curve) arcs.push_back(arc);
  }
}

}  // namespace

Patch PatchOf(const Model& model, int face) {
  const Face& record = model.Get<Face>(face);
  Patch patch{SurfaceOf(model, record).get(), record.forward, {}};
  for (const int loop : Items(model, kLoops, record)) AddLoop(model, loop, patch);
  return patch;
}

Patch OutlineOf(const Model& model, int face) {
  const Face& record = model.Get<Face>(face);
  const SurfacePtr& surface = SurfaceOf(model, record);
  // A hole cannot widen a plane face, but on other surfaces each loop may bear on the extent, so
  // those keep them all.
  if (!surface || surface->Class() != BX_CLASS_plane || !record.loops.first) return PatchOf(model, face);
  // The outer loop comes first.
  Patch patch{surface.get(), record.forward, {}};
  AddLoop(model, record.loops.first, patch);
  return patch;
}

int TypeOfLoop(const Model& model, int loop) {
  const int face = model.Get<Loop>(loop).face;
  const Face& record = model.Get<Face>(face);
  Patch patch{SurfaceOf(model, record).get(), record.forward, {}};
  if (!patch.surface) return BX::LoopType::Unclear;
  const bool isOnly = record.loops.first == record.loops.last;
  // As of most faces.
  const int fin = model.Get<Loop>(loop).firstFin;
  // The only loop of a plane face must be its outer one, which saves measuring it.
  if (isOnly && fin && model.Get<Edge>(model.Get<Fin>(fin).edge).curve && As<Plane>(patch.surface))
    return BX::LoopType::Outer;
  AddLoop(model, loop, patch);
  return LoopTypeOf(patch, patch.loops[0], isOnly);
}

void FitInterval(Model& model, int edge) {
  Edge& record = model.Modify<Edge>(edge);
  const CurvePtr curve = CurveOf(model, record);
  if (!curve) return;
  const Range range = curve->Parameters();
  const int start = record.ends[0].vertex, end = record.ends[1].vertex;
  // Round a bounded curve that closes there is no way but the whole one.
  if (start == end && std::isfinite(range.Length()) && (start == 0 || !range.periodic)) {
    record.t0 = range.low, record.t1 = range.high;
    return;
  }
  // Without points to go by, the interval stays as it was.
  if (!start || !model.Get<Vertex>(start).point || !model.Get<Vertex>(end).point) return;
  const auto at = [&](int side) { return curve->Nearest(PointOf(model, record.ends[side].vertex)); };
  // For an edge that runs against its curve the ends are swapped, so that t0 belongs to the vertex
  // met first along the curve.
  record.t0 = at(!record.forward), record.t1 = at(record.forward);
  // The way may lead across the seam: with a period of 6.28, ends at 5 and 1 become 5 to 7.28. A
  // single vertex at 2 gives the full turn, 2 to 8.28.
  if (range.periodic && record.t1 - record.t0 < kAngular) record.t1 += range.Length();
}

}  // namespace kernel
