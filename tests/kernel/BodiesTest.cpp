#include "support/KernelTest.h"

namespace {

using TestBodies = KernelTest;

constexpr double kPi = kernel::kPi;

TEST_F(TestBodies, ShowWhatTheyAreMadeOf) {
  EXPECT_EQ(R"(solid
e0 ring 5 about (0 0 1) at (0 0 0)
e1 ring 5 about (0 0 1) at (0 0 8)
f0 cylinder 5 about (0 0 1) at (0 0 0) outwards [+e0] [-e1]
f1 plane (0 0 -1) at (0 0 0) [-e0]
f2 plane (0 0 1) at (0 0 8) [+e1]
)",
            Dump(MakeCylinder(5, 8)));
}

TEST_F(TestBodies, HaveTheirVolume) {
  const struct {
    const char* what;
    int body;
    double volume;
  } cases[] = {
      {"block", MakeBlock(100, 60, 20), 100 * 60 * 20},
      {"cylinder", MakeCylinder(5, 8), kPi * 25 * 8},
      {"fillet", MakeFilletBlock(4), 100 * 60 * 20 - (16 - kPi * 4) * 60},
      {"chamfer", MakeChamferBlock(4), 100 * 60 * 20 - 8 * 60},
      {"plate",
       MakePlate({.holes = {{20, 20, 5}, {50, 30, 3}},
                  .roundBosses = {{80, 40, 6, 7}},
                  .pockets = {{50, 50, 20, 8, 5}},
                  .bosses = {{80, 15, 10, 12, 4}}}),
       120000 - kPi * 34 * 20 + kPi * 36 * 7 - 20 * 8 * 5 + 10 * 12 * 4},
      {"perforated", MakePerforatedPlate(100), 1e7 - 100 * kPi * 4 * 10},
  };
  for (const auto& c : cases) EXPECT_NEAR(c.volume, Volume(c.body), 1e-9 * c.volume) << c.what;
}

}  // namespace
