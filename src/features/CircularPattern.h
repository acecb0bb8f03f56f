#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

// Occurrences around an axis.
class CircularPattern : public Pattern {
 public:
  ~CircularPattern() override = default;

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
