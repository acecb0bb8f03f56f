/*
 * Exercises the solver system from the life of single nodes up to bonds, equations, patterns and
 * rules. A typical test creates geometry, enters bonds between it, sets a new value and evaluates,
 * then compares how far the nodes have come since their first values. Nodes belong to the system
 * that created them, while entering and leaving the solve is a separate step. Movements add up
 * from the first values until RollToInitial, which is why tests that solve repeatedly roll back or
 * expect totals. Rules come into force through Autodefine, before the evaluation that shows their
 * effect.
 */
#include "solver/dimsys/DimSys.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <new>
#include <numeric>

#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "relations/records/RuleData.h"
#include "solver/Behaviour.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/dimsys/EquationCoefficient.h"
#include "solver/dimsys/PlanarAngleBond.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GTorus.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"
#include "solver/nodes/PatternConstraint.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/PatternSpacing.h"
#include "solver/nodes/RTConstraint.h"
#include "solver/nodes/RTNode.h"
#include "solver/nodes/RuleNode.h"
#include "solver/nodes/Set.h"
#include "solver/nodes/VNode.h"
#include "solver/rules/HardOrthoLockingConstruction.h"
#include "support/Kernel.h"

namespace VOVERAD019 {
namespace {

class DimSysTest : public testing::Test {
 protected:
  GPlane* PlaneAt(double height) { return GPlane::Create(ds, {0, 0, height}, GetZAxisDir()); }

  GPlane* FixedPlaneAt(double height) {
    GPlane* plane = PlaneAt(height);
    plane->AddToQuaSen();
    plane->Fix(true);
    return plane;
  }

  // Puts a on the positive side and b on the negative one, which keeps b above a. The sides are
  // set before the bond enters. Tests that set another value on the bond later pass false for
  // isRigid.
  TypedBond* Distance(GeometryBase* a, GeometryBase* b, double value, bool isRigid = true) {
    TypedBond* bond = TypedBond::Create(ds, DimSysDTypeDistance, a, b, value);
    bond->SetRigid(isRigid);
    bond->SetHalfSpaceForGeom(0, DimSysHalfSpacePositive);
    bond->SetHalfSpaceForGeom(1, DimSysHalfSpaceNegative);
    EXPECT_TRUE(bond->AddToQuaSen());
    return bond;
  }

  // How far the node has come along z since its first values.
  static double Rise(GNode* node) { return node->GetTotalTransitions().matrix[11]; }

