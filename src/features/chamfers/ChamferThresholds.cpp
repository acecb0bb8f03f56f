/*
 * Decides whether a candidate is good enough to count as a chamfer.
 * ApplyQualityThresholdsToCandidateChamfer runs the tests of size, angle and length one after the
 * other, and a test that does not fit the kind of chamfer mostly lets it pass. The ratio of edge
 * to face lays the edges of the chamfer onto the curve where its unders would meet and compares
 * the stretches covered there. ValidateChamferMinimumUnderLengths stands apart from that chain and
 * works the other way: it returns false for what it cannot judge.
 */
#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferChainFinder.h"
#include "features/chamfers/ChamferChainFinderThresholdOptions.h"
#include "features/chamfers/ChamferFinder.h"
#include "features/chamfers/UndersIntersectionCurve.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {
namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

// Leaves equality to the linear tolerance, also where the values are ratios or curve parameters
// instead of lengths.
bool IsAtLeast(double value, double limit) { return !IsLessLinear(value, limit); }

double LengthOfUnion(std::vector<Interval> intervals) {
  // Sorted by their lower ends, intervals that overlap are neighbours, and one pass can merge
  // them: 0 to 2, 1 to 3 and 5 to 6 make 3 + 1 = 4.
  std::ranges::sort(intervals, {}, &Interval::low);
  double length = 0;
  for (std::size_t i = 0; i < intervals.size();) {
    Interval merged = intervals[i];
    while (++i < intervals.size() && !IsLessLinear(merged.high, intervals[i].low)) {
      // The next interval may lie wholly inside: after 0 to 10, one from 2 to 3 must not pull the
      // end back.
      merged.high = std::max(merged.high, intervals[i].high);
    }
    length += merged.Width();
  }
  return length;
}

// The piece of a line or a circle that runs through three parameters, the second one between the others.
void AddInterval(EntityClass curve, const Interval& whole, double start, double middle, double end,
                 std::vector<Interval>& intervals) {
  const auto [low, high] = std::minmax({start, middle, end});
  // All three points fall on one place of the curve, so the edge runs across it and covers
  // nothing.
  if (IsEqualLinear(low, high)) return;
  const Interval ends{std::min(start, end), std::max(start, end)};
  if (curve == EntityClass::Line) {
    intervals.push_back({low, high});
  } else if (curve == EntityClass::Circle && IsAtLeast(middle, ends.low) && IsAtLeast(ends.high, middle)) {
    intervals.push_back(ends);
  } else if (curve == EntityClass::Circle) {
    // The middle lies outside the ends, so the arc runs over the place where the parameter starts
    // again. On a circle from 0 to 6.28, an arc through 6, 0.1 and 0.5 covers 0 to 0.5 and 6 to
    // 6.28, not the long way from 0.5 to 6.
    intervals.push_back({whole.low, ends.low});
    intervals.push_back({ends.high, whole.high});
  }
}

}  // namespace

bool ChamferChainFinder::IsBeingEdited(const ChamferDataUnit& chamfer) {
  const OperationsManager* const operations = BaseOf(interaction_).GetOperationsManager();
  return operations && operations->IsEntityBeingEditedAsChamfer(chamfer.chamferEntity);
}

bool ChamferChainFinder::ApplyQualityThresholdsToCandidateChamfer(const ChamferDataUnit& chamfer,
                                                                  const Thresholds& thresholds) {
  // A chamfer that is being edited passes whatever its values are, so that it remains a chamfer
  // while they change.
  return IsBeingEdited(chamfer) ||
         (ThresholdChamferOffsetsAreValid(chamfer, thresholds) &&
          ThresholdChamferAcceptableAngleBetweenUnders(chamfer, thresholds) &&
          ThresholdChamferEdgeFaceRatio(chamfer, thresholds) && ThresholdChamferEdgeUnderRatio(chamfer, thresholds));
}

bool ChamferChainFinder::ThresholdChamferOffsetsAreValid(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
  const auto& [low, high] = thresholds.GetOptionalThresholdOffsetRange();
  const auto isInRange = [&](double size) {
    // A limit that is not set leaves its side open, and the limits themselves are allowed.
    return (!low || IsAtLeast(size, *low)) && (!high || IsAtLeast(*high, size));
  };
  // Each size has to fit: with a range from 1 to 5, sizes of 2 and 6 fail.
  return chamfer.chamferType == QOR::ChamferTypeVertex || std::ranges::all_of(chamfer.params, isInRange);
}

