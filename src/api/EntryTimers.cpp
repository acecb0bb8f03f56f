#include "api/EntryTimers.h"

#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

ProfiledCall::ProfiledCall(Interaction& interaction, InfocollectorMainFunctions function)
    : collector_(BaseOf(interaction).GetInfoCollector()),
      function_(function),
      isOutermost_(collector_.StartInfoCollectionForFunction(function)) {}

ProfiledCall::~ProfiledCall() {
  if (!isOutermost_) return;
  collector_.StopInfoCollectionForFunction(function_, stopwatch_.TimeElapsedSeconds());
  collector_.ExportQORDiagnostics();
}

ConfigureCallbackTimer::ConfigureCallbackTimer(Interaction& interaction, InfoCollectorType stage) {
  InfoCollector& collector = BaseOf(interaction).GetInfoCollector();
  if (collector.IsCollectingFor(InfocollectorMainFunctions::Configure)) timer_.emplace(collector, stage);
}

}  // namespace VOVERAD019
