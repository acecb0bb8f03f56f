/*
 * Checks the queries that judge relations, mirrors and rules: what may support an end, which help
 * a reference accepts, and which references belong. All tests share a plate with a bore and a boss
 * and four references to its flat outer faces, and add the relations they need. A query is made
 * through Check, which hands back the result code, and the tables pair inputs that differ in
 * little with the code expected for them. The faces are found by points, so the coordinates have
 * to fit the plate built in the fixture.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/Body.h"
#include "host/slots/QueryPatterns.h"
#include "host/slots/QueryRelations.h"
#include "host/slots/QueryRelationships.h"
#include "host/slots/Relation.h"
#include "host/slots/Rule.h"
#include "host/slots/Structure.h"
#include "kernel/bx.h"

using namespace QOR;

namespace {

class RelationsToCheck : public testing::Test, protected Hosted {
 protected:
  int ReferTo(int entity) { return part.Call(slot::CreateReference, entity, 0); }
  // Gives the tag of the new relation. Two tests assert that it is not 0, since a query about no
  // relation could give an expected refusal for the wrong reason.
  int Relate(RelationType type, const Array<int>& references) {
    return part.Call(slot::CreateRelation, type, references);
  }
  // Takes the slot as a template parameter because the queries differ in their arguments. The code
  // is read from part directly after the call it belongs to.
  template <class Slot, class... Arguments>
  ResultType Check(const Slot& entry, const Arguments&... arguments) {
    part.Call(entry, arguments...);
    return part.Result();
  }

  // The bore has its centre at (80, 30) and a radius of 5, so x = 85 is on its wall. The boss is
  // 30 long around x = 35 and thus ends at x = 50, halfway along the plate.
  const int body = MakePlate({.holes = {{80, 30, 5}}, .bosses = {{35, 30, 30, 20, 10}}});
  // Both points are at (90, 10), clear of the bore and the boss, so that they hit the large faces
  // of the plate at heights 20 and 0.
  const int top = ReferTo(FaceAt(body, {90, 10, 20})), bottom = ReferTo(FaceAt(body, {90, 10, 0}));
  const int side = ReferTo(FaceAt(body, {100, 30, 10})), front = ReferTo(FaceAt(body, {50, 0, 10}));
};

}  // namespace

TEST_F(RelationsToCheck, AreSupportedByWhatHangsTogetherWithAnEnd) {
  // The three relations form a chain: height joins bottom to top, width leads from top to side,
  // and apart goes on from side to front. The rows ask what may support height at one of its ends.
  const int height = Relate(RelationTypeDistance, {top, bottom});
  const int width = Relate(RelationTypeDistance, {top, side});
  const int apart = Relate(RelationTypeParallel, {side, front});
  const struct {
    const char* what;
    int end;
    // The objects are the relations offered as support, and the entities are the references they
    // should lead to. From top, width reaches side and apart then reaches front, so {width, apart}
    // with {side, front} passes. With width alone front is out of reach, and apart alone does not
    // touch top at all. In the second row side is no end of height, for which
    // ResultTypeReferenceRepeated is expected.
    Array<int> objects, entities;
    ResultType expected;
  } cases[] = {
      {"nothing", top, {}, {}, ResultTypeSuccess},
      {"an end of another relation", side, {width}, {}, ResultTypeReferenceRepeated},
      {"a reference in place of a relation", top, {side}, {}, ResultTypeNotAllowed},
      {"an object that is none", top, {width, 0}, {}, ResultTypeNotAllowed},
      {"the relation itself", top, {height}, {}, ResultTypeNotAllowed},
      {"an entity that no reference names", top, {width}, {body}, ResultTypeNotFound},
      {"one twice", top, {width, width}, {}, ResultTypeRepeated},
      {"an entity twice", top, {width}, {side, side}, ResultTypeRepeated},
      {"a relation at the end that leads to the entity", top, {width, apart}, {side, front}, ResultTypeSuccess},
      {"something foreign in between", top, {width}, {front}, ResultTypeForeignConstraint},
      {"a relation elsewhere", top, {apart}, {}, ResultTypeDeadEnd},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, Check(slot::QueryRelationEndDataIsValid, height, c.end, c.objects, c.entities, 0)) << c.what;
  }
}

TEST_F(RelationsToCheck, TakeHelpThatLiesOnTheirCurves) {
  // One curve is a circle and the other a straight line, because what counts as good help depends
  // on the kind of curve.
  const int rim = ReferTo(EdgeAt(body, {85, 30, 20})), edge = ReferTo(EdgeAt(body, {100, 30, 20}));
  const int relation = Relate(RelationTypeTangent, {edge, rim});
  ASSERT_NE(0, relation);
  // Sets only the type and the numbers; the other fields keep their defaults.
  const auto help = [](ReferenceHelpDataType type, const Array<double>& value) {
    ReferenceHelpData data;
    data.referenceHelpDataType = type;
    data.value = value;
    return data;
  };
  // A position takes three numbers and goes with the circle, not with the line. A fixed parameter
  // passes for the line with no number at all. The last two rows tell a reference outside the
  // relation, ResultTypeNotAllowed, from a tag that is no reference, ResultTypeNotFound.
  const struct {
    const char* what;
    int reference;
    ReferenceHelpData data;
    ResultType expected;
  } cases[] = {
      {"a position on a circle", rim, help(ReferenceHelpDataTypePosition, {1, 2, 3}), ResultTypeSuccess},
      {"half a position", rim, help(ReferenceHelpDataTypePosition, {1, 2}), ResultTypeNotFound},
      {"a position on a line", edge, help(ReferenceHelpDataTypePosition, {1, 2, 3}), ResultTypeNotFound},
      {"a parameter of a circle", rim, help(ReferenceHelpDataTypeParameter, {0}), ResultTypeNotFound},
      {"a fixed parameter", edge, help(ReferenceHelpDataTypeFixedParameter, {}), ResultTypeSuccess},
      {"of a face", top, help(ReferenceHelpDataTypeNone, {}), ResultTypeNotAllowed},
      {"of nothing", 12345, help(ReferenceHelpDataTypeNone, {}), ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, Check(slot::QueryReferenceHelpDataIsValid, relation, c.reference, c.data)) << c.what;
  }
}

TEST_F(RelationsToCheck, HaveVerticesOnTheirSymmetricSides) {
  const int left = ReferTo(EdgeAt(body, {0, 30, 20})), right = ReferTo(EdgeAt(body, {100, 30, 20}));
  // near is an end of the left edge and far an end of the right one. Asked about the left side,
  // the query must therefore accept near and refuse far, although both are vertices on the
  // symmetric pair.
  const int near = ReferTo(VertexAt(body, {0, 0, 20})), far = ReferTo(VertexAt(body, {100, 0, 20}));
  // The wall of the boss at x = 50 serves as the middle, since the edges lie at x = 0 and x = 100.
  const int symmetric = Relate(RelationTypeSymmetric, {left, right, ReferTo(FaceAt(body, {50, 30, 25}))});
  ASSERT_NE(0, symmetric);
  EXPECT_EQ(ResultTypeSuccess, Check(slot::QuerySymmetricRelationVerticesAreValid, symmetric, left, Array<int>{near}));
  EXPECT_EQ(ResultTypeNotFound, Check(slot::QuerySymmetricRelationVerticesAreValid, symmetric, left, Array<int>{far}));
  // A face in place of a vertex gets a code of its own, unlike a vertex of the other side.
  EXPECT_EQ(ResultTypeNotAllowed,
            Check(slot::QuerySymmetricRelationVerticesAreValid, symmetric, left, Array<int>{top}));
}

TEST_F(RelationsToCheck, HavePartnersOfOneShapeInMirrors) {
  // The plane at x = 50 carries the face at x = 0 onto the one at x = 100, so left and side are
  // true partners.
  const BX_PLANE_sf_s middle = {{{50, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
  int plane = 0;
  ASSERT_EQ(0, BX_PLANE_create(&middle, &plane));
  ASSERT_EQ(0, BX_PART_add_geoms(body, 1, &plane));
  const int across = ReferTo(plane), left = ReferTo(FaceAt(body, {0, 30, 10}));
  const int bore = ReferTo(FaceAt(body, {85, 30, 10}));
  // The two mirrors are made from the same faces in opposite directions, which gives the table a
  // pair of mirrors to match with each other.
  const int mirror = part.Call(slot::CreateMirror, across, Array<int>{left}, Array<int>{side});
  const int image = part.Call(slot::CreateMirror, across, Array<int>{side}, Array<int>{left});
  const struct {
    const char* what;
    int plane;
    // Partners are matched by position, so the lists must be of one length. A 0 stands for a
    // partner left out and passes, but a list that is simply shorter does not. Partners must also
    // be alike: a flat face goes with neither a bore nor a mirror.
    Array<int> side1, side2;
    ResultType expected;
  } cases[] = {
      {"two faces", across, {left}, {side}, ResultTypeSuccess},
      {"a missing partner", across, {left, 0}, {side, left}, ResultTypeSuccess},
      {"two mirrors", across, {mirror}, {image}, ResultTypeSuccess},
      {"a face and a mirror", across, {left}, {mirror}, ResultTypeNotFound},
      {"a plane and a bore", across, {left}, {bore}, ResultTypeNotFound},
      {"too few partners", across, {left, side}, {side}, ResultTypeNotFound},
      {"a face for a plane", side, {left}, {side}, ResultTypeNotFound},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, Check(slot::QueryMirrorPairsAreValid, c.plane, c.side1, c.side2)) << c.what;
  }
}

TEST_F(RelationsToCheck, HoldTheirReferences) {
  const int height = Relate(RelationTypeDistance, {top, bottom}), bore = ReferTo(FaceAt(body, {85, 30, 10}));
  const int rule = part.Call(slot::CreateRuleForReferences, RuleTypeKeepRadius, Array<int>{bore}, nullptr);
  const int flat = part.Call(slot::CreateRuleForReferences, RuleTypeDoNotMove, Array<int>{top}, nullptr);
  // The kind narrows the question: top is in the rule flat and is found with kAny, but not with
  // kRound, because the face is not round.
  constexpr int kAny = 0, kRound = 2;
  const struct {
    const char* what;
    // The results are worked out while the table is being filled, in the order of its rows. The
    // loop afterwards only compares them.
    ResultType expected, result;
  } cases[] = {
      {"an end of the relation", ResultTypeSuccess, Check(slot::QueryRelationHasReference, height, top)},
      {"another face", ResultTypeNotFound, Check(slot::QueryRelationHasReference, height, side)},
      {"a face of the rule", ResultTypeSuccess, Check(slot::QueryRuleHasReference, bore, kRound, rule)},
      {"another face", ResultTypeNotFound, Check(slot::QueryRuleHasReference, side, kAny, rule)},
      {"a flat face", ResultTypeSuccess, Check(slot::QueryRuleHasReference, top, kAny, flat)},
      {"a flat face where a round one is meant", ResultTypeNotFound,
       Check(slot::QueryRuleHasReference, top, kRound, flat)},
      {"in three dimensions", ResultTypeNotAllowed, Check(slot::QueryRelationIsDistanceOrOffsetIn2D, height, 0, 0)},
      {"offsets of one size", ResultTypeSuccess,
       Check(slot::QueryOffsetRelationsAreEditable, Array<int>{Relate(RelationTypeOffset, {top, bottom})})},
      {"a distance as an offset", ResultTypeNotFound, Check(slot::QueryOffsetRelationsAreEditable, Array<int>{height})},
      {"a face of a model", ResultTypeSuccess, Check(slot::QueryReferenceIsOnModelBody, top, 0)},
      {"a relation", ResultTypeFailed, Check(slot::QueryReferenceIsOnModelBody, height, 0)},
      {"nothing", ResultType(21), Check(slot::QueryReferenceIsOnModelBody, 12345678, 0)},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, c.result) << c.what;
}

TEST_F(RelationsToCheck, MayHaveLostTheirReferences) {
  const int offset = Relate(RelationTypeOffset, {top, bottom});
  // The relation has to be made before this call, while its references are still good. Afterwards
  // the query must answer ResultTypeNotFound, even though the list of groups is empty.
  part.Call(slot::MakeBodyBare, Array<int>{body});
  EXPECT_EQ(ResultTypeNotFound, Check(slot::QueryLoopOffsetGroupsAreValid, offset, Array<Array<int>>()));
}
