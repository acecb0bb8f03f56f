/*
 * Makes a control or interpolation point follow the entity that owns its curve. The base class
 * derives the move from the operation: either the transform of the operation itself, or the step
 * from the present place of the point to its place on the new profile curve. It records the move
 * under the tag of the point. The derived classes supply the list of points through GetPointsOf,
 * and index_ picks the entry.
 */
#include "configure/CurvePointConnections.h"

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "solver/Solver.h"
#include "solver/geometry/GeometryData.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Zero stands both for a missing point and for a point without an owner.
int GetOwnerTag(const OwnedGeometry* point) {
  const Reference* const owner = point ? point->GetOwnerEntityReference() : nullptr;
  return owner ? owner->GetEntityTag() : 0;
}

}  // namespace

CurvePointConnection::CurvePointConnection(ConfigureConnectionType type, OwnedGeometry* point, int index)
    : NewConfigureConnection(type), point_(point), index_(index), ownerEntity_(GetOwnerTag(point)) {}

std::vector<int> CurvePointConnection::ConfigureConnectionGetAllFaces() const {
  return {ownerEntity_, point_->GetGeometryTag()};
}

// Both stages of propagation do the same for a point, as it has nothing further that depends on it
// here.
void CurvePointConnection::ConfigureConnectionKYMPropagationWithoutDependentOperations(
    int face, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  ConfigureConnectionKYMPropagationWithoutChainOperations(face, operation, propagation);
}

// The owner moves, or its surface is swept from another curve.
void CurvePointConnection::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int, const KYMFaceChangeOperationData& operation, FaceChangePropagation& propagation) const {
  BXUtils kernel;
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  const int point = point_->GetGeometryTag();
  if (const FaceTransform* const transform = operation.Get<FaceTransform>()) {
    KernelMatrix matrix;
    if (kernel.TransfGetMatrix(transform->transform, matrix)) change.SetTransform(matrix);
  } else {
    // Without a transform the new place can only come from a replacement surface that is swept, by
    // way of its profile curve. For anything else no change is recorded.
    const int surface = operation.GetReplacementSurface();
    Dir direction;
    int profile = 0;
    if (!surface || !kernel.SweptSurfaceGetData(surface, direction, profile)) return;
    const std::vector<Vec> points = GetPointsOf(GeometryData({profile, nullptr}));
    Vec position;
    // The new curve may have fewer points than the old one. With index 4 and four points, 0 to 3,
    // there is no counterpart and the point is left alone.
    if (index_ >= std::ssize(points) || !kernel.PointGetData(point, &position)) return;
    // A point that is already in place gets no entry, so it does not count as moved.
    if (ArePositionsCoincident(position, points[index_])) return;
    // The shift is the new place minus the old one: from (1, 0, 0) to (1, 2, 0) it is (0, 2, 0).
    change.SetTransform(Xform(Rot(), points[index_] - position));
  }
  propagation.connections.SetGeometryChange(point, change);
}

// Also when the owner stands in for the one of a profile, as it does in an update.
std::vector<int> CurvePointConnection::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  return entity == GetOwnerTag(point_) ? std::vector{point_->GetGeometryTag()} : std::vector<int>();
}

bool CurvePointConnection::ConfigureConnectionIsConfigured(Solver& solver) const {
  // The point has no state of its own in the solver here: it counts as configured once its owner
  // is.
  return solver.IsConfigured(RefDefPair{ownerEntity_, nullptr});
}

// The point must not be null, as its index is read before the base class is built.
ConfigureConnectionControlPoint::ConfigureConnectionControlPoint(ControlPoint* point)
    : CurvePointConnection(ConfigureConnectionTypeControlPoint, point, point->GetUIndex()), controlPoint_(point) {}

std::vector<Vec> ConfigureConnectionControlPoint::GetPointsOf(const GeometryData& curve) const {
  // A curve that is neither a B-curve nor a conic gives an empty list, which every index exceeds,
  // so the propagation then ends without a change.
  if (const BcurveDef* const bcurve = curve.GetBcurveDef()) return bcurve->controlPoints;
  return curve.GetConicDef() ? curve.GetConicDef()->GetPoints() : std::vector<Vec>();
}

// Uses the copy constructor, so an owner set by SetOwnerEntity goes along into the other array.
void ConfigureConnectionControlPoint::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnection(std::make_unique<ConfigureConnectionControlPoint>(*this));
}

ConfigureConnectionInterpolationPoint::ConfigureConnectionInterpolationPoint(InterpolationPoint* point)
    : CurvePointConnection(ConfigureConnectionTypeInterpolationPoint, point, point->GetIndex()),
      interpolationPoint_(point) {}

std::vector<Vec> ConfigureConnectionInterpolationPoint::GetPointsOf(const GeometryData& curve) const {
  return curve.GetBcurveDef() ? curve.GetBcurveDef()->interpolationPoints : std::vector<Vec>();
}

void ConfigureConnectionInterpolationPoint::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnection(std::make_unique<ConfigureConnectionInterpolationPoint>(*this));
}

}  // namespace VOVERAD019
