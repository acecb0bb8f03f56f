/*
 * Keeps derived geometry in line with the curves and members it follows, and makes new kernel
 * geometry for the host. The methods that create curves, points and planes hand their kernel call
 * to CreateGeometry, which checks the partition, runs the call and enters the new tag in
 * createdGeometries. That list is the shared state: CreateWireBodies takes curves out of it once
 * edges lie on them, and ReplaceCreatedGeometry swaps one entry for another. The result argument
 * is written on failure and left alone on success, so the caller must set it beforehand.
 */
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "features/holes/HoleFeatureDataUnit.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionState.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/DirectEdits.h"
#include "modelling/Model.h"
#include "modelling/options/CreateWireBodiesOptions.h"
#include "relations/EquivalenceClass.h"
#include "solver/geometry/GeometryData.h"
#include "update/tracking/TrackingData.h"

namespace VOVERAD019 {

void Interaction::BringGeometryToItsMembers() {
  for (EquivalenceClass* const shared : GetEquivalenceClasses()) shared->FollowMembers();
  for (VirtualVertex* const vertex : GetVirtualVertices()) vertex->FollowReferences();
  const auto follow = [this](auto* point, const auto&... curve) {
    // A point whose FollowCurve answers false leaves no tracking record, nor does any point while
    // tracking is off.
    if (!point->FollowCurve(curve...) || !TrackingGetTrackChanges()) return;
    TrackingData::CreateBrentaMapData(*GetTrackingManager(), QOR::TrackingDataTypeChanged)
        ->AddModifiedTag(point->GetGeometryTag());
  };
  for (CentrePoint* const point : GetCentrePoints()) follow(point);
  for (CoincidentPoint* const point : GetCoincidentPoints()) follow(point);

  std::map<int, GeometryData> curves;  // a free curve may have hundreds of points, and is read once for all
  const auto followFreeCurve = [&](auto* point) {
    // Points without a curve are passed over before their owner reference is asked for its tag.
    if (!point->HasCurve()) return;
    const int curve = point->GetOwnerEntityReference()->GetEntityTag();
    // The GeometryData is built only when the curve is new to the map. With three control points
    // on curve 50, the first causes the reading and the other two share the entry. The map ends
    // with this call, so no reading is carried over to a later state of the curve.
    follow(point, curves.try_emplace(curve, RefDefPair{curve, nullptr}).first->second);
  };
  for (ControlPoint* const point : GetControlPoints()) followFreeCurve(point);
  for (InterpolationPoint* const point : GetInterpolationPoints()) followFreeCurve(point);
}

// Geometry of the host is free in the partition that it has made current, and goes when that partition rolls back.
template <class Make>
int Interaction::CreateGeometry(QOR::ResultType& result, Make make) {
  // Checked before make runs, so that a refusal leaves no geometry behind.
  const int partition = kernel_->SessionGetCurrentPartition();
  if (partition == partition_) {  // which holds application items only
    result = QOR::ResultTypePartitionsDiffer;
    return 0;
  }
  // Comes before make, so that the partition is already set to roll when the new geometry appears
  // in it.
  PartitionSetRolling(partition);
  const int geometry = make();
  if (!geometry) {
    result = QOR::ResultTypeFailed;
    return 0;
  }
  Change(state_->createdGeometries).AddOnce(geometry);
  // Free geometry has no body and needs nothing more. If the new entity does belong to one, that
  // body is recorded as seen.
  const QORBody body = QORBody::QORBodyOfEntity(geometry);
  if (body.IsNotNull()) AddSeenBody(body);
  return geometry;
}

int Interaction::CreateCircle(const Vec& centre, const Dir& axis, double radius, const Dir& xAxis,
                              QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->CircleCreate(centre, axis, radius, &xAxis); });
}

int Interaction::CreateConic(const ConicDef& conic, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->ConicCreate(conic); });
}

