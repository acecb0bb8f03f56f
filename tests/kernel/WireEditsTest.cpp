/*
 * Takes wires, sheets and solids apart and puts them together again through the BX calls:
 * removing, combining, knitting, splitting, merging and deleting edges and vertices. The usual
 * measure is the dump of a body, compared with one taken before or with that of a body built
 * directly in the expected shape. Tags are checked besides, since an edit should tell which entity
 * lives on. One long random run mixes the edits and returns to marks, and the last tests remove
 * topology that parts nothing.
 */
#include <random>
#include <set>

#include "Orphans.h"
#include "kernel/geometries.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

using Tags = std::vector<int>;

int BodyOf(int edge) {
  int body = 0;
  EXPECT_EQ(0, BX_EDGE_ask_body(edge, &body));
  return body;
}
int CountFaults(int body) {
  // Starts at -1, so that a check that answers nothing is not taken for one without faults.
  int faults = -1;
  EXPECT_EQ(0, BX_BODY_check(body, nullptr, &faults, nullptr));
  return faults;
}
int MakePoint(const Vec3& p) {
  const BX_POINT_sf_s point = {ToBX(p)};
  int tag = 0;
  EXPECT_EQ(0, BX_POINT_create(&point, &tag));
  return tag;
}

class WireEdits : public KernelTest {
 protected:
  // Four edges in a row, 10 each, along x.
  const Vec3 corners[5] = {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}, {30, 0, 0}, {40, 0, 0}};
  // Members are initialised in the order they are declared, so the row must come after its corners
  // and before its edges. The edges keep their tags when an edit moves them to another body, so
  // tests go on using this list for the state after it.
  const int row = MakeWire(corners, false);
  const Tags edges = EdgesIn(row);
  int At(double x) const { return VertexAt(row, {x, 0, 0}); }
};

TEST_F(WireEdits, AnEdgeTakenOffAVertexMayLeaveItsBody) {
  const int vertex = At(20);
  int own = 0;
  // The vertex at 20 joins edges[1] and edges[2]. It stays with the row, and the removed edge gets
  // a vertex of its own at the same place.
  ASSERT_EQ(0, BX_VERTEX_remove_edge(vertex, edges[2], &own));
  EXPECT_NE(vertex, own);
  EXPECT_NE(row, BodyOf(edges[2]));
  EXPECT_EQ(BodyOf(edges[2]), BodyOf(edges[3])) << "what hangs on the edge goes along";
  EXPECT_EQ(BX::BodyType::Wire, TypeOf(row));
  EXPECT_EQ(BX::BodyType::Wire, TypeOf(BodyOf(edges[2])));

  // Combined and knitted again it is the row that it was.
  int *regions = nullptr, count = 0;
  ASSERT_EQ(0, BX_BODY_ask_regions(row, &count, &regions));
  const int other = BodyOf(edges[2]);
  ASSERT_EQ(0, BX_REGION_combine_bodies(regions[0], other));
  BX_MEMORY_free(regions);
  EXPECT_FALSE(IsLive(other));
  // Two pieces that do not hang together make a general body, even though their ends at 20 lie in
  // one place. Knitting the two vertices there turns it into a wire again.
  EXPECT_EQ(BX::BodyType::General, TypeOf(row));
  EXPECT_EQ(4u, EdgesIn(row).size());
  ASSERT_EQ(0, BX_BODY_knit(row, 1, &vertex, &own, nullptr, nullptr));
  EXPECT_TRUE(IsLive(vertex));
  EXPECT_FALSE(IsLive(own));
  EXPECT_EQ(BX::BodyType::Wire, TypeOf(row));
  EXPECT_EQ(Dump(MakeWire(corners, false)), Dump(row));

  // An end vertex has no other edge to stay with, so no new vertex is made and the answer is the
  // old one.
  ASSERT_EQ(0, BX_VERTEX_remove_edge(At(0), edges[0], &own));
  EXPECT_EQ(At(0), own) << "it has the vertex to itself";
}

