#include <gtest/gtest.h>

#include <cmath>

#include "HostedFind.h"
#include "support/Turned.h"

using namespace QOR;

namespace {

using Faces = HostedFind::Faces;

// What each relation ties this face to, and at which distance.
using Offsets = std::set<std::pair<Faces, double>>;
Offsets FindOffsets(HostedFind& host, int body, int face) {
  Array<int> classes, relations;
  for (const int tag : host.Find(body, face)) {
    (host.part.Call(slot::GetObjectType, tag) == ObjectTypeRelation ? relations : classes).Add(tag);
  }
  Offsets offsets;
  for (const int relation : relations) {
    EXPECT_EQ(RelationTypeOffset, host.part.Call(slot::RelationGetType, relation));
    Array<int> tags = classes;
    tags.Add(relation);
    for (const std::vector<Faces>& ends : host.GetRelations(tags, RelationTypeOffset)) {
      const double offset = std::abs(host.part.Call(slot::RelationGetValue, relation));
      const bool isFirst = ends[0].contains({face, 0}), isSecond = ends[1].contains({face, 0});
      if (isFirst || isSecond) offsets.insert({ends[isFirst ? 1 : 0], std::round(offset * 1e6) / 1e6});
    }
  }
  return offsets;
}

}  // namespace

TEST(FindOffsets, TellsTheOtherSideOfAWallOrAGap) {
  const struct {
    const char* what;
    int (*make)();
    Vec3 from, to;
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
  for (const double ratio : {5.0, 5.1}) {
    HostedFind host;
    const int block = MakeBlock();
    host.LookFor(GeometricFindRelationshipTypeOffset);
    host.part.Call(slot::SetMinimumOffsetSizeRatio, ratio);
    EXPECT_EQ(ratio == 5 ? 1u : 0u, FindOffsets(host, block, TopFace(block)).size()) << ratio;
  }
}
