// A sheet as if it were flat: each bend is rolled out along the layer whose length does not change.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/AlternateFaces.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {
namespace {

bool AskAxis(Interaction& interaction, int connector, Vec& position, Dir& direction) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::GetJointPositionAndDirection(*interaction.GetFeatureMultipleBodyParameters(connector), connector,
                                         interaction.GetConnectorAxisType(), position, direction, &result, true);
  return result == QOR::ResultTypeSuccess;
}

// Without an axis a second plate that lies parallel tells the side.
Vec FindPlaceBeside(Interaction& interaction, int connector) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  Vec position;
  Dir direction;
  // A point on the axis is enough to tell which layer of a plate faces the bend, so the plates are
  // asked only when this fails.
  if (AskAxis(interaction, connector, position, direction)) return position;
  int plates[2] = {};
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1], &result);
  if (result != QOR::ResultTypeSuccess) return {};
  const Dir normal(KYMUtils::PlateGetInsidePlane(version, plates[0], nullptr, nullptr, true));
  const Dir otherNormal(KYMUtils::PlateGetInsidePlane(version, plates[1], &position, nullptr, true));
  // Every point of a parallel plate is equally far from the other plate's plane, so any one will
  // do. With slanted plates the side could depend on the point chosen, and a default Vec is
  // returned instead.
  return AreDirsParallel(normal, otherNormal) ? position : Vec();
}

}  // namespace

// Takes both layers of the plate, calls the one nearer to the joint the inside, and turns its
// normal away from the joint. The layer is filled in even when the answer is false, which means
// that the line to the outer plane found no point.
bool WrapCut::PlateGetInsidePlaneWithRespectToConnector(Interaction& interaction, int plate, int connector,
                                                        InsideLayer& layer) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  Vec positions[2];
  Dir normals[2];
  for (int side = 0; side < 2; ++side) {
    normals[side] = Dir(KYMUtils::PlateGetInsidePlane(version, plate, &positions[side], nullptr, side == 0));
  }
  const Vec place = FindPlaceBeside(interaction, connector);
  const auto distanceTo = [&](int side) { return DistancePointToPlane(place, positions[side], normals[side]); };
  // With distances of 5 to side 0 and 3 to side 1, side 1 is the inside. Equal distances choose
  // side 1 as well.
  const int inside = distanceTo(1) <= distanceTo(0) ? 1 : 0;
  const int outside = 1 - inside;
  KYMUtils::AskPlateLayerFacesBySide(version, plate, inside ? &layer.otherFaces : &layer.faces,
                                     inside ? &layer.faces : &layer.otherFaces);
  Vec across;
  // Drops a perpendicular from the place to the outer plane, so that place minus across points
  // towards the joint. The inner plane would not do: the place may lie on it, and the difference
  // would have no direction. If the inner normal points the same way, it is reversed.
  const bool isMet = IntersectLineWithPlane(place, normals[outside], positions[outside], normals[outside], &across);
  layer.position = positions[inside];
  layer.normal = AreDirsEqual(Dir(place - across), normals[inside]) ? -normals[inside] : normals[inside];
  return isMet;
}

Dir WrapCut::PlateGetNormalAwayFromAxis(Interaction& interaction, int plate, int connector) {
  InsideLayer layer;
  PlateGetInsidePlaneWithRespectToConnector(interaction, plate, connector, layer);
  return layer.normal;
}

