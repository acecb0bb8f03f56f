#include <gtest/gtest.h>

#include "constraints/FakeApp.h"

namespace {

using namespace fake;
constexpr double kClose = 1e-9;

TEST(ConstraintEvaluation, ADrivenPlaneMovesAlongItsNormal) {
  App app;
  auto& ground = app.Fixed(app.AddPlane(0));
  auto& plane = app.AddPlane(10);
  auto& bond = app.AddDistance(ground, plane, 10, false);
  app.Evaluate();
  EXPECT_EQ(0, app.MoveOf(plane).change);

  bond.value = 15;
  app.Evaluate();
  Move const move = app.MoveOf(plane);
  EXPECT_EQ(QS3X_QSN3_change_motion, move.change);
  EXPECT_TRUE(move.IsTranslation());
  EXPECT_NEAR(5, move.Shift().z, kClose);
  EXPECT_EQ(0, app.MoveOf(ground).change);
  EXPECT_EQ(GStatus::Fixed, app.Status(ground));
  EXPECT_EQ(GStatus::WellDefined, app.Status(plane));
  EXPECT_EQ(DStatus::Solved, app.Status(bond));
}

}  // namespace
