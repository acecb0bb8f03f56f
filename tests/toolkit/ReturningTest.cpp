// What stood out over a side, or had cut it open, and comes to lie within it again.
#include "Changing.h"
#include "support/BoredBlock.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

// Faces are moved until they break through a side or run into it, then on or back again, and the
// body is measured against what it was before. Volume tells whether the shape is right; the count
// of faces and the lists of edges and vertices tell whether pieces were left over or names lost. A
// face is found by a point on it, so it is looked up while it still lies there, and its number is
// kept for later moves. The last test expects a refusal instead.
class Returning : public KernelTest {};

TEST_F(Returning, IsWholeAgain) {
  const auto drilled = [] { return MakePlate({.holes = {{20, 30, 5}}}); };
  const auto blind = [] { return MakeBored({{5, 0, 20}, {5, 0, 12}, {0, 0, 12}}); };
  // The floor is a cone here, from radius 5 at height 12 to its tip at height 9, so (2.5, 0, 10.5)
  // in the cases is halfway down it.
  const auto tipped = [] { return MakeBored({{5, 0, 20}, {5, 0, 12}, {0, 0, 9}}); };
  const auto square = [] { return MakePlate({.bosses = {{20, 30, 20, 20, 10}}}); };
  const auto round = [] { return MakePlate({.roundBosses = {{20, 30, 8, 10}}}); };
  const auto footed = [] {
    // This boss reaches from x = 30 to 70, and its foot on to 72. The case moves only the wall at
    // x = 70, by 1, which is less than the foot's radius of 2.
    const int body = MakePlate({.bosses = {{50, 30, 40, 24, 12}}});
    EXPECT_TRUE(RoundEdges(body, {{30, 30, 20}, {70, 30, 20}, {50, 18, 20}, {50, 42, 20}}, 2));
    return body;
  };
  // One point for each face that has to move. The hole has its axis at x = 20 and radius 5, hence
  // 25; the bosses need their top as well as their walls.
  const std::vector<Vec3> hole{{25, 30, 10}}, pin{{28, 30, 25}, {20, 30, 30}};
  const std::vector<Vec3> boss{{10, 30, 25}, {30, 30, 25}, {20, 20, 25}, {20, 40, 25}, {20, 30, 30}};
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;
    Vec3 out, back;
  } cases[] = {
      {"hole", drilled, hole, {-17, 0, 0}, {17, 0, 0}},
      {"hole that comes to touch the side", drilled, hole, {-17, 0, 0}, {2, 0, 0}},
      {"hole over a corner", drilled, hole, {-18, -28, 0}, {18, 28, 0}},
      {"blind hole", blind, {{5, 0, 15}, {0, 0, 12}}, {17, 0, 0}, {-17, 0, 0}},
      {"drilled hole", tipped, {{5, 0, 15}, {2.5, 0, 10.5}}, {17, 0, 0}, {-17, 0, 0}},
      {"counterbore", MakeCounterbored, {{58, 30, 17}, {55, 30, 5}, {56.5, 30, 14}}, {-47, 0, 0}, {47, 0, 0}},
      {"countersink", MakeCountersunk, {{55, 30, 9}, {56, 30, 19}}, {-44, 0, 0}, {44, 0, 0}},
      {"square boss", square, boss, {-15, 0, 0}, {15, 0, 0}},
      {"round boss", round, pin, {-15, 0, 0}, {15, 0, 0}},
      {"wall of a boss whose foot stays", footed, {{70, 30, 27}}, {1, 0, 0}, {-1, 0, 0}},
  };
  // An oblique axis, so that no direction of a turned body runs along x, y or z.
  const auto placed = Transform::Rotation({10, 20, 30}, Unit({1, -2, 3}), 0.7);
  for (const auto& c : cases)
    for (const bool isTurned : {false, true}) {
      const int body = c.make();
      std::vector<int> faces;
      // The points hold for the body as it was made, so this has to come before it is turned.
      for (const Vec3& p : c.faces) faces.push_back(FaceAt(body, p));
      const double volume = Volume(body);
      int count = 0, left = 0;
      EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, nullptr));
      if (isTurned) {
        ASSERT_EQ(0, BX_BODY_transform_2(body, MakeMotion(placed), 0, nullptr, nullptr, nullptr));
      }
      // The ways are given for the unturned body and turn with it. Each call builds new wishes
      // from the same face numbers, so the way back needs the faces to have kept them.
      const auto move = [&](const Vec3& way, int clashes) {
        const Vec3 w = isTurned ? placed.Vector(way) : way;
        std::vector<Wish> wishes;
        for (const int face : faces) wishes.push_back({face, Moved(w.x, w.y, w.z)});
        KYM_FACE_change_o_s options;
        options.distantClashes = clashes;
        return Change(wishes, nullptr, &options);
      };
      EXPECT_EQ(0, move(c.out, KYM::DistantClashes::Repair)) << c.what;
      // Nothing may need repair on the way back. The hole that touches the side goes from x = 20
      // to 3, where it is open, and then to 5, where it spans 0 to 10 and is whole again.
      EXPECT_EQ(0, move(c.back, KYM::DistantClashes::Refuse)) << c.what << isTurned;
      EXPECT_NEAR(volume, Volume(body), 1e-5) << c.what << isTurned;
      EXPECT_EQ(0, BX_BODY_ask_faces(body, &left, nullptr));
      EXPECT_EQ(count, left) << c.what << isTurned;
    }
}

