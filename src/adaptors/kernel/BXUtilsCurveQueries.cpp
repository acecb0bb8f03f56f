/*
 * Answers questions about curves by asking the kernel: where they cross, where they bend sharply,
 * which points approximate them, whether they touch, and how arcs run over cylindrical faces.
 * Callers and kernel may count a curve's parameters differently, so intersection and point output
 * convert given intervals through the AttdefCache before the call and found parameters after it.
 * CurvesAreTangentAtPosition rests on CurvesGetContactTangents, and the angle between two
 * positions on a cylinder rests on their mid position. Failure shows as false, a count of 0 or an
 * empty list.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/KernelResults.h"
#include "geometry/GeometryUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

namespace {

// The two arrays run in parallel, but the kernel reports one count, kept in points; parameters has
// to be indexed by that count.
struct CurvePoints {
  KernelArray<BX_VECTOR_s> points;
  KernelArray<double> parameters;

  int Output(KernelTag curve, const BX_INTERVAL_s& interval, double chord, double angle, double spacing) {
    return BX_CURVE_output_vectors(curve, interval, chord, angle, spacing, &points.count, &points.array,
                                   &parameters.array);
  }
};

// Takes a parameter as the kernel counts it, without the conversion that CurveEvaluatePosition
// makes.
Vec EvaluateInKernel(KernelTag curve, double parameter) {
  BX_VECTOR_s position;
  BX_CURVE_eval(curve, parameter, 0, &position);
  return ToVec(position);
}

// The kinds are received because the call returns them alongside; callers get just the parameters.
std::vector<double> AskDiscontinuities(KernelTag curve, const BX_CURVE_find_discontinuity_o_s& options) {
  KernelArray<double> parameters;
  KernelArray<int> kinds;
  BX_CURVE_find_discontinuity(curve, &options, &parameters.count, &parameters.array, &kinds.array);
  return parameters.ToVector();
}

}  // namespace

bool BXUtils::CurvesIntersect(KernelTag first, KernelTag second, const Interval* firstInterval,
                              const Interval* secondInterval, std::vector<Vec>* points,
                              std::vector<double>* firstParameters, std::vector<double>* secondParameters) {
  if (!EntityIsCurve(first) || !EntityIsCurve(second)) return false;
  AttdefCache& labels = GetAttdefCache();
  // Conversion needs the curve as well as the interval, since it depends on the label of that
  // curve.
  const auto toKernel = [&](KernelTag curve, const Interval* given) {
    BX_INTERVAL_s whole;
    if (!given) {
      BX_CURVE_ask_interval(curve, &whole);
      // A line without a given interval is searched from -kEndless to kEndless instead of over the
      // interval the kernel reports.
      return EntityIsClass(curve, EntityClass::Line) ? BX_INTERVAL_s{-kEndless, kEndless} : whole;
    }
    Interval interval = *given;
    labels.CurveIntervalToKernel(curve, interval);
    return FromInterval(interval);
  };

  KernelArray<BX_VECTOR_s> found;
  KernelArray<double> onFirst;
  KernelArray<double> onSecond;
  KernelArray<int> kinds;
  if (BX_CURVE_intersect_curve(first, toKernel(first, firstInterval), second, toKernel(second, secondInterval), nullptr,
                               &found.count, &found.array, &onFirst.array, &onSecond.array,
                               &kinds.array) != BX::Error::Ok) {
    return false;
  }
  // The kernel gives one count for the three arrays. The parameter arrays need it too before they
  // can be copied out.
  onFirst.count = onSecond.count = found.count;
  // Curves that do not meet are no failure: the lists come back empty and the result is true.
  if (points) *points = ToVecs(found);
  if (firstParameters) {
    *firstParameters = onFirst.ToVector();
    // Each list is converted with its own curve, as the two may have different labels.
    labels.CurveParamsFromKernel(first, *firstParameters);
  }
  if (secondParameters) {
    *secondParameters = onSecond.ToVector();
    labels.CurveParamsFromKernel(second, *secondParameters);
  }
  return true;
}

std::vector<double> BXUtils::CurveGetDiscontinuities(KernelTag curve) {
  // Lines, circles and ellipses are smooth all along, so the kernel is not asked about them.
  switch (EntityGetClass(curve)) {
    case EntityClass::Line:
    case EntityClass::Circle:
    case EntityClass::Ellipse:
      return {};
    default:
      return AskDiscontinuities(curve, {});
  }
}

std::vector<double> BXUtils::CurveGetDiscontinuityParameters(KernelTag curve, const Interval* interval) {
  BX_CURVE_find_discontinuity_o_s options;
  // Differs from CurveGetDiscontinuities in looking for breaks at tangent level, in allowing an
  // interval and in asking the kernel whatever the class.
  options.level = BX::Discontinuity::Tangent;
  if (interval) {
    options.haveInterval = 1;
    options.interval = FromInterval(*interval);
  }
  return AskDiscontinuities(curve, options);
}

bool BXUtils::CurveFindNonAlignedBox(KernelTag curve, const Interval* interval, NonAlignedBox& box) {
  BX_PARAM_sf_s whole;
  // The full range is asked for only when no interval is given, and whole is read only in that
  // case. On failure box keeps its old contents.
  if (!interval && BX_CURVE_ask_param(curve, &whole) != BX::Error::Ok) return false;
  BX_VECTOR_s centre;
  BX_VECTOR_s axes[3];
  double extents[3];
  if (BX_CURVE_find_non_aligned_box(curve, interval ? FromInterval(*interval) : whole.range, &centre, axes, extents,
                                    nullptr) != BX::Error::Ok) {
    return false;
  }
  box = {ToVec(centre), {ToDir(axes[0]), ToDir(axes[1]), ToDir(axes[2])}, {extents[0], extents[1], extents[2]}};
  return true;
}

int BXUtils::CurveOutputVectors(KernelTag curve, double chordTolerance, double angularTolerance, double spacing,
                                const Interval* interval, std::vector<Vec>& points, std::vector<double>* parameters) {
  // Emptied before the first check, so a failed call never leaves the caller with points of an
  // earlier curve.
  points.clear();
  if (!EntityIsCurve(curve)) return 0;
  AttdefCache& labels = GetAttdefCache();
  BX_INTERVAL_s whole;
  BX_CURVE_ask_interval(curve, &whole);
  BX_INTERVAL_s asked = whole;
  if (interval) {
    Interval converted = *interval;
    labels.CurveIntervalToKernel(curve, converted);
    asked = FromInterval(converted);
  }

  std::vector<double> found;
  const auto add = [&](const Vec& position, double parameter) {
    points.push_back(position);
    found.push_back(parameter);
  };
  const auto addAll = [&](const CurvePoints& output) {
    for (int i = 0; i < output.points.count; ++i) add(ToVec(output.points[i]), output.parameters[i]);
  };
  CurvePoints direct;
  // The kernel is first asked for the range as it stands. Just one error, a range that reaches
  // beyond the curve, leads to the piecewise way below; after other errors the list stays empty.
  const int error = direct.Output(curve, asked, chordTolerance, angularTolerance, spacing);
  if (error == BX::Error::Ok) {
    addAll(direct);
  } else if (error == BX::Error::OutsideCurve && interval) {
    // Beyond its ends the curve goes on as the kernel evaluates it, at even steps.
    const BX_INTERVAL_s inside = {std::max(asked.low, whole.low), std::min(asked.high, whole.high)};
    BX_VECTOR_s start;
    BX_VECTOR_s end;
    CurvePoints clipped;
    // The start and end positions are evaluated only for the sides that stick out, and the same
    // conditions guard their use below. A failure here returns before a point has been added.
    if ((asked.low < inside.low && BX_CURVE_eval(curve, asked.low, 0, &start) != BX::Error::Ok) ||
        (asked.high > inside.high && BX_CURVE_eval(curve, asked.high, 0, &end) != BX::Error::Ok) ||
        clipped.Output(curve, inside, chordTolerance, angularTolerance, spacing) != BX::Error::Ok ||
        clipped.points.count == 0) {
      return 0;
    }
    // Without a spacing, a twentieth of the curve's length is used. A circle of zero radius has no
    // length, so spacing stays 0 and countSteps answers 1, which adds the outer end alone.
    if (IsZeroLinear(spacing)) {
      double length = 0;
      if (!CurveIsZeroRadiusCircle(curve)) BX_CURVE_find_length(curve, whole, &length);
      spacing = length / 20;
    }
    // Steps are counted along the straight distance: 2.5 at a spacing of 1 gives 2 + 1 = 3 steps,
    // so no step is longer than the spacing as long as the extension is straight.
    const auto countSteps = [&](const Vec& from, const Vec& to) {
      return spacing > 0 ? static_cast<int>((from - to).Length() / spacing) + 1 : 1;
    };
    if (asked.low < inside.low) {
      // Runs from the outer end towards the curve and stops one step short, as the clipped output
      // brings the joint itself. With asked.low -0.3, inside.low 0 and 3 steps, the parameters are
      // -0.3, -0.2 and -0.1.
      const int steps = countSteps(ToVec(start), ToVec(clipped.points[0]));
      add(ToVec(start), asked.low);
      for (int i = 1; i < steps; ++i) {
        const double t = asked.low + i * (inside.low - asked.low) / steps;
        add(EvaluateInKernel(curve, t), t);
      }
    }
    addAll(clipped);
    if (asked.high > inside.high) {
      // The mirror image: the joint is already there, so counting starts one step beyond it. From
      // 1 to 1.3 in 3 steps this adds 1.1 and 1.2, and the end itself follows after the loop.
      const int steps = countSteps(ToVec(end), ToVec(clipped.points[clipped.points.count - 1]));
      for (int i = 1; i < steps; ++i) {
        const double t = inside.high + i * (asked.high - inside.high) / steps;
        add(EvaluateInKernel(curve, t), t);
      }
      add(ToVec(end), asked.high);
    }
  }
  if (parameters) {
    parameters->insert(parameters->end(), found.begin(), found.end());
    labels.CurveParamsFromKernel(curve, *parameters);
  }
  return Count(points);
}

KernelTags BXUtils::CurveGetEdges(KernelTag curve) {
  KernelTags edges = AskList(BX_CURVE_ask_edges_nmnl, curve);
  KernelTag zeroLengthEdge = 0;
  // A curve without edges in the kernel may still stand for an edge of zero length, which is
  // recorded in the cache; that is looked up only when the kernel finds none.
  if (edges.empty() && GetAttdefCache().ZeroLengthEdgeGroupGetEdge(curve, &zeroLengthEdge)) {
    edges.push_back(zeroLengthEdge);
  }
  return edges;
}

// Tangency.

double BXUtils::EdgesCircleCentreDistance(KernelTag first, KernelTag second) {
  // A result of 0 can mean that the centres coincide or that one of the edges is not on a circle.
  BX_CIRCLE_sf_s circles[2];
  const bool areRound = BX_CIRCLE_ask(EdgeGetCurve(first), &circles[0]) == BX::Error::Ok &&
                        BX_CIRCLE_ask(EdgeGetCurve(second), &circles[1]) == BX::Error::Ok;
  return areRound ? (ToVec(circles[0].basis.location) - ToVec(circles[1].basis.location)).Length() : 0;
}

// The operands go in reversed: for a along x and b along y the result points along -z.
Dir BXUtils::DirectionOfCrossProduct(const Vec& a, const Vec& b) { return Dir(CrossProduct(b, a)); }

double BXUtils::AngularToleranceForDistance(double distance) { return kernel::AngularOver(distance); }

// Evaluates both curves at their parameters and succeeds only if they meet there. It reports both
// tangents and the smaller radius of curvature, which stays 0 when neither curve bends.
bool BXUtils::CurvesGetContactTangents(const std::pair<KernelTag, KernelTag>& curves,
                                       const std::pair<Interval, Interval>* intervals,
                                       const std::pair<double, double>& parameters, std::pair<Dir, Dir>& tangents,
                                       double& curvatureRadius) {
  curvatureRadius = 0;
  const auto evaluate = [&](KernelTag curve, const Interval* interval, double t, Vec& position, Dir& tangent) {
    const EntityClass entityClass = EntityGetClass(curve);
    if (entityClass != EntityClass::Line && entityClass != EntityClass::Circle &&
        !IsEllipseOrSplineCurveClass(entityClass)) {
      return false;
    }
    // An interval without width is refused, and a parameter may lie outside its interval by no
    // more than the linear tolerance.
    if (interval && (interval->high <= interval->low || (t < interval->low && !IsEqualLinear(t, interval->low)) ||
                     (t > interval->high && !IsEqualLinear(t, interval->high)))) {
      return false;
    }
    Vec derivative;
    double curvature = 0;
    if (!CurveEvaluateCurvature(curve, t, &position, &derivative, &curvature)) return false;
    tangent = Dir(derivative);
    // The tighter bend wins: curvatures of 0.5 and 0.2 mean radii of 2 and 5, and 2 is kept. The
    // check for zero curvature keeps straight curves from dividing by zero.
    if (curvature > 0 && (curvatureRadius == 0 || 1 / curvature < curvatureRadius)) curvatureRadius = 1 / curvature;
    return true;
  };
  Vec first;
  Vec second;
  return evaluate(curves.first, intervals ? &intervals->first : nullptr, parameters.first, first, tangents.first) &&
         evaluate(curves.second, intervals ? &intervals->second : nullptr, parameters.second, second,
                  tangents.second) &&
         ArePositionsCoincident(first, second);
}

bool BXUtils::CurvesAreTangentAtPosition(const std::pair<KernelTag, KernelTag>& curves, const Vec& position,
                                         const std::pair<double, double>* parameters, double* curvatureRadius) {
  std::pair<double, double> at;
  // Given parameters are used as they are, and position is then not looked at; otherwise position
  // has to lie on both curves.
  if (parameters) {
    at = *parameters;
  } else if (!CurveParameteriseVector(curves.first, position, &at.first) ||
             !CurveParameteriseVector(curves.second, position, &at.second)) {
    return false;
  }
  std::pair<Dir, Dir> tangents;
  double radius = 0;
  // The permitted angle between the tangents depends on the smaller radius, so the radius has to
  // be found first.
  if (!CurvesGetContactTangents(curves, nullptr, at, tangents, radius) ||
      !AreDirsParallelWithinTolerance(tangents.first, tangents.second, AngularToleranceForDistance(radius))) {
    return false;
  }
  if (curvatureRadius) *curvatureRadius = radius;
  return true;
}

// Arcs on cylindrical faces.

bool BXUtils::CylindricalFaceGetMidPosition(KernelTag face, const Vec& first, const Vec& second, Vec& middle) {
  if (!FaceIsCylindrical(face)) return false;
  const KernelTag surface = EntityGetGeometry(face);
  Interval ranges[2];
  bool periodic[2];
  UVBox box;
  UV a;
  UV b;
  // Exactly one of the two parameters must be periodic. That one is the angle, the other the
  // height.
  if (!SurfaceGetParams(surface, ranges[0], ranges[1], periodic[0], periodic[1]) || periodic[0] == periodic[1] ||
      !FaceGetUVBox(face, box) || !EntityParameteriseVector(face, first, &a.u, &a.v) ||
      !EntityParameteriseVector(face, second, &b.u, &b.v)) {
    return false;
  }
  // Angles are brought within half a turn of the face's middle, so that the surface's seam does not come between them.
  const Interval span = periodic[0] ? Interval{box.uLow, box.uHigh} : Interval{box.vLow, box.vHigh};
  const auto angleOf = [&](UV& uv) -> double& { return periodic[0] ? uv.u : uv.v; };
  // With a face whose middle is at 0, an angle of 6 becomes 6 - 2π, about -0.28.
  for (double* angle : {&angleOf(a), &angleOf(b)}) {
    *angle = span.Middle() + std::remainder(*angle - span.Middle(), 2 * std::numbers::pi);
  }
  // This mean depends on the step above: angles of 6 and 0.5 now average to about 0.11, on the
  // face, and not to 3.25 on the far side.
  UV at = {(a.u + b.u) / 2, (a.v + b.v) / 2};
  // A middle that falls outside the face's own range of angles is refused, with an angular
  // tolerance at both ends.
  if (IsNegativeAngular(angleOf(at) - span.low) || IsNegativeAngular(span.high - angleOf(at))) return false;
  return SurfaceEvaluateAtUV(surface, at, middle);
}

bool BXUtils::CylindricalFaceGetAngleBetweenPositions(KernelTag face, const Vec& first, const Vec& second,
                                                      double& angle) {
  angle = 0;
  GeometryDefinition cylinder;
  if (!EntityIsFace(face) || EntityGetGeometryDefinition(face, cylinder) != EntityClass::Cylinder) return false;
  // Seen along the axis, at the height of the first one.
  const Vec foot = ProjectPointOnLine(first, cylinder.position, cylinder.axis);
  const Vec level = ProjectPointOnPlane(second, foot, cylinder.axis);
  UV uv;
  // The parameters found are not used; the calls test whether the kernel can place both positions
  // on the cylinder.
  if (!SurfaceParameteriseVector(cylinder.geometry, first, &uv.u, &uv.v) ||
      !SurfaceParameteriseVector(cylinder.geometry, level, &uv.u, &uv.v)) {
    return false;
  }
  const Dir toFirst(first - foot);
  // This is the shorter way round, never more than half a turn, while the face may cover the
  // longer one.
  angle = AngleBetweenUnitDirs(toFirst, Dir(level - foot));
  Vec middle;
  if (!CylindricalFaceGetMidPosition(face, first, level, middle)) return false;
  // Twice the angle to the mid position measures the arc across the face. For positions 90 degrees
  // apart on a face covering the other 270, the middle lies 135 degrees away, so 270 matches the
  // other way round and replaces 90.
  const double overFace = 2 * AngleBetweenUnitDirs(toFirst, Dir(middle - foot));
  const double otherWay = 2 * std::numbers::pi - angle;
  if (std::abs(overFace - otherWay) < std::abs(overFace - angle)) angle = otherWay;
  return true;
}

bool BXUtils::CurveProject(KernelTag curve, const Interval& interval, KernelTag face, int method, KernelTags* edges) {
  BX_CURVE_project_o_s options;
  options.method = method;
  const BX_INTERVAL_s within = FromInterval(interval);
  ReleaseStructureTemplate<BX_CURVE_project_r_s> result(BX_CURVE_project_r_f);
  BXEntityTrackInfo track;
  if (BX_CURVE_project(1, &curve, &within, 1, &face, &options, &result.held, &track.held) != BX::Error::Ok)
    return false;
  // Without a list to fill, the caller learns just whether the projection succeeded.
  if (!edges) return true;
  edges->clear();
  for (const TrackRecord& record : track.GetRecords()) {
    // Kept are imprint records with two inputs, one of them the face.
    if (record.type != BX::TrackType::Imprinted || record.inputs.size() != 2 || !Contains(record.inputs, face))
      continue;
    // A record's outputs need not be edges, so they are filtered. The list may end up empty
    // although the call succeeds.
    std::ranges::copy_if(record.outputs, std::back_inserter(*edges),
                         [this](KernelTag made) { return EntityIsEdge(made); });
  }
  return true;
}

}  // namespace VOVERAD019