TEST_F(WireEdits, SheetsAreKnittedAlongAnEdge) {
  for (const bool turned : {false, true}) {
    NetBuilder builder(BX::BodyType::Sheet);
    const Vec3 corners[] = {{10, 0, 0}, {15, 0, 0}, {15, 6, 0}, {10, 6, 0}};
    const std::vector<Vec3> backwards(std::rbegin(corners), std::rend(corners));
    // The second sheet continues the first from x = 10 to 15. Its corners in reverse order turn
    // its normal over, and then knitting along the common edge must be refused with both edges
    // left alive.
    builder.Polygon(turned ? std::span<const Vec3>(backwards) : corners);
    const int sheet = MakeSheet(10, 6), other = builder.Commit();
    const int kept = EdgeAt(sheet, {10, 3, 0}), gone = EdgeAt(other, {10, 3, 0});
    const Tags regions = ListOf([&](int* n, int** list) { return BX_BODY_ask_regions(sheet, n, list); });
    ASSERT_EQ(0, BX_REGION_combine_bodies(regions[0], other));
    // Normals on both sides make no sheet.
    ASSERT_EQ(turned ? BX::Error::CannotDo : 0, BX_BODY_knit(sheet, 1, &kept, &gone, nullptr, nullptr));
    EXPECT_EQ(turned, IsLive(gone));
    // Four edges and four make eight; knitting turns the two at x = 10 into one.
    EXPECT_EQ(turned ? 8u : 7u, EdgesIn(sheet).size());
    EXPECT_EQ(BX::BodyType::Sheet, TypeOf(sheet));
  }
}

TEST_F(WireEdits, SolidsAreCombinedAndPartedToo) {
  BX_BASIS_s beside;
  beside.location.coord[0] = 200;
  int block = MakeBlock(), cylinder = 0, count = 0, *bodies = nullptr;
  ASSERT_EQ(0, BX_BODY_create_solid_cyl(5, 10, &beside, &cylinder));
  const std::string before = Dump(block), round = Dump(cylinder);
  const int wall = FaceAt(cylinder, {205, 0, 5});
  const Tags regions = ListOf([&](int* n, int** list) { return BX_BODY_ask_regions(block, n, list); });
  // The first region is the space round the block, the second its material. A body can be added to
  // the former only.
  EXPECT_EQ(BX::Error::CannotDo, BX_REGION_combine_bodies(regions[1], cylinder)) << "into the material";
  ASSERT_EQ(0, BX_REGION_combine_bodies(regions[0], cylinder));
  EXPECT_EQ(BX::BodyType::Solid, TypeOf(block));
  // 100 * 60 * 20 for the block and pi * 25 * 10 for the cylinder.
  EXPECT_NEAR(120000 + 250 * kPi, Volume(block), 1e-6);
  EXPECT_EQ(0, CountFaults(block));
  ASSERT_EQ(0, BX_BODY_disjoin(block, &count, &bodies));
  ASSERT_EQ(2, count);
  EXPECT_EQ(before, Dump(bodies[0]));
  EXPECT_EQ(round, Dump(bodies[1]));
  // The wall keeps its tag on the way into the block's body and out again.
  EXPECT_EQ(wall, FaceAt(bodies[1], {205, 0, 5}));
  BX_MEMORY_free(bodies);
}

TEST_F(WireEdits, KnittingRefusesWhatLiesApart) {
  const std::string before = Dump(row);
  const int kept = At(0), gone = At(10);
  EXPECT_EQ(BX::Error::CannotDo, BX_BODY_knit(row, 1, &kept, &gone, nullptr, nullptr));
  EXPECT_EQ(before, Dump(row));
}

TEST_F(WireEdits, EdgesTakenOutLeaveThePiecesOfTheRest) {
  int group = 0;
  const int members[] = {edges[1], edges[2]};
  ASSERT_EQ(0, BX_GROUP_create_from_entities(row, 1000, 2, members, &group));
  int bodyCount = 0, otherCount = 0, *bodies = nullptr, *others = nullptr;
  BX_TOPOL_track_r_s track;
  // The two edges hang together at 20, so they leave as one body. What remains falls into two
  // pieces: the first edge keeps the old body, and the last one gets a body among the others.
  ASSERT_EQ(0, BX_EDGE_remove_to_bodies(2, members, nullptr, &bodyCount, &bodies, &otherCount, &others, &track));
  ASSERT_EQ(1, bodyCount);
  ASSERT_EQ(1, otherCount);
  EXPECT_EQ(BodyOf(edges[1]), bodies[0]);
  EXPECT_EQ(BodyOf(edges[2]), bodies[0]);
  EXPECT_EQ(BodyOf(edges[3]), others[0]);
  EXPECT_EQ(row, BodyOf(edges[0]));
  int part = 0;
  EXPECT_EQ(0, BX_GROUP_ask_part(group, &part));
  EXPECT_EQ(bodies[0], part) << "a group follows all its members";
  ASSERT_EQ(1, track.count);
  ASSERT_EQ(2, track.records[0].outputCount);
  EXPECT_EQ(BX::TrackType::Split, track.records[0].type);
  // The vertex at 10 stays with the row, and the first output is its counterpart in the body taken
  // out.
  EXPECT_EQ(At(10), track.records[0].inputs[0]);
  EXPECT_EQ(VertexAt(bodies[0], {10, 0, 0}), track.records[0].outputs[0]);
  BX_TOPOL_track_r_f(&track);
  BX_MEMORY_free(bodies);
  BX_MEMORY_free(others);
}

