/*
 * Checks which relations a search reports between a face and others that it touches, lines up with
 * or runs smoothly into. Each case builds its own HostedFind and says with LookFor what to look
 * for before it calls Find. GetRelations turns the answer into sets of ends, in which a face tag
 * goes with its instance, or with 0 where the body is not placed.
 */
#include <gtest/gtest.h>

#include "HostedFind.h"
#include "host/slots/Part.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

using Faces = HostedFind::Faces;
using Ends = std::vector<Faces>;

}  // namespace

TEST(FindContacts, TellsOnWhichWallAHoleSits) {
  // The pocket is 20 wide about x = 60, so its near wall lies in the plane x = 50. Only the hole
  // with its axis in that plane counts; 1e-6 beside it is already too far.
  for (const double x : {50.0, 49.0, 50 - 1e-6}) {
    HostedFind host;
    const int plate = MakePlate({.holes = {{x, 10, 3}}, .pockets = {{60, 30, 20, 10, 5}}});
    const int hole = FaceAt(plate, {x - 3, 10, 10}), wall = FaceAt(plate, {50, 30, 18});
    host.LookFor(GeometricFindRelationshipTypeLiesOnPlane,
                 {GeometricFindGeometryTypePlane, GeometricFindGeometryTypeCylinder});
    const auto relations = host.GetRelations(host.Find(plate, hole), RelationTypeCoincident);
    if (x == 50) {
      EXPECT_EQ((std::multiset<Ends>{{{{hole, 0}}, {{wall, 0}}}}), relations);
    } else {
      EXPECT_TRUE(relations.empty()) << x;
    }
  }
}

TEST(FindContacts, TellsWhichPlacedPartsTouch) {
  for (const double gap : {0.0, 1.0, 1e-6}) {
    HostedFind host;
    const int block = MakeBlock(), rod = MakeCylinder(10, 20);
    const int round = FaceAt(rod, {10, 0, 10}), side = FaceAt(block, {0, 30, 10});
    Double4x4 placement;
    const int stands = host.part.Call(slot::CreateInstance, block, placement);
    // The rod has a radius of 10 and the block's side is at x = 0, so they touch at a gap of 0.
    // The block is placed before the shared matrix is changed.
    placement.m[0][3] = -10 - gap;
    placement.m[1][3] = 30;
    const int leans = host.part.Call(slot::CreateInstance, rod, placement);
    host.LookFor(GeometricFindRelationshipTypeTangent);
    const auto relations = host.GetRelations(host.Find(leans, round), RelationTypeTangent);
    if (gap == 0) {
      EXPECT_EQ((std::multiset<Ends>{{{{round, leans}}, {{side, stands}}}}), relations);
    } else {
      EXPECT_TRUE(relations.empty()) << gap;
    }
  }
}

TEST(FindContacts, FollowsSmoothEdgesAsFarAsTheLevelSays) {
  const struct {
    GeometricFindLevel level;
    std::size_t expected;
  } cases[] = {{GeometricFindLevelOne, 2}, {GeometricFindLevelAll, 4}};
  for (const auto& c : cases) {
    HostedFind host;
    const int slotted = MakeSlotted(-5);
    host.LookFor({{GeometricFindRelationshipTypeTangentAtEdge, c.level}});
    const int wall = FaceAt(slotted, {50, 25, 18});
    EXPECT_EQ(c.expected, host.GetRelations(host.Find(slotted, wall), RelationTypeTangent).size());
  }
}

TEST(FindContacts, TellsWhichAxesLieInOnePlane) {
  HostedFind host;
  const int plate = MakePlate({.holes = {{20, 30, 5}, {50, 30, 4}, {80, 30, 3}, {80, 50, 5}}});
  const int holes[] = {FaceAt(plate, {15, 30, 10}), FaceAt(plate, {46, 30, 10}), FaceAt(plate, {77, 30, 10})};
  // The side at x = 0 looks along x, and the plane through the first axis in that direction is y =
  // 30. It holds three of the axes but not the one at y = 50.
  const int along = host.part.Call(slot::CreateReference, FaceAt(plate, {0, 30, 10}), 0);
  host.part.Call(slot::SetCoplaxisReferences, Array<int>{along});
  host.LookFor(GeometricFindRelationshipTypeCoplaxis, {GeometricFindGeometryTypeCylinder});
  std::multiset<Faces> onPlane;
  for (const Ends& ends : host.GetRelations(host.Find(plate, holes[0]), RelationTypeCoincident))
    onPlane.insert(ends[1]);
  EXPECT_EQ((std::multiset<Faces>{{{holes[0], 0}}, {{holes[1], 0}}, {{holes[2], 0}}}), onPlane);
}
