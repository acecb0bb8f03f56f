#pragma once

#include <cstddef>
#include <vector>

namespace QS3X160000 {

// What is said for now of each body or condition ends with this.
template <class T>
class ForNow {
 public:
  ForNow(std::vector<T>& all, bool T::*said) : all_(all), said_(said) {
    for (const T& one : all) before_.push_back(one.*said);
  }
  ~ForNow() {
    for (std::size_t i = 0; i < all_.size(); ++i) all_[i].*said_ = before_[i];
  }
  ForNow(const ForNow&) = delete;
  ForNow& operator=(const ForNow&) = delete;

 private:
  std::vector<T>& all_;
  bool T::*said_;
  std::vector<bool> before_;
};

}  // namespace QS3X160000
