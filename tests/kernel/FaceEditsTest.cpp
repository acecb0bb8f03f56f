/*
 * Cuts faces of sample bodies along parameter lines and planes, merges them again, and takes
 * faces, loops and edges out of sheets. Cuts are checked by counting the new faces and edges and
 * by comparing volume or area, which a cut must not alter. Several tests keep a Dump of the body
 * and demand the same text once the edit is undone or refused. Tags found before an edit are often
 * used after it, so the steps rely on entities keeping their tags and can't be reordered.
 */
#include "Orphans.h"
#include "kernel/geometries.h"
#include "kernel/geometry/Isoline.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

#include "Shapes.h"

using namespace kernel;

namespace {

using FaceEdits = KernelTest;

TEST_F(FaceEdits, IsolinesFollowTheParameters) {
  const SurfacePtr surfaces[] = {
      MakePlane(kTilted),
      MakeCylinder(kTilted, 3),
      MakeCone(kTilted, 3, 0.4),
      MakeSphere(kTilted, 3),
      MakeTorus(kTilted, 5, 2),
      MakeSwept(Wave(), Unit({1, 2, 9})),
      MakeSpun(Wave(), {0, -9, 0}, {1, 0, 0}),
      MakeOffset(MakeSwept(Wave(), Unit({1, 2, 9})), 0.1),
      Hills(),
      Hills(true),
  };
  // The curve may have an interval of its own, so points are compared at equal shares of both
  // intervals: share 0.4 is 0.2 + 0.4 * 0.7 = 0.48 on the surface.
  for (const SurfacePtr& surface : surfaces)
    for (const bool constantU : {true, false}) {
      const std::string what = std::to_string(surface->Class()) + (constantU ? " u" : " v");
      const Interval other{0.2, 0.9};
      const auto line = IsolineOf(surface, constantU, 0.7, other);
      ASSERT_TRUE(line) << what;
      for (const double share : {0.0, 0.4, 1.0}) {
        const double t = other.At(share);
        ExpectNear(surface->Point(constantU ? Uv{0.7, t} : Uv{t, 0.7}), line->curve->Point(line->interval.At(share)),
                   1e-8, what);
      }
    }
}

// At v = pi/2 the sphere shrinks to its pole, and a cone of radius 0 has its tip at v = 0. The
// line would be a single point, so an empty result is expected.
TEST_F(FaceEdits, APoleHasNoIsoline) {
  EXPECT_FALSE(IsolineOf(MakeSphere(kTilted, 3), false, kPi / 2, {0, kTurn}));
  EXPECT_FALSE(IsolineOf(MakeCone(kTilted, 0, 0.4), false, 0, {0, kTurn}));
}

TEST_F(FaceEdits, FacesAreSplitAtAParameter) {
  const int plate = MakePlate({.holes = {{30, 30, 5}}}), fillet = MakeFilletBlock(4);
  // The fillet's axis lies at x = 96, z = 16; one radian round it is a point near (98.16, 30,
  // 19.37), on the bend and clear of its edges.
  const int wall = FaceAt(plate, {35, 30, 10}),
            round = FaceAt(fillet, {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)});
  const auto closed = [](const SurfacePtr& surface) {
    NetBuilder builder(BX::BodyType::Solid);
    builder.Face(surface, true, {});
    return builder.Commit();
  };
  const int ball = closed(MakeSphere(kTilted, 5)), ring = closed(MakeTorus(kTilted, 9, 2)),
            other = closed(MakeTorus(kTilted, 9, 2));
  // Cases share bodies and depend on their order; the face tags are read while the table is built,
  // before the first cut. A ball's first cut only adds an edge, as the face still hangs together
  // round the other side; the second, half way round, parts it. A ring cut once across and once
  // along is still one face. The hole interrupts the line over it, which makes two edges for one
  // new face.
  const struct {
    const char* what;
    int body, face, direction;
    double share;  // of the parameter box
    int edges, faces;
  } cases[] = {
      {"round wall across", plate, wall, BX::ParamDirection::V, 0.5, 1, 1},
      {"bend along", fillet, round, BX::ParamDirection::U, 0.5, 1, 1},
      {"over the hole", plate, TopFace(plate), BX::ParamDirection::V, 0.5, 2, 1},
      {"along the rim", fillet, TopFace(fillet), BX::ParamDirection::U, 0, 0, 0},
      {"ball from pole to pole", ball, FacesIn(ball)[0], BX::ParamDirection::U, 0, 1, 0},
      {"ball once more", ball, FacesIn(ball)[0], BX::ParamDirection::U, 0.5, 1, 1},
      {"ring", ring, FacesIn(ring)[0], BX::ParamDirection::U, 0, 1, 0},
      {"ring once more", ring, FacesIn(ring)[0], BX::ParamDirection::U, 0.5, 1, 1},
      {"ring across", other, FacesIn(other)[0], BX::ParamDirection::U, 0, 1, 0},
      {"and along", other, FacesIn(other)[0], BX::ParamDirection::V, 0, 1, 0},
  };
  for (const auto& c : cases) {
    BX_UVBOX_s box;
    ASSERT_EQ(0, BX_FACE_find_uvbox(c.face, &box));
    const bool isU = c.direction == BX::ParamDirection::U;
    const double t = isU ? box.uLow + c.share * (box.uHigh - box.uLow) : box.vLow + c.share * (box.vHigh - box.vLow);
    const double volume = Volume(c.body);
    int edges = 0, faces = 0;
    ASSERT_EQ(0, BX_FACE_split_at_param(c.face, t, c.direction, nullptr, &edges, nullptr, &faces, nullptr)) << c.what;
    EXPECT_EQ(c.edges, edges) << c.what;
    EXPECT_EQ(c.faces, faces) << c.what;
    EXPECT_NEAR(volume, Volume(c.body), 1e-6) << c.what;
  }
}

