/*
 * Drives the relation slots of an interaction and checks what they return, what they refuse and
 * what a refusal leaves behind. A relation is created from an array of reference tags, then asked
 * or changed by its own tag. One block and the references to it are shared as a fixture, while the
 * last test and the one on drawn edges make their own bodies. The result belongs to the call just
 * made, so it is read before the next one.
 */
#include <gtest/gtest.h>

#include <limits>
#include <numbers>

#include "DrawnEdit.h"
#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Relation.h"

using namespace QOR;

namespace {

// The base makes the interaction before the members below call it. They are initialised in the
// order they stand, so block has to come before the references to its faces and edge.
class RelationsOfBlock : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }

  const int block = MakeBlock();
  // The block measures 100 by 60 by 20 from the origin. The points are the middle of the bottom,
  // of the face at x = 0, and of the edge along x, which is at right angles to that face.
  const int top = ReferTo(TopFace(block)), bottom = ReferTo(FaceAt(block, {50, 30, 0}));
  const int side = ReferTo(FaceAt(block, {0, 30, 10})), lower = ReferTo(EdgeAt(block, {50, 0, 0}));
};

}  // namespace

TEST_F(RelationsOfBlock, SayOfAReferenceWhatTheirTypeAllows) {
  const int parallel = part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{top, bottom});

  part.Call(slot::RelationSetReferenceHalfSpace, parallel, bottom, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ReferenceHalfSpaceTypeNegative, part.Call(slot::RelationGetReferenceHalfSpace, parallel, bottom));
  // The side is a valid reference but not one of this relation, which gives another result than
  // the tag 0 below.
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, side, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "of no reference of its own";
  part.Call(slot::RelationSetReferenceHalfSpace, parallel, 0, ReferenceHalfSpaceTypeNegative);
  EXPECT_EQ(ResultTypeNotFound, part.Result());

  // For a type without such a property the getters still return something, here the current
  // alignment and a sense of true, so it takes the result to tell a refusal from an answer.
  EXPECT_EQ(AlignmentTypeCurrent, part.Call(slot::RelationGetAlignment, parallel));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_TRUE(part.Call(slot::RelationGetReferenceSense, parallel, top));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::RelationSetValueConstrained, parallel, false);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
}

// A distance to a part that is not there would refuse every edit.
TEST_F(RelationsOfBlock, ReachTheCentreOfABallButNoAxis) {
  const int round = MakeRoundBlock(4), far = ReferTo(FaceAt(round, {100, 30, 10}));
  // The corner at the origin is part of a ball of radius 4 about (4, 4, 4). Going back 4 / sqrt(3)
  // = 2.309 along each axis gives about (1.69, 1.69, 1.69), a point on that ball.
  const int ball = ReferTo(FaceAt(round, Vec3{4, 4, 4} - 4 * std::numbers::inv_sqrt3 * Vec3{1, 1, 1}));
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{ball, far});
  for (const int end : {ball, far}) {
    part.Call(slot::RelationSetSubtype, distance, end, RelationSubtypeAxis, true);
    EXPECT_EQ(ResultTypeNotAllowed, part.Result());
    EXPECT_EQ(RelationSubtypeBoundary, part.Call(slot::RelationGetSubtype, distance, end));
  }
  part.Call(slot::RelationSetSubtype, distance, ball, RelationSubtypeCentre, true);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(RelationSubtypeCentre, part.Call(slot::RelationGetSubtype, distance, ball));
  // From the centre at x = 4 to the face at x = 100.
  EXPECT_NEAR(96, part.Call(slot::RelationGetValue, distance), 1e-9);

  const int fixed = part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{far});
  part.Call(slot::RelationSetSubtype, fixed, far, RelationSubtypeAxis, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result()) << "what is about one entity is about all of it";
}

TEST_F(RelationsOfBlock, AreMadeWholeOrNotAtAll) {
  const auto create = [&] { return part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom}); };
  // One undisturbed creation tells how many calls there are to fail. It also leaves the first
  // relation, which is why count starts at 1, and sets the number of live arrays that later
  // attempts must keep to.
  const int before = CallsSoFar();
  create();
  const int calls = CallsSoFar() - before;
  const int arrays = LiveArrays();
  int count = 1;
  for (int nth = 1; nth <= calls; ++nth) {
    SCOPED_TRACE("failure of call " + std::to_string(nth));
    {
      // The inner block ends the failure before the checks, so that their own calls do not run
      // into it.
      const FailingCall failure(nullptr, nth, 999);
      // A creation may get over a failed call and then has to show in the relation count; one that
      // returns 0 must add nothing.
      count += create() != 0;
    }
    EXPECT_EQ(count, part.Call(slot::GetRelationCount));
    EXPECT_EQ(arrays, LiveArrays());
  }
  EXPECT_NEAR(20, part.Call(slot::RelationGetValue, create()), 1e-9);
}

