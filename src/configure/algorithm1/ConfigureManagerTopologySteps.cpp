#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void ConfigureManager::AddTopologyData(const Walk& walk, const RefDefPair& pair) {
  const int entity = pair.entity;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const EntityClass entityClass = kernel.EntityGetClass(entity);
  PropagateEndDataRelations(walk, pair);
  if (BaseOf(interaction_)->IsProfileOrSketchEntity(entity)) {
    const bool isCorner = entityClass == EntityClass::Vertex;
    for (const int corner : isCorner ? std::vector<int>{entity} : kernel.EdgeGetVertices(entity)) {
      if (corner && processedTopologies_.insert(corner)) AddDrawnCorner(walk, corner);
    }
    return;
  }
  if ((entityClass == EntityClass::Edge || entityClass == EntityClass::Vertex) && processedTopologies_.insert(entity)) {
    AddTopologyGroup(walk, entity);
  }
  if (fixedReferences_.IsFixed({entity})) return;

  std::vector<int> boundary;
  if (entityClass == EntityClass::Face) boundary = kernel.FaceGetEdgesAndVertices(entity);
  if (kernel.EntityIsEdgeOfType3701(entity)) boundary = kernel.EdgeGetVertices(entity);
  std::erase(boundary, 0);
  for (const int part : boundary) {
    if (IsPureQOREntity(part, {.countFound = walk.countFound, .allowEndData = false, .countBoundary = false})) continue;
    PropagateEndDataRelations(walk, {part});
    if (!IsPotentialFixedEntity(part)) AddEntityRefDefPairs({part}, walk.next, true);
  }
}

// Where nothing holds a corner or its edges, it is placed between these afterwards, as where an arc rounds the way. Not
// in space, where they may pass each other. An open end goes with its edge. What is said of the length or the middle of
// an edge holds its ends. Two edges that run smoothly into each other only go on doing so when the solver knows where
// they meet, unless one is a free round end: that is fitted in afterwards.
void ConfigureManager::AddDrawnCorner(const Walk& walk, int corner) {
  std::vector<int> group = GetEdgesThatACornerHolds(corner);
  group.insert(group.begin(), corner);
  const PurityTerms terms = {.countFound = walk.countFound, .allowEndData = false, .countBoundary = false};
  const auto isFree = [&](int part) {
    return (part != corner && IsInitialSeedEntity(part)) || IsPureQOREntity(part, terms);
  };
  const auto isRound = [&](int part) { return part != corner && IsReblendFacePure(part, nullptr, walk.countFound); };
  const auto holdsEnds = [this](int part) {
    const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(part, nullptr);
    return !GetLengthsOf(part).empty() || (reference && IsMiddleRelated(*reference));
  };
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isSmooth = [&] {
    return group.size() == 3 && std::ranges::none_of(group, [this](int part) { return IsFreeRoundEnd(part); }) &&
           kernel.EdgesAreTangentAtVertex(corner, group[1], group[2], SmoothTolerance, true);
  };
  // Where a whole circle begins says nothing about where an update takes it.
  const bool isOnCircle = group.size() == 3 && group[1] == group[2];
  if (isOnCircle && operationsManager_->IsUpdateOfAll() && isFree(corner) && !holdsEnds(group[1])) return;
  const bool isOpenEnd = kernel.VertexGetSingleOpenEdge(corner);
  if ((isOpenEnd || !BaseOf(interaction_)->IsSketchEntity(corner)) && !IsInitialSeedEntity(corner) && isFree(corner) &&
      std::ranges::none_of(group, holdsEnds) &&
      (isOpenEnd || std::ranges::any_of(group, isRound) || (std::ranges::all_of(group, isFree) && !isSmooth()))) {
    return;
  }
  for (const int part : group) {
    AddEntityRefDefPairs({part}, walk.next, true);
    MarkReached(part, nullptr, walk.reached);
    FollowLengths(walk, part);
  }
  AddFoundData({.type = ConfigureFoundDataType::Topological, .foundLevel = walk.level, .entities = group});
}

// As wide as its sides are apart. None is where the radius is held, or an end is dragged itself: by a joint the other
// end goes along, and where the sides taper it does so unless a radius is driven.
bool ConfigureManager::IsFreeRoundEnd(int edge) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isArc = [&](int part) { return kernel.EntityGetGeometryClass(part) == EntityClass::Circle; };
  const auto isDraggedByJoint = [&](int side) {
    return std::ranges::any_of(kernel.EdgeGetVertices(side), [&](int corner) {
      return IsInitialSeedEntity(corner) && std::ranges::any_of(kernel.VertexGetOtherEdges(side, corner), isArc);
    });
  };
  const auto drivesRadius = [](const Relation* relation) {
    return relation->GetRelationType() == QOR::RelationTypeRadius;
  };
  const std::optional<SmoothArc> end = FindRoundEnd(edge);
  return end && !IsInitialSeedEntity(edge) && std::ranges::none_of(end->sides, isDraggedByJoint) &&
         (end->areParallel || std::ranges::any_of(operationsManager_->GetRelationsToChange(), drivesRadius)) &&
         !BaseOf(interaction_)->GetConfigureOptions()->GetLockCircleRadius();
}

// An edge that is fixed is asked for nothing else, though its ends may move along it.
void ConfigureManager::FollowLengths(const Walk& walk, int edge) {
  for (Relation* const length : GetLengthsOf(edge)) PropagateRelation(walk, length);
}

