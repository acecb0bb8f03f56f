/*
 * Changes faces and edges of small bodies directly, with no solver running, and checks the result
 * against volumes worked out by formula, points that must lie on the new shape, or a report of
 * small movements. Change packs a motion or a difference in size, and Apply hands it with its face
 * or edge to a FaceChanger. Staged operations can supply the changes instead. Apply returns a bool
 * because some cases expect a refusal, after which the body must be as it was.
 */
#include <cmath>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "features/chamfers/ChamferDataUnit.h"
#include "host/Enums.h"
#include "kernel/geometry/Surface.h"
#include "modelling/FaceChanger.h"
#include "modelling/operations/OperationsManager.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"
#include "update/tracking/SmallChangeDetector.h"

using namespace VOVERAD019;
using std::numbers::pi;

namespace {

using Kind = GeometryChangeForUpdate;

// The wall stands about the z axis between two level discs.
int MakeRoundBody(kernel::SurfacePtr wall, double lowRadius, double highRadius, double height) {
  const Vec3 high{0, 0, height};
  NetBuilder builder(BX::BodyType::Solid);
  // Both rings are used twice, by a disc and by the wall, in opposite directions, as an edge
  // between two faces of a solid must be. That is why the false flags alternate.
  builder.Face(kernel::MakePlane(kernel::Frame({}, {0, 0, -1})), true, {{builder.Ring({}, lowRadius, false)}});
  builder.Face(kernel::MakePlane(kernel::Frame(high, {0, 0, 1})), true, {{builder.Ring(high, highRadius)}});
  builder.Face(wall, true, {{builder.Ring({}, lowRadius)}, {builder.Ring(high, highRadius, false)}});
  return builder.Commit();
}

// Sizes are differences, not new values: 2 on a hole of radius 5 gives 7. For HalfAngleChanged,
// the radius argument carries the difference of the angle in radians. The kind tells which of the
// values count.
GeometryChangeForUpdate Change(int kind, const Vec& translation, double radius = 0, double minorRadius = 0) {
  GeometryChangeForUpdate change;
  change.SetChange(kind);
  change.SetTransform(Xform(Rot(), translation));
  change.SetRadius(radius);
  change.SetRadiusMinor(minorRadius);
  return change;
}

// False when the faces cannot change so.
bool Apply(Interaction* interaction, int body, FaceChanger::Changes changes, OperationsManager* operations = nullptr) {
  interaction->EnsureUpdateManager();
  ConfigureConnectionArray connections;
  const LaminarEdgeControlDataUnitArray controls;
  FaceChanger changer(interaction, {QORBody::FromTag(body)}, false, nullptr, connections, controls, QOR::StepFaceOff,
                      QOR::StepFaceOff);
  // The faces are changed only if Setup accepts the changes, and ChangeFaces reports success as 0.
  // A refusal by either one gives false.
  return changer.Setup(changes, operations, interaction->GetUpdateManager(), nullptr) && changer.ChangeFaces() == 0;
}

}  // namespace

class SolvedShapes : public KernelTest {};

