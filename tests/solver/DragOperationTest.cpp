// What a staged drag does to the solver: the group of the selection, moved step by step.

#include <gtest/gtest.h>

#include <memory>
#include <numbers>

#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "modelling/operations/BlendRadiusOperation.h"
#include "modelling/operations/Operation.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Behaviour.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

// Each test starts with a block whose top face is already selected, and the operation it creates
// takes its group from that selection. Configure hands the operation to a new solver, a step call
// stages how far the drag has come, and Solve runs it and says where a point ends up. The radiate
// and blend tests make bodies of their own and read the solver directly.
class DragOperationTest : public testing::Test {
 protected:
  void SetUp() override {
    QOR::ResultType result{};
    Reference* const top = Reference::Create(interaction_, TopFace(block_), nullptr, &result);
    ASSERT_TRUE(interaction_->GetSelectionManager().AddSelectedReference(top));
  }

  // Each drag has a solver of its own.
  void Configure() {
    // The order matters: the rigid groups can be checked only once the operations have added their
    // data, and the late data comes after that check.
    solver_ = std::make_unique<Solver>(interaction_, nullptr, false, kBehaviour);
    operations_.AddSolverData(*solver_);
    ASSERT_TRUE(operations_.HaveValidRigidGroups());
    ASSERT_TRUE(operations_.AddLateSolverData(*solver_));
  }

  // Where the point of the top goes, from the start of the drag.
  Vec Solve(const Vec& point = {50, 30, 20}) {
    // Rolling back first makes each result count from the start of the drag. Without it a step to
    // 7 after a step to 5 could add up to 12.
    solver_->RollToInitialDimSysNodes();
    operations_.DoOperations(*solver_);
    EXPECT_EQ(SolvedStatus::Solved, solver_->GetSolvedStatus());
    GeometryChangeForUpdate change;
    solver_->GetDimSysTransform(operations_.GetFirstOperation()->GetRigidGroup()->GetDragSet(), &change);
    // The solver gives the change as a transform, so applying it to the starting point yields a
    // position, not a displacement.
    return Xform(change.GetTransform()) * point;
  }

  // Members are built in this order and destroyed in reverse, so the interaction outlives the
  // solver and the operations that refer to it.
  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  std::unique_ptr<Solver> solver_;
  OperationsManager operations_{interaction_};
};

void ExpectAt(const Vec& expected, const Vec& actual, const char* what) {
  EXPECT_NEAR(0, (expected - actual).Length(), 1e-9) << what;
}

}  // namespace

TEST_F(DragOperationTest, LinearStepsCountFromTheStart) {
  for (const bool isExact : {true, false}) {
    interaction_->SetExactDragging(isExact);
    // The direction has length 2 on purpose to show that it is not a scale: a step to z 25 from
    // the start at z 20 moves the face by 5, not 10. The sideways part of the step, x -8 and y 4,
    // has no effect either.
    operations_.CreateDragLinearOperation({50, 30, 0}, {0, 0, 2}, {57, 31, 20});
    Configure();
    EXPECT_EQ(isExact, operations_.IsAnyOperationDrivenByBonds());
    // The heights go up, almost to nothing, below the start, back to zero and far away, so a
    // result that kept anything of the step before would show.
    for (const double height : {5.0, 7.0, 1e-6, -3.0, 0.0, 10000.0}) {
      ASSERT_EQ(QOR::ResultTypeSuccess, operations_.StepDragLinear({-8, 4, 20 + height}));
      ExpectAt({50, 30, 20 + height}, Solve(), isExact ? "by a bond" : "by a transform");
    }
    operations_.ResetConfigure();
    Vec position;
    // The start point {57, 31, 20} is dropped onto the line through {50, 30, 0} along z, which
    // gives {50, 30, 20}.
    operations_.GetNewDragPosition(position);
    ExpectAt({50, 30, 20}, position, "back at the start");
    // Solve reads the first operation, so the old one has to go before the next is created.
    operations_.Clear();
  }
}

