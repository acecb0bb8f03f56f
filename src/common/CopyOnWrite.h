#pragma once

#include <memory>

namespace VOVERAD019 {

// A value that its copies share until one of them is edited. Long lists share more: see SharedList.
template <class T>
class CopyOnWrite {
 public:
  const T& operator*() const {
    static const T empty{};
    return value_ ? *value_ : empty;
  }
  const T* operator->() const { return &**this; }

  T& Edit() {
    if (!value_) {
      value_ = std::make_shared<T>();
    } else if (value_.use_count() > 1) {
      value_ = std::make_shared<T>(*value_);
    }
    return *value_;
  }

 private:
  std::shared_ptr<T> value_;
};

}  // namespace VOVERAD019
