/*
 * Works out from the geometry of a sample's faces and edges whether it is round about one line and
 * whether it runs along one direction. The constructor first settles which edges count, since the
 * test for roundness takes its axis from them. Both tests read global geometry, so faces and edges
 * of different instances can be compared.
 */
#include "features/clones/CloneSampleProperties.h"

#include <algorithm>

#include "features/clones/BodyInstanceManager.h"
#include "features/clones/TopologyAnalyser.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

using Entities = std::vector<PlacedEntity>;

// Takes the axis of the first edge and holds every other edge and face against it. Without edges
// there is no axis to test, and the answer is no.
bool IsAxial(const BodyInstanceManager& bodies, const Entities& faces, const std::set<PlacedEntity>& edges) {
  if (edges.empty()) return false;
  GeometryDefinition first;
  bodies.EntityGetGlobalGeometryDefinition(*edges.begin(), first);
  const auto isOnAxis = [&](const GeometryDefinition& data) {
    return AreDirsParallel(data.axis, first.axis) && IsPointOnLine(data.position, first.position, first.axis);
  };
  // The first edge goes through this test too, so an axis taken from something other than a circle
  // is turned down here.
  const auto isRoundEdge = [&](const PlacedEntity& edge) {
    GeometryDefinition data;
    return bodies.EntityGetGlobalGeometryDefinition(edge, data) == EntityClass::Circle && isOnAxis(data);
  };
  const auto isRoundFace = [&](const PlacedEntity& face) {
    GeometryDefinition data;
    switch (bodies.EntityGetGlobalGeometryDefinition(face, data)) {
      // A plane only has to be square to the axis; where along it the plane lies makes no
      // difference.
      case EntityClass::Plane:
        return AreDirsParallel(data.axis, first.axis);
      case EntityClass::Cylinder:
      case EntityClass::Cone:
      case EntityClass::Torus:
      case EntityClass::SpunSurface:
        return isOnAxis(data);
      // A sphere has no direction of its own that matters, so its centre on the line is enough.
      case EntityClass::Sphere:
        return IsPointOnLine(data.position, first.position, first.axis);
      default:
        return false;
    }
  };
  return std::ranges::all_of(edges, isRoundEdge) && std::ranges::all_of(faces, isRoundFace);
}

// Along every cylinder, swept surface and plane.
bool FindSweepDirection(const BodyInstanceManager& bodies, const Entities& faces, Dir& direction) {
  // The first cylinder or swept surface gives the direction. Before one is met, two planes that
  // are not parallel give it: normals along x and y lead to z. All surfaces are checked at the
  // end, because those passed earlier were not yet held against it.
  std::vector<std::pair<bool, Dir>> surfaces;  // planes with their normals, others with their directions
  bool hasDirection = false;
  for (const PlacedEntity& face : faces) {
    GeometryDefinition data;
    const EntityClass entityClass = bodies.EntityGetGlobalGeometryDefinition(face, data);
    const bool isPlane = entityClass == EntityClass::Plane;
    if (!isPlane && entityClass != EntityClass::Cylinder && entityClass != EntityClass::SweptSurface) return false;
    if (!hasDirection && !isPlane) {
      direction = data.axis;
      hasDirection = true;
    } else if (!hasDirection && !surfaces.empty() && !AreDirsParallel(surfaces[0].second, data.axis)) {
      direction = GetNormalDir(surfaces[0].second, data.axis);
      hasDirection = true;
    }
    // One face alone counts as swept only if it is a cylinder.
    if (faces.size() == 1 && entityClass != EntityClass::Cylinder) return false;
    surfaces.emplace_back(isPlane, data.axis);
  }
  // Parallel planes alone never yield a direction, so they end here with false. The direction may
  // have been written even when the answer is false; it has a meaning only together with true.
  return hasDirection && std::ranges::all_of(surfaces, [&](const auto& surface) {
           return surface.first ? AreDirsPerpendicular(surface.second, direction)
                                : AreDirsParallel(surface.second, direction);
         });
}

}  // namespace

// IsExact reads matchType, which is initialised before isSingleEntity because it is declared first
// in the struct; keep that order. One face with an exact border is not a single entity, as its
// border has to match too.
CloneSampleProperties::CloneSampleProperties(const BodyInstanceManager& bodies, const Entities& faces,
                                             const TopologyAnalyser& topology, QOR::BoundaryMatchType type)
    : matchType(type), isSingleEntity(faces.size() == 1 && !IsExact()), edgesToMatch(topology.GetInternalEdges()) {
  if (IsExact()) edgesToMatch.insert(topology.GetBoundaryEdges().begin(), topology.GetBoundaryEdges().end());
  // A single entity counts as axial whatever its shape. For others edgesToMatch must be complete
  // by now.
  isAxial = isSingleEntity || IsAxial(bodies, faces, edgesToMatch);
  isSwept = FindSweepDirection(bodies, faces, sweepDirection);
}

}  // namespace VOVERAD019
