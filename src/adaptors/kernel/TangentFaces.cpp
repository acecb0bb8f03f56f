/*
 * Judges from geometry and adjacency whether a round face is an eye about a bore, and which eyes
 * belong together in one crank. The walks go over smooth edges and treat the pieces of a divided
 * surface as one, by way of FindPieces and FindSmoothNeighbours. An eye has to turn by more than a
 * quarter and to enclose a bore. From there FindEyesOfCrank follows flat sides from eye to eye,
 * and FindEyesThatStay rejects the result if any sides face opposite ways.
 */
#include "adaptors/kernel/TangentFaces.h"

#include <algorithm>
#include <limits>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// The largest double loses against any real radius in std::min, so at an edge between a plane and
// a round face the round one decides.
constexpr double kFlat = std::numeric_limits<double>::max();

// The radius by which a face turns at an edge.
double RadiusAtEdge(BXUtils& kernel, KernelTag face, KernelTag edge) {
  GeometryDefinition geometry;
  Vec onEdge;
  switch (kernel.EntityGetGeometryDefinition(face, geometry)) {
    case EntityClass::Cylinder:
    case EntityClass::Sphere:
      return geometry.radius;
    case EntityClass::Torus:
      return geometry.minorRadius;
    // A cone has no single radius, so the distance from the middle of the edge to the axis is
    // taken.
    case EntityClass::Cone:
      return kernel.EdgeGetMidPosition(edge, onEdge) ? DistancePointToLine(onEdge, geometry.position, geometry.axis)
                                                     : kFlat;
    default:
      return kFlat;
  }
}

GeometryDefinition AxisOf(BXUtils& kernel, KernelTag round) {
  // The class is not checked, so the caller must pass something whose geometry has an axis.
  GeometryDefinition geometry;
  kernel.EntityGetGeometryDefinition(round, geometry);
  return geometry;
}

bool AreAxesParallel(BXUtils& kernel, KernelTag one, KernelTag other) {
  // Edges work as well as faces: IsEndOfEar compares a straight edge with an eye.
  return AreDirsParallel(AxisOf(kernel, one).axis, AxisOf(kernel, other).axis);
}

bool IsAboutAxis(BXUtils& kernel, KernelTag face, const GeometryDefinition& axis) {
  GeometryDefinition own;
  switch (kernel.EntityGetGeometryDefinition(face, own)) {
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Torus:
      // The axes must lie on the same line; parallel ones are not enough. Radii play no part.
      return AreLinesCoincident(own.position, own.axis, axis.position, axis.axis);
    default:
      return false;
  }
}

// A round face with the other pieces of its surface: other systems write it in halves.
KernelTags FindPieces(BXUtils& kernel, KernelTag face) {
  KernelTags pieces = {face};
  if (kernel.FaceIsPlanar(face)) return pieces;  // these may have thousands of neighbours
  // The list grows while it is walked, hence the index: push_back may invalidate iterators.
  // Candidates are compared with the first face, so that the walk stays on its surface.
  for (std::size_t i = 0; i < pieces.size(); ++i)
    for (const KernelTag next : kernel.FaceGetSmoothlyAdjacentFaces(pieces[i], true))
      if (!std::ranges::count(pieces, next) && kernel.EntitiesAreCoincident(face, next)) pieces.push_back(next);
  return pieces;
}

// One for each surface: a parting line may divide all of them.
template <class Is>
KernelTags FindSmoothNeighbours(BXUtils& kernel, KernelTag face, const Is& is) {
  KernelTags faces;
  const KernelTags pieces = FindPieces(kernel, face);
  for (const KernelTag piece : pieces)
    for (const KernelTag neighbour : kernel.FaceGetSmoothlyAdjacentFaces(piece, true)) {
      const auto isPieceOf = [&](KernelTag known) { return kernel.EntitiesAreCoincident(neighbour, known); };
      // An eye in two halves, whose two flat sides are divided by the same parting line, has four
      // smooth neighbours; two of them come back, one for each side.
      if (!std::ranges::count(pieces, neighbour) && is(neighbour) && std::ranges::none_of(faces, isPieceOf))
        faces.push_back(neighbour);
    }
  return faces;
}

}  // namespace

