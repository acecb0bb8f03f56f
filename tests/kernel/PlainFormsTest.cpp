/*
 * Writes planes, cylinders, cones, spheres and tori as splines and checks that the kernel finds
 * the plain form in them again. Two tests hand single surfaces to PlainSurfaceOf; others alter a
 * whole body, send it through ReadAgain and look at the faces and edges that come back.
 * WriteAsSplines has to run before Shake where poles are to be moved, because Shake chooses what
 * to do by the class of surface it meets. Edits made through Modify run inside Change. The last
 * tests spoil a number on purpose and expect an error, or ask which curves are to stay splines.
 */
#include <set>

#include "Shapes.h"
#include "kernel/geometry/Plain.h"
#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "kernel/net.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"
#include "support/Splines.h"
#include "support/Turned.h"
#include "support/Up.h"

namespace {

using namespace kernel;
using PlainForms = KernelTest;

// Each row goes through AsSpline twice, as it is and turned, and the form found must coincide with
// the surface it came from. The rows mix narrow pieces with whole turns, and the ball reaches its
// pole.
TEST_F(PlainForms, AreFoundInSplines) {
  const struct {
    const char* name;
    SurfacePtr surface;
    UvBox within;
  } rows[] = {
      {"plane", MakePlane(kTilted), {{-3, 40}, {2, 9}}},
      {"pipe", MakeCylinder(kTilted, 4), {{0, kTurn}, {0, 7}}},
      {"fillet", MakeCylinder(kTilted, 4), {{1, 2.5}, {0, 70}}},
      {"cone", MakeCone(kTilted, 2, 0.4), {{1, 5}, {1, 9}}},
      {"ball", MakeSphere(kTilted, 4), {{0, kTurn}, {-1, kPi / 2}}},
      {"ring", MakeTorus(kTilted, 7, 2), {{0, 2}, {1, 3}}},
      {"whole ring", MakeTorus(kTilted, 7, 2), {{0, kTurn}, {-kPi, kPi}}},
  };
  for (const auto& [name, surface, within] : rows)
    for (const bool isTurned : {false, true}) {
      const SurfacePtr written = AsSpline(*surface, within, isTurned);
      const BSurface& spline = *As<BSurface>(written);
      const PlainSurface found = PlainSurfaceOf(spline);
      ASSERT_TRUE(found.surface) << name;
      const Facing facing = Coincident(*found.surface, *surface);
      EXPECT_NE(Facing::No, facing) << name;
      // The form found may face either way, so two flips have to be reckoned together. If it is
      // opposed to the first surface and the spline was turned as well, the two cancel and
      // isTurned must be false; if just one of them holds, it must be true.
      EXPECT_EQ((facing == Facing::Opposed) != isTurned, found.isTurned) << name;

      std::vector<Pole> bent = spline.poles;
      // A single pole in the middle moved by 1e-6 is already too much: the surface then has to be
      // refused, not taken for the nearest plain form.
      bent[bent.size() / 2].z += 1e-6;
      EXPECT_FALSE(PlainSurfaceOf(*MakeBSurface(spline.u, spline.v, bent)).surface) << name;
    }
  // The arc has radius 5 and the line runs upright at x = 5, so sweeping the one along z or
  // spinning the other about z draws the same cylinder, of radius 5 about the z axis.
  const CurvePtr arc = AsSpline(*MakeCircle({}, 5), {1, 3}), side = AsSpline(*MakeLine({5, 0, 0}, {0, 0, 1}), {0, 9});
  for (const SurfacePtr& drawn :
       {MakeSwept(arc, {0, 0, 1}), MakeSwept(arc, {0, 0, -1}), MakeSpun(side, {}, {0, 0, 1})}) {
    const PlainSurface found = PlainSurfaceOf(*drawn);
    ASSERT_TRUE(found.surface);
    EXPECT_NE(Facing::No, Coincident(*found.surface, *MakeCylinder(Frame(), 5)));
    // The axis runs through the origin, so the normal dotted with the point itself is below 0 just
    // where the drawn surface looks towards the axis. The cylinder looks outward, hence isTurned
    // must say the same.
    EXPECT_EQ(Dot(drawn->Normal({2, 0}), drawn->Point({2, 0})) < 0, found.isTurned);
  }
  // A short stretch lies between two knots, and tells no less.
  EXPECT_FALSE(PlainPieceOf(*As<BCurve>(Wave()), {0.1, 0.11}));
}

// Where numbers were rounded, as files do, a shallow piece tells little of its radius, a narrow one of its axis, and
// the pole of a ball where it looks: the plainest form counts that fits.
TEST_F(PlainForms, OfRoundedPiecesAreThePlainest) {
  const struct {
    SurfacePtr surface;
    UvBox within;
    // The grid to which the poles are rounded. In the first row a piece of 0.001 radians on a
    // radius of 1000 is 1 wide and rises by only 1000 * 0.001 * 0.001 / 8 = 0.000125, so an error
    // of 1e-10 weighs heavily on its radius.
    double step;
  } rows[] = {{MakeCylinder(kTilted, 1000), {{1, 1.001}, {0, 60}}, 1e-10},
              {MakeSphere(kTilted, 1000), {{0, kTurn}, {kPi / 2 - 0.001, kPi / 2}}, 1e-10},
              {MakeSphere(kTilted, 0.3), {{0, kPi / 2}, {0, kPi / 2}}, 1e-9},
              {MakeSphere(kTilted, 5), {{0, kTurn}, {0, kPi / 2}}, 4e-9},
              {MakeCone(kTilted, 5, kPi / 4), {{0, kPi / 2}, {0, 0.3}}, 1e-9}};
  for (const auto& [surface, within, step] : rows) {
    const SurfacePtr written = AsSpline(*surface, within);
    const BSurface& spline = *As<BSurface>(written);
    std::vector<Pole> rounded = spline.poles;
    for (Pole& pole : rounded)
      for (double* number : {&pole.x, &pole.y, &pole.z}) *number = std::round(*number / step) * step;
    const PlainSurface found = PlainSurfaceOf(*MakeBSurface(spline.u, spline.v, rounded));
    ASSERT_TRUE(found.surface) << surface->Class();
    // Only the class is compared, as rounding shifts the radius and the axis a little. A ball that
    // came back as a torus would fit the poles too, but it would fail here.
    EXPECT_EQ(surface->Class(), found.surface->Class());
  }
  // A lid crowned by so little is round about an axis more than a kilometre away, which tells nothing any more.
  std::vector<Pole> lid;
  // Three rows of two poles, in the order that the knots below ask for. The middle row is 0.0078
  // high, which lifts the curve by half of that, 0.0039, over a half width of 100: the radius is
  // about 100 * 100 / 0.0078, or 1.28 million.
  for (const double x : {-100, 0, 100})
    for (const double y : {-100, 100}) lid.push_back({x, y, x == 0 ? 0.0078 : 0, 1});
  EXPECT_FALSE(PlainSurfaceOf(*MakeBSurface({2, {0, 0, 0, 1, 1, 1}}, {1, {0, 0, 1, 1}}, lid)).surface);
}

// A call that fails is recorded by EXPECT_EQ without ending the test, and the class then stays 0
// unless the call has set it, which matches no class the tests ask for.
int ClassOfCurve(int edge) {
  int curve = 0, cls = 0;
  EXPECT_EQ(0, BX_EDGE_ask_geometry(edge, false, &curve, &cls, nullptr, nullptr, nullptr));
  return cls;
}

// Goes through a block in memory instead of a file on disk. The body handed in stays in the
// session, so a test can compare it with the one returned. The block has to be given back here,
// and at(0) throws if nothing was read.
int ReadAgain(int body) {
  BX_PART_transmit_o_s options;
  BX_MEMORY_block_s block;
  int count = 0, *parts = nullptr;
  EXPECT_EQ(0, BX_PART_transmit_b(1, &body, &options, &block));
  EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
  EXPECT_EQ(0, BX_MEMORY_block_f(&block));
  return Taken(count, parts).at(0);
}

// A button: half a ball under a flatter cap.
int MakeButton() {
  NetBuilder builder(BX::BodyType::Solid);
  builder.Face(MakeSphere(Frame(), 10), true, {{builder.Ring({}, 10, false)}});
  // The centre lies 7.5 below the rim, so at height 0 the radius is sqrt(12.5 * 12.5 - 7.5 * 7.5)
  // = 10, the same as that of the half ball. Both faces thus share one ring, each running along it
  // the other way, and the cap rises only to 5.
  builder.Face(MakeSphere(Frame({0, 0, -7.5}, kUp), 12.5), true, {{builder.Ring({}, 10)}});
  return builder.Commit();
}

// That another system has written all of a body as splines shows nowhere but at an edge that somebody has named.
TEST_F(PlainForms, ComeFromFiles) {
  checksBodies = false;  // the corners of a ball are none to a spline
  for (const int body :
       {MakeRoundBlock(3), MakeTurned({{12, 0}, {12, 15}, {8, 19}, {8, 40}}), MakeSheet(40, 30), MakeButton()}) {
    // The dump taken before the splines were written is the measure: what is read must give the
    // same text, not merely forms that are close.
    const std::string before = Dump(body);
    WriteAsSplines(body);
    EXPECT_EQ(before, Dump(ReadAgain(body)));

    int group = 0;
    // Putting the edge into a group names it, and its curve must then stay a spline. The check
    // below takes the first edge read for the first edge written, so it rests on their order being
    // kept.
    const int edge = EdgesIn(body).front();
    ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &edge, &group));
    EXPECT_EQ(BX_CLASS_bcurve, ClassOfCurve(EdgesIn(ReadAgain(body)).front()));
  }
}

