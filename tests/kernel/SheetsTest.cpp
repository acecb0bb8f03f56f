/*
 * Makes sheet bodies by copying faces, by sweeping wires and from a net, and thickens sheets into
 * solids. Areas and volumes are compared with sums from plain geometry. Sweeping and thickening
 * change the given body in place, while copying leaves its source alone. Dumps taken beforehand
 * show that a refused call changes nothing.
 */
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

using Sheets = KernelTest;

double AreaOf(int body) {
  double area = 0;
  EXPECT_EQ(0, BX_TOPOL_eval_mass_props(1, &body, 1, nullptr, &area, nullptr, nullptr, nullptr, nullptr));
  return area;
}

TEST_F(Sheets, AreCopiedFromFaces) {
  const int block = MakeFilletBlock(4);
  const std::string before = Dump(block);
  // An angle of 1 radian lies between 0 and pi / 2, so the point is on the rounding of radius 4
  // about (96, 16) and off its borders.
  const int faces[] = {TopFace(block), FaceAt(block, {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)}),
                       FaceAt(block, {0, 30, 10}), FaceAt(block, {50, 30, 0})};
  int count = 0, *bodies = nullptr;
  BX_TOPOL_track_r_s track;
  // The left side joins top and bottom.
  ASSERT_EQ(0, BX_FACE_make_sheet_bodies(4, faces, nullptr, &count, &bodies, &track));
  ASSERT_EQ(1, count);
  EXPECT_NEAR(96 * 60 + 60 * 2 * kPi + 20 * 60 + 6000, AreaOf(bodies[0]), 1e-8);
  // Four faces of 4 edges make 16, less the 3 they share: 4 records for faces and 13 for edges.
  EXPECT_EQ(4 + 13, track.count);
  EXPECT_EQ(BX::TrackType::Copied, track.records[1].type);
  EXPECT_EQ(faces[1], track.records[1].inputs[0]);
  EXPECT_EQ(FaceAt(bodies[0], {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)}), track.records[1].outputs[0]);
  BX_TOPOL_track_r_f(&track);
  BX_MEMORY_free(bodies);

  const int apart[] = {faces[0], faces[3]};
  ASSERT_EQ(0, BX_FACE_make_sheet_bodies(2, apart, nullptr, &count, &bodies, nullptr));
  EXPECT_EQ(2, count);
  BX_MEMORY_free(bodies);
  int one = 0;
  // Unlike the call above, this one puts faces that do not touch into one body.
  ASSERT_EQ(0, BX_FACE_make_sheet_body(2, apart, &one));
  EXPECT_EQ(BX::BodyType::Sheet, TypeOf(one));
  EXPECT_NEAR(96 * 60 + 6000, AreaOf(one), 1e-8);
  EXPECT_EQ(before, Dump(block));
}

TEST_F(Sheets, AreSweptFromWires) {
  const Vec3 corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 5, 0}};
  const int open = MakeWire(corners, false), closed = MakeWire(corners, true);
  const int second = EdgeAt(open, {10, 2, 0});
  const BX_VECTOR_s up = {{0, 0, 3}}, along = {{2, 0, 0}};
  int count = 0, *faces = nullptr, *edges = nullptr;
  ASSERT_EQ(0, BX_BODY_sweep(open, &up, 0, &count, &faces, &edges));
  ASSERT_EQ(2, count);
  EXPECT_EQ(second, edges[1]);
  EXPECT_EQ(FaceAt(open, {10, 2, 1}), faces[1]);
  EXPECT_EQ(second, EdgeAt(open, {10, 2, 0}));
  EXPECT_EQ(BX::BodyType::Sheet, TypeOf(open));
  EXPECT_NEAR(45, AreaOf(open), 1e-9);
  BX_MEMORY_free(faces);
  BX_MEMORY_free(edges);

  ASSERT_EQ(0, BX_BODY_sweep(closed, &up, 0, nullptr, nullptr, nullptr));
  EXPECT_NEAR(3 * (15 + std::sqrt(125)), AreaOf(closed), 1e-9);

  const int flat = MakeWire(corners, false);
  const std::string before = Dump(flat);
  // The first edge runs along x, so swept along x it would cover no area.
  EXPECT_EQ(BX::Error::CannotDo, BX_BODY_sweep(flat, &along, 0, nullptr, nullptr, nullptr));
  EXPECT_EQ(before, Dump(flat));
}

