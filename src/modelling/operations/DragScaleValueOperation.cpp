#include "modelling/operations/DragScaleValueOperation.h"

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "solver/Solver.h"
#include "solver/patterns/SolverPatterns.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

DragScaleValueOperation::DragScaleValueOperation(Interaction* interaction, const std::vector<int>& entities,
                                                 const Vec& centre)
    : Operation(interaction), entities_(entities), centre_(centre) {}

QOR::OperationType DragScaleValueOperation::GetType() const { return QOR::OperationTypeDragScaleValue; }

void DragScaleValueOperation::ResetConfigure() {
  Operation::ResetConfigure();
  scale_ = 1;
}

void DragScaleValueOperation::SetupForSolve(Solver& solver) { solver.Patterns().SetScalingValue(scale_); }

void DragScaleValueOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  solver.Patterns().SetScaledEntitiesDriving();
}

QOR::ResultType DragScaleValueOperation::SetNewValue(double scale) {
  scale_ = scale;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragScaleValueOperation::GetNewValue(double& scale) const {
  scale = scale_;
  return QOR::ResultTypeSuccess;
}

QOR::ResultType DragScaleValueOperation::GetPosition(Vec& position) const {
  position = centre_;
  return QOR::ResultTypeSuccess;
}

void DragScaleValueOperation::GetSeedData(RefDefPairs& seeds) {
  for (const int entity : entities_) seeds.push_back({entity, nullptr});
  GetAdaptiveLiftSeedData(seeds);
}

bool DragScaleValueOperation::GetOperationFaces(std::vector<int>& faces) {
  faces.insert(faces.end(), entities_.begin(), entities_.end());
  return true;
}

void DragScaleValueOperation::GetNonBlendFaces(std::vector<int>& faces) { GetOperationFaces(faces); }

// Lines stay parallel, and circles get another radius.
std::optional<GeometryChangeForUpdate> DragScaleValueOperation::GetProfileChange(int entity) const {
  GeometryDefinition shape;
  const EntityClass kind = BaseOf(interaction_)->GetBXUtils().EntityGetGeometryDefinition(entity, shape);
  if (kind != EntityClass::Line && kind != EntityClass::Circle && kind != EntityClass::Point) return std::nullopt;
  const Vec place =
      kind == EntityClass::Line ? ProjectPointOnLine(centre_, shape.position, shape.axis) : shape.position;
  GeometryChangeForUpdate change;
  change.SetChange(GeometryChangeForUpdate::Moved);
  change.SetTransform(Xform(Rot(), (scale_ - 1) * (place - centre_)));
  if (kind == EntityClass::Circle) {
    change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged);
    change.SetRadius((scale_ - 1) * shape.radius);
  }
  return change;
}

bool DragScaleValueOperation::AddFaceChanges(FaceChanger& changer) {
  changer.KeepThicknessOfPlates(entities_);
  KYMFaceChangeOperationData scaling;
  if (!scaling.GenerateDragScaleValueOperation(scale_, centre_)) return false;
  if (!changer.RecordsSolution()) scaling.entityChange = {};
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const int entity : entities_) {
    int swept = entity;
    // Corners go where their edges do, and edges that are not swept where the solver has them.
    if (!changer.GetSweptEntity(entity, swept) || kernel.EntityIsVertex(entity)) continue;
    KYMFaceChangeOperationData* const change = changer.AddOwnOperation(swept);
    if (!change) continue;
    if (swept != entity && kernel.EntityIsEdge(entity)) {
      kernel.EntityTransferLabelledData(kernel.EdgeGetCurve(entity), entity, false);
    }
    change->CopyOperationData(scaling);
  }
  changer.CollectEntitiesMappingProfileEntities(*this);  // the solver has nothing to add to them
  return true;
}

}  // namespace VOVERAD019