// As numbers with so many decimals only put them, now this way and now that.
void Shake(int body, double off) {
  int turn = 0;
  // Sines of 1, 4, 9 and so on: 0.84, -0.76, 0.41. They jump about between -1 and 1 like chance,
  // yet come out the same on each run, so that a failure can be repeated.
  const auto next = [&] {
    ++turn;
    return std::sin(turn * turn);
  };
  // Takes the poles by value, since the spline in the model must not change under its reader. The
  // weights are left as they are.
  const auto shaken = [&](std::vector<Pole> poles) {
    for (Pole& pole : poles)
      for (double* number : {&pole.x, &pole.y, &pole.z}) *number += off * next();
    return poles;
  };
  Model& model = TheModel();
  for (const int face : FacesIn(body)) {
    // A reference into the model: assigning to it below replaces the surface in place, for all
    // faces that use it. A surface shared by two faces is therefore shaken twice.
    SurfacePtr& surface = std::get<SurfacePtr>(model.Modify<Geometry>(model.Get<Face>(face).surface).value);
    if (const auto* spline = As<BSurface>(surface)) {
      surface = MakeBSurface(spline->u, spline->v, shaken(spline->poles));
    } else {
      // A plain surface has no poles to move, so it is turned about a slanting line through the
      // middle of a block. At 60 from that line an angle of off / 60 moves a point by off, which
      // keeps both branches comparable.
      const double angle = off / 60 * next();
      surface = surface->Transformed(Transform::Rotation({50, 30, 10}, Unit({1, 2, 3}), angle));
    }
  }
}

