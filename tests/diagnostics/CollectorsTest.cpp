/*
 * Checks two collectors through the XML that they produce. The first measures one call at a time:
 * a start, a stop for the same call, and then a report whose stages are counted. The second is
 * shared by its users, gathers labelled values, and writes its file when the last of them releases
 * it.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "diagnostics/DomDocument.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/TestAttributeCollector.h"
#include "host/StaticData.h"
#include "support/Files.h"

using namespace VOVERAD019;

namespace {

int CountStages(const DomElement& element) {
  // Counts the element itself as well as everything below it, at any depth.
  int count = element.IsNamed("APIDebugInfo");
  for (int i = 0; i < element.ChildCount(); ++i) count += CountStages(element.GetChild(i));
  return count;
}

TEST(InfoCollector, ShowsTheStagesOfEachCall) {
  using Call = InfocollectorMainFunctions;
  const struct {
    Call call;
    int stages;
  } cases[] = {
      {Call::Configure, 300},
      {Call::Update, 96},
      {Call::FindGeometricChamfers, 18},
      {Call::Propagate, 298},
      {Call::FindGeometricCloneFeatures, 14},
      {Call::FindGeometricFeaturePatterns, 0},
      {Call::FindGeometricHoleFeatures, 7},
      {Call::GetMissedRelationships, 70},
      {Call::ComputeChangeableEntities, 304},
  };
  // One collector serves all cases, so each call has to be stopped before the next can start.
  InfoCollector collector;
  for (const auto& c : cases) {
    ASSERT_TRUE(collector.StartInfoCollectionForFunction(c.call));
    // None of these refused requests may disturb the running call, which is why it can still be
    // stopped properly afterwards.
    EXPECT_FALSE(collector.StartInfoCollectionForFunction(Call::Update)) << "one is running";
    EXPECT_FALSE(collector.GenerateQORDiagnosticsXML(nullptr)) << "one is running";
    EXPECT_FALSE(collector.StopInfoCollectionForFunction(Call(), 1)) << "another one";
    ASSERT_TRUE(collector.StopInfoCollectionForFunction(c.call, 2));
    ASSERT_TRUE(collector.GenerateQORDiagnosticsXML(nullptr));
    std::string text;
    collector.GetQORDiagnosticsXML(text);
    const DomElement root = DomParseString(text.c_str(), "QORDiagnostics");
    // Checked first, because the attribute is read through in the message below.
    ASSERT_TRUE(root.GetAttribute("function"));
    EXPECT_EQ(c.stages, CountStages(root)) << *root.GetAttribute("function");
  }
}

TEST(InfoCollector, ANestedStageAddsItsTimeOnce) {
  InfoCollector collector;
  const auto stage = InfoCollectorType::CreateReference;
  collector.IncrementNestedCallCount(stage);
  collector.IncrementNestedCallCount(stage);
  // Two levels are open, so this time belongs to the inner one and is left out, as the outer time
  // already contains it. The result is 3 seconds rather than 4, though both calls are counted.
  collector.AddOrUpdateGenericTimer(stage, 1, 1);
  collector.AddOrUpdateGenericTimer(stage, 3, 1);
  double seconds = 0;
  int count = 0;
  collector.GetGenericTimer(stage, seconds, count);
  EXPECT_EQ(3, seconds);
  EXPECT_EQ(2, count);

  EXPECT_FALSE(collector.IncrementSolveTime(1)) << "no call is measured";
  collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Configure);
  // The flag adds the same time to the second total as well.
  EXPECT_TRUE(collector.IncrementExpandAddBlendTime(2, true));
  double ofConfigure = 0, ofAddSupports = 0;
  collector.GetExpandAddBlendTime(ofConfigure, ofAddSupports);
  EXPECT_EQ(2, ofConfigure);
  EXPECT_EQ(2, ofAddSupports);
}

TEST(TestAttributes, AreWrittenWhenTheLastUserGoes) {
  const std::string file = TestFilePath("CollectorsTest.xml");
  // The name has to be set before the last release, which is what writes the file.
  QOR::StaticData::SetTestAttributeExportFilename(file);
  EXPECT_EQ(nullptr, TestAttributeCollector::GetOrMakeTestAttributeCollector("", ""));
  auto* const collector = TestAttributeCollector::GetOrMakeTestAttributeCollector("name", "place");
  // A second request gives the same collector and counts as another user. Its own name is ignored:
  // the file still says "name".
  EXPECT_EQ(collector, TestAttributeCollector::GetOrMakeTestAttributeCollector("other", ""));
  EXPECT_EQ(1, collector->IncrementTestAttribute("count"));
  EXPECT_EQ(2, collector->IncrementTestAttribute("count"));
  // The repeated "a" is kept once, so the list is written as "a,b".
  for (const char* text : {"a", "b", "a"}) collector->InsertListTestAttribute("list", text);
  EXPECT_EQ(0, collector->IncrementTestAttribute("list")) << "holds something else";

  // There are two users, so the first release must not write anything yet.
  collector->Release();
  EXPECT_FALSE(std::filesystem::exists(file));
  collector->Release();
  EXPECT_EQ(nullptr, TestAttributeCollector::Get());
  DomSetOptions(DomEncoding::Utf8, true, true);
  const DomElement data = DomParseFile(file, "QORTestAttributeData").GetChild("TestData");
  ASSERT_TRUE(data.GetAttribute("TestName"));
  EXPECT_EQ("name", *data.GetAttribute("TestName"));
  const struct {
    std::string label, type, text;
  } expected[] = {{"Passing", "bool", "true"},
                  {"TestAttributeCollectorLifetime", "double", ""},
                  {"count", "int", "2"},
                  {"list", "list", "a,b"}};
  // The order of the attributes is checked too. The first two come from the collector itself, not
  // from this test.
  for (int i = 0; i < 4; ++i) {
    const DomElement attribute = data.GetChild(i);
    ASSERT_TRUE(attribute.GetText(0)) << i;
    EXPECT_EQ(expected[i].label, *attribute.GetAttribute("Label"));
    EXPECT_EQ(expected[i].type, *attribute.GetAttribute("DataType"));
    // The lifetime differs from run to run, so for it only the label and the type are compared.
    EXPECT_TRUE(expected[i].text.empty() || expected[i].text == *attribute.GetText(0)) << *attribute.GetText(0);
  }
  std::filesystem::remove(file);
  // The file name is shared by the whole process and would otherwise reach later tests.
  QOR::StaticData::Reset();
}

}  // namespace