// Where the model does not tell it, the geometry that the host has made for the bend does.
bool WrapCut::GetConnectorPositionAndDirection(Interaction& interaction, int connector, Vec& position, Dir& direction) {
  if (AskAxis(interaction, connector, position, direction)) return true;
  // The axis lookup has failed by now, so the normals compared here rest on the parallel plate
  // that FindPlaceBeside falls back on. Joints that are not folded right back get no axis from the
  // constructions.
  if (!ArePlateInsidePlanesOpposed(interaction, connector)) return false;
  for (const BendConstruction* const bend : interaction.GetBendConstructions()) {
    const Reference* const made = bend->GetInnerGeometry() ? bend->GetInnerGeometry() : bend->GetOuterGeometry();
    // Both the connector and the geometry are taken through their alternates before use. The first
    // construction that fits decides.
    if (!made || GetAlternateOrSame(bend->GetConnector()) != connector) continue;
    GeometryDefinition axis;
    BXUtils().EntityGetGeometryDefinition(GetAlternateOrSame(made->GetEntityTag()), axis);
    position = axis.position;
    direction = axis.axis;
    return true;
  }
  return false;
}

// Looks in the layer whose normal is the given one for the edge that runs along the bend, and
// gives the axis the sense in which that edge runs on its face. The sign matters to callers,
// because it decides which way the bend angle is counted.
void WrapCut::GetReferenceDirectionsForPlate(QOR::Version version, int plate, const Dir& normal, const Dir& axis,
                                             const Vec& axisPoint, Dir& along, Dir& across) {
  BXUtils kernel;
  std::vector<int> sides[2];
  KYMUtils::AskPlateLayerFacesBySide(version, plate, &sides[0], &sides[1]);
  Dir firstNormal;
  const bool isFirst = !sides[0].empty() && kernel.FaceGetPlaneData(sides[0].front(), firstNormal) &&
                       AreVectorsEqual(firstNormal, normal);
  // Where the bend has been taken out, a step between the ends of both plates may be nearer than the line in which they
  // meet: there the other layer touches the bend as well.
  const auto isOfBend = [&](int edge, int face) {
    GeometryDefinition layer, other;
    kernel.EntityGetGeometryDefinition(face, layer);
    const double radius = DistancePointToPlane(axisPoint, layer.position, layer.axis);
    return std::ranges::any_of(kernel.EdgeGetFaces(edge), [&](int beside) {
      // The face itself must be left out: its distance from the axis is the radius by definition,
      // so every edge would pass.
      if (beside == face) return false;
      // A neighbouring plane belongs to the bend when it is as far from the axis as this layer.
      // With a radius of 3, the other plate's layer at 3 passes and a step at 1 does not. Any
      // other surface must share the axis of the bend.
      return kernel.EntityGetGeometryDefinition(beside, other) == EntityClass::Plane
                 ? IsEqualLinear(DistancePointToPlane(axisPoint, other.position, other.axis), radius)
                 : AreLinesCoincident(other.position, other.axis, axisPoint, axis);
    });
  };
  int nearest = 0, nearestFace = 0;
  double least = 0;
  bool hasLineOfBend = false;
  for (const int face : sides[isFirst ? 0 : 1]) {
    for (const int edge : kernel.FaceGetEdges(face)) {
      GeometryDefinition curve;
      kernel.EntityGetGeometryDefinition(edge, curve);
      if (!AreDirsParallel(curve.axis, axis)) continue;
      const double distance = DistanceBetweenLines(curve.position, curve.axis, axisPoint, axis);
      const bool isLineOfBend = isOfBend(edge, face);
      // A line of the bend beats any other edge, and distance decides only between edges of the
      // same kind. One at distance 4 replaces a step at 1, and a later step at 0.5 does not win it
      // back.
      const bool isNearer = isLineOfBend == hasLineOfBend ? distance < least : isLineOfBend;
      // The first parallel edge is taken whatever its distance, as nothing has been measured yet.
      // An edge met again through a second face of the layer is taken anew with that face.
      if (nearest && edge != nearest && !isNearer) continue;
      hasLineOfBend = isLineOfBend;
      nearest = edge;
      nearestFace = face;
      least = distance;
    }
  }
  // Without a parallel edge the axis stands in for it, and along is then the axis unchanged.
  Dir edgeDirection = axis;
  if (nearest) kernel.EdgeGetDirectionOnFace(nearest, nearestFace, edgeDirection);
  along = DotProduct(edgeDirection, axis) >= 0 ? axis : -axis;
  across = -GetNormalDir(normal, along);
}

