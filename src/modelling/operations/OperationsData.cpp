#include "modelling/operations/OperationsData.h"

#include <algorithm>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

OperationsData::OperationsData() = default;
OperationsData::~OperationsData() { Clear(); }

int OperationsData::Add(std::unique_ptr<Operation> operation, int objectTag) {
  if (!operation) return kNone;
  const int index = Count();
  byType_[operation->GetType()].push_back(index);
  operations_.push_back(std::move(operation));
  AddObject(index, objectTag);
  return index;
}

void OperationsData::AddObject(int index, int objectTag) {
  if (objectTag) byObject_.emplace(objectTag, index);
}

void OperationsData::Clear() {
  for (const auto& operation : operations_) operation->Finalise();
  operations_.clear();
  byObject_.clear();
  byType_.clear();
}

Operation* OperationsData::GetOperation(int index) const {
  return index >= 0 && index < Count() ? operations_[index].get() : nullptr;
}

Operation* OperationsData::GetOperation(QOR::OperationType type) const {
  const std::vector<int>& indices = GetIndices(type);
  return indices.size() == 1 ? GetOperation(indices[0]) : nullptr;
}

Operation* OperationsData::GetOperationByQORObjectTag(int objectTag) const { return GetOperation(GetIndex(objectTag)); }

int OperationsData::GetIndex(int objectTag) const {
  const auto found = byObject_.find(objectTag);
  return found == byObject_.end() ? kNone : found->second;
}

const std::vector<int>& OperationsData::GetIndices(QOR::OperationType type) const {
  static const std::vector<int> none;
  const auto found = byType_.find(type);
  return found == byType_.end() ? none : found->second;
}

int OperationsData::GetOperationTypes(std::set<int>& types) const {
  for (const auto& [type, indices] : byType_) types.insert(type);
  return static_cast<int>(types.size());
}

}  // namespace VOVERAD019
