#include <algorithm>

#include "configure/ConfigureOptions.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundData.h"
#include "relations/FoundDataMember.h"
#include "relations/Rule.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

bool Interaction::IsOperationSet() const { return operationsManager_ && operationsManager_->Count() > 0; }

bool Interaction::OperationConfigured() const { return updateManager_ && updateManager_->IsConfigured(); }

bool Interaction::ConfigureHasBeenAttempted() const {
  return updateManager_ && updateManager_->ConfigureHasBeenAttempted();
}

bool Interaction::OperationStarted() const { return updateManager_ && updateManager_->IsStarted(); }

bool Interaction::OperationSolveInformationAvailable() const {
  return IsOperationSet() && updateManager_ && updateManager_->HasSolveInformation();
}

bool Interaction::IsC2ConfigureOrPropagateInProgress() {
  if (configureOptions_->GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2) return false;
  return updateManager_ && updateManager_->IsC2ConfigureOrPropagateInProgress();
}

bool Interaction::OptionsCannotBeChanged(QOR::ResultType& result) const {
  return updateManager_ && !updateManager_->OptionsCanBeChanged(result);
}

bool Interaction::ShouldKeepUpdateManager() const {
  return IsOperationSet() || (updateManager_ && updateManager_->IsInPreviewConfigure());
}

bool Interaction::CanDestroyObject(Object* object) {
  return !nonPersistentObjects_->IsFound(object) && !ObjectIsInOperation(object, false);
}

void Interaction::GetAllFoundObjects(std::vector<TaggedEntity*>& objects) const {
  objects.assign(GetFoundData().begin(), GetFoundData().end());
  objects.insert(objects.end(), GetLateRules().begin(), GetLateRules().end());
  objects.insert(objects.end(), GetFoundDataMembers().begin(), GetFoundDataMembers().end());
  std::ranges::copy_if(GetRules(), std::back_inserter(objects),
                       [](const Rule* rule) { return !rule->IsApplicationDefined(); });
}

Operation* Interaction::GetOperation() const { return operationsManager_->GetFirstOperation(); }

Solver* Interaction::GetSolver() const { return updateManager_ ? updateManager_->GetSolver() : nullptr; }

bool Interaction::CreateUpdateManager() {
  if (!updateManager_) updateManager_ = std::make_unique<UpdateManager>(this);
  return true;
}

void Interaction::EnsureUpdateManager() {
  if (updateManager_) {
    updateManager_->Clear();
  } else {
    CreateUpdateManager();
  }
}

}  // namespace VOVERAD019