bool ChamferChainFinder::ThresholdChamferAcceptableAngleBetweenUnders(const ChamferDataUnit& chamfer,
                                                                      const Thresholds& thresholds) {
  const Tags unders = chamfer.GetFlatUnders();
  if (unders.size() != 2) return true;
  const bool areEdges = chamfer.entityType == ChamferDataUnit::EntityType::Edge;
  const std::optional<double> angle = areEdges ? ThresholdAngleBetweenTwoLinearUnders(unders[0], unders[1])
                                               : ThresholdAngleBetweenTwoPlanarUnders(unders[0], unders[1]);
  const auto& [low, high] = thresholds.GetOptionalThresholdUnderAngleRange();
  // No angle means that an under is not planar, which is no reason to reject the chamfer. The
  // limits are inclusive within the angular tolerance.
  return !angle || ((!low || *angle > *low || IsEqualAngular(*angle, *low)) &&
                    (!high || *angle < *high || IsEqualAngular(*angle, *high)));
}

std::optional<double> ChamferChainFinder::ThresholdAngleBetweenTwoPlanarUnders(int first, int second) {
  if (!kernel_.FaceIsPlanar(first) || !kernel_.FaceIsPlanar(second)) return {};
  // This is the angle between the normals, not the opening between the faces: parallel planes that
  // face the same way give 0. The limits have to be given in the same sense.
  return AngleBetweenDirs(kernel_.FaceGetPlaneNormal(first), kernel_.FaceGetPlaneNormal(second));
}

double ChamferChainFinder::ThresholdAngleBetweenTwoLinearUnders(int first, int second) {
  GeometryDefinition lines[2];
  kernel_.EntityGetGeometryDefinition(first, lines[0]);
  kernel_.EntityGetGeometryDefinition(second, lines[1]);
  return AngleBetweenDirs(lines[0].axis, lines[1].axis);
}

// Whether it runs on past its unders only to where it meets other chamfers. Short ones do so for much of their length.
bool ChamferChainFinder::EndsInMitres(const ChamferDataUnit& chamfer) {
  // First drops the corners that lie on an under, then looks at the faces around each one that is
  // left. A chamfer with four corners on its unders and a fifth where only chamfers meet ends in a
  // mitre; one ordinary face at that fifth corner is enough to deny it.
  const int face = chamfer.chamferEntity;
  const auto isChamfer = [&](int other) {
    return other == face || chamferFinder_.FaceIsChamfer(other, chamfer.chamferType);
  };
  Tags beyond = kernel_.FaceGetVertices(face);
  for (const int under : chamfer.GetFlatUnders()) {
    const Tags on = kernel_.FacesGetCommonVertices(face, under);
    std::erase_if(beyond, [&](int vertex) { return std::ranges::count(on, vertex) > 0; });
  }
  const auto isMitre = [&](int vertex) { return std::ranges::all_of(kernel_.VertexGetFaces(vertex), isChamfer); };
  // Without the first check, a chamfer whose corners all lie on its unders would count as mitred,
  // since all_of holds for an empty list.
  return !beyond.empty() && std::ranges::all_of(beyond, isMitre);
}

