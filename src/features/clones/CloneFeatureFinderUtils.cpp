/*
 * Compares faces and edges of the sample with those of a candidate, and works out the move between
 * the two. A move carries the candidate onto the sample, so places of the candidate are multiplied
 * by it and places of the sample by its inverse. Whether faces coincide or edges overlap rests on
 * GeometriesCoincide, which asks the kernel first and then measures places; sides and extents are
 * looked at after that. Nothing is kept between calls, so they may come in any order.
 */
#include "features/clones/CloneFeatureFinderUtils.h"

#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityText.h"
#include "geometry/AlignedBox.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

// Measures to the edge itself, which ends at its vertices, while LiesOnCurve measures to the whole
// curve under it. A distance that the kernel can't tell counts as not on it.
bool LiesOn(int edge, const Vec& place) {
  double distance = 0;
  return BXUtils().TopolRangeVector(edge, place, distance) && distance < kSamePlace;
}

bool LiesOnCurve(int edge, const Vec& place) {
  BXUtils kernel;
  double distance = 0;
  return kernel.GeometryGetDistanceToVector(kernel.EntityGetGeometry(edge), place, distance) && distance < kSamePlace;
}

// Several pieces of a line between the same faces can be told apart only by where they are.
bool IsAloneOnLine(int edge) {
  // A groove across a ridge leaves two edges on one line between the same two faces. Such an edge
  // is not alone, and neither is one without exactly two faces, so EdgesOverlap won't let a
  // candidate slide along it.
  BXUtils kernel;
  const KernelTags sides = kernel.EdgeGetFaces(edge);
  return sides.size() == 2 && std::ranges::none_of(kernel.FacesGetCommonEdges(sides[0], sides[1]), [&](int other) {
           bool isSame = false;
           return other != edge && kernel.GeometriesMatch(edge, other, Xform(), isSame) && isSame;
         });
}

bool IsSimpleCurve(EntityClass entityClass) {
  return entityClass == EntityClass::Line || entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse;
}

// Places on the surface of a face, or on an edge, all over it.
std::vector<Vec> GetPlacesOn(int entity) {
  // Four places on an edge, sixteen on a face. An interval from 2 to 12 gives 2, 5, 8 and 12. On a
  // full circle the first and last fall together, which still leaves three, enough to fix a
  // circle. The list stays empty when the kernel tells no extent.
  constexpr double kShares[] = {0, 0.3, 0.6, 1};
  BXUtils kernel;
  const KernelTag geometry = kernel.EntityGetGeometry(entity);
  std::vector<Vec> places;
  UVBox box;
  Interval interval;
  Dir along;
  if (kernel.EntityIsFace(entity) && kernel.FaceGetUVBox(entity, box)) {
    for (const double u : kShares) {
      for (const double v : kShares) {
        const UV uv{std::lerp(box.uLow, box.uHigh, u), std::lerp(box.vLow, box.vHigh, v)};
        kernel.SurfaceEvaluateAtUV(geometry, uv, places.emplace_back());
      }
    }
  } else if (kernel.EntityIsEdge(entity) && kernel.EdgeGetInterval(entity, interval)) {
    for (const double share : kShares) {
      kernel.CurveEvaluateTangent(geometry, std::lerp(interval.low, interval.high, share), along,
                                  &places.emplace_back());
    }
  }
  return places;
}

// The primary direction is kept as it is; the secondary one only fixes the plane and is squared
// up. With x as primary and (1, 1, 0) as secondary, the normal is z and the second axis y.
// Parallel directions would leave no normal.
Xform MakeFrame(const Vec& origin, const Dir& primary, const Dir& secondary) {
  const Dir normal(CrossProduct(primary, secondary));
  return Xform(origin, primary, Dir(CrossProduct(normal, primary)), normal);
}

}  // namespace