  std::unique_ptr<DimSys> system = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  DimSys& ds = *system;
};

// Creation ids run from 1 within a system and give the nodes their order, with null before them
// all. Entering twice succeeds but lists the node once, and a node that has left can enter again.
TEST_F(DimSysTest, NodesCountFromOneAndEnterOnce) {
  GPoint* first = GPoint::Create(ds, {});
  GPoint* second = GPoint::Create(ds, {});
  EXPECT_EQ(1u, first->GetCreationId());
  EXPECT_EQ(2u, second->GetCreationId());
  EXPECT_TRUE(NodePtrLessThan()(first, second));
  EXPECT_TRUE(NodePtrLessThan()(nullptr, first));
  EXPECT_FALSE(first->IsFixed());

  EXPECT_TRUE(second->AddToQuaSen());
  EXPECT_TRUE(second->AddToQuaSen());
  EXPECT_EQ(std::vector<GNode*>{second}, ds.ListGNodes());
  second->RemoveFromQuaSen();
  EXPECT_TRUE(ds.ListGNodes().empty());
  EXPECT_TRUE(second->AddToQuaSen());
}

// The constructor of a kind of node may have no memory.
TEST_F(DimSysTest, KeepsNoNodeThatWasNeverWhole) {
  // The base constructor has already run when the body throws, and the new expression then frees
  // the memory. If the system still counted the node as its own, it would delete it a second time
  // on reset.
  struct NeverWhole : Node {
    explicit NeverWhole(DimSys& dimSys) : Node(dimSys) { throw std::bad_alloc(); }
    DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeGNode; }
    bool AddToQuaSen() override { return false; }
  };
  EXPECT_THROW(new NeverWhole(ds), std::bad_alloc);
  // From here on ds refers to a system that is gone, so nothing may follow that uses it.
  system.reset();  // ends what it owns
}

TEST_F(DimSysTest, NodesLeaveInAnyOrder) {
  // Six nodes give 720 orders, each tried on a system of its own. The indices start sorted, so
  // next_permutation passes through all of them before it reports the end.
  constexpr int kLeaving = 6;
  std::array<int, kLeaving> order;
  std::iota(order.begin(), order.end(), 0);
  // Declared outside the loop, so that it outlives each system whose equation points to it.
  EquationCoefficientConstDoubleValue one(1);
  do {
    const std::unique_ptr<DimSys> other = DimSys::CreateDimSys3D(kBehaviour, nullptr);
    GPlane* ground = GPlane::Create(*other, {}, GetZAxisDir());
    GPlane* top = GPlane::Create(*other, {0, 0, 10}, GetZAxisDir());
    Set* set = Set::Create(*other, true, false);
    TypedBond* bond = TypedBond::Create(*other, DimSysDTypeDistance, ground, top, 12);
    VNode* value = VNode::Create(*other, bond);
    LinearEquation* equation = LinearEquation::Create(*other, {{value, &one}}, -12, true);
    RuleNode* rule = RuleNode::Create(*other, bond);
    bond->AddToQuaSen();
    set->AddGeometry(top);
    ASSERT_TRUE(equation->AddToQuaSen() && rule->AddToQuaSen());
    other->Evaluate(nullptr, false);

    // The ground is left out on purpose, so that one node remains to be listed at the end.
    Node* const nodes[kLeaving] = {top, set, bond, value, equation, rule};
    for (const int i : order) {
      // The second removal must find nothing to do and do no harm.
      for (int time = 0; time < 2; ++time) nodes[i]->RemoveFromQuaSen();
      EXPECT_FALSE(nodes[i]->DoesQuaSenNodeExist());
      // Evaluating after each removal would bring out a link to a node that has just left.
      other->Evaluate(nullptr, true);
    }
    EXPECT_EQ(std::vector<GNode*>{ground}, other->ListGNodes());
    EXPECT_TRUE(other->ListDNodes().empty() && other->ListVNodes().empty() && other->ListENodes().empty() &&
                other->ListRuleNodes().empty());
    // What has left can come back, and what is there at the end goes with the system.
    EXPECT_TRUE(equation->AddToQuaSen());
    EXPECT_TRUE(bond->AddToQuaSen());
  } while (std::ranges::next_permutation(order).found);
}

TEST_F(DimSysTest, FixTellsFromFree) {
  GPlane* plane = FixedPlaneAt(0);
  EXPECT_TRUE(plane->IsFixed());
  // Fixing is a state and not a count: after being fixed twice, a single Fix(false) sets the plane
  // free.
  plane->Fix(true);
  EXPECT_TRUE(plane->IsFixed());
  plane->Fix(false);
  EXPECT_FALSE(plane->IsFixed());
}

TEST_F(DimSysTest, ADesiredTranslationMovesTheSetAndWhatFollowsIt) {
  Set* set = Set::Create(ds, true, false);
  GPlane* dragged = PlaneAt(20);
  dragged->AddToQuaSen();
  set->AddGeometry(dragged);
  GPlane* follower = PlaneAt(20);
  // The follower is not in the set. It can rise only through this bond, which holds it to the
  // dragged plane.
  ASSERT_TRUE(TypedBond::Create(ds, DimSysDTypeCoincident, dragged, follower)->AddToQuaSen());

  std::vector<Bond*> driving;
  ASSERT_TRUE(ds.AddDesiredTranslation(set, {0, 0, 1}, driving));
  ASSERT_EQ(1u, driving.size());
  double start = -1;
  // The driving bond has a value of its own at rest, which need not be 0, so each step is added to
  // it.
  ASSERT_TRUE(driving[0]->GetValue(start));

  for (const double step : {5.0, 7.0, -3.0}) {
    // Each step starts from the first values, so it is no sum of those before.
    for (GNode* node : ds.ListGNodes()) node->RollToInitial();
    ds.UndoEvaluation();
    driving[0]->SetValue(start + step);
    ASSERT_TRUE(ds.Evaluate(nullptr, false));
    EXPECT_NEAR(step, Rise(set), 1e-9);
    EXPECT_NEAR(step, Rise(dragged), 1e-9);
    EXPECT_NEAR(step, Rise(follower), 1e-9);

    Vec location;
    // All nodes are backed up before the first is updated. The next round relies on this when it
    // rolls them back to height 20; a step of 5 ends at 25 and the following one of 7 at 27, not
    // 32.
    for (GNode* node : ds.ListGNodes()) node->BackupNodeData();
    for (GNode* node : ds.ListGNodes()) node->UpdateFromQuaSen();
    follower->GetLocation(location, true);
    EXPECT_NEAR(20 + step, location.z, 1e-9);
  }
}

TEST_F(DimSysTest, OneFaceOfABlockMovesAlone) {
  const KernelSession session;
  const int block = MakeBlock();
  // The point picks the face, and the node made from it is entered at once, before any bond refers
  // to it.
  const auto face = [&](const Vec3& point) {
    Geometry* node = Geometry::Create(ds, {FaceAt(block, point), nullptr}, nullptr, true, false);
    node->AddToQuaSen();
    return node;
  };
  Geometry* top = face({50, 30, 20});
  Set* set = Set::Create(ds, true, false);
  set->AddGeometry(top);
  std::vector<Geometry*> fixed;
  // The first point lies on the bottom, the other four on the sides. That order counts, because
  // the bonds below make fixed[0] parallel to the top and the rest perpendicular to it. None of
  // them sets a distance, so the top stays free to move along z.
  for (const Vec3& point : {Vec3{50, 30, 0}, {0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}}) {
    fixed.push_back(face(point));
    fixed.back()->Fix(true);
  }
  // Sides stay upright under the top.
  for (Geometry* side : fixed)
    TypedBond::Create(ds, side == fixed[0] ? DimSysDTypeParallel : DimSysDTypePerpendicular, side, top)->AddToQuaSen();

  std::vector<Bond*> driving;
  ASSERT_TRUE(ds.AddDesiredTranslation(set, {0, 0, 1}, driving));
  ASSERT_EQ(1u, driving.size());
  driving[0]->SetValue(5);
  ASSERT_TRUE(ds.Evaluate(nullptr, false));
  // The distance may be off by rounding, but the rest of the matrix is compared exactly with a
  // pure translation by that same distance.
  for (GNode* moved : std::initializer_list<GNode*>{set, top}) {
    const Transition change = moved->GetTotalTransitions();
    EXPECT_EQ(Transition::Moved, change.kind);
    EXPECT_NEAR(5, Rise(moved), 1e-12);
    // Not the slightest turn or drift.
    EXPECT_EQ(Xform(Rot(), {0, 0, Rise(moved)}).ToKernelTransform(), change.matrix);
  }
  for (Geometry* side : fixed) EXPECT_EQ(Transition::NoChange, side->GetTotalTransitions().kind);
}

TEST_F(DimSysTest, ASetMovesAsFarAsItsNeighbourLetsIt) {
  Set* set = Set::Create(ds, true, false);
  GPoint* point = GPoint::Create(ds, {1, 2, 3});
  point->AddToQuaSen();
  set->AddGeometry(point);
  std::vector<Bond*> driving;
  ASSERT_TRUE(ds.AddDesiredTranslation(set, {0, 0, 1}, driving));
  driving[0]->SetValue(5);
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(5, Rise(set), 1e-9);
  EXPECT_NEAR(5, Rise(point), 1e-9);

  // A plane through it that cannot move.
  point->RollToInitial();
  // The set is rolled back together with its point, so that the second solve starts with both
  // unmoved.
  set->RollToInitial();
  ds.UndoEvaluation();
  // The plane runs through the point at height 3, so the coincidence holds at the start. The
  // driving bond still asks for 5 upwards, and the two contradict each other.
  GPlane* stop = FixedPlaneAt(3);
  ASSERT_TRUE(TypedBond::Create(ds, DimSysDTypeCoincident, point, stop)->AddToQuaSen());
  // The contradiction must not be settled halfway: no node moves, and the conflict is reported as
  // one region.
  ds.Evaluate(nullptr, false);
  for (GNode* node : ds.ListGNodes()) EXPECT_EQ(Transition::NoChange, node->GetTotalTransitions().kind);
  int count = 0;
  EXPECT_NE(DimSysOverdefinedRegionsReturnNone, ds.GetOverdefinedRegions(count));
  EXPECT_EQ(1, count);
}

TEST_F(DimSysTest, DragsByAMatrix) {
  Set* set = Set::Create(ds, true, false);
  GPoint* point = GPoint::Create(ds, {1, 2, 3});
  point->AddToQuaSen();
  set->AddGeometry(point);
  // Here the movement is handed to Evaluate as a matrix for the set, without any driving bond. The
  // point has to follow as a member of the set.
  const DimSysTransformData drag{set, Xform(Rot(), {3, 0, 0}).ToKernelTransform(), DimSysDragTransformationTranslation,
                                 DimSysDragOptionSpecific};
  ASSERT_TRUE(ds.Evaluate(&drag, false));
  const Transition change = point->GetTotalTransitions();
  EXPECT_EQ(Transition::Moved, change.kind);
  EXPECT_TRUE(Xform(change.matrix).IsEqualTo(Xform(Rot(), {3, 0, 0})));

  // Fixed, the set cannot follow the same drag, and Evaluate must say so by its result.
  set->Fix(true);
  EXPECT_FALSE(ds.Evaluate(&drag, false));
}

TEST_F(DimSysTest, APlacedGeometryMovesInItsOwnFrame) {
  // The part stands upside down, so that up in the assembly is down in the part.
  const Xform placing(Rot(GetXAxisDir(), 3.14159265358979323846), {0, 0, 100});
  GPlane* ground = FixedPlaneAt(0);
  // The half turn about x reverses z and the shift adds 100, so 90 in the part becomes 100 - 90 =
  // 10. The normal is given as -z because it, too, is reversed on the way.
  GPlane* placed = GPlane::Create(ds, {0, 0, 90}, -GetZAxisDir(), &placing);  // at 10 in the assembly
  TypedBond* bond = Distance(ground, placed, 10, false);
  bond->SetValue(15);
  ASSERT_TRUE(ds.Evaluate(nullptr, false));
  placed->BackupNodeData();
  placed->UpdateFromQuaSen();
  Vec own, global;
  placed->GetLocation(own, false);
  placed->GetLocation(global, true);
  // Rising from 10 to 15 in the assembly means sinking from 90 to 85 in the part, since 100 - 85 =
  // 15.
  EXPECT_NEAR(85, own.z, 1e-9);
  EXPECT_NEAR(15, global.z, 1e-9);
  placed->RollToInitial();
  placed->GetLocation(own, false);
  // Compared exactly, because rolling back must restore the kept value and not compute it from the
  // moved one.
  EXPECT_EQ(90, own.z);
}

TEST_F(DimSysTest, StatusesTellWhatContradicts) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* middle = PlaneAt(10);
  GPlane* top = PlaneAt(25);
  TypedBond* drive = Distance(ground, middle, 10, false);
  TypedBond* upper = Distance(middle, top, 15);
  // The middle goes from 10 to 12, and the rigid distance of 15 takes the top from 25 to 27.
  drive->SetValue(12);
  ds.Evaluate(nullptr, false);
  EXPECT_EQ(DimSysDNodeStatusSolved, drive->GetDStatus());
  EXPECT_TRUE(upper->IsConfigured());
  EXPECT_NEAR(2, Rise(top), 1e-9);

