#pragma once

#include "common/Stopwatch.h"
#include "diagnostics/InfoCollector.h"

namespace VOVERAD019 {

// Times one stage of a measured call, for its scope.
class StageTimer {
 public:
  StageTimer(InfoCollector& collector, InfoCollectorType stage) : collector_(collector), stage_(stage) {
    collector_.IncrementNestedCallCount(stage_);
  }
  ~StageTimer() { collector_.AddOrUpdateGenericTimer(stage_, stopwatch_.TimeElapsedSeconds(), 1); }
  StageTimer(const StageTimer&) = delete;
  StageTimer& operator=(const StageTimer&) = delete;

 private:
  InfoCollector& collector_;
  const InfoCollectorType stage_;
  const Stopwatch stopwatch_;
};

}  // namespace VOVERAD019
