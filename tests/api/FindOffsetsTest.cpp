#include <gtest/gtest.h>

#include <cmath>

#include "HostedFind.h"

using namespace QOR;

namespace {

using Faces = HostedFind::Faces;

// The faces that a relation of offset ties to this one, each with the distance.
std::map<int, double> FindOffsets(HostedFind& host, int body, int face) {
  std::map<int, double> offsets;
  const Array<int> found = host.Find(body, face);
  for (const int tag : found) {
    if (host.part.Call(slot::GetObjectType, tag) != ObjectTypeRelation) continue;
    EXPECT_EQ(RelationTypeOffset, host.part.Call(slot::RelationGetType, tag));
    const double offset = std::abs(host.part.Call(slot::RelationGetValue, tag));
    for (const std::vector<Faces>& ends : host.GetRelations({tag}, RelationTypeOffset)) {
      for (const Faces& end : ends) {
        for (const auto& [other, instance] : end) offsets[other] = offset;
      }
    }
  }
  offsets.erase(face);
  return offsets;
}

}  // namespace

TEST(FindOffsets, TellsTheOtherSideOfAWallOrAGap) {
  const struct {
    const char* what;
    PlateShape shape;
    Vec3 from, to;
    double offset;
    double ratio;
    bool isFound;
  } cases[] = {
      {"block", {}, {50, 30, 20}, {50, 30, 0}, 20, 5, true},
      {"too far apart for its size", {}, {50, 30, 20}, {50, 30, 0}, 20, 5.1, false},
      {"slot", {.pockets = {{50, 30, 80, 4, 10}}}, {50, 28, 15}, {50, 32, 15}, 4, 5, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    HostedFind host;
    const int plate = MakePlate(c.shape);
    host.LookFor(GeometricFindRelationshipTypeOffset);
    host.part.Call(slot::SetMinimumOffsetSizeRatio, c.ratio);
    std::map<int, double> expected;
    if (c.isFound) expected[FaceAt(plate, c.to)] = c.offset;
    EXPECT_EQ(expected, FindOffsets(host, plate, FaceAt(plate, c.from)));
  }
}
