#include "adaptors/kernel/PartitionMarks.h"

#include "adaptors/kernel/BXUtils.h"

namespace VOVERAD019 {

PartitionMarks::~PartitionMarks() {
  for (const auto& [partition, mark] : marks_) {
    if (!isKept_) kernel_.PmarkGoto(mark);
    kernel_.PmarkDelete(mark);
  }
}

bool PartitionMarks::Mark(int partition) {
  if (!partition) return false;
  int& mark = marks_[partition];
  if (!mark) mark = kernel_.PartitionMakePmark(partition);
  return mark != 0;
}

}  // namespace VOVERAD019
