/*
 * Checks the search for chamfers through the slots a host calls, on solid bodies and on drawings.
 * Find passes entities and the fixture's options to the slot and gives back chains of chamfers,
 * which Read turns into one string to compare. The result code is not in that string, so the tests
 * read part.Result() after the search they mean. Options changed within a test stay changed for
 * its later searches.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "Hosted.h"
#include "host/Features.h"
#include "host/StaticData.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"
#include "support/CutBlocks.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

struct FindChamfers : testing::Test, Hosted {
  const int options = part.Call(slot::CreateFindGeometricChamfersOptions);

  Array<Array<ChamferData>> Find(const Array<int>& entities) {
    Array<Array<ChamferData>> chains;
    const int count = part.Call(slot::FindGeometricChamfers, options, Array<int>(entities), chains);
    EXPECT_EQ(count, chains.GetSize());
    return chains;
  }
};

// The sizes of each chamfer; a corner has none, and says how many chamfers it rests on.
std::string Read(const Array<Array<ChamferData>>& chains) {
  std::string text;
  for (const Array<ChamferData>& chain : chains) {
    std::vector<std::string> chamfers;
    for (const ChamferData& chamfer : chain) {
      std::string& sizes = chamfers.emplace_back();
      // Sizes are cut to three characters: 5 reads as "5.0", 20 as "20." and 3.828 as "3.8".
      for (const double size : chamfer.params) sizes += std::to_string(size).substr(0, 3) + " ";
      if (chamfer.chamferType == ChamferTypeVertex)
        sizes = "corner of " + std::to_string(chamfer.unders.GetSize()) + " ";
    }
    // The order of the chamfers within a chain does not count, but that of the chains does. Digits
    // sort before letters, so a corner comes after the sizes.
    std::ranges::sort(chamfers);
    for (const std::string& chamfer : chamfers) text += chamfer + "| ";
    text += "; ";
  }
  return text;
}

// 100 long, both edges of its end cut by 8.
int MakeCutBar(double turn) {
  std::vector<std::array<double, 2>> outline;
  // Both corners of the end at x = 100 lose 8 by 8, which leaves 4 of its 20 between them. The
  // turn is about the origin.
  for (const auto& [x, z] : {kernel::Uv{0, 0}, {92, 0}, {100, 8}, {100, 12}, {92, 20}, {0, 20}})
    outline.push_back({x * std::cos(turn) - z * std::sin(turn), x * std::sin(turn) + z * std::cos(turn)});
  return MakeProfile(outline);
}

}  // namespace

TEST_F(FindChamfers, TellsThemChainByChain) {
  const std::string rim = "5.0 5.0 | 5.0 5.0 | 5.0 5.0 | 5.0 5.0 | ; ";
  // The turned body with two sizes is cut by 4 across and 3 along, and such unequal sizes are
  // expected to give no chain.
  const struct {
    const char* what;
    int body;
    std::string chains;
  } cases[] = {
      {"the rim of the top, but not the top", MakeCutRim(), rim},
      {"a corner", MakeCutCorner(), "5.0 5.0 | 5.0 5.0 | 5.0 5.0 | corner of 3 | ; "},
      {"one edge", MakeChamferBlock(5), "5.0 5.0 | ; "},
      {"two pieces of one", MakeCutEdgeWithSlot(), "5.0 5.0 | 5.0 5.0 | ; "},
      {"both ends of a pin", MakeTurned({{17, 0}, {20, 3}, {20, 27}, {17, 30}}), "3.0 3.0 | ; 3.0 3.0 | ; "},
      {"a bar", MakeCutBar(0), "8.0 8.0 | ; 8.0 8.0 | ; "},
      {"a bar that lies aslant", MakeCutBar(0.5), "8.0 8.0 | ; 8.0 8.0 | ; "},
      {"a post that is nearly round",
       MakeProfile({{20, 0}, {40, 0}, {60, 20}, {60, 40}, {40, 60}, {20, 60}, {0, 40}, {0, 20}}),
       "20. 20. | ; 20. 20. | ; 20. 20. | ; 20. 20. | ; "},
      {"two sizes", MakeTurned({{20, 0}, {20, 27}, {16, 30}}), ""},
      {"a block", MakeBlock(), ""},
  };
  for (const auto& c : cases) {
    // Each body goes in twice below, yet its chamfers are expected once. The dumps before and
    // after show that the search leaves the body and its labels as they were.
    const std::string before = Dump(c.body, DumpWith::Labels);
    EXPECT_EQ(c.chains, Read(Find({c.body, c.body}))) << c.what;
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_EQ(before, Dump(c.body, DumpWith::Labels)) << c.what;
  }
  part.Call(slot::FindGeometricChamfersOptionsSetOffsetRange, options, 6.0, 20.0);
  EXPECT_EQ("", Read(Find({cases[0].body}))) << "too small";
}

TEST_F(FindChamfers, StartsAtFacesAndTellsOfThemAlone) {
  const int block = MakeCutRim();
  // The front and back cuts are joined only through those at the sides, yet they are expected in
  // one chain, without the sides, which were not asked for.
  const int front = FaceAt(block, {50, 2.5, 17.5}), back = FaceAt(block, {50, 57.5, 17.5});
  const Array<Array<ChamferData>> chains = Find({front, TopFace(block), back});
  ASSERT_EQ(1, chains.GetSize());
  ASSERT_EQ(2, chains[0].GetSize());
  // Either order of the two will do, so the sums of the tags are compared.
  EXPECT_EQ(front + back, chains[0][0].chamferFace + chains[0][1].chamferFace);
}

// What remains of a chamfer on a small piece still is one when the part goes on in another body.
TEST_F(FindChamfers, RunOnInTheOtherBodiesOfAPart) {
  const int piece = MakeProfile({{93, 13}, {100, 13}, {100, 15}, {95, 20}, {93, 20}});
  const int rest = MakeProfile({{0, 0}, {100, 0}, {100, 15}, {95, 20}, {0, 20}});
  const int cut = FaceAt(piece, {97.5, 30, 17.5});
  // The cut runs from (100, 15) to (95, 20) and is 7.07 long in section, while the piece keeps
  // only 2 of each neighbouring side. With a ratio of 1 that is too little, until CreatePart adds
  // the body that carries both sides on.
  part.Call(slot::FindGeometricChamfersOptionsSetMinUnderRatio, options, 1.0);
  EXPECT_EQ("", Read(Find({cut})));
  part.Call(slot::CreatePart, Array<int>{piece, rest});
  EXPECT_EQ("5.0 5.0 | ; ", Read(Find({cut})));
}

TEST_F(FindChamfers, CanBeStoppedByTheHost) {
  const int cut = FaceAt(MakeCutRim(), {50, 2.5, 17.5});
  StaticData::AbortAt(CodePositionChamferChain);
  EXPECT_EQ(0, Find({cut}).GetSize());
  EXPECT_EQ(ResultTypeAborted, part.Result());
  // The abort position is set through static calls and not on the fixture, so it is taken back
  // here. The checks above are EXPECT and not ASSERT, so that a failure still gets this far.
  StaticData::AbortAt(0);
  StaticData::ClearAbort();
}

TEST_F(FindChamfers, RefusesWhatHasNone) {
  const Vec3 corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}};
  Find({MakeWire(corners, false)});
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "a wire";
  Find({});
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "nothing";
  Array<Array<ChamferData>> chains;
  part.Call(slot::FindGeometricChamfers, options + 1000, Array<int>{MakeBlock()}, chains);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "no such options";
}

// In drawings the edges themselves are chamfers.
TEST_F(FindChamfers, CutTheCornersOfProfiles) {
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  const auto draw = [&](const std::vector<std::vector<Vec3>>& outlines) {
    Array<int> wires;
    for (const std::vector<Vec3>& outline : outlines) wires.Add(MakeWire(outline, true));
    part.Call(slot::CreateProfile, wires, position, normal, x);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return wires;
  };
  // A corner cut by 5, and the same outline 2 farther in.
  const double cut = 5 - 2 * (2 - std::sqrt(2));
  // The outer cut lies on x + y = 65; moved in by 2 it lies on x + y = 65 - 2.83 = 62.17. The
  // uncut inner corner would have 38 + 28 = 66, so 3.83 is taken off each side.
  const Array<int> wall = draw({{{0, 0, 0}, {40, 0, 0}, {40, 25, 0}, {35, 30, 0}, {0, 30, 0}},
                                {{2, 2, 0}, {38, 2, 0}, {38, 28 - cut, 0}, {38 - cut, 28, 0}, {2, 28, 0}}});
  EXPECT_EQ("5.0 5.0 | ; ", Read(Find(wall))) << "the inner one follows";
  EXPECT_EQ("", Read(Find({EdgeAt(wall[1], {38 - cut / 2, 28 - cut / 2, 0})})));
  part.Call(slot::FindGeometricChamfersOptionsSetOffsetChamfersPreferOutside, options, false);
  EXPECT_EQ("3.8 3.8 | ; 5.0 5.0 | ; ", Read(Find(wall)));
  EXPECT_EQ("5.0 5.0 | ; ", Read(Find({EdgeAt(wall[0], {37.5, 27.5, 0}), EdgeAt(wall[0], {20, 0, 0})})));

  // Every edge of an octagon cuts off a corner. Those that lie across the drawing count.
  std::vector<Vec3> octagon;
  for (int i = 0; i < 8; ++i) {
    const double angle = std::numbers::pi / 4 * (i + 0.5);
    octagon.push_back({100 + 10 * std::cos(angle), 10 * std::sin(angle), 0});
  }
  const Array<Array<ChamferData>> found = Find(draw({octagon}));
  EXPECT_EQ(4, found.GetSize());
  // An edge is 2 * 10 * sin(22.5 degrees) = 7.65 long and lies at 45 degrees, so each of its sizes
  // is 7.65 / sqrt(2) = 5.41.
  for (const Array<ChamferData>& chain : found)
    EXPECT_NEAR(10 * std::sin(std::numbers::pi / 8) * std::sqrt(2), chain[0].params[0], 1e-9);
}
