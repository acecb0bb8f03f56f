/*
 * Changes and deletes faces of solids in ways that make other faces vanish, merge or turn round,
 * and compares volumes and, in many tests, face counts with the result due. That result is either
 * worked out by hand, often in a table of rows run by one shared checker, or taken from a second
 * body built directly in its final form. Faces are picked by points on the body as it is before
 * the change, so they have to be looked up first. A refused change must leave the body as it was,
 * which is tested by its volume or by comparing dumps.
 */
#include "Changing.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

class SoundChange : public KernelTest {};

// The volume of a cylinder. The name hides the kernel's type within this namespace, which is why
// that one is written with its namespace further down.
double Cylinder(double radius, double height) { return kPi * radius * radius * height; }

// A change of one face either gives the body worked out by hand or is refused.
struct Row {
  const char* what;
  std::function<int()> make;
  // A point on the face as it lies before the change.
  Vec3 face;
  KYM_FACE_change_s change;
  int code;
  // After a refusal this and the number of faces are those of the body as it was made.
  double volume;
  int faces;
};

void Check(const std::vector<Row>& rows) {
  for (const Row& row : rows) {
    // The face is looked up before the change, as the point need not lie on it afterwards.
    const int body = row.make(), face = FaceAt(body, row.face);
    const std::string before = Dump(body);
    EXPECT_EQ(row.code, Change({{face, row.change}})) << row.what;
    EXPECT_NEAR(row.volume, Volume(body), 1e-5) << row.what;
    EXPECT_EQ(row.faces, CountFaces(body)) << row.what;
    // Equal volume and face count would not show a face that was shifted and put back wrongly, so
    // a refused body is compared as a whole.
    if (row.code != 0) {
      EXPECT_EQ(before, Dump(body)) << row.what;
    }
  }
}