bool IsTangentEdge(BXUtils& kernel, KernelTag edge) {
  const KernelTags faces = kernel.EdgeGetFaces(edge);
  if (faces.size() != 2 || (!kernel.EntityIsLinear(edge) && !kernel.EntityIsCircular(edge))) return false;
  // The tighter curve sets the tolerance: a cylinder of radius 2 against a plane gives 2, and the
  // angle allowed at the edge follows from that.
  const double radius = std::min(RadiusAtEdge(kernel, faces[0], edge), RadiusAtEdge(kernel, faces[1], edge));
  return kernel.EdgeIsSmooth(edge, BXUtils::AngularToleranceForDistance(radius));
}

bool AreFacesTangentAtEdge(BXUtils& kernel, KernelTag first, KernelTag second) {
  return std::ranges::any_of(kernel.FacesGetCommonEdges(first, second),
                             [&](KernelTag edge) { return IsTangentEdge(kernel, edge); });
}

bool TurnsByMoreThanQuarter(BXUtils& kernel, KernelTag face) {
  if (kernel.FaceIsPlanar(face)) return false;
  std::vector<Dir> normals;
  const KernelTags pieces = FindPieces(kernel, face);
  for (const KernelTag piece : pieces) {
    for (const KernelTag side : kernel.FaceGetSmoothlyAdjacentFaces(piece, true)) {
      // An edge between two pieces of the round face is not one of its ends, so its normal does
      // not count.
      if (std::ranges::count(pieces, side)) continue;
      Vec place;
      Dir normal;
      // The position must be found first, since the normal is evaluated there. An edge for which
      // either is unknown is passed over.
      const bool isKnown = kernel.EdgeGetMidPosition(kernel.FacesGetCommonEdge(piece, side), place) &&
                           kernel.EntityEvaluateNormalAtPosition(piece, place, normal);
      if (!isKnown) continue;
      // A negative product means more than 90 degrees between two normals. A half cylinder between
      // parallel sides gives -1 and counts, a corner rounded by 90 degrees gives 0 and does not,
      // and 120 degrees gives -0.5 and counts.
      const auto isAcross = [&](const Dir& other) { return DotProduct(normal, other) < -SmoothTolerance; };
      if (std::ranges::any_of(normals, isAcross)) return true;
      normals.push_back(normal);
    }
  }
  return false;
}

bool EnclosesBore(BXUtils& kernel, KernelTag round) {
  if (!kernel.TopolGetGeometrySense(round)) return false;  // its material lies outside, as at the corner of a pocket
  const GeometryDefinition axis = AxisOf(kernel, round);
  // Known holds the faces already judged, so that the search ends; rims holds those whose
  // neighbours are still to be looked at.
  KernelTags known = FindPieces(kernel, round), rims = known;  // these lead on
  const auto isFlat = [&](KernelTag face) { return kernel.FaceIsPlanar(face); };
  const auto isBore = [&](KernelTag face) {
    // This test also changes both lists: a face about the axis is recorded as known, and unless it
    // is a cylinder it joins the rims and the search continues from it.
    if (std::ranges::count(known, face) || !IsAboutAxis(kernel, face, axis)) return false;
    known.push_back(face);
    // A cylinder about the axis that runs smoothly into a plane is not taken for a bore, as it may
    // be another rounded outside.
    if (kernel.FaceIsCylindrical(face))
      return std::ranges::none_of(kernel.FaceGetSmoothlyAdjacentFaces(face, true), isFlat);
    rims.push_back(face);
    return false;
  };
  for (std::size_t i = 0; i < rims.size(); ++i) {
    for (const KernelTag beside : kernel.FaceGetAdjacentFaces(rims[i])) {
      if (std::ranges::count(known, beside)) continue;
      if (isFlat(beside)) known.push_back(beside);
      // A plane is crossed but does not become a rim, so the search does not spread from plane to
      // plane. For a round whose end plane meets a conical chamfer, the cone found across the
      // plane becomes a rim, and the bore next to it is found in a later step.
      const bool leadsToBore =
          isFlat(beside) ? std::ranges::any_of(kernel.FaceGetAdjacentFaces(beside), isBore) : isBore(beside);
      if (leadsToBore) return true;
    }
  }
  return false;
}

