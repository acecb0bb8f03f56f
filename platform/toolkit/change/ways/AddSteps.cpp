// Where a face leaves a neighbour a new face comes between them.
#include <algorithm>

#include "kernel/topology/Net.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/placing/Rounding.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

bool AddThese(Case& change, const std::map<int, StepRule>& steps) {
  const Shape& shape = change.shape;
  const Around around(shape.before);
  Rounding rounding(shape.before);
  bool isAny = false;
  // The rims of a hole in a sheet go on over its bends.
  std::optional<std::vector<SheetHole>> holes;
  const auto isRim = [&](int face, int other) {
    if (!holes) {
      Shape whole = shape;
      holes = FindChangedHoles(whole);
    }
    return std::ranges::any_of(*holes, [&](const SheetHole& hole) {
      return !hole.partsPlates && hole.walls.contains(face) && !hole.walls.contains(other);
    });
  };
  for (const auto& [face, rule] : steps) {
    if (!shape.motions[face]) continue;
    const Transform& motion = *shape.motions[face];
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) {
        const Net::Edge& edge = shape.before.edges[fin.edge];
        const int other = around.sides[fin.edge].Other(face);
        if (other < 0 || other == face || change.task.blends.Has(other) || rule.exceptEdges.contains(edge.tag))
          continue;
        const Interval within{edge.t0, edge.t1};
        const Vec3 p = edge.curve->Point(within.Middle()), q = edge.curve->Point(within.low);
        const Vec3 way = motion.Point(p) - p, out = OutwardAt(shape.before.faces[face], p);
        const bool isShift = SamePoint(motion.Point(q) - q, way) && Length(way) > kLinear;
        if (!isShift || (rule.where == Steps::OnSmoothEdges && !IsSmooth(shape.before, around, fin.edge))) continue;
        if (LiesOn(*edge.curve->Transformed(motion), within, *shape.wished.faces[other].surface)) continue;
        // A bend that moves by itself has taken their edge along, to where it meets the face again.
        if (shape.motions[other] &&
            LiesOn(*edge.curve->Transformed(*shape.motions[other]), within, *shape.wished.faces[face].surface))
          continue;
        const SurfacePtr surface = MakeSwept(edge.curve, way);
        if (!surface || isRim(face, other)) continue;
        // It looks away from the face when that has risen, else over it.
        const Vec3 along = (edge.forward == fin.forward ? 1 : -1) * edge.curve->Tangent(within.Middle());
        const Vec3 inwards = Cross(out, along), normal = surface->Normal(surface->Nearest(p));
        rounding.AddStep(fin.edge, surface, (Dot(inwards, normal) < 0) == (Dot(way, out) > 0), face, way);
        isAny = true;
      }
  }
  Net stepped;
  return isAny && rounding.Run(stepped, shape.wished, shape.motions) && IsClosed(stepped) &&
         change.builder.Finish({std::move(stepped)}, {});
}

}  // namespace

bool AddSteps(Case& change) { return AddThese(change, change.task.steps); }

// There alone, whatever else the faces beside them are to do.
bool AddStepsAt(Case& change, const std::vector<int>& edges) {
  const Shape& shape = change.shape;
  const std::set<int> here(edges.begin(), edges.end());
  std::map<int, StepRule> steps;
  for (const int edge : edges) {
    const auto [face, other] = shape.Sides()[edge];
    steps[shape.IsChanged(face) ? face : other].where = Steps::OnAllEdges;
  }
  for (auto& [face, rule] : steps)
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const Net::Fin& fin : loop.fins)
        if (!here.contains(fin.edge)) rule.exceptEdges.insert(shape.before.edges[fin.edge].tag);
  return AddThese(change, steps);
}

}  // namespace toolkit
