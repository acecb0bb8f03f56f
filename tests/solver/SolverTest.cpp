/*
 * Builds small systems of planes, points, circles and curves in a Solver and checks the status,
 * the transforms and the geometry that come out. Tests of solving put geometry and bonds into
 * QuaSen, call SolveSystem and then read the result, either as a transform or from the nodes once
 * these are updated. Others check how entities are matched to geometry, per instance and when
 * shared. The solver belongs to one test, but the settings for aborting and journalling are
 * static, so a test that changes them resets them.
 */
#include "solver/Solver.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Bezier.h"
#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "solver/Behaviour.h"
#include "solver/TemporarySolver.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/GCircle.h"
#include "solver/geometry/GPlane.h"
#include "solver/geometry/GPoint.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "support/Files.h"
#include "support/Interaction.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

class SolverTest : public testing::Test {
 protected:
  // The plane is put into QuaSen at once but left free, so a test has to fix one plane if a
  // distance is to move the other.
  GPlane* PlaneAt(double z) {
    GPlane* const plane = GPlane::Create(solver_.GetDimSys(), {0, 0, z}, GetZAxisDir());
    plane->AddToQuaSen();
    return plane;
  }
  // The bond counts from the next solve on. It is returned so that a test can change its value or
  // take it out again.
  TypedBond* Distance(GeometryBase* first, GeometryBase* second, double value) {
    TypedBond* const bond = TypedBond::Create(solver_.GetDimSys(), DimSysDTypeDistance, first, second, value);
    bond->AddToQuaSen();
    return bond;
  }

  const LiveInteraction interaction_;
  // Stands after the interaction because it is built from it, and gtest makes a new fixture for
  // each test, so no geometry is left from another.
  Solver solver_{interaction_, nullptr, false, kBehaviour};
};

}  // namespace

TEST_F(SolverTest, TellsWhatBecameOfASolve) {
  EXPECT_EQ(SolvedStatus::NotSolved, solver_.GetSolvedStatus());
  GPlane* const ground = PlaneAt(0);
  GPlane* const level = PlaneAt(10);
  ground->Fix(true);
  TypedBond* const height = Distance(ground, level, 10);
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));

  // The planes cannot be 10 and 15 apart at once. Taking the second bond out of QuaSen is enough
  // to make the system solvable again.
  TypedBond* const other = Distance(ground, level, 15);
  EXPECT_EQ(SolvedStatus::OverDefined, solver_.SolveSystem(nullptr, false)) << "two heights";
  other->RemoveFromQuaSen();
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));

  // What is to drive must have an end that can move.
  level->Fix(true);
  // With both planes fixed the bond of 10 is still met, so the solve succeeds. The same system
  // gives BetweenFixed below just because the bond has been put among those to be checked for a
  // movable end.
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  solver_.TestGetBondsForBetweenStatusCheck().insert(height);
  EXPECT_EQ(SolvedStatus::BetweenFixed, solver_.SolveSystem(nullptr, false));
}

TEST_F(SolverTest, AnAbortedSolveChangesNothing) {
  GPlane* const ground = PlaneAt(0);
  GPlane* const level = PlaneAt(10);
  ground->Fix(true);
  Distance(ground, level, 15);
  // The second position matters most: the solve has then been done, and still no transform may be
  // handed out.
  for (const QOR::CodePosition position : {QOR::CodePositionBeforeSolve, QOR::CodePositionAfterSolve}) {
    QOR::StaticData::AbortAt(position);
    EXPECT_EQ(SolvedStatus::Aborted, solver_.SolveSystem(nullptr, false));
    // The request to abort is static, so it is cleared before the next round and before the solve
    // that has to succeed.
    QOR::StaticData::Reset();
    Xform change;
    EXPECT_FALSE(solver_.GetDimSys().GetTransform(level, change));
  }
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  // The backup has to come before the update, since the nodes are rolled back to it. The update
  // takes the plane from 10 to 15.
  solver_.BackupDimSysNodeData();
  solver_.UpdateDimSysNodes();
  Vec location;
  level->GetLocation(location, true);
  EXPECT_NEAR(15, location.z, 1e-9);
  solver_.RollToInitialDimSysNodes();
  level->GetLocation(location, true);
  // Compared exactly, unlike the 15 above, because this value is put back and not computed.
  EXPECT_EQ(10, location.z);
}

