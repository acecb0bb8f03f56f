// Patterns among the holes that a host has found.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

#include "Hosted.h"
#include "LinearDrag.h"
#include "host/Features.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Geometry.h"
#include "host/slots/Pattern.h"
#include "host/slots/Selection.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

using Holes = std::vector<PlateShape::Hole>;

// Appends the holes counterclockwise from the angle start. Their place in the list matters, since
// patterns name their members by index. Six about (30, 30) with ring 15 begin at (45, 30), and the
// next is at (37.5, 42.99).
void AddRing(Holes& holes, int count, double x, double y, double ring, double radius, double start = 0) {
  for (int i = 0; i < count; ++i) {
    const double angle = start + 2 * std::numbers::pi * i / count;
    holes.push_back({x + ring * std::cos(angle), y + ring * std::sin(angle), radius});
  }
}

struct FindPatterns : testing::Test, Hosted {
  // Keeps the order in which the holes were found. The indices in a pattern point into the array
  // that this returns.
  Array<FeatureData> FindHoles(int body) {
    const int options = part.Call(slot::CreateFindGeometricHoleFeaturesOptions);
    Array<HoleFeatureData> holes;
    part.Call(slot::FindGeometricHoleFeatures, options, Array<int>{body}, holes);
    Array<FeatureData> features;
    for (const HoleFeatureData& hole : holes) features.Add(hole);
    return features;
  }

  // With alsoPatterns the found patterns may themselves be members of further ones, and count on
  // from the last hole.
  Array<PatternData> Find(const Array<FeatureData>& features, bool alsoPatterns = false) {
    const int options = part.Call(slot::CreateFindGeometricFeaturePatternsOptions);
    part.Call(slot::FindGeometricFeaturePatternsOptionsSetFindPatternsOfPatterns, options, alsoPatterns);
    Array<PatternData> patterns;
    const int count = part.Call(slot::FindGeometricFeaturePatterns, options, features, patterns);
    EXPECT_EQ(patterns.GetSize(), count);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return patterns;
  }
};

// A ring may start anywhere, so that only the number of its places is told.
std::string Read(const PatternData& pattern) {
  char text[160];
  // An index of -1 marks a place of the pattern where no hole was found.
  const int missing = static_cast<int>(std::ranges::count(pattern.indices, -1));
  if (pattern.type == PatternDataTypeCircular) {
    std::snprintf(text, sizeof text, "%s of %d about %.6g, %.6g%s", pattern.spacingType ? "circle" : "arc",
                  pattern.count, pattern.centre.x, pattern.centre.y, missing ? ", some missing" : "");
    return text;
  }
  std::snprintf(text, sizeof text, "%d x %d, %.6g and %.6g apart:", pattern.xCount, pattern.yCount, pattern.xSpacing,
                pattern.ySpacing);
  std::string all = text;
  // The indices come in the order of the places, and a gap stays visible as -1.
  for (const int index : pattern.indices) all += " " + std::to_string(index);
  return all;
}

// Patterns are joined in the order they were told, so comparing this text also checks that order.
std::string Read(const Array<PatternData>& patterns) {
  std::string all;
  for (const PatternData& pattern : patterns) all += Read(pattern) + "; ";
  return all;
}

void Move(int body, const BX_TRANSF_sf_s& move) {
  int transf = 0;
  EXPECT_EQ(0, BX_TRANSF_create(&move, &transf));
  EXPECT_EQ(0, BX_BODY_transform_2(body, transf, 0, nullptr, nullptr, nullptr));
}

void TurnAboutZ(int body, double angle, const Vec3& thenBy = {}) {
  const double c = std::cos(angle), s = std::sin(angle);
  // The shift is in the last column, so the body turns about the z axis of the world first and is
  // moved after that.
  Move(body, {{{c, -s, 0, thenBy.x}, {s, c, 0, thenBy.y}, {0, 0, 1, thenBy.z}, {0, 0, 0, 1}}});
}

}  // namespace

