/*
 * Reads, creates, compares, lists and cuts the kernel's B-curves, and reads its B-surfaces. The
 * data of a curve lies in two places: the kernel keeps degree, control points and knots, while
 * interpolation points and derivative conditions go into a label behind the attribute cache.
 * BcurveGetData joins the two into one BcurveDef, and BcurveCreate parts them again. Listing,
 * comparison and the plane test build on BcurveGetData; cutting works on the kernel's form alone,
 * so a piece carries no label.
 */
#include <algorithm>
#include <numeric>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/BcurveForm.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "common/StringHelpers.h"
#include "geometry/BcurveDef.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

// The listing of a B-curve for debug reports, a line for each thing it has.
class BcurveListing {
 public:
  BcurveListing(const BX_BCURVE_sf_s& form, const BcurveDef& definition) : form_(form), definition_(definition) {}

  std::string Write() {
    Add("    degree:  %u\n", form_.degree);
    Add("    is_rational:  %s\n", form_.rational ? "true" : "false");
    Add("    is_periodic:  %s\n", form_.periodic ? "true" : "false");
    Add("    is_closed:    %s\n", form_.closed ? "true" : "false");
    WriteInterpolationPoints();
    WriteControlPoints();
    WriteKnots();
    return text_;
  }

 private:
  template <class... Values>
  void Add(const char* format, Values... values) {
    text_ += FormatString(piece_, format, values...);
  }

  void WriteInterpolationPoints() {
    const std::vector<Vec>& points = definition_.interpolationPoints;
    if (points.empty()) return;
    Add("    interp_points[%u]:  \n", static_cast<unsigned>(points.size()));
    for (size_t i = 0; i < points.size(); ++i) {
      const auto& parameters = definition_.interpolationParameters;
      Add("    %18.16g:   %.16g    %.16g    %.16g", i < parameters.size() ? parameters[i] : 0, points[i].x, points[i].y,
          points[i].z);
      WriteConditions(static_cast<int>(i));
      Add("\n");
    }
  }

  void WriteControlPoints() {
    Add("    ctrl_points[%u]:  \n", form_.vertexCount);
    for (int i = 0; i < form_.vertexCount; ++i) {
      const double* vertex = form_.vertices + i * form_.vertexDim;
      Add("    ");
      // The flag counts as 1 and takes the weight off the end: a rational vertex of dimension 4
      // lists three coordinates, as stored and not divided by the weight.
      for (int c = 0; c < form_.vertexDim - form_.rational; ++c) Add("    %.16g", vertex[c]);
      if (form_.rational) Add("    [w:%.16g]", vertex[form_.vertexDim - 1]);
      // The condition maps are keyed by interpolation point if there are such points, and by
      // control point only if there are none.
      if (definition_.HasConditionsWithoutInterpolationPoints()) WriteConditions(i);
      Add("\n");
    }
  }

  void WriteKnots() {
    // The heading counts repeats: multiplicities 4, 1, 4 give 9, though only three distinct knots
    // are stored.
    unsigned count = 0;
    for (int i = 0; i < form_.knotCount; ++i) count += form_.multiplicities[i];
    Add("    knots[%u]:      \n    ", count);
    for (int i = 0; i < form_.knotCount; ++i) {
      for (int m = 0; m < form_.multiplicities[i]; ++m) Add("    %.16g", form_.knots[i]);
    }
    Add("\n");
  }

  void WriteConditions(int index) {
    const auto addVector = [&](const char* label, const Vec& v) {
      Add("%s    %.16g    %.16g    %.16g", label, v.x, v.y, v.z);
    };
    if (const auto* d = Find(definition_.firstDerivativeDirections, index)) addVector(";    der1_dir=", *d);
    if (const auto* m = Find(definition_.firstDerivativeMagnitudes, index)) Add(";    der1_mag=    %.16g", *m);
    if (const auto* d = Find(definition_.secondDerivatives, index)) addVector(";    der2=", *d);
  }

  template <class Value>
  static const Value* Find(const std::map<int, Value>& conditions, int index) {
    const auto found = conditions.find(index);
    return found == conditions.end() ? nullptr : &found->second;
  }

  const BX_BCURVE_sf_s& form_;
  const BcurveDef& definition_;
  std::string text_;
  std::string piece_;
};

std::vector<double> RepeatKnots(int count, const double* knots, const int* multiplicities) {
  std::vector<double> repeated;
  for (int i = 0; i < count; ++i) repeated.insert(repeated.end(), multiplicities[i], knots[i]);
  return repeated;
}

// The control point through which the curve passes at an end or at a knot of full multiplicity.
int VertexAt(const BX_BCURVE_sf_s& form, int knot) {
  // Adds up the multiplicities before the knot, starting from -1. With degree 3 and multiplicities
  // 4, 3, 4 the three knots answer 0, 3 and 6; the first knot's sum of -1 is raised to 0.
  return std::max(0, std::accumulate(form.multiplicities, form.multiplicities + knot, -1));
}

