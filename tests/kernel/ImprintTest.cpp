/*
 * Projects curves onto the top face of a block and strings curves together into wire bodies,
 * through the kernel's C-style calls, and looks at the topology that results. The imprint cases
 * run from one table, with a new block for each row, so that no cut carries over to the next. The
 * wire cases look at vertices, edges, body type and the curves that the edges end up with.
 */
#include "Orphans.h"
#include "kernel/geometries.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

class Imprints : public KernelTest {};
class Wires : public KernelTest {};

TEST_F(Imprints, PartAFaceWhereTheCurveCrossesIt) {
  const struct {
    const char* what;
    CurvePtr curve;
    BX_INTERVAL_s interval;
    // Edges that the projection makes, and faces of the block after it. The block starts with six,
    // and a cut adds a face where it closes off a part: the circle of radius 40 about (50, 30)
    // passes the two long sides, 30 away, but not the short ones, 50 away, so it leaves two arcs
    // and 6 + 2 = 8 faces.
    int edges, faces;
  } cases[] = {
      {"line across", MakeLine({-10, 30, 50}, {1, 0, 0}), {0, 200}, 1, 7},
      {"line from corner to corner", MakeLine({0, 0, 20}, {100, 60, 0}), {0, 200}, 1, 7},
      {"line that ends inside", MakeLine({-10, 30, 20}, {1, 0, 0}), {0, 60}, 1, 6},
      {"line within", MakeLine({10, 30, 20}, {1, 0, 0}), {0, 60}, 1, 6},
      {"line along an edge", MakeLine({0, 0, 20}, {1, 0, 0}), {0, 100}, 0, 6},
      {"line beside the face", MakeLine({0, 90, 20}, {1, 0, 0}), {0, 100}, 0, 6},
      {"circle within", MakeCircle({{50, 30, 70}, {0, 0, 1}}, 10), {0, kTurn}, 1, 7},
      {"circle round a corner", MakeCircle({{0, 0, 20}, {0, 0, 1}}, 10), {0, kTurn}, 1, 7},
      {"circle over two edges", MakeCircle({{50, 30, 20}, {0, 0, 1}}, 40), {0, kTurn}, 2, 8},
  };
  for (const auto& c : cases) {
    const int block = MakeBlock(), top = TopFace(block);
    const double volume = Volume(block);
    const int curve = MakeGeometry(c.curve);
    BX_CURVE_project_r_s result;
    BX_ENTITY_track_r_s track;
    ASSERT_EQ(0, BX_CURVE_project(1, &curve, &c.interval, 1, &top, nullptr, &result, &track)) << c.what;
    EXPECT_EQ(c.edges, result.edgeCount) << c.what;
    EXPECT_EQ(c.faces, CountFaces(block)) << c.what;
    // An imprint divides the face but adds or removes no material.
    EXPECT_NEAR(volume, Volume(block), 1e-6) << c.what;
    // One record covers the whole projection, however many edges it made; without an edge there is
    // none.
    ASSERT_EQ(c.edges > 0 ? 1 : 0, track.count) << c.what;
    if (track.count > 0) {
      EXPECT_EQ(BX::TrackType::Imprinted, track.records[0].type);
      EXPECT_EQ(curve, track.records[0].inputs[0]);
      EXPECT_EQ(top, track.records[0].inputs[1]);
      EXPECT_EQ(result.edges[0], track.records[0].outputs[0]);
    }
    BX_CURVE_project_r_f(&result);
    BX_ENTITY_track_r_f(&track);
  }
}

TEST_F(Wires, ShareVerticesAndUseTheGivenCurves) {
  // The lines run from (0, 0, 0) to (5, 0, 0) and from (5, 5, 0) to that same point, so their four
  // ends make three vertices.
  const int curves[] = {MakeGeometry(MakeLine({0, 0, 0}, {1, 0, 0})), MakeGeometry(MakeLine({5, 5, 0}, {0, -1, 0})),
                        MakeGeometry(MakeCircle({{5, 10, 0}, {0, 0, 1}}, 5))};
  const BX_INTERVAL_s intervals[] = {{0, 5}, {0, 5}, {0, 1}};
  int body = 0, count = 0, *edges = nullptr, *indices = nullptr, type = 0, vertices = 0, curve = 0;
  ASSERT_EQ(0, BX_CURVE_make_wire_body_2(2, curves, intervals, nullptr, &body, &count, &edges, &indices));
  ASSERT_EQ(2, count);
  EXPECT_EQ(1, indices[1]);
  EXPECT_EQ(0, BX_EDGE_ask_curve(edges[1], &curve));
  EXPECT_EQ(curves[1], curve);
  BX_BODY_ask_type(body, &type);
  BX_BODY_ask_vertices(body, &vertices, nullptr);
  EXPECT_EQ(BX::BodyType::Wire, type);
  EXPECT_EQ(3, vertices);
  BX_MEMORY_free(edges);
  BX_MEMORY_free(indices);

  EXPECT_EQ(BX::Error::CannotDo,
            BX_CURVE_make_wire_body_2(3, curves, intervals, nullptr, &body, nullptr, nullptr, nullptr))
      << "the arc lies apart";
  BX_CURVE_make_wire_body_o_s options;
  options.generalTopology = 1;
  int other = 0;
  ASSERT_EQ(0, BX_CURVE_make_wire_body_2(3, curves, intervals, &options, &other, nullptr, nullptr, nullptr));
  BX_BODY_ask_type(other, &type);
  EXPECT_EQ(BX::BodyType::General, type);
  // From here curve holds a part, not a curve. The comparison needs body as the first call set it,
  // so the refused call above must have left it alone.
  EXPECT_EQ(0, BX_CURVE_ask_part(curves[1], &curve));
  EXPECT_EQ(body, curve) << "a curve in use is copied";
}

TEST_F(Wires, AFullCircleHasOneVertex) {
  const int circle = MakeGeometry(MakeCircle({}, 3));
  const BX_INTERVAL_s turn{0, kTurn};
  int body = 0, vertices = 0;
  ASSERT_EQ(0, BX_CURVE_make_wire_body_2(1, &circle, &turn, nullptr, &body, nullptr, nullptr, nullptr));
  BX_BODY_ask_vertices(body, &vertices, nullptr);
  EXPECT_EQ(1, vertices);
}

}  // namespace
