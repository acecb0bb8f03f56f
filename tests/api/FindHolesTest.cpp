/*
 * Bores, imprints or tilts small bodies, has the host search them for holes, and compares what it
 * tells with dimensions known from the making. The fixture keeps one options object for the
 * search. A test sets seeds or a tolerance on it, then calls Find, and Read turns the found
 * segments into a short text that can be compared whole. Seeds and tolerance stay set until they
 * are set again, so loops that change them do so before each search. Several tests go on to make
 * features from the found data, which needs an identifier first.
 */
#include <cmath>
#include <cstdio>

#include "HostedOptions.h"
#include "host/Features.h"
#include "host/slots/Feature.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/QueryFeatures.h"
#include "host/slots/Replace.h"
#include "kernel/bx.h"
#include "support/BoredBlock.h"
#include "support/Turned.h"
#include "support/Workpiece.h"

using namespace QOR;

namespace {

struct FindHoles : testing::Test, Hosted {
  // One options object serves all searches of a test. The test framework builds a new fixture for
  // each test, so seeds and tolerances last from one search to the next but not into another test.
  const int options = part.Call(slot::CreateFindGeometricHoleFeaturesOptions);

  Array<HoleFeatureData> Find(int body) {
    Array<HoleFeatureData> holes;
    // The body is named twice, so a test that expects one hole also checks that a repeated body
    // does not have its holes told twice.
    const int count = part.Call(slot::FindGeometricHoleFeatures, options, Array<int>{body, body}, holes);
    EXPECT_EQ(count, holes.GetSize());
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return holes;
  }
  // Turns a level face about its place on the z axis.
  void Lean(int face, double height, double by) {
    // The normal (sin by, 0, cos by) tilts from z towards x about the point (0, 0, height). The
    // third vector lies along y and so stays square to the normal for whatever angle. At by = 0
    // the plane is level.
    const BX_PLANE_sf_s leaning = {{{{0, 0, height}}, {{std::sin(by), 0, std::cos(by)}}, {{0, 1, 0}}}};
    int plane = 0;
    // A failed ASSERT here leaves only this helper. The calling test goes on with the face as it
    // was.
    ASSERT_EQ(0, BX_PLANE_create(&leaning, &plane));
    part.Call(slot::ReplaceFaces, Array<int>{face}, Array<int>{plane}, Array<int>{1}, 0);
    ASSERT_EQ(ResultTypeSuccess, part.Result());
  }
};

// Type, depth and size of each segment.
std::string Read(const HoleFeatureData& hole) {
  std::string text;
  for (const HoleSignatureComponent& segment : hole.holeSignature.holeSignatureComponentArray) {
    char line[80];
    // Depths count from where the hole starts, not from the segment before. Four significant
    // digits hide the tiny differences that a slight lean brings, which is why leaning and square
    // holes can be compared as text.
    std::snprintf(line, sizeof line, "%d to %.4g: %.4g %.4g; ", segment.type, segment.depth, segment.radius,
                  segment.angle);
    text += line;
  }
  return text;
}

}  // namespace

