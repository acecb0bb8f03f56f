#pragma once

// The nth allocation from now on fails, whoever in the process makes it; none for 0.
struct FailingAllocation {
  explicit FailingAllocation(int nth);
  ~FailingAllocation();
  FailingAllocation(const FailingAllocation&) = delete;
  FailingAllocation& operator=(const FailingAllocation&) = delete;
};
int AllocationsSoFar();
