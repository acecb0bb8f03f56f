#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "Hosted.h"
#include "host/Journal.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Reference.h"
#include "support/Files.h"

using namespace QOR;

namespace {

struct Temporary {
  const std::string path = TestFilePath("SnapshotTest.xml");
  ~Temporary() { std::filesystem::remove(path); }
};

constexpr InteractionCompareType kWhole{0};

}  // namespace

TEST(Snapshots, ReadBackWhatWasWritten) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  const int reference = part.Call(slot::CreateReference, TopFace(block), instance);
  part.Call(slot::ObjectSetApplicationString, reference, "the top");
  part.Call(slot::CreateReference, block, 0);
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  ASSERT_EQ(ResultTypeSuccess, part.Result());

  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.path.c_str());
  ASSERT_NE(0, tag) << part.Result();
  const InteractionHandle copy = hosted.host.Adopt(tag);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, kWhole, &differences)) << part.Result() << "\n" << differences;
}

TEST(Snapshots, RefuseWhatIsNoWholeFile) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::CreateInstance, MakeBlock(), Double4x4());
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  std::filesystem::resize_file(file.path, std::filesystem::file_size(file.path) / 2);
  const std::string folder = std::filesystem::temp_directory_path();
  for (const std::string& path : {file.path, folder, std::string("/no/such/file")}) {
    EXPECT_EQ(0, part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str())) << path;
    EXPECT_EQ(ResultTypeFailed, part.Result()) << path;
  }
}

TEST(Snapshots, PassThroughTheHost) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  part.Call(slot::CreateInstance, block, Double4x4());
  SnapshotRepresentation snapshot;
  ASSERT_TRUE(part.Call(slot::GetSnapshot, snapshot));
  ASSERT_EQ(1, snapshot.entityData.GetSize());
  EXPECT_EQ(block, snapshot.entityData[0].body);
  const int tag = part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, snapshot);
  ASSERT_NE(0, tag);
  InteractionHandle copy = hosted.host.Adopt(tag);
  EXPECT_EQ(1, copy.Call(slot::GetInstanceCount));

  SnapshotRepresentation damaged;
  std::string text = snapshot.GetCharRep();
  text.insert(text.rfind("</Interaction>"), "<Part id=\"id99\"/>");
  damaged.SetCharRep(text.c_str());
  EXPECT_EQ(0, part.Call(slot::CreateInteractionFromSnapshot, kNewestVersion, damaged));
  EXPECT_EQ(0, damaged.entityData.GetSize()) << "its bodies are gone again";
}

TEST(Snapshots, LeaveOutGeometryThatIsGone) {
  const Temporary file;
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int gone = part.Call(slot::CreateLine, LineData{{}, {1, 0, 0}});
  ASSERT_NE(0, part.Call(slot::CreateLine, LineData{{}, {0, 1, 0}})) << part.Result();
  part.Call(slot::GeometryDelete, gone);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::DebugSaveToFile, file.path.c_str());
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, file.path.c_str());
  ASSERT_NE(0, tag);
  const InteractionHandle copy = hosted.host.Adopt(tag);
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, kWhole, nullptr));
}