// A rod of radius 10 whose upper end is cut aslant.
int MakeSlantedRod() {
  NetBuilder builder(BX::BodyType::Solid);
  // The plane z = 30 + x / 2. Over a radius of 10 it meets the rod between heights 25 and 35, so
  // the longer half axis of the ellipse is sqrt(100 + 25) = 10 * sqrt(1.25), while the shorter one
  // stays 10.
  const Frame cut({0, 0, 30}, {-0.5, 0, 1}, {1, 0, 0.5});
  const auto rim = [&, ellipse = MakeEllipse(cut, 10 * std::sqrt(1.25), 10)](bool forward) {
    return builder.Along(ellipse, {0, kTurn}, forward);
  };
  builder.Face(MakePlane(cut), true, {{rim(true)}});
  builder.Face(MakeCylinder(Frame(), 10), true, {{builder.Ring({}, 10)}, {rim(false)}});
  builder.Face(MakePlane(Frame({}, -kUp)), true, {{builder.Ring({}, 10, false)}});
  return builder.Commit();
}

// Places tell directions less exactly than edits compare them, and edits need faces that meet.
TEST_F(PlainForms, LieSquareAndMeetAsFarAsPlacesTell) {
  checksBodies = false;  // what is written with few decimals is unsound until it is read
  const struct {
    const char* what;
    int body;
    // off is the greatest shift that Shake gives, lean the slant that must survive the reading.
    // The row that leans rises by 0.000001 over a length of 100, which is 1e-8 and has to stay,
    // while the noise of the other rows has to go.
    double off, lean;
    bool isPlain = false;  // written as planes and cylinders
  } rows[] = {
      {"nine decimals", MakeGroovedBlock(), 5e-10, 0},
      {"less exact", MakeGroovedBlock(), 3e-9, 0},
      {"round, nine decimals", MakeFilletBlock(3), 5e-10, 0},
      {"round, less exact", MakeFilletBlock(3), 2e-9, 0},
      {"leans by more than that", MakeProfile({{0, 0}, {100, 0}, {100, 20}, {0, 20.000001}}), 5e-10, 1e-8},
      {"planes", MakeGroovedBlock(), 5e-9, 0, true},
      {"planes and fillets", MakeRoundBlock(3), 1e-9, 0, true},
      {"hexagonal", MakeProfile({{50, 0}, {100, 28}, {100, 72}, {50, 100}, {0, 72}, {0, 28}}), 5e-9, 0, true},
      {"directions with nine decimals", MakeGroovedBlock(), 5e-8, 0, true},
      {"directions with nine decimals, and a fillet", MakeFilletBlock(3), 5e-8, 0, true},
      {"directions with nine decimals, turned", MakeTurned({{12, 0}, {12, 15}, {8, 15}, {8, 40}}), 5e-8, 0, true},
      {"directions with nine decimals, cut aslant", MakeSlantedRod(), 5e-8, 0, true},
  };
  for (const auto& [what, body, off, lean, isPlain] : rows) {
    SCOPED_TRACE(what);
    if (!isPlain) WriteAsSplines(body);
    ASSERT_EQ(0, Change("shake", [&] { Shake(body, off); }));
    std::vector<Vec3> directions;
    double farthest = 0, largest = 0;
    const Net net = ReadNet(FacesIn(ReadAgain(body)));
    for (const Net::Face& face : net.faces) {
      // Compares class numbers, so it rests on their order. A face left as a spline would fail
      // here, before its directions are missed below.
      ASSERT_LE(face.surface->Class(), BX_CLASS_torus);
      if (const auto* plane = As<Plane>(face.surface)) directions.push_back(plane->frame.z);
      if (const auto* pipe = As<Cylinder>(face.surface)) directions.push_back(pipe->frame.z);
      for (const Net::Loop& loop : face.loops)
        for (const Net::Fin& fin : loop.fins)
          for (const double share : {0.0, 0.3, 1.0}) {
            const Net::Edge& edge = net.edges[fin.edge];
            const Vec3 place = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share));
            if (const auto* line = As<Line>(edge.curve)) directions.push_back(line->direction);
            // Each edge is measured from every face that has a fin on it, at both ends and at a
            // point between, so the largest height tells how far faces and edges miss each other.
            farthest = std::max(farthest, std::abs(face.surface->Height(place)));
          }
    }
    // The smaller of sine and cosine is 0 for directions that are parallel or square. Only values
    // below kSmooth count as a slip; larger ones, as between the slanted walls of the hexagon, are
    // meant.
    for (const Vec3& a : directions)
      for (const Vec3& b : directions)
        if (const double leans = std::min(Length(Cross(a, b)), std::abs(Dot(a, b))); leans < kSmooth)
          largest = std::max(largest, leans);
    EXPECT_LT(farthest, kLinear / 10);
    // Where lean is 0, directions must agree to kAngular. Where it is 1e-8, straightening the wall
    // altogether would be as wrong as leaving the noise in.
    EXPECT_NEAR(lean, largest, kAngular + lean / 10);
  }
}

