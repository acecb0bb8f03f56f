/*
 * Keeps the timers of one measured call. Starting clears everything and opens the gate that the
 * named timers check, and stopping closes it but leaves the figures readable until the next start
 * or Reset. Nested scopes go through the generic timers, which do not look at that gate.
 */
#include "diagnostics/InfoCollector.h"

#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {
namespace {

const char* NameOf(InfocollectorMainFunctions function) {
  switch (function) {
    case InfocollectorMainFunctions::Configure:
      return "OperationConfigure";
    case InfocollectorMainFunctions::Update:
      return "OperationUpdate";
    case InfocollectorMainFunctions::FindGeometricChamfers:
      return "FindGeometricChamfers";
    case InfocollectorMainFunctions::Propagate:
      return "OperationPropagate";
    case InfocollectorMainFunctions::FindGeometricCloneFeatures:
      return "FindGeometricCloneFeatures";
    case InfocollectorMainFunctions::FindGeometricFeaturePatterns:
      return "FindGeometricFeaturePatterns";
    case InfocollectorMainFunctions::FindGeometricHoleFeatures:
      return "FindGeometricHoleFeatures";
    case InfocollectorMainFunctions::GetMissedRelationships:
      return "OperationGetMissedRelationships";
    case InfocollectorMainFunctions::ComputeChangeableEntities:
      return "ComputeChangeableEntities";
  }
  // Reached by a value that is no single enumerator, such as two bits combined.
  return "";
}

}  // namespace

InfoCollector::InfoCollector() = default;
InfoCollector::~InfoCollector() = default;

void InfoCollector::Reset() {
  functionName_.clear();
  function_ = InfocollectorMainFunctions::Configure;
  isCollecting_ = false;
  startTime_ = totalTime_ = 0;
  refusal_ = callRefusal_ = {};
  diagnostics_.reset();
  timers_.fill({});
}

bool InfoCollector::StartInfoCollectionForFunction(InfocollectorMainFunctions function) {
  if (isCollecting_) return false;
  Reset();
  functionName_ = NameOf(function);
  function_ = function;
  isCollecting_ = true;
  return true;
}

// Only the function that was started can stop the measuring; otherwise nothing changes.
bool InfoCollector::StopInfoCollectionForFunction(InfocollectorMainFunctions function, double seconds) {
  if (!isCollecting_ || function != function_) return false;
  totalTime_ = seconds;
  // A copy, which later calls of SetRefusal leave alone.
  callRefusal_ = refusal_;
  isCollecting_ = false;
  return true;
}

void InfoCollector::IncrementNestedCallCount(InfoCollectorType stage) { ++timers_[static_cast<int>(stage)].openScopes; }

void InfoCollector::AddOrUpdateGenericTimer(InfoCollectorType stage, double seconds, int count) {
  InfoCollectorTimer& timer = timers_[static_cast<int>(stage)];
  // With two nested scopes the inner one brings openScopes from 2 to 1 and adds no time; the outer
  // one reaches 0 and adds its own, which includes the inner. The count grows for both.
  if (--timer.openScopes == 0) timer.seconds += seconds;
  timer.count += count;
}

void InfoCollector::GetGenericTimer(InfoCollectorType stage, double& seconds, int& count) const {
  const InfoCollectorTimer& timer = timers_[static_cast<int>(stage)];
  seconds = timer.seconds;
  count = timer.count;
}

// With 5 s in timer 9 and 1 s in each of 95, 178 and 201, timer 10 gets 2 s. Results are assigned,
// not added, and none feeds another, so calling it again changes nothing.
void InfoCollector::ComputeDerivedTimers() {
  Timer(95).count = Timer(96).count;
  Timer(10).seconds = Timer(9).seconds - Timer(95).seconds - Timer(178).seconds - Timer(201).seconds;
  Timer(8).seconds = Timer(11).seconds - Timer(96).seconds;
}

bool InfoCollector::IncrementExpandDataTime(double seconds, bool addsSupports) {
  if (!AddTime(11, seconds)) return false;
  ++Timer(11).count;
  if (addsSupports && AddTime(96, seconds)) ++Timer(96).count;
  return true;
}

bool InfoCollector::IncrementBuildOrthoFaceExcluderTime(double seconds) {
  if (!AddTime(85, seconds)) return false;
  // Timer 86 keeps the first call alone: calls of 2, 1 and 1 s leave 4 s in 85 and 2 s in 86.
  if (Timer(85).count++ == 0) AddTime(86, seconds);
  return true;
}

bool InfoCollector::IncrementFoundRelationshipsCallbacksTime(double seconds) {
  if (!AddTime(192, seconds)) return false;
  ++Timer(192).count;
  return true;
}

}  // namespace VOVERAD019
