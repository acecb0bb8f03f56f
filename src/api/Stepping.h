/*
 * Declares the calls used once an operation has been staged through src/api/Staging.h: steps that
 * give a drag its next value, and queries about the drag, the solver and the last update. A step
 * reports through result alone, while some queries also return a value that is 0 or false when
 * there is no entry. Several queries depend on how far the operation has come, and refuse with a
 * particular code if it is too early.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// The radius must be finite, nonzero and on the same side as the present one; otherwise result
// becomes ResultTypeRadiusCrossesZero.
void OperationStepDragBlendRadius(EntryHandle& handle, double newRadius, ResultType& result);
void OperationStepDragShellThickness(EntryHandle& handle, double thickness, ResultType& result);
void OperationStepDragOffsetValues(EntryHandle& handle, Array<double>& offsets, ResultType& result);
// The rule for blend radii applies here too, but only if the relation is a radius.
void OperationStepDragRelationValue(EntryHandle& handle, int relation, double value, ResultType& result);
void OperationStepDragLinear(EntryHandle& handle, const double* position, ResultType& result);
void OperationStepDragByTransform(EntryHandle& handle, const double (*transform)[4], ResultType& result);
void OperationStepDragPlanar(EntryHandle& handle, const double* position, ResultType& result);
void OperationStepDragRotate(EntryHandle& handle, double angle, ResultType& result);
// The array receives more than the return value counts, because changing entities follow the
// objects.
int OperationGetObjects(EntryHandle& handle, Array<int>& objects, ResultType& result);
// Accepts an object, a face or 0, and tries the tag as an object first.
double OperationGetDragValue(EntryHandle& handle, int entityOrObject, ResultType& result);
// Fills the three doubles with the drag's current point.
void OperationGetDragDirection(EntryHandle& handle, double* direction, ResultType& result);
void OperationGetDragTransform(EntryHandle& handle, double (*transform)[4], ResultType& result);
void OperationGetDirection(EntryHandle& handle, double* direction, ResultType& result);
// What comes back are two plane normals, not points.
void OperationGetCurrentPlanarPoints(EntryHandle& handle, double* firstPoint, double* secondPoint, ResultType& result);
void OperationGetStagedPosition(EntryHandle& handle, double* position, ResultType& result);
void OperationStepDragRectangularFacePatternXSpacing(EntryHandle& handle, int pattern, double value,
                                                     ResultType& result);
void OperationStepDragRectangularFacePatternYSpacing(EntryHandle& handle, int pattern, double value,
                                                     ResultType& result);
void OperationStepDragCircularFacePatternSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result);
void OperationGetSolveInformation(EntryHandle& handle, int entity, int, SolveInformation&, ResultType& result);
void OperationGetPosition(EntryHandle& handle, int, double* position, ResultType& result);
bool OperationGetBothSides(EntryHandle& handle, int, ResultType& result);
int OperationGetOptions(EntryHandle& handle, int operation, ResultType& result);
// Needs small change reporting switched on and a configured operation.
void OperationGetSmallChangeReport(EntryHandle& handle, const SmallChangeData& thresholds, int, SmallChangeReport&,
                                   ResultType& result);
// Needs an operation that has started, or result becomes ResultTypeNotStarted.
void OperationGetUpdateInformation(EntryHandle& handle, UpdateInformation&, ResultType& result);
// Occurrences are counted from 0, and the matrix is written only on success.
void OperationGetPatternOccurrenceTransform(EntryHandle& handle, int, int pattern, int occurrenceIndex, Double4x4&,
                                            ResultType& result);
void OperationStepDragScaleValue(EntryHandle& handle, double scale, ResultType& result);
double OperationGetDragScaleValue(EntryHandle& handle, ResultType& result);
void OperationGetEntities(EntryHandle& handle, Array<int>& entities, ResultType& result);
// Refused with ResultTypeNotAllowed unless preview mode is off.
void OperationGetSnapEntities(EntryHandle& handle, Array<int>& first, Array<int>& second, ResultType& result);
void OperationStepDragConicRho(EntryHandle& handle, Array<double>& rhos, ResultType& result);
void OperationGetEntityChanges(EntryHandle& handle, Array<int>& entities, Array<EntityChange>& changes,
                               ResultType& result);
void OperationStepDragRadiateValues(EntryHandle& handle, const Array<RadiateMotion>&, ResultType& result);
bool OperationGetSolveStatusAvailable(EntryHandle& handle, ResultType& result);

}  // namespace VOVERAD019::Implementation
