// Drags in three calls: start, steps that update at once, end.

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"

namespace VOVERAD019::Implementation {
namespace {

// Shared body for the drag calls without arguments of their own. The member pointer names the
// Interaction method to run, and that method's return value becomes the result.
void Run(EntryHandle& handle, ResultType& result, ResultType (Interaction::*call)()) {
  const EntryScope entry(handle, result);
  // When IsCalledBack holds, the method is not run and result is not assigned here. The other drag
  // calls keep to the same condition.
  if (entry && !entry.IsCalledBack()) result = (entry->*call)();
}

}  // namespace

void DragLinearStart(EntryHandle& handle, const double* linePoint, const double* direction, const double* start,
                     ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsCalledBack()) return;
  // A line needs a direction, so this is tested before the drag begins; a refused start never
  // reaches Interaction.
  if (!HasDirection(direction)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->DragLinearStart(FromHost(linePoint), FromHost(direction), FromHost(start));
}

// Returns UpdateStatusFailed without moving anything when the entry is unusable or IsCalledBack
// holds. Otherwise the status is the return value of DragLinear, and result is filled separately
// by reference.
UpdateStatus DragLinearStep(EntryHandle& handle, const double* position, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && !entry.IsCalledBack() ? entry->DragLinear(FromHost(position), result) : UpdateStatusFailed;
}

void DragLinearEnd(EntryHandle& handle, ResultType& result) { Run(handle, result, &Interaction::DragLinearEnd); }

void DragPlanarStart(EntryHandle& handle, const double* planePoint, const double* normal, const double* start,
                     ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsCalledBack()) return;
  // Same test as for the line, applied to the plane's normal.
  if (!HasDirection(normal)) return entry.Refuse(ResultTypeDirectionZero);
  result = entry->DragPlanarStart(FromHost(planePoint), FromHost(normal), FromHost(start));
}

// Steps of both kinds end up in Interaction::DragLinear, which receives only the position. Line or
// plane is therefore settled by the start call, and a change to the linear step changes planar
// drags as well.
UpdateStatus DragPlanarStep(EntryHandle& handle, const double* position, ResultType& result) {
  return DragLinearStep(handle, position, result);
}

void DragPlanarEnd(EntryHandle& handle, ResultType& result) { Run(handle, result, &Interaction::DragPlanarEnd); }

void DragByTransformBegin(EntryHandle& handle, ResultType& result) {
  Run(handle, result, &Interaction::DragByTransformStart);
}

// Starts the very same drag as DragByTransformBegin, so it continues with DragByTransformStep and
// finishes with DragByTransformEnd.
void DragRotateBegin(EntryHandle& handle, ResultType& result) { DragByTransformBegin(handle, result); }

// Differs from DragByTransformBegin only in the start; steps and end are shared with it.
void DragByTransformBeginAboutReference(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && !entry.IsCalledBack())
    result = entry->DragByTransformAboutReferenceStart(entry.Get<Reference>(reference));
}

UpdateStatus DragByTransformStep(EntryHandle& handle, const double (*transform)[4], ResultType& result) {
  const EntryScope entry(handle, result);
  // The host's rows are converted to the internal matrix only if the step is going to run, as the
  // conversion sits in the branch taken.
  return entry && !entry.IsCalledBack() ? entry->DragByTransformStep(MatrixFromHost(transform), result)
                                        : UpdateStatusFailed;
}

void DragByTransformEnd(EntryHandle& handle, ResultType& result) {
  Run(handle, result, &Interaction::DragByTransformEnd);
}

void DragRelationValueStart(EntryHandle& handle, int relation, ResultType& result) {
  const EntryScope entry(handle, result);
  if (entry && !entry.IsCalledBack()) result = entry->DragRelationValueStart(entry.Get<Relation>(relation));
}

// The relation is named only at the start, so each step brings just the new value.
UpdateStatus DragRelationValue(EntryHandle& handle, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry && !entry.IsCalledBack() ? entry->DragRelationValue(value, result) : UpdateStatusFailed;
}

void DragRelationValueEnd(EntryHandle& handle, ResultType& result) {
  Run(handle, result, &Interaction::DragRelationValueEnd);
}

}  // namespace VOVERAD019::Implementation
