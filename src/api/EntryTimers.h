#pragma once

#include <optional>

#include "diagnostics/InfoCollector.h"
#include "geometry/Stopwatch.h"

namespace VOVERAD019 {

class Interaction;

// Measures a whole call of the host, and its stages with it.
class ProfiledCall {
 public:
  ProfiledCall(Interaction& interaction, InfocollectorMainFunctions function);
  ~ProfiledCall();
  ProfiledCall(const ProfiledCall&) = delete;
  ProfiledCall& operator=(const ProfiledCall&) = delete;

 private:
  InfoCollector& collector_;
  const InfocollectorMainFunctions function_;
  const Stopwatch stopwatch_;
};

// Times one stage of it.
class StageTimer {
 public:
  StageTimer(Interaction& interaction, InfoCollectorType stage);
  ~StageTimer();
  StageTimer(const StageTimer&) = delete;
  StageTimer& operator=(const StageTimer&) = delete;

 private:
  InfoCollector& collector_;
  const InfoCollectorType stage_;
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
