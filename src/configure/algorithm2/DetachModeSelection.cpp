// What the host has selected to be pulled off, and from which edges it comes off.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/DetachMode.h"
#include "configure/algorithm2/Expansion.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "modelling/operations/OperationDetachDataUnit.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Gathers what the host's rigid groups name for detaching into a Selection, and turns it down if
// any part cannot come off. CollectAndValidateDetachModeData sorts the pairs first: edges are
// taken as they are, points lead to the curves they hang on, and vertices wait until the set of
// selected edges is complete. Only then is it settled which edges come off at each vertex, and the
// manager is told where edges split from a shared vertex. Refusals go through Refuse, which stores
// the result and returns false, so a check can refuse and leave in one expression. After a refusal
// the Selection can be partly filled.
bool DetachMode::Refuse(QOR::ResultType result) {
  manager_.SetConfigureResult(result);
  return false;
}

// The callers read an empty answer differently: a point then looks for the owners of its geometry,
// while a vertex is refused unless a selected edge meets it.
std::vector<int> DetachMode::GetDetachedEdges(int entity) const {
  std::vector<int> edges;
  BaseOf(interaction_).GetOperationDetachData().GetLinkedEntities(entity, edges);
  return edges;
}

bool DetachMode::CollectAndValidateDetachModeData(Selection& selection) {
  Pairs pairs;
  manager_.GetOperationsManager()->GetRigidGroupRefDefPairs(pairs);
  // The checks below hold trivially for an empty list, so a configure without rigid groups has to
  // be refused here.
  if (pairs.empty()) return Refuse(QOR::ResultTypeNotAllowed);
  std::vector<int> vertices;
  // Vertices come second because CollectSelectedVertex asks which edges are in selection.entities.
  // A vertex listed ahead of its own edge would otherwise be judged as if that edge were not
  // selected. Both passes stop at the first refusal.
  const bool isFit =
      std::ranges::all_of(pairs, [&](const RefDefPair& pair) { return CollectSelected(pair, selection, vertices); }) &&
      std::ranges::all_of(vertices, [&](int vertex) { return CollectSelectedVertex(vertex, selection); });
  if (!isFit) return false;
  AddEdgesThatLeave(selection);
  // Expansion's flag is set without its walk over the selection, since detaching takes the place
  // of an expansion.
  manager_.GetExpansion().SetEffectivelySelectedComputed();
  return true;
}

bool DetachMode::CollectSelected(const RefDefPair& pair, Selection& selection, std::vector<int>& vertices) {
  const int entity = pair.entity;
  if (!BaseOf(interaction_).IsProfileEntity(entity)) return Refuse(QOR::ResultTypeNotAllowed);
  switch (kernel_.EntityGetClass(entity)) {
    case EntityClass::Edge:
      if (kernel_.EdgeGetZeroLengthPoint(entity)) return Refuse(QOR::ResultTypeNotAllowed);
      selection.entities.insert(entity);
      return true;
    case EntityClass::Vertex:
      // Set aside until all pairs are sorted, as points can still add edges to the selection.
      vertices.push_back(entity);
      return true;
    case EntityClass::Point:
      return CollectSelectedPoint(entity, selection);
    default:
      return Refuse(QOR::ResultTypeNotAllowed);
  }
}

namespace {

// Points that others place cannot be pulled off.
bool IsPlacedByOwner(const Object& user) {
  switch (user.GetType()) {
    case QOR::ObjectTypeVirtualVertex:
    case QOR::ObjectTypeCoordinateSystem:
    case QOR::ObjectTypeControlPoint:
    case QOR::ObjectTypeInterpolationPoint:
    case QOR::ObjectTypeCoincidentPoint:
      return true;
    default:
      return false;
  }
}

}  // namespace

