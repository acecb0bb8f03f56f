/*
 * Holds the faces and edges of one slot and sorts further faces to its two sides. The constructor
 * enters the ends and the first face of each side; AddConnector later takes in a face whose plane
 * coincides with that of a side's first face. A map gives the side of a face, and a list beside it
 * keeps the order of entry, on which the plane test relies. SetConnectorSide fills both, so they
 * hold the same faces.
 */
#include "sheetmetal/Slotdog.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

void AddNew(std::vector<int>& tags, int tag) {
  if (std::ranges::find(tags, tag) == tags.end()) tags.push_back(tag);
}

}  // namespace

// AddNew keeps a single entry when both ends are the same face. Side 0 must be entered before side
// 1, because GetConnectorSide takes connectors_[0] and connectors_[1] as the model faces of the
// two sides.
Slotdog::Slotdog(int index, int end0, int end1, int side0, int side1, const std::vector<int>& tangentEdges,
                 const std::vector<Vec>& edgePositions, const std::vector<Dir>& edgeDirections)
    : index_(index), tangentEdges_(tangentEdges), edgePositions_(edgePositions), edgeDirections_(edgeDirections) {
  AddNew(axialEnds_, end0);
  AddNew(axialEnds_, end1);
  SetConnectorSide(side0, 0);
  SetConnectorSide(side1, 1);
}

// A face that is already known keeps its first side and is not listed again.
void Slotdog::SetConnectorSide(int face, int side) {
  if (connectorSides_.emplace(face, side).second) connectors_.push_back(face);
}

bool Slotdog::TestIsFaceAxialEnd(int face) const { return std::ranges::find(axialEnds_, face) != axialEnds_.end(); }

int Slotdog::GetAllFaces(std::vector<int>& faces) const {
  faces = axialEnds_;
  faces.insert(faces.end(), connectors_.begin(), connectors_.end());
  return static_cast<int>(faces.size());
}

void Slotdog::GetPlaneConnectors(std::vector<int>& side0Faces, std::vector<int>& side1Faces) const {
  for (const auto& [face, side] : connectorSides_) (side == 0 ? side0Faces : side1Faces).push_back(face);
}

// The directions come in pairs, one pair for each side, so 0 and 2 are the first edges of the two
// sides. With fewer than three directions the answer is false.
bool Slotdog::AreSidesParallel() const {
  return edgeDirections_.size() > 2 && AreDirsParallel(edgeDirections_[0], edgeDirections_[2]);
}

// Known faces are answered from the map without asking the kernel; another face is compared by
// plane with the first face of each side.
int Slotdog::GetConnectorSide(BXUtils& kernel, int face) const {
  const auto known = connectorSides_.find(face);
  if (known != connectorSides_.end()) return known->second;
  GeometryDefinition plane;
  kernel.EntityGetGeometryDefinition(face, plane);
  // The size limit covers a slot made by default, which has no connectors, and one whose two sides
  // were given as the same face, which has one.
  for (int side = 0; side < 2 && side < static_cast<int>(connectors_.size()); ++side) {
    GeometryDefinition ofSide;
    kernel.EntityGetGeometryDefinition(connectors_[side], ofSide);
    if (ArePlanesCoincident(plane.position, plane.axis, ofSide.position, ofSide.axis)) return side;
  }
  return -1;
}

// The slot stays unchanged when the face fits neither side. Edge positions and directions are not
// extended, so they need not match the tangent edges in number afterwards.
bool Slotdog::AddConnector(BXUtils& kernel, int face, const std::vector<int>& edges) {
  const int side = GetConnectorSide(kernel, face);
  if (side < 0) return false;
  SetConnectorSide(face, side);
  for (const int edge : edges) AddNew(tangentEdges_, edge);
  return true;
}

}  // namespace VOVERAD019
