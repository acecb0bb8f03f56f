/*
 * Wraps malloc and free with a count of the blocks still held, so Allocate and Free must be
 * paired.
 */
#include "kernel/model/Memory.h"

#include <cstdlib>
#include <cstring>
#include <new>

namespace kernel {

namespace {
int liveAllocations = 0;
}

void* Allocate(std::size_t bytes) {
  // malloc(0) may return null, which would pass for a lack of memory.
  void* const memory = std::malloc(bytes ? bytes : 1);
  if (!memory) throw std::bad_alloc();
  ++liveAllocations;
  return memory;
}

void Free(void* memory) {
  if (!memory) return;
  --liveAllocations;
  std::free(memory);
}

int LiveAllocations() { return liveAllocations; }

char* CopyOut(const std::string& text) {
  char* const copy = static_cast<char*>(Allocate(text.size() + 1));
  std::memcpy(copy, text.c_str(), text.size() + 1);
  return copy;
}

}  // namespace kernel
