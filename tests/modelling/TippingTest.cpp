// Faces that may turn about a neighbour instead of dragging it along, with the second configure algorithm.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "adaptors/RoundedProfile.h"
#include "adaptors/kernel/BXUtils.h"
#include "api/HostedFind.h"
#include "host/StaticData.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "kernel/bx.h"

using namespace QOR;
using VOVERAD019::AreDirsPerpendicular;
using VOVERAD019::BXUtils;
using VOVERAD019::Dir;

namespace {

// The profile lies in x and z: straight along z -10 from x 0 to 60, a half circle of radius 10
// about (60, 0), straight back along z 10, and a half circle about (0, 0). It is swept 20 along y,
// so y 10 is the middle of each face.
int MakeBelt() { return MakeRoundedProfile({{0, -10}, {60, -10, 1, 60, 0}, {60, 10}, {0, 10, 1, 0, 0}}, 20); }

// Round two pulleys, 60 apart, whose axes run along y.
class Belt : public testing::Test, protected HostedFind {
 protected:
  // Only the right pulley is selected. The sides and the far pulley have to come in through the
  // tangent relationships that the configure looks for.
  Belt() {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, pulled, 0));
  }

  // Across the belt. After an abort what the configure has found stays known.
  UpdateStatus Pull(double way) {
    const double origin[] = {0, 0, 0}, across[] = {0, 0, 1}, place[] = {0, 0, way};
    // The drag is staged once per test. A later Pull configures the same drag again, so that rules
    // read in between still belong to it.
    if (!isStaged) part.Call(slot::OperationSetDragLinear, origin, across, origin);
    isStaged = true;
    // A refused configure returns before the start, so the caller sees one status for either
    // refusal. After a start the operation stays open, and the caller aborts it if the model has
    // to go back.
    if (!part.Call(slot::OperationConfigure)) return UpdateStatusNotSolved;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, place);
    return part.Call(slot::OperationUpdate);
  }
  // Both half discs together have the area 100 pi. The strip between them is 20 wide and as long
  // as the distance of the axes, which is 60 at way 0 and hypot(60, 10), about 60.8, at way 10.
  static double VolumeAt(double way) { return 20 * (100 * std::numbers::pi + 20 * std::hypot(60, way)); }
  // A plane runs along a direction when its normal is perpendicular to it, so both sides may have
  // opposite normals and still pass.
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
  // The answers are copied when they are read. A list taken before another configure therefore
  // keeps the old flags, while its rule tags can still be handed to the host.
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

  // The order of the members matters: the faces are looked up on body, so it has to be initialised
  // before them, and all of them before the constructor selects pulled.
  const int body = MakeBelt();
  const int pulled = FaceAt(body, {70, 10, 0}), far = FaceAt(body, {-10, 10, 0});
  bool isStaged = false;
  const int sides[2] = {FaceAt(body, {30, 10, 10}), FaceAt(body, {30, 10, -10})};
};

}  // namespace

// The far pulley stays while the other rises by way, so the sides turn to the slope of way over
// 60. Once the rule that holds the far end is relaxed, the belt moves as a whole, and volume and
// direction are those of way 0.
TEST_F(Belt, TipsAboutTheFarEndUntilTheHostLetsGo) {
  for (const double way : {10.0, 20.0}) {
    ASSERT_EQ(UpdateStatusModelChanged, Pull(way)) << part.Result();
    EXPECT_NEAR(VolumeAt(way), Volume(body), 1e-6);
    EXPECT_TRUE(AreSidesAlong(Dir(60, 0, way))) << way;
    // The next volume only fits if this takes the step back: from a belt already raised by 10, a
    // pull of 20 would end at 30.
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
  // The rule is still listed for the face after it was relaxed, but the last configure has neither
  // found nor applied it.
  EXPECT_FALSE(released[0].isFound || released[0].isApplied);
}

TEST_F(Belt, KeepsItsDirectionWhenTheHostAsksForThat) {
  part.Call(slot::SetOrthoLockingMode, OrthoLockingModeLocalXYZ);
  EXPECT_EQ(UpdateStatusModelChanged, Pull(10));
  EXPECT_NEAR(VolumeAt(0), Volume(body), 1e-6);
  EXPECT_TRUE(AreSidesAlong(Dir(1, 0, 0)));
  for (const int side : sides) {
    const std::vector<RuleOfFace> rules = GetRules(side);
    // The loop below would pass over an empty list without a check.
    EXPECT_FALSE(rules.empty());
    for (const RuleOfFace& rule : rules) EXPECT_TRUE(rule.isApplied) << rule.type;
  }
  for (const RuleOfFace& rule : GetRules(far)) EXPECT_NE(RuleTypeDoNotMove, rule.type);
}

namespace {

// A drag that a configure has to think about.
struct HeldDrag : HostedFind {
  HeldDrag(int (*make)(), const Vec3& dragged, const Vec3& way) : body(make()), way(way) {
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    LookFor(GeometricFindRelationshipTypeTangentAtEdge);
    part.Call(slot::AddSelectedReference, At(dragged));
    const double origin[] = {0, 0, 0}, direction[] = {way.x, way.y, way.z};
    part.Call(slot::OperationSetDragLinear, origin, direction, origin);
  }

  // Makes a new reference with each call, on the face of body that is found at the place.
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(body, place), 0); }
  // The model that the drag leads to. Empty when it is refused.
  std::string Look() {
    const double place[] = {way.x, way.y, way.z};
    if (!part.Call(slot::OperationConfigure)) return "";
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, place);
    // The dump has to be taken before the abort, which puts the model back so that Look can be
    // called again and again.
    const std::string moved = part.Call(slot::OperationUpdate) == UpdateStatusModelChanged ? Dump(body) : "";
    part.Call(slot::OperationAbort);
    return moved;
  }

  const int body;
  const Vec3 way;
};