bool CloneFeatureFinderUtils::CalculateTransform(Xform& out, const Vec& fromOrigin, const Vec& toOrigin,
                                                 const Dir& fromPrimary, const Dir& toPrimary, const Dir& fromSecondary,
                                                 const Dir& toSecondary) {
  if (AreDirsParallel(fromPrimary, fromSecondary)) return false;
  // Read from the right: the inverse takes a place into the first frame's own coordinates, the
  // other frame sets it down at its new place.
  out = Xform(MakeFrame(toOrigin, toPrimary, toSecondary), MakeFrame(fromOrigin, fromPrimary, fromSecondary).Inverse());
  // The frames were squared up, so they fit each other even when the angles differ. Only carrying
  // the secondary direction over shows it: 90 degrees on one side and 80 on the other leave it 10
  // degrees off, and the answer is false.
  return ArePositionsCoincident(out * fromOrigin, toOrigin) && ArePositionsCoincident(out * fromPrimary, toPrimary) &&
         ArePositionsCoincident(out * fromSecondary, toSecondary);
}

// A closed edge comes back to its only vertex: there the loop starts.
bool CloneFeatureFinderUtils::EdgeGetOrientedDirection(int face, int edge, int vertex, Dir& direction) {
  BXUtils kernel;
  Dir start, end;
  const KernelTags vertices = kernel.EdgeGetVertices(edge);
  // A closed edge passes this test only if the kernel lists its one vertex twice; an edge without
  // vertices has no direction to give.
  if (vertices.size() != 2 || !kernel.EdgeGetEndTangents(edge, start, end)) return false;
  const bool runsWithLoop = kernel.FaceEdgeFinIsPositive(face, edge);
  // On a closed edge the given vertex can't choose between the two tangents, so the loop does: it
  // starts at the edge's start when both run alike, else at the edge's end.
  const bool isAtStart = vertices[0] == vertices[1] ? runsWithLoop : vertex == vertices[0];
  const Dir& tangent = isAtStart ? start : end;
  // Tangents point the way the edge runs, so one is turned around when the loop runs against the
  // edge.
  direction = runsWithLoop ? tangent : -tangent;
  return true;
}

Vec CloneFeatureFinderUtils::EdgeGetStartingVertexPosition(int face, int edge) {
  BXUtils kernel;
  // A loop that runs against the edge starts at its second point. The edge must have both end
  // points.
  return kernel.EdgeGetVertexPoints(edge)[kernel.FaceEdgeFinIsPositive(face, edge) ? 0 : 1];
}

int CloneFeatureFinderUtils::GetCandidateEquivalentVertex(int sampleFace, int sampleEdge, int sampleVertexIndex,
                                                          int face, int edge) {
  BXUtils kernel;
  const KernelTags vertices = kernel.EdgeGetVertices(edge);
  if (vertices.size() != 2 || !vertices[0] || !vertices[1]) return 0;
  const bool runsAlike =
      kernel.FaceEdgeFinIsPositive(sampleFace, sampleEdge) == kernel.FaceEdgeFinIsPositive(face, edge);
  // The index is turned over when just one of the edges runs against its loop. Sample index 0
  // gives vertex 0 if they run alike, else vertex 1; sample index 1 gives 1 or 0.
  return vertices[runsAlike == (sampleVertexIndex != 0)];
}

bool CloneFeatureFinderUtils::GetEdgeReferencePoint(const BodyInstanceManager& bodies, const PlacedEntity& edge,
                                                    Vec& point, bool& isCentre, EntityClass& entityClass) {
  if (!BXUtils().EntityIsEdge(edge.first)) return false;
  GeometryDefinition curve;
  // From here on the class is told to the caller even when no point can be given.
  entityClass = bodies.EntityGetGlobalGeometryDefinition(edge, curve);
  isCentre = entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse;
  if (isCentre) {
    // An arc gives the same point as its full circle, however short it is. The definition is
    // already global, so no placement is applied here, unlike below.
    point = curve.position;
    return true;
  }
  AlignedBox box;
  const bool hasMiddle = entityClass == EntityClass::Line || entityClass == EntityClass::Bcurve ||
                         entityClass == EntityClass::IntersectionCurve;
  if (!hasMiddle || !GetEntityBox(edge.first, box)) return false;
  // The box is in the coordinates of the body, so its centre must still be carried to where the
  // body is placed.
  point = bodies.GetInstanceTransform(edge) * GetBoxCentre(box);
  return true;
}

