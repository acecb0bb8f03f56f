// Relations that hold their references as one rigid body, and offsets between the loops of a profile.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopGeometry.h"

namespace VOVERAD019 {

bool SolverRelation::AddEntityGroups() {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  EntityGroup* const group = relation_.GetRelationType() == QOR::RelationTypeScalable
                                 ? solver_.MakeEntityGroup(CollectScalableMembers(), true, nullptr, &result)
                                 : solver_.MakeEntityGroup(GetActiveReferences(), false, &result);
  if (group) entityGroups_.push_back(group);

  // What holds entity by entity is rigid in each pair, too.
  Relation::RefDefPairs first, second;
  int count = 0;
  if (relation_.ContainsProfileEntities()) {
    if (relation_.GetRelationType() == QOR::RelationTypeCoincident) relation_.IsLiesOnEdgeRelation(first, second);
    if (relation_.GetRelationType() == QOR::RelationTypeOffset) {
      relation_.GetPairsThatSatisfyRelation(count, first, second, false);
    }
  }
  for (std::size_t i = 0; i < std::min(first.size(), second.size()); ++i) AddPairGroup(first[i], second[i]);

  solver_.SetSolveResult(result);
  return result == QOR::ResultTypeSuccess;
}

// The ends of a profile's edge scale with it.
std::vector<RefDefBehaviourPair> SolverRelation::CollectScalableMembers() const {
  std::vector<RefDefBehaviourPair> members;
  for (const ReferenceBase* const reference : GetActiveReferences()) {
    members.push_back(reference->GetRefDefBehaviourPair());
    const int entity = reference->GetEntityTag();
    if (!BaseOf(relation_.GetInteraction())->EntityIsProfileEdge(entity)) continue;
    for (const int vertex : BXUtils().EdgeGetVertices(entity)) {
      if (vertex) members.push_back({{vertex, nullptr}, QOR::ReferenceBehaviourModelling});
    }
  }
  return members;
}

void SolverRelation::AddPairGroup(const RefDefPair& first, const RefDefPair& second) {
  std::vector<ReferenceBase*> members;
  for (const RefDefPair& pair : {first, second}) {
    Reference* const reference = BaseOf(relation_.GetInteraction())->FindInReferenceMap(pair.entity, pair.instance);
    if (!reference || IsRelaxed(reference)) return;
    members.push_back(reference);
  }
  if (EntityGroup* const group = solver_.MakeEntityGroup(members, false, nullptr)) entityGroups_.push_back(group);
}

bool SolverRelation::AddLoopOffsetBonds() {
  std::vector<Loop*> loops;
  relation_.IsLoopOffsetRelation(&loops);
  std::vector<GeometryBase*> geometries;
  for (Loop* const loop : loops) geometries.push_back(solver_.GetOrMakeLoopGeometry(loop));
  Bond* const bond = std::ranges::count(geometries, nullptr) ? nullptr : CreateLoopOffsetBond(geometries);
  if (!bond) return false;
  bonds_.push_back(bond);
  return bond->AddToQuaSen();
}

// Null without edges that belong together.
Bond* SolverRelation::CreateLoopOffsetBond(const std::vector<GeometryBase*>& loops) const {
  std::vector<bool> senses;
  const std::vector<std::vector<Reference*>> edges = relation_.CollectOffsetLoopEdgeMapping(senses);
  if (edges.empty()) return nullptr;
  TypedBond::EdgeMapping mapping;
  for (const std::vector<Reference*>& group : edges) {
    std::vector<LoopEdgeNode*>& nodes = mapping.emplace_back();
    for (Reference* const edge : group) {
      const GeometryBase* const geometry = solver_.FindGeometry(edge, false);
      if (geometry) nodes.push_back(geometry->GetLoopEdgeNode());
    }
  }
  TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), DimSysDTypeOffset, loops, relation_.GetValue());
  if (!bond) return nullptr;
  bond->SetLoopOffsetEdgeMapping(mapping);
  bond->SetLoopOffsetBaseEdgeSenses(senses);
  bond->SetRigid(!solver_.IsOperationDrivenRelation(&relation_));
  bond->SetIsValueConstrained(relation_.GetIsValueConstrained());
  return bond;
}

// Rules carry the distance and ask for the bond between two entities.
void SolverRelation::IndexOffsetDistanceBonds() {
  offsetDistanceBonds_.clear();
  for (Bond* const bond : bonds_) {
    DimSysDType type{};
    if (!bond->GetDType(type) || type != DimSysDTypeDistance) continue;
    const auto* const first = dynamic_cast<const Geometry*>(bond->GetGeom(0));
    const auto* const second = dynamic_cast<const Geometry*>(bond->GetGeom(1));
    if (first && second) offsetDistanceBonds_[{first->GetRefDefPair(), second->GetRefDefPair()}] = bond;
  }
}

}  // namespace VOVERAD019
