/*
 * Brings a given list of entity changes into the solve. The list is const from construction on,
 * and the seeds as well as the solver data are drawn from it. AddLateSolverData finds a solver
 * geometry for each change and hands both lists to the dimension system, whose answer becomes the
 * result.
 */
#include "modelling/operations/ChangeAndEvaluateOperation.h"

#include <algorithm>

#include "host/Enums.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

ChangeAndEvaluateOperation::ChangeAndEvaluateOperation(Interaction* interaction,
                                                       const std::vector<EntityChangeDataUnit>& changes)
    : Operation(interaction), changes_(changes) {}

QOR::OperationType ChangeAndEvaluateOperation::GetType() const { return QOR::OperationTypeChangeAndEvaluate; }

// Refused by a dimension system that cannot take new shapes: nothing would change.
bool ChangeAndEvaluateOperation::AddLateSolverData(Solver& solver) {
  std::vector<GeometryBase*> geometries;
  // Index i of geometries has to belong to index i of changes_, so no change may be skipped here.
  for (const EntityChangeDataUnit& change : changes_) {
    geometries.push_back(solver.GetOrMakeGeometry(RefDefPair{change.entity, nullptr}, true, false));
  }
  // Without changes the dimension system is not asked and the operation is accepted.
  return changes_.empty() || solver.GetDimSys().ChangeEntities(geometries, changes_);
}

void ChangeAndEvaluateOperation::GetSeedData(RefDefPairs& seeds) {
  for (const EntityChangeDataUnit& change : changes_) seeds.push_back({change.entity, nullptr});
  GetAdaptiveLiftSeedData(seeds);
}

void ChangeAndEvaluateOperation::GetImpureOperationSeeds(std::set<int>& entities) {
  for (const EntityChangeDataUnit& change : changes_) entities.insert(change.entity);
}

bool ChangeAndEvaluateOperation::IsEntityBeingChanged(int entity) const {
  return std::ranges::find(changes_, entity, &EntityChangeDataUnit::entity) != changes_.end();
}

}  // namespace VOVERAD019