// In many a body that was read, directions and radii are no more exact than places: then these tell.
bool CloneFeatureFinderUtils::GeometriesCoincide(int entity, int candidate, const Xform& move) {
  BXUtils kernel;
  bool isSame = false;
  if (kernel.GeometriesMatch(entity, candidate, move, isSame) && isSame) return true;
  const EntityClass entityClass = kernel.EntityGetGeometryClass(entity);
  // Only simple curves and analytic surfaces get the second chance below; for other shapes the
  // kernel's answer stands.
  if (entityClass != kernel.EntityGetGeometryClass(candidate) ||
      (!IsSimpleCurve(entityClass) && !kernel.EntityIsAnalyticSurface(entity))) {
    return false;
  }
  const KernelTag geometry = kernel.EntityGetGeometry(candidate);
  const Xform back = move.Inverse();
  const std::vector<Vec> places = GetPlacesOn(entity);
  // Places of the sample are taken back to the candidate and measured against its whole curve or
  // surface, so the extents of the two need not agree. Without the test for an empty list, all_of
  // would say yes to no places at all.
  return !places.empty() && std::ranges::all_of(places, [&](const Vec& place) {
    double distance = 0;
    return kernel.GeometryGetDistanceToVector(geometry, back * place, distance) && distance < kSamePlace;
  });
}

bool CloneFeatureFinderUtils::FacesCoincide(int face, int candidate, const Xform& move) {
  BXUtils kernel;
  if (!GeometriesCoincide(face, candidate, move)) return false;
  if (kernel.FaceIsPlanar(face)) {
    // Two planes can lie in one place and face opposite ways: normals (0, 0, 1) and (0, 0, -1)
    // give -1, which is no match.
    return DotProduct(kernel.FaceGetPlaneNormal(face), move * kernel.FaceGetPlaneNormal(candidate)) > 0;
  }
  // A pin and a hole can have the very same cylinder; only the sense of the face tells them apart.
  return !kernel.EntityIsAnalyticSurface(face) ||
         kernel.TopolGetGeometrySense(face) == kernel.TopolGetGeometrySense(candidate);
}

bool CloneFeatureFinderUtils::LieOnSameSide(int face, int edge, int candidateFace, int candidateEdge,
                                            const Xform& move) {
  BXUtils kernel;
  Vec middle;
  Dir candidateTangent, tangent;
  if (kernel.EdgeGetFaces(edge).size() < 2 ||
      !kernel.EdgeEvaluateAtMidParameter(candidateEdge, candidateTangent, &middle) ||
      !kernel.EdgeGetTangentAtPosition(edge, move * middle, tangent)) {
    return true;
  }
  // The curves may run in opposite ways though the faces match. So the directions are compared
  // first, then the loops: if the tangents are opposed, just one of the two loops must run with
  // its edge for the sides to agree.
  const bool areAlike = DotProduct(tangent, move * candidateTangent) > 0;
  return areAlike ==
         (kernel.FaceEdgeFinIsPositive(face, edge) == kernel.FaceEdgeFinIsPositive(candidateFace, candidateEdge));
}

bool CloneFeatureFinderUtils::EdgeEndsAt(int candidate, const Vec& place, const Xform& move) {
  return std::ranges::any_of(BXUtils().EdgeGetVertexPositions(candidate), [&](const Vec& end) {
    return ArePositionsWithinTolerance(place, move * end, kSamePlace);
  });
}