TEST_F(FindHoles, TellsThemSegmentBySegment) {
  // The first number of a point is a radius and the last a height. From {8, 0, 20} to {8, 0, 15}
  // is a wall of radius 8 that goes 5 deep, told as "0 to 5: 8 0".
  const Generator counterbore = {{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 0}},
                  fromBelow = {{4, 0, 20}, {4, 0, 5}, {8, 0, 5}, {8, 0, 0}};
  // Anywhere gives no seed, so that the search has to choose the end from which it tells the hole.
  enum Start { Anywhere, Top, Bottom };
  const struct {
    const char* what;
    Generator generator;
    Start start;
    // What Read has to give. Angles are half angles of cones: the countersink narrows by 8 - 4
    // over a height of 20 - 16, atan(1) = 0.7854, and the long cone by 4 over 20, atan(0.2) =
    // 0.1974. The round mouth is no segment of its own: the wall of radius 5 counts from the top,
    // 20 - 8 = 12.
    const char* segments;
    double origin;  // its height
  } cases[] = {
      {"through", {{5, 0, 20}, {5, 0, 0}}, Top, "0 to 20: 5 0; ", 20},
      {"counterbore", counterbore, Top, "0 to 5: 8 0; 7 to 5: 4 0; 0 to 20: 4 0; ", 20},
      {"counterbore from its wide end", counterbore, Anywhere, "0 to 5: 8 0; 7 to 5: 4 0; 0 to 20: 4 0; ", 20},
      {"counterbore from below", fromBelow, Anywhere, "0 to 5: 8 0; 7 to 5: 4 0; 0 to 20: 4 0; ", 0},
      {"counterbore from the other side", counterbore, Bottom, "0 to 15: 4 0; 8 to 15: 4 0; 0 to 20: 8 0; ", 0},
      {"countersink", {{8, 0, 20}, {4, 0, 16}, {4, 0, 0}}, Top, "1 to 4: 8 0.7854; 0 to 20: 4 0; ", 20},
      {"cone from its wide end", {{8, 0, 20}, {4, 0, 0}}, Anywhere, "1 to 20: 8 0.1974; ", 20},
      {"cone from its narrow end", {{8, 0, 20}, {4, 0, 0}}, Bottom, "2 to 20: 4 0.1974; ", 0},
      {"drilled", {{5, 0, 20}, {5, 0, 10}, {0, 0, 5}}, Anywhere, "0 to 10: 5 0; 1 to 15: 0 0.7854; ", 20},
      {"flat, with a round mouth",
       {{7, 0, 20}, {5, -2, 18}, {5, 0, 8}, {0, 0, 8}},
       Anywhere,
       "0 to 12: 5 0; 7 to 12: 5 0; ",
       20},
  };
  for (const auto& c : cases) {
    const int block = MakeBored(c.generator);
    // The bottom is picked near a corner, since its middle may be open. The widest mouth has a
    // radius of only 8.
    const int top = TopFace(block), bottom = FaceAt(block, {19, 19, 0});
    // Taken with labels before the search and compared at the end of the round: a search must
    // leave the body as it was.
    const std::string before = Dump(block, DumpWith::Labels);
    // An empty list also takes back the seed of the case before, which the shared options would
    // otherwise keep.
    const Array<int> seeds = c.start == Anywhere ? Array<int>{} : Array<int>{c.start == Top ? top : bottom};
    part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, seeds);
    const Array<HoleFeatureData> holes = Find(block);
    ASSERT_EQ(1, holes.GetSize()) << c.what;
    EXPECT_EQ(c.segments, Read(holes[0])) << c.what;
    EXPECT_NEAR(c.origin, holes[0].origin.z, 1e-9) << c.what;
    // A hole told from height 20 opens in the top, one told from 0 in the bottom.
    EXPECT_EQ(Array<int>{c.origin > 0 ? top : bottom}, holes[0].unders) << c.what;
    EXPECT_EQ(before, Dump(block, DumpWith::Labels)) << c.what;
  }
}

// Other systems divide round faces, and some divide them all.
TEST_F(FindHoles, SeesThemWholeWhenTheirFacesAreDivided) {
  BX_PLANE_sf_s middle;
  // With its normal along y the plane runs lengthwise to the bores, so the imprint splits their
  // round walls into halves instead of cutting them into shorter rings.
  middle.basis.axis = {{0, 1, 0}};
  int plane = 0;
  ASSERT_EQ(0, BX_PLANE_create(&middle, &plane));
  for (const Generator& generator : {Generator{{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 0}},
                                     {{5, 0, 20}, {5, 0, 12}, {0, 0, 12}},
                                     {{8, 0, 20}, {4, 0, 16}, {4, 0, 0}}}) {
    const int block = MakeBored(generator);
    // The imprint changes this same body, so the undivided hole has to be read before it.
    const std::string whole = Read(Find(block)[0]);
    ASSERT_EQ(0, BX_BODY_imprint_plane_2(block, plane, nullptr, nullptr));
    const Array<HoleFeatureData> holes = Find(block);
    ASSERT_EQ(1, holes.GetSize()) << whole;
    EXPECT_EQ(whole, Read(holes[0]));
    // The plane divides the face around the mouth as well, so the test asks only that some face is
    // told, not which piece.
    EXPECT_NE(0, holes[0].unders[0]) << whole;
  }
}