TEST_F(RelationsOfBlock, KeepWhatIsSaidOfTheirReferences) {
  const int relation = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
  EXPECT_EQ(2, part.Call(slot::RelationGetReferenceCount, relation));
  EXPECT_EQ(bottom, part.Call(slot::RelationGetReference, relation, 1));
  for (const int outside : {-1, 2}) {
    EXPECT_EQ(0, part.Call(slot::RelationGetReference, relation, outside));
    EXPECT_EQ(ResultTypeFailed, part.Result());
  }

  part.Call(slot::RelationSetValue, relation, std::numeric_limits<double>::quiet_NaN());
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  EXPECT_EQ(20, part.Call(slot::RelationGetValue, relation));

  ReferenceHelpData help, read;
  help.referenceHelpDataType = ReferenceHelpDataTypePosition;
  help.value = {1, 2, 3};
  part.Call(slot::RelationSetReferenceHelpData, relation, top, help);
  part.Call(slot::RelationGetReferenceHelpData, relation, top, read);
  EXPECT_EQ(help.value, read.value);
  help.value = {1, 2};
  part.Call(slot::RelationSetReferenceHelpData, relation, top, help);
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());

  // Filled beforehand, so that the getter has to replace what is there rather than append to it.
  Array<int> bound = {7}, ends = {7};
  Array<RelationEndBehaviourType> behaviours;
  // Behaviours belong to the ends by position: when 12345 is dropped, the Moving beside it has to
  // go too, or the two arrays would no longer match.
  part.Call(slot::RelationSetEndData, relation, top, Array<int>{}, Array<int>{side, 12345},
            Array<RelationEndBehaviourType>{RelationEndBehaviourTypeFixed, RelationEndBehaviourTypeMoving});
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::RelationGetEndData, relation, top, bound, ends, behaviours);
  EXPECT_EQ(Array<int>{}, bound);
  EXPECT_EQ(Array<int>{side}, ends) << "a tag that names nothing is left out";
  EXPECT_EQ(Array<RelationEndBehaviourType>{RelationEndBehaviourTypeFixed}, behaviours);
  // The side is no reference of the relation. ends still holds it from the read before, so the
  // empty array shows that a refused read clears its output.
  part.Call(slot::RelationGetEndData, relation, side, bound, ends, behaviours);
  EXPECT_EQ(ResultTypeReferenceRepeated, part.Result());
  EXPECT_EQ(Array<int>{}, ends);

  Array<Array<int>> first, second;
  EXPECT_EQ(0, part.Call(slot::RelationGetOffsetPairs, relation, first, second));
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it is no offset";
}

// A file could not tell which comes first.
TEST_F(RelationsOfBlock, AreNotBoundToThemselves) {
  const int height = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
  const int parallel = part.Call(slot::CreateRelation, RelationTypeParallel, Array<int>{top, bottom});
  // The order of the cases matters: the second binds height to parallel, and so the third, which
  // would bind parallel back to height, closes a ring and is refused.
  for (const auto& [relation, object, expected] : {std::tuple(height, height, ResultTypeNotAllowed),
                                                   {height, parallel, ResultTypeSuccess},
                                                   {parallel, height, ResultTypeNotAllowed}}) {
    part.Call(slot::RelationSetEndData, relation, top, Array<int>{object}, Array<int>{},
              Array<RelationEndBehaviourType>{});
    EXPECT_EQ(expected, part.Result()) << relation << ", " << object;
  }
}

