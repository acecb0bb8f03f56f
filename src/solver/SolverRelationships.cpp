// Relationships for which the library chooses the bonds, and what it finds to be over-defined.

#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "relations/OverdefinedRegion.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/EntityMiddle.h"
#include "solver/geometry/GeometryBase.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

// Only queues; the library sees nothing before ProcessListsForAddBonds. The relation is kept as a
// plain pointer and serves there as the key, so it must live until then.
void Solver::MakeJXMRelationship(const std::vector<GeometryBase*>& geometries, JXMRelationshipType type,
                                 Relation* relation) {
  pendingBondLists_.push_back({type, geometries, relation, relation ? relation->GetInfoString() : "add_bonds"});
}

// The first one that the library refuses ends the walk; nothing stays pending.
bool Solver::ProcessListsForAddBonds() {
  const KnownMiddles middles;
  // The list is emptied before the walk, so a refusal drops the rest. If the second of four is
  // refused, the bonds of the first stay, and the third and fourth are not tried.
  for (const JXMRelationship& pending : std::exchange(pendingBondLists_, {})) {
    std::vector<Bond*> bonds;
    const Stopwatch stopwatch;
    const bool isAdded = dimSys_->AddBonds(pending, bonds);
    // Counted before the result is looked at, so a refused attempt adds its time as well.
    UpdateManager::IncrementQ3Time(stopwatch.TimeElapsedSeconds());
    if (!isAdded) return false;
    SolverRelation* const relation = GetSolverRelation(static_cast<const Relation*>(pending.application));
    // Bonds of a relationship without a relation, or whose relation is not in the model, stay in
    // the library and are listed nowhere here.
    if (!relation) continue;
    for (Bond* const bond : bonds) relation->AddBond(bond);
  }
  return true;
}

// Told by what was found, or by the library region for region.
void Solver::GetOverdefinedRegions(std::vector<OverdefinedRegionUnit>& regions, QOR::ResultType* result) {
  QOR::ResultType ignored{};
  QOR::ResultType& answer = result ? *result : ignored;
  answer = QOR::ResultTypeSuccess;
  int count = 0;
  const DimSysOverdefinedRegionsReturn found = dimSys_->GetOverdefinedRegions(count);
  // With nothing over-defined, relations that are blocked are reported as one region, if there are
  // some.
  if (found == DimSysOverdefinedRegionsReturnNone) {
    OverdefinedRegionUnit blocked;
    GetObjectsOfBlockedRelations(blocked);
    if (!blocked.groups.empty()) regions.push_back(blocked);
    return;
  }

  // Here all that was not solved becomes a single region. Finding nothing is still a success; only
  // a failed search is reported as one.
  if (interaction_ && !BaseOf(interaction_)->IsSolverOverdefinedRegionsUsingAPI()) {
    OverdefinedRegionUnit region;
    if (!GetObjectsOfNotSolvedFoundData(region)) {
      answer = QOR::ResultTypeFailed;
    } else if (!region.groups.empty()) {
      regions.push_back(region);
    }
    return;
  }
  // An inconsistent model without a region to show for it leaves nothing to tell, hence the
  // failure.
  if (found == DimSysOverdefinedRegionsReturnNotConsistent && count < 1) answer = QOR::ResultTypeFailed;
  for (int i = 0; i < count; ++i) {
    OverdefinedRegionUnit region;
    // A region whose objects cannot be found is left out, and the answer stays a success: of three
    // regions with one such, two are added.
    if (GetObjectsCausingOverdefinedRegion(i, region)) regions.push_back(region);
  }
}

bool Solver::AddingRelationshipBreaksAddSupports(const JXMRelationship& relationship,
                                                 std::vector<GeometryBase*>* processed) {
  std::vector<GeometryBase*> found = relationship.geometries;
  std::erase_if(found, [](const GeometryBase* geometry) { return !geometry->HasBeenProcessedForAddSupports(); });
  // The list of the caller is replaced only when something was found, so it keeps its content
  // otherwise.
  if (!found.empty() && processed) *processed = found;
  return !found.empty();
}

bool Solver::AddingRelationshipBreaksAddSupports(const std::vector<JXMRelationship>& relationships,
                                                 std::vector<GeometryBase*>* processed) {
  // Stops at the first relationship that breaks them. If the second of three does, the list holds
  // the geometries of that one, and the third is not looked at.
  return std::ranges::any_of(relationships, [processed](const JXMRelationship& relationship) {
    return AddingRelationshipBreaksAddSupports(relationship, processed);
  });
}

}  // namespace VOVERAD019
