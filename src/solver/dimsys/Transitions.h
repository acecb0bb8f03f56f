#pragma once

#include <memory>

#include "geometry/Xform.h"

namespace VOVERAD019 {

// The second matrix applies after the first. Also for matrices that scale.
KernelMatrix Compose(const KernelMatrix& first, const KernelMatrix& second);

inline constexpr KernelMatrix kUnmoved = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

// How the library changed a geometry.
struct Transition {
  enum Kind : int {
    NoChange = 0,
    Moved = 1,
    General = 0x100,  // the matrix is no rigid motion
  };

  int kind = NoChange;  // these and the library's other bits
  KernelMatrix matrix = kUnmoved;
  double radiusChange = 0;
  double minorRadiusChange = 0;
};

// What the library did to a geometry since it stood at its first values: its last answer, and all before it.
class Transitions {
 public:
  bool IsNone() const { return !changes_; }
  void Reset() { changes_.reset(); }
  void RecordDeltaTransition(const Transition& change);
  Transition GetDeltaTransition() const { return changes_ ? changes_->delta : Transition(); }
  Transition GetTotalTransitions() const;

 private:
  struct Changes {
    Transition total;  // without the last one
    Transition delta;
  };
  std::unique_ptr<Changes> changes_;  // none for most: an edit moves few of many
};

}  // namespace VOVERAD019