// Matches within linear tolerance, so a cut that nearly hits a knot takes that knot; gives -1 if
// none is near.
int FindKnot(const BX_BCURVE_sf_s& form, double t) {
  for (int i = 0; i < form.knotCount; ++i) {
    if (IsEqualLinear(form.knots[i], t)) return i;
  }
  return -1;
}

}  // namespace

bool BXUtils::BcurveGetData(KernelTag curve, BcurveDef& definition) {
  BcurveForm form;
  if (BX_BCURVE_ask(curve, &form) != BX::Error::Ok) return false;
  definition.SetFromStandardForm(form);
  GetAttdefCache().BcurveGetLabelledData(curve, definition);
  return true;
}

// Returns 0 on failure. For an invalid definition kernelError stays unwritten, and it reports only
// the creation, not a later failure to move the curve into its body.
KernelTag BXUtils::BcurveCreate(const BcurveDef& definition, const QORBody* body, int* kernelError) {
  if (!definition.IsValid()) return 0;
  BcurveForm form;
  definition.GetStandardForm(form);
  QORBody holder = body ? *body : QORBody();
  // The switch must stand before the creation, so that the curve comes into being in the partition
  // of the body it will move to.
  const CurrentPartitionSwitch partition(holder.IsNotNull() ? holder.GetPartition() : 0);
  KernelTag curve = 0;
  const int error = BX_BCURVE_create(&form, &curve);
  if (kernelError) *kernelError = error;
  if (curve == 0) return 0;

  // What the kernel does not keep goes into a label, and labelled curves lie in a body.
  const bool needsLabel = definition.HasInterpolationPoints() || definition.HasConditionsWithoutInterpolationPoints();
  if (needsLabel && !holder.IsNotNull()) holder = QORBody::CreateMinimumBodyFromPoint(PointCreate(Vec::Origin()));
  if (holder.IsNotNull() && !GeometryMoveToBody(curve, holder, nullptr, true)) {
    EntityDelete(curve);
    return 0;
  }
  if (needsLabel) GetAttdefCache().BcurveSetLabelledData(curve, definition);
  return curve;
}

// The curve's tag is handed out even if it is no B-curve and the answer is false. A B-curve marked
// as a conic or an offset curve is refused, since EntityIsClass goes by attributes too.
bool BXUtils::BcurveGetFullData(KernelTag entity, BcurveDef* definition, KernelTag* curve, std::string* text) {
  const KernelTag found = EntityIsEdge(entity)       ? AskInt(BX_EDGE_ask_curve, entity)
                          : EntityIsGeometry(entity) ? entity
                                                     : 0;
  if (found && curve) *curve = found;
  if (!EntityIsClass(found, EntityClass::Bcurve)) return false;
  BcurveDef read;
  if (!BcurveGetData(found, read)) return false;
  if (text) {
    BcurveForm form;
    if (BX_BCURVE_ask(found, &form) == BX::Error::Ok) *text = BcurveListing(form, read).Write();
  }
  if (definition) *definition = std::move(read);
  return true;
}

bool BXUtils::BcurveIsPeriodic(KernelTag entity) {
  const KernelTag curve = EntityGetGeometry(entity);
  BcurveForm form;
  return EntityIsClass(curve, EntityClass::Bcurve) && BX_BCURVE_ask(curve, &form) == BX::Error::Ok &&
         FromKernelLogical(form.periodic);
}

bool BXUtils::BcurvesAreEqual(KernelTag first, KernelTag second) {
  BcurveDef a;
  BcurveDef b;
  return BcurveGetData(first, a) && BcurveGetData(second, b) && a == b;
}

bool BXUtils::BcurveLabelledDataIsSet(KernelTag curve) {
  BcurveDef definition;
  return GetAttdefCache().BcurveGetLabelledData(curve, definition) && definition.HasInterpolationPoints();
}

bool BXUtils::BcurveControlPointsOnPlane(KernelTag entity, KernelTag planarEntity) {
  BcurveDef curve;
  if (!BcurveGetFullData(entity, &curve)) return false;
  GeometryDefinition plane;
  EntityGetGeometryDefinition(planarEntity, plane);
  // A B-curve with positive weights stays within the hull of its control points, so when those lie
  // on the plane the curve does too.
  return std::ranges::all_of(curve.controlPoints,
                             [&](const Vec& point) { return IsPointOnPlane(point, plane.position, plane.axis); });
}

// A count of zero or less does nothing and succeeds; a failure part way leaves the knots already
// added.
bool BXUtils::BcurveAddKnot(KernelTag curve, double parameter, int count) {
  for (int i = 0; i < count; ++i) {
    if (BX_BCURVE_add_knot(curve, parameter) != BX::Error::Ok) return false;
  }
  return true;
}

