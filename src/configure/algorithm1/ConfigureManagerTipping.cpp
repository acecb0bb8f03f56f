#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/TangentFaces.h"
#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/EquivalenceClass.h"

namespace VOVERAD019 {

void ConfigureManager::AddTippingDataFromFixedVertices(int level, const RefDefPair& pair) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsFace(pair.entity) || fixedReferences_.IsFixed({pair.entity})) return;
  for (const int vertex : kernel.FaceGetVertices(pair.entity))
    if (fixedReferences_.IsFixed({vertex})) AddTippingPointData(level, vertex, nullptr, false, nullptr);
}

// Faces that move meet a point that stays: they may tip about it. Either a vertex or a virtual one is given.
void ConfigureManager::AddTippingPointData(int level, int vertex, VirtualVertex* virtualVertex, bool isTipping,
                                           std::vector<int>* foundDataIndices) {
  std::vector<int> faces;
  if (virtualVertex) {
    vertex = virtualVertex->GetVirtualPointEntityTag();
    for (const Reference* const defining : virtualVertex->GetDefiningReferenceArray())
      faces.push_back(defining->GetEntityTag());
  } else {
    faces = BaseOf(interaction_)->GetBXUtils().VertexGetFaces(vertex);
  }

  for (const int face : faces) {
    if (!reachedEntities_.contains(face) || !tippingPairs_.emplace(vertex, face).second) continue;
    if (!virtualVertex) AddTippingEdges(level, vertex, face);
    TippingPointData point;
    point.fixedEntity = vertex;
    point.supportingFace = face;
    point.makeOwnGeometry = isTipping;
    const int index = foundData_->AddData({.type = ConfigureFoundDataType::TippingPoint,
                                           .foundLevel = level,
                                           .tippingPoint = std::make_shared<TippingPointData>(point)});
    if (foundDataIndices) foundDataIndices->push_back(index);
    reachedEntities_.insert(vertex);
  }
}

// The vertex stays on the edges between which the face lies there, and these stay on the face.
void ConfigureManager::AddTippingEdges(int level, int vertex, int face) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<int> edges = kernel.VertexCollectEdges(vertex);
  std::erase_if(edges, [&](int edge) { return !std::ranges::count(kernel.EdgeGetFaces(edge), face); });
  if (edges.empty()) return;

  std::vector<int> group = edges;
  group.insert(group.begin(), vertex);
  foundData_->AddData({.type = ConfigureFoundDataType::Topological, .foundLevel = level, .entities = group});
  for (const int edge : edges) {
    if (processedTopologies_.insert(edge))
      foundData_->AddData({.type = ConfigureFoundDataType::Topological, .foundLevel = level, .entities = {edge, face}});
  }
}

void ConfigureManager::AddTippingDataForPivots(int level, std::vector<TippingData>& tipping) {
  for (TippingData& pivot : tipping) {
    if (!pivot.canMove) continue;
    const bool isVertex = pivot.kind == TippingData::Kind::Vertex && !processedTopologies_.contains(pivot.entity);
    const bool isVirtual =
        pivot.kind == TippingData::Kind::VirtualVertex && !processedObjects_.contains(pivot.virtualVertex);
    if (isVertex || isVirtual) {
      AddTippingPointData(level, isVertex ? pivot.entity : 0, isVirtual ? pivot.virtualVertex : nullptr,
                          pivot.isAbleToTip, &pivot.foundDataIndices);
    }
  }
}

// An eye that moves has its sides lean about their other ends: one that stayed would send it aside, and both would
// change its size. None: it is no side of one.
std::optional<std::vector<int>> ConfigureManager::FindEndsBeyondCarriedEye(int side) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (!kernel.EntityIsFace(side)) return std::nullopt;
  std::vector<int> ends;
  bool hasEye = false;
  for (const int face : kernel.FaceGetAdjacentFaceSet(side)) {
    if (!AreFacesTangentAtEdge(kernel, side, face)) continue;
    const bool isEye = TurnsByMoreThanQuarter(kernel, face) && IsCarried({face, nullptr});
    hasEye = hasEye || isEye;
    if (!isEye) ends.push_back(face);
  }
  return hasEye ? std::optional(ends) : std::nullopt;
}