TEST_F(FindHoles, TakesOnlyThoseOfTheSeeds) {
  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
  // The first hole stands at x = 30 with radius 5, so x = 35 is on its wall. The side at x = 0 has
  // no hole in it.
  const int wall = FaceAt(plate, {35, 30, 10}), side = FaceAt(plate, {0, 30, 10});
  // Seeds narrow the search together: a hole counts if it has one of the faces and opens in one of
  // the unders. An empty list sets no limit, which is why the first case finds both holes.
  const struct {
    const char* what;
    Array<int> faces, unders;
    int count;
  } cases[] = {
      {"all", {}, {}, 2},
      {"one wall", {wall}, {}, 1},
      {"a face without holes", {}, {side}, 0},
      {"one wall, from the top", {wall}, {TopFace(plate)}, 1},
      {"one wall, from where it does not open", {wall}, {side}, 0},
  };
  for (const auto& c : cases) {
    // Both lists are set in each round, also when empty, because the options still hold those of
    // the round before.
    part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedFaces, options, c.faces);
    part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, c.unders);
    EXPECT_EQ(c.count, Find(plate).GetSize()) << c.what;
  }
  EXPECT_EQ(0, Find(MakeSlotted(-5)).GetSize()) << "a slot is no hole";

  Array<HoleFeatureData> holes;
  // Called directly and not through Find, which expects success.
  EXPECT_EQ(0, part.Call(slot::FindGeometricHoleFeatures, 0, Array<int>{plate}, holes));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "no options";
}

// The wide end of the one decides for the other, which is as good from either side.
TEST_F(FindHoles, StartsThoseBetweenTheSameFacesAtOne) {
  const int plate = MakeCounterbored();
  // A plain hole straight down from height 20 to 0, which agrees with the depth of 20 in its only
  // segment. Its two ends look alike, so by itself it gives no reason to start at the top.
  HoleFeatureData plain(HoleFeatureTypeThrough, {20, 30, 20}, {0, 0, -1}, {0, 1, 0}, {TopFace(plate)}, {}, 0, {}, 0, 0,
                        {20, 30, 0}, 0);
  plain.identifier = 1;
  plain.holeSignature.holeSignatureComponentArray = {{HoleSignatureComponentTypeStraight, 20, 5, 0, 0, {}}};
  ASSERT_NE(0, part.Call(slot::CreateHoleFeature, plain)) << part.Result();
  // No seeds are set. The counterbore has its wide end at the top, and the plain hole between the
  // same two faces has to follow it.
  const Array<HoleFeatureData> holes = Find(plate);
  ASSERT_EQ(2, holes.GetSize());
  for (const HoleFeatureData& hole : holes) EXPECT_EQ(Array<int>{TopFace(plate)}, hole.unders);
}

TEST_F(FindHoles, MakesFeaturesOfThem) {
  const int plate = MakePlate({.holes = {{50, 30, 5}}}), top = TopFace(plate);
  // A plain hole through a plate looks the same from both sides. The seed settles that it is told
  // from the top, which the checks below rely on.
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, Array<int>{top});
  const Array<HoleFeatureData> holes = Find(plate);
  ASSERT_EQ(1, holes.GetSize());

  // Each copy differs from the found hole in one point besides the identifier, so that a refusal
  // can have only one cause.
  HoleFeatureData hole = holes[0], displaced = hole, fromBehind = hole, onSeveral = hole;
  // A search gives no identifier that would do: holes[0] keeps what was found and is refused for
  // it below.
  hole.identifier = displaced.identifier = fromBehind.identifier = onSeveral.identifier = 7;
  displaced.origin.z = 19;
  fromBehind.holeSignature.holeSignatureComponentArray[0].type = HoleSignatureComponentTypeEndFlip;
  onSeveral.unders.Add(FaceAt(plate, {0, 30, 10}));
  const struct {
    const char* what;
    const HoleFeatureData& hole;
    ResultType result;
  } cases[] = {
      {"no identifier", holes[0], ResultTypeNotFound},
      {"off the top", displaced, ResultTypeNotFound},
      {"a segment seen from the other end", fromBehind, ResultTypeNotAllowed},
      {"two unders", onSeveral, ResultTypeNotFound},
      {"as found", hole, ResultTypeSuccess},
  };
  for (const auto& c : cases) {
    // The query tells its answer through the result of the part, which has to be read before
    // another call.
    part.Call(slot::QueryHoleFeatureDataIsValid, c.hole);
    EXPECT_EQ(c.result, part.Result()) << c.what;
  }

  const int feature = part.Call(slot::CreateHoleFeature, hole);
  EXPECT_EQ(7, part.Call(slot::FeatureGetIdentifier, feature));
  EXPECT_EQ(FeatureTypeRigid, part.Call(slot::FeatureGetType, feature));
  Array<int> unders, labels;
  part.Call(slot::FeatureGetUnders, feature, unders, labels);
  EXPECT_EQ(Array<int>{top}, unders);
}

