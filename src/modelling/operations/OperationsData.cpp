/*
 * Keeps the staged operations in a vector that owns them, and beside it a map from object tags to
 * positions in that vector. A question by tag goes from the tag to the index and from there to the
 * operation. Both containers must change together, since an index in the map means nothing once
 * positions have shifted. The lookups lend plain pointers, null where nothing fits.
 */
#include "modelling/operations/OperationsData.h"

#include <algorithm>
#include <utility>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

OperationsData::OperationsData() = default;
OperationsData::~OperationsData() { Clear(); }

int OperationsData::Add(std::unique_ptr<Operation> operation, int objectTag) {
  if (!operation) return kNone;
  const int index = Count();
  operations_.reserve(index + 1);  // all that may fail comes before it is staged
  AddObject(index, objectTag);
  operations_.push_back(std::move(operation));
  return index;
}

void OperationsData::AddObject(int index, int objectTag) {
  // Tag 0 stands for no object. emplace leaves an entry that is there already as it was.
  if (objectTag) byObject_.emplace(objectTag, index);
}

void OperationsData::Clear() {
  operations_.clear();
  byObject_.clear();
}

void OperationsData::DropOperationsOfLost(const std::function<bool(int objectTag)>& isLost) {
  std::set<int> lost;
  for (const auto& [tag, index] : byObject_) {
    // One lost tag is enough. An operation without tags is not reached here and stays.
    if (isLost(tag)) lost.insert(index);
  }
  if (lost.empty()) return;
  std::vector<std::unique_ptr<Operation>> staged = std::exchange(operations_, {});
  const std::map<int, int> objects = std::exchange(byObject_, {});
  // New position by old one. With three operations and 1 lost it holds 0, -1, 1, so a tag that led
  // to 2 now leads to 1.
  std::vector<int> places;
  for (int index = 0; index < static_cast<int>(staged.size()); ++index) {
    places.push_back(lost.contains(index) ? kNone : Add(std::move(staged[index]), 0));
  }
  for (const auto& [tag, index] : objects) {
    if (places[index] != kNone) AddObject(places[index], tag);
  }
}

Operation* OperationsData::GetOperation(int index) const {
  return index >= 0 && index < Count() ? operations_[index].get() : nullptr;
}

Operation* OperationsData::GetOperation(QOR::OperationType type) const {
  const std::vector<Operation*> found = GetOperations(type);
  return found.size() == 1 ? found.front() : nullptr;
}

Operation* OperationsData::GetOperationByQORObjectTag(int objectTag) const { return GetOperation(GetIndex(objectTag)); }

int OperationsData::GetIndex(int objectTag) const {
  const auto found = byObject_.find(objectTag);
  return found == byObject_.end() ? kNone : found->second;
}

std::vector<Operation*> OperationsData::GetOperations(QOR::OperationType type) const {
  std::vector<Operation*> found;
  for (const auto& operation : operations_) {
    if (operation->GetType() == type) found.push_back(operation.get());
  }
  return found;
}

bool OperationsData::HasOperationOfType(QOR::OperationType type) const {
  return std::ranges::any_of(operations_, [type](const auto& operation) { return operation->GetType() == type; });
}

int OperationsData::GetOperationTypes(std::set<int>& types) const {
  for (const auto& operation : operations_) types.insert(operation->GetType());
  // Counts what the caller's set held before as well.
  return static_cast<int>(types.size());
}

}  // namespace VOVERAD019