  ds.UndoEvaluation();
  // Asks for 25 in all, while the other two add up to 12 + 15 = 27. The three bonds cannot hold
  // together.
  TypedBond* whole = Distance(ground, top, 25);
  ds.Evaluate(nullptr, false);
  // Accepts no change or a plain movement, and rejects any other kind of transition.
  EXPECT_EQ(0, top->GetTotalTransitions().kind & ~Transition::Moved);
  int count = 0;
  EXPECT_EQ(DimSysOverdefinedRegionsReturnOverDefined, ds.GetOverdefinedRegions(count));
  ASSERT_EQ(1, count);
  const std::vector<DimSysPieceData> pieces = ds.GetOverdefinedRegion(0, nullptr);
  ASSERT_FALSE(pieces.empty());
  // Any of the three bonds can be blamed for the conflict, so the test accepts whichever is named
  // first.
  EXPECT_TRUE(pieces[0].nodes[0] == whole || pieces[0].nodes[0] == drive || pieces[0].nodes[0] == upper);
}

TEST_F(DimSysTest, WhatCannotMoveIsMeasuredAllTheSame) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* top = FixedPlaneAt(10);
  // Neither plane can move, so the status is the same for both values. Only measuring tells them
  // apart: 10 is what lies between the planes, 11 is not.
  for (const double value : {10., 11.}) {
    TypedBond* height = Distance(ground, top, value);
    ds.Evaluate(nullptr, false);
    EXPECT_EQ(DimSysDNodeStatusBetweenFixed, height->GetDStatus());
    EXPECT_EQ(value == 10 ? DimSysSatisfiedStatusSatisfied : DimSysSatisfiedStatusNotSatisfied,
              ds.IsSatisfied(height, 1e-8, 1000));
  }
}

TEST_F(DimSysTest, WhatCannotBeMeasuredIsNotSolved) {
  GTorus* ring = GTorus::Create(ds, {}, GetZAxisDir(), 10, 2);
  GLine* line = GLine::Create(ds, {20, 0, 0}, Dir(1, 2, 3));
  TypedBond* distance = TypedBond::Create(ds, DimSysDTypeDistance, ring, line);
  // The bond is accepted on entry although it cannot be measured. This shows only after the
  // evaluation, as a status and not as an error.
  ASSERT_TRUE(distance->AddToQuaSen());
  ds.Evaluate(nullptr, false);
  EXPECT_EQ(DimSysSatisfiedStatusNotMeasurable, ds.IsSatisfied(distance, 1e-8, 1000));
  EXPECT_EQ(DimSysDNodeStatusUnknown, distance->GetDStatus());
}

