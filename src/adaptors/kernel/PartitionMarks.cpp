#include "adaptors/kernel/PartitionMarks.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

// Nobody else can go back later, so what the kernel refuses is tried again.
PartitionMarks::~PartitionMarks() {
  if (!isKept_ && !GoBack()) GoBack();
  for (const auto& [partition, mark] : marks_) kernel_.PmarkDelete(mark);
}

bool PartitionMarks::GoBack() {
  bool areAllBack = true;
  for (const auto& [partition, mark] : marks_) areAllBack &= kernel_.PmarkGoto(mark);
  isKept_ = true;
  return areAllBack;
}

bool PartitionMarks::Mark(int partition) {
  if (!partition) return false;
  const auto [known, isNew] = marks_.try_emplace(partition);
  if (isNew) known->second = kernel_.PartitionMakePmark(partition);
  if (known->second) return true;
  marks_.erase(known);
  return false;
}

}  // namespace VOVERAD019
