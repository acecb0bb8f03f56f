// What a configure has found, built into the solver: fillets and walls follow the face that moves.

#include <gtest/gtest.h>

#include <memory>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureFoundData.h"
#include "features/patterns/PatternPosition.h"
#include "features/patterns/RectangularPattern.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "solver/Behaviour.h"
#include "solver/EntityGroup.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

// A test calls Drag to start a solver, Add for what was found, and then Step or MoveOf for each
// distance. The driving bond is made at the first step, when all of the found data is in the
// solver.
class FoundDataInSolver : public testing::Test {
 protected:
  // One face moves, and takes along what is found from then on.
  void Drag(int face, const Vec& direction) {
    // Replacing the solver ends the former one, so the group is made anew and the old bond is
    // forgotten. Keeping that bond would make the next Step write to something that is gone.
    solver_ = std::make_unique<Solver>(interaction_, nullptr, false, kBehaviour);
    group_ = solver_->MakeRigidEntityGroup(std::vector<int>{face}, nullptr);
    direction_ = direction;
    driving_ = nullptr;
  }
  void Add(const ConfigureFoundData& found) {
    ConfigureFoundData data = found;
    QOR::ResultType result{};
    EXPECT_TRUE(solver_->AddFoundData(data, &result));
    EXPECT_EQ(0, result);
  }
  // Distances count from the start and not from the last step: after 5, a step of -4 ends at -4.
  // For that, the bond's first value is read once and kept, and the nodes are rolled back before
  // each solve.
  void Step(double distance) {
    if (!driving_) {
      std::vector<Bond*> bonds;
      EXPECT_TRUE(solver_->GetDimSys().AddDesiredTranslation(group_->GetDragSet(), direction_, bonds));
      // The last bond of the list is the one whose value is the distance along the direction.
      driving_ = bonds.back();
      driving_->GetValue(start_);
    }
    driving_->SetValue(start_ + distance);
    solver_->RollToInitialDimSysNodes();
    EXPECT_EQ(SolvedStatus::Solved, solver_->SolveSystem(nullptr, false));
  }
  // Solves for the distance first, so a call changes the state of the solver as well as reading
  // from it. The face must already have a geometry there.
  Vec MoveOf(int face, double distance) {
    Step(distance);
    GeometryChangeForUpdate change;
    solver_->GetDimSysTransform(solver_->FindGeometry(RefDefPair{face, nullptr}, false), &change);
    return Xform(change.GetTransform()).translation;
  }

  const LiveInteraction interaction_;
  std::unique_ptr<Solver> solver_;
  // Belongs to the present solver, as the driving bond does.
  EntityGroup* group_ = nullptr;
  Vec direction_;
  Bond* driving_ = nullptr;
  double start_ = 0;
};

}  // namespace

TEST_F(FoundDataInSolver, AFilletKeepsItsRadiusBetweenItsFaces) {
  const int block = MakeFilletBlock(5);
  const int top = TopFace(block), side = FaceAt(block, {100, 30, 5});
  const int fillet = FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)});
  Drag(top, {0, 0, 1});
  // With the side held, the fillet cannot give way along x, so the whole motion has to be upwards.
  solver_->AddEntitiesToFix({side});
  ConfigureFoundData found(ConfigureFoundDataType::Reblend);
  // The fillet's face, the two faces that it runs between, and its radius.
  found.reblend = {fillet, {top, side}, 5, true};
  Add(found);
  for (const double height : {5.0, 1e-6, -4.0}) {
    // To keep radius 5 and touch both faces, the axis stays 5 below the top and 5 inside the side.
    // With the top raised by 5, it goes from z 15 to 20, just as far as the top.
    EXPECT_NEAR(0, (MoveOf(fillet, height) - Vec{0, 0, height}).Length(), 1e-9) << height;
  }
}

