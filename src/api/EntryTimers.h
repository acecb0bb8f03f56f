#pragma once

#include <optional>

#include "diagnostics/StageTimer.h"

namespace VOVERAD019 {

class Interaction;

// Measures a whole call of the host, and its stages with it. One that a callback makes is a part of the outer one.
class ProfiledCall {
 public:
  ProfiledCall(Interaction& interaction, InfocollectorMainFunctions function);
  ~ProfiledCall();
  ProfiledCall(const ProfiledCall&) = delete;
  ProfiledCall& operator=(const ProfiledCall&) = delete;

 private:
  InfoCollector& collector_;
  const InfocollectorMainFunctions function_;
  const bool isOutermost_;
  const Stopwatch stopwatch_;
};

// Times a call that a callback makes, as a stage of the configure that is being measured; outside of one nothing.
class ConfigureCallbackTimer {
 public:
  ConfigureCallbackTimer(Interaction& interaction, InfoCollectorType stage);

 private:
  std::optional<StageTimer> timer_;
};

}  // namespace VOVERAD019
