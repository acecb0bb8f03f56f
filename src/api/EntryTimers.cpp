#include "api/EntryTimers.h"

#include "interaction/Interaction.h"

namespace VOVERAD019 {

ProfiledCall::ProfiledCall(Interaction& interaction, InfocollectorMainFunctions function)
    : collector_(interaction.GetInfoCollector()), function_(function) {
  collector_.StartInfoCollectionForFunction(function_);
}

ProfiledCall::~ProfiledCall() {
  collector_.StopInfoCollectionForFunction(function_, stopwatch_.TimeElapsedSeconds());
  collector_.ExportQORDiagnostics();
}

StageTimer::StageTimer(Interaction& interaction, InfoCollectorType stage)
    : collector_(interaction.GetInfoCollector()), stage_(stage) {
  collector_.IncrementNestedCallCount(stage_);
}

StageTimer::~StageTimer() { collector_.AddOrUpdateGenericTimer(stage_, stopwatch_.TimeElapsedSeconds(), 1); }

ConfigureCallbackTimer::ConfigureCallbackTimer(Interaction& interaction, InfoCollectorType stage) {
  if (interaction.GetInfoCollector().GetFunctionName() == "OperationConfigure") timer_.emplace(interaction, stage);
}

}  // namespace VOVERAD019
