#include "solver/SolverEquivalenceClass.h"

#include <gtest/gtest.h>

#include "host/Result.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "support/Interaction.h"
#include "update/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

constexpr int kBehaviour = 530002;

class ClassesInSolver : public testing::Test {
 protected:
  Reference* ReferTo(const Vec3& place) { return Reference::Create(interaction_, FaceAt(plate_, place), nullptr); }
  EquivalenceClass* Make(QOR::EquivalenceClassType type, const std::vector<Object*>& members) {
    QOR::ResultType result{};
    return EquivalenceClass::Create(interaction_, type, members, result);
  }
  EquivalenceClass* Identical(const Vec3& place) { return Make(QOR::EquivalenceClassTypeIdentical, {ReferTo(place)}); }

  // Drags the first face, and answers what the others do.
  std::vector<GeometryChangeForUpdate> Drag(const Vec3& first, const Vec& way, EquivalenceClass* held,
                                            const std::vector<Vec3>& others) {
    Solver solver(interaction_, nullptr, false, kBehaviour);
    const EntityGroup* const group = solver.MakeRigidEntityGroup(std::vector<int>{FaceAt(plate_, first)}, nullptr);
    EXPECT_TRUE(solver.AddEquivalenceClass(held, false));
    std::vector<Bond*> driving;
    EXPECT_TRUE(solver.GetDimSys().AddDesiredTranslation(group->GetDragSet(), Dir(way), driving));
    double start = 0;
    driving.back()->GetValue(start);
    driving.back()->SetValue(start + way.Length());
    EXPECT_EQ(SolvedStatus::Solved, solver.SolveSystem(nullptr, false));
    QOR::SolveStatus status = QOR::SolveStatusNotSolved;
    EXPECT_TRUE(solver.ComputeSolveStatus(held, status));
    EXPECT_EQ(QOR::SolveStatusUnset, status) << "it holds";

    std::vector<GeometryChangeForUpdate> changes;
    for (const Vec3& place : others) {
      Geometry* const geometry = solver.FindGeometry(RefDefPair{FaceAt(plate_, place), nullptr}, true);
      EXPECT_NE(nullptr, geometry);
      if (geometry) solver.GetDimSysTransform(geometry, &changes.emplace_back());
    }
    return changes;
  }
  static Vec MoveOf(const GeometryChangeForUpdate& change) { return Xform(change.GetTransform()).translation; }

  const LiveInteraction interaction_;
  const int plate_ = MakePlate({.holes = {{70, 50, 3}},
                                .roundBosses = {{30, 50, 5, 10}},
                                .pockets = {},
                                .bosses = {{20, 20, 10, 10, 5}, {50, 20, 10, 10, 5}, {80, 20, 10, 10, 8}}});
  const Vec3 tops_[3] = {{20, 20, 25}, {50, 20, 25}, {80, 20, 28}};
};

}  // namespace

TEST_F(ClassesInSolver, MoveAsOne) {
  EquivalenceClass* const identical = Make(QOR::EquivalenceClassTypeIdentical, {ReferTo(tops_[0]), ReferTo(tops_[1])});
  for (const double height : {5.0, 1e-6, -30.0}) {
    const auto changes = Drag(tops_[0], {0, 0, height}, identical, {tops_[1]});
    EXPECT_NEAR(height, MoveOf(changes.front()).z, 1e-9);
  }
}

// Whatever its members did before: they come to share what the class is about, and nothing else.
TEST_F(ClassesInSolver, ShareWhatTheClassIsAbout) {
  const Vec3 boss{35, 50, 25}, hole{73, 50, 10};
  const struct {
    const char* what;
    QOR::EquivalenceClassType type;
    Vec3 dragged, other;
    Vec way, move;
    double radiusChange;
  } cases[] = {
      {"plane", QOR::EquivalenceClassTypeSamePlane, tops_[0], tops_[2], {0, 0, 4}, {0, 0, 1}, 0},
      {"axis", QOR::EquivalenceClassTypeSameAxis, boss, hole, {2, 0, 0}, {-38, 0, 0}, 0},
      {"shape", QOR::EquivalenceClassTypeSameShape, boss, hole, {2, 0, 0}, {0, 0, 0}, 2},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int mark = interaction_->CreateMark();
    const auto changes = Drag(c.dragged, c.way, Make(c.type, {Identical(c.dragged), Identical(c.other)}), {c.other});
    EXPECT_NEAR(0, (MoveOf(changes.front()) - c.move).Length(), 1e-9);
    EXPECT_NEAR(c.radiusChange, changes.front().GetRadius(), 1e-9);
    interaction_->RollToMark(mark);
  }
}
