// What a configure hands over, and relationships for which the library chooses the bonds.

#include "solver/Solver.h"

#include "interaction/Interaction.h"
#include "relations/Relation.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

void Solver::MakeJXMRelationship(const std::vector<GeometryBase*>& geometries, JXMRelationshipType type,
                                 Relation* relation) {
  pendingBondLists_.push_back({type, geometries, relation, relation ? relation->GetInfoString() : "add_bonds"});
}

// The first one that the library refuses ends the walk; nothing stays pending.
bool Solver::ProcessListsForAddBonds() {
  for (const JXMRelationship& pending : std::exchange(pendingBondLists_, {})) {
    std::vector<Bond*> bonds;
    const Stopwatch stopwatch;
    const bool isAdded = dimSys_->AddBonds(pending, bonds);
    UpdateManager::IncrementQ3Time(stopwatch.TimeElapsedSeconds());
    if (!isAdded) return false;
    SolverRelation* const relation = GetSolverRelation(static_cast<const Relation*>(pending.application));
    if (!relation) continue;
    for (Bond* const bond : bonds) relation->AddBond(bond);
  }
  return true;
}

}  // namespace VOVERAD019
