/*
 * Builds pairs of geometries in memory and checks in what they agree. The flags of a comparison
 * become a short string of letters, so a table row can state its whole result at once. Other tests
 * check the codes for lying on a plane or an axis, shapes with and without their size, and how
 * lists of senses are sorted around a seed.
 */
#include "relations/finder/GeometryComparison.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "host/Enums.h"
#include "relations/finder/IndexVectorDistanceLessThan.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

using Data = GeometryData;

const Dir x{1, 0, 0};
const Dir z{0, 0, 1};

// A letter for each thing that holds: identical, axis, plane, centre, parallel, size, point.
std::string Told(const GeometryComparison& c) {
  // The letters come out in the order of this table, so an expected string has to keep it: "apcdo"
  // can match, "pacdo" cannot.
  std::string told;
  const std::pair<char, bool> flags[] = {{'i', c.isIdentical},   {'a', c.hasSameAxis}, {'p', c.hasSamePlane},
                                         {'c', c.hasSameCentre}, {'d', c.isParallel},  {'s', c.hasSameSize},
                                         {'o', c.hasSamePoint}};
  for (const auto& [letter, holds] : flags)
    if (holds) told += letter;
  return told;
}

TEST(GeometryComparison, TellsInWhatTwoGeometriesAgree) {
  const struct {
    const char* what;
    // A cone is given by its radius at a position. With half angle 0.5, tan(0.5) at height 1 and 2
    // * tan(0.5) at height 2 both put the tip at the origin, so they are one cone. Tip to tip, the
    // other cone opens downwards, which costs the letter i.
    Data a, b;
    const char* expected;
  } cases[] = {
      {"one plane, looking both ways", Data::CreatePlane({1, 2, 5}, z), Data::CreatePlane({7, 0, 5}, -z), "ipd"},
      {"a plane higher by little", Data::CreatePlane({0, 0, 5}, z), Data::CreatePlane({0, 0, 5.0001}, z), "d"},
      {"cylinders of two sizes", Data::CreateCylinder({0, 0, 0}, z, 2), Data::CreateCylinder({0, 0, 9}, -z, 3), "ad"},
      {"cylinders side by side", Data::CreateCylinder({0, 0, 0}, z, 2), Data::CreateCylinder({9, 0, 0}, z, 2), "d"},
      {"cylinder and cone", Data::CreateCylinder({0, 0, 0}, z, 2), Data::CreateCone({0, 0, 0}, z, 2, 0.5), ""},
      {"cones tip to tip", Data::CreateCone({0, 0, 1}, z, std::tan(0.5), 0.5),
       Data::CreateCone({0, 0, -1}, -z, std::tan(0.5), 0.5), "ads"},
      {"one cone, read at two heights", Data::CreateCone({0, 0, 1}, z, std::tan(0.5), 0.5),
       Data::CreateCone({0, 0, 2}, z, 2 * std::tan(0.5), 0.5), "iads"},
      {"spheres of two sizes", Data::CreateSphere({1, 1, 1}, z, 2), Data::CreateSphere({1, 1, 1}, x, 3), "c"},
      {"one line", Data::CreateLine({0, 0, 0}, z), Data::CreateLine({0, 0, 7}, -z), "iad"},
      {"one point", Data::CreatePoint({1, 2, 3}), Data::CreatePoint({1, 2, 3}), "ico"},
      {"circles of two sizes", Data::CreateCircle({0, 0, 1}, z, 2), Data::CreateCircle({0, 0, 1}, z, 3), "apcdo"},
      {"circles across", Data::CreateCircle({0, 0, 1}, z, 2), Data::CreateCircle({0, 0, 1}, x, 2), "co"},
      {"tori, one with a thicker tube", Data::CreateTorus({0, 0, 1}, z, 9, 2), Data::CreateTorus({0, 0, 1}, z, 9, 1),
       "apcd"},
      {"nothing", Data(), Data(), ""},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, Told(CompareGeometryData(c.a, c.b))) << c.what;

  // Copies the cylinder of the third row by its position, so a row put in before it changes what
  // is tested here. Seen as its axis it equals a line, whatever its radius.
  Data axis = cases[2].a;
  ASSERT_TRUE(axis.SetSubType(GeometrySubtype::Axis));
  EXPECT_EQ("iad", Told(CompareGeometryData(axis, Data::CreateLine({0, 0, 3}, z)))) << "the axis of a cylinder";
}

TEST(GeometryComparison, FindsEveryWayOfLyingOnAnother) {
  using Codes = std::vector<int>;
  const Data ground = Data::CreatePlane({}, z);
  const Data circle = Data::CreateCircle({3, 0, 0}, z, 2);
  // The order of the arguments counts: circle against plane gives 2, plane against circle gives 0,
  // and two circles in one plane give both, 2 first.
  EXPECT_EQ(Codes({2}), GetLiesOnPlaneCodes(circle, ground));
  EXPECT_EQ(Codes({0}), GetLiesOnPlaneCodes(ground, circle));
  EXPECT_EQ(Codes({3}), GetLiesOnPlaneCodes(Data::CreateCylinder({3, 0, 0}, x, 2), ground));
  EXPECT_EQ(Codes({2, 0}), GetLiesOnPlaneCodes(circle, Data::CreateCircle({9, 0, 0}, z, 1)));
  EXPECT_TRUE(GetLiesOnPlaneCodes(Data::CreateCylinder({3, 0, 0}, z, 2), ground).empty()) << "it stands there";
  EXPECT_EQ(Codes({1, 0}), GetLiesOnAxisCodes(circle, Data::CreateCircle({3, 0, 7}, z, 2)));
  EXPECT_TRUE(GetLiesOnAxisCodes(circle, ground).empty());
}

TEST(GeometryComparison, ComparesShapesByTheirSizes) {
  EXPECT_TRUE(HaveSameShape(Data::CreateSphere({}, z, 2), Data::CreateSphere({5, 0, 0}, x, 2), true));
  EXPECT_TRUE(HaveSameShape(Data::CreateCone({}, z, 2, 0.5), Data::CreateCone({}, x, 7, 0.5), false));
  // The angles agree, so it is the radii, 2 and 7, that tell these cones apart once the last
  // argument is true.
  EXPECT_FALSE(HaveSameShape(Data::CreateCone({}, z, 2, 0.5), Data::CreateCone({}, x, 7, 0.5), true));
  EXPECT_FALSE(HaveSameShape(Data::CreatePlane({}, z), Data::CreatePlane({}, z), false)) << "it has no size";
}

TEST(GeometryComparison, OrdersSensesByTheFirstThatDiffers) {
  const std::vector<int> seeds{1, -1};
  std::vector<std::vector<int>> senses{{-1, -1}, {1, 1}, {1, -1}};
  // Both {1, 1} and {-1, -1} are off by 2 in one entry, so a sum of differences would not separate
  // them. {1, 1} comes earlier because it agrees with the seeds in the first entry.
  std::ranges::sort(senses, IndexVectorDistanceLessThan(&seeds));
  EXPECT_EQ((std::vector<std::vector<int>>{{1, -1}, {1, 1}, {-1, -1}}), senses);
}

}  // namespace
}  // namespace VOVERAD019
