#include "relations/MostNormal.h"

#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/Relation.h"
#include "sheetmetal/BendConstruction.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// All is measured in the part, wherever the relation sees it.
Vec GetPosition(const ReferenceBase& point) { return GeometryData({point.GetEntityTag(), nullptr}).GetPosition(); }

std::optional<Dir> GetAxis(const ReferenceBase& reference) {
  GeometryDefinition definition;
  BXUtils kernel;
  if (!kernel.EntityIsValid(reference.GetEntityTag())) return std::nullopt;
  kernel.EntityGetGeometryDefinition(reference.GetEntityTag(), definition);
  return Dir(definition.axis);
}

std::vector<const ReferenceBase*> GetOthers(const ReferenceBase& end, const Relation& relation) {
  std::vector<const ReferenceBase*> others;
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    if (reference != &end) others.push_back(reference);
  }
  return others;
}

// The face that the toolkit keeps on this side of the bend; 0 when the reference is no construction of one.
int GetBendFace(const ReferenceBase& reference) {
  int face = 0;
  for (const BendConstruction* const bend : reference.GetBendConstructions()) {
    const bool isOuter = bend->GetOuterGeometry() == &reference;
    if (!isOuter && bend->GetInnerGeometry() != &reference) continue;
    int inner = 0, outer = 0;
    std::vector<int> contactEdges;
    KYMUtils::AskJointBendFaces(reference.GetInteraction()->GetInterfaceVersion(), bend->GetConnector(), inner, outer,
                                contactEdges);
    face = isOuter ? outer : inner;
  }
  return face;
}

}  // namespace

std::optional<std::pair<MostNormal::End, MostNormal::End>> MostNormal::GetMostNormalFaces(const Relation* relation) {
  if (!relation || relation->GetRelationType() != QOR::RelationTypeDirectedDistance) return std::nullopt;
  const ReferenceBase* const ends[] = {relation->GetReference(0), relation->GetReference(1)};
  const std::optional<RefDefPair> first = GetMostNormalFace(relation, ends[0], relation->GetReference(2));
  const std::optional<RefDefPair> second = GetMostNormalFace(relation, ends[1], relation->GetReference(2));
  if (!first || !second) return std::nullopt;
  return std::pair(End{ends[0]->GetRefDefPair(), *first}, End{ends[1]->GetRefDefPair(), *second});
}

// What the host has said of an end counts more than the geometry.
std::optional<RefDefPair> MostNormal::GetMostNormalFace(const Relation* relation, const ReferenceBase* end,
                                                        const ReferenceBase* direction) {
  if (!relation || !end || !direction) return std::nullopt;
  const Relation::EndData* const data = relation->GetEndData(end);
  if (data && !data->supports.empty()) return GetOnlySupport(*relation, *end);
  const std::optional<Dir> measured = GetAxis(*direction);
  const std::optional<Candidates> candidates = measured ? GetDefiningFaces(*end) : std::nullopt;
  return candidates ? ChooseMostNormal(*measured, *candidates) : std::nullopt;
}

std::optional<RefDefPair> MostNormal::GetOnlySupport(const Relation& relation, const ReferenceBase& end) {
  std::vector<RefDefPair> supports;
  for (const auto& [support, behaviour] : relation.GetEndData(&end)->supports) {
    if (behaviour != QOR::RelationEndBehaviourTypePotentiallyFixed) supports.push_back(support->GetRefDefPair());
  }
  return supports.size() == 1 ? std::optional(supports.front()) : std::nullopt;
}

std::optional<MostNormal::Candidates> MostNormal::GetDefiningFaces(const ReferenceBase& end) {
  std::vector<VirtualVertex*> virtualVertices;
  if (end.IsVirtualVertexPointReference(virtualVertices)) return VirtualVertexGetDefiningFaces(end);
  BXUtils kernel;
  const std::vector<Relation*> coincident = end.CollectRelationsOfType(QOR::RelationTypeCoincident);
  if (kernel.EntityGetClass(end.GetEntityTag()) == EntityClass::Point && !coincident.empty()) {
    return ConstructionPointGetDefiningFaces(end, coincident);
  }
  return kernel.EntityIsVertex(end.GetEntityTag()) ? VertexGetDefiningFaces(end) : std::nullopt;
}

