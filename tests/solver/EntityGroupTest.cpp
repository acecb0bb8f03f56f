// What a rigid group carries along, in a part and through its instances.

#include "solver/Behaviour.h"
#include "solver/EntityGroup.h"

#include <gtest/gtest.h>

#include <numbers>

#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/BodyStar.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

// A plate with two bosses and a solver that is used directly, without any operations. A test makes
// a rigid group from a face, ties or fixes other things around it, then drives the group by a bond
// and compares how the sets have moved.
class EntityGroups : public testing::Test {
 protected:
  Reference* ReferTo(const Vec3& point, Instance* instance = nullptr) {
    return Reference::Create(interaction_, FaceAt(plate_, point), instance);
  }
  // Drives the group along the direction, and answers how the set moves.
  bool Drive(const EntityGroup& group, const Vec& direction, double distance) {
    std::vector<Bond*> driving;
    // False means either that the translation could not be added or that the system did not solve,
    // so a test expecting false should check the moves as well.
    if (!solver_.GetDimSys().AddDesiredTranslation(group.GetDragSet(), direction, driving)) return false;
    double value = 0;
    driving.back()->GetValue(value);
    // The bond already has a value for the present position, so the distance is added to it rather
    // than set in its place.
    driving.back()->SetValue(value + distance);
    return solver_.SolveSystem(nullptr, false) == SolvedStatus::Solved;
  }
  Vec MoveOf(GNode* node) {
    GeometryChangeForUpdate change;
    solver_.GetDimSysTransform(node, &change);
    // Only the translation is compared; a rotation would go unnoticed here.
    return Xform(change.GetTransform()).translation;
  }
  void ExpectMove(const Vec& expected, GNode* node, const char* what) {
    EXPECT_NEAR(0, (MoveOf(node) - expected).Length(), 1e-9) << what;
  }

  const LiveInteraction interaction_;
  const int plate_ = MakePlate({.bosses = {{20, 30, 10, 10, 5}, {70, 30, 10, 10, 5}}});
  Solver solver_{interaction_, nullptr, false, kBehaviour};
};

}  // namespace

TEST_F(EntityGroups, TakeAlongWhatARelationTiesToThem) {
  Reference* const boss = ReferTo({20, 30, 25});
  Reference* const other = ReferTo({70, 30, 25});
  // Only the first boss goes into the group. When the other face moves by 5 too, that can come
  // only from the relation, which already holds at the start because both faces lie at z 25.
  const EntityGroup* const group = solver_.MakeRigidEntityGroup(std::vector<Reference*>{boss}, nullptr);
  ASSERT_TRUE(group);
  ASSERT_TRUE(solver_.AddRelation(new Relation(interaction_, QOR::RelationTypeCoPlanar, {boss, other}), false, nullptr,
                                  nullptr));
  ASSERT_TRUE(solver_.ProcessListsForAddBonds());
  ASSERT_TRUE(Drive(*group, {0, 0, 1}, 5));
  ExpectMove({0, 0, 5}, group->GetDragSet(), "the group");
  ExpectMove({0, 0, 5}, solver_.FindGeometry(other, false), "the face in its plane");
}

TEST_F(EntityGroups, StayWhereSomethingFixedHoldsThem) {
  Reference* const boss = ReferTo({20, 30, 25});
  Reference* const other = ReferTo({70, 30, 25});
  const EntityGroup* const group = solver_.MakeRigidEntityGroup(std::vector<Reference*>{boss}, nullptr);
  ASSERT_TRUE(solver_.AddRelation(new Relation(interaction_, QOR::RelationTypeCoPlanar, {boss, other}), false, nullptr,
                                  nullptr));
  ASSERT_TRUE(solver_.ProcessListsForAddBonds());
  // With the other face fixed, the shared plane cannot leave z 25, so a drive along z has no
  // solution.
  ASSERT_TRUE(solver_.FixReference(other, nullptr));
  EXPECT_FALSE(Drive(*group, {0, 0, 1}, 5));
  // A failed solve must leave the group where it was, not part of the way.
  ExpectMove({0, 0, 0}, group->GetDragSet(), "the group");
}

// The part's own set moves as the instance sees it: turned back by its place.
TEST_F(EntityGroups, MoveAPartThroughItsInstance) {
  // A quarter turn about x takes the part's z to the assembly's -y. The shift of 200 places the
  // instance but has no effect on directions.
  const Xform place(Rot(GetXAxisDir(), std::numbers::pi / 2), {200, 0, 0});
  const KernelMatrix matrix = place.ToKernelTransform();
  Instance* const instance = Instance::Create(interaction_, QORBody::QORBodyOfEntity(plate_), &matrix);
  Instance* const second = Instance::Create(interaction_, QORBody::QORBodyOfEntity(plate_), nullptr);
  // Both instances show the same body, and the star that joins them is made before the group,
  // which refers to a face through the first one.
  solver_.CreateBodyStars({instance, second});
  ASSERT_TRUE(solver_.GetBodyStar(QORBody::QORBodyOfEntity(plate_)));
  const EntityGroup* const group =
      solver_.MakeRigidEntityGroup(std::vector<Reference*>{ReferTo({20, 30, 25}, instance)}, nullptr);
  ASSERT_TRUE(group);
  ASSERT_TRUE(group->GetGlobalSet());
  ASSERT_TRUE(Drive(*group, {0, -1, 0}, 5));
  ExpectMove({0, -5, 0}, group->GetGlobalSet(), "in the assembly");
  // The same 5 along the assembly's -y is 5 along z once turned back into the part.
  ExpectMove({0, 0, 5}, group->GetBodyLevelSet(instance), "in the part");
  // The face moves within its part, so the set that places the instance must not take up any of
  // the motion.
  ExpectMove({0, 0, 0}, solver_.GetBodyStar(QORBody::QORBodyOfEntity(plate_))->GetMainSet(instance),
             "the instance stands still");
}
