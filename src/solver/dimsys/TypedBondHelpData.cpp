/*
 * Decides which point of a curve or surface a bond means, and keeps that choice as help data. When
 * a bond enters the library, CompleteHelpData shares a known point between round shapes, checks
 * which side still lacks an entry, and lets ComputeHelpDataForBondGeometries find near points and
 * turn them into parameters. The entries lie in one map with the geometry as key, and adding never
 * replaces one that exists, so what a caller gave wins over what is computed. Entries marked as
 * fixed later become PNodes through FixHelpParam.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/PNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopEdgeNode.h"
#include "solver/nodes/LoopGeometry.h"
#include "solver/nodes/LoopNode.h"

// Which point of a curve or surface a bond means.

namespace VOVERAD019 {
namespace {

// The model's entities behind a node: one, or the edges of a loop.
KernelTags EntitiesOf(GeometryBase* geometry) {
  // Parts that are no Geometry have no entity and are left out, so the list may be empty;
  // FindNearestPoints then gives up.
  KernelTags entities;
  const auto add = [&](const GeometryBase* part) {
    if (const auto* entity = dynamic_cast<const Geometry*>(part)) entities.push_back(entity->GetEntityTag());
  };
  if (const auto* loop = dynamic_cast<const LoopGeometry*>(geometry)) {
    for (const LoopEdgeNode* edge : loop->GetLoopNode()->GetEdgeNodes()) add(edge->GetEdgeGeometry());
  } else {
    add(geometry);
  }
  return entities;
}

// Points of both near which the bond is to act.
bool FindNearestPoints(GeometryBase* first, GeometryBase* second, bool withLoop, std::pair<Vec, Vec>& points) {
  if (withLoop) {
    const KernelTags firstEntities = EntitiesOf(first), secondEntities = EntitiesOf(second);
    // The call wants a place for the distance, but only the points are used.
    double distance = -1;
    return !firstEntities.empty() && !secondEntities.empty() &&
           BXUtils().TopolsGetMinimumDistance(firstEntities, secondEntities, distance, nullptr, &points);
  }
  // Both sides must be model geometry here; with anything else there are no points and so no help
  // data.
  const auto* firstEntity = dynamic_cast<const Geometry*>(first);
  const auto* secondEntity = dynamic_cast<const Geometry*>(second);
  return firstEntity && secondEntity &&
         Geometry::FindMinimalLocalDistanceBetweenGeometry(firstEntity, secondEntity, points.first, points.second);
}

// Where a point is, in the frame of a geometry that may stand elsewhere.
bool LocatePoint(const GeometryBase* point, const GeometryBase* geometry, Vec& position) {
  // The position is asked for globally and then taken back through the placement of the other
  // geometry, because its parameters are looked up in its own frame.
  if (!point->GetLocation(position, true)) return false;
  if (geometry->GetXform()) position = geometry->GetXform()->Inverse() * position;
  return true;
}

bool IsRound(const GeometryBase* geometry) {
  DimSysGType type;
  return geometry->GetGType(type) && (type == DimSysGTypeCircle || type == DimSysGTypeEllipse);
}

}  // namespace

bool TypedBond::DoesGeometryRequireHelpDataForAnyBondTypes(DimSysGType geometry) {
  // A type outside this list, such as a line, circle or plane, gets no help data whatever the bond
  // is.
  constexpr DimSysGType types[] = {DimSysGTypeSweepSurface,
                                   DimSysGTypeParametricSurface,
                                   DimSysGTypeSplineCurve,
                                   DimSysGTypeEllipse,
                                   DimSysGTypeSplineSurface,
                                   DimSysGTypeConic,
                                   kLoopGType,
                                   DimSysGTypeOffsetCurve};
  return std::ranges::count(types, geometry) > 0;
}

// Distance, tangent and normal bonds need help for each listed type. Coincidence needs it only
// between different types, and not for a curve in a plane: a spline curve with a point needs it,
// two spline curves do not.
bool TypedBond::DoesGeometryRequireHelpDataForBond(DimSysGType geometry, DimSysDType type, DimSysGType partner) {
  if (!DoesGeometryRequireHelpDataForAnyBondTypes(geometry)) return false;
  if (type == DimSysDTypeDistance || type == DimSysDTypeTangent || type == DimSysDTypeNormal) return true;
  const bool isCurveInPlane = DimSysUtils::IsCurveType(geometry) && partner == DimSysGTypePlane;
  return type == DimSysDTypeCoincident && geometry != partner && !isCurveInPlane;
}

bool TypedBond::DoesGeometryRequireHelpDataForBond(const GeometryBase* geometry, DimSysDType type,
                                                   const GeometryBase* partner) {
  constexpr DimSysDType types[] = {DimSysDTypeDistance, DimSysDTypeTangent, DimSysDTypeNormal, DimSysDTypeCoincident};
  // Leaves early for all other bond types, before either geometry is asked for its type.
  if (std::ranges::count(types, type) == 0) return false;  // whatever it ties
  DimSysGType geometryType, partnerType;
  return geometry->GetGType(geometryType) && partner->GetGType(partnerType) &&
         DoesGeometryRequireHelpDataForBond(geometryType, type, partnerType);
}

bool TypedBond::ComputeHelpDataForBondGeometries(DimSysDType type, GeometryBase* first, GeometryBase* second,
                                                 HelpDataMap& helpData) {
  DimSysGType firstType, secondType;
  if (!first->GetGType(firstType) || !second->GetGType(secondType)) return false;
  const bool isFirstNeeded = DoesGeometryRequireHelpDataForBond(firstType, type, secondType);
  const bool isSecondNeeded = DoesGeometryRequireHelpDataForBond(secondType, type, firstType);
  // Two points also end here, since a point is no listed type; below, at most one side is a point.
  if (!isFirstNeeded && !isSecondNeeded) return false;

  std::pair<Vec, Vec> points;
  // A point fixes the place by itself, so no search for the smallest distance is needed. Its
  // position goes into the slot of the other geometry, the only one that add will read.
  if (firstType == DimSysGTypePoint) {
    if (!LocatePoint(first, second, points.second)) return false;
  } else if (secondType == DimSysGTypePoint) {
    if (!LocatePoint(second, first, points.first)) return false;
  } else {
    const bool withLoop = firstType == kLoopGType || secondType == kLoopGType;
    if (!FindNearestPoints(first, second, withLoop, points)) return false;
  }

  const auto add = [&](GeometryBase* geometry, const Vec& point) {
    double u, v;
    if (!geometry->GetParameterForPosition(point, u, v)) return false;
    helpData[geometry] = HelpData(u, v);
    return true;
  };
  // The sides are done in order and the first failure stops. If the second fails, the entry of the
  // first is already in helpData although the answer is false.
  return (!isFirstNeeded || add(first, points.first)) && (!isSecondNeeded || add(second, points.second));
}

// Bonds of one geometry have no second one and leave at once.
void TypedBond::CompleteHelpData() {
  GeometryBase* first = GetGeom(0);
  GeometryBase* second = GetGeom(1);
  if (!first || !second) return;

  // An offset curve keeps its distance from its base everywhere.
  GeometryBase* base = nullptr;
  // Either side may be the offset curve, so both are asked, and each must name the other as its
  // base.
  if (type_ == DimSysDTypeDistance &&
      ((first->GetOffsetCurveData(&base, nullptr, nullptr, nullptr) && base == second) ||
       (second->GetOffsetCurveData(&base, nullptr, nullptr, nullptr) && base == first)))
    return;

  if (IsRound(first) && IsRound(second)) {
    // One help point serves both.
    Vec point;
    // Only positions are shared, not parameters. If the first has a point, the second gets it, and
    // the line after changes nothing because entries that exist stay.
    if (GetHelpPoint(first, point)) SetHelpData(second, HelpData(point));
    if (GetHelpPoint(second, point)) SetHelpData(first, HelpData(point));
  }
  const auto lacksHelpData = [&](GeometryBase* geometry, GeometryBase* partner) {
    HelpData data;
    return !GetHelpData(geometry, data) && DoesGeometryRequireHelpDataForBond(geometry, type_, partner);
  };
  if (!lacksHelpData(first, second) && !lacksHelpData(second, first)) return;
  HelpDataMap computed;
  // The answer is not looked at: when only one side could be computed, its entry is still used.
  ComputeHelpDataForBondGeometries(type_, first, second, computed);
  for (const auto& [geometry, data] : computed) SetHelpData(geometry, data);
}

bool TypedBond::GetHelpData(GeometryBase* geometry, HelpData& data) const {
  if (!details_) return false;
  const auto found = details_->helpData.find(geometry);
  if (found == details_->helpData.end()) return false;
  data = found->second;
  return true;
}

void TypedBond::SetHelpData(GeometryBase* geometry, const HelpData& data) {
  GetOrMakeDetails().helpData.emplace(geometry, data);
}

// The insert skips geometries that already have an entry. With clearFirst the given entries
// therefore all win; without it, the old ones do. An empty map makes no details.
void TypedBond::SetHelpData(const HelpDataMap& helpData, bool clearFirst) {
  if (clearFirst) ClearHelpData();
  if (!helpData.empty()) GetOrMakeDetails().helpData.insert(helpData.begin(), helpData.end());
}

bool TypedBond::GetHelpPoint(GeometryBase* geometry, Vec& point) const {
  HelpData data;
  if (!GetHelpData(geometry, data) || data.type != QOR::ReferenceHelpDataTypePosition) return false;
  point = data.GetHelpPoint();
  return true;
}

// Either pointer may be null when its value is not wanted. SetHelpParams passes null for both,
// just to learn whether the entry holds parameters.
bool TypedBond::GetHelpParams(GeometryBase* geometry, double* u, double* v) const {
  HelpData data;
  double first = 0, second = 0;
  if (!GetHelpData(geometry, data) ||
      (data.type != QOR::ReferenceHelpDataTypeParameter && data.type != QOR::ReferenceHelpDataTypeFixedParameter) ||
      !data.GetHelpParams(first, second))
    return false;
  if (u) *u = first;
  if (v) *v = second;
  return true;
}

bool TypedBond::SetHelpParams(GeometryBase* geometry, double u, double v, bool fixed) {
  HelpData parameters(u, v);
  if (fixed) parameters.type = QOR::ReferenceHelpDataTypeFixedParameter;
  // The fixed flag counts only for a new entry. With an old entry at (0.2, 0) that is free, a call
  // with (0.5, 0) and fixed true gives (0.5, 0), still free.
  const auto [entry, isNew] = GetOrMakeDetails().helpData.emplace(geometry, parameters);
  if (isNew) return true;
  // An entry that holds a position is left as it is, and the caller gets false.
  if (!GetHelpParams(geometry, nullptr, nullptr)) return false;
  entry->second.SetHelpParams(u, v);
  return true;
}

bool TypedBond::SetHelpParams(int index, double u, double v, bool fixed) {
  GeometryBase* geometry = GetGeom(index);
  return geometry && SetHelpParams(geometry, u, v, fixed);
}

// Called each time the bond enters the library. The PNode is made the first time and used again
// later, so a bond that leaves and returns keeps the same one.
void TypedBond::FixHelpParam(int index) {
  End* end = FindEnd(index);
  if (!end) return;
  if (!end->fixedParameter) end->fixedParameter = PNode::Create(GetDimSys(), GetGeom(index), this);
  if (!end->fixedParameter) return;
  // Like the fixed line of a rule, the parameter enters the library first and is fixed after that.
  end->fixedParameter->AddToQuaSen();
  end->fixedParameter->Fix(true);
}

PNode* TypedBond::TestGetFixedPNodeForGeometry(const GeometryBase* geometry) const {
  const End* end = FindEnd(geometry);
  return end ? end->fixedParameter : nullptr;
}

}  // namespace VOVERAD019
