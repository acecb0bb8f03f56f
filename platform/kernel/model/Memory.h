// Memory that passes through the kernel's interface: whoever gets it releases it with BX_MEMORY_free.
#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <string>
#include <vector>

namespace kernel {

void* Allocate(std::size_t bytes);  // throws when there is none
void Free(void* memory);
int LiveAllocations();

// Null for an empty list.
template <class T>
T* CopyOut(std::span<const T> items) {
  if (items.empty()) return nullptr;
  T* const copy = static_cast<T*>(Allocate(items.size() * sizeof(T)));
  std::copy(items.begin(), items.end(), copy);
  return copy;
}
template <class T>
T* CopyOut(const std::vector<T>& items) {
  return CopyOut(std::span(items));
}
char* CopyOut(const std::string& text);

// Several arrays of one answer: all are released again unless they are kept.
class Arrays {
 public:
  Arrays() = default;
  ~Arrays() {
    for (void* piece : pieces_) Free(piece);
  }
  Arrays(const Arrays&) = delete;
  Arrays& operator=(const Arrays&) = delete;

  template <class Items>
  auto* Copy(const Items& items) {
    pieces_.push_back(nullptr);
    auto* const copy = CopyOut(items);
    pieces_.back() = copy;
    return copy;
  }
  void Keep() { pieces_.clear(); }

 private:
  std::vector<void*> pieces_;
};

}  // namespace kernel
