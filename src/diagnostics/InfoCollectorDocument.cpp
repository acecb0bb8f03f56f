/*
 * Writes the timings gathered for one host call as nested XML and, when the environment asks for
 * it, saves that XML to a file. The walk over the stages needs each parent to be numbered before
 * its parts, as a stack of open stages decides which elements to close before the next one begins.
 * Derived timers are worked out before the walk, because the walk reads them. While collecting
 * goes on, or without a total time, no document is made.
 */
#include <algorithm>
#include <cstdlib>
#include <set>
#include <string_view>

#include "diagnostics/InfoCollectorStages.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Interaction.h"
#include "os/System.h"

namespace VOVERAD019 {
namespace {

constexpr int kStageCount = static_cast<int>(InfoCollectorType::Count);
constexpr const char* kRoot = "QORDiagnostics";

// Runs beside the others, so that it has no share of the whole.
constexpr std::string_view kStageWithoutShare = "KYMUtils-FindRPFSiblingFeatures*";

}  // namespace

// What is left of a stage when its parts are taken away.
void InfoCollector::ComputeDerivedTimers() {
  enum Stage {
    ExpandInitialSeeds = 8,
    ConfigureModel,
    Vrm,
    ExpandData,
    AddSupports = 95,
    SupportsExpandData,
    BehaviourGraph = 178,
    DirectConditions = 201
  };
  Timer(AddSupports).count = Timer(SupportsExpandData).count;
  // With 10 s for ConfigureModel and 3, 2 and 1 s for the other three, 4 s are left. No seconds
  // read in this method are also written by it, so a second call gives the same result.
  Timer(Vrm).seconds = Timer(ConfigureModel).seconds - Timer(AddSupports).seconds - Timer(BehaviourGraph).seconds -
                       Timer(DirectConditions).seconds;
  Timer(ExpandInitialSeeds).seconds = Timer(ExpandData).seconds - Timer(SupportsExpandData).seconds;
}

void InfoCollector::WriteStage(SnapshotXMLIO& io, int stage) {
  const std::string_view name = GetInfoCollectorStage(stage).name;
  // A derived time is a difference and can fall below zero; it is then written as 0.
  double seconds = std::max(Timer(stage).seconds, 0.0);
  // The division needs totalTime_ above zero, which GenerateQORDiagnosticsXML checks before its
  // walk. 0.5 s of 2 s gives 25.
  double percentage = name == kStageWithoutShare ? -1 : seconds / totalTime_ * 100;
  io.DoIO("function", name.data());
  io.DoIO("time", seconds);
  io.DoIO("percentage", percentage);
  if (IsStageCounted(stage)) io.DoIO("count", Timer(stage).count);
}

bool InfoCollector::GenerateQORDiagnosticsXML(SnapshotXMLIO& io, Interaction* interaction) {
  if (isCollecting_ || totalTime_ <= 0) return false;
  io.Clear();
  io.DoIO("function", functionName_);
  io.DoIO("totalTime", totalTime_);
  io.DoIO("buildType", GetBuildType());
  io.DoIO("dateTime", GetDateTimeString().c_str());
  if (function_ == InfocollectorMainFunctions::Configure) ComputeDerivedTimers();

  std::vector<int> open;  // the stages around the next one
  for (int stage = 0; stage < kStageCount; ++stage) {
    if (!IsStageOf(stage, function_)) continue;
    const int parent = GetInfoCollectorStage(stage).parent;
    // With stages 0, 1 and 2 open, each within the one before, a next stage of parent 0 closes 2
    // and 1. A parent that is not open empties the stack, so the stage stands at the top.
    for (; !open.empty() && open.back() != parent; open.pop_back()) io.EndElement();
    io.BeginElement("APIDebugInfo");
    WriteStage(io, stage);
    open.push_back(stage);
  }
  for (; !open.empty(); open.pop_back()) io.EndElement();

  if (interaction) {
    Interaction::RefDefPairSet outside, active, inactive;
    interaction->GetConfiguredEntities(outside, active, inactive);
    const SnapshotXMLElementScope element(io, "ConfiguredEntCounts");
    int counts[] = {int(outside.size()), int(active.size()), int(inactive.size())};
    io.DoIO("numQOROnly", counts[0]);
    io.DoIO("numActive", counts[1]);
    io.DoIO("numInactive", counts[2]);
  }
  io.AddNewline();
  return true;
}

void InfoCollector::ExportQORDiagnostics() {
  const char* const wish = GetEnv("QOR_DIAGNOSTICS");
  // Null has to be ruled out first, as no string_view can be made from a null pointer.
  if (!wish || std::string_view(wish) != "1") return;
  SnapshotXMLIO io(kRoot, false, false);
  if (!GenerateQORDiagnosticsXML(io, nullptr)) return;
  const char* const file = GetEnv("QOR_DIAGNOSTICS_FILE");
  constexpr bool append = true;
  io.SaveToFile(file ? file : "QOR_Diagnostics.xml", append);
}

}  // namespace VOVERAD019
