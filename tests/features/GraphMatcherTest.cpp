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
    const double angle = 2 * std::numbers::pi * i / (4 * teeth), radius = i % 4 < 2 ? 100 : 90;
    outline.push_back({200 + radius * std::cos(angle), 200 + radius * std::sin(angle)});
  }
  return outline;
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

  // With regard to where the edges lie.
  GraphMatchSolutionGroup MatchInPlace(const KernelTagSet& sample, const Start& root, const Start& candidate,
                                       QOR::BoundaryMatchType matchType) {
    const BodyInstanceManager bodies(BXUtils().EntityGetOwningBody(candidate.face));
    CloneFeatureFindingEnvironment environment(*interaction.get());
    environment.ConfigureEnvironmentUsingBodyTagArray(bodies);
    CloneSampleFeatureCsysManager frames(bodies);
    frames.SetCSysConstructionMethodEdgeAndVertex({root.face, 0}, {root.edge, 0},
                                                  {BXUtils().EdgeGetVertices(root.edge)[0], 0});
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
  const Vec3 top = {1, 1, 20}, front = {50, 0, 20}, back = {50, 60, 20};
  const struct {
    const char* what;
    int body;
    Vec3 edge;
    QOR::BoundaryMatchType matchType;
    int loose, inPlace;
  } cases[] = {
      {"a face, whatever lies around it", block, back, kAuto, 1, 1},
      {"turned by half", block, back, kExact, 1, 1},
      {"turned by a quarter", block, {0, 30, 20}, kExact, 0, 0},
      {"a pocket that fits in two ways", pocketed, front, kExact, 2, 1},
      {"four equal holes and a square one", holed, front, kExact, 24 * 4, 1},
      {"not the same after half a turn", holed, back, kExact, 24 * 4, 0},
  };
  for (const auto& c : cases) {
    const Start root = At(c.body, top, front), candidate = At(c.body, top, c.edge);
    EXPECT_EQ(c.loose, Match({root.face}, root, candidate, c.matchType).GetNumSolutions()) << c.what;
    EXPECT_EQ(c.inPlace, MatchInPlace({root.face}, root, candidate, c.matchType).GetNumSolutions()) << c.what;
  }
}

// The sample: the front of a gear and the tops of its teeth. Between two tops the border goes over three edges.
TEST_F(MatchingGraphs, FindBranchesBehindOneAnother) {
  for (const int teeth : {3, 50}) {
    const Outline outline = MakeGear(teeth);
    const int gear = MakeProfile(outline);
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
      EXPECT_EQ(EdgeAt(gear, top((turn + teeth - 1) % teeth, 0)), found.GetEdgeMapAtIndex(0).at({last, 0}).first);
    }
    // By their order alone some tops could be flanks or grounds.
    if (teeth == 3) {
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
  QOR::StaticData::AbortAt(0);
  QOR::StaticData::ClearAbort();
}
