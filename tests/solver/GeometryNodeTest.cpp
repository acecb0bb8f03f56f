/*
 * Checks how solver nodes read their shape, position and direction from kernel entities, and how
 * those readings change once the dimension system has been evaluated. Most tests create nodes in
 * one shared system, put them and their bonds into it, change a bond's value and then solve. A
 * solved result reaches a node in steps: the system is evaluated, the node's present data is
 * backed up, and the node then takes over the new values. After that the tests read the node back,
 * in its own space or in that of the assembly, and some roll it back to where it began.
 */
#include "solver/geometry/Geometry.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Bezier.h"
#include "solver/Behaviour.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysGNodeUser.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/GBcurve.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/LateGeometry.h"
#include "solver/geometry/SubstituteGeomProperties.h"
#include "support/Kernel.h"

namespace VOVERAD019 {
namespace {

// Nodes of model entities, whose values come from the kernel.
class GeometryNodeTest : public testing::Test {
 protected:
  // A null placing leaves the entity in its own space. With a placing, the node can answer both in
  // that space and in the assembly's, depending on the flag passed to its getters.
  Geometry* Node(int entity, const Xform* x = nullptr) {
    return Geometry::Create(ds, {entity, nullptr}, x, true, false);
  }

  // Evaluates the system and then carries the result into the given nodes. All backups are made
  // before the first update, so each node keeps the state from before this solve. A failed
  // ASSERT_TRUE leaves just this helper, not the test that called it.
  void Solve(std::initializer_list<GNode*> nodes) {
    ASSERT_TRUE(ds.Evaluate(nullptr, false));
    for (GNode* node : nodes) node->BackupNodeData();
    for (GNode* node : nodes) node->UpdateFromQuaSen();
  }

  // The session is declared first because members are built in order and destroyed in reverse: the
  // system is made within a running session and is gone before that session ends.
  KernelSession session;
  std::unique_ptr<DimSys> system = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  DimSys& ds = *system;
};

TEST_F(GeometryNodeTest, FacesTellWhatTheyAre) {
  const int block = MakeFilletBlock(5);
  Geometry* bottom = Node(FaceAt(block, {50, 30, 0}));
  // The fillet of radius 5 has its axis at x 95 and z 15. A point on it at 45 degrees is 5 *
  // 0.7071 = 3.536 further along both, so at x 98.536 and z 18.536.
  Geometry* round = Node(FaceAt(block, {95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)}));
  DimSysGType type;
  ASSERT_TRUE(bottom->GetGType(type));
  EXPECT_EQ(DimSysGTypePlane, type);
  Dir normal;
  ASSERT_TRUE(bottom->GetNormal(normal, true));
  EXPECT_TRUE(AreDirsEqual(normal, -GetZAxisDir()));  // out of the material, whatever the surface's own is

  ASSERT_TRUE(round->GetGType(type));
  EXPECT_EQ(DimSysGTypeCylinder, type);
  double radius = 0;
  ASSERT_TRUE(round->GetRadius(radius));
  EXPECT_DOUBLE_EQ(5, radius);
  // A plane has no radius, so the call reports failure.
  EXPECT_FALSE(bottom->GetRadius(radius));
  // The block's own tag gives no node, unlike the tags of its faces.
  EXPECT_EQ(nullptr, Node(block));

