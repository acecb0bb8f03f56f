#pragma once

#include "common/Stopwatch.h"
#include "diagnostics/InfoCollector.h"

namespace VOVERAD019 {

class ConfigureManager2;

// Times one stage of the expansion, for its scope. While the library configures, the time counts for adding supports,
// too. Stages lead to each other, and so to themselves: only the outermost scope of each counts.
class ExpansionTimer {
 public:
  ExpansionTimer(const ConfigureManager2& manager, InfoCollector::ExpansionStage stage);
  ~ExpansionTimer();
  ExpansionTimer(const ExpansionTimer&) = delete;
  ExpansionTimer& operator=(const ExpansionTimer&) = delete;

 private:
  InfoCollector* const collector_;  // null while nothing is measured
  const InfoCollector::ExpansionStage stage_;
  const bool addsSupports_;
  const Stopwatch stopwatch_;
};

// Answers what the step does.
template <class Step>
decltype(auto) TimeExpansion(const ConfigureManager2& manager, InfoCollector::ExpansionStage stage, const Step& step) {
  const ExpansionTimer timer(manager, stage);
  return step();
}

}  // namespace VOVERAD019
