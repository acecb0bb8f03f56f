// Faces that come to lie wrongly though no edge runs into anything.
#include "Changing.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Walk.h"
#include "support/BoredBlock.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

class Piercing : public KernelTest {};

// The plate of 100 x 60 x 20 with a vertical bore of radius 5 through its middle and a level one along y at x = 20.
int MakeTwoBores(double radius) {
  const int body = MakePlate({.holes = {{50, 30, 5}}});
  const int sides[] = {FaceAt(body, {50, 0, 10}), FaceAt(body, {50, 60, 10})};
  Net net = ReadNet(sides);
  const Vec3 low{20, 0, 10}, high{20, 60, 10}, along{0, 1, 0};
  for (const Vec3& centre : {low, high})
    net.edges.push_back({.curve = MakeCircle(Frame(centre, along), radius), .t0 = 0, .t1 = kTurn});
  const int last = static_cast<int>(net.edges.size()) - 1;
  net.faces[0].loops.push_back({.fins = {{last - 1, true}}});
  net.faces[1].loops.push_back({.fins = {{last, false}}});
  net.faces.push_back({.surface = MakeCylinder(Frame(low, along), radius),
                       .forward = false,
                       .loops = {{.fins = {{last - 1, false}}}, {.fins = {{last, true}}}}});
  EXPECT_TRUE(CommitNet(net));
  return body;
}

// What a narrow bore takes of a wide one that it crosses in the middle.
double Crossing(double narrow, double wide) {
  constexpr int kSteps = 200;
  double sum = 0;
  for (int i = 0; i < kSteps; ++i) {
    const double x = narrow * std::sin(kPi * (i + 0.5) / kSteps), half = std::sqrt(narrow * narrow - x * x);
    sum += 4 * half * half * std::sqrt(wide * wide - x * x) * kPi / kSteps;
  }
  return sum;
}

// A narrow bore comes to cross a wide one, and goes. Its four ends are closed by what is there, also where that looks
// the other way.
TEST_F(Piercing, IsClosedByTheWallsThatWerePierced) {
  const int body = MakeTwoBores(2);
  KYM_FACE_change_o_s crossing;
  crossing.distantClashes = KYM::DistantClashes::Repair;
  ASSERT_EQ(0, Change(std::vector<Wish>{{FaceAt(body, {20, 30, 12}), Moved(30, 0, 0)}}, nullptr, &crossing));
  int narrow[] = {FaceAt(body, {50, 10, 12}), FaceAt(body, {50, 50, 12})}, walls[3] = {};
  const BX_PLANE_sf_s front{{{{0, 0, 0}}, {{0, 1, 0}}}}, back{{{{0, 60, 0}}, {{0, 1, 0}}}};
  const BX_CYL_sf_s wide{{{{50, 30, 0}}}, 5};
  ASSERT_EQ(0, BX_PLANE_create(&front, &walls[0]));
  ASSERT_EQ(0, BX_PLANE_create(&back, &walls[1]));
  ASSERT_EQ(0, BX_CYL_create(&wide, &walls[2]));
  BX_ENTITY_array_s capped[] = {{narrow, 2}, {narrow, 2}, {narrow, 2}};
  KYM_FACE_delete_o_s options;
  options.heal = KYM::Heal::CapsOnly;
  options.cappingSurfaceCount = 3, options.cappingSurfaces = walls, options.cappedFaces = capped;
  EXPECT_EQ(0, KYM_FACE_delete(2, narrow, &options, nullptr));
  EXPECT_NEAR(120000 - 500 * kPi, Volume(body), 1e-6);
}