TEST_F(DimSysTest, MeasuresWithoutMoving) {
  double value = 0;
  // The planes are created for the measurement alone and are not entered. The bond type is
  // measured between them without leaving a bond or a variable in the system.
  EXPECT_TRUE(TypedBond::MeasureBondValue(ds, DimSysDTypeDistance, {PlaneAt(0), PlaneAt(7)}, value));
  EXPECT_DOUBLE_EQ(7, value);
  EXPECT_TRUE(ds.ListDNodes().empty());
  EXPECT_TRUE(ds.ListVNodes().empty());
}

TEST_F(DimSysTest, TheMiddleOfAnArcStaysOnIt) {
  GCircle* circle = GCircle::Create(ds, {}, 5, GetZAxisDir());
  GPoint* start = GPoint::Create(ds, {-3, 4, 0});
  GPoint* end = GPoint::Create(ds, {3, 4, 0});
  GPoint* middle = GPoint::Create(ds, {0, 5, 0});
  GPlane* side = GPlane::Create(ds, {}, GetXAxisDir());
  for (GeometryBase* fixed : std::initializer_list<GeometryBase*>{circle, start, side}) {
    fixed->AddToQuaSen();
    fixed->Fix(true);
  }
  // The end and the middle are free but tied to the circle of radius 5. The start is fixed and
  // lies on it already, as 3 and 4 give 5.
  for (GPoint* point : {end, middle}) TypedBond::Create(ds, DimSysDTypeCoincident, point, circle)->AddToQuaSen();
  TypedBond* midpoint = TypedBond::Create(ds, DimSysDTypeMidpoint, std::vector<GeometryBase*>{start, end, middle});
  ASSERT_TRUE(midpoint->AddToQuaSen());
  // The plane stands at x = 0, so the value of this bond is the x of the end. Going from 3 to 4
  // slides the end round the circle from (3, 4) to (4, 3).
  TypedBond* drive = Distance(side, end, 3, false);
  for (const double x : {3., 4.}) {
    drive->SetValue(x);
    ds.Evaluate(nullptr, false);
    EXPECT_EQ(DimSysDNodeStatusSolved, midpoint->GetDStatus());
  }
  middle->UpdateFromQuaSen();
  Vec place;
  middle->GetLocation(place, true);
  // From (-3, 4) and (4, 3) the middle of the arc lies in the direction of their sum (1, 7), whose
  // length is the root of 50. Scaled to the radius 5, this gives 1 and 7 times the root of 0.5.
  EXPECT_NEAR(0, (Vec{std::sqrt(0.5), 7 * std::sqrt(0.5), 0} - place).Length(), 1e-7);
}

TEST_F(DimSysTest, EquationsShareOutAMovement) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* middle = PlaneAt(4);
  GPlane* top = PlaneAt(10);
  VNode* lower = VNode::Create(ds, Distance(ground, middle, 4));
  VNode* upper = VNode::Create(ds, Distance(middle, top, 6));
  EquationCoefficientConstDoubleValue one(1);
  // Says lower + upper - 10 = 0, which holds at first as 4 + 6. Changing the constant to -12 asks
  // for 2 more in all.
  LinearEquation* sum = LinearEquation::Create(ds, {{lower, &one}, {upper, &one}}, -10, false);
  ASSERT_TRUE(sum->AddToQuaSen());
  sum->SetConstantValue(-12);
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(2, Rise(top), 1e-9);
  double a, b;
  ASSERT_TRUE(lower->GetValue(a) && upper->GetValue(b));
  // How the 2 are divided between the distances is not checked, only that they add up to 12.
  EXPECT_NEAR(12, a + b, 1e-9);
}

TEST_F(DimSysTest, ABondCanHaveSeveralVariables) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* top = PlaneAt(10);
  TypedBond* height = Distance(ground, top, 10, false);
  VNode* first = VNode::Create(ds, height);
  VNode* second = VNode::Create(ds, height);
  EquationCoefficientConstDoubleValue one(1);
  // The equation asks for 12 through the first variable alone, so the top has to rise from 10 to
  // 12.
  LinearEquation* equation = LinearEquation::Create(ds, {{first, &one}}, -12, true);
  ASSERT_TRUE(second->AddToQuaSen() && equation->AddToQuaSen());
  // Taking one variable out must leave the bond and its other variable at work.
  second->RemoveFromQuaSen();
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(2, Rise(top), 1e-9) << "the equation holds, not the bond";

  ASSERT_TRUE(second->AddToQuaSen());
  // With the bond gone, neither variable has anything to stand for, and both must report an
  // unknown status instead of an old one.
  height->RemoveFromQuaSen();
  ds.Evaluate(nullptr, true);
  for (VNode* variable : {first, second}) EXPECT_EQ(DimSysGNodeStatusUnknown, ds.GetVariableStatus(variable));
}

TEST_F(DimSysTest, EquationsShareOutATurn) {
  const auto lineAt = [this](double angle) { return GLine::Create(ds, {}, Dir(std::cos(angle), std::sin(angle), 0)); };
  GLine* lines[] = {lineAt(0), lineAt(0.5), lineAt(1.1)};
  lines[0]->AddToQuaSen();
  lines[0]->Fix(true);
  VNode* angles[2];
  for (int i = 0; i < 2; ++i) {
    TypedBond* bond = TypedBond::Create(ds, DimSysDTypeAngle, lines[i], lines[i + 1]);
    ASSERT_TRUE(bond->AddToQuaSen());
    angles[i] = VNode::Create(ds, bond);
  }
  EquationCoefficientConstDoubleValue one(1);
  // The angles start at 0.5 and 1.1 - 0.5 = 0.6, together 1.1. The equation asks for 1.3, so a
  // turn of 0.2 is left to share out.
  LinearEquation* sum = LinearEquation::Create(ds, {{angles[0], &one}, {angles[1], &one}}, -1.3, true);
  ASSERT_TRUE(sum->AddToQuaSen());
  double a, b;
  // Before anything is solved, the variables give the angles as the lines stand.
  ASSERT_TRUE(angles[0]->GetValue(a) && angles[1]->GetValue(b));
  EXPECT_NEAR(0.5, a, 1e-12);
  EXPECT_NEAR(0.6, b, 1e-12);
  ds.Evaluate(nullptr, false);
  ASSERT_TRUE(angles[0]->GetValue(a) && angles[1]->GetValue(b));
  EXPECT_NEAR(1.3, a + b, 1e-9);
}