bool CloneFeatureFinderUtils::EdgesOverlap(int edge, int candidate, const Xform& move, bool maySlide) {
  BXUtils kernel;
  Vec middle, candidateMiddle;
  if (!kernel.EdgeGetMidPosition(edge, middle) || !kernel.EdgeGetMidPosition(candidate, candidateMiddle)) return false;
  const bool isSimple = IsSimpleCurve(kernel.EntityGetGeometryClass(edge));
  // A single distance rules the candidate out before the dearer comparison of whole curves.
  if (isSimple && !LiesOnCurve(edge, move * candidateMiddle)) return false;  // most can be told apart so
  const bool isSame = isSimple && GeometriesCoincide(edge, candidate, move);
  // A closed curve without vertices has no ends, so the same curve means the same edge all round.
  if (isSame && kernel.EdgeCountVertices(edge) == 0) return true;
  if (isSame && maySlide && kernel.EntityIsLinear(edge) && IsAloneOnLine(edge)) return true;
  // Finds an edge that lies within the other: 0 to 10 holds 5, the middle of 2 to 8. It works both
  // ways round, as either may be the longer.
  if (LiesOn(edge, move * candidateMiddle) || LiesOn(candidate, move.Inverse() * middle)) return true;

  // Each may go on beyond the middle of the other.
  if (isSimple && !isSame) return false;
  // For 0 to 10 against 6 to 20, neither middle, 5 or 13, lies on the other, but the end 6 lies
  // inside the edge. For 10 to 20 the end 10 is also an end of the edge, so they only touch. The
  // candidate's ends are enough: had it covered the whole edge, the middle would have told.
  const std::vector<Vec> ends = kernel.EdgeGetVertexPositions(edge);
  return std::ranges::any_of(kernel.EdgeGetVertexPositions(candidate), [&](const Vec& end) {
    const Vec place = move * end;
    const auto isThere = [&](const Vec& each) { return ArePositionsWithinTolerance(each, place, kSamePlace); };
    return LiesOn(edge, place) && std::ranges::none_of(ends, isThere);
  });
}

void CloneFeatureFinderUtils::IdentifyInternalAndBoundaryEdges(int placement, const std::vector<int>& faces,
                                                               std::set<PlacedEntity>& internal,
                                                               std::set<PlacedEntity>& boundary) {
  BXUtils kernel;
  const std::set<int> group(faces.begin(), faces.end());
  for (const int face : faces) {
    for (const int edge : kernel.FaceGetEdges(face)) {
      // An edge between two faces of the group is met from both and is internal each time; the set
      // keeps it once. If the face beyond is not in the group, the edge is boundary.
      const bool isInternal = group.contains(kernel.EdgeGetFaceOtherThan(face, edge));
      (isInternal ? internal : boundary).emplace(edge, placement);
    }
  }
}

void CloneFeatureFinderUtils::CycleEdgeArrayToBeginWithEdge(int edge, std::vector<int>& edges, bool keepsEdge) {
  // With 4, 7, 9, 2 and edge 9 the list becomes 9, 2, 4, 7, or 2, 4, 7 without the edge. The edge
  // must be in the list, since the first entry is dropped without another look.
  std::ranges::rotate(edges, std::ranges::find(edges, edge));
  if (!keepsEdge) edges.erase(edges.begin());
}

std::string CloneFeatureFinderUtils::GetDebugStringForPair(const PlacedEntity& pair) {
  return GetEntityDebugString(pair.first) + "(instance index: " + std::to_string(pair.second) + ")";
}

std::vector<int> CloneFeatureFinderUtils::RemoveMinusOnesFromArray(std::vector<int> values) {
  // The others keep their order, and the caller's list is untouched, as the values came by copy.
  std::erase(values, -1);
  return values;
}

std::vector<int> CloneFeatureFinderUtils::RemoveZerosFromArray(std::vector<int> values) {
  std::erase(values, 0);
  return values;
}

}  // namespace VOVERAD019