// They would keep every other edit from being solved.
TEST_F(RelationsOfBlock, AreRefusedWhereNothingCanFulfilThem) {
  // A plane has no radius, half angle or length, and top and bottom have no axis to share. Top and
  // side are at right angles, as are side and the lower edge.
  const struct {
    RelationType type;
    Array<int> references;
  } cases[] = {
      {RelationTypeRadius, {top}},
      {RelationTypeHalfAngle, {top}},
      {RelationTypeLength, {top}},
      {RelationTypeConcentric, {top, bottom}},
      {RelationTypeTangent, {top, side}},
      {RelationTypeNormal, {top, side}},
      {RelationTypeEqualLength, {top, side}},
      {RelationTypeEqualCurvature, {top, side}},
      {RelationTypeEqualRadius, {top, side}},
      {RelationTypeMidPoint, {top, bottom, side}},
      {RelationTypeCoPlaxis, {top, bottom, side}},
      {RelationTypeCoPlanar, {top, side}},
      {RelationTypeCoincident, {top, side}},
      {RelationTypeOffset, {top, side}},
      {RelationTypeCoincident, {side, lower}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(0, part.Call(slot::CreateRelation, c.type, c.references)) << c.type;
    EXPECT_EQ(ResultTypeConflict, part.Result()) << c.type;
  }
  EXPECT_EQ(0, part.Call(slot::GetRelationCount));
}

// Where on the curve they hold may be said later.
TEST(RelationsOfDrawnEdges, AreRefusedWhereNothingCanFulfilThem) {
  DrawnEdit edit([] {
    NetBuilder builder(BX::BodyType::Wire);
    builder.Straight({0, 0, 0}, {50, 0, 0});
    DrawHole(builder, {0, 20, 0}, 10);
    DrawFreeCurve(builder, {{{50, 0, 0}, {70, 5, 0}, {65, 30, 0}, {50, 40, 0}}});
    DrawHole(builder, {0, 50, 0}, 5);
    builder.Straight({-20, 0, 0}, {-20, 50, 0});
    return builder.Commit();
  });
  // The names below rely on the edges coming in the order drawn: line along x, circle about (0,
  // 20), free curve, circle about (0, 50), line at x = -20.
  const auto edges = VOVERAD019::QORBody::FromTag(edit.wire).GetEdges(Version{});
  const int line = edit.part.Call(slot::CreateReference, edges[0], 0),
            circle = edit.part.Call(slot::CreateReference, edges[1], 0),
            curve = edit.part.Call(slot::CreateReference, edges[2], 0),
            other = edit.part.Call(slot::CreateReference, edges[3], 0),
            upright = edit.part.Call(slot::CreateReference, edges[4], 0);
  // What counts is whether a relation could be fulfilled, not whether it holds already: the
  // circles' centres are 30 apart and may still be made concentric. The place of a reference
  // counts too, for a planar angle takes a circle as its third but not as its second.
  const struct {
    RelationType type;
    Array<int> references;
    bool isMade;
  } cases[] = {
      {RelationTypeNormal, {line, curve}, false},
      {RelationTypeNormal, {line, circle}, false},
      {RelationTypeEqualDirection, {line, curve}, true},
      {RelationTypeEqualDirection, {line, circle}, false},
      {RelationTypeEqualCurvature, {circle, curve}, true},
      {RelationTypeEqualCurvature, {line, curve}, false},
      {RelationTypePerpendicular, {line, circle}, true},
      {RelationTypePerpendicular, {circle, other}, false},
      {RelationTypeParallel, {line, circle}, false},
      {RelationTypeConcentric, {line, circle}, false},
      {RelationTypeConcentric, {circle, other}, true},
      {RelationTypeOffset, {circle, other}, false},
      {RelationTypeSymmetric, {circle, other, line}, true},
      {RelationTypeSymmetric, {line, circle, upright}, false},
      {RelationTypePlanarAngle, {line, upright, other}, true},
      {RelationTypePlanarAngle, {line, circle, upright}, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.isMade, edit.part.Call(slot::CreateRelation, c.type, c.references) != 0) << c.type;
    EXPECT_EQ(c.isMade ? ResultTypeSuccess : ResultTypeConflict, edit.part.Result()) << c.type;
  }
}

// The faces are fixed 20 apart, so a distance of 25 contradicts them, and the update has to report
// that instead of a solution.
TEST_F(RelationsOfBlock, SayWhenTheyAreNotSolved) {
  for (const int end : {top, bottom}) part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{end});
  const int distance = part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{top, bottom});
  part.Call(slot::RelationSetValue, distance, 25.0);
  EXPECT_EQ(UpdateStatusNotSolved, part.Call(slot::Update));
}

TEST(RelationsOfADeletedFace, DoNotHold) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int wall = FaceAt(MakePlate({.holes = {{50, 30, 5}}}), {55, 30, 10});
  const Array<int> ends{part.Call(slot::CreateReference, wall, 0)};
  const int radius = part.Call(slot::CreateRelation, RelationTypeRadius, ends);
  // Satisfied before the deletion, so the false below comes from the missing face.
  EXPECT_TRUE(part.Call(slot::ObjectIsSatisfied, radius));
  part.Call(slot::DeleteFaces, Array<int>{wall}, part.Call(slot::CreateDeleteFacesOptions));
  EXPECT_FALSE(part.Call(slot::ObjectIsSatisfied, radius));
}
