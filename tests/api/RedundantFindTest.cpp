/*
 * Checks that a find over three coplanar boss tops, two of them fixed, keeps one fixed top in the
 * class of the plane and lists the other as redundant.
 */
#include <gtest/gtest.h>

#include "HostedFind.h"

using namespace QOR;

namespace {

// Tops of one plane, some of them fixed.
struct FindOnFixedBosses : HostedFind {
  FindOnFixedBosses() { LookFor(GeometricFindRelationshipTypeSamePlane); }

  void Fix(int face) {
    part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{part.Call(slot::CreateReference, face, 0)});
    EXPECT_EQ(ResultTypeSuccess, part.Result());
  }
  // Find returns tags of several kinds of object, so the type is asked before the class type.
  // Gives 0 when no such class was found.
  int FindPlane() {
    for (const int tag : Find(plate, tops[0])) {
      if (part.Call(slot::GetObjectType, tag) == ObjectTypeEquivalenceClass &&
          part.Call(slot::EquivalenceClassGetType, tag) == EquivalenceClassTypeSamePlane) {
        return tag;
      }
    }
    return 0;
  }

  const int plate = MakePlate({.bosses = {{20, 30, 10, 10, 10}, {50, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const int tops[3] = {FaceAt(plate, {20, 30, 30}), FaceAt(plate, {50, 30, 30}), FaceAt(plate, {80, 30, 30})};
};

}  // namespace

TEST(RedundantFind, OneFixedFaceStandsForAll) {
  FindOnFixedBosses host;
  host.Fix(host.tops[1]);
  host.Fix(host.tops[2]);
  const int plane = host.FindPlane();
  ASSERT_NE(0, plane);
  // The top the find started from and the first fixed one are members, and tops[2] is left to the
  // redundant ones.
  EXPECT_EQ((HostedFind::Faces{{host.tops[0], 0}, {host.tops[1], 0}}), host.FacesOf(plane));
  Array<int> redundant;
  host.part.Call(slot::EquivalenceClassGetRedundantMembers, plane, &redundant, nullptr);
  EXPECT_EQ(Array<int>{host.tops[2]}, redundant);
}