// 50 long and 20 high, with round ends. Its walls lean by 1 in 20, its ends by so much more.
int MakeDraftedRib(double more = 0) {
  NetBuilder builder(BX::BodyType::Solid);
  // Signs in, places out: the half width shrinks from 10 at the foot to 9 at height 20, which is
  // the lean of 1 in 20.
  const auto at = [](double x, double y, double z) { return Vec3{20 * x, (10 - z / 20) * y, z}; };
  // Half a circle that starts at y = -side * radius and bulges away from the middle, so it ends
  // where the wall on the other side begins.
  const auto end = [&](double side, double z, bool forward) {
    return builder.Along(MakeCircle(Frame({20 * side, 0, z}, kUp, {0, -side, 0}), 10 - z / 20), {0, kPi}, forward);
  };
  NetBuilder::Fins top, bottom;
  for (const double s : {1, -1}) {
    builder.Polygon(std::vector{at(-s, -s, 0), at(s, -s, 0), at(s, -s, 20), at(-s, -s, 20)});
    // The axis points down, so the radius grows towards the foot. With more at 0 the half angle
    // has the tangent 0.05 of the walls; 4e-11 more moves the cone by about 8e-10 over the height
    // of 20.
    builder.Face(MakeCone(Frame({20 * s, 0, 0}, -kUp), 10, std::atan(0.05) + more), true,
                 {{end(s, 0, true), builder.Straight(at(s, s, 0), at(s, s, 20)), end(s, 20, false),
                   builder.Straight(at(s, -s, 20), at(s, -s, 0))}});
    // Both passes add one wall and one end, in walking order. After the second the top loop is
    // closed, and the bottom loop too, which runs the other way round as its face looks down.
    top.insert(top.end(), {builder.Straight(at(-s, -s, 20), at(s, -s, 20)), end(s, 20, true)});
    bottom.insert(bottom.end(), {end(s, 0, false), builder.Straight(at(s, -s, 0), at(-s, -s, 0))});
  }
  builder.Face(MakePlane(Frame({0, 0, 20}, kUp)), true, {top});
  builder.Face(MakePlane(Frame({}, -kUp)), true, {bottom});
  return builder.Commit();
}