TEST_F(SolverTest, AnEntityHasOneGeometryInEachInstance) {
  const int block = MakeBlock(), top = TopFace(block);
  Instance* const placed = Instance::Create(interaction_, QORBody::QORBodyOfEntity(block), nullptr);
  const RefDefPair pairs[] = {{top, nullptr}, {top, placed}};
  // Finding does not make anything, so the answer is null until the geometry has been asked for
  // with GetOrMakeGeometry.
  EXPECT_EQ(nullptr, solver_.FindGeometry(pairs[0], false));
  for (const RefDefPair& pair : pairs) {
    Geometry* const geometry = solver_.GetOrMakeGeometry(pair, true, false);
    ASSERT_NE(nullptr, geometry);
    EXPECT_EQ(geometry, solver_.GetOrMakeGeometry(pair, true, false));
    EXPECT_EQ(geometry, solver_.FindGeometry(pair, false));
  }
  // The same face counts twice, once by itself and once in the placed instance.
  EXPECT_EQ(2u, solver_.FindGeometries(top).size());
  EXPECT_EQ(nullptr, solver_.GetOrMakeGeometry({block, nullptr}, true, false)) << "a body has none";
}

// A vertex lives in the node of another for good, a face only until it is asked for.
TEST_F(SolverTest, OnlyVerticesShareAGeometry) {
  const int block = MakeBlock();
  const struct {
    const char* what;
    int first, second;
    bool isShared;
  } cases[] = {
      {"vertices", VertexAt(block, {0, 0, 0}), VertexAt(block, {100, 0, 0}), true},
      {"faces", FaceAt(block, {50, 0, 10}), FaceAt(block, {50, 60, 10}), false},
  };
  for (const auto& c : cases) {
    Geometry* const geometry = solver_.GetOrMakeGeometry({c.first, nullptr}, true, false);
    solver_.AttachEquivalentEntity(c.second, geometry);
    EXPECT_EQ(geometry, solver_.FindGeometry({c.second, nullptr}, true)) << c.what;
    // This has to be asked before GetOrMakeGeometry, which gives the second face a geometry of its
    // own. The flag of FindGeometry decides whether a shared geometry counts for a face; for a
    // vertex it is found either way.
    EXPECT_EQ(c.isShared, solver_.FindGeometry({c.second, nullptr}, false) == geometry) << c.what;
    EXPECT_EQ(c.isShared, solver_.GetOrMakeGeometry({c.second, nullptr}, true, false) == geometry) << c.what;
  }
}

TEST_F(SolverTest, EntitiesToFixAreFixedOnceTheyAreMade) {
  const int block = MakeBlock(), top = TopFace(block), side = FaceAt(block, {100, 30, 10});
  // Asked for before the face has any geometry, so the solver has to remember it until the
  // geometry is made. The side face shows that others stay free.
  solver_.AddEntitiesToFix({top});
  EXPECT_TRUE(solver_.GetOrMakeGeometry({top, nullptr}, true, false)->IsFixed());
  EXPECT_FALSE(solver_.GetOrMakeGeometry({side, nullptr}, true, false)->IsFixed());
}

TEST_F(SolverTest, CopiesAreMovedAndStayInTheirInstance) {
  const Xform place({}, {0, 0, 100});
  const Xform quarterTurn({5, 0, 0}, GetYAxisDir(), -GetXAxisDir(), GetZAxisDir());
  GCircle* const circle = GCircle::Create(solver_.GetDimSys(), {1, 2, 3}, 4, GetXAxisDir(), &place);
  // The turn takes (1, 2, 3) to (-2, 1, 3) and its shift of 5 gives (3, 1, 3), which the instance
  // lifts to z = 103. The axis goes from x to y, and the radius stays 4. The copy is already in
  // QuaSen, though the circle was never added.
  GeometryBase* const copy = solver_.ConstructGeometryCopy(circle, &quarterTurn);
  ASSERT_NE(nullptr, copy);
  EXPECT_TRUE(copy->DoesQuaSenNodeExist());
  Vec centre;
  Dir axis;
  double radius = 0;
  copy->GetLocation(centre, true);
  copy->GetAxis(axis, true);
  copy->GetRadius(radius);
  EXPECT_TRUE(ArePositionsCoincident({3, 1, 103}, centre));
  EXPECT_TRUE(AreDirsEqual(GetYAxisDir(), axis));
  EXPECT_EQ(4, radius);
}

