#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

// Occurrences along one or two directions.
class RectangularPattern : public Pattern {
 public:
  ~RectangularPattern() override = default;

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