// Else a wall that is dragged would tip, or not move at all.
TEST_F(PlainForms, HaveOneDraftRoundACorner) {
  checksBodies = false;
  const struct {
    const char* what;
    int body;
    double off;
    bool isPlain;
  } rows[] = {{"nine decimals", MakeDraftedRib(), 5e-10, false},
              {"planes and cones", MakeDraftedRib(), 1.5e-9, true},
              {"an angle with ten decimals", MakeDraftedRib(4e-11), 0, true}};
  for (const auto& [what, body, off, isPlain] : rows) {
    if (!isPlain) WriteAsSplines(body);
    ASSERT_EQ(0, Change("shake", [&] { Shake(body, off); })) << what;
    const Net net = ReadNet(FacesIn(ReadAgain(body)));
    for (const Net::Face& corner : net.faces)
      for (const Net::Face& wall : net.faces) {
        const auto* cone = As<Cone>(corner.surface);
        const auto* plane = As<Plane>(wall.surface);
        // Leaves out the lids, whose normals lie along the axis and give 1. The walls give about
        // 0.05, the sine of their lean, which is what the cone must hold as its own.
        if (!cone || !plane || std::abs(Dot(plane->frame.z, cone->frame.z)) > 0.5) continue;
        EXPECT_NEAR(cone->sin, std::abs(Dot(plane->frame.z, cone->frame.z)), kAngular / 5) << what;
      }
  }
}

// What somebody has said of a surface would be gone with it.
TEST_F(PlainForms, StayOneForAllFacesOnThem) {
  const int body = InHalves(MakeTurned({{12, 0}, {12, 30}}));
  // Looks up the wall on either side of the axis and gathers the surfaces in a set, so a size of 1
  // means that both halves lie on the same one.
  const auto wallsOf = [](int owner) {
    std::set<int> surfaces;
    for (const Vec3& place : {Vec3{0, 12, 15}, Vec3{0, -12, 15}})
      surfaces.insert(TheModel().Get<Face>(FaceAt(owner, place)).surface);
    return surfaces;
  };
  ASSERT_EQ(1, wallsOf(body).size());
  ASSERT_EQ(0, Change("spline", [&] {
              SurfacePtr& wall = std::get<SurfacePtr>(TheModel().Modify<Geometry>(*wallsOf(body).begin()).value);
              wall = AsSpline(*wall, {{0, kTurn}, {0, 30}});
            }));
  EXPECT_EQ(1, wallsOf(ReadAgain(body)).size());
}