// A drill's tip through the bottom, the round floor of a milled pocket, two bores: no edge of the one runs into the
// other. That is refused, or cut where the caller wants it.
TEST_F(Piercing, IsFoundWithoutAnEdge) {
  const auto drilled = [] { return MakeBored({{5, 0, 20}, {5, 0, 6}, {0, 0, 3}}); };
  const auto milled = [] { return MakeBored({{8, 0, 20}, {8, 0, 7}, {5, 3, 4}, {0, 0, 4}}); };
  const auto crossed = [] { return MakeTwoBores(2); };
  const auto equal = [] { return MakeTwoBores(5); };
  const double round = 5 + 3 * std::sqrt(0.5), low = 7 - 3 * std::sqrt(0.5), drill = 25 * kPi;
  const double floor = kPi * (34 - 1.0 / 3 + 5 * (std::sqrt(8) + 9 * std::asin(1.0 / 3)));
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;
    Vec3 way;
    double volume;
  } cases[] = {
      {"drill deeper", drilled, {{5, 0, 10}, {2.5, 0, 4.5}}, {0, 0, -4}, 32000 - 18 * drill - Frustum(5, 5.0 / 3, 2)},
      {"bottom into its tip", drilled, {{15, 15, 0}}, {0, 0, 4}, 25600 - 14 * drill - Frustum(5, 5.0 / 3, 2)},
      {"cutter deeper", milled, {{8, 0, 10}, {0, 0, 4}, {round, 0, low}}, {0, 0, -6}, 32000 - 19 * 64 * kPi - floor},
      {"bore across its like", equal, {{20, 30, 15}}, {30, 0, 0}, 120000 - 20 * drill - 60 * drill + 2000 / 3.0},
      {"bore across another", crossed, {{20, 30, 12}}, {30, 0, 0}, 120000 - 20 * drill - 240 * kPi + Crossing(2, 5)},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    const std::string before = Dump(body);
    std::vector<Wish> wishes;
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), Moved(c.way.x, c.way.y, c.way.z)});
    EXPECT_EQ(KYM::Error::Clash, Change(wishes)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    EXPECT_EQ(0, Change(wishes, nullptr, &options)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
  }
}

TEST_F(Piercing, TellsTheFaceInTheWay) {
  const int body = MakeBored({{5, 0, 20}, {5, 0, 6}, {0, 0, 3}});
  int hit = 0;
  KYM_FACE_change_o_s options;
  options.context = &hit;
  options.clash = [](int, int, int*, int count, int* faces, int, int*, void* context, int*) {
    if (count == 1) *static_cast<int*>(context) = faces[0];
  };
  const std::vector<Wish> wishes{{FaceAt(body, {5, 0, 10}), Moved(0, 0, -4)},
                                 {FaceAt(body, {2.5, 0, 4.5}), Moved(0, 0, -4)}};
  EXPECT_EQ(KYM::Error::Clash, Change(wishes, nullptr, &options));
  EXPECT_EQ(FaceAt(body, {15, 15, 0}), hit);
}

// A side that has passed holes or bosses takes them along, however many see each other in the air.
TEST_F(Piercing, HolesAndBossesGoWithTheirPlate) {
  const PlateShape shapes[] = {{.holes = {{25, 20, 5}, {50, 20, 5}}},
                               {.holes = {{20, 20, 5}, {40, 20, 5}, {30, 45, 8}}},
                               {.roundBosses = {{25, 20, 5, 10}, {50, 20, 5, 10}}}};
  for (const PlateShape& shape : shapes)
    for (const KYM_FACE_change_s& change : {Moved(60, 0, 0), Offset(-60)}) {
      const int body = MakePlate(shape);
      EXPECT_EQ(0, Change({{FaceAt(body, {0, 30, 10}), change}}));
      EXPECT_NEAR(48000, Volume(body), 1e-6);
    }
}

// Two small holes see each other within a large one. Where that runs over them they are gone.
TEST_F(Piercing, HolesStayOutOfOtherHoles) {
  const int body = MakePlate({.holes = {{20, 25, 2}, {20, 35, 2}, {60, 30, 15}}});
  const int small[] = {FaceAt(body, {22, 25, 10}), FaceAt(body, {22, 35, 10})}, large = FaceAt(body, {75, 30, 10});
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::Clash, Change({{small[0], Moved(40, 0, 0)}, {small[1], Moved(40, 0, 0)}}));
  EXPECT_EQ(before, Dump(body));
  EXPECT_EQ(0, Change({{large, Moved(-40, 0, 0)}}));
  EXPECT_NEAR(120000 - 20 * 225 * kPi, Volume(body), 1e-5);
}

// The block with a half ball on the middle of its top, or sunk into it.
int MakeDomed(double radius, bool isBoss) {
  const int body = MakeBlock(), top = TopFace(body);
  const Frame frame({50, 30, 20}, kUp);
  Net net = ReadNet(std::span(&top, 1));
  const int rim = static_cast<int>(net.edges.size());
  net.edges.push_back({.curve = MakeCircle(frame, radius), .t0 = 0, .t1 = kTurn});
  net.faces[0].loops.push_back({.fins = {{rim, false}}});
  net.faces.push_back({.surface = MakeSphere(frame, radius), .forward = isBoss, .loops = {{.fins = {{rim, true}}}}});
  EXPECT_TRUE(CommitNet(net));
  return body;
}

