#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

bool Interaction::IsOperationSet() const { return operationsManager_ && operationsManager_->Count() > 0; }

bool Interaction::ShouldKeepUpdateManager() const {
  return IsOperationSet() || (updateManager_ && updateManager_->IsInPreviewConfigure());
}

Operation* Interaction::GetOperation() const { return operationsManager_->GetFirstOperation(); }

Solver* Interaction::GetSolver() const { return updateManager_ ? updateManager_->GetSolver() : nullptr; }

}  // namespace VOVERAD019