TEST_F(SoundChange, RefusesToDeleteWhatBoundsTheRest) {
  // Top and bottom are parallel, so without the sides they never meet, however far they are
  // extended. The hole's wall joins them but bounds nothing on the outside.
  const auto plate = [] { return MakePlate({.holes = {{30, 30, 5}}}); };
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;
  } cases[] = {
      {"sides of a plate with a boss",
       [] {
         return MakePlate({.roundBosses = {{30, 30, 5, 10}}});
       },
       {{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}}},
      {"sides of a plate with a hole", plate, {{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}}},
      {"sides and top", plate, {{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {5, 5, 20}}},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    const std::string before = Dump(body);
    std::vector<int> faces;
    for (const Vec3& p : c.faces) faces.push_back(FaceAt(body, p));
    EXPECT_EQ(KYM::Error::CannotHeal, KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, nullptr))
        << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

// Without what bounded it, a shoulder becomes the end of what stands on it.
TEST_F(SoundChange, KeepsWhatStoodOnTheDeleted) {
  const struct {
    const char* what;
    // A body can stand here instead of a maker, because each row is used once and the deletion may
    // change it.
    int body;
    std::vector<Vec3> faces;
    double volume;
    int left;
  } cases[] = {
      {"shaft without its head", MakeShaft({20, 15}), {{20, 0, 20}, {0, 0, 0}}, Cylinder(15, 40), 3},
      {"shaft without the wall of its head", MakeShaft({20, 15}), {{20, 0, 20}}, Cylinder(15, 40), 3},
      {"bosses without their plate",
       MakePlate({.roundBosses = {{80, 30, 5, 10}}, .bosses = {{50, 30, 20, 20, 10}}}),
       {{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {50, 30, 0}},
       4000 + Cylinder(5, 10),
       9},
      {"boss without its plate",
       MakePlate({.bosses = {{50, 30, 20, 20, 10}}}),
       {{0, 30, 10}, {100, 30, 10}, {50, 0, 10}, {50, 60, 10}, {50, 30, 0}},
       4000,
       6},
  };
  for (const auto& c : cases) {
    std::vector<int> faces;
    // All faces are found before any goes. In the second row the end of the head is not named, yet
    // three faces are to be left, so it has to go along with the wall. In the third the two bosses
    // become separate pieces, with six faces and three.
    for (const Vec3& p : c.faces) faces.push_back(FaceAt(c.body, p));
    EXPECT_EQ(0, KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, nullptr)) << c.what;
    EXPECT_NEAR(c.volume, Volume(c.body), 1e-5) << c.what;
    EXPECT_EQ(c.left, CountFaces(c.body)) << c.what;
  }
}

TEST_F(SoundChange, TurnsShouldersOfShafts) {
  // Each section is 40 long, so the shoulders are at 40 and 80. Three walls, two shoulders and two
  // ends make seven faces.
  const auto shaft = [] { return MakeShaft({20, 15, 10}); };
  const auto neck = [] { return MakeShaft({20, 10, 15}); };
  const auto collar = [] { return MakeShaft({10, 15, 12}); };
  const auto volume = [](double a, double b, double c) { return Cylinder(a, 40) + Cylinder(b, 40) + Cylinder(c, 40); };
  const auto coned = [] { return MakeTurned({{20, 0}, {20, 30}, {15, 35}, {15, 60}}); };
  const auto chamfered = [] { return MakeTurned({{20, 0}, {20, 40}, {15, 40}, {15, 77}, {12, 80}}); };
  const Vec3 low{20, 0, 20}, middle{15, 0, 60}, high{10, 0, 100};
  // Where two neighbours get the same radius their walls become one and the shoulder between them
  // goes, which leaves five faces. An end moved by -60 goes from 120 to 60, which is 20 below the
  // shoulder at 80: the thin section turns into a hole of radius 10 and depth 20. Offset(-5)
  // brings the chamfered shaft to radius 10, less than the 12 at which its chamfer ends, so the
  // chamfer goes too.
  Check({
      {"groove", shaft, middle, Offset(-6), 0, volume(20, 9, 10), 7},
      {"collar", shaft, middle, Offset(7), 0, volume(20, 22, 10), 7},
      {"middle as the end", shaft, middle, Offset(-5), 0, volume(20, 10, 10), 5},
      {"middle as the foot", shaft, middle, Offset(5), 0, volume(20, 20, 10), 5},
      {"foot within the middle", shaft, low, Offset(-8), 0, volume(12, 15, 10), 7},
      {"foot within all", shaft, low, Offset(-12), 0, volume(8, 15, 10), 7},
      {"end beyond all", shaft, high, Offset(15), 0, volume(20, 15, 25), 7},
      {"neck filled", neck, {10, 0, 60}, Offset(8), 0, volume(20, 18, 15), 7},
      {"end sunk into the middle", shaft, {0, 0, 120}, Offset(-60), 0, volume(20, 15, 0) - Cylinder(10, 20), 7},
      {"foot cut off past a cone", coned, {0, 0, 0}, Offset(-40), 0, Cylinder(15, 20), 3},
      {"shaft thinner than its chamfered end", chamfered, middle, Offset(-5), 0, volume(20, 10, 0), 5},
      {"neck a collar", neck, {10, 0, 60}, Offset(12), 0, volume(20, 22, 15), 7},
      {"collar level with one side and below the other", collar, {15, 0, 60}, Offset(-5), 0, volume(10, 10, 12), 5},
  });
}

// Where the sides of a groove or a collar meet, what is between them goes too.
TEST_F(SoundChange, ClosesGroovesAndCollars) {
  const auto groove = [] { return MakeShaft({20, 10, 20}); };
  const auto collar = [] { return MakeShaft({10, 20, 10}); };
  std::vector<Row> rows;
  // The shoulder at 40 meets the one at 80 after 40 and has passed it by 15 after 55. Both must
  // give the same plain shaft. From 80 the same ways lead to the end at 120 and beyond it.
  for (const double way : {40.0, 55.0}) {
    rows.push_back({"groove", groove, {15, 0, 40}, Moved(0, 0, way), 0, Cylinder(20, 120), 3});
    rows.push_back({"collar", collar, {15, 0, 40}, Moved(0, 0, way), 0, Cylinder(10, 120), 3});
    rows.push_back(
        {"groove up to the end", groove, {15, 0, 80}, Moved(0, 0, way), 0, Cylinder(20, 40) + Cylinder(10, 80), 5});
  }
  Check(rows);
}

// Its top cuts into the round foot, until nothing is left; it takes the place of the plate's top neither then nor
// later.
TEST_F(SoundChange, LowersABossIntoItsFoot) {
  const auto boss = [] {
    const int body = MakePlate({.roundBosses = {{50, 30, 8, 15}}});
    EXPECT_TRUE(RoundEdges(body, {{58, 30, 20}}, 3));
    return body;
  };
  // From the plate up to a height below 3, where the foot ends.
  const auto foot = [](double height) {
    // At a distance u below the foot's upper end its radius is 11 - sqrt(9 - u * u), so 8 at u = 0
    // and 11 at u = 3. This is the integral of its square, which is 130 - u * u - 22 * sqrt(9 - u
    // * u).
    const auto below = [](double u) {
      return 130 * u - u * u * u / 3 - 11 * (u * std::sqrt(9 - u * u) + 9 * std::asin(u / 3));
    };
    // Height is counted from the plate and u from the upper end, so a foot cut at height 2 runs
    // from u = 3 down to u = 1.
    return kPi * (below(3) - below(3 - height));
  };
  const Vec3 top{50, 30, 35};
  // The top starts 15 above the plate. After 11 it is 4 above, with the foot and 1 of the wall
  // left; after 13 it is within the foot and the wall has gone, which leaves one face fewer.
  Check({
      {"above the foot", boss, top, Moved(0, 0, -11), 0, 120000 + foot(3) + Cylinder(8, 1), 9},
      {"within the foot", boss, top, Moved(0, 0, -13), 0, 120000 + foot(2), 8},
      {"level", boss, top, Moved(0, 0, -15), 0, 120000, 6},
      {"below the plate", boss, top, Moved(0, 0, -16), KYM::Error::Clash, 120000 + foot(3) + Cylinder(8, 12), 9},
  });
}

// A plate is not cut off from below by what stands on it, and does not close over a boss that was pushed through it.
TEST_F(SoundChange, PushesNothingOutOfAPlate) {
  const auto boss = [] { return MakePlate({.roundBosses = {{50, 30, 8, 15}}}); };
  const auto disc = [] { return MakeTurned({{50, 0}, {50, 20}, {8, 20}, {8, 35}}); };
  const auto with = [](double width, double depth) {  // at a corner of the plate
    // The block stands at the origin's corner, so its outer sides are level with the plate's and
    // merge with them. That is why a boss there adds just three faces.
    return [=] {
      const int body = MakePlate({});
      KYM_BODY_paste_o_s join;
      join.type = KYM::PasteType::Add;
      EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(width, depth, 15), MakeMotion(Transform::Translation({0, 0, 20})),
                                  &join, nullptr));
      return body;
    };
  };
  const auto button = [] { return MakeTurned({{50, 0}, {50, 20}, {4, 20}, {4, 25}, {8, 25}, {8, 35}}); };
  const Vec3 end{0, 0, 35}, top{20, 0, 20};
  const double plate = 120000 + Cylinder(8, 15), round = Cylinder(50, 20) + Cylinder(8, 15);
  // A plate that sinks to its bottom would leave a boss with nothing to stand on or to hang from,
  // so that is refused. The tread is different: the step reaches across the whole plate and is a
  // sound body without the rest, 30 x 60 x 35 = 63000. A boss may sink into its disc, where 35 -
  // 25 = 10 leaves a pocket 10 deep, but not come out below.
  Check({
      {"top of a plate at its bottom", boss, {20, 30, 20}, Moved(0, 0, -20), KYM::Error::Clash, plate, 8},
      {"top of a plate below its bottom", boss, {20, 30, 20}, Moved(0, 0, -25), KYM::Error::Clash, plate, 8},
      {"top beside a boss at its rim", with(30, 20), {90, 30, 20}, Moved(0, 0, -20), KYM::Error::Clash, 129000, 9},
      {"tread of a step", with(30, 60), {90, 30, 20}, Moved(0, 0, -20), 0, 63000, 6},
      {"top of a disc at its bottom", disc, top, Moved(0, 0, -20), KYM::Error::Clash, round, 5},
      {"top of a disc with a button at its bottom", button, top, Moved(0, 0, -20), KYM::Error::Clash,
       Cylinder(50, 20) + Cylinder(4, 5) + Cylinder(8, 10), 7},
      {"boss within a disc", disc, end, Moved(0, 0, -25), 0, Cylinder(50, 20) - Cylinder(8, 10), 5},
      {"boss through a disc", disc, end, Moved(0, 0, -40), KYM::Error::Clash, round, 5},
  });
}