std::optional<MostNormal::Candidates> MostNormal::VirtualVertexGetDefiningFaces(const ReferenceBase& end) {
  const Vec position = GetPosition(end);
  Candidates candidates;
  for (const VirtualVertex* const virtualVertex : end.GetVirtualVertices()) {
    if (virtualVertex->GetPointReference() != &end) continue;
    for (const Reference* const reference : virtualVertex->GetDefiningReferenceArray()) {
      Dir normal;
      if (!BXUtils().EntityEvaluateNormalAtPosition(reference->GetEntityTag(), position, normal)) return std::nullopt;
      candidates.faces.emplace(reference->GetRefDefPair(), normal);
    }
  }
  return candidates;
}

std::optional<MostNormal::Candidates> MostNormal::VertexGetDefiningFaces(const ReferenceBase& end) {
  BXUtils kernel;
  const Vec position = GetPosition(end);
  Candidates candidates;
  for (const int face : kernel.VertexGetFaces(end.GetEntityTag())) {
    Dir normal;
    if (!kernel.EntityEvaluateNormalAtPosition(face, position, normal)) return std::nullopt;
    candidates.faces.emplace(RefDefPair{face, end.GetInstance()}, normal);
  }
  return candidates;
}

std::optional<MostNormal::Candidates> MostNormal::ConstructionPointGetDefiningFaces(
    const ReferenceBase& end, const std::vector<Relation*>& coincident) {
  BXUtils kernel;
  const Vec position = GetPosition(end);
  Candidates candidates;
  if (const std::optional<std::vector<int>> layerFaces = GetLayerFacesAtBend(end, coincident)) {
    for (const int face : *layerFaces) {
      Dir normal;
      if (!kernel.EntityEvaluateNormalAtPosition(face, position, normal)) {
        if (!kernel.FaceIsPlanar(face)) continue;
        Vec middle;
        kernel.FaceGetMidPointAndNormal(face, middle, normal);
      }
      candidates.faces.emplace(RefDefPair{face, nullptr}, normal);
    }
    return candidates;
  }
  for (const Relation* const relation : coincident) {
    for (const ReferenceBase* const reference : GetOthers(end, *relation)) {
      const QOR::RelationSubtype subtype = relation->GetRelationSubtype(reference);
      Dir normal;
      if (subtype == QOR::RelationSubtypeAxis) {
        if (const std::optional<Dir> axis = GetAxis(*reference))
          candidates.axes.emplace(reference->GetRefDefPair(), *axis);
      } else if (subtype == QOR::RelationSubtypeBoundary) {
        if (!kernel.EntityEvaluateNormalAtPosition(reference->GetEntityTag(), position, normal)) return std::nullopt;
        candidates.faces.emplace(reference->GetRefDefPair(), normal);
      }
    }
  }
  return candidates;
}

// A point on the geometry of a bend belongs to the plates beside the bend, on that side. None without a bend.
std::optional<std::vector<int>> MostNormal::GetLayerFacesAtBend(const ReferenceBase& end,
                                                                const std::vector<Relation*>& coincident) {
  std::optional<std::vector<int>> faces;
  for (const Relation* const relation : coincident) {
    for (const ReferenceBase* const reference : GetOthers(end, *relation)) {
      const int bendFace = GetBendFace(*reference);
      if (!bendFace) continue;
      if (!faces) faces.emplace();
      for (const int face : KYMUtils::AppendAdjacentFaces({bendFace})) {
        if (end.GetInteraction()->FaceIsLayerFace(face)) faces->push_back(face);
      }
    }
  }
  return faces;
}

std::optional<RefDefPair> MostNormal::ChooseMostNormal(const Dir& direction, const Candidates& candidates) {
  std::optional<RefDefPair> best;
  double smallest = 0;
  bool isTied = false;
  const auto consider = [&](const RefDefPair& pair, double angle, bool isEqual) {
    if (best && isEqual) {
      isTied = true;
    } else if (!best || angle < smallest) {
      best = pair;
      smallest = angle;
      isTied = false;
    }
  };
  for (const auto& [pair, normal] : candidates.faces) {
    const double angle = AbsoluteMinRadAngleBetweenDirs(normal, direction);
    consider(pair, angle, IsEqualAngular(angle, smallest));
  }
  for (const auto& [pair, axis] : candidates.axes) {
    const double angle = std::numbers::pi / 2 - AbsoluteMinRadAngleBetweenDirs(axis, direction);
    consider(pair, angle, IsEqualLinear(angle, smallest));
  }
  return isTied ? std::nullopt : best;
}

}  // namespace VOVERAD019
