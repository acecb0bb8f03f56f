// Angles that the host changes turn their ends about the line in which these meet.

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/RoundedProfile.h"
#include "api/HostedEdit.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Relation.h"
#include "host/slots/Stepping.h"
#include "modelling/Bodies.h"

using namespace QOR;

namespace {

// The corner between the two ends is cut out, so that neither has an edge there.
int MakeNotched() { return MakeProfile({{10, 0}, {100, 0}, {100, 30}, {0, 30}, {0, 10}, {10, 10}}); }
// The profile is given in x and z and is 60 deep. Its slope rises at 45 degrees from (10, 10) to
// (30, 30), so the slope and the bottom share a real edge at (10, 10).
int MakeWedge() { return MakeProfile({{10, 10}, {100, 10}, {100, 30}, {30, 30}}); }

// The sides beside the top and the bottom lean outwards from both, so a face that turns here grows
// at one end and shrinks at the other by different rules than in a block.
int MakeHexagon() { return MakeProfile({{-15, 0}, {15, 0}, {30, 20}, {15, 40}, {-15, 40}, {-30, 20}}); }
int MakeFilletedBracket() {
  // The arc from (18, 10) to (10, 18) about (18, 18) is a fillet of radius 8 in the inner corner
  // of an L that is 30 deep.
  return MakeRoundedProfile({{0, 0}, {80, 0}, {80, 10}, {18, 10, -1, 18, 18}, {10, 18}, {10, 60}, {0, 60}}, 30);
}
// The middle of that arc, half way through the depth.
const Vec3 kFillet{18 - 8 * kDiagonal, 15, 18 - 8 * kDiagonal};

// The slope cuts a triangle of height 20 from a section of 90 * 20 = 1800, and its area is 200 /
// tan of the angle at the bottom. Without a change that is 60 * (1800 - 200) = 96000; a change of
// 0.1 flattens the slope and leaves 93323.4, and -0.1 leaves 98188.4.
double VolumeOfWedge(double change) { return 60 * (1800 - 200 / std::tan(std::numbers::pi / 4 - change)); }

}  // namespace

TEST(DraggedAngles, TurnAboutTheCommonLine) {
  // The left side of the notched block runs from z = 10 to 30 and turns about z = 0, where the
  // corner is missing. It sweeps tan(0.1) * (900 - 100) / 2 of the section, which makes 2408 over
  // the depth of 60.
  const double turned = 60 * 400 * std::tan(0.1);
  const struct {
    const char* what;
    int (*make)();
    RelationType type;
    std::vector<Vec3> ends;  // the second one stays; the third one tells along what the angle is seen
    double volumes[2];       // with 0.1 more, and less
  } cases[] = {
      {"a line without an edge",
       MakeNotched,
       RelationTypePlanarAngle,
       {{0, 30, 20}, {50, 30, 0}, {50, 0, 20}},
       {174000 - turned, 174000 + turned}},
      {"an edge",
       MakeWedge,
       RelationTypeAngle,
       {{20, 30, 20}, {50, 30, 10}},
       {VolumeOfWedge(0.1), VolumeOfWedge(-0.1)}},
      {"the foot of a boss",
       MakeBossed,
       RelationTypeAngle,
       {{40, 30, 25}, {90, 50, 20}},
       {124000 + 1000 * std::tan(0.1), 124000 - 1000 * std::tan(0.1)}},
      {"no line, and so the middle",
       [] { return MakeBlock(); },
       RelationTypePlanarAngle,
       {{100, 30, 10}, {0, 30, 10}, {50, 0, 10}},
       {120000, 120000}},
  };
  // The wall of the boss is 10 high and 20 wide, so a turn about its foot adds 20 * 50 * tan(0.1)
  // = 100.3. A face that turns about its own middle gains on one half what it loses on the other,
  // hence 120000 twice.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HostedEdit edit(c.make);
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
    Array<int> ends;
    for (const Vec3& place : c.ends) ends.Add(part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
    const int angle = part.Call(slot::CreateRelation, c.type, ends);
    ASSERT_NE(0, angle) << part.Result();
    // Holds the second end, so that the whole change of the angle falls to the first one. The
    // expected volumes count on that.
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{ends[1]});
    const double start = part.Call(slot::RelationGetValue, angle);
    part.Call(slot::OperationSetDragRelationValue, angle);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    for (const int i : {0, 1}) {
      // Both values are measured from the start, so the second step goes to -0.1 and not back to
      // the start.
      part.Call(slot::OperationStepDragRelationValue, angle, start + (i == 0 ? 0.1 : -0.1));
      EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
      EXPECT_NEAR(c.volumes[i], Volume(edit.body), 1e-5) << i;
    }
  }
}