bool DetachMode::CollectSelectedPoint(int point, Selection& selection) {
  // A point without a reference has no users and passes this test; otherwise one placing user
  // among many is enough to refuse it.
  const Reference* const reference = FindReference({point, nullptr});
  const std::vector<Object*> users = reference ? reference->GetObjects() : std::vector<Object*>();
  if (std::ranges::any_of(users, [](const Object* user) { return IsPlacedByOwner(*user); })) {
    return Refuse(QOR::ResultTypeNotAllowed);
  }
  std::vector<int> edges;
  std::vector<Relation*> relations;
  if (!GetAndValidateDetachDataForEntity(point, edges, relations)) return false;
  // The set keeps an edge once even if several points lead to it. The relations are a plain list
  // and can repeat: two points on one circle both bring the relation that fixes its centre.
  selection.entities.insert(edges.begin(), edges.end());
  std::ranges::copy(relations, std::back_inserter(selection.relations));
  return true;
}

bool DetachMode::CollectSelectedVertex(int vertex, Selection& selection) {
  std::vector<int> edges;
  if (!GetAndValidateDetachDataAtVertex(vertex, selection.entities, edges)) return false;
  // Validation lets an empty list through only when a selected edge meets the vertex.
  // AddEdgesThatLeave looks after that edge, so the vertex itself is not listed.
  if (edges.empty()) return true;
  selection.vertices.push_back(vertex);
  const bool isFreeEnd = kernel_.VertexGetSingleOpenEdge(vertex);
  for (const int edge : edges) {
    if (!isFreeEnd) manager_.AddSplittingVertexEdge(vertex, edge);
    int curve = 0;
    // The kernel call fills in the curve, so it has to stand before the test of the curve's
    // labelled data.
    if (kernel_.EntityGetGeometryDefinition(edge, &curve) == EntityClass::Bcurve &&
        !kernel_.BcurveLabelledDataIsSet(curve)) {
      selection.freeCurves.insert(edge);
    }
    AddOffsetCurveDetachEntities(edge, selection);
  }
  return true;
}

// Selected edges leave their vertices to the edges that stay there.
void DetachMode::AddEdgesThatLeave(const Selection& selected) {
  for (const int edge : selected.entities) {
    const std::vector<int> vertices = kernel_.EdgeGetVertices(edge);
    // An edge that closes on itself, or lacks two vertices, has no separate ends to leave.
    if (vertices.size() != 2 || vertices[0] == vertices[1]) continue;
    for (const int vertex : vertices) {
      const std::vector<int> others = kernel_.VertexGetOtherEdges(edge, vertex);
      // Where edges 1, 2 and 3 meet and 1 and 2 are selected, 3 stays, so both 1 and 2 are
      // registered as splitting off. With all three selected, none is.
      const bool isShared = std::ranges::any_of(others, [&](int other) { return !selected.entities.contains(other); });
      if (isShared) manager_.AddSplittingVertexEdge(vertex, edge);
    }
  }
}

// Follows the offset link both ways. If edge 7 is an offset of edge 5 and 5 is not selected, 5
// becomes an offset base and 7 an offset curve; then the unselected offsets of 7 are added. Edges
// that come off only at a vertex are not in selection.entities and so are not filtered out.
void DetachMode::AddOffsetCurveDetachEntities(int entity, Selection& selection) {
  int base = 0;
  if (kernel_.EntityIsLabelledOffsetCurve(entity) && kernel_.OffsetCurveGetBaseEntity(entity, base) &&
      !selection.entities.contains(base)) {
    selection.offsetBases.insert(base);
    selection.offsetCurves.push_back(entity);
  }
  std::ranges::copy_if(kernel_.EntityGetOffsetEntities(entity), std::back_inserter(selection.offsetCurves),
                       [&](int curve) { return !selection.entities.contains(curve); });
}

// A point that relations tie to circles; one that belongs to a circle has its owner come off.
bool DetachMode::GetAndValidateDetachDataForEntity(int entity, std::vector<int>& edges,
                                                   std::vector<Relation*>& relations) {
  edges = GetDetachedEdges(entity);
  for (const int edge : edges) {
    // The centre is tried first, and the boundary only if that gives nothing. One linked edge
    // without either tie refuses the whole point.
    std::vector<Relation*> ties = FindRelationsToCentre(entity, edge);
    if (ties.empty()) ties = FindRelationsToBoundary(entity, edge);
    if (ties.empty()) return Refuse(QOR::ResultTypeNothingToDetach);
    if (kernel_.EdgeGetZeroLengthPoint(edge)) return Refuse(QOR::ResultTypeNotAllowed);
    std::ranges::copy(ties, std::back_inserter(relations));
  }
  if (!edges.empty()) return true;
  // Without linked edges, the owners of points with this very tag come off instead. If there are
  // none, the list stays empty and the call still succeeds.
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction_, entity)) {
    for (const OwnedGeometry* const point : OwnedPointsOf(*reference)) {
      if (point->GetGeometryTag() == entity) edges.push_back(point->GetOwnerEntityReference()->GetEntityTag());
    }
  }
  return true;
}

