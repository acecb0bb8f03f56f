/*
 * Checks how often a sample of faces fits onto candidate faces, starting from a given face and
 * edge on both sides. Each sample becomes a FaceEdgeGraph, and GraphMatcher returns one solution
 * for each way to map it. Match looks at the graph alone and so counts each order and start that
 * fits, while MatchInPlace also hands over a branching manager that compares positions. The
 * difference between the two counts shows which choices only the position can settle.
 */
#include "features/clones/GraphMatcher.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneSampleFeatureCsysManager.h"
#include "features/clones/FaceEdgeGraph.h"
#include "features/clones/GraphMatcherBranchingManager.h"
#include "host/StaticData.h"
#include "kernel/geometries.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

constexpr QOR::BoundaryMatchType kAuto = QOR::BoundaryMatchTypeAuto, kExact = QOR::BoundaryMatchTypeExact;

using Outline = std::vector<std::array<double, 2>>;

// Equal teeth with a flat top, a flat ground and two flanks, 60 deep.
Outline MakeGear(int teeth) {
  Outline outline;
  for (int i = 0; i < 4 * teeth; ++i) {
    // Points 0 and 1 of each four lie at radius 100, points 2 and 3 at 90. The edge from 4t to 4t
    // + 1 is therefore the top of tooth t, followed by a flank, the ground and another flank.
    const double angle = 2 * std::numbers::pi * i / (4 * teeth), radius = i % 4 < 2 ? 100 : 90;
    outline.push_back({200 + radius * std::cos(angle), 200 + radius * std::sin(angle)});
  }
  return outline;
}

// A square sheet of 100 x 100 at z = 20. The rims of its round holes are cut into halves.
int MakeSheetWithHalvedHoles(const std::vector<Vec3>& centres) {
  NetBuilder builder(BX::BodyType::Sheet);
  const kernel::Frame frame({0, 0, 20}, {0, 0, 1}, {1, 0, 0});
  const Vec3 corners[] = {{0, 0, 20}, {100, 0, 20}, {100, 100, 20}, {0, 100, 20}};
  // The first loop is the outer border, and the rims come after it. The % 4 leads the last side
  // back to the first corner.
  std::vector<NetBuilder::Fins> loops(1);
  for (int i = 0; i < 4; ++i) loops[0].push_back(builder.Straight(corners[i], corners[(i + 1) % 4]));
  for (const Vec3& centre : centres) {
    const kernel::CurvePtr rim = kernel::MakeCircle(frame.MovedTo(centre), 5);
    // Cutting at 0 and at half a turn puts the two vertices of a rim at x - 5 and x + 5 of its
    // centre. This gives the rim a direction: a quarter turn of the sheet no longer maps it onto
    // itself.
    const double half = std::numbers::pi;
    loops.push_back({builder.Along(rim, {half, 2 * half}, false), builder.Along(rim, {0, half}, false)});
  }
  builder.Face(kernel::MakePlane(frame), true, loops);
  return builder.Commit();
}

class MatchingGraphs : public testing::Test {
 protected:
  // A face, and one of its edges.
  struct Start {
    int face, edge;
  };

  Start At(int body, const Vec3& inFace, const Vec3& onEdge) const {
    return {FaceAt(body, inFace), EdgeAt(body, onEdge)};
  }

  GraphMatchSolutionGroup Match(const KernelTagSet& sample, const Start& root, const Start& candidate,
                                QOR::BoundaryMatchType matchType) {
    FaceEdgeGraph graph(sample, 0, root.face, root.edge, 1, matchType, false), candidates;
    return GraphMatcher(candidates).FindAllMatches(graph, {candidate.face, 0}, {candidate.edge, 0}, result);
  }

  // With regard to where the edges lie. The sample's frame stands on the root edge alone, or on two circles.
  GraphMatchSolutionGroup MatchInPlace(const KernelTagSet& sample, const Start& root, const Start& candidate,
                                       QOR::BoundaryMatchType matchType, int secondCircle = 0) {
    const BodyInstanceManager bodies(BXUtils().EntityGetOwningBody(candidate.face));
    CloneFeatureFindingEnvironment environment(*interaction.get());
    environment.ConfigureEnvironmentUsingBodyTagArray(bodies);
    CloneSampleFeatureCsysManager frames(bodies);
    if (secondCircle) {
      frames.SetCsysConstructionMethodTwoCircles({root.face, 0}, {root.edge, 0}, {secondCircle, 0});
    } else {
      frames.SetCSysConstructionMethodEdgeAndVertex({root.face, 0}, {root.edge, 0},
                                                    {BXUtils().EdgeGetVertices(root.edge)[0], 0});
    }
    GraphMatcherBranchingManager places(frames, bodies, environment);
    places.ConfigureBranchingManagerForCandidate({candidate.face, 0}, {candidate.edge, 0});
    FaceEdgeGraph graph(sample, 0, root.face, root.edge, 1, matchType, false), candidates;
    return GraphMatcher(candidates, &places).FindAllMatches(graph, {candidate.face, 0}, {candidate.edge, 0}, result);
  }

  const LiveInteraction interaction;
  QOR::ResultType result = QOR::ResultTypeSuccess;
};

}  // namespace