TEST_F(DimSysTest, PatternsKeepTheirSpacing) {
  GLine* direction = GLine::Create(ds, {}, GetZAxisDir());
  PatternNode* pattern = PatternNode::Create(ds, DimSysPatternTypeLinear, direction, 10);
  PatternSpacing* spacing = PatternSpacing::Create(ds, pattern, 10);
  spacing->SetRigid(false);
  ASSERT_TRUE(spacing->AddToQuaSen());
  direction->Fix(true);
  GPlane* first = FixedPlaneAt(0);
  GPlane* third = PlaneAt(20);
  // The 2 is the number of spacings between the two planes: 2 * 10 = 20 at the start. With a
  // spacing of 12 the third plane belongs at 24, a rise of 4.
  ASSERT_TRUE(PatternConstraint::Create(ds, pattern, 2, {first, third})->AddToQuaSen());
  // A single geometry has nothing to be spaced from, so no constraint is created.
  EXPECT_EQ(nullptr, PatternConstraint::Create(ds, pattern, 2, {first}));

  // Backed up before the new spacing is solved, since this is the value that RollToInitial must
  // bring back.
  pattern->BackupNodeData();
  spacing->SetValue(12);
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(4, Rise(third), 1e-9);
  pattern->UpdateFromQuaSen();
  EXPECT_NEAR(12, pattern->GetInitialSpacing(), 1e-9);
  pattern->RollToInitial();
  EXPECT_EQ(10, pattern->GetInitialSpacing());

  PatternNode* outside = PatternNode::Create(ds, DimSysPatternTypeLinear, direction, 10);
  outside->UpdateFromQuaSen();
  EXPECT_EQ(0, outside->GetInitialSpacing()) << "the library knows none";
}

TEST_F(DimSysTest, SharedDistances) {
  EqualDistanceNode* distance = EqualDistanceNode::Create(ds, 5);
  EqualDistanceValue* value = EqualDistanceValue::Create(ds, distance);
  ASSERT_TRUE(value->AddToQuaSen());
  GPlane* ground = FixedPlaneAt(0);
  GPlane* planes[] = {PlaneAt(5), PlaneAt(10)};
  GeometryBase* below = ground;
  for (GPlane* plane : planes) {
    // One distance node serves both constraints. The first spans from the ground to 5, the second
    // from there to 10.
    auto* constraint = EqualDistanceConstraint::Create(ds, distance, below, plane);
    // The text shows NULL for the half spaces until both sides have been given.
    EXPECT_EQ("EqualDistanceConstraint  HS: NULL", constraint->ToString());
    constraint->SetHalfSpaceForGeom(0, DimSysHalfSpacePositive);
    constraint->SetHalfSpaceForGeom(1, DimSysHalfSpaceNegative);
    EXPECT_EQ("EqualDistanceConstraint  HS: + -", constraint->ToString());
    ASSERT_TRUE(constraint->AddToQuaSen());
    below = plane;
  }
  value->SetValue(6);
  ds.Evaluate(nullptr, false);
  // With a shared distance of 6 the planes stand at 6 and 12. The second rises by 2, because it
  // also takes along what the first has gained.
  EXPECT_NEAR(1, Rise(planes[0]), 1e-9);
  EXPECT_NEAR(2, Rise(planes[1]), 1e-9);

  // Removed while its value and two constraints still refer to it. It must not be there again once
  // the value has left too.
  distance->RemoveFromQuaSen();
  value->RemoveFromQuaSen();
  EXPECT_FALSE(distance->DoesQuaSenNodeExist()) << "its value brings it back";
}