// Cuts a working copy, so the given curve stays as it is. A null bound keeps that end of the
// curve; two null bounds, a reversed or empty interval, or a bound outside the curve give 0.
KernelTag BXUtils::BcurveCreateOnInterval(KernelTag curve, const double* start, const double* end) {
  if ((!start && !end) || (start && end && *start >= *end)) return 0;
  Interval whole;
  if (!CurveGetInterval(curve, whole) || (start && *start < whole.low) || (end && *end > whole.high)) return 0;

  // With a knot of full multiplicity at each cut, the copy passes through a control point there.
  BcurveForm original;
  if (BX_BCURVE_ask(curve, &original) != BX::Error::Ok) return 0;
  const int degree = original.degree;
  const CurrentPartitionSwitch partition(EntityGetPartition(curve));
  KernelTag copy = 0;
  if (BX_BCURVE_create(&original, &copy) != BX::Error::Ok) return 0;
  const auto insert = [&](const double* cut) {
    if (!cut) return true;
    const int knot = FindKnot(original, *cut);
    // Adds only what is missing up to the degree: for degree 3, a cut on a simple knot adds 2 and
    // a cut between knots adds 3. At an end of multiplicity 4 the count is -1 and nothing happens.
    return BcurveAddKnot(copy, *cut, degree - (knot < 0 ? 0 : original.multiplicities[knot]));
  };
  BcurveForm form;
  const bool isReady = insert(start) && insert(end) && BX_BCURVE_ask(copy, &form) == BX::Error::Ok;
  KernelTag piece = 0;
  if (isReady) {
    const int firstKnot = start ? FindKnot(form, *start) : 0;
    const int lastKnot = end ? FindKnot(form, *end) : form.knotCount - 1;
    if (firstKnot >= 0 && lastKnot > firstKnot) {
      BX_BCURVE_sf_s cut = form;  // looks into the form's arrays
      // Both vertex indices must be found before the end multiplicities are written, because cut
      // shares its arrays with form. Degree 3 with multiplicities 4, 1, 4 becomes 4, 3, 4 after a
      // cut at the middle knot; starting there, firstVertex is 3 and vertices 3 to 6 remain.
      const int firstVertex = VertexAt(form, firstKnot);
      cut.vertices += firstVertex * cut.vertexDim;
      cut.vertexCount = VertexAt(form, lastKnot) - firstVertex + 1;
      cut.knots += firstKnot;
      cut.multiplicities += firstKnot;
      cut.knotCount = lastKnot - firstKnot + 1;
      // Knots must number vertices plus degree plus 1: the 4 vertices of the example need these 4
      // + 4.
      cut.multiplicities[0] = cut.multiplicities[cut.knotCount - 1] = degree + 1;
      cut.periodic = cut.closed = 0;
      BX_BCURVE_create(&cut, &piece);
    }
  }
  EntityDelete(copy);
  return piece;
}

// B-surfaces.

namespace {

// Owns the arrays that BX_BSURF_ask fills in. Copying is barred because two owners would free the
// same arrays twice.
struct BsurfForm : BX_BSURF_sf_s {
  BsurfForm() = default;
  ~BsurfForm() {
    for (void* array : {static_cast<void*>(vertices), static_cast<void*>(uMultiplicities),
                        static_cast<void*>(vMultiplicities), static_cast<void*>(uKnots), static_cast<void*>(vKnots)}) {
      BXUtils::MemoryFree(array);
    }
  }
  BsurfForm(const BsurfForm&) = delete;
  BsurfForm& operator=(const BsurfForm&) = delete;
};

}  // namespace

bool BXUtils::BsurfAsk(KernelTag surface, BsurfDef& definition) {
  BsurfForm form;
  if (BX_BSURF_ask(surface, &form) != BX::Error::Ok) return false;
  definition = {form.uDegree, form.vDegree, form.uVertexCount, form.vVertexCount};
  for (int i = 0; i < form.uVertexCount * form.vVertexCount; ++i) {
    const double* vertex = form.vertices + i * form.vertexDim;
    const double weight = form.rational ? vertex[form.vertexDim - 1] : 1;
    // The kernel's coordinates come multiplied by the weight: a stored (4, 2, 0) with weight 2 is
    // the point (2, 1, 0).
    definition.controlPoints.push_back(Vec{vertex[0], vertex[1], vertex[2]} / weight);
    definition.weights.push_back(weight);
  }
  definition.uKnots = RepeatKnots(form.uKnotCount, form.uKnots, form.uMultiplicities);
  definition.vKnots = RepeatKnots(form.vKnotCount, form.vKnots, form.vMultiplicities);
  return true;
}

bool BXUtils::BsurfGetData(KernelTag surface, int& form) {
  BsurfForm definition;
  if (BX_BSURF_ask(surface, &definition) != BX::Error::Ok) return false;
  form = definition.form;
  return true;
}

}  // namespace VOVERAD019
