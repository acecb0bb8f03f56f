#include "diagnostics/InfoCollector.h"

#include <gtest/gtest.h>

using namespace VOVERAD019;

TEST(InfoCollector, MeasuresOneCallAtATime) {
  InfoCollector collector;
  EXPECT_TRUE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Configure));
  EXPECT_FALSE(collector.StartInfoCollectionForFunction(InfocollectorMainFunctions::Update));
  EXPECT_FALSE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Update, 1));
  EXPECT_TRUE(collector.StopInfoCollectionForFunction(InfocollectorMainFunctions::Configure, 1));
  EXPECT_EQ("OperationConfigure", collector.GetFunctionName());
}