TEST_F(FindPatterns, TellsGridsRowsAndCircles) {
  // Holes 0 to 2 lie at y = 15 and 3 to 5 at y = 35. The expected "3 4 5 0 1 2" therefore starts
  // with the upper row. Leaving out the last hole empties the third place and gives "3 4 -1 0 1
  // 2".
  const Holes grid = {{20, 15, 4}, {45, 15, 4}, {70, 15, 4}, {20, 35, 4}, {45, 35, 4}, {70, 35, 4}};
  const Holes row = {{60, 30, 2}, {72, 30, 2}, {84, 30, 2}};
  // In one list the ring has the indices 0 to 5 and the row 6 to 8, in the other the row comes
  // first. The circle is told first in both. Its next hole along the row is 15 away, not 12, and
  // so does not lengthen the row.
  Holes ringFirst, rowFirst = row;
  AddRing(ringFirst, 6, 30, 30, 15, 2);
  AddRing(rowFirst, 6, 30, 30, 15, 2);
  ringFirst.insert(ringFirst.end(), row.begin(), row.end());
  const struct {
    const char* what;
    Holes holes;
    // An empty text means that no pattern may be told: two holes are too few, and holes of other
    // sizes do not count together. A square is told twice, as a grid and as a circle.
    const char* patterns;
  } cases[] = {
      {"grid", grid, "3 x 2, 25 and 20 apart: 3 4 5 0 1 2; "},
      {"grid with a gap", {grid.begin(), grid.end() - 1}, "3 x 2, 25 and 20 apart: 3 4 -1 0 1 2; "},
      {"ring, then row", ringFirst, "circle of 6 about 30, 30; 3 x 1, 12 and 0 apart: 6 7 8; "},
      {"row, then ring", rowFirst, "circle of 6 about 30, 30; 3 x 1, 12 and 0 apart: 0 1 2; "},
      {"square",
       {{30, 20, 4}, {50, 20, 4}, {30, 40, 4}, {50, 40, 4}},
       "2 x 2, 20 and 20 apart: 2 3 0 1; circle of 4 about 40, 30; "},
      {"two", {{30, 20, 4}, {50, 20, 4}}, ""},
      {"other sizes", {{20, 20, 4}, {40, 20, 3}, {60, 20, 4}, {80, 20, 3}}, ""},
      {"five by chance",
       {{10, 30, 0.01}, {10.05, 30, 0.01}, {10.1, 30.0000003, 0.01}, {90.0123, 7.1, 0.01}, {50, 50.00017, 0.01}},
       ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.patterns, Read(Find(FindHoles(MakePlate({.holes = c.holes}))))) << c.what;
  }
}

TEST_F(FindPatterns, TellsCirclesInsideEachOther) {
  PlateShape plate = {.x = 100, .y = 100};
  // Both rings have the same centre, so only their distances of 10 and 30 from it keep the 14
  // holes apart.
  AddRing(plate.holes, 6, 50, 50, 10, 2);
  AddRing(plate.holes, 8, 50, 50, 30, 2);
  EXPECT_EQ("circle of 6 about 50, 50; circle of 8 about 50, 50; ", Read(Find(FindHoles(MakePlate(plate)))));
}

// Of three holes only a round face in their middle tells that they stand on a circle.
TEST_F(FindPatterns, TellsCirclesRoundTheBoresOfSeveralPlates) {
  Array<FeatureData> holes;
  for (const double radius : {2, 3}) {
    // The bore of radius 6 in the middle of the ring is the round face that lets three holes count
    // as a circle. It is found as a hole, too, but belongs to no pattern.
    PlateShape plate = {.x = 50 + 10 * radius, .holes = {{30, 30, 6}}};
    AddRing(plate.holes, 3, 30, 30, 15, radius);
    const Array<FeatureData> found = FindHoles(MakePlate(plate));
    for (const FeatureData& hole : found) holes.Add(hole);
  }
  EXPECT_EQ("circle of 3 about 30, 30; circle of 3 about 30, 30; ", Read(Find(holes)));
}

TEST_F(FindPatterns, TellsPatternsOfPatterns) {
  PlateShape plate = {.x = 200};
  // Three rings of six take the indices 0 to 17. The rings themselves then count as 18, 19 and 20,
  // which is what the row of patterns below names.
  for (const double x : {40, 100, 160}) AddRing(plate.holes, 6, x, 30, 12, 2);
  const Array<FeatureData> holes = FindHoles(MakePlate(plate));
  EXPECT_EQ(3, Find(holes).GetSize());
  const Array<PatternData> patterns = Find(holes, true);
  ASSERT_EQ(4, patterns.GetSize());
  EXPECT_EQ("3 x 1, 60 and 0 apart: 18 19 20", Read(patterns[3]));
}

// Angles between neighbours are told by positions, which are less exact there.
TEST_F(FindPatterns, TellsSmallCirclesFarAway) {
  PlateShape plate = {.x = 60, .y = 20};
  for (const double x : {10, 30, 50}) AddRing(plate.holes, 40, x, 10, 4, 0.1);
  const int body = MakePlate(plate);
  // Neighbours are only about 0.63 apart, 2 * 4 * sin(pi / 40), while their coordinates go into
  // the thousands. The centres keep their distance of 20 whatever the turn.
  TurnAboutZ(body, 0.3, {10000, 7000, -3000});
  const Array<PatternData> patterns = Find(FindHoles(body), true);
  ASSERT_EQ(4, patterns.GetSize()) << Read(patterns);
  // Only the beginning of the text is compared, since the turned centres are no round numbers.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(0U, Read(patterns[i]).find("circle of 40 ")) << Read(patterns[i]);
  EXPECT_EQ("3 x 1, 20 and 0 apart: 120 121 122", Read(patterns[3]));
}

