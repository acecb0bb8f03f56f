// What the solver keeps for an object, or null.

#include <algorithm>

#include "features/patterns/Pattern.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "solver/EntityGroup.h"
#include "solver/OffsetConstruction.h"
#include "solver/Solver.h"
#include "solver/SolverDimension.h"
#include "solver/SolverEquivalenceClass.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/SolverRelation.h"
#include "solver/SolverRigidFeature.h"
#include "solver/SolverRule.h"
#include "solver/SolverScaledEntity.h"
#include "solver/SolverSlotdog.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LoopNode.h"
#include "solver/nodes/Set.h"
#include "solver/nodes/VNode.h"
#include "update/ReplacementLookup.h"

namespace VOVERAD019 {
namespace {

// Answers what the solver holds for an object by searching its maps, mostly through this one
// template. A search never inserts: a key that is absent gives null and leaves the map as it was.
// Maps of plain pointers hand out the stored pointer, while maps of smart pointers lend theirs and
// keep ownership. The functions further down sort the kept objects by whether they are configured,
// and the last one makes a variable for a bond when none is on record.
template <class Map>
auto* Find(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  using Value = typename Map::mapped_type;
  // Only the branch that fits the map is compiled, so a plain pointer need not have a get().
  if constexpr (std::is_pointer_v<Value>) {
    return found == map.end() ? Value{} : found->second;
  } else {
    // The pointer is lent: it is good only as long as the entry keeps its object.
    return found == map.end() ? nullptr : found->second.get();
  }
}

}  // namespace

SolverRigidFeature* Solver::FindSolverRigidFeature(int feature) const { return Find(rigidFeatures_, feature); }
SolverHeightLockedBcurve* Solver::FindSolverHeightLockedBcurve(int edge) const {
  return Find(heightLockedBcurves_, edge);
}
SolverScaledEntity* Solver::FindSolverScaledEdgeOrVertex(int entity) const { return Find(scaledEntities_, entity); }
OffsetConstruction* Solver::FindOffsetConstruction(int face) const { return Find(offsetConstructions_, face); }
GeometryBase* Solver::GetOffsetCurveBaseGeometry(int base) const { return Find(offsetCurveBaseGeometries_, base); }

SolverRelation* Solver::GetSolverRelation(const Relation* relation) const { return Find(solverRelations_, relation); }
SolverDimension* Solver::GetSolverDimension(const Dimension* dimension) const {
  return Find(solverDimensions_, dimension);
}
SolverEquivalenceClass* Solver::FindSolverEquivalenceClass(const EquivalenceClass* equivalenceClass) const {
  return Find(solverEquivalenceClasses_, equivalenceClass);
}
// Also false when the class has no solver object; the lists then stay as the caller passed them,
// because GetSoftBonds is not reached.
bool Solver::GetBondInformationForSoftEC(EquivalenceClass* equivalenceClass, std::vector<Bond*>& bonds,
                                         std::vector<std::vector<Object*>>& groups) {
  const SolverEquivalenceClass* const known = FindSolverEquivalenceClass(equivalenceClass);
  return known && known->GetSoftBonds(bonds, groups);
}
SolverRule* Solver::FindSolverRule(const RuleData& rule) const { return Find(solverRules_, rule); }
LoopNode* Solver::FindLoopNode(Loop* loop) const { return Find(loopNodes_, loop); }
EntityPatternStarBase* Solver::GetEntityPatternStar(const Pattern* pattern) const {
  // The map is keyed by non-const pointers. The cast only serves the comparison, and the pattern
  // itself is not touched.
  return Find(entityPatternStars_, const_cast<Pattern*>(pattern));
}

// Zero means that the entity keeps its geometry, or that no lookup is set. FindOneBeingReplaced
// counts on this.
int Solver::GetReplacementEntity(int entity) const {
  return replacementLookup_ ? replacementLookup_->GetReplacement(entity) : 0;
}

std::vector<SolverHeightLockedBcurve*> Solver::GetConfiguredSolverHeightLockedBcurves() const {
  std::vector<SolverHeightLockedBcurve*> curves;
  for (const auto& [edge, curve] : heightLockedBcurves_) {
    bool isConfigured = false;
    // A curve that cannot tell whether it is configured is left out, like one that is not.
    if (curve->IsConfigured(isConfigured) && isConfigured) curves.push_back(curve.get());
  }
  return curves;
}

std::vector<int> Solver::GetHeightLockedBcurveEntities() const {
  std::vector<int> edges;
  for (const auto& [edge, curve] : heightLockedBcurves_) edges.push_back(edge);
  return edges;
}

// Entities of a group go with its sets.
void Solver::GetConfiguredEntities(PairSet& configured, PairSet& notConfigured) const {
  // The condition picks one of the caller's two sets by reference, so the insertion reaches that
  // set and not a copy.
  for (const auto& [pair, geometry] : geometries_) (geometry->IsConfigured() ? configured : notConfigured).insert(pair);
  for (const auto& [pair, groups] : entityGroups_) {
    for (const EntityGroup* const group : groups) {
      // One configured set is enough for the whole group. A group without sets counts as not
      // configured.
      const bool isConfigured = std::ranges::any_of(group->GetSets(), [](Set* set) { return set->IsConfigured(); });
      // The pairs come from the group, not from the key of the map. A pair whose groups differ
      // ends up in both results.
      const PairSet& pairs = group->GetRefDefPairs();
      (isConfigured ? configured : notConfigured).insert(pairs.begin(), pairs.end());
    }
  }
}

bool Solver::EntityIsChangeable(const RefDefPair& pair) const {
  const Geometry* const geometry = FindGeometry(pair, false);
  // Geometry that the solver holds for another purpose never counts as changeable, whatever its
  // status.
  if (!geometry || geometry->GetGeometryPurpose() != GeometryPurpose::Ordinary) return false;
  const DimSysGNodeStatus status = dimSys_->GetStatus(geometry);
  return status != DimSysGNodeStatusFixed && status != DimSysGNodeStatusWellDefined &&
         status != DimSysGNodeStatusOverDefined && status != DimSysGNodeStatusNotChanged;
}

// A value that a variable stands for can change.
VNode* Solver::FindOrMakeVnodeForBond(Bond* bond, int* made, bool alwaysNew) {
  // With alwaysNew the record is neither read here nor written below, so a variable already on
  // record for the bond stays there.
  if (VNode* const known = alwaysNew ? nullptr : Find(bondVNodes_, bond)) return known;
  DimSysDType type{};
  // Checked before anything is counted or made, so a bond without a value gives null and leaves
  // the counter alone.
  if (!bond->GetDType(type) || !DimSysUtils::DimSysDTypeIsValueType(type)) return nullptr;
  if (made) ++*made;
  VNode* const variable = VNode::Create(*dimSys_, bond);
  variable->AddToQuaSen();
  bond->SetRigid(false);
  // Later calls for the same bond get this variable back and do not raise the counter.
  if (!alwaysNew) bondVNodes_[bond] = variable;
  return variable;
}

}  // namespace VOVERAD019
