// Which found things contradict each other.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundData.h"
#include "relations/OverdefinedRegion.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// What was found, by the nodes that it has become.
class Origins {
 public:
  // The maps are filled once, here, so an Origins is a snapshot and the callers below build a new
  // one for their query. Where two found data share a bond, the later in the list takes it.
  // Without an interaction the bond and fixed maps stay empty and just the sets can be traced.
  explicit Origins(const Solver& solver) : solver_(solver), sets_(solver.GetRigidRelationFoundDataOfSets()) {
    if (!solver.GetInteraction()) return;
    for (FoundData* const data : solver.GetInteraction()->GetFoundData()) {
      if (auto* const relation = dynamic_cast<Relation*>(data->GetQORObject())) AddRelation(*relation, data);
      if (auto* const members = dynamic_cast<EquivalenceClass*>(data->GetQORObject())) AddClass(members, data);
    }
  }

  // Null for a node that no found data has made.
  FoundData* Find(const DimSysPieceData& piece) const {
    Node* const node = piece.nodes[0];
    switch (piece.type) {
      case DimSysPieceTypeDNode:
      case DimSysPieceTypeRNode:
      case DimSysPieceTypeDImpliedCoincident:
      case DimSysPieceTypeImpliedParallel:
      case DimSysPieceTypeImpliedCoincident:
        return Lookup(bonds_, node);
      case DimSysPieceTypeGNodeFixed:
        return Lookup(fixed_, node);
      // A rigid geometry is traced through the set that it belongs to, since the solver gives the
      // found data of rigid relations by set.
      case DimSysPieceTypeGNodeRigid: {
        const auto* const geometry = dynamic_cast<const GeometryBase*>(node);
        return geometry ? Lookup(sets_, geometry->GetSet()) : nullptr;
      }
      // Pieces of other types give no group themselves, yet AddGroups still goes down into what
      // they consist of.
      default:
        return nullptr;
    }
  }

 private:
  using ByNode = std::map<const Node*, FoundData*, NodePtrLessThan>;

  template <class Map, class Key>
  static FoundData* Lookup(const Map& map, Key* key) {
    const auto found = key ? map.find(key) : map.end();
    return found == map.end() ? nullptr : found->second;
  }

  void AddRelation(const Relation& relation, FoundData* data) {
    const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
    for (const EquivalenceClass* const members : classes) {
      // For two classes of 1 and 3 members, the bonds of the first are put down to this relation
      // and those of the second are not.
      if (classes.size() == 2 && members->GetMembers().size() == 1) AddClass(members, data);
    }
    if (const SolverRelation* const solved = solver_.GetSolverRelation(&relation)) {
      for (const Bond* const bond : solved->GetBonds()) bonds_[bond] = data;
    }
    if (relation.GetRelationType() != QOR::RelationTypeFixed) return;
    for (const ReferenceBase* const reference : relation.GetReferences()) {
      const RefDefPair pair = reference->GetRefDefPair();
      const Geometry* const geometry = solver_.FindGeometry(pair, false);
      // A geometry may carry the tag of another entity than the one asked for. It then counts as
      // fixed by this relation if the entity asked for is a vertex, and is passed over otherwise.
      if (geometry && (geometry->GetEntityTag() == pair.entity || BXUtils().EntityIsVertex(pair.entity))) {
        fixed_[geometry] = data;
      }
    }
  }

  void AddClass(const EquivalenceClass* members, FoundData* data) {
    const SolverEquivalenceClass* const solved = solver_.FindSolverEquivalenceClass(members);
    if (!solved) return;
    for (const Bond* const bond : solved->GetBonds()) bonds_[bond] = data;
  }

  const Solver& solver_;
  const std::map<Set*, FoundData*, NodePtrLessThan> sets_;
  ByNode bonds_, fixed_;
};