TEST_F(DimSysTest, CirclesAboutOneAxisKeepTheirSides) {
  const auto circle = [this](double height, double radius) {
    GCircle* made = GCircle::Create(ds, {0, 0, height}, radius, GetZAxisDir());
    made->AddToQuaSen();
    return made;
  };
  // In the first three rows both circles lie at the same height, so the distance is the difference
  // of the radii and the free circle has to change its size: 8 becomes 9 beside a fixed 5, and 5
  // becomes 4 inside a fixed 8. In the last the radii are equal and the heights differ, so the
  // free circle rises from 10 to 11.
  const struct {
    GCircle *fixed, *free;
    double distance;
    DimSysHalfSpace fixedSide, freeSide;
    double rise, radiusChange;  // when the distance grows by 1
  } cases[] = {
      {circle(0, 5), circle(0, 8), 3, DimSysHalfSpacePositive, DimSysHalfSpaceNegative, 0, 1},
      {circle(0, 8), circle(0, 5), 3, DimSysHalfSpaceNegative, DimSysHalfSpacePositive, 0, -1},
      {circle(0, 8), circle(0, 5), 3, DimSysHalfSpaceNotGiven, DimSysHalfSpaceNotGiven, 0, -1},
      {circle(0, 5), circle(10, 5), 10, DimSysHalfSpaceNotGiven, DimSysHalfSpaceNotGiven, 1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    c.fixed->Fix(true);
    // Enters with the grown value straight away, so one evaluation has to make up a difference of
    // 1.
    TypedBond* bond = TypedBond::Create(ds, DimSysDTypeDistance, c.fixed, c.free, c.distance + 1);
    bond->SetHalfSpaceForGeom(0, c.fixedSide);
    bond->SetHalfSpaceForGeom(1, c.freeSide);
    ASSERT_TRUE(bond->AddToQuaSen());
    ds.Evaluate(nullptr, false);
    const Transition change = c.free->GetTotalTransitions();
    EXPECT_NEAR(c.rise, change.matrix[11], 1e-7);
    EXPECT_NEAR(c.radiusChange, change.radiusChange, 1e-7);
  }
}

// The positive half space of a curve is at its right, of a circle that runs with the plane outside.
TEST_F(DimSysTest, CurvesAreOffsetInTheirPlane) {
  const Dir x = GetXAxisDir(), z = GetZAxisDir();
  GPlane* sketch = FixedPlaneAt(0);
  const auto line = [this](const Dir& along) { return GLine::Create(ds, {1, 2, 0}, along); };
  const auto circle = [this](const Dir& axis) { return GCircle::Create(ds, {1, 2, 0}, 5, axis); };
  // The rows give where the offset curve goes for a distance of 1. In the first, the original lies
  // to the right of a line along x, so the offset moves to y + 1. In the fourth, the original lies
  // inside, so the offset circle grows by 1. Reversing the direction or the axis swaps the sides.
  const struct {
    GeometryBase *original, *offset;
    DimSysHalfSpace side;    // on which the original lies
    double y, radiusChange;  // by an offset of 1
  } cases[] = {
      {line(x), line(x), DimSysHalfSpacePositive, 1, 0},      {line(x), line(x), DimSysHalfSpaceNegative, -1, 0},
      {line(-x), line(-x), DimSysHalfSpaceNegative, 1, 0},    {circle(z), circle(z), DimSysHalfSpaceNegative, 0, 1},
      {circle(z), circle(z), DimSysHalfSpacePositive, 0, -1}, {circle(-z), circle(-z), DimSysHalfSpacePositive, 0, 1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    c.original->AddToQuaSen();
    c.original->Fix(true);
    // Starts at 0, as the original and its offset coincide when they are created.
    EqualDistanceNode* distance = EqualDistanceNode::Create(ds, 0);
    EqualDistanceValue* value = EqualDistanceValue::Create(ds, distance);
    auto* constraint = EqualDistanceConstraint::Create(ds, distance, c.original, c.offset, sketch);
    ASSERT_TRUE(value->AddToQuaSen() && constraint->AddToQuaSen());
    const bool isPositive = c.side == DimSysHalfSpacePositive;
    // The original is given the side opposite to that of its offset, since each half space is told
    // as seen from the other curve.
    constraint->SetHalfSpaceForGeom(0, isPositive ? DimSysHalfSpaceNegative : DimSysHalfSpacePositive);
    constraint->SetHalfSpaceForGeom(1, c.side);
    // A negative value puts the offset on the other side, so a radius of 5 becomes 6 and then 4.
    // Nothing is rolled back in between; the transition still counts from the first values and
    // gives -1, not -2.
    for (const double offset : {1., -1.}) {
      value->SetValue(offset);
      ds.Evaluate(nullptr, false);
      const Transition change = ds.GetTransition(c.offset);
      // Entry 7 of the matrix is the translation along y, as entry 11 is that along z.
      EXPECT_NEAR(c.y * offset, change.matrix[7], 1e-9);
      EXPECT_NEAR(c.radiusChange * offset, change.radiusChange, 1e-9);
    }
  }
}

TEST_F(DimSysTest, ARelativeTransformCarriesAMotionOver) {
  GLine* x = GLine::Create(ds, {}, GetXAxisDir());
  GLine* y = GLine::Create(ds, {}, GetYAxisDir());
  GLine* movedX = GLine::Create(ds, {0, 0, 50}, GetXAxisDir());
  GLine* movedY = GLine::Create(ds, {0, 0, 50}, GetYAxisDir());
  Set* frame = Set::Create(ds, true, false);
  Set* movedFrame = Set::Create(ds, true, false);
  for (GLine* line : {x, y, movedX, movedY}) line->AddToQuaSen();
  frame->AddGeometry(x);
  frame->AddGeometry(y);
  movedFrame->AddGeometry(movedX);
  movedFrame->AddGeometry(movedY);
  // The fixed transform says that the second frame stays 50 above the first.
  RTNode* relative = RTNode::Create(ds, Xform(Rot(), {0, 0, 50}));
  relative->AddToQuaSen();
  relative->Fix(true);
  // One line alone would leave its frame free to slide along it and turn about it. Tying the x and
  // y lines in pairs takes these freedoms away.
  ASSERT_TRUE(RTConstraint::Create(ds, relative, x, movedX, false)->AddToQuaSen());
  ASSERT_TRUE(RTConstraint::Create(ds, relative, y, movedY, false)->AddToQuaSen());

  std::vector<Bond*> driving;
  ASSERT_TRUE(ds.AddDesiredTranslation(frame, {0, 0, 1}, driving));
  driving.back()->SetValue(5);
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(5, Rise(movedFrame), 1e-9);
}

TEST_F(DimSysTest, RulesAreImposedInTheirOrder) {
  GPlane* plane = PlaneAt(0);
  // Both rules ask the same of the same plane, so one of them is enough and the other has nothing
  // left to hold.
  const auto doNotMove = [&](double priority) {
    RuleNode* rule = RuleNode::Create(ds, {{plane}}, {DimSysRuleTypeDoNotMove}, {Vec()}, priority);
    EXPECT_EQ("UNK  ", rule->GetAbbreviatedStatusString());
    EXPECT_TRUE(rule->AddToQuaSen());
    return rule;
  };
  // Created first but with the larger number. The smaller number is imposed first, whatever the
  // order of creation.
  RuleNode* later = doNotMove(2);
  RuleNode* earlier = doNotMove(1);
  EXPECT_EQ("DoNotMove", later->ToString());
  ASSERT_EQ(DimSysAutodefineOutcomeSucceeded, ds.Autodefine());
  EXPECT_EQ("IMP ", earlier->GetAbbreviatedStatusString());
  EXPECT_EQ("NI_RD", later->GetAbbreviatedStatusString());

  // Autodefine must judge the rules afresh: the one imposed before is no longer needed.
  plane->Fix(true);
  ASSERT_EQ(DimSysAutodefineOutcomeSucceeded, ds.Autodefine());
  EXPECT_EQ("NI_RD", earlier->GetAbbreviatedStatusString()) << "the plane stays by itself";
}

TEST_F(DimSysTest, ARuleLetsItsBondsGoWhereTheyContradict) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* middle = PlaneAt(10);
  GPlane* top = PlaneAt(25);
  TypedBond* drive = Distance(ground, middle, 10, false);
  Distance(middle, top, 15);
  // At the start 10 + 15 = 25 and the wish agrees. It would tie down the drive, though, and
  // contradict it as soon as its value changes.
  TypedBond* wished = Distance(ground, top, 25);
  // Creating the rule around the bond makes it the bond's owner, and it is this that lets the bond
  // give way instead of counting as a conflict.
  RuleNode* rule = RuleNode::Create(ds, wished);
  EXPECT_EQ(rule, wished->GetOwningRuleNode());
  ASSERT_TRUE(rule->AddToQuaSen());

  // Nothing is over-defined: the top follows the drag, and leaves its wish behind.
  ASSERT_EQ(DimSysAutodefineOutcomeSucceeded, ds.Autodefine());
  EXPECT_EQ(DimSysRuleStatusNotImposedOverDefining, rule->GetImposedStatus());
  drive->SetValue(12);
  ds.Evaluate(nullptr, false);
  // The top follows to 27, so the wished 25 is missed and the rule has to report below that it is
  // not solved.
  EXPECT_NEAR(2, Rise(top), 1e-9);
  QOR::SolveStatus status = QOR::SolveStatusUnset;
  EXPECT_FALSE(rule->UpdateInputStatus(status));
  EXPECT_EQ(QOR::SolveStatusNotSolved, status);
}

TEST_F(DimSysTest, ARuleAroundARefusedBondHoldsNothing) {
  // The system refuses this type of bond between the two planes, and a rule that has no other bond
  // must then be refused as well.
  TypedBond* refused = TypedBond::Create(ds, DimSysDTypeOffset, PlaneAt(0), PlaneAt(1), 1);
  ASSERT_FALSE(refused->AddToQuaSen());
  EXPECT_FALSE(RuleNode::Create(ds, refused)->AddToQuaSen());
}

TEST_F(DimSysTest, ARuleAroundBondsIsAboutThemAlone) {
  GPlane* ground = FixedPlaneAt(0);
  GPlane* middle = PlaneAt(10);
  GPlane* top = PlaneAt(25);
  TypedBond* drive = Distance(ground, middle, 10, false);
  TypedBond* wished = Distance(middle, top, 15);
  // Two rules are put around the same bond. The bond still has to do its work, so the top rises by
  // 2 along with the middle.
  RuleNode* rule = RuleNode::Create(ds, wished);
  RuleNode* another = RuleNode::Create(ds, wished);
  ASSERT_TRUE(rule->AddToQuaSen() && another->AddToQuaSen());
  ASSERT_EQ(DimSysAutodefineOutcomeSucceeded, ds.Autodefine());
  drive->SetValue(12);
  ds.Evaluate(nullptr, false);
  EXPECT_NEAR(2, Rise(top), 1e-9);

  // Without its bond it holds nothing.
  const auto riseWith = [&](TypedBond* driving, double value) {
    for (GNode* node : ds.ListGNodes()) node->RollToInitial();
    driving->SetValue(value);
    ds.Evaluate(nullptr, false);
    return Rise(top);
  };
  // Nothing links the top to the middle any more, so the lift alone decides: 28 - 25 = 3.
  wished->RemoveFromQuaSen();
  TypedBond* lift = Distance(ground, top, 25, false);
  EXPECT_NEAR(3, riseWith(lift, 28), 1e-9);

  // A bond that comes back gives way again.
  ASSERT_TRUE(wished->AddToQuaSen());
  ASSERT_EQ(DimSysAutodefineOutcomeSucceeded, ds.Autodefine());
  // The wished bond would hold the top at 12 + 15 = 27, but the lift asks for 30. The rise of 5
  // shows that the wish has yielded once more.
  EXPECT_NEAR(5, riseWith(lift, 30), 1e-9);
}

TEST_F(DimSysTest, ABondKeepsWhatItsRuleKeeps) {
  GPoint* point = GPoint::Create(ds, {1, 2, 3});
  GLine* line = GLine::Create(ds, {}, Dir(1, 0, 1));
  GCylinder* pin = GCylinder::Create(ds, {}, GetZAxisDir(), 5);
  GPlane* plane = PlaneAt(7);
  const Vec z = {0, 0, 1};
  const double halfRight = 0.78539816339744830962;
  // The values follow from the geometry above: the line leans halfway between x and z, which makes
  // 45 degrees to the z axis and to the plane alike, and the point at height 3 is 4 away from the
  // plane at 7.
  const struct {
    DimSysRuleData rule;
    DimSysDType type;
    double value;
  } cases[] = {
      {{{line}, DimSysRuleTypeRelativeAngle, z, {}}, DimSysDTypeAngle, halfRight},
      {{{point}, DimSysRuleTypeTranslate, {}, z}, DimSysDTypeCoincident, 0},
      {{{pin}, DimSysRuleTypeKeepRadius, {}, {}}, DimSysDTypeRadius, 5},
      {{{point, plane}, DimSysRuleTypeKeepDistance, {}, {}}, DimSysDTypeDistance, 4},
      {{{line, plane}, DimSysRuleTypeKeepAngle, {}, {}}, DimSysDTypeAngle, halfRight},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.rule.type);
    TypedBond* bond = TypedBond::Create(ds, c.rule);
    ASSERT_NE(nullptr, bond);
    DimSysDType type;
    double value = -1;
    EXPECT_TRUE(bond->GetDType(type) && type == c.type);
    EXPECT_TRUE(bond->GetValue(value));
    EXPECT_NEAR(c.value, value, 1e-12);
    EXPECT_TRUE(bond->AddToQuaSen());
    // What the rule runs along stays where it is.
    const bool hasLine = !c.rule.nodes[1] && bond->GetGeoms().size() == 2;
    // A rule on one node whose bond has two geometries had its second one, the line, made for it.
    // That line must be fixed, or it could move in place of the rule's own node. Where the rule
    // names both, neither is fixed.
    EXPECT_EQ(hasLine, std::ranges::any_of(bond->GetGeoms(), &GNode::IsFixed));
  }
  // Null is the answer where no bond can express the rule: a plane cannot be held to a line by
  // coincidence here, and minimising is no fixed condition.
  EXPECT_EQ(nullptr, TypedBond::Create(ds, {{plane}, DimSysRuleTypeTranslate, {}, z}));
  EXPECT_EQ(nullptr, TypedBond::Create(ds, {{line}, DimSysRuleTypeMinimiseTranslation, {}, {}}));
}

