/*
 * Decides whether a point or centre lies on a curve or within an edge, and keeps the answers in
 * two maps. CheckLiesOnEdge first asks CheckLiesOnCurve, so one question can fill both maps. Lines
 * and circles are decided from their own values, the other curves by the kernel. Remembered
 * answers do not follow later moves of the geometry; they stand until Clear empties both maps.
 */
#include "relations/finder/LiesOnFinder.h"

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometryComparison.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

using LiesOnFinder = GeometricFinder::LiesOnFinder;

// The kernel has its curves where the part has them.
Vec GetPositionInPartOf(const GeometryData& point, const GeometryData& curve) {
  // The inverse transform takes the point into the part of the curve. If the instance is shifted
  // by 10 along x, a point at x = 12 is asked at x = 2.
  const Instance* const instance = curve.GetRefDefPair().instance;
  return instance ? instance->GetXform().Inverse() * point.GetPosition() : point.GetPosition();
}

LiesOnFinder::LiesOnCurve IsPointOnCurve(const GeometryData& point, const GeometryData& curve) {
  const Vec& position = point.GetPosition();
  BXUtils kernel;
  switch (curve.GetType()) {
    case QOR::GeometricFindGeometryTypeLine:
      return {IsPointOnLine(position, curve.GetPosition(), curve.GetDirection())};
    case QOR::GeometricFindGeometryTypeCircle:
      return {IsPointOnCircle(position, curve.GetPosition(), curve.GetDirection(), curve.GetRadius())};
    case QOR::GeometricFindGeometryTypeBCurve:
    case QOR::GeometricFindGeometryTypeEllipse:
    case QOR::GeometricFindGeometryTypeConic: {
      double distance = 1;
      const int geometry = kernel.EntityGetGeometry(curve.GetRefDefPair().entity);
      // A failed call counts as not on the curve, and the distance is not looked at then.
      return {kernel.CurveRangeLocalVector(geometry, GetPositionInPartOf(point, curve), distance) &&
              IsZeroLinear(distance)};
    }
    case QOR::GeometricFindGeometryTypeOffsetCurve: {
      double parameter = 0;
      const int geometry = kernel.EntityGetGeometry(curve.GetRefDefPair().entity);
      // No distance is measured here: that the kernel can give a parameter for the position is
      // itself the test.
      if (!kernel.CurveParameteriseVector(geometry, GetPositionInPartOf(point, curve), &parameter)) return {};
      return {true, parameter};
    }
    default:
      return {};
  }
}

// The answer that is known, or the one to be remembered. What belongs to no entity, or is only the axis of a curve, is
// decided anew.
template <class Answers, class Decide>
auto Remember(Answers& answers, const GeometryData& point, const GeometryData& curve, const Decide& decide) {
  // The key holds neither position nor subtype. Points without an entity would share answers, and
  // the axis of a circle would get the answer of the circle.
  if (!point.GetRefDefPair().entity || curve.GetSubType() != GeometrySubtype::Whole) return decide();
  const std::pair key(point.GetRefDefPair(), curve.GetRefDefPair());
  const auto known = answers.find(key);
  // A no is remembered as well as a yes. The decision is complete before its map is changed; for
  // an edge it may add to curves_ on the way, which is another map.
  return known != answers.end() ? known->second : answers.emplace(key, decide()).first->second;
}

}  // namespace

void LiesOnFinder::Clear() {
  curves_.clear();
  edges_.clear();
}

LiesOnFinder::LiesOnCurve LiesOnFinder::CheckLiesOnCurve(const GeometryData& point, const GeometryData& curve) {
  return Remember(curves_, point, curve, [&] { return IsPointOnCurve(point, curve); });
}

LiesOnFinder::LiesOnEdge LiesOnFinder::CheckLiesOnEdge(const GeometryData& point, const GeometryData& curve) {
  // Answered before the maps are touched, so unsuitable types leave no entries.
  if (!IsPointLikeGeometryType(point.GetType()) || !IsCurveGeometryType(curve.GetType())) return {};
  return Remember(edges_, point, curve, [&] {
    // Fills the part shared with LiesOnCurve. A point on the curve but beyond the ends of the edge
    // thus returns with isOnCurve true, isWithinEdge false and entity 0.
    LiesOnEdge answer{CheckLiesOnCurve(point, curve)};
    BXUtils kernel;
    const int edge = curve.GetRefDefPair().entity;
    if (!answer.isOnCurve || !kernel.EntityIsEdge(edge)) return answer;
    int holder = 0;
    if (!kernel.EdgeContainsPosition(edge, GetPositionInPartOf(point, curve), &holder, true)) return answer;
    // The vertex of a closed edge is no end of it.
    answer.isWithinEdge = holder == edge || kernel.VertexFindEdgeOfType(holder);
    // On a closed edge the kernel may name the vertex as holder, but the edge is reported. Only at
    // a real end is the vertex passed on.
    answer.entity = answer.isWithinEdge ? edge : holder;
    return answer;
  });
}

bool LiesOnFinder::IsLiesOnEdgeGeometryType(QOR::GeometricFindGeometryType type) const {
  return IsFoundOnAll(QOR::GeometricFindRelationshipTypeLiesOnEdge, type);
}

bool LiesOnFinder::IsLiesOnCurveGeometryType(QOR::GeometricFindGeometryType type) const {
  return IsFoundOnAll(QOR::GeometricFindRelationshipTypeLiesOnCurve, type);
}

bool LiesOnFinder::IsFoundOnAll(Type relationship, QOR::GeometricFindGeometryType type) const {
  // The range is checked first, so the options are not asked for the Max value or anything above
  // it.
  return type < QOR::GeometricFindGeometryTypeMax &&
         finder_.GetGeometricFindOptions()->GetFindLevel(relationship, type) == QOR::GeometricFindLevelAll;
}

}  // namespace VOVERAD019