// Whichever way it looks: the end of a shaft takes all along that it passes.
TEST_F(SoundChange, CutsAKeywayOffWithTheEndOfItsShaft) {
  for (const double turn : {0.0, 1.2, 2.5, 4.0}) {
    // The tool cuts in from the wall between z = 2 and 5.5. The end goes up to 7, past all of the
    // keyway, so a plain cylinder of 30 - 7 = 23 must be left. The turn changes where the keyway
    // lies about the axis.
    const int body = MakeTurned({{10, 0}, {10, 30}}), tool = MakeBlock(4, 10, 3.5);
    const Transform place = Transform::Translation({-2, 4, 2}).Then(Transform::Rotation({}, {0, 0, 1}, turn));
    KYM_BODY_paste_o_s cut;
    cut.type = KYM::PasteType::Subtract;
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(place), &cut, nullptr));
    EXPECT_EQ(0, Change({{FaceAt(body, {0, 0, 0}), Moved(0, 0, 7)}})) << turn;
    EXPECT_NEAR(Cylinder(10, 23), Volume(body), 1e-5) << turn;
  }
}

// A boss that lies over part of a hole is its wall there, which cannot turn round with the rest.
TEST_F(SoundChange, PushesNoBossThroughThePlateBesideAHole) {
  // The boss reaches from x = 49 to 65 and the hole from 45 to 55, so the boss fills part of the
  // hole from the bottom up. The two ways bring its top level with the plate's bottom and 5 beyond
  // it.
  const int body = MakePlate({.holes = {{50, 30, 5}}}), boss = MakeCylinder(8, 35);
  KYM_BODY_paste_o_s join;
  join.type = KYM::PasteType::Add;
  ASSERT_EQ(0, KYM_BODY_paste(body, boss, MakeMotion(Transform::Translation({57, 30, 0})), &join, nullptr));
  const std::string before = Dump(body);
  for (const double way : {-35.0, -40.0}) {
    EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {60, 30, 35}), Moved(0, 0, way)}})) << way;
    EXPECT_EQ(before, Dump(body)) << way;
  }
}

TEST_F(SoundChange, KeepsBothPartsOfABore) {
  // Takes the radii below and above the floor and the floor's height. It holds for floors within
  // the plate; the row with the floor above it adds a collar by hand.
  const auto volume = [](double below, double above, double floor) {
    return 120000 - Cylinder(below, floor) - Cylinder(above, 20 - floor);
  };
  const Vec3 upper{58, 30, 17}, lower{55, 30, 5}, floor{56.5, 30, 14};
  // A positive offset moves a hole's wall into the hole, so Offset(4) makes the upper radius 8 - 4
  // = 4 and Offset(-4) the lower one 5 + 4 = 9. The floor starts at 14: 17 lower it is out of the
  // plate and one bore of radius 8 is left, 9 higher it stands 3 above the plate as the end of a
  // collar round the narrow bore.
  Check({
      {"upper part narrower than the lower", MakeCounterbored, upper, Offset(4), 0, volume(5, 4, 14), 9},
      {"lower part wider than the upper", MakeCounterbored, lower, Offset(-4), 0, volume(9, 8, 14), 9},
      {"lower part closed", MakeCounterbored, lower, Offset(5), 0, volume(0, 8, 14), 8},
      {"floor below the plate", MakeCounterbored, floor, Moved(0, 0, -17), 0, volume(8, 8, 14), 7},
      {"floor above the plate", MakeCounterbored, floor, Moved(0, 0, 9), 0,
       volume(5, 5, 20) + Cylinder(8, 3) - Cylinder(5, 3), 9},
      {"upper part aside", MakeCounterbored, upper, Moved(2, 0, 0), 0, volume(5, 8, 14), 9},
      {"upper part beside the lower", MakeCounterbored, upper, Moved(20, 0, 0), KYM::Error::Clash, volume(5, 8, 14), 9},
  });
}

TEST_F(SoundChange, MovesACountersinkOutOfItsPlate) {
  const Vec3 cone{56, 30, 19}, top{1, 1, 20};
  // The cone starts at z = 18 with the hole's radius of 5 and widens by 1 for each 1 of height.
  // Raised by 1 it reaches 6 at the top; raised by 2 it starts at the top, so nothing of it is
  // left. A top lowered to 17 lies below its start and has the same effect.
  Check({
      {"partly", MakeCountersunk, cone, Moved(0, 0, 1), 0, 120000 - Cylinder(5, 19) - Frustum(5, 6, 1), 8},
      {"level", MakeCountersunk, cone, Moved(0, 0, 2), 0, 120000 - Cylinder(5, 20), 7},
      {"and beyond", MakeCountersunk, cone, Moved(0, 0, 3), 0, 120000 - Cylinder(5, 20), 7},
      {"top below it", MakeCountersunk, top, Moved(0, 0, -3), 0, 6000 * 17 - Cylinder(5, 17), 7},
  });
}

// Its inner rim has become the outer one.
TEST_F(SoundChange, TellsWhereATurnedShoulderReaches) {
  const int shaft = MakeShaft({20, 15, 10});
  ASSERT_EQ(0, Change({{FaceAt(shaft, {10, 0, 100}), Offset(20)}}));
  BX_BOX_s box;
  // The shoulder at 80 lay between radius 10 and 15. With the upper section at 30 it lies between
  // 15 and 30, and its box must follow the new outer rim.
  EXPECT_EQ(0, BX_TOPOL_find_box(FaceAt(shaft, {20, 0, 80}), &box));
  EXPECT_NEAR(30, box.high.coord[0], 1e-6);
}

// A round boss on a level face.
void AddPin(int body, const Vec3& at, double radius, double height) {
  const int floor = FaceAt(body, at);
  // Just the floor is read. The rest of the body is untouched, as the pin meets it in no other
  // face.
  Net net = ReadNet(std::span(&floor, 1));
  const Vec3 up{0, 0, 1}, above = at + height * up;
  for (const Vec3& centre : {at, above})
    net.edges.push_back({.curve = MakeCircle(Frame(centre, up), radius), .t0 = 0, .t1 = kTurn});
  // The circles were added last, the foot's before the head's, so their places follow from the
  // number of edges.
  const int foot = static_cast<int>(net.edges.size()) - 2, head = foot + 1;
  // Each circle is used by two faces in opposite senses: the foot's by the floor and the wall, the
  // head's by the wall and the top. For the floor it is one more loop, about the part that the pin
  // now covers.
  net.faces[0].loops.push_back({.fins = {{foot, false}}});
  net.faces.push_back(
      {.surface = MakeCylinder(Frame(at, up), radius), .loops = {{.fins = {{foot, true}}}, {.fins = {{head, false}}}}});
  net.faces.push_back({.surface = MakePlane(Frame(above, up)), .loops = {{.fins = {{head, true}}}}});
  EXPECT_TRUE(CommitNet(net));
}

