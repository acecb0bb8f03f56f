/*
 * Wraps the kernel's surface calls: evaluation, parameter ranges, intersections, and the making
 * and reading of swept, offset and other derived surfaces. Answers land in local kernel structs
 * and are converted only once the kernel reports Ok, so a call that returns false leaves the
 * caller's outputs as they were; SurfacesIntersect is the exception, as it empties its output
 * first. The creating methods signal failure through the tag instead: they start from 0 and return
 * whatever the kernel has put there.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

namespace {

// Position and derivatives up to the order in the kernel's triangular arrangement.
size_t CountValues(int order) { return static_cast<size_t>(order + 1) * (order + 2) / 2; }

BX_UV_s FromUV(const UV& uv) { return {uv.u, uv.v}; }

// The fields are filled by position: both lows come first, then both highs, not the u pair and
// then the v pair.
BX_UVBOX_s FromUVBox(const UVBox& box) { return {box.uLow, box.vLow, box.uHigh, box.vHigh}; }

}  // namespace

// Evaluation.

bool BXUtils::SurfaceEvaluateAtUV(KernelTag surface, const UV& uv, Vec& position, Dir* normal) {
  BX_VECTOR_s at;
  BX_VECTOR_s up;
  // The normal is asked for only when the caller wants it. Without it, up is never written, so it
  // must not be read outside the check below.
  const int error = normal ? BX_SURF_eval_with_normal(surface, FromUV(uv), 0, 0, 1, &at, &up)
                           : BX_SURF_eval(surface, FromUV(uv), 0, 0, 1, &at);
  if (error != BX::Error::Ok) return false;
  position = ToVec(at);
  if (normal) *normal = ToDir(up);
  return true;
}

bool BXUtils::SurfaceEvaluate(KernelTag surface, const UV& uv, int order, std::vector<Vec>& values) {
  // The kernel writes straight into this buffer, so it must have its full size beforehand. Order 2
  // needs 3 * 4 / 2 = 6 entries: the position, two first derivatives and three second ones. Order
  // 0 needs just one.
  std::vector<BX_VECTOR_s> evaluated(CountValues(order));
  if (BX_SURF_eval(surface, FromUV(uv), order, order, 1, evaluated.data()) != BX::Error::Ok) return false;
  values = ToVecs(evaluated);
  return true;
}

bool BXUtils::SurfaceEvaluateHanded(KernelTag surface, const UV& uv, int order, bool uFromAbove, bool vFromAbove,
                                    std::vector<Vec>& values) {
  // The two directions choose their side independently, which matters where derivatives jump
  // across a parameter line: the values then belong to the side asked for.
  const int uHand = uFromAbove ? BX::Hand::Above : BX::Hand::Below;
  const int vHand = vFromAbove ? BX::Hand::Above : BX::Hand::Below;
  std::vector<BX_VECTOR_s> evaluated(CountValues(order));
  if (BX_SURF_eval_handed(surface, FromUV(uv), order, order, 1, uHand, vHand, evaluated.data()) != BX::Error::Ok) {
    return false;
  }
  values = ToVecs(evaluated);
  return true;
}

bool BXUtils::SurfaceEvaluateCorners(KernelTag surface, const UVBox& box, std::vector<Vec>& positions) {
  // Collected apart, so that positions is replaced only when all four evaluations succeed. The
  // order is (uLow, vLow), (uLow, vHigh), (uHigh, vLow), (uHigh, vHigh): v changes fastest.
  std::vector<Vec> corners;
  for (const double u : {box.uLow, box.uHigh}) {
    for (const double v : {box.vLow, box.vHigh}) {
      Vec position;
      if (!SurfaceEvaluateAtUV(surface, {u, v}, position)) return false;
      corners.push_back(position);
    }
  }
  positions = std::move(corners);
  return true;
}

// Parameters.

bool BXUtils::SurfaceGetParams(KernelTag surface, Interval& u, Interval& v, bool& uPeriodic, bool& vPeriodic) {
  // The kernel fills two entries, u at index 0 and v at index 1.
  BX_PARAM_sf_s params[2];
  if (BX_SURF_ask_params(surface, params) != BX::Error::Ok) return false;
  u = ToInterval(params[0].range);
  v = ToInterval(params[1].range);
  // Whatever the kernel answers other than No counts as periodic.
  uPeriodic = params[0].periodic != BX::Periodic::No;
  vPeriodic = params[1].periodic != BX::Periodic::No;
  return true;
}

bool BXUtils::SurfaceParameteriseVector(KernelTag surface, const Vec& position, double* u, double* v) {
  const BX_VECTOR_s at = FromVec(position);
  BX_UV_s uv;
  if (BX_SURF_parameterise_vector(surface, &at, &uv) != BX::Error::Ok) return false;
  // Either pointer may be null when only one parameter is of interest.
  if (u) *u = uv.u;
  if (v) *v = uv.v;
  return true;
}

bool BXUtils::SurfaceGetUVBox(KernelTag surface, UVBox& box) {
  BX_UVBOX_s answer;
  if (BX_SURF_ask_uvbox(surface, &answer) != BX::Error::Ok) return false;
  box = {answer.uLow, answer.vLow, answer.uHigh, answer.vHigh};
  return true;
}

bool BXUtils::SurfaceGetSamplePoints(KernelTag surface, std::vector<Vec>& positions) {
  UVBox box;
  // The samples are the corners of the surface's own parameter box. The box has to be read first,
  // and a failure there skips the evaluation.
  return SurfaceGetUVBox(surface, box) && SurfaceEvaluateCorners(surface, box, positions);
}

SurfaceDiscontinuities BXUtils::SurfaceGetDiscontinuities(KernelTag surface) {
  SurfaceDiscontinuities found;
  const EntityClass entityClass = EntityGetClass(surface);
  // Offset and blend surfaces are never searched: they come back with both lists empty, which here
  // does not mean that they were found to be smooth.
  if (entityClass == EntityClass::OffsetSurface || entityClass == EntityClass::BlendSurface) return found;
  KernelArray<double> parameters;
  KernelArray<int> directions;
  KernelArray<int> kinds;
  BX_SURF_find_discontinuity(surface, nullptr, &parameters.count, &parameters.array, &directions.array, &kinds.array);
  // The arrays run in step: entry i of directions tells which parameter the value i belongs to. A
  // break at u = 0.5 goes into found.u, and one in a direction other than U into found.v.
  for (int i = 0; i < parameters.count; ++i) {
    (directions[i] == BX::ParamDirection::U ? found.u : found.v).push_back(parameters[i]);
  }
  return found;
}

// What lies on a surface or cuts it.

KernelTags BXUtils::SurfaceGetFaces(KernelTag surface) { return AskList(BX_SURF_ask_faces, surface); }

bool BXUtils::SurfacesIntersect(KernelTag first, KernelTag second, SurfaceIntersections& intersections) {
  KernelArray<int> curves;
  KernelArray<BX_INTERVAL_s> intervals;
  KernelArray<int> kinds;
  KernelArray<BX_VECTOR_s> points;
  // Emptied before the kernel is asked, so a failed call leaves no results of an earlier one
  // behind.
  intersections = {};
  if (BX_SURF_intersect_surf(first, second, nullptr, &curves.count, &curves.array, &intervals.array, &kinds.array,
                             &points.count, &points.array) != BX::Error::Ok) {
    return false;
  }
  // Interval i bounds the useful part of curve i, so the two are stored together.
  for (int i = 0; i < curves.count; ++i) intersections.curves.push_back({curves[i], ToInterval(intervals[i])});
  intersections.points = ToVecs(points);
  return true;
}

bool BXUtils::SurfaceIntersectCurve(KernelTag curve, KernelTag surface, const Interval& interval,
                                    std::vector<Vec>& points, std::vector<UV>& parameters) {
  KernelArray<BX_VECTOR_s> found;
  KernelArray<BX_UV_s> onSurface;
  KernelArray<double> onCurve;
  KernelArray<int> kinds;
  // The kernel takes the surface first and the curve second, the reverse of this method's own
  // parameters. Both are plain tags, so the compiler would not notice a swap.
  if (BX_SURF_intersect_curve(surface, curve, FromInterval(interval), nullptr, &found.count, &found.array,
                              &onSurface.array, &onCurve.array, &kinds.array) != BX::Error::Ok) {
    return false;
  }
  points = ToVecs(found);
  parameters.clear();
  // Rebuilt in the order of the points: parameters[i] is the place on the surface of points[i].
  // The parameters on the curve are not passed on.
  for (int i = 0; i < found.count; ++i) parameters.push_back({onSurface[i].u, onSurface[i].v});
  return true;
}

bool BXUtils::SurfaceFindNonAlignedBox(KernelTag surface, const UVBox* bounds, NonAlignedBox& box) {
  UVBox whole;
  // The whole parameter box is read only when the caller gives no bounds, so that failure can
  // arise only then.
  if (!bounds && !SurfaceGetUVBox(surface, whole)) return false;
  BX_VECTOR_s centre;
  BX_VECTOR_s axes[3];
  double extents[3];
  if (BX_SURF_find_non_aligned_box(surface, FromUVBox(bounds ? *bounds : whole), &centre, axes, extents, nullptr) !=
      BX::Error::Ok) {
    return false;
  }
  // Extent i belongs to axis i; reorder one and the other must follow.
  box = {ToVec(centre), {ToDir(axes[0]), ToDir(axes[1]), ToDir(axes[2])}, {extents[0], extents[1], extents[2]}};
  return true;
}

// Surfaces made from others.

bool BXUtils::SpunSurfaceGetAxis(KernelTag surface, Vec& location, Dir& axis) {
  BX_SPUN_sf_s spun;
  if (BX_SPUN_ask(surface, &spun) != BX::Error::Ok) return false;
  location = ToVec(spun.location);
  axis = ToDir(spun.axis);
  return true;
}

KernelTag BXUtils::SweptSurfaceCreate(KernelTag profile, const Dir& direction) {
  const BX_SWEPT_sf_s swept = {profile, FromVec(direction)};
  KernelTag surface = 0;
  BX_SWEPT_create(&swept, &surface);
  return surface;
}

bool BXUtils::SweptSurfaceGetData(KernelTag surface, Dir& direction, KernelTag& profile) {
  BX_SWEPT_sf_s swept;
  if (BX_SWEPT_ask(surface, &swept) != BX::Error::Ok) return false;
  direction = ToDir(swept.direction);
  profile = swept.curve;
  return true;
}

bool BXUtils::OffsetSurfaceGetData(KernelTag surface, KernelTag& underlying, double* offset) {
  BX_OFFSET_sf_s definition;
  if (BX_OFFSET_ask(surface, &definition) != BX::Error::Ok) return false;
  underlying = definition.surface;
  if (offset) *offset = definition.offset;
  return true;
}

KernelTag BXUtils::OffsetSurfaceCreate(KernelTag faceOrSurface, double distance) {
  BX_OFFSET_sf_s definition;
  const EntityClass entityClass = EntityGetGeometryDefinition(faceOrSurface, &definition.surface);
  // An offset of an offset is made from the surface underneath, so offsets do not pile up. With an
  // input already offset by 2 and a distance of 3, the definition becomes the underlying surface
  // with 2 + 3 = 5. The tag can be both argument and answer here because the method takes its
  // surface by value.
  if (entityClass == EntityClass::OffsetSurface &&
      !OffsetSurfaceGetData(definition.surface, definition.surface, &definition.offset)) {
    return 0;
  }
  definition.offset += distance;
  KernelTag surface = 0;
  BX_OFFSET_create(&definition, &surface);
  return surface;
}

std::vector<double> BXUtils::BlendsfGetData(KernelTag surface) {
  BX_BLENDSF_sf_s blend;
  if (BX_BLENDSF_ask(surface, &blend) != BX::Error::Ok) return {};
  // The result holds exactly two radii, or nothing when the kernel cannot read the surface as a
  // blend, so test for empty before indexing.
  return {blend.radii, blend.radii + 2};
}

}  // namespace VOVERAD019
