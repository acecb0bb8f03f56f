#include "features/holes/SlotdogFinder.h"

#include <gtest/gtest.h>

#include <cmath>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/UnitAccess.h"
#include "kernel/bx.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A slot through a plate 100 x 60, with the centres of its ends at (30, 30) and (70, 30). A window may cut both sides
// in two: each then has a piece at the front and one at the back.
struct SlottedPlate {
  int body, left, right, upper, lower;

  SlottedPlate(double leftRadius, double rightRadius) {
    const double slope = (leftRadius - rightRadius) / 40, rise = std::sqrt(1 - slope * slope);
    const auto corner = [&](double x, double radius, int side, int turn) {
      return ProfileCorner{x + radius * slope, 30 + side * radius * rise, turn, x, 30};
    };
    body = MakeRoundedProfile({{0, 0}, {100, 0}, {100, 60}, {0, 60}}, 20,
                              {{corner(30, leftRadius, 1, 0), corner(70, rightRadius, 1, -1),
                                corner(70, rightRadius, -1, 0), corner(30, leftRadius, -1, -1)}});
    left = FaceAt(body, {30 - leftRadius, 10, 30});
    right = FaceAt(body, {70 + rightRadius, 10, 30});
    const double middle = (leftRadius + rightRadius) / 2;
    upper = FaceAt(body, {50 + middle * slope, 10, 30 + middle * rise});
    lower = FaceAt(body, {50 + middle * slope, 10, 30 - middle * rise});
  }
};

}  // namespace

TEST(SlotdogFinder, KnowsASlotFromEachOfItsFaces) {
  const LiveInteraction interaction;
  const SlottedPlate tapered(10, 6), even(5, 5);
  SlotdogFinder finder(*interaction.get());
  const struct {
    const SlottedPlate& plate;
    bool hasParallelSides;
  } cases[] = {{tapered, false}, {even, true}};
  int index = 0;
  for (const auto& [plate, hasParallelSides] : cases) {
    for (const int face : {plate.left, plate.upper, plate.right, plate.lower}) {
      const std::vector<Slotdog> slots = finder.FindSlotdogs(face);
      ASSERT_EQ(1U, slots.size()) << face;
      EXPECT_EQ(index, slots[0].GetIndex());
      EXPECT_TRUE(slots[0].TestIsFaceAxialEnd(plate.left) && slots[0].TestIsFaceAxialEnd(plate.right));
      EXPECT_TRUE(slots[0].TestIsFaceConnector(plate.upper) && slots[0].TestIsFaceConnector(plate.lower));
      EXPECT_EQ(4U, slots[0].GetTangentEdges().size());
      EXPECT_EQ(hasParallelSides, slots[0].AreSidesParallel());
    }
    EXPECT_TRUE(finder.FindSlotdogs(FaceAt(plate.body, {0, 10, 30})).empty());
    ++index;
  }
}

// A side in two pieces, one before the other: both run from end to end.
TEST(SlotdogFinder, TakesAllPiecesOfASide) {
  const LiveInteraction interaction;
  const SlottedPlate plate(5, 5);
  double u[2], v[2];
  for (const int i : {0, 1}) {
    ASSERT_TRUE(interaction->GetBXUtils().EntityParameteriseVector(plate.upper, {50, 5.0 * (i + 1), 35}, &u[i], &v[i]));
  }
  const bool isAlongU = std::abs(u[1] - u[0]) > 1;
  ASSERT_TRUE(interaction->GetBXUtils().FaceSplitAtParam(
      plate.upper, isAlongU ? u[1] : v[1], isAlongU ? BX::ParamDirection::U : BX::ParamDirection::V, nullptr, nullptr));
  const int front = FaceAt(plate.body, {50, 5, 35}), back = FaceAt(plate.body, {50, 15, 35});
  ASSERT_NE(front, back);
  std::vector<std::vector<int>> slots;
  for (const int face : {plate.left, front, back, plate.lower}) {
    ASSERT_EQ(1, UnitAccess::IdentifySlotdogs(interaction->GetTag(), face, slots)) << face;
    EXPECT_EQ(5U, slots.back().size()) << face;
  }
  EXPECT_EQ(4U, slots.size());
}

// The smaller one is smooth between two planes, but those run on into the larger one. No slots are looked for here.
TEST(SlotdogFinder, TakesNoEndForABlend) {
  const LiveInteraction interaction;
  const SlottedPlate plate(10, 6);
  std::vector<int> blends;
  interaction->FaceIdentifyBlendsForAPI(nullptr, {plate.left, plate.right}, QOR::BlendIdentifyTypeBlends, nullptr,
                                        &blends, nullptr);
  EXPECT_TRUE(blends.empty());
}
