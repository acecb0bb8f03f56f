// A model with one of everything, written to a file and read back.

#include <gtest/gtest.h>

#include <filesystem>

#include "OneOfEach.h"
#include "host/EnumNames.h"
#include "host/slots/Body.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "support/Files.h"

using namespace QOR;

namespace {

struct SavedModel : testing::Test, OneOfEach {
  ~SavedModel() override { std::filesystem::remove(file); }

  void ExpectSaved(const std::string& what) {
    part.Call(slot::DebugSaveToFile, file.c_str());
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << what;
    const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.c_str());
    ASSERT_NE(0, tag) << what;
    const InteractionHandle copy = host.Adopt(tag);
    std::string differences;
    EXPECT_TRUE(part.Call(slot::DebugCompare, tag, InteractionCompareType{0}, &differences)) << what << differences;
  }

  const std::string file = TestFilePath("OneOfEachTest.xml");
};

}  // namespace

// Whatever goes, the rest can still be read.
TEST_F(SavedModel, CanBeReadWithoutAnyPartOfIt) {
  ExpectSaved("whole ");
  const int mark = part.Call(slot::CreateMark);
  for (const int object : objects) {
    const std::string kind = EnumToName(part.Call(slot::GetObjectType, object));
    part.Call(slot::DestroyObject, object);
    ExpectSaved("without " + kind + " ");
    part.Call(slot::RollToMark, mark);
  }
  for (const int body : bodies) {
    part.Call(slot::MakeBodyBare, Array<int>{body});
    ExpectSaved("with bare body " + std::to_string(body) + " ");
    part.Call(slot::RollToMark, mark);
  }
}
