// A feature that moves as a whole, and the host that knows its shape.

#include <gtest/gtest.h>

#include <cmath>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/HostedEdit.h"
#include "host/Enums.h"
#include "host/slots/Callback.h"
#include "host/slots/Feature.h"
#include "host/slots/Operation.h"
#include "host/slots/RPF.h"
#include "host/slots/Stepping.h"

using namespace QOR;
using VOVERAD019::FeatureDefinition;
using VOVERAD019::KYMUtils;
using VOVERAD019::QORBody;

namespace {

// A boss of which one more face is to come. So the host is asked for its shape before it moves.
class BossOfHost : public testing::Test, protected Hosted {
 protected:
  // The callback is a static function that gets no pointer to the fixture, so present_ has to be
  // set before the host can be asked. The boss is declared as resting on the top of the plate.
  BossOfHost() {
    present_ = this;
    feature = Declare(body, faces, {FaceAt(body, {10, 10, 20})});
    part.Call(slot::SetReplaceToolBodyCallback, ReplaceToolBody);
  }

  // The labels 1 to 5 go to the faces in the order given, so exactly five are needed. With
  // FacesOfBoss that means 1 for the top, 2 and 3 for the sides at low and high x, 4 and 5 for
  // those at low and high y. A canonical count of 6 against five faces leaves the feature one
  // short. Unders may be empty, as for a tool.
  static int Declare(int body, const std::vector<int>& faces, const std::vector<int>& unders) {
    FeatureMultipleBodyParameters siblings{{QORBody::FromTag(body)}, kNewestVersion, 0, false, true};
    return KYMUtils::MakeFeature(siblings, {.topols = faces,
                                            .labels = {1, 2, 3, 4, 5},
                                            .canonicalTopols = 6,
                                            .unders = unders,
                                            .underLabels = std::vector<int>(unders.size(), 1),
                                            .canonicalUnders = 1,
                                            .type = KYM::FeatureType::Rigid,
                                            .identifier = 7});
  }

  // Passes the question on to the answer that the test has set, and counts it. A test must set the
  // answer before it configures or edits, since calling an empty std::function throws.
  static FeatureProcedureCallbackStatus ReplaceToolBody(int, int feature, int, int identifier, int partition,
                                                        int information) {
    EXPECT_EQ(present_->feature, feature);
    EXPECT_EQ(7, identifier);
    ++present_->calls;
    return present_->answer(partition, information);
  }

  // Finds the faces by a point in the middle of each. Width is measured along x only, while the
  // sides in y stay at 20 and 40. A boss 30 wide and 15 high has its sides at x = 35 and 65, and
  // they are looked up at z = 27.5.
  static std::vector<int> FacesOfBoss(int body, double width, double height) {
    const double left = 50 - width / 2, right = 50 + width / 2, middle = 20 + height / 2;
    std::vector<int> faces;
    for (const Vec3& place :
         {Vec3{50, 30, 20 + height}, {left, 30, middle}, {right, 30, middle}, {50, 20, middle}, {50, 40, middle}}) {
      faces.push_back(FaceAt(body, place));
    }
    return faces;
  }

  // The boss in a sheet, as it is unless other faces are given.
  int MakeTool(int partition, const std::vector<int>* others = nullptr) {
    std::vector<QORBody> sheets;
    QORBody::MakeSheetBodiesFromFaces(others ? *others : faces, sheets);
    EXPECT_EQ(1, sheets.size());
    // The sheet has to go into the partition that the host was handed with the question.
    sheets[0].ChangePartition(kNewestVersion, partition);
    // The copy is declared as a feature of its own so that its faces carry labels too, in the
    // order in which the sheet lists them. It rests on nothing, as the plate is not in the sheet.
    EXPECT_NE(0, Declare(sheets[0].tag(), sheets[0].GetOwnFaces(), {}));
    return sheets[0].tag();
  }

