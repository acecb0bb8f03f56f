#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "Hosted.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "support/Files.h"

// A block, and a look at what options that the host has filled hold inside.
struct HostedOptions : testing::Test, Hosted {
  static VOVERAD019::Interaction* Inside(int tag) { return VOVERAD019::TagManager::FindInteractionFromTag(tag); }
  template <class Options>
  static Options& Find(int interaction, int options) {
    return dynamic_cast<Options&>(*Inside(interaction)->GetTagManager()->FindTaggedEntityFromTag(options));
  }

  // Reads the interaction again from a file, which gives an equal one when all of it could be written.
  QOR::InteractionHandle ReadBack(bool isWhole = true) {
    const std::string path = TestFilePath("HostedOptions.xml");
    part.Call(QOR::slot::DebugSaveToFile, path.c_str());
    EXPECT_EQ(QOR::ResultTypeSuccess, part.Result());
    const int tag = part.Call(QOR::slot::DebugCreateFromFile, QOR::kNewestVersion, path.c_str());
    std::filesystem::remove(path);
    EXPECT_NE(0, tag) << part.Result();
    std::string differences;
    EXPECT_EQ(isWhole, part.Call(QOR::slot::DebugCompare, tag, QOR::InteractionCompareType{0}, &differences))
        << differences;
    return host.Adopt(tag);
  }
  static int OnlyOne(QOR::InteractionHandle& interaction, QOR::ObjectType type) {
    QOR::Array<int> found;
    EXPECT_EQ(1, interaction.Call(QOR::slot::GetObjectsOfType, type, &found));
    return found.GetSize() == 1 ? found[0] : 0;
  }

  const int block = MakeBlock();
  const int top = TopFace(block), bottom = FaceAt(block, {5, 5, 0}), side = FaceAt(block, {0, 5, 5});
};