// Each hole has a small plate of its own, which faces the hub.
TEST_F(FindPatterns, TellsHolesRoundAHubFarAway) {
  constexpr int kCount = 40;
  Array<FeatureData> holes;
  for (int i = 0; i < kCount; ++i) {
    const int plate = MakePlate({.x = 0.4, .y = 0.4, .z = 0.1, .holes = {{0.2, 0.2, 0.05}}});
    const double angle = 2 * std::numbers::pi * i / kCount, c = std::cos(angle), s = std::sin(angle);
    // Lays the plate's z axis along the radius and its y axis upwards. The terms with 0.2 cancel
    // the hole's place on its plate: (0.2, 0.2, 0) comes to (10000 + 3c, 7000 + 3s, 0.2), so the
    // hole is 3 from the hub.
    Move(plate, {{{-s, 0, c, 10000 + 3 * c + 0.2 * s}, {c, 0, s, 7000 + 3 * s - 0.2 * c}, {0, 1, 0, 0}, {0, 0, 0, 1}}});
    for (const FeatureData& hole : FindHoles(plate)) holes.Add(hole);
  }
  const Array<PatternData> patterns = Find(holes);
  ASSERT_EQ(1, patterns.GetSize()) << Read(patterns);
  EXPECT_EQ("circle of 40 about 10000, 7000", Read(patterns[0]));
  EXPECT_EQ(PatternShapeCircularRadial, patterns[0].shape);
}

// What a search has told can be laid out as it stands, and then the holes move together.
TEST_F(FindPatterns, TellsWhatAHostCanMakeLast) {
  for (const double angle : {0.0, std::numbers::pi / 6}) {
    SCOPED_TRACE(angle);
    // Takes a place on the plate as it was made to where it is after the turn, at height 10 within
    // the holes.
    const auto turn = [angle](double x, double y) {
      return Vec3{x * std::cos(angle) - y * std::sin(angle), x * std::sin(angle) + y * std::cos(angle), 10};
    };
    const int plate = MakePlate({.holes = {{20, 15, 4}, {45, 15, 4}, {70, 15, 4}, {20, 35, 4}, {45, 35, 4}}});
    TurnAboutZ(plate, angle);
    const Array<FeatureData> holes = FindHoles(plate);
    const Array<PatternData> patterns = Find(holes);
    ASSERT_EQ(1, patterns.GetSize());
    const PatternData& grid = patterns[0];

    Array<Array<int>> walls;
    for (const int index : grid.indices) {
      // An empty place still gets a list of its own. Without it the walls behind the gap would
      // move up and no longer fit the counts of the grid.
      walls.Add({});
      if (index >= 0) walls[walls.GetSize() - 1] = {part.Call(slot::CreateReference, holes[index].faces[0], 0)};
    }
    const auto refer = [&](const Direction& direction) {
      return part.Call(slot::CreateReference, part.Call(slot::CreateLine, LineData{{0, 0, 0}, direction}), 0);
    };
    ASSERT_NE(0, part.Call(slot::CreateRectangularPattern, walls, grid.xCount, grid.yCount, grid.xSpacing,
                           grid.ySpacing, refer(grid.xDirection), refer(grid.yDirection)))
        << part.Result();
    // Only one hole is selected. That the other four move, too, is what the pattern has to bring
    // about.
    part.Call(slot::AddSelectedReference, walls[0][0]);
    // The difference cancels the height of 10 and leaves (2, 3) turned like the plate.
    const Vec3 way = turn(2, 3) - turn(0, 0);
    ASSERT_TRUE(StartLinearDrag(part, way)) << part.Result();
    ASSERT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, way));
    for (const Vec3& hole : {Vec3{22, 18}, {47, 18}, {72, 18}, {22, 38}, {47, 38}}) {
      // The radius is 4, so this looks for the wall of each hole at its new place, 2 and 3 further
      // on.
      EXPECT_NE(0, FaceAt(plate, turn(hole.x + 4, hole.y))) << hole.x << ", " << hole.y;
    }
    // Both rounds use the same part, so operation and selection are cleared before the next plate.
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    part.Call(slot::ClearSelections);
  }
}
