/*
 * Books the time between construction and destruction on the collector of the manager's
 * interaction, counting the scope in first and out at the end.
 */
#include "diagnostics/ExpansionTimer.h"

#include "configure/algorithm2/ConfigureManager2.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {
namespace {

InfoCollector* FindRunningCollector(const ConfigureManager2& manager) {
  InfoCollector& collector = BaseOf(manager.GetInteraction())->GetInfoCollector();
  return collector.IsCollecting() ? &collector : nullptr;
}

}  // namespace

// The initializers lean on the declaration order in the class: collector_ must be set before
// addsSupports_ and stopwatch_ read it.
ExpansionTimer::ExpansionTimer(const ConfigureManager2& manager, InfoCollector::ExpansionStage stage)
    : collector_(FindRunningCollector(manager)),
      stage_(stage),
      addsSupports_(collector_ && manager.GetSolver() && manager.GetSolver()->GetDimSys().IsConfigureActive()),
      stopwatch_(collector_ != nullptr) {
  if (collector_) collector_->IncrementNestedCallCount(stage_.configure);
  if (addsSupports_) collector_->IncrementNestedCallCount(stage_.addSupports);
}

ExpansionTimer::~ExpansionTimer() {
  if (!collector_) return;
  const double seconds = stopwatch_.TimeElapsedSeconds();
  collector_->AddOrUpdateGenericTimer(stage_.configure, seconds, 1);
  // Uses the answer stored at the start, so the scopes counted in and out match even if
  // configuring has begun or ended meanwhile.
  if (addsSupports_) collector_->AddOrUpdateGenericTimer(stage_.addSupports, seconds, 1);
}

}  // namespace VOVERAD019