  // Takes the boss from a new plate, because the body under test may have a wider one by the time
  // this is called. The tool goes back through the reference parameter, and the other outputs are
  // left as they came.
  static void MakePlainTool(int, int, int partition, int& tool, int&, ResultType&) {
    const std::vector<int> plain = FacesOfBoss(MakePlate({.bosses = {{50, 30, 20, 20, 10}}}), 20, 10);
    tool = present_->MakeTool(partition, &plain);
  }

  // Selects the side at x = 60 and sets a drag along x. The result is that of OperationConfigure,
  // during which the host is asked for the shape.
  bool Configure() {
    part.Call(slot::AddSelectedReference, part.Call(slot::CreateReference, faces[2], 0));
    const double origin[] = {0, 0, 0}, way[] = {1, 0, 0};
    part.Call(slot::OperationSetDragLinear, origin, way, origin);
    return part.Call(slot::OperationConfigure);
  }

  static constexpr auto kDone = FeatureProcedureCallbackStatusSuccess;

  // Members are initialised in the order they are declared, so body must stay ahead of faces,
  // which are looked up on it. Both are ready when the constructor declares the feature.
  const int body = MakePlate({.bosses = {{50, 30, 20, 20, 10}}});
  const std::vector<int> faces = FacesOfBoss(body, 20, 10);
  int feature = 0, calls = 0;
  std::function<FeatureProcedureCallbackStatus(int partition, int information)> answer;

  static inline BossOfHost* present_ = nullptr;
};

}  // namespace

