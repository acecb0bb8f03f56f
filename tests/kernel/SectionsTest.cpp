/*
 * Cuts bodies with planes and a cylinder and checks the curves that come out: their edges,
 * vertices and length, and the tracking records that pair new edges with what was cut. Cut makes a
 * section, measures it and frees the results when it goes out of scope. The last test cuts single
 * faces through another function and frees its results by itself.
 */
#include "Orphans.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Transform.h"
#include "kernel/net.h"
#include "kernel/topology/Walk.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

// What a section with one tool gives.
struct Cut {
  BX_TOPOL_track_r_s track;
  BX_BODY_make_section_r_s result;
  int edges = 0, vertices = 0;
  double length = 0;

  // Measures the first body alone. The counts stay 0 when there is none, which is what the table
  // expects of a miss.
  Cut(int body, int tool) {
    EXPECT_EQ(0, BX_BODY_make_section_with_surfs(1, &body, 1, &tool, nullptr, &track, &result));
    if (result.bodyCount == 0) return;
    int* list = nullptr;
    BX_BODY_ask_edges(result.bodies[0], &edges, &list);
    BX_BODY_ask_vertices(result.bodies[0], &vertices, nullptr);
    for (int i = 0; i < edges; ++i) {
      const Arc arc = ArcOf(TheModel(), list[i]);
      // The curve may run on beyond the edge, so the length is taken over the edge's own range.
      length += arc.curve->ArcLength(arc.within);
    }
    BX_MEMORY_free(list);
  }
  ~Cut() {
    BX_TOPOL_track_r_f(&track);
    BX_BODY_make_section_r_f(&result);
  }
  // A copy would free the same track and result twice.
  Cut(const Cut&) = delete;
  Cut& operator=(const Cut&) = delete;
};

// Its bottom is in two halves, of which one lies so much higher, as other systems may write them.
int MakeHalvesApart(double height) {
  Net net = ReadNet(FacesIn(MakeProfile({{0, 0}, {50, 0}, {100, 0}, {100, 20}, {0, 20}})));
  const auto half = std::ranges::find(net.faces, FaceAt(net.body, {70, 20, 0}), &Net::Face::tag);
  // Moves the surface of the half from x = 50 to 100 and leaves the other half at height 0.
  half->surface = half->surface->Transformed(Transform::Translation({0, 0, height}));
  EXPECT_TRUE(CommitNet(net));
  return net.body;
}

using Sections = KernelTest;

TEST_F(Sections, AreTheCurvesInWhichAToolCuts) {
  const int plate = MakePlate({.holes = {{30, 30, 5}}}), fillet = MakeFilletBlock(4);
  const int large = MakePlate({.x = 1000, .y = 1000, .z = 10});
  const int round = MakeRoundBlock(4), steps = MakeProfile({{0, 0}, {100, 0}, {100, 10}, {50, 10}, {50, 20}, {0, 20}});
  const Vec3 corners[] = {{0, 0, 0}, {10, 0, 0}, {10, 5, 0}};
  const int wire = MakeWire(corners, false);
  const double root = std::sqrt(2);
  const struct {
    const char* what;
    int body, tool, edges, vertices;
    double length;
  } cases[] = {
      {"level", plate, MakePlaneAt({0, 0, 8}, {0, 0, 1}), 5, 5, 320 + 10 * kPi},
      {"through the hole's axis", plate, MakePlaneAt({30, 0, 0}, {1, 0, 0}), 8, 8, 2 * (25 + 25) + 4 * 20},
      {"bend", fillet, MakePlaneAt({0, 30, 0}, {0, 1, 0}), 5, 5, 100 + 20 + 96 + 16 + 2 * kPi},
      {"through two edges", plate, MakePlaneAt({0, 0, 0}, {-1, 0, 1}), 4, 4, 120 + 40 * root},
      {"along one edge", plate, MakePlaneAt({0, 0, 20}, {-1, 0, 1}), 1, 2, 60},
      {"along a face", plate, MakePlaneAt({0, 0, 20}, {0, 0, 1}), 5, 5, 320 + 10 * kPi},
      {"along a face with a round rim", round, MakePlaneAt({0, 0, 20}, {0, 0, 1}), 4, 4, 2 * (92 + 52)},
      {"along a step", steps, MakePlaneAt({0, 0, 10}, {0, 0, 1}), 7, 6, 320 + 60},
      {"round", plate, MakeGeometry(MakeCylinder(Frame({80, 30, 0}, {0, 0, 1}), 5)), 2, 2, 20 * kPi},
      {"large plate aslant", large, MakePlaneAt({500, 500, 5}, {1, 0.51, 0}), 4, 4, 20 + 2000 * std::hypot(1, 0.51)},
      {"nearly along halves", MakeHalvesApart(2e-10), MakePlaneAt({0, 30, 0}, {0, -0.01, 1}), 5, 5,
       200 + 60 * std::hypot(1, 0.01)},
      {"nearly along halves farther apart", MakeHalvesApart(5e-10), MakePlaneAt({0, 30, 0}, {0, -0.01, 1}), 5, 5,
       200 + 60 * std::hypot(1, 0.01)},
      {"beside", plate, MakePlaneAt({0, 0, 21}, {0, 0, 1}), 0, 0, 0},
      {"wire across", wire, MakePlaneAt({5, 0, 0}, {1, 0, 0}), 0, 1, 0},
      {"wire along", wire, MakePlaneAt({10, 0, 0}, {1, 0, 0}), 1, 2, 5},
  };
  for (const auto& c : cases) {
    const std::string before = Dump(c.body);
    const Cut cut(c.body, c.tool);
    EXPECT_EQ(0, cut.result.statusCount) << c.what;
    EXPECT_EQ(c.edges, cut.edges) << c.what;
    EXPECT_EQ(c.vertices, cut.vertices) << c.what;
    EXPECT_NEAR(c.length, cut.length, 1e-7) << c.what;
    EXPECT_EQ(before, Dump(c.body)) << c.what;
  }
}

