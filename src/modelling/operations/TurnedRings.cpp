#include "modelling/operations/TurnedRings.h"

#include <algorithm>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/HeldByHost.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

// The sides that the edit turns, each with what it turns them against.
std::vector<Pairs> FindTurned(const OperationsManager& operations) {
  std::vector<Pairs> turned;
  const QOR::OperationType type = operations.GetFirstOperationType();
  if (type == QOR::OperationTypeDragRotate || type == QOR::OperationTypeEquivalenceClass) {
    Pairs seeds;
    operations.GetSeedData(seeds);
    for (const RefDefPair& seed : seeds) turned.push_back({seed});
  }
  if (type != QOR::OperationTypeRelation) return turned;
  const auto driven = operations.GetRelationsToChange();
  for (Relation* const relation : operations.GetRelationsMeant()) {
    const QOR::RelationType kind = relation->GetRelationType();
    const bool isOfDirections = kind == QOR::RelationTypeAngle || kind == QOR::RelationTypePlanarAngle ||
                                kind == QOR::RelationTypeParallel || kind == QOR::RelationTypePerpendicular;
    bool holds = false;
    if (!isOfDirections || (!driven.contains(relation) && relation->IsSatisfied(holds) && holds)) continue;
    turned.emplace_back();
    for (const ReferenceBase* const end : relation->GetReferences()) turned.back().push_back(end->GetRefDefPair());
  }
  return turned;
}

}  // namespace

void HoldTurnedRings(Interaction& interaction, const OperationsManager& operations, Solver& solver) {
  if (BaseOf(&interaction)->GetProfiles().empty()) return;
  for (const Pairs& turned : FindTurned(operations)) {
    for (const RefDefPair& side : turned) {
      if (!BaseOf(&interaction)->IsProfileEntity(side.entity)) continue;
      const KernelTags ring = FindRingOfSide(side.entity);
      const auto isOther = [&](int edge) {
        const bool isLine = BXUtils().EntityGetGeometryClass(edge) == EntityClass::Line;
        return isLine && edge != side.entity &&
               (IsHeldByHost(interaction, edge) || std::ranges::count(turned, edge, &RefDefPair::entity) > 0);
      };
      if (ring.empty() || std::ranges::any_of(ring, isOther)) continue;
      std::vector<RefDefBehaviourPair> members;
      for (const int edge : ring) members.push_back({{edge, side.instance}, QOR::ReferenceBehaviourModelling});
      solver.MakeEntityGroup(members, false, nullptr, nullptr);
    }
  }
}

}  // namespace VOVERAD019
