/*
 * Declares the entries that make the four kinds of owned point from a reference tag and read them
 * back by point tag, where a returned tag of 0 means that there is none.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

int CreateControlPoint(EntryHandle& handle, int reference, int u, int v, ResultType& result);
int ControlPointGetOwnerEntityReference(EntryHandle& handle, int point, ResultType& result);
// Pass null for an index that isn't wanted.
void ControlPointGetIndices(EntryHandle& handle, int point, int* u, int* v, ResultType& result);
int ControlPointGetPointReference(EntryHandle& handle, int point, ResultType& result);
int CreateInterpolationPoint(EntryHandle& handle, int reference, int index, ResultType& result);
int InterpolationPointGetOwnerEntityReference(EntryHandle& handle, int point, ResultType& result);
// Answers -1, not 0, for an unknown point.
int InterpolationPointGetIndex(EntryHandle& handle, int interpolationPoint, ResultType& result);
int InterpolationPointGetPointReference(EntryHandle& handle, int point, ResultType& result);
int CreateCentrePoint(EntryHandle& handle, int reference, ResultType& result);
int CentrePointGetOwnerEntityReference(EntryHandle& handle, int point, ResultType& result);
int CentrePointGetPointReference(EntryHandle& handle, int point, ResultType& result);
// The unnamed pointer has to be null; anything else is refused before a point is made.
int CreateCoincidentPoint(EntryHandle& handle, int reference, CoincidentPointType, void*, ResultType& result);
int CoincidentPointGetOwnerEntityReference(EntryHandle& handle, int point, ResultType& result);
int CoincidentPointGetPointReference(EntryHandle& handle, int point, ResultType& result);
CoincidentPointType CoincidentPointGetType(EntryHandle& handle, int point, ResultType& result);
// Writes the position only when the point is found, so look at the result before using it.
void CoincidentPointGetPosition(EntryHandle& handle, int point, Position&, ResultType& result);

}  // namespace VOVERAD019::Implementation