TEST_F(FaceEdits, APlaneSplitsWhatItCuts) {
  // The level plane crosses four sides and the hole's wall: 5 new edges, and 4 upright edges cut
  // in two. Through the axis, top, bottom and wall take two edges each, front and back one, while
  // 4 box edges and 2 rims are cut: 8 + 6 = 14. At x = 35 the plane only touches the wall, which
  // stays whole: 6 + 4 = 10.
  const struct {
    const char* what;
    int plane, faces, edges;  // more than before
  } cases[] = {
      {"level, through the hole's wall", MakePlaneAt({0, 0, 8}, {0, 0, 1}), 5, 9},
      {"through the hole's axis", MakePlaneAt({30, 0, 0}, {1, 0, 0}), 5, 14},
      {"along an edge", MakePlaneAt({0, 0, 20}, {-1, 0, 1}), 0, 0},
      {"beside", MakePlaneAt({0, 0, 21}, {0, 0, 1}), 0, 0},
      {"touching the wall", MakePlaneAt({35, 0, 0}, {1, 0, 0}), 4, 10},
  };
  for (const auto& c : cases) {
    const int plate = MakePlate({.holes = {{30, 30, 5}}});
    const int faces = CountFaces(plate), edges = static_cast<int>(EdgesIn(plate).size());
    const double volume = Volume(plate);
    ASSERT_EQ(0, BX_BODY_imprint_plane_2(plate, c.plane, nullptr, nullptr)) << c.what;
    EXPECT_EQ(c.faces, CountFaces(plate) - faces) << c.what;
    EXPECT_EQ(c.edges, static_cast<int>(EdgesIn(plate).size()) - edges) << c.what;
    EXPECT_NEAR(volume, Volume(plate), 1e-5) << c.what;
  }
}

TEST_F(FaceEdits, ARoundWallIsParted) {
  // From the top down; the last one lies across the two before it.
  const Vec3 normals[] = {{0, 0, 1}, {0.3, -0.2, 1}, {1, 0, 0}};
  // Three faces at first. Two planes across the wall add one each; the last, x = 0, halves both
  // caps and the three bands of the wall: 2 * 5 = 10.
  const int cylinder = MakeCylinder(15, 60);
  const std::string before = Dump(cylinder);
  const int faces[] = {4, 5, 10};
  for (int i = 0; i < 3; ++i) {
    ASSERT_EQ(0, BX_BODY_imprint_plane_2(cylinder, MakePlaneAt({0, 0, 45.0 - 20 * i}, normals[i]), nullptr, nullptr));
    EXPECT_EQ(faces[i], CountFaces(cylinder));
    EXPECT_NEAR(225 * 60 * kPi, Volume(cylinder), 1e-5);
  }
  int count = 0, *all = nullptr;
  ASSERT_EQ(0, BX_BODY_ask_faces(cylinder, &count, &all));
  ASSERT_EQ(0, BX_TOPOL_delete_redundant(count, all));
  BX_MEMORY_free(all);
  EXPECT_EQ(before, Dump(cylinder));
}

