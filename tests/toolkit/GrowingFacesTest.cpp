/*
 * Moves a single face so far that it reaches or passes others, under two settings of growingFaces,
 * and judges the outcome by volume. Each table row builds a new body, finds the face by a point on
 * it and shifts it, so no row depends on another. With None a move is either refused or can be
 * taken back to an equal dump; with Fixed the face that was passed takes over, and the volume is
 * that of a plain block.
 */
#include "Changing.h"

namespace {

class GrowingFaces : public KernelTest {};

// When none may grow, what a face passes turns over, and the way back restores the body.
TEST_F(GrowingFaces, NoneLeavesANotch) {
  // The wall at x = 65 moved by -35 stands at 30, which is 5 past the opposite wall at 35. The
  // pocket took 8 * 20 * 30 before and takes 8 * 20 * 5 after, so the body gains 8 * 20 * 25.
  const auto pocket = [] { return MakePlate({.holes = {{10, 30, 5}}, .pockets = {{50, 30, 30, 20, 8}}}); };
  const auto rib = [] { return MakePlate({.roundBosses = {{90, 30, 5, 3}}, .bosses = {{50, 30, 30, 20, 8}}}); };
  // The slot lies between x = 40 and 60. The side at x = 100 moved by -50 would end at 50, in the
  // middle of the gap, and that is refused.
  const auto slot = [] {
    return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 10}, {40, 10}, {40, 20}, {0, 20}});
  };
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}}); };
  const auto block = [] { return MakeBlock(); };
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    double x, z;
    double growth;  // of the volume; 0: refused
  } cases[] = {
      {"pocket wall past the one across", pocket, {65, 30, 16}, -35, 0, 8 * 20 * (30 - 5)},
      {"pocket wall just past it", pocket, {65, 30, 16}, -30.0001, 0, 8 * 20 * (30 - 0.0001)},
      {"pocket wall into a hole", pocket, {65, 30, 16}, -52, 0, 0},
      {"pocket wall onto the one across", pocket, {65, 30, 16}, -30, 0, 0},
      {"side of a rib past the one across", rib, {65, 30, 24}, -35, 0, -8 * 20 * (30 - 5)},
      {"wall of a slot past the one across", slot, {60, 30, 15}, -25, 0, 600 * (20 - 5)},
      {"floor of a slot above the top", slot, {50, 30, 10}, 0, 15, 60 * 20 * 15},
      {"top beside a pocket below its floor", pocket, {5, 5, 20}, 0, -10, -60000 + 600 * 10 + 25 * kernel::kPi * 10},
      {"tread above the top", step, {80, 30, 10}, 0, 15, 60 * 40 * 15},
      {"riser beyond the end", step, {60, 30, 15}, 50, 0, 600 * 50},
      {"side into a slot", slot, {100, 30, 5}, -50, 0, 0},
      {"top below the bottom", block, {50, 30, 20}, 0, -30, 0},
  };
  KYM_FACE_change_o_s options;
  options.growingFaces = KYM::GrowingFaces::None;
  for (const auto& c : cases) {
    // The face is looked up before the move, since its point is on it only then. The same number
    // serves for the way back.
    const int body = c.make(), face = FaceAt(body, c.face);
    const std::string before = Dump(body);
    const double volume = Volume(body);
    EXPECT_EQ(c.growth == 0 ? KYM::Error::Clash : 0, Change({{face, Moved(c.x, 0, c.z)}}, nullptr, &options)) << c.what;
    EXPECT_NEAR(volume + c.growth, Volume(body), 1e-6) << c.what;
    if (c.growth != 0) {
      // The face has to keep its number in the new place, although its material now lies on the
      // other side.
      EXPECT_EQ(face, FaceAt(body, c.face + Vec3{c.x, 0, c.z})) << c.what;
      EXPECT_EQ(0, Change({{face, Moved(-c.x, 0, -c.z)}}, nullptr, &options)) << c.what;
    }
    // This holds for both kinds of row: a refused change must leave nothing behind, and an
    // accepted one has been taken back above.
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// A face is moved past another one, which grows over it: the other half of a step's top, the end of a pad on a plate,
// or the floor of a pocket.
TEST_F(GrowingFaces, FixedLeavesTheOtherFace) {
  KYM_FACE_change_o_s options;
  options.growingFaces = KYM::GrowingFaces::Fixed;
  const auto step = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 10}, {60, 10}, {60, 20}, {0, 20}}); };
  const auto pad = [] { return MakePlate({.bosses = {{50, 30, 30, 20, 6}}}); };
  const auto pocket = [] { return MakePlate({.pockets = {{50, 30, 30, 20, 6}}}); };
  const struct {
    std::function<int()> make;
    Vec3 face;
    double way, height;
  } cases[] = {{step, {80, 30, 10}, 15, 20},
               {step, {30, 30, 20}, -15, 10},
               {pad, {5, 5, 20}, 9, 26},
               {pocket, {5, 5, 20}, -9, 14}};
  // The height is that of the face left standing. The lower tread at 10 goes up by 15 to 25 and
  // passes the upper one at 20, so the block ends at 20 and not at 25.
  for (const auto& c : cases) {
    const int body = c.make();
    EXPECT_EQ(0, Change({{FaceAt(body, c.face), Moved(0, 0, c.way)}}, nullptr, &options)) << c.height;
    EXPECT_NEAR(100 * 60 * c.height, Volume(body), 1e-6) << c.height;
  }
}

// What stands on a fixed face, or is sunk into it, is gone once its end has come past that.
TEST_F(GrowingFaces, FixedClosesOverWhatHasPassedIt) {
  KYM_FACE_change_o_s options;
  options.growingFaces = KYM::GrowingFaces::Fixed;
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    double way;
  } cases[] = {
      {"top of a boss below its plate",
       [] {
         return MakePlate({.bosses = {{50, 30, 30, 20, 8}}});
       },
       {50, 30, 28},
       -12},
      {"top of a pin",
       [] {
         return MakePlate({.roundBosses = {{50, 30, 10, 8}}});
       },
       {50, 30, 28},
       -12},
      {"floor of a pocket above it",
       [] {
         return MakePlate({.pockets = {{50, 30, 30, 20, 8}}});
       },
       {50, 30, 12},
       12},
  };
  // The top of the boss at 28 comes down by 12 to 16, below the plate's top at 20. Nothing may be
  // left but the full plate of 100 * 60 * 20.
  for (const auto& c : cases) {
    const int body = c.make();
    EXPECT_EQ(0, Change({{FaceAt(body, c.face), Moved(0, 0, c.way)}}, nullptr, &options)) << c.what;
    EXPECT_NEAR(120000, Volume(body), 1e-6) << c.what;
  }
}

}  // namespace
