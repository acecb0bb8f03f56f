/*
 * Creates dimensions from host definitions and reads their definition and value back. Creation
 * converts the ends, checks the plane and then passes both to Dimension::Create; reading goes the
 * other way and writes to the caller's definition only once the dimension is found.
 */
#include "relations/Dimension.h"

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "interaction/base/ReferenceBase.h"

namespace VOVERAD019::Implementation {

using VOVERAD019::Dimension;

// Tags that name no reference add nothing to their end.
int CreateDimension(EntryHandle& handle, const DimensionDefinition& definition, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  std::vector<DimensionEndDef> ends;
  for (const DimensionEnd& end : definition.dimensionEnds) {
    ends.push_back({end.dimensionEndType, entry.Get<ReferenceBase>(end.references)});
    // An end given three tags, one of them unknown, keeps two references. An end that loses all of
    // them still stays in the list, so the number of ends is unchanged.
    std::erase(ends.back().definingRefs, nullptr);
  }
  const DimensionPlane& plane = definition.dimensionPlane;
  // Has to precede the conversion below: directions such as (1,0,0) and (2,0,0) lie along one line
  // and fix no plane.
  if (!IsFinite(plane.planePosition) || !SpanAPlane(plane.horizontalDirection, plane.verticalDirection)) {
    entry.Refuse(ResultTypePlaneInvalid);
    return 0;
  }
  const Dimension::Plane converted = {FromHost(plane.planePosition), DirFromHost(plane.horizontalDirection),
                                      DirFromHost(plane.verticalDirection)};
  return TagOf(Dimension::Create(entry, definition.dimensionType, ends, converted, result));
}

void DimensionGetDefinition(EntryHandle& handle, int dimension, DimensionDefinition& definition, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Dimension>(dimension);
  if (!found) return;
  definition.dimensionType = found->GetDimensionType();
  definition.dimensionEnds.RemoveAll();
  for (const DimensionEndDef& end : found->GetDimensionEnds()) {
    definition.dimensionEnds.Add({end.type, ToHost(TagsOf(end.definingRefs))});
  }
  const auto toHost = [](const Vec& vector, Coordinates& coordinates) {
    coordinates.x = vector.x, coordinates.y = vector.y, coordinates.z = vector.z;
  };
  toHost(found->GetPlanePos(), definition.dimensionPlane.planePosition);
  toHost(found->GetHorizontalDir(), definition.dimensionPlane.horizontalDirection);
  toHost(found->GetVerticalDir(), definition.dimensionPlane.verticalDirection);
}

double DimensionGetValue(EntryHandle& handle, int dimension, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Dimension>(dimension);
  // A missing dimension also gives 0, so the number means something only together with result.
  return found ? found->GetValue() : 0;
}

}  // namespace VOVERAD019::Implementation
