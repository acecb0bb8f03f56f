// What the geometry of an entity looks like, in the entity's own coordinates.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostCurves.h"
#include "api/HostGeometry.h"
#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"

namespace VOVERAD019::Implementation {
namespace {

BXUtils& KernelOf(const EntryScope& entry) { return BaseOf(entry)->GetBXUtils(); }

// Refuses, and is false, when the answer is no.
bool Confirm(const EntryScope& entry, bool answer, ResultType refusal) {
  if (!answer) entry.Refuse(refusal);
  return answer;
}

bool IsEdge(const EntryScope& entry, int edge) {
  entry.See(edge);
  return entry && Confirm(entry, KernelOf(entry).EntityIsEdge(edge), ResultTypeNotAnEdge);
}

// A host that only wants to know whether it is of this class gives no place for the data.
template <class Data, class Convert>
bool GetData(EntryHandle& handle, int entity, EntityClass expected, Data* data, ResultType& result,
             const Convert& convert) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return false;
  GeometryDefinition found;
  const EntityClass actual = KernelOf(entry).EntityGetGeometryDefinition(entity, found);
  if (!Confirm(entry, actual == expected, ResultTypeNoSuchGeometry)) return false;
  if (data) *data = convert(found);
  return true;
}

bool GetSpline(BXUtils& kernel, int curve, SplineCurveData& data) {
  BcurveDef definition;
  if (!kernel.BcurveGetData(curve, definition)) return false;
  data = VOVERAD019::ToHost(definition);
  return true;
}

}  // namespace

GeometryClass EntityGetGeometryClass(EntryHandle& handle, int entity, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return GeometryClassLine;
  switch (KernelOf(entry).EntityGetGeometryClass(entity)) {
    case EntityClass::Point:
      return GeometryClassPoint;
    case EntityClass::Line:
      return GeometryClassLine;
    case EntityClass::Circle:
      return GeometryClassCircle;
    case EntityClass::Ellipse:
      return GeometryClassEllipse;
    case EntityClass::Bcurve:
      return GeometryClassSplineCurve;
    case EntityClass::Plane:
      return GeometryClassPlane;
    case EntityClass::Conic:
      return GeometryClassConic;
    case EntityClass::Cylinder:
      return GeometryClassCylinder;
    case EntityClass::OffsetCurve:
      return GeometryClassOffsetCurve;
    case EntityClass::None:
      entry.Refuse(ResultTypeFailed);
      return GeometryClassLine;
    default:
      entry.Refuse(ResultTypeNotAllowed);
      return GeometryClassLine;
  }
}

bool EntityGetPointData(EntryHandle& handle, int entity, PointData* data, ResultType& result) {
  return GetData(handle, entity, EntityClass::Point, data, result,
                 [](const GeometryDefinition& point) { return PointData{ToHost<Position>(point.position)}; });
}

bool EntityGetLineData(EntryHandle& handle, int entity, LineData* data, ResultType& result) {
  return GetData(handle, entity, EntityClass::Line, data, result, [](const GeometryDefinition& line) {
    return LineData{ToHost<Position>(line.position), ToHost<Direction>(line.axis)};
  });
}

bool EntityGetPlaneData(EntryHandle& handle, int entity, PlaneData* data, ResultType& result) {
  return GetData(handle, entity, EntityClass::Plane, data, result, [](const GeometryDefinition& plane) {
    return PlaneData{ToHost<Position>(plane.position), ToHost<Direction>(plane.axis)};
  });
}

bool EntityGetCircleData(EntryHandle& handle, int entity, CircleData* data, ResultType& result) {
  return GetData(handle, entity, EntityClass::Circle, data, result, [](const GeometryDefinition& circle) {
    return CircleData{ToHost<Position>(circle.position), ToHost<Direction>(circle.axis),
                      ToHost<Direction>(circle.refDirection), circle.radius};
  });
}

bool EntityGetEllipseData(EntryHandle& handle, int entity, EllipseData* data, ResultType& result) {
  return GetData(handle, entity, EntityClass::Ellipse, data, result, [](const GeometryDefinition& ellipse) {
    return EllipseData{ToHost<Position>(ellipse.position), ToHost<Direction>(ellipse.axis),
                       ToHost<Direction>(ellipse.refDirection), ellipse.radius, ellipse.minorRadius};
  });
}

bool EntityGetConicData(EntryHandle& handle, int entity, ConicData* data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return false;
  ConicDef conic;
  if (!Confirm(entry, KernelOf(entry).ConicAppendData(entity, conic), ResultTypeNoSuchGeometry)) return false;
  if (data) *data = VOVERAD019::ToHost(conic);
  return true;
}

// Faces are no curves, also those on a B-surface.
bool EntityGetSplineCurveData(EntryHandle& handle, int edgeOrCurve, SplineCurveData* data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(edgeOrCurve);
  if (!entry) return false;
  BXUtils& kernel = KernelOf(entry);
  const int curve = kernel.EntityIsEdge(edgeOrCurve) ? kernel.EdgeGetCurve(edgeOrCurve) : edgeOrCurve;
  return Confirm(entry, kernel.EntityIsClass(curve, EntityClass::Bcurve), ResultTypeNoSuchGeometry) &&
         (!data || Confirm(entry, GetSpline(kernel, curve, *data), ResultTypeFailed));
}

bool EntityGetOffsetCurveData(EntryHandle& handle, int entity, QOR::OffsetCurveData* data, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(entity);
  if (!entry) return false;
  BXUtils& kernel = KernelOf(entry);
  VOVERAD019::OffsetCurveData offset;
  if (!Confirm(entry, kernel.EntityGetOffsetCurveData(entity, offset), ResultTypeNoSuchGeometry)) return false;
  if (!data) return true;
  *data = {offset.base, offset.distance, offset.side == 1 ? OffsetCurveSideSecond : OffsetCurveSideFirst};
  return !offset.approximate || GetSpline(kernel, kernel.EntityGetGeometry(entity), data->approximateCurve.emplace());
}

// Edges. One without length has the curve that it was made of.

int EdgeGetCurve(EntryHandle& handle, int edge, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  return IsEdge(entry, edge) ? KernelOf(entry).EdgeGetCurve(edge) : 0;
}

void EdgeGetInterval(EntryHandle& handle, int edge, DoubleDoublePair& interval, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  Interval found;
  if (IsEdge(entry, edge) && Confirm(entry, KernelOf(entry).EdgeGetInterval(edge, found), ResultTypeFailed)) {
    interval = {found.low, found.high};
  }
}

bool EdgeIsZeroLength(EntryHandle& handle, int edge, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  return IsEdge(entry, edge) && KernelOf(entry).EdgeGetZeroLengthPoint(edge);
}

}  // namespace VOVERAD019::Implementation
