#pragma once

namespace VOVERAD019 {

// Which faces the staged operation replaces, and by what.
class ReplacementLookup {
 public:
  virtual ~ReplacementLookup() = default;

  int IsBeingReplaced(int entity) const;  // by this entity; 0 when it is not
};

}  // namespace VOVERAD019
