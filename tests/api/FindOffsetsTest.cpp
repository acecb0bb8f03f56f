/*
 * Checks which faces or edges the host finds to be offsets of a given one, and at which distance.
 * A test makes its body, tells the host with LookFor to look for offsets, and then asks
 * FindOffsets, which searches from one face and reduces the relations to a set of partners and
 * distances. As sets are compared whole, a partner too many fails a test as much as a missing one.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "HostedFind.h"
#include "host/slots/Profile.h"
#include "kernel/bx_tokens.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

using Faces = HostedFind::Faces;

// What each relation ties this face to, and at which distance.
using Offsets = std::set<std::pair<Faces, double>>;
// Sorts the found tags into relations and the rest, then reads the relations one by one and keeps
// the end that the face is not in. A relation that does not touch the face adds nothing.
Offsets FindOffsets(HostedFind& host, int body, int face) {
  Array<int> classes, relations;
  for (const int tag : host.Find(body, face)) {
    (host.part.Call(slot::GetObjectType, tag) == ObjectTypeRelation ? relations : classes).Add(tag);
  }
  Offsets offsets;
  for (const int relation : relations) {
    EXPECT_EQ(RelationTypeOffset, host.part.Call(slot::RelationGetType, relation));
    // Only one relation goes in with the classes at a time, so that the ends that come back belong
    // to the value read for it.
    Array<int> tags = classes;
    tags.Add(relation);
    for (const std::vector<Faces>& ends : host.GetRelations(tags, RelationTypeOffset)) {
      // The sign is dropped, as the same gap is asked for from both of its sides.
      const double offset = std::abs(host.part.Call(slot::RelationGetValue, relation));
      const bool isFirst = ends[0].contains({face, 0}), isSecond = ends[1].contains({face, 0});
      // Rounded to six decimals because the set compares doubles exactly, and a computed 4 may be
      // off in its last digits.
      if (isFirst || isSecond) offsets.insert({ends[isFirst ? 1 : 0], std::round(offset * 1e6) / 1e6});
    }
  }
  return offsets;
}

}  // namespace

TEST(FindOffsets, TellsTheOtherSideOfAWallOrAGap) {
  const struct {
    const char* what;
    // A function instead of a body, so that the body is made only after the host of its round.
    int (*make)();
    Vec3 from, to;
    // Square to the walls, not along x. The funnel's walls rise 40 over 30 and are 5 apart along
    // x, from 22 to 27 at height 20, which makes 5 * 40 / 50 = 4.
    double offset;
  } cases[] = {
      {"block", [] { return MakeBlock(); }, {50, 30, 20}, {50, 30, 0}, 20},
      {"slot",
       [] {
         return MakePlate({.pockets = {{50, 30, 80, 4, 10}}});
       },
       {50, 28, 15},
       {50, 32, 15},
       4},
      {"cup",
       [] {
         return MakeTurned({{12, 0}, {12, 30}, {10, 30}, {10, 2}});
       },
       {12, 0, 15},
       {10, 0, 15},
       2},
      {"cup's foot",
       [] {
         return MakeTurned({{12, 0}, {12, 30}, {10, 30}, {10, 2}});
       },
       {0, 0, 0},
       {0, 0, 2},
       2},
      {"funnel",
       [] {
         return MakeTurned({{12, 0}, {42, 40}, {37, 40}, {10, 4}});
       },
       {27, 0, 20},
       {22, 0, 20},
       4},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HostedFind host;
    const int body = c.make();
    host.LookFor(GeometricFindRelationshipTypeOffset);
    const int from = FaceAt(body, c.from), to = FaceAt(body, c.to);
    EXPECT_EQ((Offsets{{{{to, 0}}, c.offset}}), FindOffsets(host, body, from));
    EXPECT_EQ((Offsets{{{{from, 0}}, c.offset}}), FindOffsets(host, body, to)) << "the other way round";
  }
}

TEST(FindOffsets, LeavesOutWhatIsTooFarForItsSize) {
  // Top and bottom are 20 apart, so a ratio of 5 asks for a size of 100 and 5.1 for one of 102.
  // The first is still met, the second no longer.
  for (const double ratio : {5.0, 5.1}) {
    HostedFind host;
    const int block = MakeBlock();
    host.LookFor(GeometricFindRelationshipTypeOffset);
    host.part.Call(slot::SetMinimumOffsetSizeRatio, ratio);
    EXPECT_EQ(ratio == 5 ? 1u : 0u, FindOffsets(host, block, TopFace(block)).size()) << ratio;
  }
}

// The middle of this wall is too short for its thickness to mean anything by itself.
TEST(FindOffsets, TrustsAShortWallThatContinuesALongOne) {
  // The wall is 15 thick throughout and its middle piece is 55 long, less than 4 times that. The
  // arm below it measures 100 or 60 on its outside, so only the first is long for its thickness,
  // and only then does the middle count.
  for (const double arm : {100, 60}) {
    HostedFind host;
    const double left = 100 - arm, right = 100 + arm;
    const int wall =
        MakeProfile({{left, 0}, {100, 0}, {100, 55}, {right, 55}, {right, 70}, {85, 70}, {85, 15}, {left, 15}});
    host.LookFor(GeometricFindRelationshipTypeOffset);
    Offsets expected;
    if (arm == 100) expected.insert({{{FaceAt(wall, {100, 30, 30}), 0}}, 15});
    EXPECT_EQ(expected, FindOffsets(host, wall, FaceAt(wall, {85, 30, 30}))) << arm;
  }
}

TEST(FindOffsets, TellsEdgesOfADrawing) {
  HostedFind host;
  const std::vector<Vec3> outer = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
  // This runs round the other way than the outer one and lies 5 inside it on all four sides.
  const std::vector<Vec3> inner = {{5, 5, 0}, {5, 55, 0}, {95, 55, 0}, {95, 5, 0}};
  NetBuilder rings(BX::BodyType::Wire);
  rings.Ring({50, 30, 0}, 10);
  rings.Ring({50, 30, 0}, 8);
  const int bodies[] = {MakeWire(outer, true), MakeWire(inner, true), rings.Commit()};
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  // The three wires become one profile, so that the search can go from an edge of one body to an
  // edge of another.
  ASSERT_NE(0, host.part.Call(slot::CreateProfile, Array<int>{bodies[0], bodies[1], bodies[2]}, position, normal, x));
  host.LookFor(GeometricFindRelationshipTypeOffset, {GeometricFindGeometryTypeLine, GeometricFindGeometryTypeCircle});

  const int line = EdgeAt(bodies[0], {50, 0, 0}), within = EdgeAt(bodies[1], {50, 5, 0});
  EXPECT_EQ((Offsets{{{{within, 0}}, 5}}), FindOffsets(host, bodies[0], line));
  // Both points are on the x side of the rings, at 50 + 10 and 50 + 8, so the rings are 2 apart.
  const int ring = EdgeAt(bodies[2], {60, 30, 0}), smaller = EdgeAt(bodies[2], {58, 30, 0});
  EXPECT_EQ((Offsets{{{{smaller, 0}}, 2}}), FindOffsets(host, bodies[2], ring));
}
