/*
 * Measures chamfers, the faces beside them and how both lie in their body, from the geometry that
 * the kernel holds. The lengths and widths are optional: they are empty where an edge, a vertex or
 * an evaluation is missing, and the ratio of widths is empty as soon as one of its parts is. The
 * measures of canting and alignment compare directions with the axes from AxesOfBodyWith, which
 * works them out once for a body and keeps them in axesOfBodies_.
 */
#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/chamfers/ChamferChainFinder.h"
#include "features/chamfers/ChamferFinder.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

std::optional<double> ChamferChainFinder::MeasureChamferLength(int face, TagPair unders) {
  double longest = 0;
  for (const int under : {unders.first, unders.second}) {
    // The longest single edge counts, not the sum: edges of 4 and 6 at one under and 9 at the
    // other give 9. An edge without a length is skipped.
    for (const int edge : kernel_.FacesGetCommonEdges(face, under)) {
      double length = 0;
      if (kernel_.EdgeGetLength(edge, length)) longest = std::max(longest, length);
    }
  }
  return longest > 0 ? std::optional(longest) : std::nullopt;
}

std::optional<double> ChamferChainFinder::MeasureChamferWidth(int face, TagPair unders) {
  const int first = chamferFinder_.GetCommonEdge(face, unders.first);
  const int second = chamferFinder_.GetCommonEdge(face, unders.second);
  if (!first || !second) return {};
  const double width = kernel_.GeometriesGetDistance(kernel_.EdgeGetCurve(first), kernel_.EdgeGetCurve(second), false);
  // Curves that touch have no width to compare with, so they give an empty result rather than 0.
  return width > 0 ? std::optional(width) : std::nullopt;
}

std::optional<double> ChamferChainFinder::MeasureFaceWidth(int face, int neighbour) {
  int edge = chamferFinder_.GetCommonEdge(neighbour, face);
  const bool areAdjacent = edge != 0;
  if (!areAdjacent) {
    // Faces that meet only at a vertex have no common edge to start from. The neighbour's circle
    // stands in for it, but only if there is just one, as otherwise the choice would be arbitrary.
    const KernelTags circles = kernel_.FaceGetEdgesOfGeometryClass(neighbour, EntityClass::Circle);
    if (circles.size() != 1) return {};
    edge = circles.front();
  }
  Dir tangent, normal;
  Vec start;
  if (!kernel_.EdgeEvaluateAtMidParameter(edge, tangent, &start)) return {};
  if (!areAdjacent) {
    const int vertex = kernel_.FacesGetCommonVertex(face, neighbour);
    if (!vertex) return {};
    start = kernel_.VertexGetPosition(vertex);
  }
  if (!kernel_.FaceEvaluateAtPosition(face, start, &normal)) return {};
  // This lies in the tangent plane of the face and at right angles to the edge. Its sign is
  // settled below, since the search for the farthest point has to go into the face.
  Dir across(CrossProduct(normal, tangent));
  bool pointsAway = false;
  if (areAdjacent) {
    pointsAway = !kernel_.FaceEdgeFinIsPositive(face, edge);
  } else {
    GeometryDefinition geometry;
    kernel_.EntityGetGeometryDefinition(face, geometry);
    pointsAway = DotProduct(across, geometry.position - start) >= 0;
  }
  if (pointsAway) across = -across;
  double width = 0;
  // The face may lie in several pieces, and the one that reaches farthest decides: 4 and 7 from
  // the start give 7. The distance is taken straight along the direction across, also on a curved
  // face. One piece that cannot be measured voids the result.
  for (const int piece : chamferFinder_.GetPieces(face)) {
    Vec farthest;
    if (!kernel_.FaceFindExtreme(piece, across, tangent, normal, farthest)) return {};
    width = std::max(width, std::abs(DotProduct(farthest - start, across)));
  }
  return width;
}

std::optional<double> ChamferChainFinder::MeasureRatioOfChamferFaceWidthToCombinedFaceWidthForUnders(int face,
                                                                                                     TagPair unders) {
  const auto width = MeasureChamferWidth(face, unders);
  const auto first = MeasureFaceWidth(unders.first, face), second = MeasureFaceWidth(unders.second, face);
  // A chamfer 2 wide between faces of 3 and 5 gives 2 / 8 = 0.25. A sum of zero is refused before
  // the division.
  if (!width || !first || !second || IsZeroLinear(*first + *second)) return {};
  return *width / (*first + *second);
}

