/*
 * Checks how relations between faces, edges and vertices act in the solver: how they move what is
 * free, change value, come and go, and report whether they hold. Most tests make relations on a
 * shared plate, add them to one solver, solve, and compare how far a face has risen with the
 * distances asked for. Nothing is fixed until a test adds the relation that holds the bottom.
 * Others cover equations between relations, lengths of chains and circles, rigid relations,
 * conditions tried in turn, and relations that arrive as found data.
 */
#include "solver/SolverRelation.h"

#include <gtest/gtest.h>

#include <numbers>

#include "configure/ConfigureFoundData.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/Behaviour.h"
#include "solver/EntityGroup.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A plate with two bosses of the same height.
class SolverRelations : public testing::Test {
 protected:
  Reference* ReferTo(const Vec3& point) { return Reference::Create(interaction_, FaceAt(plate_, point), nullptr); }
  // The value is set after the relation has its references, and stays 0 for types that need none.
  Relation* Relate(QOR::RelationType type, const Relation::References& references, double value = 0) {
    Relation* const relation = new Relation(interaction_, type, references);
    relation->SetValue(value);
    return relation;
  }
  bool Add(Relation* relation) { return solver_.AddRelation(relation, false, nullptr, nullptr); }
  // Gives how far a face has risen, not how high it lies. The answer is also 0 when the solver
  // does not know the face, so a 0 does not show that it was solved.
  double HeightOf(const Reference* face) {
    Xform change;
    const Geometry* const geometry = solver_.FindGeometry(face->GetRefDefPair(), false);
    const bool hasMoved = geometry && solver_.GetDimSys().GetTransform(geometry, change);
    return hasMoved ? change.translation.z : 0;
  }

  const LiveInteraction interaction_;
  // The plate is 20 high and both bosses end at 25. The references below look up faces on it, so
  // it has to come first.
  const int plate_ = MakePlate({.bosses = {{20, 30, 10, 10, 5}, {70, 30, 10, 10, 5}}});
  Reference* const top_ = ReferTo({50, 10, 20});
  Reference* const bottom_ = ReferTo({50, 10, 0});
  Reference* const boss_ = ReferTo({20, 30, 25});
  Reference* const otherBoss_ = ReferTo({70, 30, 25});
  // Just made here. A test that needs the bottom to stay has to add it to the solver itself.
  Relation* const fixed_ = Relate(QOR::RelationTypeFixed, {bottom_});
  Solver solver_{interaction_, nullptr, false, kBehaviour};
};

}  // namespace

TEST_F(SolverRelations, MoveWhatIsNotFixed) {
  // The top lies at 20, so a distance of 25 from the fixed bottom raises it by 5.
  Relation* const height = Relate(QOR::RelationTypeDistance, {top_, bottom_}, 25);
  ASSERT_TRUE(Add(fixed_) && Add(height));
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  EXPECT_NEAR(5, HeightOf(top_), 1e-9);
  EXPECT_TRUE(solver_.SetRelationValue(height, 18));
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // Counted from the model and not from the last solution: 18 - 20 = -2.
  EXPECT_NEAR(-2, HeightOf(top_), 1e-9);
  for (Relation* const relation : {fixed_, height}) {
    QOR::SolveStatus status = QOR::SolveStatusNotSolved;
    EXPECT_TRUE(solver_.ComputeSolveStatus(relation, status));
    EXPECT_EQ(QOR::SolveStatusUnset, status) << "it holds";
  }

  EXPECT_TRUE(solver_.RemoveSolverRelation(height));
  // Once removed, the relation is unknown to the solver, and a new value is refused.
  EXPECT_FALSE(solver_.SetRelationValue(height, 30)) << "it is not in the model any more";
}

