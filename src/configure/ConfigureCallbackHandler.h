#pragma once

namespace VOVERAD019 {

// Answers the library while it configures: what else moves, and which rules are to be tried.
class ConfigureCallbackHandler {
 public:
  virtual ~ConfigureCallbackHandler() = default;
};

}  // namespace VOVERAD019
