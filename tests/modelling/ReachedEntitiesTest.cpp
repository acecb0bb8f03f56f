// What an edit could reach is answered without one, and leaves the model as it is.

#include <gtest/gtest.h>

#include "api/HostedFind.h"
#include "host/Enums.h"
#include "host/Operations.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Debug.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Operation.h"
#include "host/slots/Profile.h"
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Staging.h"

using namespace QOR;

// The four corners are fixed one after another, and after each the part is asked again what could
// still move. The dump from before is compared at each question, so an answer that touches the
// wire fails.
TEST(ReachedEntities, TellWhichEndsAndEdgesOfAWireCanMove) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const std::vector<Vec3> corners = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
  const int wire = MakeWire(corners, true);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along)) << part.Result();
  const std::string before = Dump(wire);
  const auto count = [&] {
    Array<int> entities;
    // The flag and the list have to agree: true goes with at least one entity, false with an empty
    // list, as after the fourth corner.
    const bool canAnyMove = part.Call(slot::ComputeChangeableEntities, 0, nullptr, &entities);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(entities.GetSize() > 0, canAnyMove);
    EXPECT_EQ(before, Dump(wire));
    return entities.GetSize();
  };
  EXPECT_EQ(8, count());
  // An edge can move as long as one of its ends can.
  const int left[] = {7, 5, 3, 0};
  // Corner 0 takes just its own end away, from 8 to 7. Corner 1 takes its end and the edge back to
  // corner 0, which leaves 5, and corner 2 does likewise, which leaves 3. Corner 3 takes the last
  // end and the two edges beside it.
  for (int i = 0; i < 4; ++i) {
    part.Call(slot::CreateRelation, RelationTypeFixed,
              Array<int>{part.Call(slot::CreateReference, VertexAt(wire, corners[i]), 0)});
    ASSERT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(left[i], count()) << i;
  }
}

TEST(ReachedEntities, AreFoundFromOneFace) {
  HostedFind hosted;
  InteractionHandle& part = hosted.part;
  // The bosses end at the same height, z = 30, so this relationship can lead from the one top
  // given to the others.
  hosted.LookFor(GeometricFindRelationshipTypeSamePlane);
  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const int top = part.Call(slot::CreateReference, FaceAt(plate, {20, 30, 30}), 0);
  const Array<int> tops = {top}, none;
  const std::string before = Dump(plate);
  const auto propagate = [&](const Array<int>& references) {
    part.Call(slot::OperationPropagate, &references);
    return part.Result();
  };

  // Three refusals come first, each with a code of its own: the wrong algorithm, an empty list,
  // and a drag already staged. The drag has to be cleared before the loop, or it would still
  // conflict there.
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm1);
  EXPECT_EQ(ResultTypeNotAllowed, propagate(tops));
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  EXPECT_EQ(ResultTypeNoOperation, propagate(none));
  part.Call(slot::OperationSetDragOffsetValues, Array<int>{FaceAt(plate, {5, 5, 20})}, 0);
  EXPECT_EQ(ResultTypeConflict, propagate(tops));
  part.Call(slot::OperationClear);

  // The second round shows that the reset ends the first one: the same question succeeds again
  // instead of being answered with ResultTypePropagated.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(ResultTypeSuccess, propagate(tops));
    EXPECT_EQ(before, Dump(plate));
    EXPECT_LT(0, part.Call(slot::EquivalenceClassGetUsingClasses, top, nullptr, nullptr));
    EXPECT_EQ(ResultTypePropagated, propagate(tops));
    part.Call(slot::SetLockEllipseRadius, true);
    EXPECT_EQ(ResultTypePropagated, part.Result());
    if (i == 1) {  // without what was found nothing is left to ask about
      Array<OverdefinedRegion> regions;
      part.Call(slot::ClearFoundRelationships, true);
      part.Call(slot::DebugGetOverdefinedRegions, regions);
      EXPECT_EQ(ResultTypeFailed, part.Result());
    }
    part.Call(slot::OperationResetConfigure);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
}

// Both questions lock the options, and the host can end that without an edit.
TEST(ReachedEntities, LeaveTheWayFreeForWhatComesNext) {
  HostedFind hosted;
  InteractionHandle& part = hosted.part;
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const int wire = MakeWire(std::vector<Vec3>{{0, 0, 50}, {10, 0, 50}, {10, 10, 50}}, false), block = MakeBlock();
  const double origin[] = {0, 0, 50}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along)) << part.Result();
  const Array<int> top = {part.Call(slot::CreateReference, TopFace(block), 0)};
  // In the round without propagation, the first check reads the result of the option set at the
  // end of the round before. Once ComputeChangeableEntities was asked, the lock answers
  // ResultTypeConfigureAttempted, with or without a propagation in front.
  for (const bool propagates : {true, false, true}) {
    if (propagates) part.Call(slot::OperationPropagate, &top);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    Array<int> entities;
    EXPECT_TRUE(part.Call(slot::ComputeChangeableEntities, 0, nullptr, &entities));
    part.Call(slot::SetLockEllipseRadius, true);
    EXPECT_EQ(ResultTypeConfigureAttempted, part.Result());
    part.Call(slot::OperationResetConfigure);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    part.Call(slot::SetLockEllipseRadius, true);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
}
