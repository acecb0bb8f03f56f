/*
 * Finds the plane through the line where a plate layer touches a bend cylinder, as a point on that
 * line and a normal across it. One method does this for flat layers and one for rolled layers;
 * both take the first layer that is tangent to the cylinder and shares an edge with it. The third
 * starts from edges common to two plates and passes the rolled face of one to the method that fits
 * the other. The plane is written only on success, so after false it still holds what the caller
 * put in.
 */
#include <algorithm>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "sheetmetal/HealPlane.h"

namespace VOVERAD019 {
namespace {

// A cylinder of a bend, with its edges.
struct Cylinder : GeometryDefinition {
  explicit Cylinder(int face) {
    BXUtils kernel;
    kernel.EntityGetGeometryDefinition(face, *this);
    const std::vector<int> all = kernel.FaceGetEdges(face);
    edges.insert(all.begin(), all.end());
  }

  // As the layer runs along it; none when they share no edge.
  std::optional<Dir> GetDirectionAlong(int layer) const {
    BXUtils kernel;
    for (const int edge : kernel.FaceGetEdges(layer)) {
      Dir direction;
      if (edges.contains(edge) && kernel.EdgeGetDirectionOnFace(edge, layer, direction)) return direction;
    }
    return std::nullopt;
  }

  std::set<int> edges;
};

}  // namespace

bool PlateConstruction::ComputeHealPlaneForPlanarPlate(const std::vector<int>& layers, int cylinder, HealPlane& plane) {
  BXUtils kernel;
  const Cylinder bend(cylinder);
  for (const int layer : layers) {
    Dir normal;
    Vec position;
    // The layer must be tangent to the bend: parallel to its axis and one radius away. For a
    // radius of 3 and an axis through the origin, a layer at x = 3 passes.
    if (!kernel.FaceGetPlaneData(layer, normal, &position) || !AreDirsPerpendicular(bend.axis, normal) ||
        !IsEqualLinear(DistancePointToPlane(bend.position, position, normal), bend.radius)) {
      continue;
    }
    const std::optional<Dir> along = bend.GetDirectionAlong(layer);
    if (!along) continue;
    const bool isAlongAxis = DotProduct(bend.axis, *along) >= 0;
    // Swapping the arguments turns the normal round, so its side follows the direction of the
    // layer's edge and not the sense in which the axis happens to be stored.
    plane.normal = isAlongAxis ? GetNormalDir(bend.axis, normal) : GetNormalDir(normal, bend.axis);
    plane.position = ProjectPointOnPlane(bend.position, position, normal);
    return true;
  }
  return false;
}

bool PlateConstruction::ComputeHealPlaneForCylindricalPlate(const std::vector<int>& layers, int cylinder,
                                                            HealPlane& plane) {
  BXUtils kernel;
  const Cylinder bend(cylinder);
  for (const int layer : layers) {
    GeometryDefinition roll;
    if (kernel.EntityGetGeometryDefinition(layer, roll) != EntityClass::Cylinder ||
        !AreDirsParallel(roll.axis, bend.axis)) {
      continue;
    }
    const double distance = DistanceBetweenLines(roll.position, roll.axis, bend.position, bend.axis);
    const bool touchesOutside = IsEqualLinear(roll.radius + bend.radius, distance);
    // Equal radii are ruled out, as two such cylinders on one axis, at a distance of 0, would
    // count as touching. Radii 10 and 3 touch outside at a distance of 13 and inside at 7.
    const bool touchesInside =
        !IsEqualLinear(roll.radius, bend.radius) && IsEqualLinear(std::abs(roll.radius - bend.radius), distance);
    if (!touchesOutside && !touchesInside) continue;
    const std::optional<Dir> along = bend.GetDirectionAlong(layer);
    if (!along) continue;

    // Both axes and the line of contact lie in the plane.
    const bool isMeasuredFromRoll = touchesOutside || roll.radius > bend.radius;
    // Inside contact is measured from the larger cylinder, since the contact line lies beyond the
    // smaller one's axis. With radii 10 and 3 and axes 7 apart, 10 from the larger axis ends 3
    // past the smaller.
    const GeometryDefinition& from = isMeasuredFromRoll ? roll : static_cast<const GeometryDefinition&>(bend);
    const GeometryDefinition& to = isMeasuredFromRoll ? static_cast<const GeometryDefinition&>(bend) : roll;
    const Dir across(ProjectPointOnLine(from.position, to.position, to.axis) - from.position);
    const Dir axis = DotProduct(bend.axis, *along) < 0 ? -bend.axis : bend.axis;
    plane.position = from.position + from.radius * across;
    // The other layer tells on which side the material lies.
    const auto other = std::ranges::find_if(layers, [&](int face) {
      GeometryDefinition shape;
      return kernel.EntityGetGeometryDefinition(face, shape) == EntityClass::Cylinder &&
             !IsEqualLinear(shape.radius, roll.radius);
    });
    GeometryDefinition otherRoll;
    if (other != layers.end()) kernel.EntityGetGeometryDefinition(*other, otherRoll);
    // True when the other layer has the smaller radius, so that the touched one is the outer.
    // Without a second radius it stays false.
    const bool isInner = other != layers.end() && otherRoll.radius < roll.radius;
    plane.normal = isInner ? GetNormalDir(axis, across) : GetNormalDir(across, axis);
    return true;
  }
  return false;
}

bool PlateConstruction::ComputeHealPlaneForBendlessConnector(QOR::Version version, const std::vector<int>& layers,
                                                             int otherPlate, const std::vector<int>& edges,
                                                             HealPlane& plane) {
  BXUtils kernel;
  const std::vector<int> otherLayers = KYMUtils::AskPlateLayerFaces(version, otherPlate);
  const auto findOn = [&kernel](int edge, const std::vector<int>& side) {
    const std::vector<int> faces = kernel.EdgeGetFaces(edge);
    const auto found = std::ranges::find_if(faces, [&](int face) { return std::ranges::count(side, face) != 0; });
    return found == faces.end() ? 0 : *found;
  };
  for (const int edge : edges) {
    const int own = findOn(edge, layers), other = findOn(edge, otherLayers);
    if (!own || !other) continue;
    const bool isRolled = kernel.EntityGetGeometryClass(own) == EntityClass::Cylinder;
    const bool isOtherRolled = kernel.EntityGetGeometryClass(other) == EntityClass::Cylinder;
    if (isRolled && isOtherRolled && ComputeHealPlaneForCylindricalPlate(layers, other, plane)) return true;
    if (!isRolled && isOtherRolled && ComputeHealPlaneForPlanarPlate(layers, other, plane)) return true;
    // The roles are swapped: the own rolled face acts as the bend for the other plate's flat
    // layers. The normal then belongs to that plate's view and has to be reversed.
    if (isRolled && !isOtherRolled && ComputeHealPlaneForPlanarPlate(otherLayers, own, plane)) {
      plane.normal = -plane.normal;
      return true;
    }
  }
  return false;
}

}  // namespace VOVERAD019
