/*
 * Checks that the members of an equivalence class come to share what the class is about when one
 * of them is dragged. Each drag builds a solver of its own, puts the dragged face or edge in a
 * rigid group, adds the class and then lengthens a translation bond on that group. What the solve
 * did to another member is read back as a change and compared with numbers worked out from the
 * plate's dimensions. The last test looks at a class whose members have been split into groups,
 * and at the bonds that tie those groups.
 */
#include "solver/SolverEquivalenceClass.h"

#include <gtest/gtest.h>

#include "host/Result.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "solver/Behaviour.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"
#include "update/intent/OverdefiningRelationsAndECs.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

class ClassesInSolver : public testing::Test {
 protected:
  // The result code is dropped, so a class that could not be made shows up later, where it is
  // used.
  EquivalenceClass* Make(QOR::EquivalenceClassType type, const std::vector<Object*>& members) {
    QOR::ResultType result{};
    return EquivalenceClass::Create(interaction_, type, members, result);
  }
  // A class around a single entity. The other types of class take such classes as members rather
  // than bare references.
  EquivalenceClass* Identical(int entity) {
    return Make(QOR::EquivalenceClassTypeIdentical, {Reference::Create(interaction_, entity, nullptr)});
  }

  // Drags the one entity, and answers what the other one does.
  GeometryChangeForUpdate Drag(int first, const Vec& way, EquivalenceClass* held, int other) {
    // The solver lives for one call, and its result is not written to the model, so each drag
    // starts again from the plate as it was made.
    Solver solver(interaction_, nullptr, false, kBehaviour);
    const EntityGroup* const group = solver.MakeRigidEntityGroup(std::vector<int>{first}, nullptr);
    EXPECT_TRUE(solver.AddEquivalenceClass(held, false));
    std::vector<Bond*> driving;
    // The direction is a unit vector and the length goes into the bond: a way of (0, 0, -30) pulls
    // 30 along negative z.
    EXPECT_TRUE(solver.GetDimSys().AddDesiredTranslation(group->GetDragSet(), Dir(way), driving));
    double start = 0;
    driving.back()->GetValue(start);
    driving.back()->SetValue(start + way.Length());
    EXPECT_EQ(SolvedStatus::Solved, solver.SolveSystem(nullptr, false));
    // Starts as something other than the expected value, so the check below passes only if the
    // call has set it.
    QOR::SolveStatus status = QOR::SolveStatusNotSolved;
    EXPECT_TRUE(solver.ComputeSolveStatus(held, status));
    EXPECT_EQ(QOR::SolveStatusUnset, status) << "it holds";

    GeometryChangeForUpdate change;
    Geometry* const geometry = solver.FindGeometry(RefDefPair{other, nullptr}, true);
    EXPECT_NE(nullptr, geometry);
    // A failed EXPECT does not end the function, so the null case is guarded here and an empty
    // change is returned.
    if (geometry) solver.GetDimSysTransform(geometry, &change);
    return change;
  }
  static Vec MoveOf(const GeometryChangeForUpdate& change) { return Xform(change.GetTransform()).translation; }

  const LiveInteraction interaction_;
  // The top of the plate is at z 20, so the three square bosses end at 25, 25 and 28, and the
  // round one at 30. The faces below are looked up on this plate, so it has to be declared before
  // them.
  const int plate_ = MakePlate({.holes = {{70, 50, 3}},
                                .roundBosses = {{30, 50, 5, 10}},
                                .pockets = {},
                                .bosses = {{20, 20, 10, 10, 5}, {50, 20, 10, 10, 5}, {80, 20, 10, 10, 8}}});
  const int top_ = FaceAt(plate_, {20, 20, 25}), sameTop_ = FaceAt(plate_, {50, 20, 25});
  const int higherTop_ = FaceAt(plate_, {80, 20, 28});
};

}  // namespace

TEST_F(ClassesInSolver, MoveAsOne) {
  EquivalenceClass* const tops = Identical(top_);
  tops->AddMember(Reference::Create(interaction_, sameTop_, nullptr));
  // A common step, one so small that it could be mistaken for none, and one downwards by more than
  // the plate's thickness.
  for (const double height : {5.0, 1e-6, -30.0}) {
    EXPECT_NEAR(height, MoveOf(Drag(top_, {0, 0, height}, tops, sameTop_)).z, 1e-9);
  }
}

