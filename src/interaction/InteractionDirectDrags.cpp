#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/SelectionManager.h"
#include "modelling/operations/OperationsManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

enum TransformType : int { FreeTransform = 0, AboutReference = 2 };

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
  operationsManager_->Clear();
  if (updateManager_) updateManager_->Clear();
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

QOR::ResultType Interaction::DragByTransformEnd() { return EndDirectDrag(QOR::OperationTypeDragByTransform); }

QOR::ResultType Interaction::DragLinearStart(const Vec& point, const Vec& direction, const Vec& start) {
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragLinearOperation(point, direction, start);
  return result;
}

QOR::UpdateStatus Interaction::DragLinear(const Vec& point, QOR::ResultType& result) {
  result = QOR::ResultTypeNoDirectDrag;
  if (!IsOperationSet() || !updateManager_) return {};
  result = QOR::ResultTypeSuccess;
  return operationsManager_->DragLinear(point, *updateManager_, result);
}

QOR::ResultType Interaction::DragLinearEnd() { return EndDirectDrag(QOR::OperationTypeDragLinear); }

QOR::ResultType Interaction::DragPlanarStart(const Vec& point, const Vec& direction1, const Vec& direction2) {
  if (selectionManager_->IsSelectionEmpty()) return QOR::ResultTypeNothingSelected;
  const QOR::ResultType result = PrepareDirectDrag();
  if (!result) operationsManager_->CreateDragPlanarOperation(point, direction1, direction2);
  return result;
}

// A planar drag takes its steps as a linear one does.
QOR::UpdateStatus Interaction::DragPlanar(const Vec& point, QOR::ResultType& result) {
  return DragLinear(point, result);
}

QOR::ResultType Interaction::DragPlanarEnd() { return EndDirectDrag(QOR::OperationTypeDragPlanar); }

}  // namespace VOVERAD019
