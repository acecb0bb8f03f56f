/*
 * Looks for faces that share a plane with the top of a boss and uses the classes found to check
 * which members a class has, which it can take in and which classes can merge. The classes come
 * from a real search rather than being put together by hand; only the wall of the hole gets a
 * class made directly.
 */
#include <gtest/gtest.h>

#include "HostedFind.h"
#include "host/slots/QueryRelationships.h"

using namespace QOR;

TEST(RelationshipQueries, JudgeMembersOfClasses) {
  HostedFind host;
  // Both bosses rise 10 above the plate, so their tops lie in one plane at z = 30.
  const int plate = MakePlate({.holes = {{50, 10, 3}}, .bosses = {{20, 30, 10, 10, 10}, {80, 30, 10, 10, 10}}});
  const int tops[] = {FaceAt(plate, {20, 30, 30}), FaceAt(plate, {80, 30, 30})};
  host.LookFor(GeometricFindRelationshipTypeSamePlane);
  int plane = 0, identical = 0;
  // The search gives classes of more than one type, in an order the test does not rely on; any
  // that is not of type SamePlane is kept as identical.
  for (const int tag : host.Find(plate, tops[0])) {
    const bool isPlane = host.part.Call(slot::EquivalenceClassGetType, tag) == EquivalenceClassTypeSamePlane;
    (isPlane ? plane : identical) = tag;
  }
  const int wall = host.part.Call(slot::CreateReference, FaceAt(plate, {53, 10, 10}), 0);
  const int wallClass =
      host.part.Call(slot::CreateEquivalenceClass, EquivalenceClassTypeIdentical, Array<int>{wall}, nullptr);
  const int top = host.part.Call(slot::CreateReference, tops[0], 0);

  const auto ask = [&host](const auto& slot, auto... arguments) {
    host.part.Call(slot, arguments...);
    return host.part.Result();
  };
  const struct {
    const char* what;
    int holder, member;
    // Both questions are put to the same pair, since their codes differ: a member already there
    // passes the first and gives ResultTypeAlreadyMember for the second.
    ResultType has, canAdd;
  } cases[] = {
      {"one that is there", plane, identical, ResultTypeSuccess, ResultTypeAlreadyMember},
      {"the wall of a hole", plane, wallClass, ResultTypeNotAMember, ResultTypeMemberTypeUnfit},
      {"no class", top, identical, ResultTypeNotFound, ResultTypeNotFound},
      {"no member", plane, 12345678, ResultTypeNotFound, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.has, ask(slot::QueryEquivalenceClassHasMember, c.holder, c.member, 0)) << c.what;
    EXPECT_EQ(c.canAdd, ask(slot::QueryEquivalenceClassCanAddMember, c.holder, c.member, 0)) << c.what;
  }
  EXPECT_EQ(ResultTypeClassTypesDiffer, ask(slot::QueryEquivalenceClassesCanMerge, plane, identical, 0));
  // A class cannot be merged with itself, and the code differs from the one for unlike types.
  EXPECT_EQ(ResultTypeNotFound, ask(slot::QueryEquivalenceClassesCanMerge, plane, plane, 0));
  for (const int index : {-1, 0, 7}) {
    EXPECT_EQ(ResultTypeNotFound, ask(slot::QueryFoundRelationshipIndexIsValid, index)) << index;
  }
}
