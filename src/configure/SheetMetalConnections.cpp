/*
 * Tells a configure which faces to visit next from a face of a contour flange or a corner. In a
 * flange the step from master to dependent faces is open to all masters, while the way back starts
 * only at leading faces. In a corner the steps run between neighbouring groups, with the second in
 * the middle.
 */
#include "configure/SheetMetalConnections.h"

#include <algorithm>

#include "common/Lists.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {
namespace {

// Appends the groups in argument order; a face in two groups comes out twice.
template <class... Groups>
std::vector<int> Join(const Groups&... groups) {
  std::vector<int> faces;
  (faces.insert(faces.end(), groups.begin(), groups.end()), ...);
  return faces;
}

}  // namespace

ContourFlangeMasterDependency::ContourFlangeMasterDependency(Interaction* interaction,
                                                             const std::vector<int>& masterFaces,
                                                             const std::vector<int>& dependentFaces,
                                                             const FlangePosition& position)
    : NewConfigureConnection(ConfigureConnectionTypeContourFlangeMasterDependency),
      masterFaces_(masterFaces.begin(), masterFaces.end()),
      dependentFaces_(dependentFaces.begin(), dependentFaces.end()),
      position_(position) {
  // Runs after position_ is set, which the row test reads, so the flange must not be null. In the
  // top row all dependent faces lead, elsewhere only layer faces.
  for (const int face : dependentFaces_) {
    if (IsTopRowThickness() || BaseOf(interaction)->Model()->FaceIsLayerFace(face)) leadingFaces_.insert(face);
  }
}

bool ContourFlangeMasterDependency::IsTopRowThickness() const {
  // With 3 rows, row 3 is the one that matches.
  return position_.row == position_.flange->GetNumRows();
}

std::vector<int> ContourFlangeMasterDependency::ConfigureConnectionGetAllFaces() const {
  return Join(masterFaces_, dependentFaces_);
}

std::vector<int> ContourFlangeMasterDependency::GetAllMasterFaces() const { return Join(masterFaces_, leadingFaces_); }

std::vector<int> ContourFlangeMasterDependency::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  // A face in both sets counts as a master, since that test comes first.
  if (masterFaces_.contains(entity)) return Join(dependentFaces_);
  return leadingFaces_.contains(entity) ? Join(masterFaces_) : std::vector<int>();
}

void ContourFlangeMasterDependency::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddContourFlangeMasterDependency(std::make_unique<ContourFlangeMasterDependency>(*this));
}

std::vector<int> CornerThicknessFaceConnection::ConfigureConnectionGetAllFaces() const {
  return Join(first_, second_, third_);
}

std::vector<int> CornerThicknessFaceConnection::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  // First and third reach each other only through the second: from groups {1}, {2}, {3}, face 1
  // leads to 2, and 2 leads to 1 and 3.
  if (Contains(first_, entity)) return second_;
  if (Contains(second_, entity)) return Join(first_, third_);
  return Contains(third_, entity) ? second_ : std::vector<int>();
}

void CornerThicknessFaceConnection::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddCornerThicknessFaceConnection(std::make_unique<CornerThicknessFaceConnection>(*this));
}

}  // namespace VOVERAD019
