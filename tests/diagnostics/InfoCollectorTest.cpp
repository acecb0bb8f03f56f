#include "diagnostics/InfoCollector.h"

#include <gtest/gtest.h>

#include "diagnostics/SnapshotXMLIO.h"

using namespace VOVERAD019;

TEST(InfoCollector, AddsOnlyTheTimeOfTheOutermostScope) {
  InfoCollector collector;
  constexpr auto stage = InfoCollectorType::CreateReference;
  collector.IncrementNestedCallCount(stage);
  collector.IncrementNestedCallCount(stage);
  collector.AddOrUpdateGenericTimer(stage, 1, 1);
  collector.AddOrUpdateGenericTimer(stage, 3, 1);
  double seconds = 0;
  int count = 0;
  collector.GetGenericTimer(stage, seconds, count);
  EXPECT_EQ(3, seconds);
  EXPECT_EQ(2, count);
}

TEST(InfoCollector, MeasuresOneCallAtATime) {
  InfoCollector collector;
  EXPECT_TRUE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Configure));
  EXPECT_FALSE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Update));
  EXPECT_FALSE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Update, 1));
  EXPECT_TRUE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Configure, 1));
  EXPECT_EQ("OperationConfigure", collector.GetFunctionName());
}

TEST(InfoCollector, TellsTheStagesOfEachCall) {
  const struct {
    InfocollectorMainFunctions function;
    int stages;
  } cases[] = {
      {InfocollectorMainFunctions::Configure, 300},
      {InfocollectorMainFunctions::Update, 96},
      {InfocollectorMainFunctions::FindGeometricCloneFeatures, 14},
      {InfocollectorMainFunctions::FindGeometricFeaturePatterns, 0},
  };
  for (const auto& c : cases) {
    InfoCollector collector;
    SnapshotXMLIO io("QORDiagnostics", false, false);
    collector.StartInfoCollectionForFunction(c.function);
    EXPECT_FALSE(collector.GenerateQORDiagnosticsXML(io, nullptr)) << "still running";
    collector.StopInfoCollectionForFunction(c.function, 2);
    ASSERT_TRUE(collector.GenerateQORDiagnosticsXML(io, nullptr));
    std::string text;
    io.GetCurrentElementText(text);
    int stages = 0;
    for (std::size_t at = 0; (at = text.find("<APIDebugInfo", at)) != std::string::npos; ++at) ++stages;
    EXPECT_EQ(c.stages, stages) << collector.GetFunctionName();
  }
}