TEST_F(SoundChange, RaisesTheFloorOfAPocketAboveItsPlate) {
  const auto pinned = [](double height) {
    return [height] {
      const int body = MakePlate({.pockets = {{50, 30, 40, 30, 10}}});
      AddPin(body, {50, 30, 10}, 5, height);
      return body;
    };
  };
  const auto plain = [] { return MakePlate({.pockets = {{50, 30, 40, 30, 10}}}); };
  const Vec3 floor{35, 20, 10};
  // The floor starts at z = 10. Raised by 15 it is 5 above the plate, and what was a pocket stands
  // out as a block of 40 x 30 x 5 = 6000. A pin of 25 ends at 35 and still shows by 10; one of 12
  // ends at 22 and is swallowed. Raised by 10 the floor is level with the plate and merges with
  // it, so only the pin's two faces are added to six.
  Check({
      {"without a pin", plain, floor, Moved(0, 0, 15), 0, 120000 + 6000, 11},
      {"pin above the new floor", pinned(25), floor, Moved(0, 0, 15), 0, 120000 + 6000 + Cylinder(5, 10), 13},
      {"pin below the new floor", pinned(12), floor, Moved(0, 0, 15), 0, 120000 + 6000, 11},
      {"pin within the pocket", pinned(5), floor, Moved(0, 0, 15), 0, 120000 + 6000, 11},
      {"pin and plate level", pinned(25), floor, Moved(0, 0, 10), 0, 120000 + Cylinder(5, 15), 8},
  });
}

// The end of a cut comes to run on under a step, a slope or a cone, and takes away what stands there. It comes out as
// if it had been cut so.
TEST_F(SoundChange, RunsOnPastTheEndsOfItsNeighbours) {
  struct Cut {
    std::function<int()> make;
    Vec3 low, high;
    // Makes the body afresh and cuts the box out of it, shifted by a way. No shift gives the body
    // to be changed, and the shift of the case gives the one it must become.
    int Make(const Vec3& way) const {
      const int body = make(), tool = MakeBlock(high.x - low.x, high.y - low.y, high.z - low.z);
      KYM_BODY_paste_o_s options;
      options.type = KYM::PasteType::Subtract;
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation(low + way)), &options, nullptr));
      return body;
    }
  };
  const auto stair = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {50, 20}, {50, 40}, {0, 40}}); };
  const auto slope = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {50, 35}, {0, 50}}); };
  const auto shaft = [] { return MakeTurned({{20, 0}, {20, 50}, {15, 55}, {15, 80}}); };
  // The boxes reach well past the body wherever they are open, so that they still do after the
  // shift. The step is at x = 50: the notch's end at 60 comes level with it after 10 and is under
  // it after 20. The shaft's cone lies between 50 and 55: from 60 the flat ends within it after 6,
  // at 54, and past it after 12, at 48.
  const Cut notch{stair, {60, -5, -5}, {160, 10, 100}}, slot{stair, {60, 20, 8}, {160, 30, 100}},
      aslant{slope, {60, -5, -5}, {160, 10, 100}}, flat{shaft, {-30, 11, 60}, {30, 40, 160}};
  const struct {
    const char* what;
    Cut cut;
    Vec3 end, way;
  } cases[] = {
      {"level with a step", notch, {60, 5, 10}, {-10, 0, 0}},
      {"under a step", notch, {60, 5, 10}, {-20, 0, 0}},
      {"slot that parts a step", slot, {60, 25, 15}, {-20, 0, 0}},
      {"into a slope", aslant, {60, 5, 10}, {-30, 0, 0}},
      {"into a cone", flat, {0, 13, 60}, {0, 0, -6}},
      {"past a cone", flat, {0, 13, 60}, {0, 0, -12}},
  };
  for (const auto& c : cases)
    for (const int distant : {KYM::DistantClashes::Refuse, KYM::DistantClashes::Repair}) {
      const int body = c.cut.Make({}), wanted = c.cut.Make(c.way);
      KYM_FACE_change_o_s options;
      options.distantClashes = distant;
      EXPECT_EQ(0, Change({{FaceAt(body, c.end), Moved(c.way.x, c.way.y, c.way.z)}}, nullptr, &options)) << c.what;
      EXPECT_NEAR(Volume(wanted), Volume(body), 1e-5) << c.what;
      EXPECT_EQ(CountFaces(wanted), CountFaces(body)) << c.what;
    }
}

