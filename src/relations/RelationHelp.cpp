/*
 * Turns the help data of a relation's references into positions and finds the midpoint relations
 * of an edge. Help data holds a position, a curve parameter or another reference that is a point;
 * one evaluation step reduces these to a position, and the test for a single help point builds on
 * it. The edge queries start at the reference map, follow coincident relations that are not
 * relaxed to the points on an edge, and go from there to midpoint relations. The query from the
 * point's side walks the other way and lets the query from the edge's side confirm each candidate.
 */
#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/BcurveDef.h"
#include "geometry/ValueOrderings.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/geometry/GeometryBase.h"

// Points that tell one solution from another, and points in the middle of edges.

namespace VOVERAD019 {
namespace {

// The list is a local copy, so dropping the relaxed relations leaves the reference's own list as
// it was.
std::vector<Relation*> GetActiveRelations(const ReferenceBase& reference, QOR::RelationType type) {
  const FoundDataManager& found = BaseOf(reference.GetInteraction())->GetFoundDataManager();
  std::vector<Relation*> relations = reference.CollectRelationsOfType(type);
  std::erase_if(relations, [&found](const Relation* relation) { return found.IsRelaxed(relation); });
  return relations;
}

// The other one of two; null unless it names an entity.
ReferenceBase* GetOtherEntity(const Relation& relation, const ReferenceBase* reference) {
  // Looks at the first two references and takes for granted that the given one is among them. If
  // it is not at place 0, place 0 is returned without a check that it stands at place 1.
  ReferenceBase* const other = relation.GetReference(relation.GetReference(0) == reference ? 1 : 0);
  return other && other->IsFEVGReference() ? other : nullptr;
}

bool IsPoint(int entity) { return BXUtils().EntityGetGeometryClass(entity) == EntityClass::Point; }

}  // namespace

// The constraint library may run an ellipse the other way round, or start it on the other side.
void HelpData::ConvertEllipseParameterToSolver(int entity, GeometryBase& geometry) {
  // Needs both descriptions of the ellipse, the kernel's and the solver's. When either cannot be
  // had, the parameter and both flags stay as they were.
  BXUtils bx;
  GeometryDefinition ellipse;
  if (bx.EntityGetGeometryClass(entity) != EntityClass::Ellipse || values.empty()) return;
  Vec centre;
  Dir axis, direction;
  double majorRadius = 0, minorRadius = 0;
  if (!bx.EllipseGetData(bx.EntityGetGeometry(entity), ellipse) ||
      !geometry.GetEllipseData(centre, axis, direction, majorRadius, minorRadius, false)) {
    return;
  }
  constexpr double turn = 2 * std::numbers::pi;
  isReversed = !AreDirsEqual(axis, ellipse.axis);
  // A start direction that is not equal counts as the opposite one, half a turn away; no other
  // angle is worked out.
  parameterOffset = AreDirsEqual(direction, ellipse.refDirection) ? 0 : std::numbers::pi;
  double& parameter = values.front();
  // The shift comes before the reversal, and undoing it takes the opposite order. With an offset
  // of pi, 3/2 pi becomes 5/2 pi, wraps to 1/2 pi, and a reversed ellipse then makes it 3/2 pi.
  parameter += parameterOffset;
  if (parameter >= turn) parameter -= turn;
  if (isReversed) parameter = turn - parameter;
}

// The position is written just before a true return, so a caller's value survives a failure.
bool Relation::EvaluateReferenceHelpPoint(const ReferenceBase* reference, Vec& position) const {
  const HelpData* const help = GetReferenceHelpData(reference);
  if (!help) return false;
  BXUtils bx;
  switch (help->type) {
    case QOR::ReferenceHelpDataTypePosition:
      if (help->values.size() < 3) return false;
      position = help->GetHelpPoint();
      return true;
    case QOR::ReferenceHelpDataTypeParameter:
    case QOR::ReferenceHelpDataTypeFixedParameter: {
      double u = 0, v = 0;
      std::vector<Vec> values;
      // Both parameters come out of the help data together, but a curve needs u alone. The first
      // value of the evaluation is the point itself.
      if (!help->GetHelpParams(u, v) ||
          !bx.CurveEvaluate(bx.EntityGetGeometry(reference->GetEntityTag()), u, 0, values)) {
        return false;
      }
      position = values.front();
      return true;
    }
    case QOR::ReferenceHelpDataTypePoint: {
      GeometryDefinition point;
      if (!help->helpPoint ||
          bx.EntityGetGeometryDefinition(help->helpPoint->GetEntityTag(), point) == EntityClass::None) {
        return false;
      }
      position = point.position;
      return true;
    }
    default:
      return false;
  }
}

// Equal points of several references are one.
bool Relation::HasSingleHelpPoint(Vec& position) const {
  // References without a usable help point are passed over and do not spoil the result. Of three
  // references, two that give the same point and one that gives none still make a single point;
  // two different points make the answer false.
  std::set<Vec, PositionLessThan> points;
  for (const ReferenceBase* const reference : fields_.references) {
    Vec point;
    if (EvaluateReferenceHelpPoint(reference, point)) points.insert(point);
  }
  if (points.size() != 1) return false;
  position = *points.begin();
  return true;
}

bool Relation::HasRequiredCurveHelpData(QOR::ResultType* result) const {
  QOR::ResultType ignored{};
  QOR::ResultType& code = result ? *result : ignored;
  // Set at the start so that a caller never reads a stale code. A B-curve without help data fails
  // for any relation type, yet a code is set for just two of them, so the return value is what
  // decides.
  code = QOR::ResultTypeSuccess;
  const bool isDirection = fields_.type == QOR::RelationTypeEqualDirection;
  for (const ReferenceBase* const reference : fields_.references) {
    const EntityClass geometry = BXUtils().EntityGetGeometryClass(reference->GetEntityTag());
    const HelpData* const help = GetReferenceHelpData(reference);
    if (geometry == EntityClass::Bcurve && !help) {
      if (isDirection) code = QOR::ResultTypeCurveHelpDataMissing;
      if (fields_.type == QOR::RelationTypeEqualCurvature) code = QOR::ResultTypeCurvatureHelpDataMissing;
      return false;
    }
    const bool hasPoint = help && help->type == QOR::ReferenceHelpDataTypePoint;
    // For equal direction a circle needs help data that names a point; a position or a parameter
    // does not count here.
    if (geometry == EntityClass::Circle && isDirection && !hasPoint) {
      code = QOR::ResultTypeCircleHelpDataMissing;
      return false;
    }
  }
  return true;
}

// Of the first B-curve that has a help point.
bool Relation::IsHelpPointAtCurveEnd() const {
  BXUtils bx;
  const auto found = std::ranges::find_if(fields_.references, [&](const ReferenceBase* reference) {
    const HelpData* const help = GetReferenceHelpData(reference);
    return help && help->helpPoint && bx.TopolGetGeometryClass(reference->GetEntityTag()) == EntityClass::Bcurve;
  });
  BcurveDef curve;
  // The search stops at the first match, so if its curve data cannot be read, later B-curves are
  // not tried.
  if (found == fields_.references.end() || !bx.BcurveGetData(bx.TopolGetGeometry((*found)->GetEntityTag()), curve)) {
    return false;
  }
  const ReferenceBase* const helpPoint = GetReferenceHelpData(*found)->helpPoint;
  // The getter is passed in so that interpolation points and control points share one test.
  // Indices count from 0: of 5 points, those with index 0 and 4 are ends.
  const auto isAtEnd = [helpPoint](const auto& points, auto getIndex, std::size_t count) {
    return std::ranges::any_of(points, [&](const auto* point) {
      const int index = (point->*getIndex)();
      return point->GetPointReference() == helpPoint && (index == 0 || index == static_cast<int>(count) - 1);
    });
  };
  // A curve with interpolation points is judged by these alone; its control points matter when it
  // has none.
  if (!curve.interpolationPoints.empty()) {
    return isAtEnd((*found)->GetInterpolationPoints(), &InterpolationPoint::GetIndex, curve.interpolationPoints.size());
  }
  return isAtEnd((*found)->GetControlPoints(), &ControlPoint::GetUIndex, curve.controlPoints.size());
}

// A point lies on the edge, and is in the middle of its ends.
std::vector<Relation*> Relation::GetMidPointRelationsOfEdge(Interaction* interaction, int edge) {
  const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(edge, nullptr);
  if (!reference) return {};
  std::vector<Relation*> found;
  for (const Relation* const coincident : GetActiveRelations(*reference, QOR::RelationTypeCoincident)) {
    const ReferenceBase* const point = GetOtherEntity(*coincident, reference);
    const bool isOnBoundary = coincident->GetRelationSubtype(reference) == QOR::RelationSubtypeBoundary;
    GeometryDefinition place;
    // The relation is not enough. The point must also be found on the edge at its present
    // position, or its midpoint relations are not looked at.
    if (!isOnBoundary || !point ||
        BXUtils().EntityGetGeometryDefinition(point->GetEntityTag(), place) != EntityClass::Point ||
        !BXUtils().EdgeContainsPosition(edge, place.position, nullptr, true)) {
      continue;
    }
    for (Relation* const middle : GetActiveRelations(*point, QOR::RelationTypeMidPoint)) {
      // References 0 and 1 are the ends and 2 is the middle. For ends A and B with middle M, the
      // relation counts for edge AB, but not for an edge AC that also passes through M. One in
      // which the point is itself an end is skipped.
      if (middle->GetReference(2) == point &&
          EntityIsEndOfEdge(interaction, middle->GetReference(0)->GetEntityTag(), edge) &&
          EntityIsEndOfEdge(interaction, middle->GetReference(1)->GetEntityTag(), edge)) {
        found.push_back(middle);
      }
    }
  }
  return found;
}

// An end is a vertex, or the point of a virtual vertex that stands for one.
bool Relation::EntityIsEndOfEdge(Interaction* interaction, int entity, int edge) {
  // A vertex is settled by topology at once. The virtual vertices are asked for other entities,
  // which must be points, and they need the edge to be in the reference map.
  if (BXUtils().EntityIsVertex(entity)) return BXUtils().EdgeHasVertex(entity, edge);
  const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(edge, nullptr);
  if (!reference || !IsPoint(entity)) return false;
  return std::ranges::any_of(reference->GetVirtualVertices(), [entity](const VirtualVertex* vertex) {
    return vertex->GetVirtualPointEntityTag() == entity;
  });
}

std::vector<int> Relation::GetEdgesWithMidPoint(Interaction* interaction, int point) {
  std::vector<int> edges;
  const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(point, nullptr);
  if (!reference) return edges;
  for (const Relation* const coincident : GetActiveRelations(*reference, QOR::RelationTypeCoincident)) {
    const ReferenceBase* const other = GetOtherEntity(*coincident, reference);
    if (!other || coincident->GetRelationSubtype(other) != QOR::RelationSubtypeBoundary) continue;
    const int edge = other->GetEntityTag();
    // The other entity may be something else than an edge, so that is tested before the costlier
    // search. The search returns the midpoint relations of all points on the edge, hence the
    // comparison with this point.
    const bool isInMiddle =
        BXUtils().EntityIsEdge(edge) &&
        std::ranges::any_of(GetMidPointRelationsOfEdge(interaction, edge),
                            [&](const Relation* middle) { return middle->GetReference(2)->GetEntityTag() == point; });
    // An edge is added once for each coincident relation that passes, so two such relations with
    // one edge list it twice.
    if (isInMiddle) edges.push_back(edge);
  }
  return edges;
}

}  // namespace VOVERAD019
