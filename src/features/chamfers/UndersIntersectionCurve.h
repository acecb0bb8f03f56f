#pragma once

#include <utility>

namespace VOVERAD019 {

class BXUtils;

// Where the two unders of a chamfer would meet without it: a curve of the kernel, which goes with this object.
class UndersIntersectionCurve {
 public:
  // Of several curves the one nearest to the chamfer.
  UndersIntersectionCurve(BXUtils& kernel, int face, std::pair<int, int> unders);
  ~UndersIntersectionCurve();
  UndersIntersectionCurve(const UndersIntersectionCurve&) = delete;
  UndersIntersectionCurve& operator=(const UndersIntersectionCurve&) = delete;

  explicit operator bool() const { return curve_ != 0; }
  int GetTag() const { return curve_; }

 private:
  BXUtils& kernel_;
  int curve_ = 0;
};

}  // namespace VOVERAD019
