/*
 * Checks what the solving library is told about a parametric surface, here an arch swept along z,
 * and what it makes of the answers. Some tests call the callbacks directly with the pointer that
 * ToApplication gives and compare derivatives with differences of nearby values. The others bind a
 * free point to a fixed surface, evaluate the system and look where the point has gone. A result
 * reaches the point's own data through UpdateFromQuaSen, so that comes before its location is
 * read.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/BcurveDef.h"
#include "geometry/Bezier.h"
#include "solver/Behaviour.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSys3DCallbacks.h"
#include "solver/dimsys/DimSys3DUtils.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "support/Kernel.h"

namespace VOVERAD019 {
namespace {

using Ask = DimSys3DFrustumTest;

// The step is for central differences. The arch is quadratic in u and the sweep linear in v, so
// these differences are exact up to rounding, far below the tolerance.
constexpr double kStep = 1e-4, kClose = 1e-5;

// An arch over the x-axis, swept along z.
class SurfaceCallbackTest : public testing::Test {
 protected:
  // The control points give x = 10u and y = 10u(1 - u), with z = v from the sweep. At u = 0.3 that
  // is (3, 2.1, v), the place most tests expect.
  static int MakeVault() {
    BcurveDef arch = MakeBezier({{0, 0, 0}, {5, 5, 0}, {10, 0, 0}});
    arch.end = 1;
    return BXUtils().SweptSurfaceCreate(BXUtils().BcurveCreate(arch), GetZAxisDir());
  }

  Geometry* Vault(const Xform* x = nullptr) { return Geometry::Create(ds, {MakeVault(), nullptr}, x, false, true); }

  // The kernel session is declared first so that it outlives the system. The reference below needs
  // the system to be there already.
  const KernelSession session;
  std::unique_ptr<DimSys> system = DimSys::CreateDimSys3D(kBehaviour, nullptr);
  DimSys& ds = *system;
};

void ExpectNear(const Vec& expected, const Vec& actual, const char* what) {
  EXPECT_NEAR(0, (expected - actual).Length(), kClose) << what;
}

Vec ToVec(const double v[3]) { return {v[0], v[1], v[2]}; }

struct Derivatives {
  double position[3], u[3], v[3], uu[3], uv[3], vv[3];
};

TEST_F(SurfaceCallbackTest, DerivativesComeInTheLibrarysOrder) {
  const Xform placing(Rot(GetXAxisDir(), 0.5), {1, 2, 3});
  // A surface in its own place would not show whether the transform is used, so the second round
  // turns and shifts it. Positions take the whole transform, derivatives just the rotation.
  for (const Xform& x : {Xform(), placing}) {
    void* g = DimSys3DUtils::ToApplication(Vault(&x));
    const auto at = [g](double u, double v) {
      Derivatives d;
      Ask::Test_parametric_surface_evaluator(d.position, d.u, d.v, d.uu, d.uv, d.vv, g, u, v);
      return d;
    };
    const auto slope = [](const double low[3], const double high[3]) {
      // Dividing by the distance between the two samples, 2 * kStep, is the same as multiplying by
      // 0.5 / kStep.
      return (ToVec(high) - ToVec(low)) * (0.5 / kStep);
    };
    const double u = 0.3, v = 2;
    const Vec sweep = x.rotation * Vec{0, 0, 1};
    const Derivatives here = at(u, v), left = at(u - kStep, v), right = at(u + kStep, v), below = at(u, v - kStep),
                      above = at(u, v + kStep);
    ExpectNear(x * Vec{3, 2.1, 2}, ToVec(here.position), "position");
    ExpectNear(slope(left.position, right.position), ToVec(here.u), "u");
    ExpectNear(sweep, ToVec(here.v), "v");
    ExpectNear(slope(left.u, right.u), ToVec(here.uu), "uu");
    // The mixed derivative is checked as the change of the u derivative along v.
    ExpectNear(slope(below.u, above.u), ToVec(here.uv), "uv");
    ExpectNear(slope(below.v, above.v), ToVec(here.vv), "vv");

    Derivatives handed;
    Ask::Test_psurf_discon_data(handed.position, handed.u, handed.v, handed.uu, handed.uv, handed.vv, g, 0, 0, u, v, 1,
                                1);
    ExpectNear(ToVec(here.uu), ToVec(handed.uu), "uu from one side");
    ExpectNear(ToVec(here.vv), ToVec(handed.vv), "vv from one side");

    double position[3], first[3], direction[3], start = -1, end = -1;
    Ask::Test_sweep_evaluator(position, first, nullptr, g, u);
    // The profile is the surface at v = 0, so z is 0 here and not the 2 used above.
    ExpectNear(x * Vec{3, 2.1, 0}, ToVec(position), "profile");
    ExpectNear(ToVec(here.u), ToVec(first), "along the profile");
    Ask::Test_sweep_direction(direction, g);
    ExpectNear(sweep, ToVec(direction), "sweep");
    EXPECT_EQ(1, Ask::Test_sweep_limits(&start, &end, g)) << "not periodic";
    EXPECT_TRUE(start == 0 && end == 1);
  }
}

TEST_F(SurfaceCallbackTest, WhatIsNoSweepAnswersNothing) {
  void* g = DimSys3DUtils::ToApplication(GPoint::Create(ds, {}));
  double start = -1;
  // The start is set to -1 beforehand to show that nothing is written for a point, and the end may
  // be left out.
  EXPECT_EQ(1, Ask::Test_sweep_limits(&start, nullptr, g));
  EXPECT_EQ(-1, start);
  EXPECT_EQ(0, Ask::Test_sweep_n_discons(g));
}

// The place is found, or the bond is told of it.
TEST_F(SurfaceCallbackTest, APointIsPulledOntoASweptSurface) {
  const Xform placing(Rot(GetXAxisDir(), 0.5), {1, 2, 3});
  for (const Xform& x : {Xform(), placing}) {
    // The point starts at (2.2, 4.1), which is (-0.8, 2) away from (3, 2.1). The tangent there is
    // (10, 4), and -8 + 8 = 0, so this is the foot of the perpendicular.
    const Vec expected = x * Vec{3, 2.1, 7};
    // The cast is needed because a braced list in a loop must have elements of one type, and a
    // bare nullptr has its own.
    for (const Vec* const help : {static_cast<const Vec*>(nullptr), &expected}) {
      Geometry* vault = Vault(&x);
      vault->AddToQuaSen();
      vault->Fix(true);
      GPoint* point = GPoint::Create(ds, x * Vec{2.2, 4.1, 7});
      TypedBond* on = TypedBond::Create(ds, DimSysDTypeCoincident, point, vault, 0, help);
      ASSERT_TRUE(on->AddToQuaSen());
      double u = 0, v = 0;
      ASSERT_TRUE(on->GetHelpParams(vault, &u, &v));
      EXPECT_NEAR(0.3, u, kClose);
      EXPECT_NEAR(7, v, kClose);
      // The second evaluation starts from the solved place, and the point must not drift.
      for (const char* when : {"on the vault", "still there"}) {
        ds.Evaluate(nullptr, true);
        EXPECT_EQ(DimSysDNodeStatusSolved, on->GetDStatus());
        point->UpdateFromQuaSen();
        on->UpdateFromQuaSen();
        Vec place;
        point->GetLocation(place, true);
        ExpectNear(expected, place, when);
      }
    }
  }
}

// Whatever is asked in between reads the surface anew.
TEST_F(SurfaceCallbackTest, AnswersOutliveLaterReadingsOfASurface) {
  Geometry* vault = Vault();
  vault->AddToQuaSen();
  vault->Fix(true);
  GPoint* point = GPoint::Create(ds, {5, 4.5, 7});
  TypedBond* on = TypedBond::Create(ds, DimSysDTypeCoincident, point, vault);
  ASSERT_TRUE(on->AddToQuaSen());
  ds.Evaluate(nullptr, false);
  // Undoing puts the point back at y = 4.5, while the top of the arch is at 2.5. The bond is then
  // 2 off and must be reported as not satisfied.
  ds.UndoEvaluation();
  EXPECT_EQ(DimSysSatisfiedStatusNotSatisfied, ds.IsSatisfied(on, 1e-8, 1000));
  EXPECT_TRUE(point->IsAbleToMove());
}

TEST_F(SurfaceCallbackTest, AFixedPlaceOnASurfaceHasTwoParameters) {
  for (const double u : {0.5, 0.3}) {
    Geometry* vault = Vault();
    vault->AddToQuaSen();
    vault->Fix(true);
    GPoint* point = GPoint::Create(ds, {5, 4.5, 7});
    TypedBond* on = TypedBond::Create(ds, DimSysDTypeCoincident, point, vault);
    // Both parameters are held, so the point may not go to its nearest place, which would keep z =
    // 7. For u = 0.3 it has to end at (3, 2.1, 3).
    on->SetHelpParams(vault, u, 3, true);
    ASSERT_TRUE(on->AddToQuaSen());
    ds.Evaluate(nullptr, false);
    point->UpdateFromQuaSen();
    Vec place;
    point->GetLocation(place, true);
    ExpectNear({10 * u, 10 * u * (1 - u), 3}, place, "the place");
  }
}

}  // namespace
}  // namespace VOVERAD019
