#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

// Occurrences placed one by one.
class UserDefinedPattern : public Pattern {
 public:
  ~UserDefinedPattern() override = default;

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