TEST_F(FoundDataInSolver, AWallKeepsItsThickness) {
  const int block = MakeBlock();
  // Two separate plates whose round faces share the axis at (30, 30): radius 8 outside and 5
  // inside leave a wall of 3.
  const int inner = MakePlate({.holes = {{30, 30, 5}}}), outer = MakePlate({.roundBosses = {{30, 30, 8, 10}}});
  const struct {
    const char* what;
    int moved, other;
    Vec direction;
    // Equals the distance that the two faces already have, so the wall itself asks for no motion
    // before the drag.
    double thickness;
  } cases[] = {{"flat", TopFace(block), FaceAt(block, {50, 30, 0}), {0, 0, 1}, 20},
               {"round", FaceAt(outer, {38, 30, 25}), FaceAt(inner, {35, 30, 10}), {1, 0, 0}, 3}};
  for (const auto& c : cases) {
    Drag(c.moved, c.direction);
    ConfigureFoundData found(ConfigureFoundDataType::Offset);
    found.offset.side1Faces = {c.moved};
    found.offset.side2Faces = {c.other};
    found.offset.thickness = c.thickness;
    Add(found);
    // The step of -30 is longer than either wall is thick. The other face must still keep to its
    // side and follow, rather than let the moving one pass through it.
    for (const double distance : {5.0, -30.0}) {
      EXPECT_NEAR(0, (MoveOf(c.other, distance) - distance * c.direction).Length(), 1e-9) << c.what << distance;
    }
  }
}