TEST_F(SolvedShapes, BecomeThoseOfTheModel) {
  const LiveInteraction interaction(session);
  const double up = 30, wide = 20;
  // Of a ball, a cone and a ring about the z axis, each cut by two level planes.
  const auto ball = [up](double r) { return pi * (r * r * up - up * up * up / 3); };
  // A frustum of height 10, where slope is the tangent of the half angle. For low = 20 and slope =
  // 0.2 the upper radius is 22 and the volume is about 13865.
  const auto cone = [](double low, double slope) {
    const double high = low + 10 * slope;
    return pi * 10 * (low * low + low * high + high * high) / 3;
  };
  // Integrates pi * (major + sqrt(minor² - z²))² over z from -5 to 5; bulge is the integral of the
  // root alone. The formula also holds for a negative major radius, as the barrel needs.
  const auto ring = [](double major, double minor) {
    const double half = 5,
                 bulge = half * std::sqrt(minor * minor - half * half) + minor * minor * std::asin(half / minor);
    return pi * (major * major * 10 + 2 * major * bulge + minor * minor * 10 - 2 * half * half * half / 3);
  };
  const auto hole = [](double r) { return 120000 - 20 * pi * r * r; };
  const auto makeHole = [] { return MakePlate({.holes = {{30, 30, 5}}}); };
  const auto makeBall = [&] {
    return MakeRoundBody(kernel::MakeSphere(kernel::Frame(Vec3{}, Vec3{0, 0, 1}), 40), 40, std::sqrt(1600 - up * up),
                         up);
  };
  // On the sphere of radius 40, since 1500 + 10² = 1600.
  const Vec3 onBall{std::sqrt(1500), 0, 10};
  const double slope = 0.5;
  const auto makeCone = [&] {
    return MakeRoundBody(kernel::MakeCone(kernel::Frame(Vec3{}, Vec3{0, 0, 1}), wide, std::atan(slope)), wide,
                         wide + 10 * slope, 10);
  };
  const auto makeRing = [&] {
    // The level planes lie 5 above and below the centre of the tube, whose radius is 8, so they
    // cut it sqrt(64 - 25) out from the circle of radius 20.
    const double rim = wide + std::sqrt(64 - 25);
    return MakeRoundBody(kernel::MakeTorus(kernel::Frame(Vec3{0, 0, 5}, Vec3{0, 0, 1}), wide, 8), rim, rim, 10);
  };
  // The inner part of a ring without a hole, whose radius is negative. The solver knows only its size.
  const auto makeBarrel = [] {
    // Halfway up, the wall is 40 - 12 = 28 from the axis. A radius change of 3 makes the size 15
    // and keeps the sign, so the major radius becomes -15 and not -9.
    const double rim = std::sqrt(1600 - 25) - 12;
    return MakeRoundBody(kernel::MakeTorus(kernel::Frame(Vec3{0, 0, 5}, Vec3{0, 0, 1}), -12, 40), rim, rim, 10);
  };
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    GeometryChangeForUpdate change;
    // Without a value the change must be refused, as when a hole of radius 5 is to shrink by 6.
    std::optional<double> volume;
  } cases[] = {
      {"top up", [] { return MakeBlock(); }, {50, 30, 20}, Change(Kind::Moved, {0, 0, 5}), 150000},
      {"top through the bottom", [] { return MakeBlock(); }, {50, 30, 20}, Change(Kind::Moved, {0, 0, -25}), {}},
      {"hole moved", makeHole, {35, 30, 10}, Change(Kind::Moved, {20, 3, 0}), hole(5)},
      {"hole wider", makeHole, {35, 30, 10}, Change(Kind::RadiusChanged, {}, 2), hole(7)},
      {"hole narrower", makeHole, {35, 30, 10}, Change(Kind::RadiusChanged, {}, -1e-3), hole(5 - 1e-3)},
      {"hole turned inside out", makeHole, {35, 30, 10}, Change(Kind::RadiusChanged, {}, -6), {}},
      {"hole moved and wider",
       makeHole,
       {35, 30, 10},
       Change(Kind::Moved | Kind::RadiusChanged, {9, 0, 0}, 3),
       hole(8)},
      {"ball", makeBall, onBall, Change(Kind::RadiusChanged, {}, 5), ball(45)},
      {"ball moved along", makeBall, onBall, Change(Kind::Moved | Kind::RadiusChanged, {4, 0, 0}, 5), ball(45)},
      {"ball gone", makeBall, onBall, Change(Kind::RadiusChanged, {}, -41), {}},
      {"cone steeper",
       makeCone,
       {wide + 2.5, 0, 5},
       Change(Kind::HalfAngleChanged, {}, std::atan(0.2) - std::atan(slope)),
       cone(wide, 0.2)},
      {"cone flat",
       makeCone,
       {wide + 2.5, 0, 5},
       Change(Kind::Moved | Kind::HalfAngleChanged, {1, 0, 0}, pi / 2 - std::atan(slope)),
       {}},
      {"ring wider", makeRing, {wide + 8, 0, 5}, Change(Kind::RadiusChanged, {}, 3), ring(wide + 3, 8)},
      {"barrel", makeBarrel, {28, 0, 5}, Change(Kind::RadiusChanged, {}, 3), ring(-15, 40)},
      {"barrel, both",
       makeBarrel,
       {28, 0, 5},
       Change(Kind::RadiusChanged | Kind::MinorRadiusChanged, {}, 3, 1),
       ring(-15, 41)},
      {"ring thicker", makeRing, {wide + 8, 0, 5}, Change(Kind::MinorRadiusChanged, {}, 0, 2), ring(wide, 10)},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int body = c.make();
    const std::string before = Dump(body);
    const auto countFree = [] {
      return BXUtils().PartitionGetGeometries(BXUtils().SessionGetCurrentPartition()).size();
    };
    // Counted after the body is made, so that only what the change itself leaves in the partition
    // can make a difference, whether it succeeds or is refused.
    const std::size_t freeBefore = countFree();
    ASSERT_EQ(c.volume.has_value(), Apply(interaction, body, {{FaceAt(body, c.face), c.change}}));
    EXPECT_EQ(freeBefore, countFree()) << "geometry is left over";
    if (c.volume) {
      // The tolerance is fine enough for the smallest change: narrowing the hole by 0.001 alters
      // the volume by about 0.63, while about 0.12 is allowed.
      EXPECT_NEAR(*c.volume, Volume(body), 1e-6 * *c.volume);
    } else {
      EXPECT_EQ(before, Dump(body));
    }
  }
}