// What a ball, a ring or a hole runs into may part or go when one of them changes. Then the part comes out as if it had
// been built so, or the change is refused.
TEST_F(SoundChange, LetsRoundFeaturesRunIntoOthers) {
  struct Feature {
    int type;
    std::function<int()> make;
    // The type and place are not used for the first feature of a list, which is the body that the
    // others are pasted to.
    Transform at;
  };
  const auto add = KYM::PasteType::Add, subtract = KYM::PasteType::Subtract;
  const Frame upright({}, Vec3{0, 0, 1});
  const auto closed = [](const SurfacePtr& surface) {
    return [surface] {
      NetBuilder builder(BX::BodyType::Solid);
      builder.Face(surface, true, {});
      return builder.Commit();
    };
  };
  const auto ball = [&](double radius) { return closed(MakeSphere(upright, radius)); };
  const auto ring = [&](double major, double minor) { return closed(MakeTorus(upright, major, minor)); };
  const auto pin = [](double radius, double height) { return [=] { return MakeCylinder(radius, height); }; };
  const auto block = [](double x, double y, double z) { return [=] { return MakeBlock(x, y, z); }; };
  const auto at = [](double x, double y, double z) { return Transform::Translation({x, y, z}); };
  const auto lying = Transform::Rotation({}, {1, 0, 0}, -kPi / 2);  // along y
  const auto build = [](const std::vector<Feature>& features) {
    // A list needs at least one feature. The order counts: what is added after a cut may fill it
    // again.
    const int body = features[0].make();
    for (const Feature& feature : std::span(features).subspan(1)) {
      KYM_BODY_paste_o_s options;
      options.type = feature.type;
      EXPECT_EQ(0, KYM_BODY_paste(body, feature.make(), MakeMotion(feature.at), &options, nullptr));
    }
    return body;
  };
  const Feature plate{add, block(80, 60, 30), {}}, thick{add, block(80, 60, 40), {}}, shaft{add, pin(23, 60), {}};
  const Feature drill{subtract, pin(4, 50), at(52, 24, -10)}, flat{subtract, block(40, 100, 50), at(12, -50, 5)};
  const Feature across{subtract, pin(11, 100), lying.Then(at(44, -20, 16))};
  // Blind drills with a slanted rim at the end.
  const auto tipped = [](double radius) {
    // The slant takes 0.6 of the radius off over a length of 0.6 of the radius, and a flat end is
    // left. A radius of 9.6 gives a flat end of radius 3.84 at 105.76.
    return [=] { return MakeTurned({{radius, 0}, {radius, 100}, {0.4 * radius, 100 + 0.6 * radius}}); };
  };
  // Turns the axis to point down, with 0.3 along x for each 1 of depth.
  const auto slanted = Transform::Rotation({}, {0, 1, 0}, kPi - std::atan(0.3));
  // The shift along its own axis comes first, so the turn is about a point 89 along the drill, and
  // that point ends at (34, 26, 20). The drill's faces are picked further down by points in its
  // own frame: flat end, slant and wall.
  const auto first = Transform::Translation({0, 0, -89}).Then(slanted).Then(at(34, 26, 20));
  const auto along = Transform::Rotation({}, {0, 1, 0}, kPi / 2);  // x
  const Feature through{subtract, pin(7.75, 200),
                        Transform::Translation({0, 0, -100}).Then(slanted).Then(at(32, 37, 21))};
  const Feature wide{subtract, pin(11, 200), along.Then(at(-50, 32, 22))};
  const Feature second{subtract, tipped(7.5), Transform::Translation({0, 0, -88}).Then(slanted).Then(at(40, 27, 15))};
  const struct {
    const char* what;
    std::vector<Feature> before, after;
    std::vector<Vec3> faces;
    KYM_FACE_change_s change;
    bool isParted;  // round faces are in halves
    int code;
  } cases[] = {
      {"ball pocket that comes to hold all of a drill's mouth",
       {plate, {subtract, ball(11), at(54, 31, 31)}, drill},
       {plate, {subtract, ball(19), at(54, 31, 31)}, drill},
       {Vec3{54, 31, 20}},
       Offset(-8),
       false,
       KYM::Error::Clash},
      {"shaft past the middle of its groove",
       {shaft, {subtract, ring(25, 3.5), at(0, 0, 12)}},
       {{add, pin(28, 60), {}}, {subtract, ring(25, 3.5), at(0, 0, 12)}},
       {Vec3{0, 23, 40}},
       Offset(5),
       true,
       0},
      {"collar aside",
       {shaft, {add, ring(25, 4.8), at(0, 0, 22)}},
       {shaft, {add, ring(25, 4.8), at(10, 0, 22)}},
       {Vec3{0, 29.8, 22}},
       Moved(10, 0, 0),
       true,
       KYM::Error::Clash},
      {"groove that comes to part a flat",
       {{add, pin(16, 60), {}}, {subtract, ring(16, 3), at(0, 0, 20)}, flat},
       {{add, pin(16, 60), {}}, {subtract, ring(16, 11), at(0, 0, 20)}, flat},
       {Vec3{-13, 0, 20}},
       Offset(-8),
       false,
       0},
      {"hole that comes to lie within another one across",
       {thick, across, {subtract, pin(7.1, 60), at(48, 28, -10)}},
       {thick, across, {subtract, pin(7.1, 60), at(44, 28, -10)}},
       {Vec3{40.9, 28, 39}},
       Moved(-4, 0, 0),
       false,
       0},
      {"drill that comes partly free of another one",
       {thick, {subtract, tipped(9.6), first}, second},
       {thick, {subtract, tipped(9.6), first.Then(at(-10, 0, 0))}, second},
       {first.Point({3.5, 0, 105.76}), first.Point({6.72, 0, 102.88}), first.Point({9.6, 0, 90})},
       Moved(-10, 0, 0),
       false,
       0},
      {"drill that had a little of its end below a hole across",
       {thick, wide, {subtract, pin(7, 50), at(46, 31, 14)}},
       {thick, wide, {subtract, pin(7, 50), at(57, 34, 14)}},
       {{39, 31, 38}, {46, 24.2, 14}},
       Moved(11, 3, 0),
       false,
       0},
      {"drill whose end comes to lie within a slanted hole",
       {thick, {subtract, tipped(4.5), lying.Then(at(40, -68, 24))}, through},
       {thick, {subtract, tipped(4.5), lying.Then(at(32, -68, 24))}, through},
       {{35.5, 10, 24}, {43.15, 33.35, 24}, {40.5, 34.7, 24}},
       Moved(-8, 0, 0),
       false,
       0},
      {"drill that keeps only its tip beyond a hole",
       {thick,
        {subtract, tipped(3.7), along.Then(at(-45, 34, 17))},
        {subtract, tipped(8), lying.Then(at(43, -57, 16))}},
       {thick,
        {subtract, tipped(3.7), along.Then(at(-51, 32, 17))},
        {subtract, tipped(8), lying.Then(at(43, -57, 16))}},
       {{10, 34, 20.7}, {56.11, 34, 19.59}, {57.22, 34, 17}},
       Moved(-6, -2, 0),
       false,
       0},
      {"flattened knob that would close above its plate",
       {plate, {add, ball(8), at(40, 30, 34)}, {subtract, block(20, 20, 10), at(30, 20, 39)}},
       {},
       {Vec3{48, 30, 34}},
       Moved(0, 0, 9),
       false,
       KYM::Error::CannotRebuild},
  };
  for (const auto& c : cases) {
    const int body = build(c.before);
    // The surfaces are noted before the faces are parted, since a point then finds just one of the
    // halves.
    std::vector<SurfacePtr> surfaces;
    for (const Vec3& p : c.faces) surfaces.push_back(ReadNet(std::vector<int>{FaceAt(body, p)}).faces[0].surface);
    if (c.isParted) InHalves(body);
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    std::vector<Wish> wishes;
    // Other features may have cut a wall into several faces. Each face that lies on a noted
    // surface, whichever way it looks, gets the same change, so that no piece of the wall stays
    // behind.
    for (const Net::Face& each : ReadNet(std::span(faces, count)).faces)
      if (std::ranges::any_of(surfaces,
                              [&](const SurfacePtr& own) { return Coincident(*each.surface, *own) != Facing::No; }))
        wishes.push_back({each.tag, c.change});
    BX_MEMORY_free(faces);
    const double volume = Volume(body);
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    EXPECT_EQ(c.code, Change(wishes, nullptr, &options)) << c.what;
    // The second body is built only where the change must succeed. That is why the refused knob
    // can go without one: an empty list has no first feature to start from.
    EXPECT_NEAR(c.code ? volume : Volume(build(c.after)), Volume(body), 1e-3) << c.what;
  }
}

