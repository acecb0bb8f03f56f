/*
 * Looks among the staged relations first; otherwise only a relation that IsSatisfied could judge,
 * and found unsatisfied, counts.
 */
#include "relations/ChangedRelation.h"

#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

bool IsChanged(const OperationsManager& operations, Relation* relation) {
  bool holds = false;
  return operations.GetRelationsToChange().contains(relation) || (relation->IsSatisfied(holds) && !holds);
}

}  // namespace VOVERAD019
