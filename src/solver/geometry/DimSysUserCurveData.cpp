/*
 * Keeps a curve's points and their solver nodes together by point index. Control and interpolation
 * points share one map of nodes, so the getters for either kind filter that map by the indices of
 * their own points.
 */
#include "solver/geometry/DimSysUserCurveData.h"

#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

const RefDefPair* Find(const DimSysUserCurveData::Points& points, int index) {
  const auto found = points.find(index);
  return found == points.end() ? nullptr : &found->second;
}

DimSysUserCurveData::PointGeoms GeomsOf(const DimSysUserCurveData::Points& points,
                                        const DimSysUserCurveData::PointGeoms& all) {
  DimSysUserCurveData::PointGeoms geoms;
  // Points without a node are left out. An index that is both a control and an interpolation point
  // shows up in both results.
  for (const auto& [index, point] : points)
    if (const auto found = all.find(index); found != all.end()) geoms.insert(*found);
  return geoms;
}

}  // namespace

void DimSysUserCurveData::AddReferencedPointGeom(const RefDefPair& point, int index, GeometryBase* node) {
  const RefDefPair* control = Find(controlPoints_, index);
  const RefDefPair* interpolation = Find(interpolationPoints_, index);
  // Index and entity must both match: if index 2 holds point A, a node offered for B at 2 is
  // dropped, while a second one for A replaces the first.
  if ((control && *control == point) || (interpolation && *interpolation == point)) pointGeoms_[index] = node;
}

DimSysUserCurveData::PointGeoms DimSysUserCurveData::GetControlPointGeoms() const {
  return GeomsOf(controlPoints_, pointGeoms_);
}

DimSysUserCurveData::PointGeoms DimSysUserCurveData::GetInterpolationPointGeoms() const {
  return GeomsOf(interpolationPoints_, pointGeoms_);
}

GeometryBase* DimSysUserCurveData::GetPointGeomForIndex(int index) const {
  const auto found = pointGeoms_.find(index);
  return found == pointGeoms_.end() ? nullptr : found->second;
}

}  // namespace VOVERAD019