TEST_F(DimSysTest, RulesAreLockedToTheAxisTheyRunAlong) {
  HardOrthoLockingConstruction locking;
  GLine* line = GLine::Create(ds, {1, 2, 3}, Dir(1, 1, 1));
  const auto lock = [&](QOR::RuleType type, const Vec& along) {
    return locking.CreateOrthoLockingBond(RuleData(type, {}, along), {line});
  };
  // There are no axis lines yet to lock to, so the same rule that succeeds further down gives
  // null.
  EXPECT_EQ(nullptr, lock(QOR::RuleTypeDoNotRotate, {1, 0, 0}));
  locking.GenerateFixedBaseAxisLines(ds);
  // Neither the length nor the sign of the direction matters: (2, 0, 0) finds the x axis and (0,
  // 0, -5) the z axis in its positive direction.
  const struct {
    QOR::RuleType type;
    Vec along;
    DimSysDType bond;
    Dir axis;
  } locked[] = {
      {QOR::RuleTypeDoNotRotate, {2, 0, 0}, DimSysDTypeParallel, {1, 0, 0}},
      {QOR::RuleTypeRelativeAngle, {0, 1, 0}, DimSysDTypePerpendicular, {0, 1, 0}},
      {QOR::RuleTypeDoNotRotate, {0, 0, -5}, DimSysDTypeParallel, {0, 0, 1}},
  };
  for (const auto& c : locked) {
    TypedBond* bond = lock(c.type, c.along);
    ASSERT_NE(nullptr, bond);
    DimSysDType type;
    EXPECT_TRUE(bond->GetDType(type) && type == c.bond);
    Dir axis;
    // The bond's second geometry is the axis line, the first being the line that the rule is
    // about.
    EXPECT_TRUE(bond->GetGeoms()[1]->GetDirection(axis, true) && AreDirsEqual(c.axis, axis));
  }
  // No lock comes from a direction between the axes, from a zero vector, or from a rule about
  // moving instead of turning.
  EXPECT_EQ(nullptr, lock(QOR::RuleTypeDoNotRotate, {1, 1, 0}));
  EXPECT_EQ(nullptr, lock(QOR::RuleTypeDoNotRotate, {}));
  EXPECT_EQ(nullptr, lock(QOR::RuleTypeTranslateInDir, {1, 0, 0}));
}

