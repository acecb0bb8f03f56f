/*
 * Takes ownership of operations and hands back plain pointers, which stay valid while the list
 * grows, until the manager itself is destroyed.
 */
#include "modelling/KYMOperationDataManager.h"

#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {

KYMOperationDataManager::KYMOperationDataManager() = default;
KYMOperationDataManager::~KYMOperationDataManager() = default;

KYMFaceChangeOperationData* KYMOperationDataManager::StoreOperation(
    std::unique_ptr<KYMFaceChangeOperationData> operation) {
  return operations_.emplace_back(std::move(operation)).get();
}

}  // namespace VOVERAD019