bool IsEye(BXUtils& kernel, KernelTag face) {
  return TurnsByMoreThanQuarter(kernel, face) && EnclosesBore(kernel, face);
}

bool IsEndOfEar(BXUtils& kernel, KernelTag eye) {
  // The foot is where the side of an ear meets the rest of the body: a straight concave edge along
  // the axis of the eye.
  const auto isFoot = [&](KernelTag edge) {
    const int convexity = kernel.EdgeGetConvexity(edge);
    return (convexity == BX::Convexity::Concave || convexity == BX::Convexity::SmoothConcave) &&
           kernel.EntityIsLinear(edge) && AreAxesParallel(kernel, edge, eye);
  };
  const KernelTags sides = FindSmoothNeighbours(kernel, eye, [&](KernelTag side) { return kernel.FaceIsPlanar(side); });
  // The check for emptiness is needed because all_of is true for an empty list, and a round
  // without flat sides is no ear.
  return !sides.empty() && std::ranges::all_of(sides, [&](KernelTag side) {
    return std::ranges::any_of(kernel.FaceGetEdges(side), isFoot);
  });
}

KernelTags FindEyesOfCrank(BXUtils& kernel, KernelTag face) {
  KernelTags eyes = FindPieces(kernel, face);
  bool isSquare = true;
  // The list is both the answer and the work still to do: eyes found at the far end of a side are
  // appended and then examined in turn.
  for (std::size_t i = 0; i < eyes.size(); ++i) {
    const KernelTag eye = eyes[i];
    const KernelTags sides =
        FindSmoothNeighbours(kernel, eye, [&](KernelTag side) { return kernel.FaceIsPlanar(side); });
    // Anything that breaks the pattern of round, bore and two flat sides discards the whole crank,
    // not just this eye.
    if (!kernel.FaceIsCylindrical(eye) || sides.size() != 2 || !EnclosesBore(kernel, eye)) return {};
    isSquare &= AreDirsPerpendicular(kernel.FaceGetPlaneNormal(sides[0]), kernel.FaceGetPlaneNormal(sides[1]));
    for (const KernelTag side : sides) {
      const KernelTags ends = FindSmoothNeighbours(kernel, side, [&](KernelTag end) {
        return kernel.FaceIsCylindrical(end) && AreAxesParallel(kernel, eye, end);
      });
      // A side has to join exactly two parallel cylinders, this eye and the next. With two eyes,
      // both sides lead from the first to the second and back, and the walk closes.
      if (ends.size() != 2) return {};
      for (const KernelTag end : ends)
        if (!std::ranges::count(eyes, end)) std::ranges::copy(FindPieces(kernel, end), std::back_inserter(eyes));
    }
  }
  // If the two sides are perpendicular at all of the eyes, the outline is that of a plate with
  // rounded corners about its holes. One eye with another angle is enough to make it a crank.
  return isSquare ? KernelTags() : eyes;
}

KernelTags FindEyesThatStay(BXUtils& kernel, KernelTag resized) {
  if (!IsEye(kernel, resized)) return {};
  const KernelTags eyes = FindEyesOfCrank(kernel, resized);
  std::vector<Dir> known;  // of its sides, away from the crank
  for (const KernelTag eye : eyes)
    for (const KernelTag side : kernel.FaceGetSmoothlyAdjacentFaces(eye, true)) {
      if (!kernel.FaceIsPlanar(side)) continue;
      const Dir normal = kernel.FaceGetPlaneNormal(side);
      const auto isOpposite = [&](const Dir& other) {
        return AreDirsParallel(normal, other) && DotProduct(normal, other) < 0;
      };
      // Two eyes of equal radius have parallel sides with opposite normals, product -1, and
      // nothing stays. With unequal radii the sides taper and the eyes are returned, the resized
      // one among them. Sides facing the same way do not disturb, since their product is positive.
      if (std::ranges::any_of(known, isOpposite)) return {};
      known.push_back(normal);
    }
  return eyes;
}

}  // namespace VOVERAD019