// Also where the mouth is round, or lies in a round face.
TEST_F(FindHoles, TellsFeaturesAsTheyWereFound) {
  const int shaft = MakeCylinder(20, 100), block = MakeBored({{7, 0, 20}, {5, -2, 18}, {5, 0, 0}});
  // The cone begins with radius 7 and narrows at 45 degrees over a depth of 3, so it ends at 7 - 3
  // = 4, the radius of the straight segment. That one goes on to 40, the diameter of the shaft.
  HoleFeatureData countersunk(HoleFeatureTypeThrough, {20, 0, 50}, {-1, 0, 0}, {0, 1, 0}, {FaceAt(shaft, {20, 0, 50})},
                              {}, 0, {}, 0, 0, {-20, 0, 50}, 0);
  countersunk.identifier = 1;
  countersunk.holeSignature.holeSignatureComponentArray = {
      {HoleSignatureComponentTypeTapered, 3, 7, std::atan(1), 0, {}}, {HoleSignatureComponentTypeStraight, 40, 4}};
  // Only the feature is deleted. The hole it made stays in the shaft, where the search below has
  // to find it.
  part.Call(slot::DeleteFeature, part.Call(slot::CreateHoleFeature, countersunk), false);
  // The far mouth has radius 4 about z = 50, so z = 54 picks its edge. Rounding it must not
  // shorten the hole, which is still 40 deep below.
  ASSERT_TRUE(RoundEdges(shaft, {{-20, 0, 54}}, 1));
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, Array<int>{TopFace(block)});
  for (const int body : {block, shaft}) {
    Array<HoleFeatureData> holes = Find(body);
    ASSERT_EQ(1, holes.GetSize());
    EXPECT_NEAR(body == shaft ? 40 : 20, holes[0].holeSignature.holeSignatureComponentArray.end()[-1].depth, 1e-9);
    holes[0].identifier = 2;
    HoleFeatureData told;
    part.Call(slot::HoleGetFeatureData, part.Call(slot::CreateHoleFeature, holes[0]), told);
    EXPECT_EQ(Read(holes[0]), Read(told));
    EXPECT_EQ(holes[0].origin.z, told.origin.z);
    // The seed was a face of the block. It has to go before the shaft is searched, or it would
    // leave nothing there to find.
    part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, Array<int>{});
  }
}

