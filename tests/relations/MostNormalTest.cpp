/*
 * Checks which face moves along with an end of a directed distance. The fixture sets up a plate
 * with a hole, refers to two corners of its top, and creates relations between references. From
 * such a distance the tests ask for the face at an end, which comes from the faces around a
 * vertex, from supports stored as end data, or from what a point is held on by other relations.
 */
#include "relations/MostNormal.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// Members are initialised in the order they are declared: the references need the interaction and
// the plate, and body needs the plate, so keep that order.
class EndsOfDistance : public testing::Test {
 protected:
  Reference* Refer(int entity) { return Reference::Create(interaction, entity, nullptr); }
  Reference* Direction(const Dir& direction) {
    // A relation takes references to entities, so the direction is made as a line in the plate's
    // body first.
    return Refer(interaction->GetBXUtils().LineCreate(Vec::Origin(), direction, &body));
  }
  Relation* Relate(QOR::RelationType type, const Relation::References& references) {
    QOR::ResultType result{};
    Relation* const relation = Relation::Create(interaction, type, references, result);
    // A failure is recorded here but does not stop the test, so a caller may still get null.
    EXPECT_EQ(QOR::ResultTypeSuccess, result);
    return relation;
  }

  const LiveInteraction interaction;
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  const QORBody body = QORBody::FromTag(plate);
  Reference *const left = Refer(VertexAt(plate, {0, 0, 20})), *const right = Refer(VertexAt(plate, {100, 0, 20}));
};

}  // namespace

TEST_F(EndsOfDistance, MoveWithTheFacesAcrossTheDirection) {
  const struct {
    const char* what;
    // Three faces meet at each corner. {1, 0.1, 0.1} is about 8 degrees off the x axis, so the
    // face across x clearly wins; {1, 1, 0} is 45 degrees from two normals, and neither wins.
    Dir direction;
    bool isFound;
  } cases[] = {
      {"along an edge", {1, 0, 0}, true}, {"nearly so", {1, 0.1, 0.1}, true}, {"between two faces", {1, 1, 0}, false}};
  for (const auto& c : cases) {
    const Relation* const distance = Relate(QOR::RelationTypeDirectedDistance, {left, right, Direction(c.direction)});
    ASSERT_TRUE(distance) << c.what;
    const auto found = MostNormal::GetMostNormalFaces(*distance);
    ASSERT_EQ(c.isFound, found.has_value()) << c.what;
    if (!found) continue;
    EXPECT_EQ(left->GetRefDefPair(), (*found)[0].point);
    EXPECT_EQ(FaceAt(plate, {0, 30, 10}), (*found)[0].face.entity) << c.what;
    EXPECT_EQ(FaceAt(plate, {100, 30, 10}), (*found)[1].face.entity) << c.what;
  }
}

TEST_F(EndsOfDistance, MoveWithWhatSupportsThem) {
  Relation* const distance = Relate(QOR::RelationTypeDirectedDistance, {left, right, Direction({1, 0, 0})});
  Reference *const top = Refer(TopFace(plate)), *const front = Refer(FaceAt(plate, {50, 0, 10}));
  // Reference 2 is the direction, the third in the list given to Relate. The lambda asks anew at
  // each call, so it sees the end data set just before.
  const auto ask = [&] { return MostNormal::GetMostNormalFace(*distance, *left, *distance->GetReference(2)); };
  // The top is parallel to the direction and would lose by its angle; it is the answer because the
  // end data names it as moving.
  distance->SetEndData(left, {{}, {{top, QOR::RelationEndBehaviourTypeMoving}}});
  EXPECT_EQ(top->GetRefDefPair(), ask());
  // With a fixed support beside the moving one, no face is told.
  distance->SetEndData(left,
                       {{}, {{top, QOR::RelationEndBehaviourTypeMoving}, {front, QOR::RelationEndBehaviourTypeFixed}}});
  EXPECT_EQ(std::nullopt, ask());
}

// An axis counts as lying across what is at right angles to it.
TEST_F(EndsOfDistance, MoveWithWhatAPointIsHeldOn) {
  // The middle of the hole at the height of the top: on the top face and on the axis of the bore
  // at once, so both relations below fit.
  Reference* const point = Refer(interaction->GetBXUtils().PointCreate({50, 30, 20}, &body));
  Reference *const top = Refer(TopFace(plate)), *const bore = Refer(FaceAt(plate, {55, 30, 10}));
  Relate(QOR::RelationTypeCoincident, {point, top});
  Relation* const onAxis = Relate(QOR::RelationTypeCoincident, {point, bore});
  // The point is 5 away from the wall of the bore, so the relation has to mean its axis.
  onAxis->SetRelationSubtype(bore, QOR::RelationSubtypeAxis, false);
  // Along x, the bore's upright axis is at right angles to the direction while the top runs
  // parallel to it. Along z it is the other way round.
  const struct {
    Dir direction;
    Reference* expected;
  } cases[] = {{{1, 0, 0}, bore}, {{0, 0, 1}, top}};
  for (const auto& c : cases) {
    const Relation* const distance = Relate(QOR::RelationTypeDirectedDistance, {point, right, Direction(c.direction)});
    EXPECT_EQ(c.expected->GetRefDefPair(),
              MostNormal::GetMostNormalFace(*distance, *point, *distance->GetReference(2)));
  }
}
