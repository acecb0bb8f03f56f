#pragma once

#include <map>

namespace VOVERAD019 {

class BXUtils;

// Marks of the partitions that a call is about to change. Unless the change is kept, they all go back.
class PartitionMarks {
 public:
  explicit PartitionMarks(BXUtils& kernel) : kernel_(kernel) {}
  ~PartitionMarks();
  PartitionMarks(const PartitionMarks&) = delete;
  PartitionMarks& operator=(const PartitionMarks&) = delete;

  bool Mark(int partition);  // false when it cannot be marked
  void Keep() { isKept_ = true; }
  bool GoBack();  // at once, for those who must know whether all of them could
  const std::map<int, int>& GetMarks() const { return marks_; }  // by partition

 private:
  BXUtils& kernel_;
  std::map<int, int> marks_;
  bool isKept_ = false;
};

}  // namespace VOVERAD019
