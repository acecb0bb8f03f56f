#pragma once

// The nth allocation from now on fails, whoever in the process makes it; none for 0. If it lasts, all after it fail,
// too.
struct FailingAllocation {
  explicit FailingAllocation(int nth, bool lasts = false);
  ~FailingAllocation();
  FailingAllocation(const FailingAllocation&) = delete;
  FailingAllocation& operator=(const FailingAllocation&) = delete;
};
void FreeMemory();  // as a host does when a call is refused for want of it: no further allocation fails
int AllocationsSoFar();
