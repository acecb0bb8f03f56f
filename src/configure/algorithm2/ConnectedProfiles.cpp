#include "configure/algorithm2/ConnectedProfiles.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

// Most parts have no wires: nothing of this concerns them.

bool ConnectedProfiles::HasWires() const {
  return !interaction_.GetProfiles().empty() || !interaction_.GetThreeDSketches().empty();
}

void ConnectedProfiles::AddConnectedEllipseKeepShapeConstruction(int entity) {
  const bool isEllipse =
      HasWires() && kernel_.EntityIsEdge(entity) && kernel_.EntityGetGeometryClass(entity) == EntityClass::Ellipse;
  if (isEllipse) KeepEllipseShape(entity);
}

void ConnectedProfiles::AddConnectedConicBlendVirtualVertices(const RefDefPair& pair) {
  if (HasWires() && interaction_.EntityIsProfileOrSketchEdge(pair.entity)) AddVirtualVerticesOfConicBlends(pair.entity);
}

void ConnectedProfiles::AddConnectedOffsetCurveData(int entity) {
  if (HasWires() && kernel_.EntityIsLabelledOffsetCurve(entity)) AddOffsetCurve(entity);
}

void ConnectedProfiles::AddConnectedProfileEdgeHeightConstruction(int entity) {
  if (HasWires()) LockCurveHeights(entity);
}

bool ConnectedProfiles::AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next) {
  return !interaction_.IsProfileEntity(pair.entity) || AddEffectivelySelectedOfWire(pair, next);
}

void ConnectedProfiles::CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds) {
  if (!interaction_.GetProfiles().empty()) SetHeightLockedBcurves(seeds);
}

bool ConnectedProfiles::ShouldAddProfileArcHeightConstruction(int entity) {
  return interaction_.EntityIsProfileOrSketchEdge(entity) && IsArcHeightKept(entity);
}

bool ConnectedProfiles::ShouldAddProfileBcurveHeightConstruction(int entity) {
  return interaction_.EntityIsProfileOrSketchEdge(entity) && IsBcurveHeightKept(entity);
}

// Cylinders.

void ConnectedProfiles::AddCylinderHeightConstructions() {
  const QOR::GeometryStretchMode mode =
      interaction_.GetConfigureOptions()->GetGeometryStretchMode(QOR::GeometryTypeCylinder);
  if (!HasWires() && mode != QOR::GeometryStretchModeOff) AddCylinderHeights();
}

void ConnectedProfiles::AddConnectedCylinderHeightConstruction(int entity) {
  if (!cylinderHeights_.empty()) HoldCylinderHeights(entity);
}

bool ConnectedProfiles::GetCylinderHeight(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) const {
  const auto found = cylinderHeights_.find(face);
  if (found == cylinderHeights_.end()) return false;
  if (firstEdge) *firstEdge = found->second.firstEdge;
  if (secondEdge) *secondEdge = found->second.secondEdge;
  if (vertices) *vertices = found->second.vertices;
  return true;
}

bool ConnectedProfiles::IsVertexUsedInCylinderHeightConstruction(int vertex) const {
  for (const auto& [face, height] : cylinderHeights_) {
    if (std::find(height.vertices.begin(), height.vertices.end(), vertex) != height.vertices.end()) return true;
  }
  return false;
}

}  // namespace VOVERAD019