TEST_F(WireEdits, DeletedWiresLeaveAGap) {
  ASSERT_EQ(0, BX_EDGE_delete_wireframe(1, &edges[1]));
  EXPECT_EQ(BX::BodyType::General, TypeOf(row));
  // The edge from 10 to 20 goes, but its ends are still used by the neighbours, so five vertices
  // remain.
  EXPECT_EQ(5u, VerticesIn(row).size());
  const Tags pieces = ListOf([&](int* n, int** list) { return BX_BODY_disjoin(row, n, list); });
  ASSERT_EQ(2u, pieces.size());
  EXPECT_EQ(row, pieces[0]);
  EXPECT_EQ(pieces[1], BodyOf(edges[2]));
  EXPECT_EQ(BX::BodyType::Wire, TypeOf(row));

  ASSERT_EQ(0, BX_EDGE_delete_wireframe(1, &edges[0]));
  // Here the vertices go along with their last edge; the body itself lives on, empty.
  EXPECT_TRUE(VerticesIn(row).empty());
  EXPECT_EQ(BX::BodyType::General, TypeOf(row));
  const int block = MakeBlock(), rim = EdgeAt(block, {50, 0, 0});
  EXPECT_EQ(BX::Error::CannotDo, BX_EDGE_delete_wireframe(1, &rim));
}

TEST_F(WireEdits, DeletingAnEdgeJoinsItsNeighbours) {
  const Vec3 house[] = {{0, 0, 0}, {0, 10, 0}, {5, 15, 0}, {15, 15, 0}, {20, 10, 0}, {20, 0, 0}};
  const Vec3 steps[] = {{0, 0, 0}, {0, 10, 0}, {10, 10, 0}, {10, 0, 0}};
  // The roof's neighbours rise from (0, 10) and (20, 10) at 45 degrees and meet at (10, 20). An
  // edge at the end has one neighbour and simply falls away. The two uprights of the steps are
  // parallel and cannot meet. In the straight row each point of the gap would do, and the middle,
  // 15, is taken.
  const struct {
    const char* what;
    int body;
    Vec3 place;
    std::vector<Vec3> expected;  // none: it cannot be closed
  } cases[] = {
      {"the flat roof",
       MakeWire(house, false),
       {10, 15, 0},
       {{0, 0, 0}, {0, 10, 0}, {10, 20, 0}, {20, 10, 0}, {20, 0, 0}}},
      {"an end", MakeWire(steps, false), {10, 5, 0}, {{0, 0, 0}, {0, 10, 0}, {10, 10, 0}}},
      {"between parallels", MakeWire(steps, false), {5, 10, 0}, {}},
      {"in a straight row", MakeWire(corners, false), {15, 0, 0}, {{0, 0, 0}, {15, 0, 0}, {30, 0, 0}, {40, 0, 0}}},
  };
  for (const auto& c : cases) {
    const std::string before = Dump(c.body);
    const int edge = EdgeAt(c.body, c.place);
    BX_TOPOL_local_r_s local;
    // The call returns 0 even where the gap cannot be closed. The failure is told in the status,
    // and the body must then be unchanged.
    ASSERT_EQ(0, BX_EDGE_delete(1, &edge, nullptr, nullptr, &local)) << c.what;
    EXPECT_EQ(c.expected.empty() ? BX::LocalStatus::Failed : BX::LocalStatus::Good, local.status) << c.what;
    EXPECT_EQ(c.expected.empty() ? before : Dump(MakeWire(c.expected, false)), Dump(c.body)) << c.what;
  }
}

