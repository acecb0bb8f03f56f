/*
 * Copies faces of a plate into sheets of their own: one offset with its hole closed and the plate
 * untouched, one joined from several faces with a map from plate entities to copies.
 */
#include "modelling/ReplacementGenerator.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "support/Interaction.h"

using VOVERAD019::QORBody;
using VOVERAD019::ReplacementGenerator;

namespace {

class ReplacementGeneratorTest : public testing::Test {
 protected:
  std::size_t CountBodies() { return QORBody::GetSessionMainBodies(QOR::kNewestVersion).size(); }

  LiveInteraction interaction_;
  const int plate_ = MakePlate({.holes = {{30, 30, 5}}});
  const int top_ = TopFace(plate_), bottom_ = FaceAt(plate_, {80, 30, 0}), side_ = FaceAt(plate_, {100, 30, 10});
  ReplacementGenerator generator_{interaction_};
};

}  // namespace

TEST_F(ReplacementGeneratorTest, OffsetsACopyOfAFaceWithoutItsHoles) {
  const std::string before = Dump(plate_);
  int face = 0;
  const QORBody sheet = generator_.CreateOffsetSheetBody(top_, 3, QOR::StepFaceOff, face);
  ASSERT_TRUE(sheet.IsNotNull());
  // The point lies over the middle of the hole at 20 + 3 = 23, so a face is found there only if
  // the hole is gone.
  EXPECT_EQ(face, FaceAt(sheet.tag(), {30, 30, 23}));
  EXPECT_EQ(before, Dump(plate_));
}

TEST_F(ReplacementGeneratorTest, MakesOneSheetOrNone) {
  std::map<int, int> entities;
  const QORBody sheet = generator_.CreateSheetBodyAndMapping({top_, side_}, entities);
  EXPECT_EQ(sheet, QORBody::QORBodyOfEntity(entities.at(top_)));
  EXPECT_EQ(2u + 8, entities.size());  // the ring, and 7 of two rectangles
  EXPECT_EQ(2u, CountBodies());
  // Top and bottom share no edge, so they cannot make one sheet, and no half-made body may stay
  // behind.
  EXPECT_FALSE(generator_.CreateSheetBodyAndMapping({top_, bottom_}, entities).IsNotNull());
  EXPECT_TRUE(entities.empty());
  EXPECT_EQ(2u, CountBodies());
}