// Of drillings that run through each other one changes: all come out as if the part had been drilled so. Where one had
// ended unseen within others nothing tells how deep it is.
TEST_F(SoundChange, DrillsAnewWhatRunsThroughEachOther) {
  struct Drilling {
    Vec3 from, to;
    double radius;
  };
  const auto drilled = [](const std::vector<Drilling>& drillings) {
    const int body = MakeBlock(80, 60, 40);
    for (const auto& [from, to, radius] : drillings) {
      // The drillings have to run along an axis of the block. The cylinder is made along z, so it
      // is turned by a quarter about y or x, left as it is, or turned over, and then moved to
      // where the drilling begins.
      const Vec3 way = Unit(to - from);
      const Transform turn = way.x ? Transform::Rotation({}, {0, 1, 0}, way.x * kPi / 2)
                                   : Transform::Rotation({}, {1, 0, 0},
                                                         way.y       ? -way.y * kPi / 2
                                                         : way.z > 0 ? 0
                                                                     : kPi);
      KYM_BODY_paste_o_s options;
      options.type = KYM::PasteType::Subtract;
      EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(radius, Distance(from, to)),
                                  MakeMotion(turn.Then(Transform::Translation(from))), &options, nullptr));
    }
    return body;
  };
  // The one called unseen ends at y = 32, in the wide one of radius 5 about (40, 30). The farthest
  // point of its end is 4 across and 2 along from that axis, about 4.47, so its end left no face.
  // The one at the shoulder reaches from z = 14 to 22 and parts the ledge at 20; moved down by 9
  // it ends at 13, and the ledge must be whole again.
  const Drilling upright{{40, 30.5, -5}, {40, 30.5, 45}, 4}, along{{-5, 30, 23.5}, {85, 30, 23.5}, 5},
      blind{{42.5, 65, 25}, {42.5, 28, 25}, 4}, beside{{-5, 37, 23.5}, {37, 37, 23.5}, 5},
      wide{{40, 30, 15}, {40, 30, 50}, 5}, toWide{{-5, 30, 20}, {42, 30, 20}, 4}, unseen{{40, -5, 20}, {40, 32, 20}, 4},
      deep{{40, 30, 10}, {40, 30, 50}, 5}, shoulder{{40, 30, 20}, {40, 30, 50}, 6.5},
      atShoulder{{-5, 30, 18}, {85, 30, 18}, 4};
  const auto moved = [](Drilling drilling, const Vec3& by) {
    drilling.from += by, drilling.to += by;
    return drilling;
  };
  const struct {
    const char* what;
    std::vector<Drilling> before, after;
    Vec3 way;  // of the last one; none: it goes
    int code;
  } cases[] = {
      {"drill beside the end of another one",
       {along, blind, upright},
       {along, blind, moved(upright, {1, 0, 0})},
       {1, 0, 0},
       0},
      {"blind one away", {upright, along, blind}, {upright, along, moved(blind, {16, 0, 0})}, {16, 0, 0}, 0},
      {"blind one that goes", {upright, along, blind}, {upright, along}, {}, 0},
      {"one that goes beside another one", {upright, along, beside}, {upright, along}, {}, 0},
      {"one aside from another one",
       {upright, along, beside},
       {upright, along, moved(beside, {0, 2, 0})},
       {0, 2, 0},
       0},
      {"one that leaves a shoulder that it had parted",
       {deep, shoulder, atShoulder},
       {deep, shoulder, moved(atShoulder, {0, 0, -9})},
       {0, 0, -9},
       0},
      {"one that had ended unseen",
       {wide, toWide, unseen},
       {wide, toWide, unseen},
       {15, 0, 0},
       KYM::Error::CannotRebuild},
  };
  for (const auto& c : cases) {
    const int body = drilled(c.before), wanted = drilled(c.after);
    const Drilling& last = c.before.back();
    std::vector<int> walls;
    std::vector<Wish> wishes;
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    // Crossing drillings can part a wall into several faces. These are found by the axis and the
    // radius together, as some of the drillings share a radius. Ends are not picked, so the change
    // itself has to bring along those that show.
    for (const Net::Face& face : ReadNet(std::span(faces, count)).faces)
      if (const auto* wall = As<kernel::Cylinder>(face.surface);
          wall && Parallel(wall->frame.z, last.to - last.from) && wall->radius == last.radius &&
          Length(Cross(wall->frame.origin - last.from, wall->frame.z)) < 1e-9)
        walls.push_back(face.tag), wishes.push_back({face.tag, Moved(c.way.x, c.way.y, c.way.z)});
    BX_MEMORY_free(faces);
    // No way means that the drilling goes, which takes a deletion and not a change.
    const int told = Length(c.way) > 0
                         ? Change(wishes)
                         : KYM_FACE_delete(static_cast<int>(walls.size()), walls.data(), nullptr, nullptr);
    EXPECT_EQ(c.code, told) << c.what;
    EXPECT_NEAR(Volume(wanted), Volume(body), 1e-3) << c.what;
    EXPECT_EQ(CountFaces(wanted), CountFaces(body)) << c.what;
  }
}

TEST_F(SoundChange, TurnsNoWholeBodyInsideOut) {
  // The ridge is at z = 20. An offset of -25 lifts the bottom to 25, past all that it bounds, and
  // this must be refused even when clashes may be repaired.
  const int roof = MakeProfile({{0, 0}, {40, 0}, {20, 20}});
  const std::string before = Dump(roof);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(roof, {20, 30, 0}), Offset(-25)}}, nullptr, &options));
  EXPECT_EQ(before, Dump(roof));
}