// A chamfer runs along its unders for nearly all of its length, seen from the edge that is gone.
bool ChamferChainFinder::ThresholdChamferEdgeFaceRatio(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
  if (!thresholds.GetEdgeFaceRatioThresholdShouldApply()) return true;
  const int face = chamfer.chamferEntity;
  const Tags unders = chamfer.GetFlatUnders();
  if (chamfer.entityType == ChamferDataUnit::EntityType::Edge || chamfer.chamferType == QOR::ChamferTypeVertex ||
      unders.size() < 2) {
    return true;
  }
  const std::size_t corners = kernel_.FaceGetVertices(face).size();
  const std::size_t shared =
      kernel_.FacesGetCommonVertices(face, unders[0]).size() + kernel_.FacesGetCommonVertices(face, unders[1]).size();
  // With four corners, two on each under, nothing runs past the unders and there is nothing to
  // measure. A face without corners, such as a full cone, passes too.
  if (corners == 0 || shared == 0 || shared == corners) return true;
  if (EndsInMitres(chamfer)) return true;

  const UndersIntersectionCurve corner(kernel_, face, {unders[0], unders[1]});
  if (!corner) return false;
  // The calls below can only clear this flag, so it has to start as true and one edge that cannot
  // be placed is remembered across them.
  bool arePlaced = true;
  const auto along = [&](const Tags& edges) {
    return ThresholdChamferGetEdgeParamLength(edges, corner.GetTag(), arePlaced);
  };
  // The whole rim is fetched once and then divided by what lies beyond each edge; the same set
  // serves as the full length below.
  const TagSet edges = chamferFinder_.GetRim(face, {unders[0], unders[1]});
  // An under may lie in pieces: faces on its surface are one with it.
  const auto beside = [&](int under) {
    Tags shared;
    std::ranges::copy_if(edges, std::back_inserter(shared), [&](int edge) {
      const int next = chamferFinder_.GetFaceBeyond(face, edge);
      // Zero stands for no face beyond the edge and must not reach the test for coincidence.
      return next == under || (next && kernel_.EntitiesAllCoincident({under, next}));
    });
    return shared;
  };
  const double first = along(beside(unders[0])), second = along(beside(unders[1]));
  if (!arePlaced || first == 0 || second == 0) return false;
  const auto [isPeriodicInU, isPeriodicInV] = kernel_.FaceGetPeriodicity(face);
  // A face that closes on itself goes once around, and parameters on a circle are angles, so its
  // full length is a full turn. Otherwise it is the stretch that the whole rim covers, ends
  // included.
  const double whole = isPeriodicInU || isPeriodicInV ? kFullTurn : along({edges.begin(), edges.end()});
  // The mean of both sides counts: 8 and 10 along a whole of 12 give 9 / 12 = 0.75.
  return whole > 0 && IsAtLeast((first + second) / 2 / whole, thresholds.GetEdgeFaceRatioThresholdMinimumValue());
}

// How much of the curve lies beside the edges. Those that cannot be placed do not count.
double ChamferChainFinder::ThresholdChamferGetEdgeParamLength(const Tags& edges, int curve, bool& arePlaced) {
  // Each edge is placed by the parameters closest to its start, middle and end. The union then
  // counts a stretch once, however many edges lie beside it.
  const EntityClass curveClass = kernel_.EntityGetGeometryClass(curve);
  Interval whole;
  kernel_.CurveGetInterval(curve, whole);
  std::vector<Interval> intervals;
  for (const int edge : edges) {
    if (kernel_.EdgeCountVertices(edge) != 2) {
      if (kernel_.EntityGetGeometryClass(edge) == EntityClass::Circle) {
        // A circle without two ends goes all the way around. Arcs within the same turn add nothing
        // more to the union.
        intervals.push_back({0, kFullTurn});
      } else {
        // Without two ends there is no stretch to place, and the caller rejects the chamfer rather
        // than trust a length that is too short.
        arePlaced = false;
      }
      continue;
    }
    Vec start, middle, end;
    double atStart = 0, atMiddle = 0, atEnd = 0;
    if (kernel_.EdgeGetStartMidEndPoints(edge, start, middle, end) &&
        kernel_.CurveGetClosestPosition(curve, start, &atStart) &&
        kernel_.CurveGetClosestPosition(curve, middle, &atMiddle) &&
        kernel_.CurveGetClosestPosition(curve, end, &atEnd)) {
      AddInterval(curveClass, whole, atStart, atMiddle, atEnd, intervals);
    }
  }
  return LengthOfUnion(std::move(intervals));
}

bool ChamferChainFinder::ThresholdChamferEdgeUnderRatio(const ChamferDataUnit& chamfer, const Thresholds& thresholds) {
  const std::optional<double>& ratio = thresholds.minimumUnderRatio;
  if (chamfer.entityType != ChamferDataUnit::EntityType::Edge || !ratio) return true;
  const Tags unders = chamfer.GetFlatUnders();
  double length = 0, first = 0, second = 0;
  // The longer under decides: an edge of 4 with a ratio of 0.5 needs 2, so unders of 1 and 3 pass.
  // Unlike in the test of the angle, a number of unders other than two fails here, as does an edge
  // without a linear length.
  return unders.size() == 2 && kernel_.LinearEdgeGetLength(chamfer.chamferEntity, length) &&
         kernel_.LinearEdgeGetLength(unders[0], first) && kernel_.LinearEdgeGetLength(unders[1], second) &&
         IsAtLeast(std::max(first, second), length * *ratio);
}