bool DetachMode::GetAndValidateDetachDataAtVertex(int vertex, const std::set<int>& detached, std::vector<int>& edges) {
  const std::vector<int> all = kernel_.VertexGetOrientedEdges(vertex);
  const auto isDetached = [&](int edge) { return detached.contains(edge); };
  edges = GetDetachedEdges(vertex);
  // With a selected edge at the vertex, that edge already comes off, so the linked edges may be
  // none at all but must not name a selected one.
  if (std::ranges::any_of(all, isDetached)) {
    return std::ranges::none_of(edges, isDetached) || Refuse(QOR::ResultTypeAllEdgesDetached);
  }
  if (edges.empty()) return Refuse(QOR::ResultTypeNothingToDetach);
  // Something has to stay behind: of three edges two may come off, but not three. A lone edge is
  // exempt, as it has no neighbour to leave.
  if (all.size() > 1 && edges.size() == all.size()) return Refuse(QOR::ResultTypeAllEdgesDetached);
  for (const int edge : edges) {
    if (!std::ranges::count(all, edge)) return Refuse(QOR::ResultTypeAllEdgesDetached);
    if (kernel_.EdgeGetZeroLengthPoint(edge)) return Refuse(QOR::ResultTypeNotAllowed);
  }
  return true;
}

std::vector<Relation*> DetachMode::FindRelationsToCentre(int entity, int curve) const {
  const EntityClass kind = kernel_.EntityGetGeometryClass(curve);
  const Reference* const own = FindReference({curve, nullptr});
  if (!own || (kind != EntityClass::Circle && kind != EntityClass::Ellipse)) return {};
  for (Relation* const relation :
       Relation::FindCommonRelations(&interaction_, {{entity, nullptr}, {curve, nullptr}}, std::nullopt)) {
    // The subtype is asked for the curve's side of the relation. A coincidence with the curve's
    // boundary means a point on it, not at its centre, and is left to FindRelationsToBoundary.
    const QOR::RelationSubtype subtype = relation->GetRelationSubtype(own);
    const bool isCentre =
        (relation->GetRelationType() == QOR::RelationTypeCoincident && subtype == QOR::RelationSubtypeCentre) ||
        (relation->GetRelationType() == QOR::RelationTypeConcentric && subtype == QOR::RelationSubtypeBoundary);
    if (isCentre) return {relation};
  }
  return {};
}

// With what fixes the circle's centre.
std::vector<Relation*> DetachMode::FindRelationsToBoundary(int entity, int circle) const {
  const Reference* const own = FindReference({circle, nullptr});
  // Ellipses are left out here, so a point tied only to the boundary of an ellipse ends as nothing
  // to detach.
  if (!own || kernel_.EntityGetGeometryClass(circle) != EntityClass::Circle) return {};
  const auto find = [&](const auto& relations, QOR::RelationSubtype subtype) {
    const auto found = std::ranges::find_if(
        relations, [&](const Relation* relation) { return relation->GetRelationSubtype(own) == subtype; });
    return found == relations.end() ? nullptr : *found;
  };
  const auto common =
      Relation::FindCommonRelations(&interaction_, {{entity, nullptr}, {circle, nullptr}}, QOR::RelationTypeCoincident);
  Relation* const onCircle = find(common, QOR::RelationSubtypeBoundary);
  if (!onCircle) return {};
  // Searched among all the circle's own fixed relations, since the fixing of its centre need not
  // involve the point. It is optional: the result holds one relation or two, the one with the
  // point first.
  Relation* const fixed = find(own->CollectRelationsOfType(QOR::RelationTypeFixed), QOR::RelationSubtypeCentre);
  return fixed ? std::vector{onCircle, fixed} : std::vector{onCircle};
}

}  // namespace VOVERAD019