// Each of the two holes is said to open in the wall of the other, so that neither can be made first.
TEST_F(FindHoles, RefusesToOrderThoseThatRestOnEachOther) {
  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
  Array<HoleFeatureData> holes = Find(plate);
  ASSERT_EQ(2, holes.GetSize());
  const int walls[] = {holes[0].faces[0], holes[1].faces[0]};
  int features[2];
  for (int i = 0; i < 2; ++i) {
    holes[i].identifier = i + 1;
    // Hole 0 gets the wall of hole 1 as its under, and hole 1 that of hole 0.
    holes[i].unders = {walls[1 - i]};
    features[i] = part.Call(slot::CreateHoleFeature, holes[i]);
    ASSERT_NE(0, features[i]);
    // After the first feature there is no circle yet, and asking for dependents succeeds. After
    // the second the same question is asked below and has to fail.
    if (i > 0) continue;
    Array<int> dependents;
    part.Call(slot::FeatureGetDependentFeaturesOfTopols, features[0], dependents);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
  Array<int> dependents;
  part.Call(slot::FeatureGetDependentFeaturesOfTopols, features[0], dependents);
  EXPECT_EQ(ResultTypeRecreateCycle, part.Result());
}

TEST_F(FindHoles, LetsStepsLeanAsFarAsTold) {
  const int body = MakeBored({{8, 0, 20}, {8, 0, 15}, {4, 0, 15}, {4, 0, 5}, {0, 0, 5}});
  const std::string square = Read(Find(body)[0]);
  // The point (6, 0, 15) is on the ring between radius 4 and 8, and (0, 0, 5) on the floor.
  Lean(FaceAt(body, {6, 0, 15}), 15, 1e-3);
  Lean(FaceAt(body, {0, 0, 5}), 5, 1e-3);
  EXPECT_EQ(2, Find(body).GetSize()) << "no more is allowed than what is exact";
  // The faces lean by 1e-3, which is within 2e-3. Without this the leaning step splits the hole in
  // two, as the search above shows.
  part.Call(slot::FindGeometricHoleFeaturesOptionsSetAngularTolerance, options, 2e-3);
  const Array<HoleFeatureData> holes = Find(body);
  ASSERT_EQ(1, holes.GetSize());
  EXPECT_EQ(square, Read(holes[0]));
}

// What closes a hole is its floor, also where it leans by less than anyone sees, or by much.
TEST_F(FindHoles, EndAtFloorsThatLean) {
  for (const double lean : {1e-9, 0.3}) {
    const int body = MakeBored({{5, 0, 20}, {5, 0, 8}, {0, 0, 8}});
    const std::string flat = Read(Find(body)[0]);
    // The plane turns about the point where the axis meets the floor, so the depth there stays 12.
    // At 0.3 the rim of radius 5 is about 1.5 higher on one side and lower on the other. No
    // tolerance is set for this.
    Lean(FaceAt(body, {0, 0, 8}), 8, lean);
    const Array<HoleFeatureData> holes = Find(body);
    ASSERT_EQ(1, holes.GetSize()) << lean;
    EXPECT_EQ(HoleFeatureTypeBlind, holes[0].holeType) << lean;
    EXPECT_EQ(flat, Read(holes[0])) << lean;
  }
}

// One as wide as the bore, and one beside its middle that was drilled on past it.
TEST_F(FindHoles, EndWhereTheyRunIntoABoreAcross) {
  // Depth is told where the hole's own axis meets the bore, whose axis is at height 8 and whose
  // radius is 5. In the middle that is 8 + 5 = 13, so 20 - 13 = 7. At 3 aside it is 8 + sqrt(25 -
  // 9) = 12, so 20 - 12 = 8, though the rod was drilled down to 6.
  const struct { double aside, radius, drilledTo, depth; } cases[] = {{0, 5, 8, 7}, {3, 3, 6, 8}};
  for (const auto& c : cases) {
    const int body = Block({-20, -20, 0}, {20, 20, 20})
                         .Cut(Rod({-20, 0, 8}, {20, 0, 8}, 5))
                         .Cut(Rod({0, c.aside, c.drilledTo}, {0, c.aside, 20}, c.radius))
                         .Make(part);
    // The bore across opens in the sides and not in the top, so this seed leaves it out.
    part.Call(slot::FindGeometricHoleFeaturesOptionsSetSeedUnders, options, Array<int>{TopFace(body)});
    const Array<HoleFeatureData> holes = Find(body);
    ASSERT_EQ(1, holes.GetSize()) << c.radius;
    EXPECT_EQ(HoleFeatureTypeThrough, holes[0].holeType) << c.radius;
    EXPECT_NEAR(c.depth, holes[0].holeSignature.holeSignatureComponentArray[0].depth, 1e-9) << c.radius;
  }
}