// Those of the model when two of them are across planes of the body. Else it is drawn along its largest plane and the
// longest straight edge there.
const ChamferChainFinder::Axes& ChamferChainFinder::AxesOfBodyWith(int face) {
  const QORBody body = QORBody::QORBodyOfEntity(face);
  // The axes of the model go in first, so that the early return below leaves a complete entry for
  // the next call.
  const auto [known, isNew] = axesOfBodies_.try_emplace(body, Axes{GetXAxisDir(), GetYAxisDir(), GetZAxisDir()});
  Axes& axes = known->second;
  if (!isNew) return axes;

  constexpr double kClearlyMore = 1 + 1e-6;  // of equal ones the first counts, also when the body is turned
  double largest = 0;
  int plane = 0;
  std::set<int> across;
  GeometryDefinition geometry;
  for (const int candidate : body.GetFaces(BaseOf(interaction_).GetInterfaceVersion())) {
    double area = 0;
    if (kernel_.EntityGetGeometryDefinition(candidate, geometry) != EntityClass::Plane) continue;
    // This comes before the test of the area, so that small planes count too. The set takes each
    // axis once: two opposite sides of a box are across one axis, not two.
    for (int axis = 0; axis < 3; ++axis)
      if (AreDirsParallel(axes[axis], geometry.axis)) across.insert(axis);
    // After an area of 100, one of 100.00005 does not take over, but one of 100.0002 does.
    if (!kernel_.EntityGetMassProperty(candidate, area, 1) || area <= largest * kClearlyMore) continue;
    largest = area, plane = candidate;
  }
  if (!plane || across.size() > 1) return axes;
  // The loop has left the definition of the last candidate in geometry, so the chosen plane is
  // read again.
  kernel_.EntityGetGeometryDefinition(plane, geometry);
  // Holds if the plane has no straight edge, as on a round disc.
  Dir along = geometry.refDirection;
  double longest = 0;
  for (const int edge : kernel_.FaceGetEdges(plane)) {
    double length = 0;
    GeometryDefinition line;
    if (kernel_.EntityGetGeometryDefinition(edge, line) != EntityClass::Line || !kernel_.EdgeGetLength(edge, length) ||
        length <= longest * kClearlyMore) {
      continue;
    }
    longest = length, along = line.axis;
  }
  // The order makes the axes right-handed: a normal along z and an edge along x give y as the
  // second one.
  return axes = {along, Dir(CrossProduct(geometry.axis, along)), geometry.axis};
}

// How evenly a chamfer lies between the axes of its body: 2 between all three, 1 between two.
int ChamferChainFinder::MeasureOfEqualCantednessChamferFaces(int face) {
  GeometryDefinition geometry;
  const EntityClass surface = kernel_.EntityGetGeometryDefinition(face, geometry);
  const Dir& axis = geometry.axis;
  if (surface == EntityClass::Cone) {
    // A cone never scores more than 1: it needs half a right angle and an axis along one of the
    // body.
    return IsEqualLinear(geometry.halfAngle, std::numbers::pi / 4) &&
           std::ranges::any_of(AxesOfBodyWith(face), [&](const Dir& own) { return AreDirsParallel(axis, own); });
  }
  if (surface != EntityClass::Plane) return 0;
  std::array<double, 3> shares;
  std::ranges::transform(AxesOfBodyWith(face), shares.begin(),
                         [&](const Dir& own) { return std::abs(DotProduct(axis, own)); });
  const auto [x, y, z] = shares;
  // A normal of (1, 1, 1) has three shares of about 0.577 and gives 2; one of (1, 1, 0) has 0.707
  // twice and gives 1 below. All three pairs are compared, since equality within a tolerance does
  // not carry over from two pairs to the third.
  if (IsEqualLinear(x, y) && IsEqualLinear(y, z) && IsEqualLinear(x, z)) return 2;
  // Two shares of zero are equal as well but mean nothing: for (0, 1, 0), x and z must not count
  // as a match.
  if (!IsZeroLinear(x)) return IsEqualLinear(x, y) || IsEqualLinear(x, z);
  return !IsZeroLinear(y) && IsEqualLinear(y, z);
}

bool ChamferChainFinder::MeasureUndersAt90Degrees(const Tags& unders) {
  if (unders.size() != 2) return false;
  GeometryDefinition first, second;
  const bool firstIsPlane = kernel_.EntityGetGeometryDefinition(unders[0], first) == EntityClass::Plane;
  const bool secondIsPlane = kernel_.EntityGetGeometryDefinition(unders[1], second) == EntityClass::Plane;
  // The normals stand in for the planes, which are perpendicular just when their normals are.
  if (firstIsPlane && secondIsPlane) return AreDirsPerpendicular(first.axis, second.axis);
  if (!firstIsPlane && !secondIsPlane) return false;
  const EntityClass round = kernel_.EntityGetGeometryClass(unders[firstIsPlane ? 1 : 0]);
  // A plane square to the axis of a round face has its normal parallel to that axis. Both
  // definitions are filled by now, so the order of the unders does not matter.
  return (round == EntityClass::Cylinder || round == EntityClass::Cone) && AreDirsParallel(first.axis, second.axis);
}

// Along how many axes of their body the unders lie.
int ChamferChainFinder::CountPrincipallyAlignedUnders(const Tags& unders) {
  if (unders.empty()) return 0;
  // Axes are counted, not unders: two planes across the same axis give 1, planes across two
  // different ones give 2. The body of the first under provides the axes for all.
  return static_cast<int>(std::ranges::count_if(AxesOfBodyWith(unders.front()), [&](const Dir& principal) {
    return std::ranges::any_of(unders, [&](int under) {
      GeometryDefinition geometry;
      return kernel_.EntityGetGeometryDefinition(under, geometry) != EntityClass::None &&
             AreDirsParallel(geometry.axis, principal);
    });
  }));
}

}  // namespace VOVERAD019
