#pragma once

#include <utility>

namespace VOVERAD019 {

// A value that its copies share until one of them is edited. Long lists share more: see SharedList. It is one word, as
// thousands of objects have none.
template <class T>
class CopyOnWrite {
 public:
  CopyOnWrite() = default;
  CopyOnWrite(const CopyOnWrite& other) : shared_(other.shared_) {
    if (shared_) ++shared_->owners;
  }
  CopyOnWrite(CopyOnWrite&& other) noexcept : shared_(std::exchange(other.shared_, nullptr)) {}
  CopyOnWrite& operator=(CopyOnWrite other) noexcept {
    std::swap(shared_, other.shared_);
    return *this;
  }
  ~CopyOnWrite() {
    if (shared_ && --shared_->owners == 0) delete shared_;
  }

  const T& operator*() const {
    static const T empty{};
    return shared_ ? shared_->value : empty;
  }
  const T* operator->() const { return &**this; }

  T& Edit() {
    if (!shared_ || shared_->owners > 1) {
      CopyOnWrite own;
      own.shared_ = new Shared{**this};
      *this = std::move(own);
    }
    return shared_->value;
  }

 private:
  struct Shared {
    T value;
    int owners = 1;
  };
  Shared* shared_ = nullptr;
};

}  // namespace VOVERAD019
