// Faces that may turn about a neighbour instead of dragging it along, with the second configure algorithm.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "api/HostedFind.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Rule.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;
using VOVERAD019::AreDirsPerpendicular;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

// Round two pulleys, 60 apart, whose axes run along y.
class Belt : public testing::Test, protected HostedFind {
 protected:
  Belt() {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, pulled, 0));
  }

  // Across the belt. After an abort what the configure has found stays known.
  UpdateStatus Pull(double way) {
    const double origin[] = {0, 0, 0}, across[] = {0, 0, 1}, place[] = {0, 0, way};
    if (!isStaged) part.Call(slot::OperationSetDragLinear, origin, across, origin);
    isStaged = true;
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, place);
    return part.Call(slot::OperationUpdate);
  }
  static double VolumeAt(double way) { return 20 * (100 * std::numbers::pi + 20 * std::hypot(60, way)); }
  bool AreSidesAlong(const Dir& direction) {
    return std::ranges::all_of(sides, [&](int side) {
      return AreDirsPerpendicular(direction, BXUtils().PlaneGetNormal(BXUtils().TopolGetGeometry(side)));
    });
  }

  struct RuleOfFace {
    int rule;
    RuleType type;
    bool isFound, isApplied;
  };
  std::vector<RuleOfFace> GetRules(int face) {
    Array<int> rules;
    part.Call(slot::ReferenceGetRules, part.Call(slot::CreateReference, face, 0), rules);
    std::vector<RuleOfFace> read;
    for (const int rule : rules) {
      read.push_back({rule, part.Call(slot::RuleGetType, rule), part.Call(slot::RuleIsFoundInLastConfigure, rule),
                      part.Call(slot::RuleIsAppliedInLastConfigure, rule)});
    }
    return read;
  }

  const int body = MakeRoundedProfile({{0, -10}, {60, -10, 1, 60, 0}, {60, 10}, {0, 10, 1, 0, 0}}, 20);
  const int pulled = FaceAt(body, {70, 10, 0}), far = FaceAt(body, {-10, 10, 0});
  bool isStaged = false;
  const int sides[2] = {FaceAt(body, {30, 10, 10}), FaceAt(body, {30, 10, -10})};
};

}  // namespace

TEST_F(Belt, TipsAboutTheFarEndUntilTheHostLetsGo) {
  for (const double way : {10.0, 20.0}) {
    ASSERT_EQ(UpdateStatusModelChanged, Pull(way)) << part.Result();
    EXPECT_NEAR(VolumeAt(way), Volume(body), 1e-6);
    EXPECT_TRUE(AreSidesAlong(Dir(60, 0, way))) << way;
    part.Call(slot::OperationAbort);
  }
  const std::vector<RuleOfFace> held = GetRules(far);
  ASSERT_EQ(1u, held.size());
  EXPECT_EQ(RuleTypeDoNotMove, held[0].type);
  EXPECT_TRUE(held[0].isFound && held[0].isApplied);

  part.Call(slot::RuleSetState, held[0].rule, RuleStateRelax);
  EXPECT_EQ(UpdateStatusModelChanged, Pull(10));
  EXPECT_NEAR(VolumeAt(0), Volume(body), 1e-6);
  EXPECT_TRUE(AreSidesAlong(Dir(1, 0, 0)));
  const std::vector<RuleOfFace> released = GetRules(far);
  ASSERT_EQ(1u, released.size());
  EXPECT_FALSE(released[0].isFound || released[0].isApplied);
}

TEST_F(Belt, KeepsItsDirectionWhenTheHostAsksForThat) {
  part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  EXPECT_EQ(UpdateStatusModelChanged, Pull(10));
  EXPECT_NEAR(VolumeAt(0), Volume(body), 1e-6);
  EXPECT_TRUE(AreSidesAlong(Dir(1, 0, 0)));
  for (const int side : sides) {
    const std::vector<RuleOfFace> rules = GetRules(side);
    EXPECT_FALSE(rules.empty());
    for (const RuleOfFace& rule : rules) EXPECT_TRUE(rule.isApplied) << rule.type;
  }
  for (const RuleOfFace& rule : GetRules(far)) EXPECT_NE(RuleTypeDoNotMove, rule.type);
}