// Also where something that was told has led to a side, and nothing is left to find beyond it. Sides lean only where
// tangencies are looked for.
void ConfigureManager::AddEndsBeyondCarriedEyes(const Pairs& reached, std::vector<int>& tipping) {
  if (!LooksForTangents()) return;
  for (const RefDefPair& pair : reached)
    Append(tipping, FindEndsBeyondCarriedEye(pair.entity).value_or(std::vector<int>()));
}

// What may tip, and whether it can; each once, however often it was found.
void ConfigureManager::CreateTippingData(const std::vector<int>& found, std::vector<TippingData>& tipping) {
  std::vector<int> entities;
  for (const int entity : found) Append(entities, FindEndsBeyondCarriedEye(entity).value_or(std::vector{entity}));
  for (const int entity : entities) {
    if (std::ranges::count(tipping, entity, &TippingData::entity)) continue;
    TippingData data;
    data.entity = entity;
    switch (BaseOf(interaction_)->GetBXUtils().EntityGetClass(entity)) {
      case EntityClass::Point:
        if (const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(entity, nullptr)) {
          const std::vector<VirtualVertex*> vertices = reference->GetVirtualVertices();
          if (!vertices.empty()) {
            data.kind = TippingData::Kind::VirtualVertex;
            data.virtualVertex = vertices.front();
          }
        }
        break;
      case EntityClass::Vertex:
        data.kind = TippingData::Kind::Vertex;
        break;
      case EntityClass::Face:
        data.kind = TippingData::Kind::Face;
        break;
      case EntityClass::Plane:
      case EntityClass::Cylinder:
      case EntityClass::Cone:
        data.kind = TippingData::Kind::AnalyticSurface;
        break;
      default:
        break;
    }
    data.canMove = CanTippingEntityMove(data);
    data.isAbleToTip = IsTippingPivot(data);
    tipping.push_back(data);
  }
}

// It is neither dragged itself, nor does it lie on what is, nor does anything fix it.
bool ConfigureManager::CanTippingEntityMove(const TippingData& tipping) {
  std::vector<int> faces;
  const auto isInitialSeed = [this](int entity) { return IsInitialSeedEntity(entity); };
  if (tipping.kind == TippingData::Kind::None || StandsFor(tipping.entity, isInitialSeed)) return false;
  if (tipping.kind == TippingData::Kind::Vertex)
    faces = BaseOf(interaction_)->GetBXUtils().VertexGetFaces(tipping.entity);
  if (tipping.kind == TippingData::Kind::VirtualVertex)
    for (const Reference* const defining : tipping.virtualVertex->GetDefiningReferenceArray())
      faces.push_back(defining->GetEntityTag());
  return std::ranges::none_of(faces, [this](int face) { return IsInitialSeedEntity(face); }) &&
         !fixedReferences_.IsFixed({tipping.entity});
}

// Itself, or as the head of a class.
bool ConfigureManager::StandsFor(int entity, const std::function<bool(int)>& isMeant) const {
  if (isMeant(entity)) return true;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(entity, nullptr);
  EquivalenceClass* members = nullptr;
  return reference && reference->IsEquivalenceClassHeadReference(&members) &&
         std::ranges::any_of(members->GetAllReferences(),
                             [&](const RefDefPair& member) { return isMeant(member.entity); });
}

// A vertex must be fixed for that. A virtual one must not: it was made to be the pivot, and has no other use.
bool ConfigureManager::IsTippingPivot(const TippingData& tipping) {
  const bool isVirtual = tipping.kind == TippingData::Kind::VirtualVertex;
  if (!isVirtual && tipping.kind != TippingData::Kind::Vertex) return false;
  if (isVirtual && !IsVirtualVertexCreated(tipping.virtualVertex)) return false;
  const PurityTerms terms = {.excluded = tipping.virtualVertex, .allowEndData = false, .countBoundary = false};
  return IsPureQOREntity(tipping.entity, terms) && !EntityHasRule(tipping.entity) &&
         fixedReferences_.IsFixed({tipping.entity}) != isVirtual;
}

bool ConfigureManager::EntityHasRule(int entity) {
  return std::ranges::any_of(Reference::FindInteractionReferences(interaction_, entity),
                             [](const Reference* reference) { return reference->GetRuleCount() > 0; });
}

}  // namespace VOVERAD019