// A ball that loses its rim would float in the air, or be a closed hollow.
TEST_F(Piercing, BallsKeepTheirRims) {
  for (const bool isBoss : {true, false}) {
    const double way = isBoss ? 12 : -12;
    const int moved = MakeDomed(10, isBoss), raised = MakeDomed(10, isBoss);
    EXPECT_NE(0, Change({{FaceAt(moved, {50, 30, isBoss ? 30.0 : 10.0}), Moved(0, 0, way)}})) << isBoss;
    EXPECT_NE(0, Change({{FaceAt(raised, {5, 5, 20}), Moved(0, 0, -way)}})) << isBoss;
    for (const int body : {moved, raised}) EXPECT_NEAR(120000 + (isBoss ? 1 : -1) * 2000 * kPi / 3, Volume(body), 1e-6);
  }
}

// The wall about the ball reaches the wall below where both are 6 thick. From there on they are one.
TEST_F(Piercing, WallsOfAHollowReachEachOther) {
  for (const double thickness : {5.9, 6.1}) {
    const int body = MakeDomed(8, false);
    const double before = Volume(body), radius = 8 + thickness, depth = std::min(20 - thickness, radius);
    const KYM_BODY_hollow_o_s options;
    EXPECT_EQ(0, KYM_BODY_hollow(body, 0, thickness, 1e-6, &options, nullptr)) << thickness;
    const double box = (100 - 2 * thickness) * (60 - 2 * thickness) * (20 - 2 * thickness);
    const auto ball = [&](double height) { return kPi * (radius * radius * height - std::pow(height, 3) / 3); };
    EXPECT_NEAR(before - box + ball(depth) - ball(thickness), Volume(body), 1e-5) << thickness;
  }
}

// A plane that turns about an edge must hold all of it, and a face at a distance from a round one needs room there.
TEST_F(Piercing, SurfacesThatCannotBeAreRefused) {
  const int shaft = MakeShaft({10, 15, 8}), plate = MakePlate({.holes = {{50, 30, 5}}});
  KYM_FACE_change_offset_o_s options;
  options.reference = FaceAt(plate, {55, 30, 10}), options.alignment = KYM::Alignment::Aligned;
  KYM_FACE_change_s beside = Offset(15);
  beside.options = &options;
  const Wish wishes[] = {{FaceAt(shaft, {12, 0, 80}), Tapered(kUp, 0.01, EdgeAt(shaft, {15, 0, 80}))},
                         {FaceAt(plate, {5, 5, 20}), beside}};
  const std::string before = Dump(shaft) + Dump(plate);
  for (const Wish& wish : wishes) EXPECT_NE(0, Change({wish}));
  EXPECT_EQ(before, Dump(shaft) + Dump(plate));
}

// The area of a cylinder's face, by many small steps along its rims.
double PlainArea(const Patch& patch) {
  constexpr int kSteps = 4000;
  double sum = 0;
  for (const std::vector<Arc>& loop : patch.loops)
    for (const Arc& arc : loop) {
      Uv last = patch.surface->Nearest(arc.curve->Point(arc.within.low));
      for (int i = 1; i <= kSteps; ++i) {
        const Uv at = patch.surface->Nearest(arc.curve->Point(arc.within.At(1.0 * i / kSteps)));
        sum += (arc.forward == patch.forward ? -1 : 1) * std::remainder(at.u - last.u, kTurn) * (at.v + last.v) / 2;
        last = at;
      }
    }
  return As<Cylinder>(patch.surface)->radius * sum;
}

TEST_F(Piercing, AreasAreExactBesidePolesAndSharpTurns) {
  for (int i = 0; i < 10; ++i) {
    const int block = MakeBlock();
    const Transform turn = Transform::Rotation({}, Unit({std::sin(i), std::cos(2.0 * i), 0.3}), 0.4 * i);
    EXPECT_EQ(0, BX_BODY_transform_2(block, MakeMotion(turn), 1e-8, nullptr, nullptr, nullptr));
    EXPECT_TRUE(RoundEdges(block, {turn.Point({50, 0, 20}), turn.Point({0, 30, 20}), turn.Point({0, 0, 10})}, 4));
    EXPECT_NEAR(120000 - 168 * 4 * (4 - kPi) - 64 * (1 - kPi / 6), Volume(block), 1e-6) << i;
  }
  // The cone nearly touches the wall of the lower cylinder.
  const int shaft = MakeTurned({{5.05847, 0}, {5.05847, 30}, {8.02831, 34.75866}, {8.02831, 60}});
  ASSERT_EQ(0, Change({{FaceAt(shaft, {6.54339, 0, 32.37933}), Moved(3.77554, 3.11082, -0.534069)}}));
  const Patch wall = PatchOf(TheModel(), FaceAt(shaft, {-5.05847, 0, 5}));
  EXPECT_NEAR(PlainArea(wall), AreaOf(wall).amount, 1e-3);
}

}  // namespace