// The line in which they meet on the way back was nowhere on the way there. What turns about its middle has it in the
// same place afterwards, when a round edge has become an ellipse, the sides of the face don't run one way or fillets
// take more of it.
TEST(DraggedAngles, TurnParallelFacesThereAndBack) {
  const Vec3 left{0, 30, 10}, right{100, 30, 10}, front{50, 0, 10};
  const Vec3 foot{0, 0, -40}, head{0, 0, 0};
  const struct {
    int (*make)();
    RelationType type;
    std::vector<Vec3> ends;
  } cases[] = {
      {[] { return MakeBlock(); }, RelationTypeAngle, {left, right}},
      {[] { return MakeBlock(); }, RelationTypePlanarAngle, {left, right, front}},
      {[] { return MakeRoundBlock(4); }, RelationTypeAngle, {left, right}},
      {MakeFlattenedBar, RelationTypeAngle, {foot, head}},
      {MakeHexagon, RelationTypeAngle, {{0, 30, 0}, {0, 30, 40}}},
      {MakeFilletedBracket, RelationTypeAngle, {kFillet, {80, 15, 5}}},
  };
  // Both configure algorithms must find the same places again, so the cases run under either.
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    for (const auto& c : cases) {
      HostedEdit edit(c.make);
      InteractionHandle& part = edit.part;
      part.Call(slot::SetConfigureAlgorithm, algorithm);
      Array<int> ends;
      for (const Vec3& place : c.ends) ends.Add(part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
      const int angle = part.Call(slot::CreateRelation, c.type, ends);
      const double start = part.Call(slot::RelationGetValue, angle);
      // Two whole operations, so the way back begins from faces that do meet. In the block, sides
      // 100 apart and tilted by 0.02 meet about 100 / tan(0.02) = 4999 away. A turn about that
      // line until they are parallel would put both into one plane, so the second turn needs the
      // middle of the face instead.
      for (const double value : {start + 0.02, start}) {
        part.Call(slot::OperationSetDragRelationValue, angle);
        ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
        part.Call(slot::OperationStart);
        part.Call(slot::OperationStepDragRelationValue, angle, value);
        EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
        part.Call(slot::OperationEnd);
        part.Call(slot::OperationClear);
      }
      // Looks for the two ends at the places they had before both turns. The third one, where
      // there is one, gives only the direction of view and is not looked up.
      for (const int i : {0, 1}) EXPECT_NE(0, FaceAt(edit.body, c.ends[i])) << algorithm << " " << c.type << " " << i;
    }
  }
}

// A groove divides the top, whose other half nothing else moves.
TEST(DraggedAngles, TakeAlongWhatTheirEndsLeanOn) {
  HostedEdit edit(MakeGroovedBlock);
  InteractionHandle& part = edit.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  Array<int> ends;
  for (const Vec3& place : {Vec3{10, 30, 20}, {0, 30, 10}, {50, 0, 5}}) {
    ends.Add(part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
  }
  const int other = part.Call(slot::CreateReference, FaceAt(edit.body, {90, 30, 20}), 0);
  const int angle = part.Call(slot::CreateRelation, RelationTypePlanarAngle, ends);
  // Names the other half as moving with the first end, here the left half of the top.
  part.Call(slot::RelationSetEndData, angle, ends[0], Array<int>{}, Array<int>{other},
            Array<RelationEndBehaviourType>{RelationEndBehaviourTypeMoving});
  part.Call(slot::OperationSetDragRelationValue, angle);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, angle, part.Call(slot::RelationGetValue, angle) + 0.05);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  part.Call(slot::OperationEnd);
  // Made after the operation has ended, so this relation takes no part in the turn and serves only
  // to measure whether both halves still share a plane.
  const int together = part.Call(slot::CreateRelation, RelationTypeCoPlanar, Array<int>{ends[0], other});
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, together));
}

// The same is told in two ways: of faces that meet, and of parallel ones.
TEST(DraggedAngles, OfNinetyDegreesArePerpendicular) {
  // The slope runs from (100, 0) to (80, 40) and so meets the bottom at 63.4 degrees, while the
  // top is parallel to it.
  const Vec3 bottom{50, 30, 0}, slope{90, 30, 20}, top{40, 30, 40};
  for (const auto& places : {std::pair(bottom, slope), std::pair(bottom, top)}) {
    std::string dumps[2];
    for (const RelationType type : {RelationTypeAngle, RelationTypePerpendicular}) {
      // A body of its own for both relations, so that the dumps compare two results reached from
      // the same start.
      HostedEdit edit([] { return MakeProfile({{0, 0}, {100, 0}, {80, 40}, {0, 40}}); });
      Array<int> ends;
      for (const Vec3& place : {places.first, places.second})
        ends.Add(edit.part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
      const int relation = edit.part.Call(slot::CreateRelation, type, ends);
      // An angle needs its value, a quarter turn in radians, whereas the perpendicular relation is
      // complete without one.
      if (type == RelationTypeAngle) edit.part.Call(slot::RelationSetValue, relation, std::numbers::pi / 2);
      EXPECT_EQ(UpdateStatusModelChanged, edit.part.Call(slot::Update));
      // The comparison serves as the index: the angle writes dumps[1] and the perpendicular
      // dumps[0].
      dumps[type == RelationTypeAngle] = Dump(edit.body);
    }
    EXPECT_EQ(dumps[0], dumps[1]);
  }
}

TEST(DraggedAngles, MayBeSeenAlongAFixedFace) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    HostedEdit edit;
    InteractionHandle& part = edit.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    Array<int> faces;
    for (const Vec3& place : {Vec3{100, 30, 10}, {50, 30, 20}, {50, 0, 10}}) {
      faces.Add(part.Call(slot::CreateReference, FaceAt(edit.body, place), 0));
    }
    // Fixes the top and also the front, the face along which the angle is seen. Only the right
    // side is left to turn.
    for (const int i : {1, 2}) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{faces[i]});
    const int angle = part.Call(slot::CreateRelation, RelationTypePlanarAngle, faces);
    part.Call(slot::OperationSetDragRelationValue, angle);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << algorithm;
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragRelationValue, angle, part.Call(slot::RelationGetValue, angle) + 0.1);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << algorithm;
    // The side turns about its upper edge and takes a triangle of 20 * 20 / 2 * tan(0.1) from the
    // section, 1204 over the depth of 60, so 118796 remains.
    EXPECT_NEAR(120000 - 60 * 200 * std::tan(0.1), Volume(edit.body), 1e-6) << algorithm;
  }
}
