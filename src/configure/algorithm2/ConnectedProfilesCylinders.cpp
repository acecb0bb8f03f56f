// Parts of cylinders that keep their extent along the circle while the edit moves one of their straight edges.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/ConnectedTopology.h"
#include "configure/algorithm2/ProfileTangency.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/Interval.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "modelling/operations/OperationsManager.h"

namespace VOVERAD019 {

// Records cylindrical faces on which a drag moves one straight edge, so that a rule can later hold
// or scale their extent along the circle. For each such face cylinderHeights_ keeps the moved
// edge, the opposite one, a cylinder that runs on smoothly beyond it and one vertex for each edge.
// This method has to fill that map before the others are asked, since they answer 0 or false for a
// face without a record. As the expansion reaches a face or one of its edges,
// AddConnectedCylinderHeightConstruction turns the record into a rule, once for each face.
void ConnectedProfiles::AddCylinderHeightConstructions() {
  const QOR::GeometryStretchMode mode =
      BaseOf(interaction_).GetConfigureOptions()->GetGeometryStretchMode(QOR::GeometryTypeCylinder);
  if (HasWires() || mode == QOR::GeometryStretchModeOff) return;
  for (const auto& [face, edges] : CollectStretchedCylinders()) {
    CylinderHeight height;
    // A face with two entries, as when seeds move both of its ends, gets no record. The record is
    // stored only after every test has passed, so a half-filled one is dropped.
    if (edges.size() == 1 && FindCylinderHeight(face, edges.front(), height)) cylinderHeights_[face] = height;
  }
}

// Each with the straight edges that the drag moves.
std::map<int, std::vector<int>> ConnectedProfiles::CollectStretchedCylinders() {
  std::map<int, std::vector<int>> cylinders;
  const QOR::OperationType type = manager_.GetOperationsManager()->GetFirstOperationType();
  // This compares positions in the enumeration: types from DragLinear to DragRotate count, and
  // after another first operation there is nothing to stretch.
  if (type < QOR::OperationTypeDragLinear || type > QOR::OperationTypeDragRotate) return cylinders;
  Pairs seeds;
  manager_.GetSeedData(seeds);
  const auto add = [&](int face, int edge) {
    if (kernel_.FaceIsCylindrical(face)) cylinders[face].push_back(edge);
  };
  for (const RefDefPair& seed : seeds) {
    if (kernel_.EntityIsEdge(seed.entity) && kernel_.EntityIsLinear(seed.entity)) {
      for (const int face : kernel_.EdgeGetFaces(seed.entity)) add(face, seed.entity);
    } else if (kernel_.EntityIsFace(seed.entity)) {
      for (const int face : tangency_->GetTangentFacesOfFace(seed.entity)) {
        // These common edges are not tested for being straight. FindOtherHeightEdge later returns
        // 0 for one that is not among the lines of the face.
        for (const int edge : kernel_.FacesGetCommonEdges(seed.entity, face)) add(face, edge);
      }
    }
  }
  return cylinders;
}

// The steps build on each other: the far edge is needed to examine what lies beyond, and both
// edges are needed to test purity and to find the vertices. On failure the height may be partly
// filled and must not be used.
bool ConnectedProfiles::FindCylinderHeight(int face, int edge, CylinderHeight& height) {
  if (manager_.GetSelectedEntityTags().contains(face) || BaseOf(interaction_).Model()->EntityIsBlend(face))
    return false;
  double span = 0;
  height.firstEdge = edge;
  height.secondEdge = FindOtherHeightEdge(face, edge, span);
  if (!height.secondEdge || IsPositiveAngular(span - ConfigureOptions::GetAngleThresholdForCylinderStretching()) ||
      !ExamineBeyond(face, height)) {
    return false;
  }
  // The relations of the face are looked up first, so that they are known when purity is asked
  // about below.
  manager_.Find().FindEquivalenceClassesAndRelations({{face, nullptr}});
  return manager_.Purity().IsFacePureBetweenEdges(face, edge, height.secondEdge) &&
         GetCylinderHeightVertices(face, height);
}

// The straight edge where the face ends on the other side. Only one may lie on each.
int ConnectedProfiles::FindOtherHeightEdge(int face, int edge, double& span) {
  Interval u, v;
  UVBox box;
  bool isAngleU = false, isAngleV = false;
  int surface = 0;
  kernel_.EntityGetGeometryDefinition(face, &surface);
  const auto [isClosedU, isClosedV] = kernel_.FaceGetPeriodicity(face);
  // A face that is closed in either direction has no two ends to measure between, and a surface
  // without an angular parameter has no extent along a circle.
  if (isClosedU || isClosedV || !kernel_.SurfaceGetParams(surface, u, v, isAngleU, isAngleV) ||
      !(isAngleU || isAngleV) || !kernel_.FaceGetUVBox(face, box)) {
    return 0;
  }
  const Interval range = isAngleU ? Interval{box.uLow, box.uHigh} : Interval{box.vLow, box.vHigh};
  // The span is set even when 0 is returned further down, so it means something only together with
  // an edge.
  span = range.high - range.low;
  const auto isAtBound = [&](int vertex) {
    double atU = 0, atV = 0;
    if (!kernel_.EntityParameteriseVector(surface, kernel_.VertexGetPosition(vertex), &atU, &atV)) return false;
    const double angle = isAngleU ? atU : atV;
    // The remainder takes out full turns. With a low bound of -0.1, a vertex parameterised at
    // 6.183 differs by about 6.283, which leaves zero, so it counts as lying at that bound.
    return IsZeroAngular(std::remainder(angle - range.low, 2 * std::numbers::pi)) ||
           IsZeroAngular(std::remainder(angle - range.high, 2 * std::numbers::pi));
  };
  std::vector<int> bounds = kernel_.FaceGetEdgesOfGeometryClass(face, EntityClass::Line);
  std::erase_if(bounds, [&](int each) { return !std::ranges::any_of(kernel_.EdgeGetVertices(each), isAtBound); });
  // If one side is split into two lines, three remain and the answer is 0, because no single edge
  // could stand for that side.
  if (bounds.size() != 2 || !std::ranges::count(bounds, edge)) return 0;
  return bounds[bounds[0] == edge ? 1 : 0];
}

// False when what lies beyond the far edge could not follow.
bool ConnectedProfiles::ExamineBeyond(int face, CylinderHeight& height) {
  std::vector<int> beyond = kernel_.EdgeGetFaces(height.secondEdge);
  std::erase(beyond, face);
  // With no other face at the far edge nothing has to follow, so that passes; several others fail.
  if (beyond.size() != 1) return beyond.empty();
  std::vector<int> unders;
  // A reblend is settled here by its number of unders and is never stored as the cylinder beyond.
  if (manager_.IsReblend(beyond.front(), nullptr, &unders)) return unders.size() == 2;
  const bool isTangent = std::ranges::count(tangency_->GetTangentFacesOfFace(face), beyond.front()) > 0;
  if (isTangent && kernel_.FaceIsCylindrical(beyond.front())) height.beyond = beyond.front();
  return true;
}

int ConnectedProfiles::GetCylinderBeyondHeight(int face, int edge) const {
  const auto found = cylinderHeights_.find(face);
  return found != cylinderHeights_.end() && found->second.secondEdge == edge ? found->second.beyond : 0;
}

// The map is keyed by the stretched face, so each record is searched for one whose far side runs
// on into this face. Its far edge is then the near edge here, and the vertex comes from the
// opposite one.
int ConnectedProfiles::FindEndBeyondHeight(int face) {
  for (const auto& [stretched, height] : cylinderHeights_) {
    double span = 0;
    const int far = height.beyond == face ? FindOtherHeightEdge(face, height.secondEdge, span) : 0;
    if (far) return kernel_.EdgeGetVertices(far).front();
  }
  return 0;
}

// The order matters: vertices[0] comes from the moved edge and vertices[1] from the far one.
// Success means that there are exactly two, which AddCylinderHeightRule relies on when it indexes
// them.
bool ConnectedProfiles::GetCylinderHeightVertices(int face, CylinderHeight& height) {
  for (const int edge : {height.firstEdge, height.secondEdge}) {
    VirtualVertexFoundation::Pivots pivots;
    VirtualVertexFoundation::s_findPivotPointsForEntity(&interaction_, &manager_.Purity(),
                                                        kernel_.EdgeGetVertices(edge), face, 0, true, pivots);
    if (pivots.empty()) return false;
    int end = pivots.front().vertex;
    if (pivots.front().isVirtual) {
      const auto point = manager_.Topology().SetUpVirtualVertex(pivots.front(), {face}, true);
      end = point.entity;
      if (point.virtualVertex) heightVirtualVertices_.push_back(point.virtualVertex);
    }
    if (!end) return false;
    height.vertices.push_back(end);
  }
  return true;
}

void ConnectedProfiles::AddConnectedCylinderHeightConstruction(int entity) {
  if (cylinderHeights_.empty()) return;
  if (kernel_.EntityIsFace(entity)) AddCylinderHeightRule(entity);
  if (!kernel_.EntityIsEdge(entity)) return;
  for (const int face : kernel_.EdgeGetFaces(entity)) AddCylinderHeightRule(face);
}

void ConnectedProfiles::AddCylinderHeightRule(int face) {
  const auto found = cylinderHeights_.find(face);
  // The face is entered as ruled only once a record is found. Reaching it again through another of
  // its edges then adds no second rule.
  if (found == cylinderHeights_.end() || !ruledCylinders_.insert(face).second) return;
  const bool isScaled = BaseOf(interaction_).GetConfigureOptions()->GetGeometryStretchMode(QOR::GeometryTypeCylinder) ==
                        QOR::GeometryStretchModeScaled;
  const auto create = isScaled ? ConfigureRule::CreateScaleCylinderRule : ConfigureRule::CreateKeepCylinderHeightRule;
  const std::vector<int>& ends = found->second.vertices;
  manager_.AddNewRule(create({face, nullptr}, ends[0], ends[1]));
}

// When there is no record the outputs are left untouched, so callers must test the result before
// reading them.
bool ConnectedProfiles::GetCylinderHeight(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) const {
  const auto found = cylinderHeights_.find(face);
  if (found == cylinderHeights_.end()) return false;
  if (firstEdge) *firstEdge = found->second.firstEdge;
  if (secondEdge) *secondEdge = found->second.secondEdge;
  if (vertices) *vertices = found->second.vertices;
  return true;
}

bool ConnectedProfiles::IsVertexUsedInCylinderHeightConstruction(int vertex) const {
  return std::ranges::any_of(
      cylinderHeights_, [&](const auto& height) { return std::ranges::count(height.second.vertices, vertex) > 0; });
}

}  // namespace VOVERAD019
