// Relations that hold their references as one rigid body, and offsets between the loops of a profile.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/geometry/Geometry.h"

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

// The library has no loops: each edge is as far from its own in the other loop, and one value tells how far.
bool SolverRelation::AddLoopOffsetBonds() {
  std::vector<Relation::EdgeSenses> senses;
  const std::vector<Relation::EdgePair> pairs = relation_.GetAllOffsetLoopEdgePairs(&senses);
  if (EqualDistanceValue* const value = solver_.MakeEqualDistanceValue(relation_)) bonds_.push_back(value);
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    if (!AddLoopEdgeOffset(pairs[i], senses[i])) return false;
  }
  return !pairs.empty();
}

// Each sense tells the side on which the other edge lies.
bool SolverRelation::AddLoopEdgeOffset(const std::pair<Reference*, Reference*>& edges,
                                       const std::pair<bool, bool>& senses) {
  Geometry* const first = solver_.GetOrMakeGeometry(edges.first->GetRefDefPair(), true, false);
  Geometry* const second = solver_.GetOrMakeGeometry(edges.second->GetRefDefPair(), true, false);
  if (!first || !second) return false;
  // A line has sides in its plane alone.
  Profile* drawing = nullptr;
  const int edge = first->GetEntityTag();
  const bool isLine = BXUtils().EntityGetGeometryClass(edge) == EntityClass::Line &&
                      BaseOf(relation_.GetInteraction())->IsProfileEntity(edge, &drawing);
  EqualDistanceConstraint* const distance =
      EqualDistanceConstraint::Create(solver_.GetDimSys(), solver_.GetEqualDistanceNode(relation_), first, second,
                                      isLine ? solver_.FindOrMakeProfilePlane(drawing) : nullptr);
  const auto sideOf = [](bool sense) { return sense ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative; };
  distance->SetHalfSpaceForGeom(0, sideOf(senses.first));
  distance->SetHalfSpaceForGeom(1, sideOf(senses.second));
  bonds_.push_back(distance);
  return distance->AddToQuaSen();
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
