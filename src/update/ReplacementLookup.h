#pragma once

namespace VOVERAD019 {

// Which faces the staged operation replaces, and by what.
class ReplacementLookup {
 public:
  virtual ~ReplacementLookup() = default;
};

}  // namespace VOVERAD019
