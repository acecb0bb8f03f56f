/*
 * Declares the drag calls, grouped by what is dragged along or changed: a line, a plane, a
 * transform or a relation's value. Each drag is started, stepped any number of times and ended by
 * calls of its own group.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void DragRelationValueStart(EntryHandle& handle, int relation, ResultType& result);
// Steps return an UpdateStatus besides filling result; starts and ends report through result
// alone.
UpdateStatus DragRelationValue(EntryHandle& handle, double value, ResultType& result);
void DragRelationValueEnd(EntryHandle& handle, ResultType& result);
void DragLinearStart(EntryHandle& handle, const double* linePoint, const double* direction, const double* start,
                     ResultType& result);
UpdateStatus DragLinearStep(EntryHandle& handle, const double* position, ResultType& result);
void DragLinearEnd(EntryHandle& handle, ResultType& result);
void DragPlanarStart(EntryHandle& handle, const double* planePoint, const double* normal, const double* start,
                     ResultType& result);
UpdateStatus DragPlanarStep(EntryHandle& handle, const double* position, ResultType& result);
void DragPlanarEnd(EntryHandle& handle, ResultType& result);
// Has no step or end of its own: the transform calls below serve for both.
void DragRotateBegin(EntryHandle& handle, ResultType& result);
void DragByTransformBegin(EntryHandle& handle, ResultType& result);
void DragByTransformBeginAboutReference(EntryHandle& handle, int reference, ResultType& result);
UpdateStatus DragByTransformStep(EntryHandle& handle, const double (*transform)[4], ResultType& result);
void DragByTransformEnd(EntryHandle& handle, ResultType& result);

}  // namespace VOVERAD019::Implementation
