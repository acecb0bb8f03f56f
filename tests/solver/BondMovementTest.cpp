/*
 * Tests solver bonds between one geometry that is free and others that are fixed. A table of
 * makers builds a bond with its mover in place or displaced by a known transform. One loop then
 * adds the bond to a system, checks its status, evaluates and expects the mover to undo exactly
 * that displacement. As the other geometries are fixed, the whole correction shows in the mover.
 * Further tests cover a placed circle, a fixed place on a curve and bonds that change a radius,
 * and cases do not share a system.
 */
#include <gtest/gtest.h>

#include "geometry/BcurveDef.h"
#include "geometry/Bezier.h"
#include "solver/Behaviour.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DirectedDistanceBond.h"
#include "solver/dimsys/EqualCurvatureBond.h"
#include "solver/dimsys/EqualDirectionBond.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EqualParameterConstraint.h"
#include "solver/dimsys/PNode.h"
#include "solver/dimsys/PlanarAngleBond.h"
#include "solver/geometry/GBcurve.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GSphere.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/PatternConstraint.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/RTConstraint.h"
#include "solver/nodes/RTNode.h"
#include "support/Kernel.h"

namespace VOVERAD019 {
namespace {

// Limits handed to IsSatisfied. The displacements used below are far larger than the tolerance.
constexpr double kTolerance = 1e-8, kModelSize = 1000;
constexpr double kRightAngle = 1.57079632679489661923;

const Vec kOrigin;
const Dir kX = GetXAxisDir(), kY = GetYAxisDir(), kZ = GetZAxisDir();

// A bond on something that can move and something that cannot.
struct Held {
  Bond* bond;
  GNode* mover;
};

// Adds the node and then fixes it, and hands it back so that it can be made right inside the call
// that builds a bond. Movers do not pass through here; the tests add just their bond.
template <class Kind>
Kind* Fixed(Kind* node) {
  node->AddToQuaSen();
  node->Fix(true);
  return node;
}

template <class... Geometries>
Held Typed(DimSys& ds, DimSysDType type, double value, GeometryBase* mover, Geometries*... others) {
  // The mover goes to the end of the list. That puts the mirror of a symmetric bond and the middle
  // of a midpoint bond after the two points they belong to.
  return {TypedBond::Create(ds, type, std::vector<GeometryBase*>{others..., mover}, value), mover};
}

// A parabola above the x-axis, level in its middle (5, 2.5), with a radius of curvature of 5 there.
GBcurve* FixedArch(DimSys& ds) {
  // The middle is (0 + 2 * 5 + 0) / 4 = 2.5 high. There the first derivative is 10 along x and the
  // second is -20 along y, so the curvature is 20 * 10 / 10^3 = 0.2 and the radius 5.
  BcurveDef arch = MakeBezier({{0, 0, 0}, {5, 5, 0}, {10, 0, 0}});
  arch.end = 1;
  return Fixed(GBcurve::Create(ds, arch));
}
constexpr double kMiddle = 0.5;

Held AtMiddle(TypedBond* bond, GBcurve* arch, GNode* mover) {
  // Direction and curvature change along the arch, so the bond is given the parameter of the place
  // that is meant.
  bond->SetHelpParams(arch, kMiddle, 0, true);
  return {bond, mover};
}

Xform Shift(const Vec& by) { return Xform(Rot(), by); }
// The turn is about the origin, so a geometry placed there changes its direction and keeps its
// position.
Xform Turn(const Dir& axis, double angle) { return Xform(Rot(axis, angle), kOrigin); }

// Each bond holds where its mover was made; made away from there, it takes the way back.
const struct {
  const char* name;
  // Has to be a displacement that the bond resists in full, since the test expects all of it
  // undone. A plane held at a distance may slide within itself, so a shift with a part along x
  // would not come back.
  Xform away;
  // Applies x to the mover alone; the fixed geometries stay where they are.
  Held (*make)(DimSys& ds, const Xform& x);
} kBonds[] = {
    {"distance", Shift({0, 0, 2}),
     [](DimSys& ds, const Xform& x) {
       return Typed(ds, DimSysDTypeDistance, 10, GPlane::Create(ds, x * Vec{0, 0, 10}, kZ),
                    Fixed(GPlane::Create(ds, kOrigin, kZ)));
     }},
    {"distance along a direction", Shift({-3, 0, 0}),
     [](DimSys& ds, const Xform& x) {
       // Its distance from the origin along x is 10, and the 5 along y does not count. Displaced,
       // it stands at 7.
       GPoint* mover = GPoint::Create(ds, x * Vec{10, 5, 0});
       const std::vector<GeometryBase*> geometries = {Fixed(GPoint::Create(ds, kOrigin)), mover,
                                                      Fixed(GLine::Create(ds, kOrigin, kX))};
       return Held{DirectedDistanceBond::Create(ds, DimSysDTypeDistance, geometries, 10), mover};
     }},
    {"angle", Turn(kZ, 0.1),
     [](DimSys& ds, const Xform& x) {
       // Turned by 0.5 first and then by x, so the displaced line is at 0.6 from the fixed one.
       return Typed(ds, DimSysDTypeAngle, 0.5, GLine::Create(ds, kOrigin, x * (Turn(kZ, 0.5) * kX)),
                    Fixed(GLine::Create(ds, kOrigin, kX)));
     }},
    {"angle about an axis", Turn(kZ, 0.1),
     [](DimSys& ds, const Xform& x) {
       // Going round z from x, the direction -y comes after 270 degrees, which is the three right
       // angles given below. The fixed plane supplies the axis, without which 270 degrees could
       // not be told from 90.
       GLine* mover = GLine::Create(ds, kOrigin, x * -kY);
       const std::vector<GeometryBase*> geometries = {Fixed(GLine::Create(ds, kOrigin, kX)), mover,
                                                      Fixed(GPlane::Create(ds, kOrigin, kZ))};
       return Held{PlanarAngleBond::Create(ds, DimSysDTypeAngle, geometries, 3 * kRightAngle, false), mover};
     }},
    {"concentric", Shift({3, 4, 0}),
     [](DimSys& ds, const Xform& x) {
       // Radius, height and sense of the axis all differ from the fixed cylinder, as the bond is
       // about the line of the axis alone.
       return Typed(ds, DimSysDTypeConcentric, 0, GCylinder::Create(ds, x * kOrigin, kZ, 2),
                    Fixed(GCylinder::Create(ds, {0, 0, 50}, -kZ, 5)));
     }},
    {"parallel", Turn(kX, 0.1),
     [](DimSys& ds, const Xform& x) {
       return Typed(ds, DimSysDTypeParallel, 0, GPlane::Create(ds, kOrigin, x * kZ),
                    Fixed(GPlane::Create(ds, {0, 0, 7}, kZ)));
     }},
    {"perpendicular", Turn(kY, 0.1),
     [](DimSys& ds, const Xform& x) {
       // The turn is about y because that tips the normal out of the level plane. Turned about z
       // it would stay perpendicular, and there would be nothing to undo.
       return Typed(ds, DimSysDTypePerpendicular, 0, GPlane::Create(ds, kOrigin, x * kX),
                    Fixed(GPlane::Create(ds, kOrigin, kZ)));
     }},
    {"coincident", Shift({1, 2, 3}),
     [](DimSys& ds, const Xform& x) {
       return Typed(ds, DimSysDTypeCoincident, 0, GPoint::Create(ds, x * kOrigin), Fixed(GPoint::Create(ds, kOrigin)));
     }},
    {"tangent", Shift({0, 0, 2}),
     [](DimSys& ds, const Xform& x) {
       return Typed(ds, DimSysDTypeTangent, 0, GPlane::Create(ds, x * Vec{0, 0, 5}, kZ),
                    Fixed(GSphere::Create(ds, kOrigin, 5)));
     }},
    {"midpoint", Shift({1, 2, 3}),
     [](DimSys& ds, const Xform& x) {
       return Typed(ds, DimSysDTypeMidpoint, 0, GPoint::Create(ds, x * Vec{5, 0, 0}),
                    Fixed(GPoint::Create(ds, kOrigin)), Fixed(GPoint::Create(ds, {10, 0, 0})));
     }},
    {"symmetric", Shift({0, 0, 2}),
     [](DimSys& ds, const Xform& x) {
       // Here the mirror is what moves, between two fixed points at 6 and -6, so its place is z 0.
       GPlane* mirror = GPlane::Create(ds, x * kOrigin, kZ);
       return Typed(ds, DimSysDTypeSymmetric, 0, mirror, Fixed(GPoint::Create(ds, {0, 0, 6})),
                    Fixed(GPoint::Create(ds, {0, 0, -6})));
     }},
    {"shared distance", Shift({0, 0, 2}),
     [](DimSys& ds, const Xform& x) {
       GPlane* mover = GPlane::Create(ds, x * Vec{0, 0, 10}, kZ);
       // The distance is a node of its own, fixed at 10, so the plane has to give way and not the
       // distance.
       EqualDistanceNode* distance = Fixed(EqualDistanceNode::Create(ds, 10));
       return Held{EqualDistanceConstraint::Create(ds, distance, Fixed(GPlane::Create(ds, kOrigin, kZ)), mover), mover};
     }},
    {"pattern", Shift({0, 0, 2}),
     [](DimSys& ds, const Xform& x) {
       GPlane* mover = GPlane::Create(ds, x * Vec{0, 0, 20}, kZ);
       GLine* direction = Fixed(GLine::Create(ds, kOrigin, kZ));
       PatternNode* pattern = Fixed(PatternNode::Create(ds, DimSysPatternTypeLinear, direction, 10));
       // The plane is two steps of 10 along z from the first one, which puts it at 20.
       return Held{PatternConstraint::Create(ds, pattern, 2, {Fixed(GPlane::Create(ds, kOrigin, kZ)), mover}), mover};
     }},
    {"relative transform", Shift({1, 2, 3}),
     [](DimSys& ds, const Xform& x) {
       GPoint* mover = GPoint::Create(ds, x * Vec{0, 0, 50});
       // Takes the first point to the second: from the origin to z 50.
       RTNode* transform = Fixed(RTNode::Create(ds, Shift({0, 0, 50})));
       return Held{RTConstraint::Create(ds, transform, Fixed(GPoint::Create(ds, kOrigin)), mover, false), mover};
     }},
    {"direction of a curve", Turn(kZ, 0.1),
     [](DimSys& ds, const Xform& x) {
       GBcurve* arch = FixedArch(ds);
       GLine* mover = GLine::Create(ds, kOrigin, x * kX);
       return AtMiddle(EqualDirectionBond::Create(ds, {arch, mover}), arch, mover);
     }},
    {"parameter of a curve", Shift({0.5, -0.05, 0}),
     [](DimSys& ds, const Xform& x) {
       GBcurve* arch = FixedArch(ds);
       // At x 5.5 the arch is 2.5 - 0.5^2 / 10 = 2.475 high. The displaced point (5.5, 2.45) is
       // therefore a little off the curve as well as beside its middle.
       GPoint* mover = GPoint::Create(ds, x * Vec{5, 2.5, 0});
       TypedBond* on = TypedBond::Create(ds, DimSysDTypeCoincident, mover, arch);
       TypedBond* level = EqualDirectionBond::Create(ds, {arch, Fixed(GLine::Create(ds, kOrigin, kX))});
       level->SetHelpParams(arch, kMiddle, 0, true);
       // Both bonds have a parameter on the arch: one where the point lies, the other where the
       // arch runs along x, which is its middle. Making the two equal takes the point to (5, 2.5).
       return Held{EqualParameterConstraint::Create(ds, arch, on, level), mover};
     }},
};

TEST(BondMovement, EachBondTakesTheWayBack) {
  for (const auto& c : kBonds) {
    SCOPED_TRACE(c.name);
    for (const bool isAway : {false, true}) {
      SCOPED_TRACE(isAway ? "away" : "in place");
      const std::unique_ptr<DimSys> ds = DimSys::CreateDimSys3D(kBehaviour, nullptr);
      const Held held = c.make(*ds, isAway ? c.away : Xform());
      ASSERT_NE(nullptr, held.bond);
      ASSERT_TRUE(held.bond->AddToQuaSen());
      // The bond is taken out and added again before anything is solved. No PNode may stay behind,
      // and the second adding must work as well as the first.
      for (Bond* bond : ds->ListDNodes()) bond->RemoveFromQuaSen();
      EXPECT_TRUE(ds->ListPNodes().empty());
      ASSERT_TRUE(held.bond->AddToQuaSen()) << "again";
      // The status has to be right before anything is evaluated, so it reflects where the mover
      // was made.
      EXPECT_EQ(isAway ? DimSysSatisfiedStatusNotSatisfied : DimSysSatisfiedStatusSatisfied,
                ds->IsSatisfied(held.bond, kTolerance, kModelSize));

      ds->Evaluate(nullptr, false);
      EXPECT_EQ(DimSysDNodeStatusSolved, held.bond->GetDStatus());
      EXPECT_EQ(DimSysSatisfiedStatusSatisfied, ds->IsSatisfied(held.bond, kTolerance, kModelSize));
      const Transition change = held.mover->GetTotalTransitions();
      // A bond that holds must report no change at all, not merely a tiny movement.
      EXPECT_EQ(isAway ? Transition::Moved : Transition::NoChange, change.kind);
      // The change counts from where the mover was made, so it is the inverse of the displacement:
      // a plane shifted by 2 along z reports -2.
      const KernelMatrix expected = (isAway ? c.away.Inverse() : Xform()).ToKernelTransform();
      for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_NEAR(expected[i], change.matrix[i], 1e-7) << i;
    }
  }
}

// At the vertex of a circle, also of one whose part stands elsewhere.
TEST(BondMovement, ACurveTakesTheDirectionOfAPlacedCircle) {
  const KernelSession session;
  const std::unique_ptr<DimSys> ds = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  const int block = MakeFilletBlock(10);
  // Turns as well as shifts, so a direction taken from the body without its placing would come out
  // wrong.
  const Xform placing(Rot(kZ, kRightAngle), {1, 2, 3});
  const auto placed = [&](int entity) { return Geometry::Create(*ds, {entity, nullptr}, &placing, false, true); };
  // The blend's arc on the face y 0 has its centre at (90, 0, 10). Its middle is 10 * 0.707 = 7.07
  // away from there in x and in z, and it ends at the vertex (90, 0, 20).
  const double middle = 10 * std::sqrt(0.5);
  Geometry* circle = placed(EdgeAt(block, {90 + middle, 0, 10 + middle}));
  Geometry* vertex = placed(VertexAt(block, {90, 0, 20}));
  EqualDirectionBond* bond = EqualDirectionBond::Create(*ds, {FixedArch(*ds), circle}, nullptr, vertex);
  ASSERT_NE(nullptr, bond);
  // The bonds that tie the construction together must hold as they are made, as nothing is
  // evaluated here.
  for (Bond* construction : bond->GetConstructionBonds()) {
    ASSERT_TRUE(construction->AddToQuaSen());
    EXPECT_EQ(DimSysSatisfiedStatusSatisfied, ds->IsSatisfied(construction, kTolerance, kModelSize));
  }
}

TEST(BondMovement, AFixedPlaceStaysFixedWhenItsBondComesBack) {
  const std::unique_ptr<DimSys> ds = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  GBcurve* arch = FixedArch(*ds);
  TypedBond* on = TypedBond::Create(*ds, DimSysDTypeCoincident, GPoint::Create(*ds, kOrigin), arch);
  ASSERT_TRUE(on->AddToQuaSen());
  // Fixed while the bond is in the system. Taking the bond out removes its PNodes, as the loop
  // over all bonds checks, so the fixing has to outlast them.
  on->FixHelpParam(1);
  on->RemoveFromQuaSen();
  ASSERT_TRUE(on->AddToQuaSen());
  EXPECT_TRUE(on->TestGetFixedPNodeForGeometry(arch)->IsFixed());
}

// These change a size, and move nothing.
TEST(BondMovement, EachBondOfSizesChangesTheRadius) {
  const struct {
    const char* name;
    Held (*make)(DimSys& ds, double radius);
  } cases[] = {
      {"radius",
       [](DimSys& ds, double radius) {
         return Typed(ds, DimSysDTypeRadius, 5, GCircle::Create(ds, kOrigin, radius, kZ));
       }},
      {"equal radius",
       [](DimSys& ds, double radius) {
         // The fixed cylinder stands elsewhere and along another axis, so the radius is all that
         // the two can share.
         return Typed(ds, DimSysDTypeEqualRadius, 0, GCylinder::Create(ds, kOrigin, kZ, radius),
                      Fixed(GCylinder::Create(ds, {9, 0, 0}, kX, 5)));
       }},
      {"curvature of a curve",
       [](DimSys& ds, double radius) {
         // The radius to reach is that of the arch's curvature in its middle, which is 5.
         GBcurve* arch = FixedArch(ds);
         GCircle* mover = GCircle::Create(ds, kOrigin, radius, kZ);
         return AtMiddle(EqualCurvatureBond::Create(ds, {arch, mover}), arch, mover);
       }},
  };
  for (const auto& c : cases) {
    // Each bond asks for a radius of 5, so the first start already holds and the second has to
    // shrink by 2.
    for (const double radius : {5., 7.}) {
      SCOPED_TRACE(testing::Message() << c.name << " from " << radius);
      const std::unique_ptr<DimSys> ds = DimSys::CreateDimSys3D(kBehaviour, nullptr);
      const Held held = c.make(*ds, radius);
      ASSERT_TRUE(held.bond->AddToQuaSen());
      EXPECT_EQ(radius == 5 ? DimSysSatisfiedStatusSatisfied : DimSysSatisfiedStatusNotSatisfied,
                ds->IsSatisfied(held.bond, kTolerance, kModelSize));
      ds->Evaluate(nullptr, false);
      EXPECT_EQ(DimSysDNodeStatusSolved, held.bond->GetDStatus());
      const Transition change = held.mover->GetTotalTransitions();
      EXPECT_NEAR(5 - radius, change.radiusChange, 1e-7);
      // The kind is a set of flags. The one for movement must be clear, whatever is set for the
      // size.
      EXPECT_FALSE(change.kind & Transition::Moved);
    }
  }
}

}  // namespace
}  // namespace VOVERAD019