// The one boss is held 5 above the top; the other one's height is 1.5 times that of the top.
TEST_F(SolverRelations, AreTiedByEquations) {
  Relation* const height = Relate(QOR::RelationTypeDistance, {top_, bottom_}, 20);
  Relation* const bossHeight = Relate(QOR::RelationTypeDistance, {boss_, bottom_}, 25);
  Relation* const driving = Relate(QOR::RelationTypeDistance, {otherBoss_, bottom_}, 30);
  ASSERT_TRUE(Add(fixed_) && Add(height) && Add(bossHeight) && Add(driving) &&
              Add(Relate(QOR::RelationTypeDistance, {otherBoss_, top_}, 5)));
  double value = 0;
  // As long as no equation uses it, the relation keeps a set value and there is no variable to
  // read.
  EXPECT_FALSE(solver_.GetVariableRelationValue(height, value)) << "nothing may change it yet";
  ConfigureFoundData found{.type = ConfigureFoundDataType::Equation};
  // Stands for 1.5 * height - 1 * bossHeight = 0.
  found.equation = EquationDataForRelation({{height, 1.5}, {bossHeight, -1}}, 0);
  ASSERT_TRUE(solver_.AddFoundData(found, nullptr));
  for (const double driven : {30.0, 25.000001, 45.0}) {
    solver_.SetRelationValue(driving, driven);
    ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
    // With the driven boss at 45, the top comes to 45 - 5 = 40 and this boss to 1.5 * 40 = 60. It
    // began at 25 and has risen by 35.
    EXPECT_NEAR(1.5 * (driven - 5) - 25, HeightOf(boss_), 1e-8);
    EXPECT_TRUE(solver_.GetVariableRelationValue(height, value));
    EXPECT_NEAR(driven - 5, value, 1e-8);
  }
}

TEST_F(SolverRelations, KeepTheLengthOfAChain) {
  // An edge of length 10 and one of length 5, 15 together, which the relation has to stretch to
  // 18.
  const std::vector<Vec3> points = {{0, 100, 0}, {10, 100, 0}, {10, 105, 0}};
  const int wire = MakeWire(points, false);
  Relation::References edges;
  for (const Vec3& middle : {Vec3{5, 100, 0}, Vec3{10, 102.5, 0}}) {
    edges.push_back(Reference::Create(interaction_, EdgeAt(wire, middle), nullptr));
  }
  std::vector<Geometry*> ends;
  for (const Vec3& point : points) {
    ends.push_back(solver_.GetOrMakeGeometry({VertexAt(wire, point), nullptr}, true, true));
  }
  Relation* const length = Relate(QOR::RelationTypeLength, edges, 18);
  ASSERT_TRUE(Add(length));
  // With both ends of the first edge held, its 10 cannot change, and the second edge must take 18
  // - 10 = 8.
  for (Geometry* const fixed : {ends[0], ends[1]}) fixed->Fix(true);
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  Xform change;
  ASSERT_TRUE(solver_.GetDimSys().GetTransform(ends[2], change));
  // Measures the distance from the fixed corner, so the free end may lie in any direction from it.
  EXPECT_NEAR(8, (change * Vec{10, 105, 0} - Vec{10, 100, 0}).Length(), 1e-8);
}

// A closed circle has one end or none.
TEST_F(SolverRelations, KeepTheLengthOfACircle) {
  for (const bool hasEnd : {false, true}) {
    NetBuilder builder(BX::BodyType::Wire);
    const Vec3 centre{50, 100, 0};
    if (hasEnd) {
      builder.Along(kernel::MakeCircle(kernel::Frame(centre, {0, 0, 1}), 10), {0, 2 * std::numbers::pi});
    } else {
      builder.Ring(centre, 10);
    }
    const int edge = EdgeAt(builder.Commit(), {hasEnd ? 40.0 : 60.0, 100, 0});
    Relation* const length = Relate(QOR::RelationTypeLength, {Reference::Create(interaction_, edge, nullptr)});
    solver_.SetOperationDrivenRelation(length, 0);
    // A circumference of 30 pi belongs to radius 15, while the circle is made with radius 10, so
    // the relation does not hold at first.
    length->SetValue(30 * std::numbers::pi);
    ASSERT_TRUE(Add(length)) << hasEnd;
    for (const double expected : {15.0, 20.0}) {
      // The change of radius counts from the start again: 15 gives 5, and 20 gives 10 rather than
      // 5.
      solver_.RollToInitialDimSysNodes();
      EXPECT_TRUE(solver_.SetRelationValue(length, 2 * std::numbers::pi * expected));
      ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false)) << hasEnd;
      const Transition change = solver_.FindGeometry(RefDefPair{edge, nullptr}, false)->GetTotalTransitions();
      EXPECT_NEAR(expected - 10, change.radiusChange, 1e-8) << hasEnd;
    }
  }
}

TEST_F(SolverRelations, RememberWhereTheyHaveActed) {
  Relation* const height = Relate(QOR::RelationTypeDistance, {top_, bottom_});
  // The help point starts on the top as the model has it, at z 20.
  height->SetReferenceHelpData(top_, HelpData(Vec{50, 10, 20}));
  height->SetValue(25);
  ASSERT_TRUE(Add(fixed_) && Add(height));
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // Carries the solved position back to the relation, so the help point rises by 5 with its face.
  solver_.ReadBackRelationsAfterSolve();
  const HelpData* const help = height->GetReferenceHelpData(top_);
  ASSERT_NE(nullptr, help);
  EXPECT_NEAR(25, help->GetHelpPoint().z, 1e-9);
  EXPECT_EQ(25, height->GetValue()) << "the model has not moved yet";
}

