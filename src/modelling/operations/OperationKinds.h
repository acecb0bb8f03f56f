#pragma once

#include "common/TypeTable.h"
#include "host/Enums.h"
#include "modelling/operations/BlendRadiusOperation.h"
#include "modelling/operations/ChangeAndEvaluateOperation.h"
#include "modelling/operations/ChangeConnectorNeutralFactorOperation.h"
#include "modelling/operations/ConicRhoOperation.h"
#include "modelling/operations/CreateOffsetOperation.h"
#include "modelling/operations/DragByTransformOperation.h"
#include "modelling/operations/DragLinearOperation.h"
#include "modelling/operations/DragPlanarOperation.h"
#include "modelling/operations/DragRotateOperation.h"
#include "modelling/operations/DragScaleValueOperation.h"
#include "modelling/operations/EditChamfersOperation.h"
#include "modelling/operations/EditCornersOperation.h"
#include "modelling/operations/EditPatternOperation.h"
#include "modelling/operations/EditPatternSpacingOperation.h"
#include "modelling/operations/EquivalenceClassOperation.h"
#include "modelling/operations/OffsetFacesOperation.h"
#include "modelling/operations/OperationsManager.h"
#include "modelling/operations/PreviewConfigureOperation.h"
#include "modelling/operations/RadiateFacesOperation.h"
#include "modelling/operations/RelationOperation.h"
#include "modelling/operations/ReplaceOperation.h"
#include "modelling/operations/TaperOperation.h"

namespace VOVERAD019 {

// The types that a class of operations stands for: a range of the host's enumeration.
struct OperationTypes {
  QOR::OperationType first;
  QOR::OperationType last = first;
};
template <class Kind>
inline constexpr OperationTypes kOperationTypes;  // of every class that anybody asks for

#define QOR_OPERATION_TYPES(Kind, ...) \
  template <>                          \
  inline constexpr OperationTypes kOperationTypes<Kind> = {__VA_ARGS__};
QOR_OPERATION_TYPES(Operation, QOR::OperationTypeNone, QOR::OperationTypeEquivalenceClass)
QOR_OPERATION_TYPES(DragLinearOperation, QOR::OperationTypeDragLinear)
QOR_OPERATION_TYPES(DragByTransformOperation, QOR::OperationTypeDragByTransform)
QOR_OPERATION_TYPES(DragPlanarOperation, QOR::OperationTypeDragPlanar)
QOR_OPERATION_TYPES(DragRotateOperation, QOR::OperationTypeDragRotate)
QOR_OPERATION_TYPES(EditPatternSpacingOperation, QOR::OperationTypeDragCircularFacePatternSpacing,
                    QOR::OperationTypeDragRectangularFacePatternYSpacing)
QOR_OPERATION_TYPES(BlendRadiusOperation, QOR::OperationTypeDragBlendRadius)
QOR_OPERATION_TYPES(OffsetFacesOperation, QOR::OperationTypeDragOffsetFaces,
                    QOR::OperationTypeChangeSheetMetalThickness)
QOR_OPERATION_TYPES(ReplaceOperation, QOR::OperationTypeReplace, QOR::OperationTypeEditFeatures)
QOR_OPERATION_TYPES(CreateOffsetOperation, QOR::OperationTypeCreateOffset)
QOR_OPERATION_TYPES(TaperOperation, QOR::OperationTypeTaper)
QOR_OPERATION_TYPES(EditPatternOperation, QOR::OperationTypeEditFacePattern)
QOR_OPERATION_TYPES(EditChamfersOperation, QOR::OperationTypeEditChamfers)
QOR_OPERATION_TYPES(EditCornersOperation, QOR::OperationTypeEditCorners)
QOR_OPERATION_TYPES(DragScaleValueOperation, QOR::OperationTypeDragScaleValue)
QOR_OPERATION_TYPES(ChangeConnectorNeutralFactorOperation, QOR::OperationTypeChangeConnectorNeutralFactor)
QOR_OPERATION_TYPES(ChangeAndEvaluateOperation, QOR::OperationTypeChangeAndEvaluate)
QOR_OPERATION_TYPES(ConicRhoOperation, QOR::OperationTypeDragConicRho)
QOR_OPERATION_TYPES(RadiateFacesOperation, QOR::OperationTypeDragRadiateValues)
QOR_OPERATION_TYPES(RelationOperation, QOR::OperationTypeRelation)
QOR_OPERATION_TYPES(EquivalenceClassOperation, QOR::OperationTypeEquivalenceClass)
#undef QOR_OPERATION_TYPES
static_assert(kOperationTypes<Operation>.last + 1 == CountOfTypes<QOR::OperationType>(),
              "a new type of operation stands for no class yet");

// The operation as one of the class; null for none and for any other.
template <class Kind>
Kind* As(Operation* operation) {
  constexpr OperationTypes types = kOperationTypes<Kind>;
  const bool isKind = operation && operation->GetType() >= types.first && operation->GetType() <= types.last;
  return isKind ? static_cast<Kind*>(operation) : nullptr;
}

template <class Kind>
std::vector<Kind*> OperationsManager::GetOperationsOf() const {
  std::vector<Kind*> found;
  for (const auto& operation : GetOperations()) {
    if (Kind* const kind = As<Kind>(operation.get())) found.push_back(kind);
  }
  return found;
}

}  // namespace VOVERAD019
