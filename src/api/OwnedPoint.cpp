/*
 * Makes control, interpolation, centre and coincident points from the tag of a reference, and
 * answers questions about them by the tag of the point. Each entry opens an EntryScope on the
 * handle and the result, and the readers then look the tag up as the one kind of point they serve.
 * Control and interpolation points pass the result on as it came and name ResultTypeFailed for an
 * unknown point. Centre and coincident points clear the result first, so a code from an earlier
 * call doesn't linger.
 */
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "geometry/Vec.h"
#include "host/Geometry.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"

namespace VOVERAD019::Implementation {
namespace {

// One of the references of a point; a point without it is refused.
template <class Point>
int GetPointReference(EntryHandle& handle, int point, Reference* (OwnedGeometry::*get)() const, ResultType unknown,
                      ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Point>(point, unknown);
  if (!found) return 0;
  // The getter is a member of OwnedGeometry, so this one body serves the four kinds of point. A
  // null reference becomes tag 0 and is refused with ResultTypeFailed, which for centre and
  // coincident points differs from the ResultTypeNotFound of an unknown point.
  const int reference = TagOf((found->*get)());
  if (!reference) entry.Refuse(ResultTypeFailed);
  return reference;
}

}  // namespace

// The argument written is pasted in as an expression and names the parameter result of the
// generated functions: Cleared(result) thus runs anew with each call, and renaming that parameter
// breaks the expansion. The generated names have to match the declarations in the header.
#define QOR_POINT_REFERENCES(Point, unknown, written)                                                          \
  int Point##GetOwnerEntityReference(EntryHandle& handle, int point, ResultType& result) {                     \
    return GetPointReference<Point>(handle, point, &OwnedGeometry::GetOwnerEntityReference, unknown, written); \
  }                                                                                                            \
  int Point##GetPointReference(EntryHandle& handle, int point, ResultType& result) {                           \
    return GetPointReference<Point>(handle, point, &OwnedGeometry::GetGeometryReference, unknown, written);    \
  }

QOR_POINT_REFERENCES(ControlPoint, ResultTypeFailed, result)
QOR_POINT_REFERENCES(InterpolationPoint, ResultTypeFailed, result)
QOR_POINT_REFERENCES(CentrePoint, ResultTypeNotFound, Cleared(result))
QOR_POINT_REFERENCES(CoincidentPoint, ResultTypeNotFound, Cleared(result))

int CreateControlPoint(EntryHandle& handle, int reference, int u, int v, ResultType& result) {
  const EntryScope entry(handle, result);
  // The reference isn't tested here; Create gets whatever the lookup finds, together with the
  // address of the result.
  return entry ? TagOf(ControlPoint::Create(entry, entry.Get<Reference>(reference), u, v, &result)) : 0;
}

void ControlPointGetIndices(EntryHandle& handle, int point, int* u, int* v, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<ControlPoint>(point, ResultTypeFailed);
  if (!found) return;
  // Either output may be null when the caller wants just the other. For an unknown point both keep
  // their old values.
  if (u) *u = found->GetUIndex();
  if (v) *v = found->GetVIndex();
}

int CreateInterpolationPoint(EntryHandle& handle, int reference, int index, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? TagOf(InterpolationPoint::Create(entry, entry.Get<Reference>(reference), index, &result)) : 0;
}

int InterpolationPointGetIndex(EntryHandle& handle, int interpolationPoint, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<InterpolationPoint>(interpolationPoint, ResultTypeFailed);
  // The answer for an unknown point is -1, as 0 could be taken for an index.
  return found ? found->GetIndex() : -1;
}

int CreateCentrePoint(EntryHandle& handle, int reference, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  return entry ? TagOf(CentrePoint::CreateCentrePoint(entry, entry.Get<Reference>(reference), result)) : 0;
}

int CreateCoincidentPoint(EntryHandle& handle, int reference, CoincidentPointType type, void* pointer,
                          ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  if (pointer) {  // kept for later versions of the interface
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  return TagOf(CoincidentPoint::CreateCoincidentPoint(entry, entry.Get<Reference>(reference), type, result));
}

CoincidentPointType CoincidentPointGetType(EntryHandle& handle, int point, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  const auto* const found = entry.Find<CoincidentPoint>(point);
  // The fallback is the zero value of the enumeration, so the result, not the type, tells whether
  // the point was found.
  return found ? found->GetCoincidentPointType() : CoincidentPointType{};
}

void CoincidentPointGetPosition(EntryHandle& handle, int point, Position& position, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  const auto* const found = entry.Find<CoincidentPoint>(point);
  // Leaves position as the caller had it.
  if (!found) return;
  Vec place;
  found->GetPosition(place);
  position = {place.x, place.y, place.z};
}

}  // namespace VOVERAD019::Implementation
