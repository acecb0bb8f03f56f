#include "modelling/operations/EquivalenceClassOperation.h"

#include "host/Enums.h"
#include "relations/EquivalenceClass.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

EquivalenceClassOperation::EquivalenceClassOperation(Interaction* interaction, EquivalenceClass* equivalenceClass)
    : Operation(interaction), equivalenceClass_(equivalenceClass) {}

QOR::OperationType EquivalenceClassOperation::GetType() const { return QOR::OperationTypeEquivalenceClass; }

void EquivalenceClassOperation::GetSeedData(RefDefPairs& seeds) {
  GetAdaptiveLiftSeedData(seeds);
  if (!equivalenceClass_) return;  // the host may stage none
  const std::vector<RefDefPair> references = equivalenceClass_->GetAllReferences(true);
  seeds.insert(seeds.end(), references.begin(), references.end());
}

void EquivalenceClassOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  solver.SetEquivalenceClassDriving(equivalenceClass_);
}

}  // namespace VOVERAD019