// Wherever its members were before: they come to share what the class is about, and nothing else.
TEST_F(ClassesInSolver, ShareWhatTheClassIsAbout) {
  // Points on the round walls: the boss has its axis at x 30 and radius 5, the hole has its axis
  // at x 70 and radius 3.
  const int boss = FaceAt(plate_, {35, 50, 25}), hole = FaceAt(plate_, {73, 50, 10});
  const int bossRim = EdgeAt(plate_, {35, 50, 30}), holeRim = EdgeAt(plate_, {73, 50, 20});
  // The moves follow from the plate. The dragged top goes to 25 + 4 = 29, so the one at 28 rises
  // by 1. The boss's axis goes to 30 + 2 = 32, so the hole's goes from 70 by -38. For the same
  // shape the radius grows from 3 to 5 and nothing moves. The rims' centres also differ in height,
  // 30 against 20, which a shared centre makes up and a shared projection leaves.
  const struct {
    QOR::EquivalenceClassType type;
    int dragged, other;
    Vec way, move;
    double radiusChange = 0;
  } cases[] = {
      {QOR::EquivalenceClassTypeSamePlane, top_, higherTop_, {0, 0, 4}, {0, 0, 1}},
      {QOR::EquivalenceClassTypeSameAxis, boss, hole, {2, 0, 0}, {-38, 0, 0}},
      {QOR::EquivalenceClassTypeSameShape, boss, hole, {2, 0, 0}, {0, 0, 0}, 2},
      {QOR::EquivalenceClassTypeSameCentre, bossRim, holeRim, {2, 0, 0}, {-38, 0, 10}},
      {QOR::EquivalenceClassTypeSameProjection, bossRim, holeRim, {2, 0, 0}, {-38, 0, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.type);
    // Rolling back to this mark removes the classes of one case, so that the next one finds its
    // faces and edges in no class.
    const int mark = interaction_->CreateMark();
    std::vector<Object*> members{Identical(c.dragged), Identical(c.other)};
    if (c.type == QOR::EquivalenceClassTypeSameProjection) {
      // A projection class is built from centre classes, so each identical class is wrapped once
      // more, in place.
      for (Object*& member : members) member = Make(QOR::EquivalenceClassTypeSameCentre, {member});
    }
    const GeometryChangeForUpdate change = Drag(c.dragged, c.way, Make(c.type, members), c.other);
    EXPECT_NEAR(0, (MoveOf(change) - c.move).Length(), 1e-9);
    EXPECT_NEAR(c.radiusChange, change.GetRadius(), 1e-9);
    interaction_->RollToMark(mark);
  }
}

TEST_F(ClassesInSolver, AreTiedSoftlyWhenTheyWereTakenApart) {
  EquivalenceClass* const tops = Identical(top_);
  // The third face lies 3 higher than the other two, so the members are not all in one plane to
  // begin with.
  for (const int face : {sameTop_, higherTop_}) tops->AddMember(Reference::Create(interaction_, face, nullptr));
  const std::vector<Object*> members = tops->GetMembers();
  const std::vector<std::vector<Object*>> groups{{members[0], members[1]}, {members[2]}};
  interaction_->EnsureUpdateManager();
  // The groups have to be recorded before the class is added, since the solver is told of them in
  // no other way here.
  interaction_->GetUpdateManager()->GetOverdefiningRelationsAndECs().relaxGroups[tops] = groups;

  Solver solver(interaction_, nullptr, false, kBehaviour);
  ASSERT_TRUE(solver.AddEquivalenceClass(tops, false));
  std::vector<Bond*> bonds;
  std::vector<std::vector<Object*>> found;
  EXPECT_TRUE(solver.GetBondInformationForSoftEC(tops, bonds, found));
  // Two groups need one bond between them. The two members within the first group add none to this
  // list.
  EXPECT_EQ(1u, bonds.size());
  EXPECT_EQ(groups, found);
  EXPECT_NE(nullptr, solver.GetRepresentativeGeometry(tops->GetTag()));
}
