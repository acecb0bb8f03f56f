/*
 * Ties each class of operations to its range of host types, and uses that table for checked
 * downcasts without RTTI. One macro list is expanded twice: into a traits struct for each class,
 * which As reads, and into a compile-time count that proves the ranges neither overlap nor leave
 * gaps. GetOperationsOf filters the manager's operations through As. The headers of all the kinds
 * are included because static_cast needs the complete classes.
 */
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

// Each class of operations with the types that it stands for: the first and the last of a range of the host's
// enumeration. A type without a class and a class without a row do not compile.
#define QOR_OPERATION_KINDS(ROW)                                                                         \
  ROW(DragLinearOperation, DragLinear, DragLinear)                                                       \
  ROW(DragByTransformOperation, DragByTransform, DragByTransform)                                        \
  ROW(DragPlanarOperation, DragPlanar, DragPlanar)                                                       \
  ROW(DragRotateOperation, DragRotate, DragRotate)                                                       \
  ROW(EditPatternSpacingOperation, DragCircularFacePatternSpacing, DragRectangularFacePatternYSpacing)   \
  ROW(BlendRadiusOperation, DragBlendRadius, DragBlendRadius)                                            \
  ROW(OffsetFacesOperation, DragOffsetFaces, ChangeSheetMetalThickness)                                  \
  ROW(ReplaceOperation, Replace, EditFeatures)                                                           \
  ROW(CreateOffsetOperation, CreateOffset, CreateOffset)                                                 \
  ROW(TaperOperation, Taper, Taper)                                                                      \
  ROW(EditPatternOperation, EditFacePattern, EditFacePattern)                                            \
  ROW(EditChamfersOperation, EditChamfers, EditChamfers)                                                 \
  ROW(EditCornersOperation, EditCorners, EditCorners)                                                    \
  ROW(DragScaleValueOperation, DragScaleValue, DragScaleValue)                                           \
  ROW(ChangeConnectorNeutralFactorOperation, ChangeConnectorNeutralFactor, ChangeConnectorNeutralFactor) \
  ROW(PreviewConfigureOperation, PreviewConfigure, PreviewConfigure)                                     \
  ROW(ChangeAndEvaluateOperation, ChangeAndEvaluate, ChangeAndEvaluate)                                  \
  ROW(ConicRhoOperation, DragConicRho, DragConicRho)                                                     \
  ROW(RadiateFacesOperation, DragRadiateValues, DragRadiateValues)                                       \
  ROW(RelationOperation, Relation, Relation)                                                             \
  ROW(EquivalenceClassOperation, EquivalenceClass, EquivalenceClass)

// Declared without a body on purpose of the check: As for a class that has no row fails to compile
// instead of giving null.
template <class Kind>
struct OperationTypesOf;
#define QOR_TYPES_OF(Kind, First, Last)                       \
  template <>                                                 \
  struct OperationTypesOf<Kind> {                             \
    static constexpr auto kFirst = QOR::OperationType##First; \
    static constexpr auto kLast = QOR::OperationType##Last;   \
  };
// The row of OffsetFacesOperation, for example, yields kFirst = OperationTypeDragOffsetFaces and
// kLast = OperationTypeChangeSheetMetalThickness, both inclusive.
QOR_OPERATION_KINDS(QOR_TYPES_OF)
#undef QOR_TYPES_OF
template <>
struct OperationTypesOf<Operation> {  // any
  static constexpr auto kFirst = QOR::OperationTypeNone;
  // The upper end follows the size of the enumeration, so As<Operation> needs no change when the
  // host adds a type.
  static constexpr auto kLast = QOR::OperationType(CountOfTypes<QOR::OperationType>() - 1);
};

// Counts for each type after None the rows whose range holds it, and demands exactly one. A new
// type outside all ranges counts 0 and stops the build. One inserted between the ends of a range
// counts 1 and silently joins that class, so the order of the host's enumeration matters here.
constexpr bool HasClassForEachType() {
  for (int type = QOR::OperationTypeNone + 1; type < CountOfTypes<QOR::OperationType>(); ++type) {
    // Starts at 1 for this type, which therefore passes without a row and would fail with one. As
    // gives null for it with every class but Operation.
    int classes = type == QOR::OperationTypeEvaluate;  // what the host calls new relations and classes
#define QOR_COUNT(Kind, First, Last) classes += type >= QOR::OperationType##First && type <= QOR::OperationType##Last;
    QOR_OPERATION_KINDS(QOR_COUNT)
#undef QOR_COUNT
    if (classes != 1) return false;
  }
  return true;
}
static_assert(HasClassForEachType(), "a type of operation has no row, or two");
#undef QOR_OPERATION_KINDS

// The operation as one of the class; null for none and for any other.
template <class Kind>
Kind* As(Operation* operation) {
  using Types = OperationTypesOf<Kind>;
  // The type alone decides, so GetType of a class must stay within its own row; otherwise the cast
  // below would treat the object as a class that it is not. The null test comes first because
  // GetType is called through the pointer.
  const bool isKind = operation && operation->GetType() >= Types::kFirst && operation->GetType() <= Types::kLast;
  return isKind ? static_cast<Kind*>(operation) : nullptr;
}

// Defined here and not beside the manager, as it needs As and the table: code that calls it has to
// include this header. The pointers come in the order of GetOperations and do not own the
// operations, so they must not outlive them.
template <class Kind>
std::vector<Kind*> OperationsManager::GetOperationsOf() const {
  std::vector<Kind*> found;
  for (const auto& operation : GetOperations()) {
    if (Kind* const kind = As<Kind>(operation.get())) found.push_back(kind);
  }
  return found;
}

}  // namespace VOVERAD019