// Each found thing is a group of its own, however many pieces it has.
void AddGroups(const DimSys& dimSys, const Origins& origins, const std::vector<DimSysPieceData>& pieces,
               std::vector<OverdefinedGroupUnit>& groups) {
  // Goes down depth first, a piece before the pieces it is made of. Found data are compared by
  // pointer: pieces that lead to A, B and again A give the groups {A} and {B}. Groups already in
  // the list must not be empty, as front() reads their first entry.
  for (const DimSysPieceData& piece : pieces) {
    FoundData* const data = origins.Find(piece);
    const auto holds = [data](const OverdefinedGroupUnit& group) { return group.foundData.front() == data; };
    if (data && std::ranges::none_of(groups, holds)) groups.push_back({.foundData = {data}});
    AddGroups(dimSys, origins, dimSys.GetPieces(piece.key), groups);
  }
}

// The object is tested for null here, so GetObjectsOfNotSolvedFoundData can take its tag without
// asking again.
bool MayContradict(const FoundData& data) {
  return data.GetState() != QOR::FoundDataStateRelax && data.GetQORObject() && IsOfRelaxableKind(data);
}

}  // namespace

// The library passes over what lies between geometries that cannot move. A value driven there has them against it.
void Solver::GetObjectsOfBlockedRelations(OverdefinedRegionUnit& region) {
  if (!interaction_) return;
  // After a configure refused for this reason a satisfied bond counts as well; otherwise just
  // those whose value does not hold.
  const bool isRefused = vrmConfigureResult_ == DimSysConfigureResultFailedCouldNotBeExcited;
  std::vector<DimSysPieceData> pieces;
  for (const Relation* const relation : interaction_->GetOperationsManager()->GetRelationsAdded()) {
    const SolverRelation* const asked = GetSolverRelation(relation);
    if (!asked) continue;
    for (Bond* const bond : asked->GetBonds()) {
      if (bond->GetDStatus() != DimSysDNodeStatusBetweenFixed || (!isRefused && IsNodeSatisfied(bond))) continue;
      pieces.push_back({.nodes = {bond}});
      // The ends go in as fixed pieces, so Find looks them up among the Fixed relations. A
      // distance between two faces, each held by its own Fixed relation, can thus give three
      // groups: the distance and the two that hold the faces.
      for (GNode* const end : dimSys_->GetGNodesOfD(bond)) {
        pieces.push_back({.nodes = {end}, .type = DimSysPieceTypeGNodeFixed});
      }
    }
  }
  AddGroups(*dimSys_, Origins(*this), pieces, region.groups);
}

bool Solver::GetObjectsCausingOverdefinedRegion(int index, OverdefinedRegionUnit& region) {
  AddGroups(*dimSys_, Origins(*this), dimSys_->GetOverdefinedRegion(index, nullptr), region.groups);
  return true;
}

// All that does not hold, in one group. False when that is nothing.
bool Solver::GetObjectsOfNotSolvedFoundData(OverdefinedRegionUnit& region) {
  int count = 0;
  if (!interaction_) return false;
  // No overdefined region is also answered with true, and the region is left as it came.
  if (dimSys_->GetOverdefinedRegions(count) == DimSysOverdefinedRegionsReturnNone || count < 1) return true;
  OverdefinedGroupUnit group;
  for (FoundData* const data : interaction_->GetFoundData()) {
    if (!MayContradict(*data)) continue;
    QOR::SolveStatus status = QOR::SolveStatusNotSolved;
    QOR::GeometryMobilityStatus mobility{};
    const QOR::ResultType result =
        interaction_->OperationGetSolveInformation(data->GetQORObject()->GetTag(), status, mobility);
    // The status starts as NotSolved, so the result must be tested too: a failed query could
    // otherwise pass for a thing that does not hold.
    if (result == QOR::ResultTypeSuccess && status == QOR::SolveStatusNotSolved) group.foundData.push_back(data);
  }
  if (group.foundData.empty()) return false;
  region.groups.push_back(group);
  return true;
}

}  // namespace VOVERAD019