TEST_F(WireEdits, SplinesGoOnStraightToMeetTheirNeighbour) {
  // The curve ends at (10, 10) heading straight up, as its last two control points show. Carried
  // on along x = 10 it meets the line y = 13 at (10, 13), and that line is drawn back from 13 to
  // 10. Two edges remain, so the extension belongs to the spline's own edge.
  const CurvePtr bend = MakeBCurve({2, {0, 0, 0, 1, 1, 1}}, {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
  NetBuilder builder(BX::BodyType::Wire);
  builder.Along(bend, {0, 1});
  builder.Straight({10, 10, 0}, {13, 13, 0});
  builder.Straight({13, 13, 0}, {30, 13, 0});
  const int wire = builder.Commit(), edge = EdgeAt(wire, {11, 11, 0});
  BX_TOPOL_local_r_s local;
  ASSERT_EQ(0, BX_EDGE_delete(1, &edge, nullptr, nullptr, &local));
  EXPECT_EQ(BX::LocalStatus::Good, local.status);
  const int corner = VertexAt(wire, {10, 13, 0});
  EXPECT_EQ(2u,
            ListOf([&](int* n, int** list) { return BX_VERTEX_ask_oriented_edges(corner, n, list, nullptr); }).size());
  EXPECT_EQ(2u, EdgesIn(wire).size());
}

TEST_F(WireEdits, SplitAndMergedEdgesAreAsBefore) {
  const int block = MakeBlock();
  for (const bool keepStart : {true, false})
    for (const int edge : {edges[1], EdgeAt(block, {50, 0, 20}), EdgeAt(block, {0, 30, 0})}) {
      const int body = BodyOf(edge);
      const std::string before = Dump(body);
      int vertices[2], vertex = 0, added = 0;
      BX_EDGE_ask_vertices(edge, vertices);
      ASSERT_EQ(0, BX_EDGE_euler_split(edge, keepStart, &vertex, &added));
      EXPECT_EQ(0, CountFaults(body));
      EXPECT_TRUE(LinksAgree(body));
      int own[2];
      BX_EDGE_ask_vertices(edge, own);
      // The edge keeps its start or its end as asked, and the new vertex takes the other place:
      // with keepStart, own[0] is the old start and own[1] the new vertex.
      EXPECT_EQ(vertices[!keepStart], own[!keepStart]);
      EXPECT_EQ(vertex, own[keepStart]);
      ASSERT_EQ(0, BX_VERTEX_euler_merge_edges(vertex, edge));
      EXPECT_FALSE(IsLive(added));
      EXPECT_EQ(before, Dump(body));
    }
  EXPECT_EQ(BX::Error::CannotDo, BX_VERTEX_euler_merge_edges(At(0), edges[0]));
}

TEST_F(WireEdits, TurnedEdgesStayInTheirLoops) {
  const int block = MakeBlock(), edge = EdgeAt(block, {50, 0, 20});
  int before[2], after[2];
  BX_EDGE_ask_vertices(edge, before);
  ASSERT_EQ(0, BX_EDGE_reverse_2(1, &edge, nullptr));
  BX_EDGE_ask_vertices(edge, after);
  EXPECT_EQ(before[0], after[1]);
  EXPECT_EQ(before[1], after[0]);
  // Were the fins not turned along with their edge, the loops on both its faces would no longer
  // close.
  EXPECT_EQ(0, CountFaults(block));
  EXPECT_NEAR(120000, Volume(block), 1e-6);
}

TEST_F(WireEdits, CurvesAndPointsAreExchanged) {
  int former = 0, now = 0;
  BX_EDGE_ask_curve(edges[3], &former);
  ASSERT_EQ(0, BX_TOPOL_detach_geom(edges[3]));
  BX_EDGE_ask_curve(edges[3], &now);
  EXPECT_EQ(0, now);
  // The curve can be deleted now because the edge has let go of it.
  ASSERT_EQ(0, BX_ENTITY_delete(1, &former));

  // An arc over the last edge, which runs against it: first the curve, then the vertex.
  const int arc = MakeGeometry(MakeCircle({{35, 0, 0}, {0, 0, 1}}, 5));
  BX_EDGE_attach_curves_o_s options;
  const BX_LOGICAL_t against = 0;
  options.haveSenses = 1, options.senses = &against;
  ASSERT_EQ(0, BX_EDGE_attach_curves_2(1, &edges[3], &arc, &options, nullptr));
  BX_EDGE_ask_curve(edges[3], &now);
  EXPECT_EQ(arc, now);
  BX_INTERVAL_s interval;
  BX_EDGE_find_interval(edges[3], &interval);
  EXPECT_NEAR(kPi, interval.high - interval.low, 1e-12);
  EXPECT_EQ(edges[3], EdgeAt(row, {35, 5, 0}));

  const int end = At(40), point = MakePoint({35, 5, 0});
  // The vertex moves from (40, 0) to the top of the arc, a quarter turn on, so pi / 2 is left of
  // the interval. The new point already lies on the curve.
  ASSERT_EQ(0, BX_VERTEX_attach_points(1, &end, &point));
  BX_EDGE_find_interval(edges[3], &interval);
  EXPECT_NEAR(kPi / 2, interval.high - interval.low, 1e-12);
  EXPECT_EQ(0, CountFaults(row));

  // A line that is in use is copied, and runs the way that fits.
  int line = 0;
  BX_EDGE_ask_curve(edges[0], &line);
  ASSERT_EQ(0, BX_EDGE_attach_curves_2(1, &edges[1], &line, nullptr, nullptr));
  BX_EDGE_ask_curve(edges[1], &now);
  EXPECT_NE(line, now);
  EXPECT_EQ(0, CountFaults(row));
}

TEST_F(WireEdits, OnlyLoneVerticesCanBeDeleted) {
  const int point = MakePoint({1, 2, 3});
  int body = 0;
  ASSERT_EQ(0, BX_POINT_make_minimum_body(point, &body));
  const Tags vertices = VerticesIn(body);
  const int both[] = {vertices[0], At(0)};
  // One vertex that still has an edge makes the call refuse the whole list, so the lone one must
  // survive it. The next call passes a count of 1 and reaches just the first.
  EXPECT_EQ(BX::Error::CannotDo, BX_VERTEX_delete_acorn(2, both));
  EXPECT_TRUE(IsLive(vertices[0]));
  ASSERT_EQ(0, BX_VERTEX_delete_acorn(1, both));
  EXPECT_FALSE(IsLive(vertices[0]));
  EXPECT_EQ(BX::BodyType::General, TypeOf(body));
}

// All bodies of the session, whatever their order.
std::string DumpAll(const Tags& bodies) {
  // Sorts the dumps and keeps equal ones apart, so the text depends on which bodies there are and
  // not on the order in which the session lists them.
  std::multiset<std::string> dumps;
  for (const int body : bodies) dumps.insert(Dump(body, DumpWith::Labels));
  std::string all;
  for (const std::string& dump : dumps) all += dump + "\n";
  return all;
}

TEST_F(WireEdits, StaySoundInAnyOrderAndRollBack) {
  std::mt19937 random(3);
  const auto pick = [&](const Tags& tags) { return tags[random() % tags.size()]; };
  const auto bodies = [] { return ListOf([](int* n, int** list) { return BX_SESSION_ask_parts(n, list); }); };
  NetBuilder grid(BX::BodyType::General);
  // Twelve corners, four along x and three along y, each with an edge to the right and one
  // upwards: 24 edges in one net. Inner vertices have up to four edges, which a plain row could
  // not offer.
  for (int i = 0; i < 12; ++i) {
    const Vec3 corner{10.0 * (i % 4), 10.0 * (i / 4), 0};
    grid.Straight(corner, corner + Vec3{10, 0, 0});
    grid.Straight(corner, corner + Vec3{0, 10, 0});
  }
  const Tags members = EdgesIn(grid.Commit());
  int group = 0, partition = 0;
  ASSERT_EQ(0, BX_GROUP_create_from_entities(BodyOf(members[0]), 1000, 3, members.data(), &group));
  ASSERT_EQ(0, BX_SESSION_ask_curr_partition(&partition));

  std::vector<std::pair<int, std::string>> marks;
  for (int step = 0; step < 600; ++step) {
    // Step 0 makes the first mark, so there is one to go back to whenever a later step needs it.
    if (step % 20 == 0) {
      int mark = 0;
      ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
      marks.push_back({mark, DumpAll(bodies())});
    }
    const int body = pick(bodies());
    const Tags edges = EdgesIn(body);
    // A body without edges offers nothing to edit, so such a step is spent on going back to a
    // random mark, as is the last of every twenty.
    if (edges.empty() || step % 20 == 19) {
      const auto& [mark, dump] = marks[random() % marks.size()];
      ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
      ASSERT_EQ(dump, DumpAll(bodies()));
      continue;
    }
    // The three picks may name one edge twice; calls that take a list have to put up with that.
    const int edge = pick(edges), some[] = {edge, pick(edges), pick(edges)}, kind = static_cast<int>(random() % 9);
    const Tags vertices = VerticesIn(body);
    int ends[2], region = 0, code = 0;
    BX_EDGE_ask_vertices(edge, ends);
    switch (kind) {
      case 0:
        code = BX_VERTEX_remove_edge(ends[0], edge, nullptr);
        break;
      case 1:
        region = ListOf([&](int* n, int** list) { return BX_BODY_ask_regions(body, n, list); })[0];
        BX_REGION_combine_bodies(region, pick(bodies()));  // refused for the body itself
        break;
      case 2:
        code = BX_EDGE_euler_split(edge, step % 2, nullptr, nullptr);
        break;
      case 3:
        code = BX_EDGE_reverse_2(3, some, nullptr);
        break;
      case 4:
        code = BX_EDGE_delete_wireframe(1, &edge);
        break;
      case 5:
        code = BX_BODY_disjoin(body, nullptr, nullptr);
        break;
      case 6:
        code = BX_EDGE_remove_to_bodies(3, some, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
        break;
      case 7:
        code = BX_TOPOL_delete_redundant(int(vertices.size()), vertices.data());
        break;
      case 8:
        code = BX_EDGE_delete(1, &edge, nullptr, nullptr, nullptr);
        break;
    }
    // An edit that cannot be done geometrically must still return 0. The combining in case 1
    // leaves the code at 0, because it may be refused.
    EXPECT_EQ(0, code) << kind;
    // Looks at each body of the session and not just the one picked, since an edit may split off
    // new ones or use up another.
    for (const int each : bodies()) {
      ASSERT_TRUE(LinksAgree(each)) << kind;
      ASSERT_EQ(0, CountFaults(each)) << kind;
    }
  }
}

using RedundantTopology = KernelTest;

TEST_F(RedundantTopology, ImprintsAreTakenBack) {
  // The curves are projected onto the top at height 20. The line across covers x from -10 to 190
  // and cuts the face in two; the next stops at -10 + 60 = 50, so one face lies on both its sides.
  // The circle within makes a ring, and a quarter of the one round the corner cuts that corner
  // off.
  const struct {
    const char* what;
    CurvePtr curve;
    BX_INTERVAL_s interval;
    bool byFaces;  // remove what parts the two faces; else the edge
  } cases[] = {
      {"line across", MakeLine({-10, 30, 50}, {1, 0, 0}), {0, 200}, true},
      {"line that ends inside", MakeLine({-10, 30, 20}, {1, 0, 0}), {0, 60}, false},
      {"circle within", MakeCircle({{50, 30, 70}, {0, 0, 1}}, 10), {0, kTurn}, true},
      {"circle round a corner", MakeCircle({{0, 0, 20}, {0, 0, 1}}, 10), {0, kTurn}, false},
  };
  for (const auto& c : cases) {
    const int block = MakeBlock(), top = TopFace(block), curve = MakeGeometry(c.curve);
    const std::string before = Dump(block);
    BX_CURVE_project_r_s result;
    ASSERT_EQ(0, BX_CURVE_project(1, &curve, &c.interval, 1, &top, nullptr, &result, nullptr)) << c.what;
    ASSERT_EQ(1, result.edgeCount) << c.what;
    const int edge = result.edges[0];
    BX_CURVE_project_r_f(&result);
    BX_TOPOL_identify_redundant_o_s options;
    options.scope = BX::Redundant::GivenAndBounds;
    // Only the top is given, so the new edge must be found as one of its bounds.
    const Tags redundant =
        ListOf([&](int* n, int** list) { return BX_TOPOL_identify_redundant(1, &top, &options, n, list); });
    EXPECT_TRUE(std::ranges::find(redundant, edge) != redundant.end()) << c.what;

    const Tags faces = ListOf([&](int* n, int** list) { return BX_EDGE_ask_faces(edge, n, list); });
    const Tags given = c.byFaces ? faces : Tags{edge};
    BX_TOPOL_track_r_s track;
    ASSERT_EQ(0, BX_TOPOL_delete_redundant_2(int(given.size()), given.data(), nullptr, &track)) << c.what;
    BX_TOPOL_track_r_f(&track);
    EXPECT_FALSE(IsLive(edge)) << c.what;
    // Equal dumps mean that the vertices the imprint put on the block's old edges are gone too.
    EXPECT_EQ(before, Dump(block)) << c.what;
  }
}

TEST_F(RedundantTopology, WhatPartsFacesOrCurvesStays) {
  const int block = MakeBlock();
  const std::string before = Dump(block);
  Tags all = EdgesIn(block);
  for (const int vertex : VerticesIn(block)) all.push_back(vertex);
  // Each edge of the block parts two planes and each vertex is a corner, so naming everything must
  // remove nothing.
  ASSERT_EQ(0, BX_TOPOL_delete_redundant(int(all.size()), all.data()));
  EXPECT_EQ(before, Dump(block));

  const Vec3 points[] = {{0, 0, 0}, {10, 0, 0}, {25, 0, 0}, {25, 10, 0}};
  const int wire = MakeWire(points, false);
  const Tags vertices = VerticesIn(wire);
  // The vertex at 10 lies between two edges of one line and goes; the corner at (25, 0) and the
  // two ends stay.
  ASSERT_EQ(0, BX_TOPOL_delete_redundant(int(vertices.size()), vertices.data()));
  const Vec3 bend[] = {points[0], points[2], points[3]};
  EXPECT_EQ(Dump(MakeWire(bend, false)), Dump(wire));
}

TEST_F(RedundantTopology, AFullCircleEndsAsARing) {
  const int cylinder = MakeCylinder(5, 10);
  const std::string before = Dump(cylinder);
  const int rim = EdgeAt(cylinder, {5, 0, 10});
  int vertex = 0, second = 0, added = 0;
  // The first split of a ring merely puts a vertex on it, and no edge is added. It takes the
  // second to make two arcs.
  ASSERT_EQ(0, BX_EDGE_euler_split(rim, 1, &vertex, &added));
  EXPECT_EQ(0, added);
  ASSERT_EQ(0, BX_EDGE_euler_split(rim, 1, &second, &added));
  EXPECT_EQ(0, CountFaults(cylinder));
  const int both[] = {vertex, second};
  ASSERT_EQ(0, BX_TOPOL_delete_redundant(2, both));
  EXPECT_EQ(before, Dump(cylinder));
}

TEST_F(RedundantTopology, FacesMergeWhenTheirEdgeIsDeleted) {
  const int block = MakeBlock(), top = TopFace(block), curve = MakeGeometry(MakeLine({20, 0, 20}, {0, 1, 0}));
  const BX_INTERVAL_s interval = {0, 60};
  ASSERT_EQ(0, BX_CURVE_project(1, &curve, &interval, 1, &top, nullptr, nullptr, nullptr));
  const int larger = FaceAt(block, {50, 30, 20}), edge = EdgeAt(block, {20, 30, 20}), rim = EdgeAt(block, {50, 0, 20});
  BX_TOPOL_local_r_s local;
  ASSERT_EQ(0, BX_EDGE_delete(1, &edge, nullptr, nullptr, &local));
  EXPECT_EQ(BX::LocalStatus::Good, local.status);
  // The imprint at x = 20 parts the top into strips 20 and 80 wide. Once the edge is deleted, the
  // face of the wider strip covers the place of the other.
  EXPECT_EQ(larger, FaceAt(block, {10, 30, 20}));
  const std::string before = Dump(block);
  ASSERT_EQ(0, BX_EDGE_delete(1, &rim, nullptr, nullptr, &local));
  // The rim lies between two planes at right angles, which cannot become one face, so the call
  // returns 0 with a failed status and leaves the block as it was.
  EXPECT_EQ(BX::LocalStatus::Failed, local.status);
  EXPECT_EQ(before, Dump(block));
}

}  // namespace
