// Plates, their joints and cuts across them, in the solver.

#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/BentPlate.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureOptions.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "sheetmetal/WrapCut.h"
#include "solver/Behaviour.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/PlateStarLink.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

// A base of its own, so that the interaction exists before BentPlate is built. Bases are
// constructed in the order in which they are listed, and before any member of the derived class.
struct WithInteraction {
  const LiveInteraction interaction_;
};

class SheetMetalInSolver : public testing::Test, protected WithInteraction, protected BentPlate {
 protected:
  // Works on a copy because the solver takes the data by a reference that it may write to, while
  // callers pass temporaries.
  void Add(const ConfigureFoundData& found) {
    ConfigureFoundData data = found;
    QOR::ResultType result{};
    EXPECT_TRUE(solver_.AddFoundData(data, &result));
    EXPECT_EQ(QOR::ResultTypeSuccess, result);
  }
  void AddPlateWithLayers(int plate, bool isFixed) {
    Add({.type = ConfigureFoundDataType::Plate,
         .entity = plate,
         .isFixedEntity = isFixed,
         .plate = {.wasFoundViaLayerFace = true}});
  }
  // Gives just the translation of what the solve did to the node; a rotation would go unnoticed
  // here.
  Vec MoveOf(GNode* node) {
    GeometryChangeForUpdate change;
    solver_.GetDimSysTransform(node, &change);
    return Xform(change.GetTransform()).translation;
  }

  Solver solver_{interaction_, nullptr, false, kBehaviour};
};

}  // namespace

TEST_F(SheetMetalInSolver, APlateMovesWithBothLayersAndTakesTheJointAlong) {
  AddPlateWithLayers(level_, true);
  // The joint goes in between its two plates, so it has to pick up the second one when that is
  // added later.
  Add({.type = ConfigureFoundDataType::Connector, .entity = joint_});
  AddPlateWithLayers(upright_, false);
  const Connector* const joint = solver_.Sheetmetal().FindConnector(joint_);
  ASSERT_TRUE(joint && joint->GetAxis());
  EXPECT_TRUE(joint->IsPlateProcessed(level_) && joint->IsPlateProcessed(upright_));
  const Plate* const plate = solver_.Sheetmetal().FindPlate(upright_);
  // The plate's own geometry for the joint is part of the plate's set and so moves rigidly with
  // it.
  EXPECT_TRUE(plate->GetSet()->GetGeometry().contains(plate->GetConnectorConstructionGeometry(joint_)));

  std::vector<Bond*> bonds;
  ASSERT_TRUE(solver_.GetDimSys().AddDesiredTranslation(plate->GetSet(), {1, 0, 0}, bonds));
  double start = 0;
  bonds.back()->GetValue(start);
  // The bond need not start at zero, so the distance is added to the value that it has now.
  bonds.back()->SetValue(start + 7);
  ASSERT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  EXPECT_TRUE(ArePositionsCoincident({7, 0, 0}, MoveOf(plate->GetSet())));
  EXPECT_NEAR(7, MoveOf(joint->GetAxis()).x, 1e-8);
  // The level plate was added as fixed, so the pull on the upright one must leave it where it is.
  EXPECT_TRUE(MoveOf(solver_.Sheetmetal().FindPlate(level_)->GetSet()).IsZero());
}

// Inner radius 3, thickness 2, the length stays in the middle: a quarter turn about 4.
TEST_F(SheetMetalInSolver, AWrapCutRollsItsPlatesOut) {
  interaction_->GetConfigureOptions()->SetConfigureAlgorithm(QOR::ConfigureAlgorithm2);
  QOR::ResultType result{};
  // A factor of 0.5 puts the neutral layer halfway through the thickness, at radius 3 + 0.5 * 2 =
  // 4.
  interaction_->ConnectorSetNeutralFactor(joint_, 0.5, result);
  const int top = FaceAt(body_, {104, 20, 60});
  KYMUtils::AddPlateBorderFaces(kVersion, level_, {end_});
  KYMUtils::AddPlateBorderFaces(kVersion, upright_, {top});
  WrapCut* const cut = WrapCut::Create(
      interaction_, {Reference::Create(interaction_, end_, nullptr), Reference::Create(interaction_, top, nullptr)},
      result);
  // Both plates and the joint are known to the solver before the cut that runs across them.
  AddPlateWithLayers(level_, true);
  AddPlateWithLayers(upright_, false);
  Add({.type = ConfigureFoundDataType::Connector, .entity = joint_});
  Add({.type = ConfigureFoundDataType::WrapCut, .object = cut});

  SolverWrapCut* const solved = solver_.Sheetmetal().FindSolverWrapCut(cut);
  ASSERT_TRUE(solved);
  const PlateStarLink* const link = solved->GetPlateStarLink(upright_);
  ASSERT_TRUE(link);
  // A quarter of the circle with radius 4, about 6.283.
  const double length = 4 * std::numbers::pi / 2;
  double value = 0;
  link->TestGetBondArray()[1]->GetValue(value);
  EXPECT_NEAR(length, value, 1e-8);

  GeometryBase* const own = solver_.FindGeometry(RefDefPair{top, nullptr}, false);
  GeometryBase* const flat = solved->GetOrMakeGeometryForBXEntityInFlattenedSpace(top, own);
  ASSERT_TRUE(flat);
  Vec position;
  Dir normal;
  flat->GetLocation(position, true);
  flat->GetNormal(normal, true);
  // The flat part of the level plate ends at x 100, and the bend adds its rolled-out length. The
  // upright's flat part starts at the outer radius, 3 + 2 = 5, so up to its top at 60 it adds 55.
  // Together that is about 161.283.
  EXPECT_NEAR(100 + length + 55, position.x, 1e-8);
  // The top face looks up in the bent part. Rolled out, the upright plate continues the level one
  // along x, and so does this normal.
  EXPECT_TRUE(AreDirsParallel({1, 0, 0}, normal));
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // The flattened geometry already satisfies its bonds, so solving must not move it.
  EXPECT_TRUE(MoveOf(flat).IsZero());
}