// A boss that stands on the top: it follows the top, and stays whole when one of its faces moves.
TEST_F(FoundDataInSolver, ARigidFeatureStaysWholeOnItsUnder) {
  const int plate = MakePlate({.bosses = {{50, 30, 20, 20, 10}}});
  const int top = FaceAt(plate, {10, 10, 20});
  std::vector<int> faces;
  // The boss is 20 wide about (50, 30) and reaches from z 20 to 30. The points give its top first,
  // then its sides at x 40, x 60, y 20 and y 40, so index 2 is the side towards positive x.
  for (const Vec3& point : {Vec3{50, 30, 30}, {40, 30, 25}, {60, 30, 25}, {50, 20, 25}, {50, 40, 25}}) {
    faces.push_back(FaceAt(plate, point));
  }
  // The labels run parallel to the faces, one for each, and the canonical counts cover all of
  // them. The plate's top is the face that the feature stands on.
  const int feature =
      KYMUtils::MakeFeature(*interaction_->GetFeatureMultipleBodyParameters(plate), {.topols = faces,
                                                                                     .labels = {1, 2, 3, 4, 5},
                                                                                     .canonicalTopols = 5,
                                                                                     .unders = {top},
                                                                                     .underLabels = {1},
                                                                                     .canonicalUnders = 1,
                                                                                     .type = KYM::FeatureType::Rigid,
                                                                                     .identifier = 7});
  // Twice the top is dragged and the feature has to follow it, once with and once without being
  // rigid with it. In the last case one side is pulled, and the rest of the boss has to come
  // along.
  const struct {
    const char* what;
    ConfigureFoundDataType found;
    bool isRigidWithUnders;
    int dragged;
    Vec way;
  } cases[] = {
      {"top", ConfigureFoundDataType::RPFUnder, false, top, {0, 0, 1}},
      {"top, rigid with it", ConfigureFoundDataType::RPFUnder, true, top, {0, 0, 1}},
      {"side of the boss", ConfigureFoundDataType::ProceduralFeature, false, faces[2], {1, 0, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Drag(c.dragged, c.way);
    ConfigureFoundData found{.type = c.found, .entity = feature};
    found.defineRPFUnderRigidity = c.isRigidWithUnders;
    Add(found);
    // Drag has made a new solver for this case, so the feature is looked up again each time.
    const SolverRigidFeature* const solved = solver_->FindSolverRigidFeature(feature);
    ASSERT_NE(nullptr, solved);
    EXPECT_EQ(top, solved->GetUnder());
    for (const double distance : {5.0, 1e-6, -4.0}) {
      Step(distance);
      const std::optional<Xform> move = solver_->GetFeatureTransform(feature);
      // Ends the test if there is no transform, because the next line reads from the optional.
      ASSERT_TRUE(move) << distance;
      EXPECT_NEAR(0, (move->translation - c.way * distance).Length(), 1e-9) << distance;
    }
  }
  Vec foot;
  // The foot comes from the model and needs no solver: the middle of the boss, at the height of
  // the face below it, z 20.
  EXPECT_TRUE(RigidFeatureCSys::ComputePosition(*interaction_, top, feature, foot));
  EXPECT_NEAR(0, (foot - Vec{50, 30, 20}).Length(), 1e-9);
}

TEST_F(FoundDataInSolver, VerticesScaleAboutTheCentreOfTheOperation) {
  // The first point is the centre of the scaling itself and has to stay where it is.
  const std::vector<Vec3> points = {{10, 0, 0}, {40, 10, 0}, {40, 50, 0}};
  const int wire = MakeWire(points, false);
  std::vector<int> vertices;
  for (const Vec3& point : points) vertices.push_back(VertexAt(wire, point));
  const Vec centre{10, 0, 0};
  // The centre is handed over here alone. The solver gets the vertices later, but not the point
  // that they scale about.
  interaction_->GetOperationsManager()->CreateDragScaleValueOperation(vertices, centre);
  // Nothing is dragged in this test. The scaling value drives the solve, so Step, which needs a
  // group, is not used.
  solver_ = std::make_unique<Solver>(interaction_, nullptr, false, kBehaviour);
  for (const int vertex : vertices) Add({.type = ConfigureFoundDataType::ScaledEdgeOrVertex, .entity = vertex});
  for (const double scale : {2.0, 1.000001, 0.5}) {
    // The value is relative to the start and not to the last solve. Scaled by 2, the point (40,
    // 10, 0) is (30, 10, 0) from the centre and goes to (70, 20, 0); 0.5 then takes it to (25, 5,
    // 0).
    solver_->Patterns().SetScalingValue(scale);
    ASSERT_EQ(SolvedStatus::Solved, solver_->SolveSystem(nullptr, false)) << scale;
    for (std::size_t i = 0; i < points.size(); ++i) {
      Xform change;  // none for the one at the centre
      solver_->GetDimSys().GetTransform(solver_->FindGeometry(RefDefPair{vertices[i], nullptr}, false), change);
      const Vec start{points[i].x, points[i].y, points[i].z};
      EXPECT_NEAR(0, (change * start - centre - (start - centre) * scale).Length(), 1e-8) << scale << ", " << i;
    }
  }
}

// A boss's flat end, as a feature on the round wall.
TEST_F(FoundDataInSolver, ARigidFeatureFollowsARoundUnder) {
  const int plate = MakePlate({.roundBosses = {{70, 40, 10, 10}}});
  // The wall of radius 10 about x 70 is met at x 80, below the boss's flat end at z 30.
  const int wall = FaceAt(plate, {80, 40, 25}), end = FaceAt(plate, {70, 40, 30});
  const int feature =
      KYMUtils::MakeFeature(*interaction_->GetFeatureMultipleBodyParameters(plate), {.topols = {end},
                                                                                     .labels = {1},
                                                                                     .canonicalTopols = 1,
                                                                                     .unders = {wall},
                                                                                     .underLabels = {1},
                                                                                     .canonicalUnders = 1,
                                                                                     .type = KYM::FeatureType::Rigid,
                                                                                     .identifier = 7});
  Drag(wall, {1, 0, 0});
  Add({.type = ConfigureFoundDataType::RPFUnder, .entity = feature});
  // The wall is round, so moving it along x means moving its axis. The flat end has to make the
  // same move, although it is at right angles to the wall.
  for (const double distance : {5.0, 1e-6, -4.0}) {
    Step(distance);
    const std::optional<Xform> move = solver_->GetFeatureTransform(feature);
    ASSERT_TRUE(move) << distance;
    EXPECT_NEAR(0, (move->translation - Vec{distance, 0, 0}).Length(), 1e-9) << distance;
  }
  EXPECT_NE(nullptr, solver_->FindSolverRigidFeature(feature)->GetNCSAxis(3));
}

// Of a grid the solver knows only the occurrences that were reached, and those that lead them.
TEST_F(FoundDataInSolver, ReachedOccurrencesOfAPatternFollowEachOther) {
  const auto referTo = [this](int face) { return Reference::Create(interaction_, face, nullptr); };
  const auto lineAlong = [&](const Vec& position, const Vec& direction) {
    return referTo(BXUtils().LineCreate(position, Dir(direction), nullptr));
  };
  const int plate =
      MakePlate({.holes = {{25, 20, 5}, {50, 20, 5}, {75, 20, 5}, {25, 40, 5}, {50, 40, 5}, {75, 40, 5}}});
  // Filled row by row, so the wall at an index belongs to column index % 3 and row index / 3. Each
  // point lies 5, the hole's radius, beyond the hole's centre in x.
  std::vector<int> walls;
  for (const double y : {20, 40}) {
    for (const double x : {30, 55, 80}) walls.push_back(FaceAt(plate, {x, y, 10}));
  }
  RectangularPattern* const grid = RectangularPattern::Create(interaction_, {referTo(walls[0])}, 3, 2, 25, 20,
                                                              lineAlong({}, {1, 0, 0}), lineAlong({}, {0, 1, 0}));
  // The seed at index 0 was given when the pattern was created. The others follow by column and
  // row: 3 goes to (0, 1) and 5 to (2, 1).
  for (int i = 1; i < 6; ++i) grid->SetOccurrence({referTo(walls[i])}, i % 3, i / 3);
  const auto reach = [this](Pattern* pattern, int occurrence) {
    const PatternPosition position(pattern, occurrence, 0);
    Add({.type = ConfigureFoundDataType::PatternPosition,
         .patternPosition = std::make_shared<const PatternPosition>(position)});
  };

  Drag(walls[5], {1, 0, 0});
  // The dragged occurrence and one more of its row are reached. The seed is not, but it comes into
  // the solver as the one that leads them, so it can be asked for below.
  for (const int occurrence : {5, 3}) reach(grid, occurrence);
  for (const double distance : {5.0, 1e-6, -4.0}) {
    for (const int other : {0, 3}) EXPECT_NEAR(distance, MoveOf(walls[other], distance).x, 1e-9) << other;
  }
  // Occurrence 1 was not reached and leads none of the others, so it has no geometry.
  EXPECT_EQ(nullptr, solver_->FindGeometry(RefDefPair{walls[1], nullptr}, false));

  grid->SetSpacingBehaviour(QOR::FacePatternSpacingBehaviourTypeChange);
  grid->SetStructureObjectBehaviourType(QOR::StructureObjectBehaviourTypeChangeSpacing, kSpacingOfMembers);
  // A new solver for the changed behaviour, without a drag: here the spacings drive the solve.
  solver_ = std::make_unique<Solver>(interaction_, nullptr, false, kBehaviour);
  for (const int occurrence : {0, 3, 5}) reach(grid, occurrence);
  // The spacings were 25 and 20, so each column step shrinks by 3 and each row step by 2.
  solver_->Patterns().DefineXSpacing(grid, 22, false);
  solver_->Patterns().DefineYSpacing(grid, 18, false);
  ASSERT_EQ(SolvedStatus::Solved, solver_->SolveSystem(nullptr, false));
  // Reads the set of the whole occurrence rather than one of its faces.
  const auto moveOf = [&](int occurrence) {
    Xform change;
    solver_->GetDimSys().GetTransform(
        solver_->Patterns().GetEntityPatternStar(grid)->GetStarElement(occurrence)->GetMainSet(), change);
    return change.translation;
  };
  // Differences are compared, so it does not matter which occurrence the solver holds still. From
  // 3 to 5 there are two columns, 2 * (22 - 25) = -6, and from 0 to 3 there is one row, 18 - 20 =
  // -2.
  EXPECT_NEAR(0, (moveOf(5) - moveOf(3) - Vec{-6, 0, 0}).Length(), 1e-9);
  EXPECT_NEAR(0, (moveOf(3) - moveOf(0) - Vec{0, -2, 0}).Length(), 1e-9);
}