TEST_F(DimSysTest, PlanarAnglesRunAllTheWayRound) {
  const double pi = 3.14159265358979323846;
  const Dir x(1, 0, 0), y(0, 1, 0), z(0, 0, 1);
  // The angle runs from a to b, counterclockwise about the normal. From x to y it is a quarter
  // turn about z, and the remaining three quarters about -z. Equal directions give 0 and not a
  // full turn.
  const struct {
    Dir a, b, normal;
    double expected;
  } cases[] = {{x, y, z, pi / 2}, {x, y, -z, 3 * pi / 2}, {x, x, z, 0}, {x, -x, -z, pi}};
  for (const auto& c : cases) EXPECT_DOUBLE_EQ(c.expected, PlanarAngleBond::CalculateAngle(c.a, c.b, c.normal));
  // The same quarter turn taken from geometry: the plane gives its normal, the line its direction
  // and the cylinder its axis as the normal of the angle.
  EXPECT_DOUBLE_EQ(pi / 2, PlanarAngleBond::CalculateAngle(
                               {GPlane::Create(ds, {}, x), GLine::Create(ds, {}, y), GCylinder::Create(ds, {}, z, 1)}));
}

TEST_F(DimSysTest, BondsTellWhatTheyAre) {
  GPlane* a = PlaneAt(0);
  GPlane* b = PlaneAt(1);
  TypedBond* distance = TypedBond::Create(ds, DimSysDTypeDistance, a, b, 12.5);
  EXPECT_EQ("DimSysDTypeDistance 12.5      ", distance->ToString());
  // A plane that does not belong to the bond is refused. Naming one that does makes the bond
  // one-sided, which the text below shows as ASYM.
  EXPECT_FALSE(distance->SetCannotDriveGNode(PlaneAt(2)));
  EXPECT_TRUE(distance->SetCannotDriveGNode(b));
  EXPECT_EQ("DimSysDTypeDistance (ASYM) 12.5 (between GPlane and GPlane)", distance->ToStringWithGeometries());
  EXPECT_EQ(DimSysNodeTypeDNode, distance->GetDimSysNodeType());
  // A radius concerns a single geometry, and the bond then reports another type of node than one
  // between two.
  EXPECT_EQ(DimSysNodeTypeRNode, TypedBond::Create(ds, DimSysDTypeRadius, a)->GetDimSysNodeType());

  // The first help data of a geometry stay, only parameters take new values.
  EXPECT_TRUE(distance->SetHelpParams(a, 1, 2, true));
  EXPECT_TRUE(distance->SetHelpParams(a, 3, 4, false));
  double u = 0, v = 0;
  EXPECT_TRUE(distance->GetHelpParams(a, &u, &v));
  EXPECT_EQ(3, u);
  // A solve in several steps goes back to before the first.
  for (const double moved : {5, 7}) {
    // Backed up twice, with 3 and then with 5 in place. The second backup must not overwrite the
    // first, so rolling back gives 3.
    distance->BackupNodeData();
    distance->SetHelpParams(a, moved, 0, false);
  }
  distance->RollToInitial();
  EXPECT_TRUE(distance->GetHelpParams(a, &u, nullptr));
  EXPECT_EQ(3, u);
  // Help data made from a point hold no parameters, so there is nothing for SetHelpParams to
  // replace and it must fail.
  distance->SetHelpData(b, HelpData(Vec{1, 2, 3}));
  EXPECT_FALSE(distance->SetHelpParams(b, 1, 2, false));
}

}  // namespace
}  // namespace VOVERAD019