int Interaction::CreateEllipse(const Vec& centre, const Dir& axis, const Dir& xAxis, double majorRadius,
                               double minorRadius, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->EllipseCreate(centre, axis, xAxis, majorRadius, minorRadius); });
}

int Interaction::CreateLine(const Vec& position, const Dir& direction, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->LineCreate(position, direction); });
}

int Interaction::CreatePlane(const Vec& position, const Dir& normal, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->PlaneCreate(position, normal); });
}

int Interaction::CreatePoint(const Vec& position, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->PointCreate(position); });
}

int Interaction::CreateSplineCurve(const BcurveDef& curve, QOR::ResultType& result) {
  return CreateGeometry(result, [&] { return kernel_->BcurveCreate(curve); });
}

// Declines each call without turning to the kernel.
int Interaction::CreateOffsetCurve(int, double, QOR::OffsetCurveSide, const BcurveDef*, QOR::ResultType& result) {
  result = QOR::ResultTypeNotAllowed;
  return 0;
}

// The feature carries the frame of the hole, as a coordinate system on it would.
int Interaction::CreateHoleFeature(const HoleFeatureDataUnit& hole) {
  // Zero means that no feature was made. A frame that cannot be written does not undo the feature,
  // whose tag is returned all the same.
  const int feature = CreateToolkitHoleFeature(this, hole);
  if (!feature) return 0;
  CSysAttribData frame;
  CoordinateSystem::CreateEmptyAttributeOnEntity(this, feature, frame.attribute);
  frame.origin = hole.origin;
  // Axes 0 and 2 take the x and z directions of the hole; axis 1 is not set here.
  frame.axes[0] = {true, hole.xAxis};
  frame.axes[2] = {true, hole.zAxis};
  frame.constrainingType = QOR::CoordinateSystemConstrainingTypeRigidToNCS;
  // The empty attribute is already on the feature at this point, so a failed write would leave it
  // there without its data. It is deleted, provided that it is still valid.
  if (!frame.WriteAttributeData(CoordinateSystem::GetCurrentAttribVersion()) &&
      kernel_->EntityIsValid(frame.attribute)) {
    kernel_->EntityDelete(frame.attribute);
  }
  return feature;
}

// A curve on which an edge lies is no longer free.
bool Interaction::CreateWireBodies(const std::vector<int>& curves,
                                   const std::vector<std::pair<double, double>>& intervals,
                                   const std::map<CurveEnd, std::vector<CurveEnd>>& connectedEnds, bool asSingleBody,
                                   std::vector<int>& bodies, std::vector<int>& edges, QOR::ResultType& result) {
  PartitionSetRolling(kernel_->SessionGetCurrentPartition());
  if (!Model::MakeWireBodies(this, curves, intervals, connectedEnds, asSingleBody, bodies, edges)) {
    result = QOR::ResultTypeFailed;
    return false;
  }
  // Curves leave the list in two ways: those under a new edge are found through the edges, and
  // input curves that did not survive the modelling through their validity. An input curve that is
  // still valid and lies under no new edge stays listed.
  auto& geometries = Change(state_->createdGeometries);
  for (const int edge : edges) geometries.Remove(kernel_->EdgeGetCurve(edge));
  for (const int curve : curves) {
    if (!kernel_->EntityIsValid(curve)) geometries.Remove(curve);
  }
  return true;
}

SharedList<int> Interaction::GetCreatedGeometries() const { return state_->createdGeometries; }

bool Interaction::IsCreatedGeometry(int geometry) const { return state_->createdGeometries.contains(geometry); }

void Interaction::ReplaceCreatedGeometry(int oldGeometry, int newGeometry) {
  // A tag that is not in the list has nothing to replace, so the new one is not entered either.
  if (!IsCreatedGeometry(oldGeometry)) return;
  auto& geometries = Change(state_->createdGeometries);
  geometries.Remove(oldGeometry);
  geometries.AddOnce(newGeometry);
}

}  // namespace VOVERAD019