TEST_F(MatchingGraphs, TryEveryStartThatNeighboursDoNotTell) {
  const int block = MakeBlock();
  const int pocketed = MakePlate({.pockets = {{50, 30, 20, 10, 5}}});
  const int holed =
      MakePlate({.holes = {{10, 30, 5}, {30, 20, 5}, {50, 30, 5}, {70, 20, 5}}, .pockets = {{85, 30, 10, 10, 5}}});
  const int halved = MakeSheetWithHalvedHoles({{50, 50, 20}});
  const int threeHalved = MakeSheetWithHalvedHoles({{50, 50, 20}, {30, 50, 20}, {70, 50, 20}});
  const Vec3 top = {1, 1, 20}, front = {50, 0, 20}, back = {50, 60, 20};
  const struct {
    const char* what;
    int body;
    Vec3 edge;
    QOR::BoundaryMatchType matchType;
    // The numbers of solutions from Match and from MatchInPlace.
    int loose, inPlace;
  } cases[] = {
      {"a face, whatever lies around it", block, back, kAuto, 1, 1},
      {"turned by half", block, back, kExact, 1, 1},
      {"turned by a quarter", block, {0, 30, 20}, kExact, 0, 0},
      {"a pocket that fits in two ways", pocketed, front, kExact, 2, 1},
      {"four equal holes and a square one", holed, front, kExact, 24 * 4, 1},
      {"not the same after half a turn", holed, back, kExact, 24 * 4, 0},
      {"a rim of two halves", halved, front, kExact, 2, 1},
      {"halves that lie across one another", halved, {0, 50, 20}, kExact, 2, 0},
      {"three such rims", threeHalved, {50, 100, 20}, kExact, 6 * 8, 1},
  };
  for (const auto& c : cases) {
    const Start root = At(c.body, top, front), candidate = At(c.body, top, c.edge);
    EXPECT_EQ(c.loose, Match({root.face}, root, candidate, c.matchType).GetNumSolutions()) << c.what;
    EXPECT_EQ(c.inPlace, MatchInPlace({root.face}, root, candidate, c.matchType).GetNumSolutions()) << c.what;
  }
}

// All depends on a hole that comes last: those before it can only be swapped as in a mirror.
TEST_F(MatchingGraphs, KeepDistancesUntilThePlaceIsKnown) {
  const int plate = MakePlate({.holes = {{20, 10, 3}, {60, 10, 3}, {20, 50, 3}, {60, 50, 3}}});
  KernelTagSet sample = {TopFace(plate)};
  for (const double x : {20, 60}) {
    for (const double y : {10, 50}) sample.insert(FaceAt(plate, {x + 3, y, 10}));
  }
  const Start root = At(plate, {1, 1, 20}, {23, 10, 20});
  // The root rim is fixed, and the other three can be assigned in 3! = 6 orders.
  EXPECT_EQ(6, Match(sample, root, root, kAuto).GetNumSolutions());
  // The hole at (60, 50) is the only one about 56.6 away from the root hole at (20, 10), so it has
  // to stay. Those at (60, 10) and (20, 50) are both 40 away from each of these two, so by
  // distance they may stay or change places.
  EXPECT_EQ(2, MatchInPlace(sample, root, root, kAuto, EdgeAt(plate, {63, 50, 20})).GetNumSolutions());
}

// The sample: the front of a gear and the tops of its teeth. Between two tops the border goes over three edges.
TEST_F(MatchingGraphs, FindBranchesBehindOneAnother) {
  for (const int teeth : {3, 50}) {
    const Outline outline = MakeGear(teeth);
    const int gear = MakeProfile(outline);
    // The outline lies in x and z, and y runs through the depth: 0 gives a point on the front edge
    // of a top, 30 one in the middle of its face.
    const auto top = [&](int tooth, double y) {
      const auto &a = outline[4 * tooth], &b = outline[4 * tooth + 1];
      return Vec3{(a[0] + b[0]) / 2, y, (a[1] + b[1]) / 2};
    };
    const int front = FaceAt(gear, {200, 0, 200});
    KernelTagSet sample = {front};
    for (int tooth = 0; tooth < teeth; ++tooth) sample.insert(FaceAt(gear, top(tooth, 30)));

    const Start root = {front, EdgeAt(gear, top(0, 0))};
    const int last = EdgeAt(gear, top(teeth - 1, 0));
    for (const int turn : {0, 1, teeth - 1}) {
      const GraphMatchSolutionGroup found = MatchInPlace(sample, root, {front, EdgeAt(gear, top(turn, 0))}, kAuto);
      ASSERT_EQ(1, found.GetNumSolutions()) << turn;
      // All teeth have to turn by the same step. With 3 teeth and turn 1 the last one, 2, lands on
      // (1 + 2) % 3 = 0.
      EXPECT_EQ(EdgeAt(gear, top((turn + teeth - 1) % teeth, 0)), found.GetEdgeMapAtIndex(0).at({last, 0}).first);
    }
    // By their order alone some tops could be flanks or grounds.
    if (teeth == 3) {
      // Number the 12 border edges from the root, 0. The other two tops can be any two of the
      // edges 2 to 10, in order, that are not next to each other, and there are 28 such pairs.
      EXPECT_EQ(28, Match(sample, root, root, kAuto).GetNumSolutions());
    }
  }
}

TEST_F(MatchingGraphs, StopWhenTheHostSaysSo) {
  const int block = MakeBlock();
  const Start root = At(block, {1, 1, 20}, {50, 0, 20});
  QOR::StaticData::AbortAt(QOR::CodePositionCloneMatching);
  EXPECT_EQ(0, Match({root.face}, root, root, kAuto).GetNumSolutions());
  EXPECT_EQ(QOR::ResultTypeAborted, result);
  // The abort is static and would outlast this test, so it is taken back here. The checks above
  // are EXPECT and not ASSERT, so a failing one does not skip this.
  QOR::StaticData::AbortAt(0);
  QOR::StaticData::ClearAbort();
}