struct PulledBelt : HeldDrag {
  PulledBelt() : HeldDrag(MakeBelt, {70, 10, 0}, {0, 0, 10}) {}
};

int MakeWideBoss() { return MakePlate({.bosses = {{35, 30, 30, 20, 10}}}); }

// One side of the boss is the plane of a symmetry. A rule keeps its distance from the other side, which is fixed.
struct MirroredPlate : HeldDrag {
  // The end at x 100 goes to 105. The plane at x 50 is kept 30 away from the fixed side at x 20
  // and cannot follow, so the symmetry has to send the other end from x 0 to -5.
  MirroredPlate() : HeldDrag(MakeWideBoss, {100, 30, 10}, {5, 0, 0}) {
    const int plane = At({50, 30, 25}), fixed = At({20, 30, 25});
    part.Call(slot::CreateRelation, RelationTypeSymmetric, Array<int>{At({100, 30, 10}), At({0, 30, 10}), plane});
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{fixed});
    part.Call(slot::CreateRuleForReferences, RuleTypeKeepDistance, Array<int>{plane, fixed}, nullptr);
  }
};

// Configures once undisturbed to learn the stopping positions and the number of calls, then
// repeats the configure with a stop at each position and with a failure at a sample of the calls.
// After each of these the model must be as before and the drag must still lead to the same result.
void ExpectNothingWhereverItStops(HeldDrag& drag) {
  const std::string before = Dump(drag.body), moved = drag.Look();
  // Without this a drag that is always refused would compare equal to itself below.
  ASSERT_NE("", moved);
  std::vector<int> positions;
  StaticData::RecordPositions(&positions);
  const int callsBefore = CallsSoFar();
  ASSERT_TRUE(drag.part.Call(slot::OperationConfigure));
  const int calls = CallsSoFar() - callsBefore;
  StaticData::RecordPositions(nullptr);
  const auto expectNothing = [&] {
    EXPECT_TRUE(before == Dump(drag.body));
    EXPECT_TRUE(moved == drag.Look()) << "works afterwards";
  };

  // The set drops repeats, so a position that the configure passes many times is tried once.
  for (const int position : std::set<int>(positions.begin(), positions.end())) {
    SCOPED_TRACE("stopped at " + std::to_string(position));
    StaticData::AbortAt(position);
    EXPECT_FALSE(drag.part.Call(slot::OperationConfigure));
    EXPECT_EQ(ResultTypeAborted, drag.part.Result());
    // Both calls have to come before expectNothing, whose Look needs a configure that runs to its
    // end.
    StaticData::AbortAt(0);
    StaticData::ClearAbort();
    expectNothing();
  }
  // Tries the calls 1, 150, 299 and so on, since each try costs a configure and a whole drag.
  constexpr int kEvery = 149;
  for (int nth = 1; nth <= calls; nth += kEvery) {
    SCOPED_TRACE("failure of call " + std::to_string(nth));
    const int arrays = LiveArrays();
    {
      // The inner scope ends the failure before the arrays are counted and the drag is tried
      // again.
      const FailingCall failure(nullptr, nth, BX::Error::NoMemory);
      const bool isConfigured = drag.part.Call(slot::OperationConfigure);
      // A configure may get over a failed call. What it returns and the result of the part must
      // then agree.
      EXPECT_EQ(isConfigured ? ResultTypeSuccess : ResultTypeFailed, drag.part.Result());
    }
    EXPECT_EQ(arrays, LiveArrays());
    expectNothing();
  }
}

}  // namespace

// The host can stop a configure at many places, kernel and toolkit can fail at any call.
TEST(StoppedConfigure, LeavesNothing) {
  PulledBelt belt;
  ExpectNothingWhereverItStops(belt);
}

TEST(StoppedConfigure, LeavesNothingOfRules) {
  MirroredPlate plate;
  ExpectNothingWhereverItStops(plate);
}