// Reversing the axis turns an angle of 90 degrees into 270. Callers therefore pass the direction
// from GetReferenceDirectionsForPlate and not the bare axis of the joint.
double WrapCut::MeasureBendAngle(const Dir& from, const Dir& to, const Dir& axis) {
  return GetAngleAboutAxis(from, to, axis);
}

bool WrapCut::GetAxisOffsetAndNeutralOffset(Interaction& interaction, int plate, int connector, double& axisOffset,
                                            double& neutralOffset, QOR::ResultType& result) {
  const QOR::Version version = interaction.GetInterfaceVersion();
  axisOffset = KYMUtils::AskJointRadius(version, connector, &result);
  if (result != QOR::ResultTypeSuccess) return false;
  const double thickness = KYMUtils::AskPlateThickness(version, plate, &result);
  if (result != QOR::ResultTypeSuccess) return false;
  const double factor = interaction.ConnectorGetNeutralFactor(connector, result);
  if (result != QOR::ResultTypeSuccess) return false;
  // The neutral layer is measured from the inside of the bend: a factor of 0.4 and a thickness of
  // 2 give 0.8, which the unfolding adds to the radius.
  neutralOffset = factor * thickness;
  return true;
}

// Asks the model alone, without turning to the bend constructions as
// GetConnectorPositionAndDirection does, and does not tell whether an axis was found.
Dir WrapCut::GetConnectorDirection(Interaction& interaction, int connector) {
  Vec position;
  Dir direction;
  AskAxis(interaction, connector, position, direction);
  return direction;
}

// Measures from the first plate's normal to the second's, about the direction of the first plate's
// edge. On failure the angle is 0 and the optional outputs are left as they were, so the returned
// value must be checked.
bool WrapCut::FindBendAngle(Interaction& interaction, int face, int other, double& angle, Dir* along, Vec* position) {
  angle = 0;
  const int plates[] = {interaction.Model()->FaceGetPlate(face), interaction.Model()->FaceGetPlate(other)};
  int connector = 0;
  Vec axisPoint;
  Dir axis, alongFirst, across;
  if (!KYMUtils::FindJointBetweenPlates(interaction.GetInterfaceVersion(), plates[0], plates[1], &connector, nullptr) ||
      !GetConnectorPositionAndDirection(interaction, connector, axisPoint, axis)) {
    return false;
  }
  const Dir normal = PlateGetNormalAwayFromAxis(interaction, plates[0], connector);
  GetReferenceDirectionsForPlate(interaction.GetInterfaceVersion(), plates[0], normal, axis, axisPoint, alongFirst,
                                 across);
  angle = MeasureBendAngle(normal, PlateGetNormalAwayFromAxis(interaction, plates[1], connector), alongFirst);
  if (along) *along = alongFirst;
  if (position) *position = axisPoint;
  return true;
}

bool WrapCut::FacesGetAxisOffsetAndNeutralOffset(Interaction& interaction, int face, int other, double& axisOffset,
                                                 double& neutralOffset, QOR::ResultType& result) {
  const int plate = interaction.Model()->FaceGetPlate(face), otherPlate = interaction.Model()->FaceGetPlate(other);
  int connector = 0;
  return KYMUtils::FindJointBetweenPlates(interaction.GetInterfaceVersion(), plate, otherPlate, &connector, &result) &&
         GetAxisOffsetAndNeutralOffset(interaction, plate, connector, axisOffset, neutralOffset, result);
}

