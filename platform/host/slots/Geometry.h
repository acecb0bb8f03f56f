#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR {

// What a curve, a surface or a point is.
enum GeometryClass : int {
  GeometryClassPoint,
  GeometryClassLine,
  GeometryClassCircle,
  GeometryClassEllipse,
  GeometryClassSplineCurve,
  GeometryClassPlane,
  GeometryClassConic,
  GeometryClassCylinder,
  GeometryClassOffsetCurve,
};

}  // namespace QOR

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, const LineData&, ResultType&)> CreateLine{929};
inline constexpr MainSlot<int(EntryHandle&, const CircleData&, ResultType&)> CreateCircle{930};
inline constexpr MainSlot<int(EntryHandle&, const EllipseData&, ResultType&)> CreateEllipse{931};
inline constexpr MainSlot<int(EntryHandle&, const SplineCurveData&, ResultType&)> CreateSplineCurve{932};
// Answers a line when it refuses.
inline constexpr MainSlot<GeometryClass(EntryHandle&, int entity, ResultType&)> EntityGetGeometryClass{933};
inline constexpr MainSlot<bool(EntryHandle&, int entity, LineData*, ResultType&)> EntityGetLineData{934};
inline constexpr MainSlot<bool(EntryHandle&, int entity, CircleData*, ResultType&)> EntityGetCircleData{935};
inline constexpr MainSlot<bool(EntryHandle&, int entity, EllipseData*, ResultType&)> EntityGetEllipseData{936};
inline constexpr MainSlot<bool(EntryHandle&, int edgeOrCurve, SplineCurveData*, ResultType&)> EntityGetSplineCurveData{
    937};
inline constexpr MainSlot<double(EntryHandle&, int curve, const double* position, ResultType&)> CurveParameteriseVector{
    940};
inline constexpr MainSlot<int(EntryHandle&, const PointData&, ResultType&)> CreatePoint{946};
inline constexpr MainSlot<int(EntryHandle&, const PlaneData&, ResultType&)> CreatePlane{947};
inline constexpr MainSlot<bool(EntryHandle&, int entity, PointData*, ResultType&)> EntityGetPointData{948};
inline constexpr MainSlot<bool(EntryHandle&, int entity, PlaneData*, ResultType&)> EntityGetPlaneData{949};
inline constexpr MainSlot<bool(EntryHandle&, int geometry, int body, long long unread, ResultType&)> GeometryAddToBody{
    950};
inline constexpr MainSlot<int(EntryHandle&, const ConicData&, ResultType&)> CreateConic{961};
inline constexpr MainSlot<bool(EntryHandle&, int entity, ConicData*, ResultType&)> EntityGetConicData{962};
inline constexpr MainSlot<int(EntryHandle&, int edge, ResultType&)> EdgeGetCurve{969};
inline constexpr MainSlot<void(EntryHandle&, int edge, DoubleDoublePair&, ResultType&)> EdgeGetInterval{970};
inline constexpr MainSlot<void(EntryHandle&, int curve, DoubleDoublePair& interval, ResultType&)> CurveGetInterval{971};
inline constexpr MainSlot<void(EntryHandle&, int curve, double parameter, int derivatives, EvaluateData& data,
                               ResultType&)>
    CurveEvaluate{972};
inline constexpr MainSlot<void(EntryHandle&, int geometry, ResultType&)> GeometryDelete{973};
inline constexpr MainSlot<bool(EntryHandle&, int edge, ResultType&)> EdgeIsZeroLength{1004};

}  // namespace QOR::slot
