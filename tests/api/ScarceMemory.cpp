/*
 * Replaces the global new and delete operators with ones that count allocations and can refuse a
 * chosen run of them. FailingAllocation sets the run, counted from the allocations so far,
 * Allocate tests each request against it, and FreeMemory or the end of the FailingAllocation
 * closes it. The run is global, so a second FailingAllocation replaces that of the first.
 */
#include "ScarceMemory.h"

#include <cstdlib>
#include <limits>
#include <new>

namespace {

int allocations = 0, firstFailing = 0, lastFailing = 0;

void* Allocate(std::size_t size) {
  const bool fails = ++allocations >= firstFailing && allocations <= lastFailing;
  return fails ? nullptr : std::malloc(size ? size : 1);
}

void* AllocateOrThrow(std::size_t size) {
  if (void* const memory = Allocate(size)) return memory;
  throw std::bad_alloc();
}

}  // namespace

// Those of the libraries too.
void* operator new(std::size_t size) { return AllocateOrThrow(size); }
void* operator new[](std::size_t size) { return AllocateOrThrow(size); }
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete[](void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete[](void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
void operator delete[](void* memory, const std::nothrow_t&) noexcept { std::free(memory); }

FailingAllocation::FailingAllocation(int nth, bool lasts) {
  // After 100 allocations an nth of 3 makes 103 the first to fail, and also the last unless it
  // lasts. A last of 0 lies below any count, so nothing fails.
  firstFailing = allocations + nth;
  lastFailing = !nth ? 0 : lasts ? std::numeric_limits<int>::max() : firstFailing;
}
FailingAllocation::~FailingAllocation() { FreeMemory(); }
void FreeMemory() { lastFailing = 0; }

int AllocationsSoFar() { return allocations; }
