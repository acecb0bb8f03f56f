/*
 * Answers the constraint library's questions about swept and parametric surfaces by asking the
 * geometry kernel. The path leads from the node pointer g to a GeometryBase and its kernel tag,
 * and for a sweep on to the profile curve. Positions, derivatives and directions are turned into
 * assembly coordinates before they are written, while parameters stay as the kernel has them.
 * Where the kernel gives no data, the evaluators write nothing. The counting callbacks tell how
 * much room the matching value callbacks need.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "solver/dimsys/DimSys3DCallbacks.h"
#include "solver/dimsys/DimSys3DUtils.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019::callbacks {
namespace {

// g must come from ToApplication for a GeometryBase. It goes back through Node*, the type it was
// stored as, because a direct cast from void* could give a wrong address.
const GeometryBase& GeometryOf(void* g) { return *static_cast<GeometryBase*>(DimSys3DUtils::ToNode(g)); }

void Write(const Vec& v, double out[3]) {
  if (out) std::ranges::copy(std::array{v.x, v.y, v.z}, out);
}

// A position and derivatives there, as the kernel gives them, in the assembly.
std::vector<Vec> InAssembly(void* g, std::vector<Vec> values) {
  const Xform* x = GeometryOf(g).GetXform();
  if (!x) return values;
  // Derivatives turn but do not shift, so the translation is added to values[0] alone. With a
  // quarter turn from x to y and a shift of (10, 0, 0), a position (1, 0, 0) becomes (10, 1, 0),
  // and a derivative (1, 0, 0) becomes (0, 1, 0).
  for (Vec& value : values) value = x->rotation * value;
  values[0] = values[0] + x->translation;
  return values;
}

// The curve that a swept surface moves along its direction; 0 when it has none.
KernelTag ProfileOf(BXUtils& kernel, void* g, Dir* direction = nullptr) {
  Dir along;
  KernelTag profile = 0;
  if (!kernel.SweptSurfaceGetData(GeometryOf(g).GetFrustumGeomTag(), along, profile)) return 0;
  if (direction) {
    const Xform* x = GeometryOf(g).GetXform();
    *direction = x ? *x * along : along;
  }
  return profile;
}

void WriteCurve(void* g, const std::vector<Vec>& told, double position[3], double first[3], double second[3]) {
  const std::vector<Vec> values = InAssembly(g, told);
  Write(values[0], position);
  Write(values[1], first);
  Write(values[2], second);
}

// The kernel gives P, Pu, Puu, Pv, Puv, Pvv.
void WriteSurface(void* g, const std::vector<Vec>& told, double position[3], double u[3], double v[3], double uu[3],
                  double uv[3], double vv[3]) {
  const std::vector<Vec> values = InAssembly(g, told);
  Write(values[0], position);
  Write(values[1], u);
  // Puu stands before Pv in the kernel's list, so places 2 and 3 cross on the way to the
  // arguments.
  Write(values[3], v);
  Write(values[2], uu);
  Write(values[4], uv);
  Write(values[5], vv);
}

}  // namespace

int sweep_limits(double* start, double* end, void* g) {
  BXUtils kernel;
  Interval range;
  bool isPeriodic = false;
  const KernelTag profile = ProfileOf(kernel, g);
  // Without a profile or its range the answer is 1, as for a curve that is not periodic, and start
  // and end stay as they were.
  if (!profile || !kernel.CurveGetParam(profile, range, &isPeriodic)) return 1;
  if (start) *start = range.low;
  if (end) *end = range.high;
  return isPeriodic ? 0 : 1;
}

void sweep_evaluator(double position[3], double first[3], double second[3], void* g, double t) {
  BXUtils kernel;
  std::vector<Vec> values;
  const KernelTag profile = ProfileOf(kernel, g);
  if (profile && kernel.CurveEvaluate(profile, t, 2, values)) WriteCurve(g, values, position, first, second);
}

void sweep_direction(double direction[3], void* g) {
  BXUtils kernel;
  Dir along;
  if (ProfileOf(kernel, g, &along)) Write(along, direction);
}

int sweep_n_discons(void* g) {
  BXUtils kernel;
  const KernelTag profile = ProfileOf(kernel, g);
  return profile ? static_cast<int>(kernel.CurveGetDiscontinuities(profile).size()) : 0;
}

// The array must have room for as many values as sweep_n_discons counts.
void sweep_discon_values(void* g, double* values) {
  BXUtils kernel;
  if (const KernelTag profile = ProfileOf(kernel, g))
    std::ranges::copy(kernel.CurveGetDiscontinuities(profile), values);
}

// The unnamed number is ignored, since t alone places the point; side chooses the hand of the
// evaluation, with 0 passed on as false.
void sweep_discon_data(double position[3], double first[3], double second[3], void* g, int, double t, int side) {
  BXUtils kernel;
  std::vector<Vec> values;
  const KernelTag profile = ProfileOf(kernel, g);
  if (profile && kernel.CurveEvaluateHanded(profile, t, 2, side != 0, values))
    WriteCurve(g, values, position, first, second);
}

// The types are 0 for periodic and 1 for not, as in sweep_limits, but here the pointers must not
// be null.
void parametric_surface_limits(int* typeU, double* startU, double* endU, int* typeV, double* startV, double* endV,
                               void* g) {
  Interval u, v;
  bool isPeriodicU = false, isPeriodicV = false;
  if (!BXUtils().SurfaceGetParams(GeometryOf(g).GetFrustumGeomTag(), u, v, isPeriodicU, isPeriodicV)) return;
  *typeU = isPeriodicU ? 0 : 1;
  *startU = u.low;
  *endU = u.high;
  *typeV = isPeriodicV ? 0 : 1;
  *startV = v.low;
  *endV = v.high;
}

void parametric_surface_evaluator(double position[3], double u[3], double v[3], double uu[3], double uv[3],
                                  double vv[3], void* g, double parameterU, double parameterV) {
  // Order 2 makes the kernel give the six values, up to the second derivatives, that WriteSurface
  // reads.
  std::vector<Vec> values;
  if (BXUtils().SurfaceEvaluate(GeometryOf(g).GetFrustumGeomTag(), {parameterU, parameterV}, 2, values))
    WriteSurface(g, values, position, u, v, uu, uv, vv);
}

void psurf_n_discons(void* g, int* countU, int* countV) {
  const SurfaceDiscontinuities at = BXUtils().SurfaceGetDiscontinuities(GeometryOf(g).GetFrustumGeomTag());
  *countU = static_cast<int>(at.u.size());
  *countV = static_cast<int>(at.v.size());
}

void psurf_discon_values(void* g, double* valuesU, double* valuesV) {
  const SurfaceDiscontinuities at = BXUtils().SurfaceGetDiscontinuities(GeometryOf(g).GetFrustumGeomTag());
  std::ranges::copy(at.u, valuesU);
  std::ranges::copy(at.v, valuesV);
}

void psurf_discon_data(double position[3], double u[3], double v[3], double uu[3], double uv[3], double vv[3], void* g,
                       int, int, double parameterU, double parameterV, int sideU, int sideV) {
  std::vector<Vec> values;
  if (BXUtils().SurfaceEvaluateHanded(GeometryOf(g).GetFrustumGeomTag(), {parameterU, parameterV}, 2, sideU != 0,
                                      sideV != 0, values))
    WriteSurface(g, values, position, u, v, uu, uv, vv);
}

}  // namespace VOVERAD019::callbacks