TEST_F(SoundChange, CutsNoPlateInTwo) {
  // The groove's floor is at z = 15. The first depth brings it level with the bottom, the second 3
  // below that.
  for (const double depth : {15.0, 18.0}) {
    const int body = MakeGroovedBlock();
    const std::string before = Dump(body);
    EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {50, 30, 15}), Moved(0, 0, -depth)}})) << depth;
    EXPECT_EQ(before, Dump(body)) << depth;
  }
}

// A round notch that comes to a corner would leave that alone. It may not where the body is in two pieces already.
TEST_F(SoundChange, LeavesNoCornerAlone) {
  // The lambda returns nothing, as ASSERT_EQ leaves it by a plain return.
  const auto paste = [](int body, int tool, const Vec3& at, int type) {
    KYM_BODY_paste_o_s options;
    options.type = type;
    ASSERT_EQ(0, KYM_BODY_paste(body, tool, Moved(at.x, at.y, at.z).transform, &options, nullptr));
  };
  for (const bool isInPieces : {false, true}) {
    const int body = MakeBlock(60, 40, 10);
    // The notch has its axis at (10, 20) and a radius of 15. Moved by 6 it comes through the side
    // at y = 40 between x = 4.6 and 15.4. The corner at (0, 40) is about 17.2 away from the axis,
    // so a small piece would be left there, cut off from the rest.
    paste(body, MakeCylinder(15, 12), {10, 20, -1}, KYM::PasteType::Subtract);
    // This block stands 20 clear of the other one. A count of pieces that merely asks for one
    // would be wrong from the start.
    if (isInPieces) paste(body, MakeBlock(5, 5, 5), {80, 0, 0}, KYM::PasteType::Add);
    EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {25, 20, 5}), Moved(0, 6, 0)}})) << isInPieces;
  }
}

// A boss of 20 x 20 x 10 is moved on top of something else. A smaller boss goes when all of it is covered; a pocket
// would be closed in.
TEST_F(SoundChange, BuriesOnlyWhatABossCovers) {
  // It covers x = 20 to 40, so 60 to 80 after a way of 40. A pocket of 18 is then shut in, and
  // after 41 one of 20 shows a strip of 1. The pocket of 26 sticks out on both sides in y.
  const PlateShape::Step boss{30, 30, 20, 20, 10};
  const struct {
    const char* what;
    PlateShape shape;
    double way;
    int code;
  } cases[] = {
      {"pocket", {.pockets = {{70, 30, 18, 12, 5}}, .bosses = {boss}}, 40, KYM::Error::Clash},
      {"all of a pocket but its rim", {.pockets = {{70, 30, 20, 12, 5}}, .bosses = {boss}}, 41, KYM::Error::Clash},
      {"pocket across its way", {.pockets = {{70, 30, 18, 26, 5}}, .bosses = {boss}}, 40, KYM::Error::Clash},
      {"lower boss", {.bosses = {boss, {70, 30, 10, 10, 6}}}, 40, 0},
      {"taller boss", {.bosses = {boss, {70, 30, 10, 10, 16}}}, 40, KYM::Error::Clash},
  };
  for (const auto& c : cases) {
    const int body = MakePlate(c.shape);
    const std::string before = Dump(body);
    std::vector<Wish> wishes;
    // The four sides and the top move together, so the boss keeps its size.
    for (const Vec3& p : {Vec3{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}})
      wishes.push_back({FaceAt(body, p), Moved(c.way, 0, 0)});
    EXPECT_EQ(c.code, Change(wishes)) << c.what;
    if (c.code == 0) {
      // The plate's 120000 and the moved boss's 4000; the lower boss adds nothing once it is
      // covered.
      EXPECT_NEAR(124000, Volume(body), 1e-6) << c.what;
    } else {
      EXPECT_EQ(before, Dump(body)) << c.what;
    }
  }
}

// What stands on a boss stays there, or holds it.
TEST_F(SoundChange, LosesNothingThatABossLeavesBehind) {
  const auto square = [] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}}}); };
  const auto round = [] { return MakePlate({.roundBosses = {{30, 30, 10, 10}}}); };
  // The tops are not among these, so the pin of radius 3 at x = 30 is not moved. After 5 the boss
  // reaches from 25 to 45 and still carries all of it, from 27 to 33. After 20 it begins at 40 and
  // the pin would stand on nothing.
  const std::vector<Vec3> walls{{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}}, wall{{40, 30, 25}};
  const struct {
    const char* what;
    std::function<int()> make;
    // A reference to one of the lists above, which outlive the table.
    const std::vector<Vec3>& faces;
    double way;
    int code;
  } cases[] = {
      {"square, a little", square, walls, 5, 0},
      {"square, by its width", square, walls, 20, KYM::Error::Clash},
      {"square, far", square, walls, 45, KYM::Error::Clash},
      {"round, a little", round, wall, 5, 0},
      {"round, far", round, wall, 45, KYM::Error::Clash},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    AddPin(body, {30, 30, 30}, 3, 5);
    const double volume = Volume(body);
    std::vector<Wish> wishes;
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), Moved(c.way, 0, 0)});
    EXPECT_EQ(c.code, Change(wishes)) << c.what;
    // One value serves both outcomes: walls that move together keep the boss's volume, and a
    // refusal changes nothing.
    EXPECT_NEAR(volume, Volume(body), 1e-6) << c.what;
  }
}

// Where a wall has met the one across nothing is left to go on.
TEST_F(SoundChange, ClosesWhatAWallCrosses) {
  const auto slot = [] {
    return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {60, 10}, {40, 10}, {40, 20}, {0, 20}});
  };
  const auto plate = [] { return MakePlate({.holes = {{30, 30, 8}}, .pockets = {{20, 10, 10, 10, 5}}}); };
  // The slot reaches from x = 40 to 60, so its wall has passed the one across after 20, and
  // anything further gives the same plain block. The pocket's wall goes from y = 5 to 45, past the
  // one at 15 and past the hole as well, which must stay whole: six faces and its wall make seven.
  Check({
      {"slot", slot, {60, 30, 15}, Moved(-30, 0, 0), 0, 120000, 6},
      {"slot and beyond the end", slot, {60, 30, 15}, Moved(-70, 0, 0), 0, 120000, 6},
      {"pocket and beyond a hole", plate, {20, 5, 17.5}, Moved(0, 40, 0), 0, 120000 - Cylinder(8, 20), 7},
  });
}