TEST_F(SolverTest, EachSolverWritesItsOwnJournal) {
  const TestFolder folder("journals");
  const std::string prefix = folder.File("solver_");
  QOR::StaticData::Reset();
  QOR::StaticData::SetQuaSenJournalling(true);
  QOR::StaticData::SetIsJournalling(true);
  QOR::StaticData::SetQuaSenJournalPrefix(prefix.c_str());
  QOR::StaticData::SetQuaSenJournalIndex(7);
  {
    Solver first(interaction_, nullptr, false, kBehaviour);
    { const Solver second(interaction_, nullptr, false, kBehaviour); }
    const TemporarySolver question(interaction_, kBehaviour);
    // The first solver takes index 7 and the second 8, which leaves 9 as the next. The temporary
    // solver takes none.
    EXPECT_EQ(9, QOR::StaticData::GetQuaSenJournalIndex());
    first.GetDimSys().CreatePlane({}, GetZAxisDir())->AddToQuaSen();
    first.SolveSystem(nullptr, false);
  }
  // The solvers are gone by now, before the sizes of their journals are compared. The first had a
  // plane and a solve to record, the second nothing.
  QOR::StaticData::Reset();
  EXPECT_GT(std::filesystem::file_size(prefix + "Quasen_0007.jou"),
            std::filesystem::file_size(prefix + "Quasen_0008.jou"));
}

TEST_F(SolverTest, TellsHowACurveHasChanged) {
  BcurveDef definition = MakeBezier({{0, 0, 0}, {4, 0, 0}, {8, 5, 0}, {12, 14, 0}});
  definition.end = 1;
  const int curve = BXUtils().BcurveCreate(definition);
  GPoint* const last = GPoint::Create(solver_.GetDimSys(), {12, 14, 0});
  last->AddToQuaSen();
  // Made without being added to QuaSen, because the data that ties its control point to the free
  // point is set first.
  Geometry* const spline = solver_.GetOrMakeGeometry(RefDefPair{curve, nullptr}, false, false);
  ASSERT_NE(nullptr, spline);
  DimSysUserCurveData points;
  // Both calls use index 3, the last of the four control points counted from 0. The free point
  // starts at that same place, (12, 14, 0).
  points.AddControlPointGeom({curve, nullptr}, 3);
  points.AddPointGeom(3, last);
  spline->SetUserCurveData(points);
  ASSERT_TRUE(spline->AddToQuaSen());
  GPlane* const ground = PlaneAt(0);
  ground->Fix(true);
  TypedBond* const height = Distance(ground, last, 0);
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  GeometryChangeForUpdate change;
  // A distance of 0 is met from the start, so the solve moves nothing and no change is reported.
  EXPECT_EQ(0, solver_.GetDimSysTransform(spline, &change));

  height->SetValue(2);
  EXPECT_EQ(SolvedStatus::Solved, solver_.SolveSystem(nullptr, false));
  EXPECT_EQ(GeometryChangeForUpdate::BcurveChanged, solver_.GetDimSysTransform(spline, &change));
  const std::vector<Vec>& solved = change.GetBcurveChangedData().curve.controlPoints;
  ASSERT_EQ(4u, solved.size());
  // Raising the distance to 2 lifts the last control point by 2, while the one before it keeps its
  // y of 5.
  EXPECT_NEAR(2, solved[3].z, 1e-8);
  EXPECT_NEAR(5, solved[2].y, 1e-8);
}