// The library makes the bonds, which then belong to the relation.
TEST_F(SolverRelations, KeepFacesInOnePlane) {
  Relation* const level = Relate(QOR::RelationTypeCoPlanar, {boss_, otherBoss_});
  ASSERT_TRUE(Add(fixed_) && Add(level) && Add(Relate(QOR::RelationTypeDistance, {boss_, bottom_}, 30)));
  // Adding the relation only queues it. The bonds are made when the lists are processed, and that
  // has to happen before the solve.
  EXPECT_TRUE(solver_.GetSolverRelation(level)->GetBonds().empty());
  ASSERT_TRUE(solver_.ProcessListsForAddBonds());
  EXPECT_FALSE(solver_.GetSolverRelation(level)->GetBonds().empty());
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // The distance takes the first boss from 25 to 30, and the shared plane takes the other one with
  // it.
  EXPECT_NEAR(5, HeightOf(otherBoss_), 1e-9);
}

TEST_F(SolverRelations, CanBeRigidWhateverTheirType) {
  // The value 8 is not the 5 that the faces really have. Added as rigid, the relation has no bond
  // to carry a value, so it holds the two faces in one group instead.
  Relation* const distance = Relate(QOR::RelationTypeDistance, {boss_, top_}, 8);
  ASSERT_TRUE(solver_.AddRelation(distance, true, nullptr, nullptr));
  const SolverRelation& solved = *solver_.GetSolverRelation(distance);
  EXPECT_TRUE(solved.GetBonds().empty());
  ASSERT_EQ(1u, solved.GetEntityGroups().size());
  EXPECT_EQ(2u, solved.GetEntityGroups().front()->GetRefDefPairs().size());
}

// Each on top of those before it, until one does not hold.
TEST_F(SolverRelations, AreTriedOneByOne) {
  ASSERT_TRUE(Add(fixed_) && Add(Relate(QOR::RelationTypeParallel, {boss_, top_})));
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // Both set the distance between the same two faces, so 30 and 40 cannot hold together.
  Relation* const reached = Relate(QOR::RelationTypeDistance, {boss_, bottom_}, 30);
  Relation* const contradicts = Relate(QOR::RelationTypeDistance, {boss_, bottom_}, 40);
  std::vector<QOR::SnappingConditionStatus> statuses;
  // The first is applied and the second given up. The third is then not tried, although it repeats
  // one that holds. The call itself still counts as a success.
  EXPECT_EQ(QOR::ResultTypeSuccess, solver_.DoSnappingConditions({reached, contradicts, reached}, &statuses));
  const std::vector<QOR::SnappingConditionStatus> expected = {
      QOR::SnappingConditionStatusApplied, QOR::SnappingConditionStatusGivenUp, QOR::SnappingConditionStatusNotTried};
  EXPECT_EQ(expected, statuses);
  EXPECT_NEAR(5, HeightOf(boss_), 1e-9) << "what was reached stays";
  // The position is kept, but the relation that led to it does not stay in the solver.
  EXPECT_EQ(nullptr, solver_.GetSolverRelation(reached));
}

TEST_F(SolverRelations, ComeFromWhatAConfigureFinds) {
  ConfigureFoundData found{.type = ConfigureFoundDataType::Relation, .object = fixed_};
  // Starts as failed, so that success has to come from the call.
  QOR::ResultType result = QOR::ResultTypeFailed;
  EXPECT_TRUE(solver_.AddFoundData(found, &result));
  EXPECT_EQ(QOR::ResultTypeSuccess, result);
  EXPECT_TRUE(found.isAddedToSolver);
  EXPECT_NE(nullptr, solver_.GetSolverRelation(fixed_));

  // Pure data is accepted without being built into the solver, so the return value and the flag
  // differ. The result pointer may be null.
  ConfigureFoundData pure{.type = ConfigureFoundDataType::EntityGeometry, .isPure = true};
  EXPECT_TRUE(solver_.AddFoundData(pure, nullptr));
  EXPECT_FALSE(pure.isAddedToSolver);

  // Without an object there is no relation to add, so the call fails and the flag stays unset.
  ConfigureFoundData nothing{.type = ConfigureFoundDataType::Relation};
  EXPECT_FALSE(solver_.AddFoundData(nothing, &result));
  EXPECT_FALSE(nothing.isAddedToSolver);
}