TEST_F(SoundChange, CutsIntoAFilletBesideIt) {
  // What the fillet takes off between its foot and a distance from there.
  const auto off = [](double x) { return 60 * (5 * x - (x * std::sqrt(25 - x * x) + 25 * std::asin(x / 5)) / 2); };
  const auto fillet = [] { return MakeFilletBlock(5); };
  std::vector<Row> rows;
  // All steps are less than the radius of 5, so some of the fillet is left and the faces stay
  // seven. With a step of 1 the side stands at 99 and the fillet is 4 wide, so 60 * 20 * 99 -
  // off(4) is left.
  for (const double by : {1e-6, 1e-4, 1e-2, 1.0, 2.0, 4.0}) {
    rows.push_back({"side", fillet, {100, 30, 5}, Moved(-by, 0, 0), 0, 60 * 20 * (100 - by) - off(5 - by), 7});
    rows.push_back({"top", fillet, {50, 30, 20}, Moved(0, 0, -by), 0, 60 * 100 * (20 - by) - off(5 - by), 7});
  }
  Check(rows);
}

TEST_F(SoundChange, RefusesWhatWouldBeSomethingElse) {
  const auto chamfered = [] { return MakeTurned({{20, 0}, {20, 40}, {15, 40}, {15, 77}, {12, 80}}); };
  const auto coned = [] { return MakeTurned({{20, 0}, {20, 30}, {15, 35}, {15, 60}}); };
  const double cone = Cylinder(20, 30) + Frustum(20, 15, 5) + Cylinder(15, 25);
  const double shaft = Cylinder(20, 40) + Cylinder(15, 37) + Frustum(15, 12, 3);
  const auto keyway = [] { return MakeSlotted(-8); };
  const auto rib = [] { return MakeSlotted(8); };
  const auto footed = [] {
    const int body = MakePlate({.bosses = {{50, 30, 40, 24, 12}}});
    EXPECT_TRUE(RoundEdges(body, {{30, 30, 20}, {70, 30, 20}, {50, 18, 20}, {50, 42, 20}}, 2));
    return body;
  };
  // The middle of the fillet on the boss's side at y = 42. Its axis is at y = 44 and z = 22, and
  // the point lies 2 from there at 45 degrees, which is sqrt(2) both ways.
  const Vec3 foot{50, 44 - std::sqrt(2), 22 - std::sqrt(2)};
  const double slot = 8 * SlotArea(20, 5);
  const Vec3 chamfer{13.5, 0, 78.5}, end{65, 30, 14}, ribEnd{65, 30, 24};
  // Every row is refused, so the volumes and counts are those of the bodies as made. The ends of
  // the keyway and the rib are round with a radius of 5: an offset of 5 brings that to nothing and
  // one of 7 past it. The chamfer is moved sideways, away from the shaft whose end it forms.
  Check({
      {"foot that shrinks to nothing", coned, {20, 0, 15}, Offset(-40), KYM::Error::Clash, cone, 5},
      {"chamfer beside the shaft", chamfered, chamfer, Moved(100, 0, 0), KYM::Error::Clash, shaft, 6},
      {"chamfer nearly beside it", chamfered, chamfer, Moved(40, 0, 0), KYM::Error::Clash, shaft, 6},
      {"end of a keyway closed", keyway, end, Offset(5), KYM::Error::Clash, 120000 - slot, 11},
      {"end of a keyway turned", keyway, end, Offset(7), KYM::Error::Clash, 120000 - slot, 11},
      {"end of a rib taken away", rib, ribEnd, Offset(-5), KYM::Error::Clash, 120000 + slot, 11},
      {"end of a rib turned", rib, ribEnd, Offset(-7), KYM::Error::Clash, 120000 + slot, 11},
      {"fillet that leaves its faces", footed, foot, Moved(0.7, 1.27, 0.85), KYM::Error::CannotRebuild, 131632.943991,
       15},
  });
}

// A corner cut off by 10 and tapered about one of its edges, until it leans back under the face there and cuts the
// block from end to end.
TEST_F(SoundChange, CutsOnWhereACornerLeansBack) {
  const Vec3 size{100, 60, 40};
  for (int axis = 0; axis < 3; ++axis) {
    NetBuilder builder(BX::BodyType::Solid);
    // The cut-off corner's three points, each 10 back from the far corner along one axis.
    Vec3 cuts[] = {size, size, size}, up;
    for (int i = 0; i < 3; ++i) cuts[i][i] -= 10;
    up[axis] = 1;
    builder.Polygon(cuts);
    for (int i = 0; i < 3; ++i) {
      const int a = (i + 1) % 3, b = (i + 2) % 3;
      Vec3 origin, alongA, alongB;
      // The near face across axis i is a plain rectangle, since the cut does not reach it.
      alongA[a] = size[a], alongB[b] = size[b];
      builder.Polygon(std::array{origin, alongB, alongA + alongB, alongA});
      origin[i] = size[i];
      // The far face has five corners: the two cut points that lie in it take the place of the
      // missing one. It runs the other way round than the near face, as it looks the opposite way.
      builder.Polygon(std::array{origin, origin + alongA, cuts[b], cuts[a], origin + alongB});
    }
    // A third of 10 back along each axis is the middle of the triangle, so the point is sure to
    // lie on it.
    const int body = builder.Commit(), corner = FaceAt(body, size - Vec3{10, 10, 10} / 3);
    // Both of these points lie in the far face across the axis, so the corner is turned about its
    // edge there.
    const int edge = EdgeAt(body, (cuts[(axis + 1) % 3] + cuts[(axis + 2) % 3]) / 2);
    EXPECT_EQ(0, Change({{corner, Tapered(up, -0.1, edge)}})) << axis;
    // In that face the cut is a right triangle with sides of 10. Further down the sides grow by
    // the lean for each 1 of depth, sqrt(2) times the tangent because the edge runs at 45 degrees.
    // Half the square of the side, summed over the depth, gives the formula below. Along z, with a
    // depth of 40, the side grows to about 15.68 and about 3350 is cut off.
    const double lean = std::sqrt(2) * std::tan(0.1), widest = 10 + lean * size[axis];  // of what is cut off
    EXPECT_NEAR(240000 - (std::pow(widest, 3) - 1000) / (6 * lean), Volume(body), 1e-6) << axis;
  }
}

}  // namespace