std::vector<Relation*> ConfigureManager::GetLengthsOf(int edge) const {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(edge, nullptr);
  std::vector<Relation*> lengths = reference ? reference->GetRelations() : std::vector<Relation*>();
  std::erase_if(lengths, [](const Relation* relation) {
    return !Relation::IsLengthType(relation->GetRelationType()) || relation->IsRelaxed();
  });
  return lengths;
}

// No relation says that drawn corners lie on their edges. A free curve goes where they take its ends, unless
// something is related to it, and so does a rib. An ellipse that is offset is one afterwards.
std::vector<int> ConfigureManager::GetEdgesThatACornerHolds(int corner) const {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<int> edges = kernel.VertexGetOrientedEdges(corner);
  const auto isRelated = [this](int edge) {
    const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(edge, nullptr);
    return reference && !reference->GetRelations().empty();
  };
  std::erase_if(edges, [&](int edge) {
    const EntityClass kind = kernel.EntityGetGeometryClass(edge);
    return (IsRib(edge, corner) && !IsInitialSeedEntity(edge) && !isRelated(edge)) ||
           (kind == EntityClass::Bcurve && !reachedEntities_.contains(edge) && !isRelated(edge)) ||
           (kind == EntityClass::Ellipse && operationsManager_->IsOffsetFacesSeed(edge));
  });
  return edges;
}

// What meets at an edge or a vertex moves as one with it, unless nothing but the face change concerns it.
void ConfigureManager::AddTopologyGroup(const Walk& walk, int entity) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<int> neighbours = kernel.EdgeOrVertexGetFaces(entity);
  if (kernel.EntityGetClass(entity) == EntityClass::Vertex) {
    if (fixedReferences_.IsFixed({entity})) return AddTippingPointData(walk.level, entity, nullptr, false, nullptr);
    std::ranges::copy(kernel.VertexGetEdgesOfType(entity), std::back_inserter(neighbours));
  }
  const PurityTerms terms = {
      .countFound = walk.countFound, .allowEndData = false, .countBoundary = kernel.EntityIsEdgeOfType3701(entity)};
  if (neighbours.empty() || (IsPureQOREntity(entity, terms) && !IsInitialSeedEntity(entity))) return;

  std::vector<int> group = {entity};
  for (const int neighbour : neighbours) {
    const bool onlyFollows = IsReblendFacePure(neighbour, nullptr, walk.countFound);
    if (onlyFollows && !IsBlendHeldWhereItBegins(neighbour)) continue;
    PropagateEndDataRelations(walk, {neighbour});
    if (!IsPotentialFixedEntity(neighbour)) AddEntityRefDefPairs({neighbour}, walk.next, true);
    if (!onlyFollows) MarkReached(neighbour, nullptr, walk.reached);
    group.push_back(neighbour);
  }
  AddFoundData({.type = ConfigureFoundDataType::Topological, .foundLevel = walk.level, .entities = group});
}

void ConfigureManager::AddVirtualVertexData(const Walk& walk, const RefDefPair& pair) {
  if (BaseOf(interaction_)->GetVirtualVertices().empty() || fixedReferences_.IsFixed(pair)) return;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;

  for (VirtualVertex* const vertex : reference->GetVirtualVertices()) {
    const Reference* const point = vertex->GetPointReference();
    if (!point || processedObjects_.contains(vertex)) continue;
    if (isPropagating_ && IsVirtualVertexCreated(vertex)) continue;

    PropagateEndDataRelations(walk, point->GetRefDefPair());
    AddEntityRefDefPairs(point->GetRefDefPair(), walk.next, true);
    if (fixedReferences_.IsFixed(*point)) {
      AddTippingPointData(walk.level, 0, vertex, false, nullptr);
      continue;
    }
    AddFoundData({.type = ConfigureFoundDataType::VirtualVertex, .foundLevel = walk.level, .object = vertex});
    processedObjects_.insert(vertex);
    MarkReached(point->GetEntityTag(), point->GetInstance(), walk.reached);
    for (const Reference* const defining : vertex->GetDefiningReferenceArray()) {
      PropagateEndDataRelations(walk, defining->GetRefDefPair());
      AddReferenceToNextWave(defining, walk.next);
      MarkReached(defining->GetEntityTag(), defining->GetInstance(), walk.reached);
    }
  }
}

// Centres, and points that lie on a curve, go with their curve. A free curve goes through the points that draw it.
void ConfigureManager::AddOwnedPointData(const Walk& walk, const RefDefPair& pair) {
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;
  for (OwnedGeometry* const point : OwnedPointsOf(*reference)) {
    if (!processedObjects_.insert(point).second) continue;
    const bool isCentre = point->GetType() == QOR::ObjectTypeCentrePoint;
    const bool drawsCurve = !isCentre && point->GetType() != QOR::ObjectTypeCoincidentPoint;
    const int curve = point->GetOwnerEntityReference()->GetEntityTag();
    AddFoundData({.type = drawsCurve ? ConfigureFoundDataType::EntityGeometry
                          : isCentre ? ConfigureFoundDataType::CentrePoint
                                     : ConfigureFoundDataType::CoincidentPoint,
                  .foundLevel = walk.level,
                  .object = drawsCurve ? nullptr : point,
                  .entity = drawsCurve ? curve : 0});
    for (const Reference* const end : {point->GetOwnerEntityReference(), point->GetGeometryReference()}) {
      Follow(walk, end->GetEntityTag(), end->GetInstance());
    }
  }
}

}  // namespace VOVERAD019