// Each half has been written by itself, so that their numbers differ.
TEST_F(PlainForms, AreOneForHalves) {
  checksBodies = false;
  const int body = InHalves(MakeTurned({{12, 0}, {12, 15}, {8, 19}, {8, 40}}));
  Net net = ReadNet(FacesIn(body));
  // Keeps its own count between calls: the first shape moves up by 1e-10, the second by 2e-10, and
  // the edges go on where the faces stopped. No two shapes are moved alike.
  auto apart = [place = 0.0](const auto& shape) mutable {
    return shape->Transformed(Transform::Translation({0, 0, place += 1e-10}));
  };
  for (Net::Face& face : net.faces) face.surface = apart(face.surface);
  for (Net::Edge& edge : net.edges) edge.curve = apart(edge.curve);
  ASSERT_TRUE(CommitNet(net));
  WriteAsSplines(body);
  ASSERT_EQ(0, Change("shake", [&] { Shake(body, 5e-10); }));
  const auto surfaceAt = [](int owner, const Vec3& place) {
    return TheModel().Get<Face>(FaceAt(owner, place)).surface;
  };
  const Vec3 left{0, 12, 7}, right{0, -12, 7};
  const int read = ReadAgain(body);
  EXPECT_EQ(surfaceAt(read, left), surfaceAt(read, right));
  // Halfway up the cone, which narrows from 12 at height 15 to 8 at height 19 and so has radius 10
  // at 17.
  EXPECT_EQ(surfaceAt(read, {0, 10, 17}), surfaceAt(read, {0, -10, 17}));

  // Not what somebody has named.
  const int half = surfaceAt(body, left);
  int group = 0;
  // Naming one half's surface must keep it from being merged with the other, although the two are
  // as close as before.
  ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &half, &group));
  const int named = ReadAgain(body);
  EXPECT_NE(surfaceAt(named, left), surfaceAt(named, right));
}

// A spoiled number could keep the reader busy for ever.
TEST_F(PlainForms, RefuseAnEdgeThatWindsRoundAMillionTimes) {
  checksBodies = false;
  const int body = MakeCylinder(5, 8);
  WriteAsSplines(body);
  // The edge goes once round, so its range now covers a million turns. Writing still succeeds; it
  // is the reader that has to answer BadFile.
  ASSERT_EQ(0, Change("wind", [&] { TheModel().Modify<Edge>(EdgesIn(body).front()).t1 *= 1e6; }));
  BX_PART_transmit_o_s options;
  BX_MEMORY_block_s block;
  ASSERT_EQ(0, BX_PART_transmit_b(1, &body, &options, &block));
  EXPECT_EQ(BX::Error::BadFile, BX_PART_receive_b(block, nullptr, nullptr, nullptr));
  EXPECT_EQ(0, BX_MEMORY_block_f(&block));
}

// Parameters that hardly run over the face tell no volume, and that has to come to an end.
TEST_F(PlainForms, AreMeasuredWhereAKnotIsSpoiled) {
  checksBodies = false;
  const int body = MakeRoundBlock(3);
  WriteAsSplines(body);
  ASSERT_EQ(0, Change("spoil", [&] {
              Model& model = TheModel();
              SurfacePtr& surface =
                  std::get<SurfacePtr>(model.Modify<Geometry>(model.Get<Face>(FacesIn(body).front()).surface).value);
              const auto* spline = As<BSurface>(surface);
              Knots spoiled = spline->u;
              // Only the last two knots move, so their number still suits the poles, but nearly
              // the whole range now belongs to the last stretch.
              spoiled.values.back() = *(spoiled.values.end() - 2) = 1e9;
              surface = MakeBSurface(spoiled, spline->v, spline->poles);
            }));
  double volume = 0;
  EXPECT_NE(0, BX_TOPOL_eval_mass_props(1, &body, 1, nullptr, &volume, nullptr, nullptr, nullptr, nullptr));
}

// What is drawn in a sheet stays a spline with its poles; a solid that takes up the same curve is no drawing.
TEST_F(PlainForms, AreNotPutIntoDrawings) {
  // No file is read here: the class is asked straight after CommitNet. The same splines must stay
  // in the sheet and become lines in the block.
  for (const auto& [body, cls] : {std::pair{MakeSheet(40, 30), BX_CLASS_bcurve}, {MakeBlock(40, 30), BX_CLASS_line}}) {
    Net net = ReadNet(FacesIn(body));
    for (Net::Edge& edge : net.edges) edge.curve = AsSpline(*edge.curve, {edge.t0, edge.t1});
    ASSERT_TRUE(CommitNet(net));
    EXPECT_EQ(cls, ClassOfCurve(EdgesIn(body).front()));
  }
}

}  // namespace
