#pragma once

#include "common/Stopwatch.h"
#include "diagnostics/InfoCollector.h"

namespace VOVERAD019 {

// Times one stage of a measured call, for its scope. Outside of one it does nothing: the clock costs more than many a
// stage.
class StageTimer {
 public:
  StageTimer(InfoCollector& collector, InfoCollectorType stage)
      : collector_(collector.IsCollecting() ? &collector : nullptr), stage_(stage), stopwatch_(collector_ != nullptr) {
    if (collector_) collector_->IncrementNestedCallCount(stage_);
  }
  ~StageTimer() {
    if (collector_) collector_->AddOrUpdateGenericTimer(stage_, stopwatch_.TimeElapsedSeconds(), 1);
  }
  StageTimer(const StageTimer&) = delete;
  StageTimer& operator=(const StageTimer&) = delete;

 private:
  InfoCollector* const collector_;  // null while nothing is measured
  const InfoCollectorType stage_;
  const Stopwatch stopwatch_;
};

}  // namespace VOVERAD019
