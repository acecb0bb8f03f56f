#include "modelling/operations/OperationsManager.h"

#include "host/Enums.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

OperationsManager::OperationsManager(Interaction* interaction) : interaction_(interaction) {}
OperationsManager::~OperationsManager() { Clear(); }  // while operations can still ask it

QOR::OperationType OperationsManager::GetFirstOperationType() const {
  const Operation* const first = GetFirstOperation();
  return first ? first->GetType() : QOR::OperationTypeNone;
}

void OperationsManager::ResetConfigure() {
  for (const auto& operation : GetOperations()) operation->ResetConfigure();
  variableRelations_.clear();
}

bool OperationsManager::Reset() {
  bool isStillStaged = true;
  for (const auto& operation : GetOperations()) isStillStaged &= operation->Reset();
  variableRelations_.clear();
  return isStillStaged;
}

}  // namespace VOVERAD019