  Vec onBottom, onRound;
  ASSERT_TRUE(Geometry::FindMinimalLocalDistanceBetweenGeometry(bottom, round, onBottom, onRound));
  // The round is lowest where it runs into the side, at z 15, and the bottom lies at z 0, so the
  // shortest way between them is 15.
  EXPECT_NEAR(15, (onRound - onBottom).Length(), 1e-6);
}

TEST_F(GeometryNodeTest, ASolvedFaceIsReadUntilItIsRolledBack) {
  const int block = MakeBlock();
  // Placed upside down, the top looks down in the assembly.
  const Xform placing(Rot(GetXAxisDir(), 3.14159265358979323846), {0, 0, 100});
  // The cast gives both list elements the same type, which the deduced initializer list needs. A
  // half turn about x and a lift of 100 take a height z to 100 - z.
  for (const Xform* x : {static_cast<const Xform*>(nullptr), &placing}) {
    Geometry* bottom = Node(FaceAt(block, {50, 30, 0}), x);
    Geometry* top = Node(FaceAt(block, {50, 30, 20}), x);
    bottom->AddToQuaSen();
    // With the bottom fixed, the whole change in distance has to show in the top.
    bottom->Fix(true);
    TypedBond* height = TypedBond::Create(ds, DimSysDTypeDistance, bottom, top, 20);
    height->SetHalfSpaceForGeom(0, DimSysHalfSpaceNegative);  // against the bottom's normal
    // The top's normal points up and the bottom lies below it, so this side is negative as well.
    height->SetHalfSpaceForGeom(1, DimSysHalfSpaceNegative);
    ASSERT_TRUE(height->AddToQuaSen());
    // The bond goes in with the distance that the block already has, 20, and is changed
    // afterwards, so the solve has exactly 5 to make up.
    height->SetValue(25);
    Solve({bottom, top});

    Vec location;
    ASSERT_TRUE(top->GetLocation(location, false));
    EXPECT_NEAR(25, location.z, 1e-9);
    ASSERT_TRUE(top->GetLocation(location, true));
    // In its own space the top is at 25 either way. Placed upside down, it is at 100 - 25 = 75 in
    // the assembly.
    EXPECT_NEAR(x ? 75 : 25, location.z, 1e-9);
    top->RollToInitial();
    ASSERT_TRUE(top->GetLocation(location, false));
    EXPECT_NEAR(20, location.z, 1e-9);
  }
}

TEST_F(GeometryNodeTest, SubstitutesAnswerForTheKernel) {
  Geometry* top = Node(FaceAt(MakeBlock(), {50, 30, 20}));
  auto shape = std::make_unique<SubstituteGeomProperties>();
  // The shape differs from the real face in type, position and direction, so an answer that still
  // came from the kernel's plane at z 20 would show.
  shape->DefineSubstituteCylinder(GetXAxisDir(), {0, 0, 7}, 3);
  top->SetUseSubstituteGeomProperties(std::move(shape));
  DimSysGType type;
  ASSERT_TRUE(top->GetGType(type));
  EXPECT_EQ(DimSysGTypeCylinder, type);
  Vec location;
  Dir axis;
  ASSERT_TRUE(top->GetLocation(location, true));
  EXPECT_EQ(7, location.z);
  ASSERT_TRUE(top->GetAxis(axis, true));
  EXPECT_TRUE(AreDirsEqual(axis, GetXAxisDir()));
}

TEST_F(GeometryNodeTest, ACurveFollowsItsPoints) {
  BcurveDef definition = MakeBezier({{0, 0, 0}, {4, 0, 0}, {8, 5, 0}, {12, 14, 0}});
  definition.end = 1;
  const int curve = BXUtils().BcurveCreate(definition);
  ASSERT_NE(0, curve);
  Geometry* spline = Node(curve);
  GPoint* last = GPoint::Create(ds, {12, 14, 0});
  last->AddToQuaSen();
  DimSysUserCurveData user;
  // Control point 3 is the last of four, where a Bezier curve ends, and so it coincides with the
  // node made at (12, 14, 0). Both calls must use the same index for the node to stand for that
  // control point.
  user.AddControlPointGeom({curve, nullptr}, 3);
  user.AddPointGeom(3, last);
  spline->SetUserCurveData(user);
  ASSERT_TRUE(spline->AddToQuaSen());

  GPlane* ground = GPlane::Create(ds, {}, GetZAxisDir());
  ground->AddToQuaSen();
  ground->Fix(true);
  TypedBond* height = TypedBond::Create(ds, DimSysDTypeDistance, ground, last, 0);
  ASSERT_TRUE(height->AddToQuaSen());
  height->SetValue(2);
  // The ground bond acts on the point alone. The curve gets its new end through the user data.
  Solve({last, spline});
  ASSERT_TRUE(spline->TestGetBcurveData(definition));
  // The definition is reused as output here, so the 2 comes from the solved node and not from the
  // input, where z was 0.
  EXPECT_NEAR(2, definition.controlPoints[3].z, 1e-8);
  // Rolling back the curve alone is enough to bring its own control point back to z 0.
  spline->RollToInitial();
  ASSERT_TRUE(spline->TestGetBcurveData(definition));
  EXPECT_EQ(0, definition.controlPoints[3].z);
}

// A placed curve too keeps the direction that it starts with.
TEST_F(GeometryNodeTest, ACurveThatStaysKeepsItsTangents) {
  BcurveDef definition = MakeBezier({{0, 0, 0}, {4, 4, 0}, {8, 0, 0}});
  definition.end = 1;
  // This agrees with the control points: the curve leaves (0, 0, 0) towards (4, 4, 0).
  definition.firstDerivativeDirections[0] = Dir(1, 1, 0);
  const Xform placing(Rot(GetZAxisDir(), 1), {0, 0, 100});
  const QORBody block = QORBody::FromTag(MakeBlock());
  Geometry* ofModel = Node(BXUtils().BcurveCreate(definition, &block), &placing);
  GBcurve* own = GBcurve::Create(ds, definition, &placing);
  for (GeometryBase* node : std::initializer_list<GeometryBase*>{ofModel, own}) {
    ASSERT_TRUE(node->AddToQuaSen());
    // The second round starts from what the first one wrote back, so a direction that was turned
    // by the placing at each update would drift.
    for (int i = 0; i < 2; ++i) Solve({node});
    DimSysBcurveData data;
    // The false asks for the curve's own space, where the direction is still (1, 1, 0) although
    // the placing turns it by one radian.
    ASSERT_TRUE(node->GetBcurveData(data, false));
    EXPECT_TRUE(AreDirsEqual(Dir(1, 1, 0), data.firstDerivativeDirections[0].value)) << node->ToString();
  }
}

TEST_F(GeometryNodeTest, ALateNodeHasUsersUntilItHasAnEntity) {
  struct User final : DimSysGNodeUser {
    bool AddSupports(GNode*) override { return true; }
    bool AddDirectConditions(GNode*) override { return true; }
  } user;
  LateGeometry* late = LateGeometry::CreateLateCylinder(ds, {50, 30, 0}, GetZAxisDir(), 5);
  ASSERT_TRUE(late->AddToQuaSen());
  late->AddUser(&user);
  // The wall of the hole has the radius and the axis that the late cylinder was made with: x 55 is
  // 50 + 5.
  ASSERT_TRUE(late->SetEntityTag(FaceAt(MakePlate({.holes = {{50, 30, 5}}}), {55, 30, 10})));
  late->AddUser(&user);
  // The same user was handed over before and after the entity was set, and it is counted once.
  EXPECT_EQ(1u, late->GetUsers().size());
}

TEST_F(GeometryNodeTest, AnEllipseRunsAlongNoLine) {
  Geometry* ellipse = Node(BXUtils().EllipseCreate({}, GetZAxisDir(), GetXAxisDir(), 15, 10));
  GLine* alongIt = GLine::Create(ds, {}, GetXAxisDir());
  ASSERT_TRUE(ellipse->AddToQuaSen());
  // The line follows the ellipse's longer axis and lies in its plane, so it is at right angles to
  // the ellipse's normal. The answers must be the same before the first solve and after it.
  for (int i = 0; i < 2; ++i) {
    EXPECT_FALSE(ellipse->IsParallel(alongIt)) << i;
    EXPECT_TRUE(ellipse->IsPerpendicular(alongIt)) << i;
    Solve({ellipse});
  }
}

TEST_F(GeometryNodeTest, APlaneCountsItsMovesFromTheLastBackup) {
  GPlane* ground = GPlane::Create(ds, {}, GetZAxisDir());
  GPlane* plane = GPlane::Create(ds, {0, 0, 10}, GetZAxisDir());
  ground->AddToQuaSen();
  ground->Fix(true);
  plane->AddToQuaSen();
  TypedBond* height = TypedBond::Create(ds, DimSysDTypeDistance, ground, plane, 10);
  height->SetHalfSpaceForGeom(0, DimSysHalfSpacePositive);
  height->SetHalfSpaceForGeom(1, DimSysHalfSpaceNegative);
  ASSERT_TRUE(height->AddToQuaSen());
  double before = 10;
  for (const double value : {15.0, 18.0}) {
    // The backup sets the point from which the next transition is counted. From 10 to 15 gives 5,
    // and from 15 to 18 gives 3, not 8.
    plane->BackupNodeData();
    height->SetValue(value);
    ASSERT_TRUE(ds.Evaluate(nullptr, false));
    plane->UpdateFromQuaSen();
    // Element 11 holds the translation along z, the fourth entry of the third row.
    EXPECT_NEAR(value - before, plane->GetTotalTransitions().matrix[11], 1e-9);
    before = value;
  }
}

TEST_F(GeometryNodeTest, ACurveMakesTheMissingPointsOnce) {
  BcurveDef definition = MakeBezier({{0, 0, 0}, {4, 4, 0}, {8, 0, 0}});
  definition.end = 1;
  // The middle point lies on the curve at parameter 0.5: x is 0.5 * 4 + 0.25 * 8 = 4, and y is 0.5
  // * 4 = 2. There must be one parameter for each point.
  definition.interpolationPoints = {{0, 0, 0}, {4, 2, 0}, {8, 0, 0}};
  definition.interpolationParameters = {0, 0.5, 1};
  const QORBody block = QORBody::FromTag(MakeBlock());
  Geometry* spline = Node(BXUtils().BcurveCreate(definition, &block));
  ASSERT_NE(nullptr, spline);
  GPoint* last = GPoint::Create(ds, {8, 0, 0});
  DimSysUserCurveData user;
  user.AddInterpolationPointGeom({block.tag(), nullptr}, 2);
  user.AddPointGeom(2, last);
  spline->SetUserCurveData(user);

  DimSysBcurveData first, second;
  // Point 2 already has a node from the user data, so that one is used, while points 0 and 1 have
  // theirs made on this call.
  ASSERT_TRUE(spline->GetBcurveData(first, true));
  ASSERT_EQ(3u, first.interpolationPointNodes.size());
  EXPECT_EQ(last, first.interpolationPointNodes[2]);
  EXPECT_NE(nullptr, first.interpolationPointNodes[0]);
  ASSERT_TRUE(spline->GetBcurveData(second, true));
  // Pointers are compared, so a second call that made new nodes in the same places would fail
  // here.
  EXPECT_EQ(first.interpolationPointNodes, second.interpolationPointNodes);
}

}  // namespace
}  // namespace VOVERAD019