// A quarter of radius 5 about z, from z = 20 - slope x to 80 + slope x.
int MakeQuarterCutAslant(double slope) {
  NetBuilder builder(BX::BodyType::Sheet);
  // The rim lies in the plane z = height + rise x. Its long half axis is stretched so that it
  // stays on the cylinder of radius 5: it runs from (5, 0, height + 5 rise) to (0, 5, height),
  // where the straight edges join.
  const auto rim = [&](double height, double rise, bool forward) {
    const Frame frame({0, 0, height}, {-rise, 0, 1}, {1, 0, rise});
    return builder.Along(MakeEllipse(frame, 5 * std::sqrt(1 + rise * rise), 5), {0, kPi / 2}, forward);
  };
  builder.Face(kernel::MakeCylinder(Frame(), 5), true,
               {{rim(20, -slope, true), builder.Straight({0, 5, 20}, {0, 5, 80}), rim(80, slope, false),
                 builder.Straight({5, 0, 80 + 5 * slope}, {5, 0, 20 - 5 * slope})}});
  return builder.Commit();
}

TEST_F(Sheets, AreThickened) {
  const int fillet = MakeFilletBlock(4), plate = MakePlate({.holes = {{30, 30, 5}}});
  const int round = FaceAt(fillet, {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)});
  // Each point keeps its height as the wall grows along the normal, so at angle a the wall stays
  // 60 + 10 tan(pi / 8) cos a high. Over the quarter this sums to about 98.39; times (49 - 25) / 2
  // it gives 1180.68, and times (25 - 16) / 2 it gives 442.75.
  const int aslant = MakeQuarterCutAslant(std::tan(kPi / 8));
  // Times the difference of the squared radii, this is the volume of a quarter ring 60 long.
  const double quarter = kPi / 4 * 60;
  const struct {
    const char* what;
    std::vector<int> faces;
    // A volume of 0 marks a case to be refused, such as going 5 inwards on a bend of radius 4.
    double front, back, volume;
  } cases[] = {
      {"plane with hole, both ways", {TopFace(plate)}, 1, 2, 3 * (6000 - 25 * kPi)},
      {"bend", {TopFace(fillet), round, FaceAt(fillet, {100, 30, 5})}, 0, 1, 60 * (96 + 16) + quarter * (16 - 9)},
      {"bend outwards", {TopFace(fillet), round}, 2, 0, 60 * 96 * 2 + quarter * (36 - 16)},
      {"hole's wall", {FaceAt(plate, {35, 30, 10})}, 1, 0, 20 * kPi * (25 - 16)},
      {"bend cut aslant", {FaceAt(aslant, {3, 4, 50})}, 2, 0, 1180.678983},
      {"the same inwards", {FaceAt(aslant, {3, 4, 50})}, 0, 1, 442.754619},
      {"over the middle of the bend", {round}, 0, 5, 0},
      {"over the middle of one cut aslant", {FaceAt(aslant, {3, 4, 50})}, 0, 5, 0},
      {"sharp edge", {TopFace(plate), FaceAt(plate, {0, 30, 10})}, 0, 1, 0},
  };
  for (const auto& c : cases) {
    // Made anew for each case, since thickening turns the sheet itself into the solid.
    int sheet = 0;
    ASSERT_EQ(0, BX_FACE_make_sheet_body(static_cast<int>(c.faces.size()), c.faces.data(), &sheet));
    const std::string before = Dump(sheet);
    const int code = BX_BODY_thicken_3(sheet, c.front, c.back, 1e-8, nullptr, nullptr, nullptr);
    EXPECT_EQ(c.volume > 0 ? 0 : BX::Error::CannotDo, code) << c.what;
    EXPECT_EQ(code == 0 ? BX::BodyType::Solid : BX::BodyType::Sheet, TypeOf(sheet)) << c.what;
    if (code == 0) {
      EXPECT_NEAR(c.volume, Volume(sheet), 1e-6) << c.what;
    } else {
      EXPECT_EQ(before, Dump(sheet)) << c.what;
    }
  }
}

}  // namespace