bool WrapCut::MeasureDistancesBetweenGeometriesUnderTransform(int first, int second, const Xform& transform,
                                                              double& distance) {
  GeometryDefinition moved, other;
  const bool arePlanes = BXUtils().EntityGetGeometryDefinition(first, moved) == EntityClass::Plane &&
                         BXUtils().EntityGetGeometryDefinition(second, other) == EntityClass::Plane;
  const Dir normal = transform * moved.axis;
  // The distance is left untouched on this way out. Only between parallel planes is it the same
  // for every point, which is why one position of the second plane suffices below.
  if (!arePlanes || !AreDirsParallel(normal, other.axis)) return false;
  distance = DistancePointToPlane(other.position, transform * moved.position, normal);
  return true;
}

bool WrapCut::CommonNormalRelativeToDir(const Dir& a, const Dir& b, const Dir& direction, Dir& normal) {
  // If the common normal is z and the direction is -z, the product is -1: the normal becomes z and
  // the answer is false. A product of 0 counts as along.
  const bool isAlong = DotProduct(GetNormalDir(a, b), direction) >= 0;
  normal = isAlong ? direction : -direction;
  return isAlong;
}

// About the axis of the bend, and then by what the bend is long when it is flat.
bool WrapCut::FacesGetTransformBetweenPlateSpace(Interaction* interaction, int face, int other, Xform& transform,
                                                 QOR::ResultType& result) {
  const QOR::Version version = interaction->GetInterfaceVersion();
  const int plate = interaction->Model()->FaceGetPlate(GetAlternateOrSame(face));
  const int otherPlate = interaction->Model()->FaceGetPlate(GetAlternateOrSame(other));
  // The test for a plate other than 0 keeps two faces that both answer 0 from passing as faces of
  // one plate.
  if (plate && plate == otherPlate) {
    transform = Xform();
    return true;
  }
  int connector = 0;
  if (!KYMUtils::FindJointBetweenPlates(version, plate, otherPlate, &connector, &result)) return false;
  const Dir normal = PlateGetNormalAwayFromAxis(*interaction, plate, connector);
  const Dir otherNormal = PlateGetNormalAwayFromAxis(*interaction, otherPlate, connector);
  Vec position;
  Dir axis, along, across, otherAlong, otherAcross;
  double axisOffset = 0, neutralOffset = 0;
  // A missing axis gives false without setting a result, unlike a radius, thickness or factor that
  // cannot be read.
  if (!GetConnectorPositionAndDirection(*interaction, connector, position, axis) ||
      !GetAxisOffsetAndNeutralOffset(*interaction, plate, connector, axisOffset, neutralOffset, result)) {
    return false;
  }
  GetReferenceDirectionsForPlate(version, plate, normal, axis, position, along, across);
  GetReferenceDirectionsForPlate(version, otherPlate, otherNormal, axis, position, otherAlong, otherAcross);
  const double angle = MeasureBendAngle(normal, otherNormal, along);
  const Rot turn(along, angle);
  // The first two terms keep the axis in place while the plate turns about it. The last moves the
  // plate by the arc of the neutral layer: a radius of 3, an offset of 0.8 and a quarter turn give
  // 3.8 * 1.571, about 5.97. It uses the second plate's across direction because the shift comes
  // after the turn.
  transform = Xform(turn, position - turn * position + otherAcross * ((axisOffset + neutralOffset) * angle));
  return true;
}

// Two plates that are folded right back lie opposite each other.
bool WrapCut::ArePlateInsidePlanesOpposed(Interaction& interaction, int connector) {
  int plates[2] = {};
  QOR::ResultType result = QOR::ResultTypeSuccess;
  KYMUtils::AskJointPlates(interaction.GetInterfaceVersion(), connector, &plates[0], &plates[1], &result);
  // Both normals point away from the joint, so in plates folded back they are opposite, such as z
  // and -z, while in a flat sheet they are equal and the answer is false. The result is tested
  // first, so the plates are used only when they were found.
  return result == QOR::ResultTypeSuccess &&
         AreDirsEqual(PlateGetNormalAwayFromAxis(interaction, plates[0], connector),
                      -PlateGetNormalAwayFromAxis(interaction, plates[1], connector));
}

}  // namespace VOVERAD019
