#pragma once

#include <memory>
#include <vector>

namespace VOVERAD019 {

class KYMFaceChangeOperationData;

// Owns the operations of one face change, in the order in which they were made. All others only point to them.
class KYMOperationDataManager {
 public:
  KYMOperationDataManager();
  ~KYMOperationDataManager();
  KYMOperationDataManager(const KYMOperationDataManager&) = delete;
  KYMOperationDataManager& operator=(const KYMOperationDataManager&) = delete;

  KYMFaceChangeOperationData* StoreOperation(std::unique_ptr<KYMFaceChangeOperationData> operation);
  const std::vector<std::unique_ptr<KYMFaceChangeOperationData>>& GetOperations() const { return operations_; }

 private:
  std::vector<std::unique_ptr<KYMFaceChangeOperationData>> operations_;
};

}  // namespace VOVERAD019