// Whether an under reaches far enough away from the chamfer, measured by the chamfer's width.
bool ChamferChainFinder::ValidateChamferMinimumUnderLengths(const ChamferDataUnit& chamfer, double minimumUnderRatio) {
  const int face = chamfer.chamferEntity;
  const Tags flat = chamfer.GetFlatUnders();
  if (chamfer.entityType == ChamferDataUnit::EntityType::Edge || chamfer.chamferType == QOR::ChamferTypeVertex ||
      flat.size() != 2) {
    return false;
  }
  const TagPair unders(flat[0], flat[1]);
  const auto width = MeasureChamferWidth(face, unders);
  if (!width) return false;
  // A width of 2 and a ratio of 1.5 ask for 3. It is enough if one of the two unders reaches that
  // far.
  const double needed = *width * minimumUnderRatio;
  const EntityClass surface = kernel_.EntityGetGeometryClass(face);
  // These have one direction from the corner into each under, along which the reach can be
  // measured. A cone that goes all the way around has none, so it is judged by radii or by the
  // width of the under.
  if (surface == EntityClass::Plane || (surface == EntityClass::Cone && !kernel_.FaceGetPeriodicity(face).first)) {
    const auto corner = chamferFinder_.ChamferGetCornerDirections(face, unders);
    return corner && (ValidateChamferUnderExtent(face, unders.first, corner->toFirstUnder, needed) ||
                      ValidateChamferUnderExtent(face, unders.second, corner->toSecondUnder, needed));
  }
  return surface == EntityClass::Cone && std::ranges::any_of(flat, [&](int under) {
           if (kernel_.FaceIsPlanar(under)) return ValidateConicalChamferUnderRadii(face, unders, needed);
           const EntityClass underSurface = kernel_.EntityGetGeometryClass(under);
           if (underSurface != EntityClass::Cylinder && underSurface != EntityClass::Cone) return false;
           const auto underWidth = MeasureFaceWidth(under, face);
           return underWidth && IsAtLeast(*underWidth, needed);
         });
}

// The plane at the end of a pin is as wide as the pin.
bool ChamferChainFinder::ValidateConicalChamferUnderRadii(int face, TagPair unders, double neededLength) {
  // Tells a pin from a hole by the circles at both ends of the cone. With 4 at the plane and 5 at
  // the cylinder it is a pin, and its diameter of 10 is compared with the needed length. With 5 at
  // the plane and 3 at the cylinder the cone widens towards the plane and fails. Two planes fail
  // as well, since onCylinder stays 0.
  double onPlane = 0, onCylinder = 0;
  for (const int under : {unders.first, unders.second}) {
    const EntityClass surface = kernel_.EntityGetGeometryClass(under);
    if (surface != EntityClass::Plane && surface != EntityClass::Cylinder) return false;
    (surface == EntityClass::Plane ? onPlane : onCylinder) =
        kernel_.EntityGetRadius(chamferFinder_.GetCommonEdge(face, under));
  }
  return IsLessLinear(onPlane, onCylinder) && 2 * onCylinder > neededLength;
}

bool ChamferChainFinder::ValidateChamferUnderExtent(int face, int under, const Dir& direction, double neededLength) {
  Dir tangent;
  Vec start;
  const int edge = chamferFinder_.GetCommonEdge(face, under);
  if (!edge || !kernel_.EdgeEvaluateAtMidParameter(edge, tangent, &start)) return false;
  // A line that far out would pass edges whose places are not exact.
  const Dir along(tangent - DotProduct(tangent, direction) * Vec(direction));
  // Taking the part along the direction out of the tangent leaves a normal at right angles to it,
  // so this plane contains the direction and cuts the under along it. It has to live until the
  // search below is done, as the lambda uses its tag.
  const TemporaryKernelEntity upright(EntityClass::Plane, &start, &along);
  const auto reachesFarEnough = [&](int other) {
    Interval interval;
    KernelTag curve = 0;
    std::vector<Vec> points;
    std::vector<UV> parameters;
    // The interval and the curve have to be filled before the intersection, which looks only at
    // the stretch of the curve that belongs to the edge.
    return kernel_.EdgeGetInterval(other, interval, &curve) &&
           kernel_.SurfaceIntersectCurve(curve, upright.tag(), interval, points, parameters) &&
           std::ranges::any_of(points, [&](const Vec& point) {
             // Only the part along the direction counts: with 3 needed, an edge cut at 4 from the
             // start is far enough. The edge at the chamfer itself is cut at about 0 and does not
             // count.
             return IsAtLeast(std::abs(DotProduct(point - start, direction)), neededLength);
           });
  };
  // The far edge may belong to another piece of the under than the one beside the chamfer, so the
  // edges of all pieces are tried.
  return std::ranges::any_of(chamferFinder_.GetPieces(under), [&](int piece) {
    return std::ranges::any_of(kernel_.FaceGetEdges(piece), reachesFarEnough);
  });
}

}  // namespace VOVERAD019
