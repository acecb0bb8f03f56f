/*
 * Checks how a set of geometry is driven and how relationships are translated into bonds. The
 * motion tests ask the system for driving bonds, give these a value, and let Solve evaluate and
 * read back where the point has gone. Requests that cannot be driven must leave the caller's list
 * as it was, whereas AddBonds must replace what the list held.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "solver/Behaviour.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSys3DUtils.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GCylinder.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/GSphere.h"
#include "solver/geometry/GTorus.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {
namespace {

// A set with one point, at (10, 0, 0).
class DimSysMotionTest : public testing::Test {
 protected:
  DimSysMotionTest() {
    point->AddToQuaSen();
    set->AddGeometry(point);
  }

  // Writes the solved values back into the point and returns its place, after backing up the
  // values it had. EXPECT is used because ASSERT cannot return from a function that has a result.
  Vec Solve() {
    EXPECT_TRUE(ds.Evaluate(nullptr, false));
    point->BackupNodeData();
    point->UpdateFromQuaSen();
    Vec place;
    point->GetLocation(place, true);
    return place;
  }

  std::unique_ptr<DimSys> system = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  DimSys& ds = *system;
  Set* set = Set::Create(ds, true, false);
  GPoint* point = GPoint::Create(ds, {10, 0, 0});
  std::vector<Bond*> driving;
};

void ExpectAt(const Vec& expected, const Vec& place) { EXPECT_NEAR(0, (expected - place).Length(), 1e-7); }

TEST_F(DimSysMotionTest, TurnsASet) {
  ASSERT_TRUE(ds.AddDesiredRotation(set, {5, 0, 0}, {0, 0, 1}, driving));
  ASSERT_EQ(1u, driving.size());
  EXPECT_EQ(3u, driving[0]->GetGeoms().size()) << "an angle about the axis";
  // The point lies 5 along x from the axis through (5, 0, 0). A quarter turn puts it 5 along y
  // instead, at (5, 5, 0).
  driving[0]->SetValue(std::numbers::pi / 2);
  ExpectAt({5, 5, 0}, Solve());
}

TEST_F(DimSysMotionTest, SlidesASetInAPlane) {
  ASSERT_TRUE(ds.AddDesiredPlanarTranslation(set, {0, 0, 1}, driving));
  ASSERT_EQ(2u, driving.size());
  Vec expected = {10, 0, 0};
  for (const double step : {3., 4.}) {
    // The comparison picks the bond: step 3 takes index 0, step 4 takes index 1. The test assumes
    // no particular directions in the plane but reads each from the bond's first geometry.
    Bond* bond = driving[step == 4];
    Dir along;
    ASSERT_TRUE(bond->GetGeom(0)->GetNormal(along, true));
    bond->SetValue(step);
    expected = expected + Vec(along) * step;
  }
  // Steps of 3 and 4 at right angles add up to a length of 5. Two bonds along the same direction
  // would give 7 or 1.
  EXPECT_NEAR(5, (expected - Vec{10, 0, 0}).Length(), 1e-9);
  ExpectAt(expected, Solve());
}

TEST_F(DimSysMotionTest, WhatCannotBeDrivenHasNoDrivingBond) {
  // The null entry is a marker: it must still be alone in the list after all three calls. The last
  // call succeeds and yet adds no bond.
  driving = {nullptr};
  EXPECT_FALSE(ds.AddDesiredTranslation(nullptr, {0, 0, 1}, driving));
  EXPECT_FALSE(ds.AddDesiredTranslation(GPoint::Create(ds, {}), {0, 0, 1}, driving)) << "not in the library";
  EXPECT_TRUE(ds.AddDesiredGeneralTransform(set, driving));
  EXPECT_EQ(std::vector<Bond*>{nullptr}, driving);
}

TEST_F(DimSysMotionTest, RelationshipsBecomeBonds) {
  const Dir x = GetXAxisDir(), z = GetZAxisDir();
  GPlane* floor = GPlane::Create(ds, {}, z);
  GPlane* level = GPlane::Create(ds, {0, 0, 5}, z);
  GPlane* wall = GPlane::Create(ds, {}, x);
  GCylinder* pin = GCylinder::Create(ds, {0, 0, 5}, z, 5);
  GCylinder* hole = GCylinder::Create(ds, {}, z, 5);
  GSphere* ball = GSphere::Create(ds, {0, 0, 5}, 5);
  GTorus* ring = GTorus::Create(ds, {}, z, 10, 2);
  GTorus* tyre = GTorus::Create(ds, {9, 0, 0}, z, 10, 2);
  for (GeometryBase* geometry : std::initializer_list<GeometryBase*>{floor, level, wall, pin, hole, ball, ring, tyre})
    geometry->AddToQuaSen();

  // Each row names a relationship, its geometries and the types of the bonds expected, in order.
  // Two tori that are similar need two bonds, as each has a major and a minor radius.
  const struct {
    JXMRelationshipType type;
    std::vector<GeometryBase*> geometries;
    std::vector<DimSysDType> bonds;
  } cases[] = {
      {JXMRelationshipTypeCoplanar, {floor, level}, {DimSysDTypeCoincident}},
      {JXMRelationshipTypeCoaxial, {pin, hole}, {DimSysDTypeConcentric}},
      {JXMRelationshipTypeParallel, {floor, level}, {DimSysDTypeParallel}},
      {JXMRelationshipTypePerpendicular, {floor, wall}, {DimSysDTypePerpendicular}},
      {JXMRelationshipTypeTangent, {floor, ball}, {DimSysDTypeTangent}},
      {JXMRelationshipTypeSimilar, {pin, hole}, {DimSysDTypeEqualRadius}},
      {JXMRelationshipTypeSimilar, {ring, tyre}, {DimSysDTypeEqualRadius, DimSysDTypeEqualRadius}},
      {JXMRelationshipTypeSymmetric, {floor, level, wall}, {}},  // the library alone knows the bond
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.type);
    // Starts with a stale entry that AddBonds has to remove, or the sizes below would differ by
    // one.
    std::vector<Bond*> bonds = {nullptr};
    ASSERT_TRUE(ds.AddBonds({c.type, c.geometries, nullptr, "test"}, bonds));
    ASSERT_EQ(c.bonds.size(), bonds.size());
    int minorRadii = 0;
    for (std::size_t i = 0; i < bonds.size(); ++i) {
      DimSysDType type;
      bool isRigid = false;
      EXPECT_TRUE(bonds[i]->GetDType(type) && type == c.bonds[i]);
      EXPECT_TRUE(bonds[i]->GetRigid(isRigid) && isRigid);
      EXPECT_EQ(c.geometries, bonds[i]->GetGeoms());
      // Adds 1 if this bond is about the minor radius of the second geometry. Of the two bonds
      // between tori exactly one must be, or one of the radii would be left free.
      minorRadii += static_cast<TypedBond*>(bonds[i])->GetEqualRadiusMinorRadiusForGeom(c.geometries[1]);
    }
    EXPECT_EQ(bonds.size() == 2 ? 1 : 0, minorRadii);
  }
  std::vector<Bond*> bonds;
  EXPECT_FALSE(ds.AddBonds({JXMRelationshipTypeCoaxial, {floor, pin}, nullptr, ""}, bonds)) << "a plane has no axis";

  // Only faces of the model say on which side two tori touch.
  GTorus* coaxial = GTorus::Create(ds, {0, 0, 4}, z, 10, 2);
  coaxial->AddToQuaSen();
  QS3X160000::QS3X_JXM_dnode_data_s request;
  ASSERT_TRUE(
      DimSys3DUtils::DimSysTypeToQS3XType({JXMRelationshipTypeTangentAtEdge, {ring, coaxial}, nullptr, ""}, request));
  for (int i = 0; i < 2; ++i) EXPECT_EQ(QS3X160000::QS3X_QSN3_half_space::NotGiven, request.end[i].halfSpace);
}

}  // namespace
}  // namespace VOVERAD019
