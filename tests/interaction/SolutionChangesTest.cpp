/*
 * Covers the record of what a solve did to entities: transforms, blend sizes and torus radii, kept
 * by tag. The first tests fill a SolutionChangeData directly and read it back, to show how
 * repeated changes combine and how records follow new tags. The later ones store it in an
 * interaction, where it rolls with the marks, and let a geometry change write into it while a
 * torus is replaced.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Xform.h"
#include "solver/SolutionChangeDataRollable.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

KernelMatrix Shift(double x, double y, double z) { return Xform(Rot(), Vec{x, y, z}).ToKernelTransform(); }

}  // namespace

TEST(SolutionChanges, AddUpOnWish) {
  SolutionChangeData changes;
  KernelMatrix transform;
  changes.AddEntityTransform(7, Shift(1, 0, 0));
  changes.AddEntityTransform(7, Shift(0, 2, 0));
  ASSERT_TRUE(changes.IsEntityTransformed(7, &transform));
  EXPECT_EQ(Shift(0, 2, 0), transform) << "the last one";
  // Switching over keeps what is recorded: the next shift (1, 0, 0) is added to the stored (0, 2,
  // 0), which gives (1, 2, 0).
  changes.SetAccumulate(true);
  changes.AddEntityTransform(7, Shift(1, 0, 0));
  ASSERT_TRUE(changes.IsEntityTransformed(7, &transform));
  EXPECT_EQ(Shift(1, 2, 0), transform);
  EXPECT_FALSE(changes.IsEntityReblended(7));

  SolutionChangeData::EntityChangeData blend;
  // The old radius is 5 and the change 2, so the radius that is read back is 7.
  blend.SetReblend(5, 2);
  changes.AddEntityChange(9, blend);
  double radius = 0;
  EXPECT_TRUE(changes.IsEntityReblended(9, &radius));
  EXPECT_EQ(7, radius);
}

TEST(SolutionChanges, AreOfSeveralKinds) {
  SolutionChangeData changes;
  changes.AddEntityTransform(7, Shift(1, 0, 0));
  // Even without accumulating, a change of another kind does not replace the transform of the same
  // entity.
  changes.AddEntityMajorRadiusChange(7, 2);
  EXPECT_TRUE(changes.IsEntityTransformed(7));
  EXPECT_TRUE(changes.IsEntityMajorRadiusChanged(7));
}

TEST(SolutionChanges, TellMovesInTheirOrder) {
  SolutionChangeData changes;
  changes.SetAccumulate(true);
  // A turn is needed because shifts add up to the same in either order. Shifted first, the origin
  // is then turned off the x axis; turned first, it stays put and ends at (1, 0, 0).
  const Xform turn(Rot(GetZAxisDir(), 1), Vec());
  changes.AddEntityTransform(7, Shift(1, 0, 0));
  changes.AddEntityTransform(7, turn.ToKernelTransform());
  KernelMatrix transform;
  ASSERT_TRUE(changes.IsEntityTransformed(7, &transform));
  EXPECT_EQ(Xform(turn, Xform(Shift(1, 0, 0))).ToKernelTransform(), transform);
}

TEST(SolutionChanges, FollowNewTags) {
  SolutionChangeData changes;
  SolutionChangeData::EntityChangeData blend;
  blend.SetReblend(5, 2);
  changes.AddEntityChange(10, blend);
  changes.AddEntityTransform(11, Shift(1, 0, 0));
  changes.AddEntityTransform(21, Shift(0, 0, 3));
  // Tag 20 is free, so the blend of 10 moves there. Tag 21 has a record already, so the one of 11
  // is dropped and its old tag is gone as well.
  changes.ReplaceEntityTags({{10, 20}, {11, 21}});

  std::vector<int> entities;
  changes.GetChangedEntities(entities);
  EXPECT_EQ((std::vector<int>{20, 21}), entities);
  double radius = 0;
  EXPECT_TRUE(changes.IsEntityReblended(20, &radius));
  EXPECT_EQ(7, radius) << "the old size comes along";
  KernelMatrix transform;
  EXPECT_TRUE(changes.IsEntityTransformed(21, &transform));
  EXPECT_EQ(Shift(0, 0, 3), transform) << "a record that is there stays";
}

TEST(SolutionChanges, RollWithTheInteraction) {
  const LiveInteraction interaction;
  const int mark = interaction->CreateMark();
  SolutionChangeData changes, copy;
  EXPECT_FALSE(interaction->GetCopyOfCachedSolutionChangeData(copy)) << "nothing has been solved";
  changes.AddEntityTransform(7, Shift(1, 0, 0));
  // Stored after the mark, so that rolling to the mark takes it away again. An empty record then
  // makes GetCopyOfCachedSolutionChangeData return false, as before the first solve.
  interaction->SetCachedSolutionChangeData(changes);
  EXPECT_FALSE(interaction->GetCachedSolutionChangeData().IsEmpty());
  EXPECT_TRUE(interaction->GetCopyOfCachedSolutionChangeData(copy));
  interaction->RollToMark(mark);
  EXPECT_TRUE(interaction->GetCachedSolutionChangeData().IsEmpty());
  EXPECT_FALSE(interaction->GetCopyOfCachedSolutionChangeData(copy));
}

TEST(SolutionChanges, ATorusIsMadeAnew) {
  const LiveInteraction interaction;
  BXUtils kernel;
  const Vec centre{1, 2, 3};
  const double radius = 10;
  const double minorRadius = 2;
  const int torus =
      kernel.GeometryCreate(EntityClass::Torus, 0, nullptr, &centre, &GetZAxisDir(), &radius, nullptr, &minorRadius);
  ASSERT_NE(0, torus);
  // Each case gives the radii expected of the new torus; a radius of 0 means that none may be
  // made, since a torus has no half angle.
  const struct {
    int kind;
    QOR::SolutionDataMode mode;
    double radius, minorRadius;
  } cases[] = {
      {GeometryChangeForUpdate::HalfAngleChanged, QOR::SolutionDataModeOn, 0, 0},
      {GeometryChangeForUpdate::RadiusChanged, QOR::SolutionDataModeOn, 11.5, 2},
      {GeometryChangeForUpdate::RadiusChanged, QOR::SolutionDataModeOff, 11.5, 2},
      {GeometryChangeForUpdate::MinorRadiusChanged, QOR::SolutionDataModeOn, 10, 1.5},
  };
  for (const auto& c : cases) {
    interaction->SetSolutionDataMode(c.mode);
    GeometryChangeForUpdate change;
    change.SetChange(c.kind);
    // Both differences are set in each case, but only the one that the kind names may count:
    // RadiusChanged gives 10 + 1.5 and leaves the minor radius at 2.
    change.SetRadius(1.5);
    change.SetRadiusMinor(-0.5);
    SolutionChangeData changes;
    const int made = GeometryChangeForUpdate::ApplyToTorus(nullptr, *interaction, changes, change, torus);
    ASSERT_EQ(c.radius != 0, made != 0) << c.kind;
    // With the mode off the torus is still made, but nothing is recorded. What is recorded stands
    // under the tag of the old torus, not the new one.
    const bool isRecorded = made && c.mode == QOR::SolutionDataModeOn;
    EXPECT_EQ(isRecorded && c.radius != radius, changes.IsEntityMajorRadiusChanged(torus)) << c.kind;
    EXPECT_EQ(isRecorded && c.minorRadius != minorRadius, changes.IsEntityMinorRadiusChanged(torus)) << c.kind;
    if (!made) continue;
    GeometryDefinition shape;
    EXPECT_EQ(EntityClass::Torus, kernel.EntityGetGeometryDefinition(made, shape));
    EXPECT_DOUBLE_EQ(c.radius, shape.radius);
    EXPECT_DOUBLE_EQ(c.minorRadius, shape.minorRadius);
  }
}