TEST_F(DragOperationTest, OtherDragsMoveInTheirPlaneAndAboutTheirAxis) {
  operations_.CreateDragPlanarOperation({0, 0, 20}, {0, 0, 1}, {50, 30, 25});
  Configure();
  // From {50, 30, 25} the step is {10, 5, 65}. The 65 lies along the plane's normal and is
  // dropped, which leaves the point at z 20.
  operations_.StepDragLinear({60, 35, 90});
  ExpectAt({60, 35, 20}, Solve(), "planar");
  operations_.Clear();

  operations_.CreateDragRotateOperation({0, 30, 20}, {0, 1, 0});
  Configure();
  operations_.StepDragValue(0.5);
  // The angle is a total, not an increment: the 0.5 before it does not count. The point lies 50
  // from the axis along x, and a quarter turn about y takes that to -z, so z becomes 20 - 50 =
  // -30.
  operations_.StepDragValue(std::numbers::pi / 2);
  ExpectAt({0, 30, -30}, Solve(), "turned");
  operations_.Clear();

  operations_.CreateDragByTransformOperation(0, nullptr);
  Configure();
  operations_.StepDragByTransform(Xform(Rot(), {1, 2, 3}).ToKernelTransform());
  ExpectAt({51, 32, 23}, Solve(), "by a transform");
}

TEST_F(DragOperationTest, AnswersOnlyWhatItsKindHas) {
  operations_.CreateDragLinearOperation({0, 0, 0}, {0, 0, 1}, {0, 0, 0});
  double value = 3;
  // A linear drag has no single value to give, and a failed call must leave the caller's 3 as it
  // was.
  EXPECT_EQ(QOR::ResultTypeFailed, operations_.GetFirstOperation()->GetNewValue(value));
  EXPECT_EQ(QOR::ResultTypeFailed, operations_.StepDragValue(1));
  EXPECT_EQ(QOR::ResultTypeNoOperation, operations_.StepDragOffsetValues({1}));
  EXPECT_EQ(3, value);
  std::vector<RefDefPair> seeds;
  operations_.GetSeedData(seeds);
  ASSERT_EQ(1u, seeds.size());
  EXPECT_EQ(TopFace(block_), seeds[0].entity);
}

TEST_F(DragOperationTest, RadiatedGroupsLeaveTheAxisEachItsWay) {
  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
  const int left = FaceAt(plate, {35, 30, 10}), right = FaceAt(plate, {75, 30, 10});
  operations_.CreateRadiateFacesOperation({{left}, {right}}, {50, 30, 0}, GetZAxisDir());
  Configure();
  // The first list is the distance away from the axis for each group, the second the distance
  // along it. The holes lie on either side of x 50, so 10 sends the left one to -x, while 3 and 1
  // send the right one to +x and up.
  ASSERT_EQ(QOR::ResultTypeSuccess, operations_.StepDragRadiateValues({10, 3}, {0, 1}));
  operations_.DoOperations(*solver_);
  EXPECT_EQ(SolvedStatus::Solved, solver_->GetSolvedStatus());
  const auto moveOf = [this](int face) {
    GeometryChangeForUpdate change;
    const EntityGroup* const group = solver_->GetEntityGroups().at({face, nullptr}).front();
    solver_->GetDimSysTransform(group->GetBodyLevelSet(nullptr), &change);
    return Xform(change.GetTransform()).translation;
  };
  ExpectAt({-10, 0, 0}, moveOf(left), "left");
  ExpectAt({3, 0, 1}, moveOf(right), "right");
}

TEST_F(DragOperationTest, ABlendGetsItsRadiusBetweenFacesThatStay) {
  const int body = MakeFilletBlock(5);
  // A point halfway round the fillet, whose axis runs through x 95 and z 15 with radius 5: about
  // {98.54, 30, 18.54}.
  const int fillet = FaceAt(body, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  operations_.CreateBlendRadiusOperation({fillet}, nullptr);
  double radius = 0;
  operations_.GetFirstOperation()->GetNewValue(radius);
  EXPECT_NEAR(5, radius, 1e-9);
  Configure();
  const auto unders =
      static_cast<BlendRadiusOperation*>(operations_.GetFirstOperation())->AddBlendToSolver(*solver_, fillet);
  EXPECT_EQ(2u, unders.all.size());
  // Both faces next to the blend count as fixed, so a new radius has to be met by the blend alone.
  EXPECT_EQ(unders.all, unders.fixed);
  for (const double wanted : {8.0, 5.001, 12.0}) {
    operations_.GetFirstOperation()->SetNewValue(wanted);
    solver_->RollToInitialDimSysNodes();
    EXPECT_EQ(SolvedStatus::Solved, solver_->SolveSystem(nullptr, false));
    GeometryChangeForUpdate change;
    const int kind = solver_->GetDimSysTransform(solver_->FindGeometry(RefDefPair{fillet, nullptr}, false), &change);
    EXPECT_TRUE(kind & GeometryChangeForUpdate::RadiusChanged);
    // The change holds the difference from the radius at the start, so 8 reads as 3, and 5.001
    // after it as 0.001.
    EXPECT_NEAR(wanted - 5, change.GetRadius(), 1e-9);
  }
}
