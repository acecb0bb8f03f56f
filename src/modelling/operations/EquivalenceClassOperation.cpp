/*
 * Gathers the seeds of an edit on one equivalence class, makes that class driving for the
 * between-status check, and turns its ties into face operations. The seeds and the references come
 * straight from the class, which may be null. The face operations come from the configure
 * connection that stands for the class, and its used flag keeps a second run from making them
 * again.
 */
#include "modelling/operations/EquivalenceClassOperation.h"

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "host/Enums.h"
#include "modelling/FaceChanger.h"
#include "relations/EquivalenceClass.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

EquivalenceClassOperation::EquivalenceClassOperation(Interaction* interaction, EquivalenceClass* equivalenceClass)
    : Operation(interaction), equivalenceClass_(equivalenceClass) {}

QOR::OperationType EquivalenceClassOperation::GetType() const { return QOR::OperationTypeEquivalenceClass; }

void EquivalenceClassOperation::GetSeedData(RefDefPairs& seeds) {
  GetAdaptiveLiftSeedData(seeds);
  const RefDefPairs references = GetReferences();
  seeds.insert(seeds.end(), references.begin(), references.end());
}

// The host may stage none.
Operation::RefDefPairs EquivalenceClassOperation::GetReferences() const {
  return equivalenceClass_ ? equivalenceClass_->GetAllReferences(true) : RefDefPairs();
}

void EquivalenceClassOperation::SetNodesForBetweenStatusCheck(Solver& solver) {
  solver.SetEquivalenceClassDriving(equivalenceClass_);
}

// The faces of a class of identical ones go to the one that stands for it.
bool EquivalenceClassOperation::AddTiedFaceChanges(FaceChanger& changer) {
  auto* const connection = static_cast<ConfigureConnectionIdenticalEC*>(
      changer.GetConfigureConnections().GetConfigureConnectionRepresentingIdenticalEquivalentClass(equivalenceClass_));
  // Without a connection, or with one already used, there is nothing to add; that counts as
  // success.
  if (!connection || connection->IsUsedInKYMPropagation()) return true;
  if (connection->IsPure()) {
    FaceChangePropagation propagation = changer.MakePropagation();
    connection->GenerateEquivalenceClassEditOperations(propagation);
    for (const auto& [face, operation] : propagation.operations) changer.StoreFaceOperation(face, operation, true);
  }
  // Set for a connection that is not pure, too, although that one gives no operations here.
  connection->SetUsedInKYMPropagationFlag(true);
  return true;
}

}  // namespace VOVERAD019
