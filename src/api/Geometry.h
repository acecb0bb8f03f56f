/*
 * Declares the calls by which the host creates, reads, evaluates, moves and deletes points, planes
 * and curves. Geometry is named by int tags: the creating calls return one, and the others take
 * one. Data come in by const reference and go out through a pointer or reference, with the outcome
 * in result.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

// Returns 0 when the line is refused, as the other creating calls do for theirs.
int CreateLine(EntryHandle& handle, const LineData&, ResultType& result);
int CreateCircle(EntryHandle& handle, const CircleData&, ResultType& result);
int CreateEllipse(EntryHandle& handle, const EllipseData&, ResultType& result);
int CreateSplineCurve(EntryHandle& handle, const SplineCurveData&, ResultType& result);
int EntityGetGeometryClass(EntryHandle& handle, int entity, ResultType& result);
bool EntityGetLineData(EntryHandle& handle, int entity, LineData*, ResultType& result);
bool EntityGetCircleData(EntryHandle& handle, int entity, CircleData*, ResultType& result);
bool EntityGetEllipseData(EntryHandle& handle, int entity, EllipseData*, ResultType& result);
bool EntityGetSplineCurveData(EntryHandle& handle, int edgeOrCurve, SplineCurveData*, ResultType& result);
// The position has to lie on the curve. A returned 0 may be a real parameter, so check result.
double CurveParameteriseVector(EntryHandle& handle, int curve, const double* position, ResultType& result);
int CreatePoint(EntryHandle& handle, const PointData&, ResultType& result);
int CreatePlane(EntryHandle& handle, const PlaneData&, ResultType& result);
bool EntityGetPointData(EntryHandle& handle, int entity, PointData*, ResultType& result);
bool EntityGetPlaneData(EntryHandle& handle, int entity, PlaneData*, ResultType& result);
bool GeometryAddToBody(EntryHandle& handle, int geometry, int body, long long unread, ResultType& result);
// Refused unless the profile solver is the 2D one.
int CreateConic(EntryHandle& handle, const ConicData&, ResultType& result);
bool EntityGetConicData(EntryHandle& handle, int entity, ConicData*, ResultType& result);
int EdgeGetCurve(EntryHandle& handle, int edge, ResultType& result);
void EdgeGetInterval(EntryHandle& handle, int edge, DoubleDoublePair&, ResultType& result);
void CurveGetInterval(EntryHandle& handle, int curve, DoubleDoublePair& interval, ResultType& result);
// Takes 0 for derivatives and fills in the position alone.
void CurveEvaluate(EntryHandle& handle, int curve, double parameter, int derivatives, EvaluateData& data,
                   ResultType& result);
// Refuses geometry that is in use unless it was made for the host.
void GeometryDelete(EntryHandle& handle, int geometry, ResultType& result);
bool EdgeIsZeroLength(EntryHandle& handle, int edge, ResultType& result);

}  // namespace VOVERAD019::Implementation
