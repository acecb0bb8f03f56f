#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "interaction/InteractionState.h"

namespace VOVERAD019 {

// Geometry of the host is free in the partition that it has made current, and goes when that partition rolls back.
template <class Make>
int Interaction::CreateGeometry(QOR::ResultType& result, Make make) {
  const int partition = kernel_->SessionGetCurrentPartition();
  if (partition == partition_) {  // which holds application items only
    result = QOR::ResultTypePartitionsDiffer;
    return 0;
  }
  PartitionSetRolling(partition);
  const int geometry = make();
  if (!geometry) {
    result = QOR::ResultTypeFailed;
    return 0;
  }
  Change(state_->createdGeometries).insert(geometry);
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

int Interaction::CreateOffsetCurve(int, double, QOR::OffsetCurveSide, const BcurveDef*, QOR::ResultType& result) {
  result = QOR::ResultTypeNotAllowed;
  return 0;
}

const std::set<int>& Interaction::GetCreatedGeometries() const { return *state_->createdGeometries; }

bool Interaction::IsCreatedGeometry(int geometry) const { return state_->createdGeometries->contains(geometry); }

void Interaction::ReplaceCreatedGeometry(int oldGeometry, int newGeometry) {
  if (!IsCreatedGeometry(oldGeometry)) return;
  std::set<int>& geometries = state_->createdGeometries.Edit();
  geometries.erase(oldGeometry);
  geometries.insert(newGeometry);
}

}  // namespace VOVERAD019
