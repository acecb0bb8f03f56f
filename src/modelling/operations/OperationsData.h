#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class Operation;

// The staged operations, in the order of staging. One that was made for an object is also found by the object's tag.
class OperationsData {
 public:
  static constexpr int kNone = -1;

  OperationsData();
  ~OperationsData();

  // Answers the index; kNone without an operation. A tag that is known keeps its operation.
  int Add(std::unique_ptr<Operation> operation, int objectTag);
  // A further object of an operation that is here already.
  void AddObject(int index, int objectTag);
  void Clear();
  // Operations one of whose objects is gone leave the stage. They may hold dead pointers: nothing is asked of them.
  void DropOperationsOfLost(const std::function<bool(int objectTag)>& isLost);

  int Count() const { return static_cast<int>(operations_.size()); }
  const std::vector<std::unique_ptr<Operation>>& GetOperations() const { return operations_; }
  Operation* GetOperation(int index) const;
  Operation* GetOperation(QOR::OperationType type) const;  // the only one of its type
  Operation* GetOperationByQORObjectTag(int objectTag) const;
  int GetIndex(int objectTag) const;
  std::vector<Operation*> GetOperations(QOR::OperationType type) const;
  bool HasOperationOfType(QOR::OperationType type) const;
  int GetOperationTypes(std::set<int>& types) const;

 private:
  std::vector<std::unique_ptr<Operation>> operations_;
  std::map<int, int> byObject_;
};

}  // namespace VOVERAD019
