// Where on its under a rigid feature stands.

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/AlignedBox.h"
#include "geometry/GeometryUtils.h"
#include "interaction/InteractionBase.h"
#include "interaction/geometry/CSysAttribData.h"
#include "solver/RigidFeatureCSys.h"

namespace VOVERAD019 {
namespace {

// A face with its shape.
struct Shape {
  // Members are initialised in the order they are declared, so data exists by the time the call
  // that sets kind fills it. Were kind declared above data, the construction of data would come
  // after that call and undo what it wrote.
  explicit Shape(int face) : face(face), kind(BXUtils().EntityGetGeometryDefinition(face, data)) {}
  bool IsRound() const { return kind == EntityClass::Cylinder || kind == EntityClass::Cone; }

  int face;
  GeometryDefinition data;
  EntityClass kind;
};

// The feature is asked, not the face under it, which many others may stand on.
std::vector<Vec> GetSharedVertices(int under, const std::vector<int>& faces) {
  BXUtils kernel;
  std::set<int> seen;
  std::vector<Vec> shared;
  for (const int face : faces) {
    for (const int vertex : kernel.FaceGetVertices(face)) {
      Vec position;
      // The insert comes first, so a vertex that several faces of the feature share is asked about
      // once, whether or not it lies on the under.
      if (!seen.insert(vertex).second || !std::ranges::count(kernel.VertexGetFaces(vertex), under)) continue;
      if (kernel.VertexGetPoint(vertex, position)) shared.push_back(position);
    }
  }
  return shared;
}

// Whether the axis meets a surface without a simple shape at a right angle.
bool IsNormalToSurface(const Shape& round, int under) {
  constexpr double kReach = 500;  // half the size of the kernel's space
  BXUtils kernel;
  const int line = kernel.LineCreate(round.data.position, round.data.axis);
  std::vector<Vec> points;
  std::vector<UV> parameters;
  kernel.SurfaceIntersectCurve(line, kernel.EntityGetGeometry(under), {-kReach, kReach}, points, parameters);
  // The line is only a probe. It is deleted before the result is judged, so that no outcome leaves
  // it behind in the kernel.
  kernel.EntityDelete(line);
  Dir normal;
  // Only the first hit is judged. An axis that misses the surface does not stand on it.
  return !points.empty() && kernel.FaceEvaluateAtPosition(under, points.front(), &normal) &&
         AreDirsParallel(normal, round.data.axis);
}

bool StandsNormalOn(const Shape& round, const Shape& under) {
  const auto& [position, axis] = std::tie(round.data.position, round.data.axis);
  switch (under.kind) {
    case EntityClass::Plane:
      return AreDirsParallel(axis, under.data.axis);
    case EntityClass::Sphere:
      // A line through the centre of a sphere meets its surface at a right angle, whatever its
      // direction.
      return IsPointOnLine(under.data.position, position, axis);
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Torus:
      // For a cylinder, a line that crosses the axis at a right angle runs along a radius, and so
      // along the surface normal.
      return AreDirsPerpendicular(axis, under.data.axis) &&
             DoLinesIntersect(position, axis, under.data.position, under.data.axis);
    default:
      return IsNormalToSurface(round, under.face);
  }
}

// The round face that stands upright on the under, with the edge that tells its middle. Faces that touch the under are
// told too.
struct Foot {
  int face = 0;
  int edge = 0;
  std::vector<int> touching;
};

// Takes the first round face that shares an edge with the under and stands upright on it. Once it
// is found no more edges are looked at, so the touching faces are then incomplete. A face that
// shares several edges with the under can be listed more than once.
Foot FindFoot(const Shape& under, const std::vector<int>& faces) {
  BXUtils kernel;
  const std::set<int> onUnder = kernel.FaceGetEdgeSet(under.face);
  Foot foot;
  for (const int face : faces) {
    const Shape shape(face);
    for (const int edge : kernel.FaceGetEdges(face)) {
      if (foot.face || !onUnder.contains(edge)) continue;
      foot.touching.push_back(face);
      if (shape.IsRound() && StandsNormalOn(shape, under)) foot.face = face, foot.edge = edge;
    }
  }
  const bool isSimple = under.kind == EntityClass::Plane || under.kind == EntityClass::Cylinder;
  // On a plane or a cylinder a round face also counts when it shares no edge with the under, as
  // when a blend runs between the two.
  if (isSimple && !foot.face) {
    const auto upright = std::ranges::find_if(faces, [&under](int face) {
      const Shape shape(face);
      return shape.IsRound() && StandsNormalOn(shape, under);
    });
    if (upright != faces.end()) foot.face = *upright;
  }
  // A tolerant edge has no exact curve to read a middle from. Another edge of the same face will
  // do, even one away from the under, because a middle on the face's axis is enough. The edge
  // stays 0 when all are tolerant, and the caller then falls back to boxes.
  if (foot.face && (!foot.edge || kernel.EdgeIsTolerant(foot.edge))) {
    const std::vector<int> edges = kernel.FaceGetEdges(foot.face);
    const auto exact = std::ranges::find_if(edges, [&](int edge) { return !kernel.EdgeIsTolerant(edge); });
    foot.edge = exact == edges.end() ? 0 : *exact;
  }
  return foot;
}

std::optional<Vec> FindMiddle(const Foot& foot) {
  BXUtils kernel;
  GeometryDefinition curve;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(foot.edge, curve);
  // The centre of a circle or an ellipse is used as it is. For other curves the location of the
  // curve's box is moved onto the axis of the round face.
  if (kind == EntityClass::Circle || kind == EntityClass::Ellipse) return curve.position;
  NonAlignedBox box;
  if (!kernel.CurveFindNonAlignedBox(kernel.EdgeGetCurve(foot.edge), nullptr, box)) return std::nullopt;
  const Shape round(foot.face);
  return ProjectPointOnLine(box.location, round.data.position, round.data.axis);
}

// A point that stands for the feature, perhaps off the under.
std::optional<Vec> FindRepresentativePoint(const Shape& under, const std::vector<int>& faces) {
  const std::vector<Vec> shared = GetSharedVertices(under.face, faces);
  AxisRanges ranges;
  // One shared vertex is not enough: a closed round edge may have a single vertex, which lies on
  // its rim and not in the middle. With several, the middle of their box is taken, so x values
  // from 2 to 6 give 4.
  if (shared.size() > 1 && ComputeBoundingBoxOfPoints(shared, ranges)) {
    return Vec{ranges.lowX + ranges.highX, ranges.lowY + ranges.highY, ranges.lowZ + ranges.highZ} * 0.5;
  }

  Foot foot = FindFoot(under, faces);
  if (foot.face && foot.edge) return FindMiddle(foot);
  // The touching faces come first and are preferred. The whole list follows as a fallback; repeats
  // do no harm, since the first box that can be made ends the search.
  foot.touching.insert(foot.touching.end(), faces.begin(), faces.end());
  BXUtils kernel;
  for (const int face : foot.touching) {
    UVBox bounds;
    NonAlignedBox box;
    // The bounds limit the box to the part of the surface that the face uses, as the surface
    // itself may be endless.
    if (kernel.FaceGetUVBox(face, bounds) &&
        kernel.SurfaceFindNonAlignedBox(kernel.EntityGetGeometry(face), &bounds, box)) {
      return box.location;
    }
  }
  return std::nullopt;
}

// At the height of the point. One beyond the tip is mirrored through the tip.
Vec PlaceOnCone(const Vec& point, const GeometryDefinition& cone) {
  // The cone widens along its axis and has its radius at its position, so the half angle must not
  // be 0. With radius 3 and slope 0.5 the tip lies 3 / 0.5 = 6 behind the position. A point at
  // height 4 above the tip then lands 4 along the axis and 4 * 0.5 = 2 outwards.
  const double slope = std::tan(cone.halfAngle);
  const Vec tip = cone.position - cone.axis * (cone.radius / slope);
  const Vec foot = ProjectPointOnLine(point, tip, cone.axis);
  const double height = DotProduct(foot - tip, cone.axis);
  const bool isOnAxis = (point - foot).IsZero();
  // A point on the axis has no outward direction, so any perpendicular serves. Beyond the tip an
  // arbitrary side is taken as well, and only the height is carried over: -4 becomes 4.
  const Dir outwards = height < 0 || isOnAxis ? GetArbitraryPerpendicularDir(cone.axis) : Dir(point - foot);
  return tip + (cone.axis + outwards * slope) * std::abs(height);
}

}  // namespace

// Finds a point for the feature first, then brings it onto the under: by formula for a plane, a
// cylinder and a cone, and by the kernel's closest distance for the general surfaces that are
// allowed.
bool RigidFeatureCSys::ComputePosition(Interaction& interaction, int under, int feature, Vec& position) {
  std::vector<int> faces;
  KYMUtils::AskFeatureTopolList(feature, *BaseOf(interaction).GetFeatureMultipleBodyParameters(feature), faces);
  const Shape surface(under);
  const std::optional<Vec> point = FindRepresentativePoint(surface, faces);
  if (!point) return false;
  if (surface.kind == EntityClass::Plane) {
    position = ProjectPointOnPlane(*point, surface.data.position, surface.data.axis);
    return true;
  }
  if (surface.kind == EntityClass::Cylinder) {
    const Vec foot = ProjectPointOnLine(*point, surface.data.position, surface.data.axis);
    const bool isOnAxis = (*point - foot).IsZero();
    // The point moves along its own radius: one that is 2 from the axis of a cylinder with radius
    // 5 goes 3 outwards. A point on the axis has no radius to follow, so the reference direction
    // stands in.
    position = foot + (isOnAxis ? surface.data.refDirection : Dir(*point - foot)) * surface.data.radius;
    return true;
  }
  if (surface.kind == EntityClass::Cone) {
    position = PlaceOnCone(*point, surface.data);
    return true;
  }
  BXUtils kernel;
  double distance = 0;
  return CSysAttribData::IsGeneralSurfaceUnderType(kernel.EntityGetGeometryClass(under)) &&
         kernel.GeometryGetDistanceToVector(kernel.EntityGetGeometry(under), *point, distance, nullptr, false,
                                            &position);
}

}  // namespace VOVERAD019