TEST_F(FaceEdits, AConeIsPartedThroughItsTip) {
  // Upright on its tip, with a half angle of 45 degrees.
  NetBuilder builder(BX::BodyType::Sheet);
  Net::Face& side =
      builder.Face(MakeCone(Frame({0, 0, 5}, {0, 0, 1}), 5, kPi / 4), true, {{builder.Ring({0, 0, 5}, 5, false)}});
  // The tip is a loop of its own with a vertex and no fins. At 45 degrees the radius of 5 at
  // height 5 runs out at the origin.
  side.loops.push_back({.vertex = 0});
  builder.net.vertices.push_back({});
  const int cone = builder.Commit();
  const std::string before = Dump(cone);
  const auto areaAt = [&](const Vec3& p) {
    const int face = FaceAt(cone, p);
    double area = 0;
    EXPECT_EQ(0, BX_TOPOL_eval_mass_props(1, &face, 1, nullptr, &area, nullptr, nullptr, nullptr, nullptr));
    return area / (25 * std::sqrt(2) * kPi);
  };
  // On this cone x + y = z means xy = 0, so the first plane cuts along two lines a quarter turn
  // apart; x = y cuts along two opposite ones. A probe must lie off the cut: (2, 0, 2) is on the
  // first, this point on the second.
  const Vec3 inQuarter{2 / std::sqrt(2), 2 / std::sqrt(2), 2};
  const struct {
    Vec3 normal;
    double share;
  } cases[] = {{{1, 1, -1}, 0.25}, {{1, -1, 0}, 0.5}};
  for (const auto& c : cases) {
    ASSERT_EQ(0, BX_BODY_imprint_plane_2(cone, MakePlaneAt({}, c.normal), nullptr, nullptr));
    ASSERT_EQ(2, CountFaces(cone));
    EXPECT_NEAR(c.share, areaAt(c.share < 0.5 ? inQuarter : Vec3{2, 0, 2}), 1e-9);
    EXPECT_NEAR(1 - c.share, areaAt({-2, 0, 2}), 1e-9);
    // The next plane needs an uncut cone.
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(cone, &count, &faces));
    ASSERT_EQ(0, BX_TOPOL_delete_redundant(count, faces));
    BX_MEMORY_free(faces);
    EXPECT_EQ(before, Dump(cone));
  }
}

TEST_F(FaceEdits, ASweptProfileBecomesAWireAgain) {
  const Vec3 a{0, 0, 0}, b{10, 0, 0}, c{10, 5, 0}, d{20, 0, 0}, far{30, 0, 0}, end{30, 5, 0};
  const struct {
    const char* what;
    std::vector<std::pair<Vec3, Vec3>> lines;
  } cases[] = {
      {"closed", {{a, b}, {b, c}, {c, a}}},
      {"branched", {{a, b}, {b, c}, {b, d}}},
      {"in two pieces", {{a, b}, {b, c}, {far, end}}},
  };
  for (const auto& c : cases) {
    NetBuilder builder(BX::BodyType::Wire);
    for (const auto& [from, to] : c.lines) builder.Straight(from, to);
    const int profile = builder.Commit();
    const std::string before = Dump(profile);
    const std::vector<int> edges = EdgesIn(profile);
    const BX_VECTOR_s up = {{0, 0, 3}};
    int count = 0, *faces = nullptr, others = -1;
    ASSERT_EQ(0, BX_BODY_sweep(profile, &up, 0, &count, &faces, nullptr)) << c.what;
    EXPECT_EQ(BX::BodyType::Sheet, TypeOf(profile)) << c.what;
    ASSERT_EQ(0, BX_FACE_delete_from_sheet(count, faces, nullptr, &others, nullptr)) << c.what;
    BX_MEMORY_free(faces);
    EXPECT_EQ(0, others) << c.what << ": all its edges stay in the profile";
    std::vector<int> swept = EdgesIn(profile);
    // Deleting the faces left their edges behind as wires. Those of the profile are told apart by
    // tag, so that only what the sweep added is deleted.
    std::erase_if(swept, [&](int edge) { return std::ranges::find(edges, edge) != edges.end(); });
    ASSERT_EQ(0, BX_EDGE_delete_wireframe(int(swept.size()), swept.data())) << c.what;
    EXPECT_EQ(edges, EdgesIn(profile)) << c.what;
    BX_BODY_set_type(profile, BX::BodyType::Wire, nullptr);
    EXPECT_EQ(before, Dump(profile)) << c.what;
  }
}

