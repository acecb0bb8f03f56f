#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/SelectionManager.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/MeasuredEnds.h"
#include "relations/finder/RelationshipFinder.h"
#include "update/UpdateManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

enum TransformType : int { FreeTransform = 0, AboutReference = 2 };

// Steps of direct drags configure and start by themselves. An edit that the host has configured waits for its start.
QOR::ResultType CheckDirectStep(const Interaction& interaction) {
  const UpdateManager* const update = interaction.GetUpdateManager();
  if (!interaction.IsOperationSet() || !update) return QOR::ResultTypeNoDirectDrag;
  return update->AwaitsStart() ? QOR::ResultTypeNotStarted : QOR::ResultTypeSuccess;
}

}  // namespace

// Makes the way free for one operation that is staged and updated without a configure of its own.
QOR::ResultType Interaction::PrepareDirectDrag() {
  if (IsOperationSet()) return QOR::ResultTypeOperationStaged;
  EnsureUpdateManager();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::EndDirectDrag(QOR::OperationType type) {
  if (!IsOperationSet()) return QOR::ResultTypeNoDirectDrag;
  if (operationsManager_->Count() > 1 || GetOperationType() != type) return QOR::ResultTypeFailed;
  // First what can run out of memory. Undo would bring back the model, but not what was known of it.
  relationshipFinder_->ClearFoundRelationships();
  if (const QOR::ResultType result = updateManager_ ? updateManager_->End() : QOR::ResultTypeSuccess) return result;
  operationsManager_->Clear();
  return QOR::ResultTypeSuccess;
}

QOR::ResultType Interaction::DragByTransformStart() {
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragByTransformOperation(FreeTransform, nullptr);
  return result;
}

QOR::ResultType Interaction::DragByTransformAboutReferenceStart(Reference* reference) {
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragByTransformOperation(AboutReference, reference);
  return result;
}

QOR::UpdateStatus Interaction::DragByTransformStep(const KernelMatrix& transform, QOR::ResultType& result) {
  result = CheckDirectStep(*this);
  if (result) return {};
  return operationsManager_->DragByTransform(transform, *updateManager_, result);
}

QOR::ResultType Interaction::DragByTransformEnd() { return EndDirectDrag(QOR::OperationTypeDragByTransform); }

QOR::ResultType Interaction::DragLinearStart(const Vec& point, const Vec& direction, const Vec& start) {
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragLinearOperation(point, direction, start);
  return result;
}

QOR::UpdateStatus Interaction::DragLinear(const Vec& point, QOR::ResultType& result) {
  result = CheckDirectStep(*this);
  if (result) return {};
  return operationsManager_->DragLinear(point, *updateManager_, result);
}

QOR::ResultType Interaction::DragLinearEnd() { return EndDirectDrag(QOR::OperationTypeDragLinear); }

QOR::ResultType Interaction::DragPlanarStart(const Vec& point, const Vec& normal, const Vec& start) {
  if (selectionManager_->IsSelectionEmpty()) return QOR::ResultTypeNothingSelected;
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragPlanarOperation(point, normal, start);
  return result;
}

QOR::ResultType Interaction::DragPlanarEnd() { return EndDirectDrag(QOR::OperationTypeDragPlanar); }

QOR::ResultType Interaction::DragRelationValueStart(Relation* relation) {
  if (const QOR::ResultType result = PrepareDirectDrag()) return result;
  if (relation && !HasValue(*relation)) return QOR::ResultTypeFailed;
  operationsManager_->CreateDragRelationOperation(relation);
  return QOR::ResultTypeSuccess;
}

QOR::UpdateStatus Interaction::DragRelationValue(double value, QOR::ResultType& result) {
  result = CheckDirectStep(*this);
  if (result) return {};
  return operationsManager_->DragRelationValue(value, *updateManager_, result);
}

QOR::ResultType Interaction::DragRelationValueEnd() { return EndDirectDrag(QOR::OperationTypeRelation); }

// Edits in one call: an operation of their own is staged, updated and dropped.

QOR::UpdateStatus Interaction::EditPatternSpacing(OperationsManager& operations) {
  EnsureUpdateManager();
  QOR::ResultType unused{};
  return operations.DragPatternSpacing(*updateManager_, unused);
}

QOR::UpdateStatus Interaction::EditCircularPatternSpacing(CircularPattern* pattern, double spacing) {
  OperationsManager operations(this);
  operations.CreateEditCircularPatternSpacingOperation(pattern, &spacing);
  return EditPatternSpacing(operations);
}

QOR::UpdateStatus Interaction::EditRectangularPatternXSpacing(RectangularPattern* pattern, double spacing) {
  OperationsManager operations(this);
  operations.CreateEditRectangularPatternXSpacingOperation(pattern, &spacing);
  return EditPatternSpacing(operations);
}

QOR::UpdateStatus Interaction::EditRectangularPatternYSpacing(RectangularPattern* pattern, double spacing) {
  OperationsManager operations(this);
  operations.CreateEditRectangularPatternYSpacingOperation(pattern, &spacing);
  return EditPatternSpacing(operations);
}

// Refused while the host has an edit staged, which keeps its update manager, and in its callbacks. Without operations
// the relations are solved.
QOR::UpdateStatus Interaction::Update(OperationsManager* operations) {
  if (IsOperationSet() || trackingManager_->IsCalledBack()) return QOR::UpdateStatusNotSolved;
  EnsureUpdateManager();
  if (!operations) {
    operations = operationsManager_.get();
    operations->CreateRelationOperation();
  }
  QOR::ResultType result{};
  const QOR::UpdateStatus status = updateManager_->UpdateOnce(*operations, result);
  operations->Clear();
  DestroyCallbackCreatedObjects();
  SwapToAlternate();
  return status;
}

}  // namespace VOVERAD019