TEST_F(BossOfHost, StaysWhereTheHostKnowsNoShape) {
  answer = [](int, int) { return FeatureProcedureCallbackStatus(1); };
  EXPECT_FALSE(Configure());
  EXPECT_EQ(ResultTypeFeatureCallbackFailed, part.Result());
  EXPECT_EQ(1, calls);
  answer = [](int, int) { return kDone; };
  // The selection and the drag are still set from the first try, so configuring is all that is
  // repeated. This time the host reports success but sets no tool, which must fail as well.
  EXPECT_FALSE(part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "no shape was given";
}

TEST_F(BossOfHost, TakesOnlyItsOwnShape) {
  const auto code = [this](const auto& entry, const auto&... arguments) {
    part.Call(entry, arguments...);
    return part.Result();
  };
  // The checks run inside the callback, because the information handle is handed over only there.
  // Their order matters: labels can be related only after a tool has been accepted.
  answer = [&](int partition, int information) {
    const Array<int> labels = {1, 2, 3, 4, 5};
    constexpr auto kSame = RPFLabelRelationshipTypeSame;
    const Array<RPFLabelRelationshipType> same = {kSame, kSame, kSame, kSame, kSame};
    constexpr auto relate = slot::RPFInformationSetTargetToToolLabelRelationships;
    EXPECT_EQ(ResultType(58), code(relate, information, labels, labels, same)) << "there is no tool yet";
    EXPECT_EQ(ResultTypeGeometryUnfit, code(slot::RPFInformationSetToolBody, information, body));
    const int tool = MakeTool(partition);
    EXPECT_EQ(ResultTypeSuccess, code(slot::RPFInformationSetToolBody, information, tool));
    EXPECT_EQ(tool, part.Call(slot::RPFInformationGetToolBody, information));

    EXPECT_EQ(ResultTypeSuccess, code(relate, information, labels, labels, same));
    // Label 1 appears twice among the targets here, and label 9 in the next call is not one of the
    // five declared.
    EXPECT_EQ(ResultTypeRepeated, code(relate, information, Array<int>{1, 1}, Array<int>{1, 2}, same));
    EXPECT_EQ(ResultTypeLabelUnknown, code(relate, information, Array<int>{9}, Array<int>{1}, same));
    // The arrays start with a 7 so that an emptied result can be told from one never written. The
    // five pairs accepted earlier are gone too.
    Array<int> targets = {7}, tools = {7};
    Array<RPFLabelRelationshipType> types;
    part.Call(slot::RPFInformationGetTargetToToolLabelRelationships, information, targets, tools, types);
    EXPECT_EQ(Array<int>{}, targets) << "a refused call leaves nothing";

    const int shell = QORBody::FromTag(tool).GetShells(kNewestVersion).front();
    const Array<int> shells = {shell, shell, shell, shell, shell};
    constexpr auto place = slot::RPFInformationSetTargetLabelToolShells;
    // Naming two of the five labels is refused. With all five it succeeds, even though they all
    // point to the same shell.
    EXPECT_EQ(ResultTypeNotReached, code(place, information, Array<int>{1, 2}, shells));
    EXPECT_EQ(ResultTypeSuccess, code(place, information, labels, shells));
    return kDone;
  };
  EXPECT_TRUE(Configure()) << part.Result();
  EXPECT_EQ(1, calls);
}

TEST_F(BossOfHost, MovesInTheShapeThatTheHostKnows) {
  answer = [this](int partition, int information) {
    part.Call(slot::RPFInformationSetToolBody, information, MakeTool(partition));
    return kDone;
  };
  ASSERT_TRUE(Configure()) << part.Result();
  part.Call(slot::OperationStart);
  // Steps are measured from the start and do not add up: 7 followed by 3 puts the side at 63, not
  // at 70. The volume stays at 120000 + 20 * 20 * 10 throughout.
  for (const double x : {1e-4, 7.0, 3.0}) {
    const double place[] = {x, 0, 0};
    part.Call(slot::OperationStepDragLinear, place);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << x << ": " << part.Result();
    EXPECT_NEAR(124000, Volume(body), 1e-5) << x;
    EXPECT_NE(0, FaceAt(body, {60 + x, 30, 25})) << x;
  }
  // The shape is asked for once, while configuring, and serves all three updates.
  EXPECT_EQ(1, calls);
}

// The host has turned the boss half round, and says so of two of its sides.
TEST_F(BossOfHost, TakesATurnedShape) {
  answer = [this](int partition, int information) {
    const int tool = MakeTool(partition);
    // Half a turn about the middle of the boss maps its square outline onto itself but swaps
    // opposite sides, so the one at x = 40 lands at x = 60. Place alone would pair the sides
    // wrongly, and the labels say which belongs to which.
    MoveBody(tool, kernel::Transform::Rotation({50, 30, 0}, {0, 0, 1}, std::acos(-1)));
    part.Call(slot::RPFInformationSetToolBody, information, tool);
    constexpr auto kSame = RPFLabelRelationshipTypeSame;
    part.Call(slot::RPFInformationSetTargetToToolLabelRelationships, information, Array<int>{2, 3}, Array<int>{2, 3},
              Array<RPFLabelRelationshipType>{kSame, kSame});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return kDone;
  };
  ASSERT_TRUE(Configure()) << part.Result();
  part.Call(slot::OperationStart);
  const double place[] = {7, 0, 0};
  part.Call(slot::OperationStepDragLinear, place);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  EXPECT_NEAR(124000, Volume(body), 1e-5);
  EXPECT_NE(0, FaceAt(body, {67, 30, 25}));
}

// Hosts that know nothing of labels hand over the body alone.
TEST_F(BossOfHost, GetsTheShapeThatAnEditGivesIt) {
  const std::vector<int> wider = FacesOfBoss(MakePlate({.bosses = {{50, 30, 30, 20, 15}}}), 30, 15);
  answer = [&](int partition, int information) {
    part.Call(slot::RPFInformationSetToolBody, information, MakeTool(partition, &wider));
    return kDone;
  };
  part.Call(slot::EditProceduralFeature, feature);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // The new boss is 30 * 20 * 15 = 9000 on a plate of 120000, where the old one had 4000.
  EXPECT_NEAR(129000, Volume(body), 1e-5);

  // The first callback is taken away so that the edit fails, and so that the success after it can
  // come only from the other callback.
  part.Call(slot::SetReplaceToolBodyCallback, nullptr);
  part.Call(slot::EditProceduralFeature, feature);
  EXPECT_NE(ResultTypeSuccess, part.Result()) << "nobody knows a shape";
  part.Call(slot::SetFeatureProcedureCallback, MakePlainTool);
  part.Call(slot::EditProceduralFeature, feature);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NEAR(124000, Volume(body), 1e-5);
}
