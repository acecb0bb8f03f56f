#include "modelling/MappingData.h"

#include <gtest/gtest.h>

#include "host/Enums.h"
#include "host/Result.h"
#include "support/Interaction.h"
#include "toolkit/kym.h"

using namespace VOVERAD019;

namespace {

using Entries = std::vector<std::pair<int, int>>;

struct Mapping : testing::Test {
  Entries Read() const {
    Entries entries;
    int key = 0, tag = 0;
    for (int i = 0; data->GetEntry(i, key, tag); ++i) entries.emplace_back(key, tag);
    return entries;
  }

  KernelSession session;
  LiveInteraction interaction{session};
  MappingData* const data = MappingData::Create(interaction);
};

}  // namespace

TEST_F(Mapping, StandsInTheOrderOfItsKeys) {
  for (const auto& [key, tag] : Entries{{5, 1}, {3, 2}, {5, 3}, {3, 4}}) data->AddEntry(key, tag, true);
  EXPECT_EQ((Entries{{3, 2}, {3, 4}, {5, 1}, {5, 3}}), Read());
  EXPECT_TRUE(data->RemoveEntry(1));
  EXPECT_FALSE(data->RemoveEntry(3));
  data->SetValidationFunction(&MappingData::ValidateUniqueKey);
  EXPECT_EQ(QOR::ResultTypeFailed, data->AddEntry(5, 9, true));
  EXPECT_EQ(QOR::ResultTypeSuccess, data->AddEntry(5, 9, false));
  EXPECT_EQ((Entries{{3, 2}, {5, 1}, {5, 3}, {5, 9}}), Read());
}

TEST_F(Mapping, FollowsWhatBecomesOfItsTags) {
  for (int tag = 11; tag <= 15; ++tag) data->AddEntry(tag - 10, tag, true);
  data->AddEntry(6, 15, true);  // one entity can have several keys
  int split[] = {11}, pieces[] = {11, 31}, merged[] = {12, 13}, survivor[] = {12}, dead[] = {14}, old[] = {15},
      replacement[] = {35};
  KYM_ENTITY_track_record_r_s records[] = {
      {.type = KYM::Track::Split, .oldCount = 1, .oldEntities = split, .newCount = 2, .newEntities = pieces},
      {.type = KYM::Track::Merged, .oldCount = 2, .oldEntities = merged, .newCount = 1, .newEntities = survivor},
      {.type = KYM::Track::Deleted, .oldCount = 1, .oldEntities = dead},
      {.type = KYM::Track::Replaced, .oldCount = 1, .oldEntities = old, .newCount = 1, .newEntities = replacement}};
  data->UpdateTagsFromTracking({.count = 4, .records = records});
  EXPECT_EQ((Entries{{1, 11}, {2, 12}, {3, 12}, {4, 14}, {5, 35}, {6, 35}}), Read());
}

TEST_F(Mapping, BindsPlanesToFacesThatLieInThem) {
  const int block = MakeBlock(), top = TopFace(block), wall = FaceAt(MakeCylinder(5, 10), {5, 0, 5});
  data->SetValidationFunction(&MappingData::ValidateLateBinding);
  const struct {
    int key, tag;
    QOR::ResultType expected;
  } cases[] = {{0, top, QOR::ResultTypeSuccess},     {0, top, QOR::ResultTypeRepeated},
               {0, wall, QOR::ResultTypeNotAllowed}, {0, block, QOR::ResultTypeNotFound},
               {top, top, QOR::ResultTypeNotFound},  {0, EdgeAt(block, {50, 0, 0}), QOR::ResultTypeNotAllowed}};
  for (const auto& c : cases) EXPECT_EQ(c.expected, data->AddEntry(c.key, c.tag, true)) << c.key << " " << c.tag;
}
