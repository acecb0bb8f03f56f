#pragma once

#include "features/Pattern.h"

namespace VOVERAD019 {

struct Xform;

// Occurrences placed one by one.
class UserDefinedPattern : public Pattern {
 public:
  ~UserDefinedPattern() override = default;

  static UserDefinedPattern* Create(Interaction* interaction, const std::vector<Object*>& seed);
  // The transform takes the seed there. False for objects that do not repeat it.
  bool AddOccurrence(const std::vector<Object*>& objects, const Xform& transform);

 protected:
  using Pattern::Pattern;
};

}  // namespace VOVERAD019