TEST_F(FaceEdits, ASheetFallsApart) {
  const int block = MakeBlock();
  const int faces[] = {FaceAt(block, {0, 30, 10}), TopFace(block), FaceAt(block, {100, 30, 10})};
  int sheet = 0;
  ASSERT_EQ(0, BX_FACE_make_sheet_body(3, faces, &sheet));
  const int top = TopFace(sheet), right = FaceAt(sheet, {100, 30, 10});
  int count = 0, *bodies = nullptr;
  ASSERT_EQ(0, BX_FACE_delete_from_sheet(1, &top, nullptr, &count, &bodies));
  EXPECT_EQ(0, count) << "the edges of the deleted face still join them";
  // Only the front and back edges of the deleted top still link left and right, so faces and bare
  // edges share one body. Without these edges it is a sheet in two pieces, yet one body until
  // disjoined.
  EXPECT_EQ(BX::BodyType::General, TypeOf(sheet));
  const int edges[] = {EdgeAt(sheet, {50, 0, 20}), EdgeAt(sheet, {50, 60, 20})};
  ASSERT_EQ(0, BX_EDGE_delete_wireframe(2, edges));
  EXPECT_EQ(BX::BodyType::Sheet, TypeOf(sheet));
  ASSERT_EQ(0, BX_BODY_disjoin(sheet, &count, &bodies));
  ASSERT_EQ(2, count);
  EXPECT_EQ(right, FaceAt(bodies[1], {100, 30, 10}));
  BX_MEMORY_free(bodies);

  const int side = FaceAt(block, {0, 30, 10});
  const std::string before = Dump(block);
  EXPECT_EQ(BX::Error::CannotDo, BX_FACE_delete_from_sheet(1, &side, nullptr, nullptr, nullptr));
  EXPECT_EQ(before, Dump(block));
}

TEST_F(FaceEdits, HolesOfASheetClose) {
  const int plate = MakePlate({.holes = {{30, 30, 5}, {60, 30, 5}}}), top = TopFace(plate);
  int sheet = 0, count = 0, *loops = nullptr;
  ASSERT_EQ(0, BX_FACE_make_sheet_body(1, &top, &sheet));
  ASSERT_EQ(0, BX_FACE_ask_loops(TopFace(sheet), &count, &loops));
  ASSERT_EQ(3, count);
  // The outer loop comes first in the list. The refusal must leave the inner loops alive, since
  // the next call deletes them by the same tags.
  EXPECT_EQ(BX::Error::CannotDo, BX_LOOP_delete_from_sheet_body(3, loops)) << "not the outer one";
  ASSERT_EQ(0, BX_LOOP_delete_from_sheet_body(2, loops + 1));
  EXPECT_EQ(4, static_cast<int>(EdgesIn(sheet).size()));
  BX_MEMORY_free(loops);

  const std::string before = Dump(plate);
  ASSERT_EQ(0, BX_FACE_ask_loops(top, &count, &loops));
  EXPECT_EQ(BX::Error::CannotDo, BX_LOOP_delete_from_sheet_body(1, loops + 1)) << "a wall stands on it";
  BX_MEMORY_free(loops);
  EXPECT_EQ(before, Dump(plate));
}

}  // namespace
