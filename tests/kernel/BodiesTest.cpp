/*
 * Builds solids, from simple blocks to ones with free-form tops, and compares them with what is
 * known beforehand: a text dump, a volume worked out by hand, or a check that reports no faults.
 * Ordinary shapes come from ready-made helpers. The spline tests put their bodies together face by
 * face with NetBuilder, where neighbouring faces must walk a shared edge in opposite directions.
 */
#include <numeric>

#include "kernel/geometry/Transform.h"
#include "support/KernelTest.h"

namespace {

using TestBodies = KernelTest;

constexpr double kPi = kernel::kPi;

TEST_F(TestBodies, ShowWhatTheyAreMadeOf) {
  // The signs tell the direction in which a face walks an edge. Each ring shows up once with plus
  // and once with minus, as a closed solid requires.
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
  // The fillet removes a 4 by 4 square less a quarter circle, 16 - 4 pi, along 60; the chamfer
  // removes half that square, 8. The plate's holes of radius 5 and 3 add up to 34 pi, through a
  // thickness of 20.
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

// A block with a spline for its top, bent within straight rims. What lies under each pole is its height times its share
// of the plan.
TEST_F(TestBodies, HaveTheVolumeUnderASpline) {
  for (const int degree : {1, 2, 3}) {
    constexpr int kSpans = 5;
    constexpr double kSize = 100;
    // The end knots stand degree + 1 times, so the surface reaches its outermost poles. Degree 2
    // gives 0, 0, 0, 20, 40 and so on.
    kernel::Knots knots{degree, std::vector<double>(degree, 0.0)};
    for (int i = 0; i <= kSpans; ++i) knots.values.push_back(kSize * i / kSpans);
    knots.values.insert(knots.values.end(), degree, kSize);
    // Poles set at the mean of their inner knots make x and y equal to the surface parameters, so
    // the top is a plain height over the plan. For degree 2, pole 1 stands at (0 + 20) / 2 = 10.
    const auto placeOf = [&](int pole) {
      return std::accumulate(&knots.values[pole + 1], &knots.values[pole + 1 + degree], 0.0) / degree;
    };
    // This is the integral of the pole's basis function: for degree 2, pole 1 has (40 - 0) / 3.
    const auto shareOf = [&](int pole) {
      return (knots.values[pole + 1 + degree] - knots.values[pole]) / (degree + 1);
    };
    std::vector<kernel::Pole> poles;
    double volume = 0;
    for (int i = 0; i < knots.Poles(); ++i)
      for (int j = 0; j < knots.Poles(); ++j) {
        // Rim poles stay at height 20, so the border of the spline fits the straight top edges of
        // the walls.
        const bool isRim = i == 0 || j == 0 || i == knots.Poles() - 1 || j == knots.Poles() - 1;
        poles.push_back({placeOf(i), placeOf(j), isRim ? 20.0 : 20 + 8 * std::sin(i * j)});
        volume += poles.back().z * shareOf(i) * shareOf(j);
      }

    NetBuilder builder(BX::BodyType::Solid);
    const Vec3 low[] = {{0, 0, 0}, {kSize, 0, 0}, {kSize, kSize, 0}, {0, kSize, 0}}, up{0, 0, 20};
    builder.Polygon(std::array{low[3], low[2], low[1], low[0]});
    NetBuilder::Fins rim;
    for (int i = 0; i < 4; ++i) {
      const Vec3 &a = low[i], &b = low[(i + 1) % 4];
      builder.Polygon(std::array{a, b, b + up, a + up});
      // The wall walks this edge from b + up to a + up, so the top takes it the other way.
      rim.push_back(builder.Straight(a + up, b + up));
    }
    builder.Face(kernel::MakeBSurface(knots, knots, poles), true, {rim});
    EXPECT_NEAR(volume, Volume(builder.Commit()), 1e-9 * volume) << "degree " << degree;
  }
}

// Whether a place lies in such a face is told by a line through it, which may lead to a corner of a hole.
TEST_F(TestBodies, HaveFreeFormFacesWithHolesInLine) {
  const Vec3 up{0, 0, 20};
  for (int i = 0; i < 8; ++i) {
    const double x = 50 + 0.7 * i;
    // The holes run clockwise, against the outer outline, which turns their walls towards the
    // hole. The small square lies in the notch right above the corner (x, 20), so a line through
    // it can hit that corner.
    const std::vector<std::vector<Vec3>> outlines = {
        {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}},
        {{30, 50, 0}, {35, 50, 0}, {x, 20, 0}, {65, 50, 0}, {70, 50, 0}, {70, 10, 0}, {30, 10, 0}},
        {{x - 2, 42, 0}, {x + 2, 42, 0}, {x + 2, 38, 0}, {x - 2, 38, 0}}};
    NetBuilder builder(BX::BodyType::Solid);
    for (const double side : {35.0, 65.0}) builder.Straight(Vec3{side, 50, 20}, Vec3{x, 20, 20});  // end in the corner
    std::vector<NetBuilder::Fins> low, high;
    for (const std::vector<Vec3>& outline : outlines) {
      NetBuilder::Fins above, below;
      for (std::size_t k = 0; k < outline.size(); ++k) {
        const Vec3 &a = outline[k], &b = outline[(k + 1) % outline.size()];
        builder.Polygon(std::array{a, b, b + up, a + up});
        above.push_back(builder.Straight(a + up, b + up));
        // Inserting reversed edges at the front walks the whole loop backwards, as the
        // downward-facing bottom needs.
        below.insert(below.begin(), builder.Straight(b, a));
      }
      high.push_back(above), low.push_back(below);
    }
    builder.Face(kernel::MakePlane(kernel::Frame({}, {0, 0, -1})), true, low);
    const std::vector<kernel::Pole> poles = {{-9, -9, 20}, {-9, 99, 20}, {109, -9, 20}, {109, 99, 20}};
    builder.Face(kernel::MakeBSurface({1, {-9, -9, 109, 109}}, {1, {-9, -9, 99, 99}}, poles), true, high);
    int faults = 0;
    EXPECT_EQ(0, BX_BODY_check(builder.Commit(), nullptr, &faults, nullptr));
    EXPECT_EQ(0, faults) << x;
  }
}

TEST_F(TestBodies, AreSoundHoweverThinTheyAre) {
  const int leaf = MakeBlock(100, 60, 5e-4);
  // Scaling leaves a thickness of 5e-7.
  MoveBody(leaf, kernel::Transform::Scaling(1e-3, {}));
  int faults = 0;
  EXPECT_EQ(0, BX_BODY_check(leaf, nullptr, &faults, nullptr));
  EXPECT_EQ(0, faults);
}

}  // namespace
