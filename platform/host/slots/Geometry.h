#pragma once

// Free geometry, on no body: planes and lines for axes, directions and mirrors. Make a reference to it, and patterns,
// mirrors and rules can take it; relations with faces of a body only once it lies there (`GeometryAddToBody`). Before,
// `QueryRectangularPatternInputIsValid` and `QueryMirrorPairsAreValid` refuse it all the same.
//
// It is made in the kernel's current partition. Make that of the body current before (`BX_ENTITY_ask_partition`,
// `BX_PARTITION_set_current`), also after a document was read: in another one no body takes it, and undo here takes
// back what has been done to the bodies there.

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

inline constexpr MainSlot<int(EntryHandle&, const PlaneData& data, ResultType&)> CreatePlane{947};
inline constexpr MainSlot<int(EntryHandle&, const LineData& data, ResultType&)> CreateLine{929};
inline constexpr MainSlot<int(EntryHandle&, const PointData& data, ResultType&)> CreatePoint{946};
inline constexpr MainSlot<int(EntryHandle&, const CircleData& data, ResultType&)> CreateCircle{930};
inline constexpr MainSlot<int(EntryHandle&, const EllipseData& data, ResultType&)> CreateEllipse{931};
// Only when profiles are solved in 2D, else Failed.
inline constexpr MainSlot<int(EntryHandle&, const ConicData& data, ResultType&)> CreateConic{961};
inline constexpr MainSlot<int(EntryHandle&, const SplineCurveData& data, ResultType&)> CreateSplineCurve{932};

// It lies on that body from now on, as free geometry, and ends with it.
inline constexpr MainSlot<bool(EntryHandle&, int geometry, int body, long long unread, ResultType&)> GeometryAddToBody{
    950};

// NotACurve for geometry on which faces or edges lie.
inline constexpr MainSlot<void(EntryHandle&, int geometry, ResultType&)> GeometryDelete{973};

// Of an entity or of geometry. A line when it refuses.
inline constexpr MainSlot<GeometryClass(EntryHandle&, int entity, ResultType&)> EntityGetGeometryClass{933};

// False for another kind of geometry. The normal is that of the face's surface, and may point into the body: it points
// outwards where `BX_FACE_ask_oriented_surf` answers the sense 1.

inline constexpr MainSlot<bool(EntryHandle&, int entity, PlaneData* data, ResultType&)> EntityGetPlaneData{949};
inline constexpr MainSlot<bool(EntryHandle&, int entity, LineData* data, ResultType&)> EntityGetLineData{934};
inline constexpr MainSlot<bool(EntryHandle&, int entity, PointData* data, ResultType&)> EntityGetPointData{948};
inline constexpr MainSlot<bool(EntryHandle&, int entity, CircleData* data, ResultType&)> EntityGetCircleData{935};
inline constexpr MainSlot<bool(EntryHandle&, int entity, EllipseData* data, ResultType&)> EntityGetEllipseData{936};
inline constexpr MainSlot<bool(EntryHandle&, int entity, ConicData* data, ResultType&)> EntityGetConicData{962};
inline constexpr MainSlot<bool(EntryHandle&, int edgeOrCurve, SplineCurveData* data, ResultType&)>
    EntityGetSplineCurveData{937};

inline constexpr MainSlot<int(EntryHandle&, int edge, ResultType&)> EdgeGetCurve{969};
inline constexpr MainSlot<void(EntryHandle&, int edge, DoubleDoublePair& interval, ResultType&)> EdgeGetInterval{970};
inline constexpr MainSlot<bool(EntryHandle&, int edge, ResultType&)> EdgeIsZeroLength{1004};
inline constexpr MainSlot<void(EntryHandle&, int curve, DoubleDoublePair& interval, ResultType&)> CurveGetInterval{971};
inline constexpr MainSlot<double(EntryHandle&, int curve, const double* position, ResultType&)> CurveParameteriseVector{
    940};
inline constexpr MainSlot<void(EntryHandle&, int curve, double parameter, int derivativeCount, EvaluateData& data,
                               ResultType&)>
    CurveEvaluate{972};

}  // namespace QOR::slot
