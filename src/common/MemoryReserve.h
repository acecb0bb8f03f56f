#pragma once

#include <cstddef>
#include <memory>
#include <new>

namespace VOVERAD019 {

// Memory for what must not stop half-way. To put former states back takes some, when there may be none left.
class MemoryReserve {
 public:
  MemoryReserve() { Renew(); }

  // The step can be begun again: it goes on where it has stopped.
  template <class Step>
  void Do(const Step& step) {
    try {
      step();
    } catch (const std::bad_alloc&) {
      block_.reset();
      step();
    }
    if (!block_) Renew();
  }

 private:
  static constexpr std::size_t kSize = 1 << 18;

  void Renew() { block_.reset(new (std::nothrow) std::byte[kSize]); }

  std::unique_ptr<std::byte[]> block_;
};

}  // namespace VOVERAD019