// A pocket comes to cut the fillet of the front edge, which is off while that is worked out.
TEST_F(Returning, HasItsNamesBackWhereAFilletEnds) {
  const int body = MakePlate({.pockets = {{50, 30, 20, 20, 10}}});
  ASSERT_TRUE(RoundEdges(body, {{50, 0, 20}}, 3));
  // The middle of the fillet's arc lies this far, about 0.88, from both the front and the top.
  const double in = 3 * (1 - std::sqrt(0.5));
  std::vector<int> before, now;
  const auto list = [&](std::vector<int>& names) {
    // Three names at either end of the fillet: its arc and the two corners where that meets top
    // and front. The order is fixed, so the lists can be compared as they are.
    for (const double x : {0., 100.}) {
      names.push_back(EdgeAt(body, {x, in, 20 - in}));
      for (const Vec3& end : {Vec3{x, 3, 20}, {x, 0, 17}}) names.push_back(VertexAt(body, end));
    }
  };
  list(before);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  // The pocket's front wall goes from y = 20 to -10, past the front at y = 0, and so takes the
  // middle out of the fillet.
  ASSERT_EQ(0, Change(WithBlends(body, {FaceAt(body, {50, 20, 15}), Moved(0, -30, 0)}), nullptr, &options));
  EXPECT_NE(FaceAt(body, {1, in, 20 - in}), FaceAt(body, {99, in, 20 - in})) << "it is in two pieces";
  list(now);
  EXPECT_EQ(before, now);
}

// The side had been moved in to where the foot ends. Beyond that the foot would rise again, as far as it is round. The
// top goes on there, or begins anew where the rib has parted it.
TEST_F(Returning, ATopGoesOnWhereTheFootOfARibEnds) {
  const auto makeAcross = [] {
    // The rib ends at x = 35 and its foot of radius 2 at 37, which is where the side comes to from
    // 60 by -23. The same round would climb again up to x = 39, so the three distances end within
    // it, at its end and beyond.
    const int body = MakeProfile({{0, 0}, {60, 0}, {60, 20}, {35, 20}, {35, 35}, {25, 35}, {25, 20}, {0, 20}});
    RoundEdges(body, {{35, 30, 20}}, 2);
    return body;
  };
  for (const bool isAcross : {false, true}) {
    for (const double by : {0.5, 2.0, 5.0}) {
      const int body = isAcross ? makeAcross() : MakeRibbedPlate(1).body, side = FaceAt(body, {60, 30, 10});
      ASSERT_EQ(0, Change({{side, Moved(-23, 0, 0)}}));
      const double volume = Volume(body);
      EXPECT_EQ(0, Change({{side, isAcross ? Offset(by) : Moved(by, 0, 0)}})) << by;
      // Only a slab of 60 by 20 may be added, such as 600 for 0.5. A foot that rose again would
      // add more.
      EXPECT_NEAR(1200 * by, Volume(body) - volume, 1e-6) << isAcross << by;
    }
  }
}

// A half round sheet with a wall on either side, which it leaves.
TEST_F(Returning, IsNoHoleWhereASheetEnds) {
  const Vec3 up{0, 0, 10};
  // It starts at (50, 0), passes (70, 20) at a quarter turn and ends at (50, 40), where the second
  // wall begins.
  const CurvePtr low = MakeCircle(Frame(Vec3{50, 20, 0}, {0, 0, 1}, {0, -1, 0}), 20);
  const CurvePtr high = low->Transformed(Transform::Translation(up));
  NetBuilder builder(BX::BodyType::Sheet);
  const auto wall = [&](double y, double from, double to) {
    const Vec3 a{from, y, 0}, b{to, y, 0};
    builder.Face(MakePlane(Frame(a, {0, y > 0 ? 1.0 : -1.0, 0})), true,
                 {{builder.Straight(a, b), builder.Straight(b, b + up), builder.Straight(b + up, a + up),
                   builder.Straight(a + up, a)}});
  };
  wall(0, 0, 50);
  wall(40, 50, 0);
  builder.Face(MakeCylinder(Frame(Vec3{50, 20, 0}, {0, 0, 1}), 20), true,
               {{builder.Along(low, {0, kPi}), builder.Straight({50, 40, 0}, {50, 40, 10}),
                 builder.Along(high, {0, kPi}, false), builder.Straight({50, 0, 10}, {50, 0, 0})}});
  const int round = FaceAt(builder.Commit(), {70, 20, 5});
  // With radius 17 the round would reach only from y = 3 to 37 and lose both walls, so the change
  // must fail.
  EXPECT_NE(0, Change({{round, Offset(-3)}}));
}

}  // namespace