// A face can be given a plane, or any other surface, instead of a motion.
TEST_F(SolvedShapes, CanBeReplaced) {
  const LiveInteraction interaction(session);
  const int body = MakeBlock();
  GeometryChangeForUpdate change = Change(Kind::Moved, {});
  // The plane rises by 0.1 per unit of x, from z = 20 at x = 0 to z = 30 at x = 100. The mean
  // height of 25 gives 100 * 60 * 25 = 150000.
  change.SetReplacement({.position = {50, 30, 25}, .normal = Dir(-0.1, 0, 1)});
  ASSERT_TRUE(Apply(interaction, body, {{TopFace(body), change}}));
  EXPECT_NEAR(150000, Volume(body), 1e-3);
}

// Without a solver: what staged operations say of their own faces.
TEST_F(SolvedShapes, FollowStagedOperations) {
  const LiveInteraction interaction(session);
  OperationsManager& operations = *interaction->GetOperationsManager();
  const double half = std::sqrt(0.5);
  const struct {
    const char* what;
    std::function<int()> make;
    std::function<void(int body)> stage;
    double volume;
    Vec3 place;  // on the changed face
  } cases[] = {
      {"a radius",
       [] { return MakeFilletBlock(5); },
       [&](int body) {
         // The fillet of radius 5 has its axis at x = 95, z = 15, and the point lies on it at 45
         // degrees. With radius 8 the axis moves to x = 92, z = 12.
         operations.CreateBlendRadiusOperation({FaceAt(body, {95 + 5 * half, 30, 15 + 5 * half})}, nullptr);
         operations.SetNewValueOfLastOperation(8);
       },
       120000 - 60 * 64 * (1 - pi / 4),
       {92 + 8 * half, 30, 12 + 8 * half}},
      {"chamfer sizes",
       [] { return MakeChamferBlock(5); },
       [&](int body) {
         ChamferDataUnit chamfer;
         chamfer.chamferEntity = FaceAt(body, {97.5, 30, 17.5});
         chamfer.unders = {{TopFace(body)}, {FaceAt(body, {100, 30, 5})}};
         chamfer.chamferType = QOR::ChamferTypeEdgeOffset;
         // The sizes follow the order of unders: 4 along the top and 10 down the side. The cut
         // takes away a triangle of area 20 over a length of 60, and its middle is at x = 98, z =
         // 15.
         chamfer.params = {4, 10};
         operations.CreateEditChamfersOperations({{chamfer}});
       },
       120000 - 60 * 20,
       {98, 30, 15}},
      {"a scaling",
       [] { return MakeBlock(); },
       [&](int body) {
         operations.CreateDragScaleValueOperation(QORBody::FromTag(body).GetFaces(QOR::kNewestVersion), {});
         // Doubling the lengths multiplies the volume of 120000 by 8. The point checked afterwards
         // lies outside the block as it was made.
         operations.StepDragScaleValue(2);
       },
       960000,
       {150, 90, 40}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int body = c.make();
    c.stage(body);
    EXPECT_TRUE(Apply(interaction, body, {}, &operations));
    EXPECT_NEAR(c.volume, Volume(body), 1e-6 * c.volume);
    EXPECT_NO_THROW(FaceAt(body, c.place));
    // The cases share one manager, so an operation left here would be applied to the next body as
    // well.
    operations.Clear();
  }
}

// Nothing beside an open edge says where it lies, so it is told.
TEST_F(SolvedShapes, MoveOpenEdges) {
  const LiveInteraction interaction(session);
  const int sheet = MakeSheet(100, 60);
  ASSERT_TRUE(Apply(interaction, sheet, {{EdgeAt(sheet, {100, 30, 0}), Change(Kind::Moved, {25, 0, 0})}}));
  EXPECT_NO_THROW(EdgeAt(sheet, {125, 30, 0}));
  // The side along y = 60 ended at x = 100, so a point at x = 110 shows that the neighbouring edge
  // has grown along.
  EXPECT_NO_THROW(EdgeAt(sheet, {110, 60, 0}));

  NetBuilder builder(BX::BodyType::Sheet);
  builder.Face(kernel::MakePlane(kernel::Frame(Vec3{}, Vec3{0, 0, 1})), true, {{builder.Ring({}, 20)}});
  const int disc = builder.Commit();
  ASSERT_TRUE(Apply(interaction, disc, {{EdgeAt(disc, {20, 0, 0}), Change(Kind::RadiusChanged, {}, 5)}}));
  EXPECT_NO_THROW(EdgeAt(disc, {0, 25, 0}));
}

// A half of a pipe, open all round.
TEST_F(SolvedShapes, ChangeOpenCylinders) {
  const LiveInteraction interaction(session);
  const struct {
    const char* what;
    GeometryChangeForUpdate change;
    Vec3 middle;  // of the changed sheet
  } cases[] = {
      {"wider", Change(Kind::RadiusChanged, {}, 2), {0, 12, 15}},
      {"narrower", Change(Kind::RadiusChanged, {}, -4), {0, 6, 15}},
      {"moved and wider", Change(Kind::Moved | Kind::RadiusChanged, {3, 0, 0}, 2), {3, 12, 15}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // The x direction is given because the arcs start from it: angles 0 to pi then cover the half
    // with y >= 0, whose middle is at (0, 10, 15).
    const kernel::Frame low(Vec3{}, Vec3{0, 0, 1}, Vec3{1, 0, 0}), high = low.MovedTo({0, 0, 30});
    NetBuilder builder(BX::BodyType::Sheet);
    // The loop runs along the low arc to x = -10, up, back along the high arc and down at x = 10,
    // so that each piece starts where the one before ends.
    builder.Face(
        kernel::MakeCylinder(low, 10), true,
        {{builder.Along(kernel::MakeCircle(low, 10), {0, pi}), builder.Straight({-10, 0, 0}, {-10, 0, 30}),
          builder.Along(kernel::MakeCircle(high, 10), {0, pi}, false), builder.Straight({10, 0, 30}, {10, 0, 0})}});
    const int pipe = builder.Commit();
    EXPECT_TRUE(Apply(interaction, pipe, {{FaceAt(pipe, {0, 10, 15}), c.change}}));
    EXPECT_NO_THROW(FaceAt(pipe, c.middle));
  }
}

// Also when they slide along their own axis.
TEST_F(SolvedShapes, TellThatTheyHaveMoved) {
  const LiveInteraction interaction(session);
  const kernel::Frame up(Vec3{}, Vec3{0, 0, 1});
  // The low radius is 40 throughout, and the other sizes follow from the surface: the sphere has
  // sqrt(1600 - 32²) = 24 at its top. Sliding a cylinder along its axis gives the same surface, so
  // it alone must not count as moved.
  const struct {
    kernel::SurfacePtr wall;
    double highRadius, height;
    double halfway;  // the radius there
    bool isMoved;
  } cases[] = {{kernel::MakeSphere(up, 40), 24, 32, std::sqrt(1600 - 256), true},
               {kernel::MakeTorus(up, 32, 8), 32, 8, 32 + std::sqrt(48), true},
               {kernel::MakeCone(up, 40, std::atan(0.5)), 45, 10, 42.5, true},
               {kernel::MakeCylinder(up, 40), 40, 10, 40, false}};
  for (const auto& [wall, highRadius, height, halfway, isMoved] : cases) {
    SCOPED_TRACE(highRadius);
    const int body = MakeRoundBody(wall, 40, highRadius, height), face = FaceAt(body, {halfway, 0, height / 2});
    SmallChangeDetector detector(*interaction);
    // The state before the change has to be recorded first, as the report compares against it.
    detector.RecordEntityData({face});
    ASSERT_TRUE(Apply(interaction, body, {{face, Change(Kind::Moved, {0, 0, 0.001})}}));
    QOR::SmallChangeData thresholds;
    // The shift of 0.001 is below this distance and still has to be reported.
    thresholds.distance = 0.01;
    std::set<int> moved;
    // isMoved is compared as 1 or 0, so the one recorded face must be counted exactly once or not
    // at all.
    EXPECT_EQ(isMoved, detector.BuildReport(thresholds, &moved).distanceChangeCount);
    EXPECT_EQ(isMoved, moved.contains(face));
  }
}