TEST_F(Sections, PairFacesWithTheirEdges) {
  const int plate = MakePlate({}), tool = MakePlaneAt({0, 0, 0}, {-1, 0, 1});
  const Cut cut(plate, tool);
  ASSERT_EQ(1, cut.track.count);
  const BX_TOPOL_track_record_r_s& record = cut.track.records[0];
  ASSERT_EQ(4, record.outputCount);
  ASSERT_EQ(5, record.inputCount);
  EXPECT_EQ(tool, record.inputs[4]) << "behind all others";
  for (int i = 0; i < 4; ++i) {
    const Arc arc = ArcOf(TheModel(), record.outputs[i]);
    // The plane z = x gives the middles (0, 30, 0), (20, 30, 20), (10, 0, 10) and (10, 60, 10).
    // The first lies where two faces meet, so its partner is the edge; the others lie inside one
    // face.
    const Vec3 middle = arc.curve->Point(arc.within.Middle());
    // Its face, or the edge in which the tool touches the body.
    EXPECT_EQ(record.inputs[i], middle.y == 30 && middle.x == 0 ? EdgeAt(plate, middle) : FaceAt(plate, middle)) << i;
  }
}

// One that lies in the tool is not cut, and its edges are left of those beside it.
TEST_F(Sections, PairNoFaceThatLiesInTheTool) {
  const int plate = MakePlate({});
  const Cut cut(plate, MakePlaneAt({0, 0, 20}, {0, 0, 1}));
  ASSERT_EQ(1, cut.track.count);
  const BX_TOPOL_track_record_r_s& record = cut.track.records[0];
  ASSERT_EQ(4, record.outputCount);
  for (int i = 0; i < 4; ++i) {
    const Arc arc = ArcOf(TheModel(), record.outputs[i]);
    const Vec3 middle = arc.curve->Point(arc.within.Middle());
    // At z = 20 the middle is on the top as well as on a side; at z = 10 it is on the side alone.
    EXPECT_EQ(record.inputs[i], FaceAt(plate, {middle.x, middle.y, 10})) << i;
  }
}

TEST_F(Sections, AreRefusedWithoutASurface) {
  checksBodies = false;
  const int plate = MakePlate({});
  // The side at x = 100 loses its surface, and the plane z = 8 would have to cut it.
  ASSERT_EQ(0, BX_TOPOL_detach_geom(FaceAt(plate, {100, 30, 10})));
  const Cut cut(plate, MakePlaneAt({0, 0, 8}, {0, 0, 1}));
  // The call itself returns 0, as Cut expects; the refusal is told by the status.
  ASSERT_EQ(1, cut.result.statusCount);
  EXPECT_EQ(BX::SectionStatus::Refused, cut.result.statuses[0]);
  EXPECT_EQ(0, cut.result.bodyCount);
}

TEST_F(Sections, CutOnlyTheGivenFaces) {
  const int plate = MakePlate({}), tool = MakePlaneAt({30, 0, 0}, {1, 0, 0});
  // The top and the side y = 0 share an edge, and the plane x = 30 crosses both.
  const int faces[] = {TopFace(plate), FaceAt(plate, {50, 0, 10})};
  BX_FACE_make_sect_with_sfs_r_s result;
  BX_TOPOL_track_r_s track;
  ASSERT_EQ(0, BX_FACE_make_sect_with_sfs(2, faces, 1, &tool, nullptr, &track, &result));
  ASSERT_EQ(1, result.bodyCount);
  ASSERT_EQ(2, track.records[0].outputCount);
  EXPECT_EQ(EdgeAt(result.bodies[0], {30, 30, 20}), track.records[0].outputs[0]);
  EXPECT_EQ(EdgeAt(result.bodies[0], {30, 0, 10}), track.records[0].outputs[1]);
  int vertices = 0;
  BX_BODY_ask_vertices(result.bodies[0], &vertices, nullptr);
  // Two lines have four ends, but both lines end at (30, 0, 20), which leaves 3.
  EXPECT_EQ(3, vertices);
  BX_FACE_make_sect_with_sfs_r_f(&result);
  BX_TOPOL_track_r_f(&track);
}

}  // namespace
