// Questions of place and measure, asked of small bodies.
#include <functional>

#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Distance.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Walk.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

class Queries : public KernelTest {};

BX_VECTOR_s At(double x, double y, double z) { return {{x, y, z}}; }
Vec3 From(const BX_VECTOR_s& v) { return {v.coord[0], v.coord[1], v.coord[2]}; }

// Places count as equal when less than 1e-8 apart. A place written with braces needs round
// brackets about it, or the macro would split it at its commas.
#define EXPECT_PLACE(expected, actual) EXPECT_LT(Distance(expected, actual), 1e-8)

// A ball whose part above a height is cut off.
int MakeDome(double radius, double height) {
  NetBuilder builder(BX::BodyType::Solid);
  // Radius 5 cut at height 3 leaves a rim of sqrt(25 - 9) = 4. The height may be negative, which
  // keeps less than half the ball, but it has to lie between -radius and radius.
  const double rim = std::sqrt(radius * radius - height * height);
  const SurfacePtr ball = MakeSphere(Frame({}, {0, 0, 1}), radius);
  builder.Face(ball, true, {{builder.Ring({0, 0, height}, rim, false)}});
  builder.Face(MakePlane(Frame({0, 0, height}, {0, 0, 1})), true, {{builder.Ring({0, 0, height}, rim)}});
  return builder.Commit();
}

// The cone's axis points down, so that it widens from the apex at the given height to the radius
// at 0. Radius 3 and height 4 make a slant of 5, which the expected areas use.
int MakeConeBody(double radius, double height) {
  NetBuilder builder(BX::BodyType::Solid);
  const SurfacePtr side = MakeCone(Frame({}, {0, 0, -1}), radius, std::atan2(radius, height));
  builder.Face(side, true, {{builder.Ring({}, radius)}});
  Net::Loop apex;
  // The apex is a loop without fins that holds only a vertex. The index is taken before the vertex
  // is added, so it points at the new one.
  apex.vertex = static_cast<int>(builder.net.vertices.size());
  builder.net.vertices.push_back({.point = {0, 0, height}});
  // Has to come before the base is added, since back() must still be the slope.
  builder.net.faces.back().loops.push_back(apex);
  builder.Face(MakePlane(Frame({}, {0, 0, -1})), true, {{builder.Ring({}, radius, false)}});
  return builder.Commit();
}

int MakeTorusBody(double major, double minor) {
  NetBuilder builder(BX::BodyType::Solid);
  // No loops at all: a torus closes on itself both ways and needs no border.
  builder.Face(MakeTorus(Frame({}, {0, 0, 1}), major, minor), true, {});
  return builder.Commit();
}

// Half a ball, or a quarter: the flat sides run through the poles of the ball's parameters.
int MakeHalfBall(double radius) {
  NetBuilder builder(BX::BodyType::Solid);
  // The circle stands in the plane x = 0 and runs through both poles. The ball and the flat side
  // share it, each running along it the other way, and the flat side looks to -x, so the half with
  // positive x is kept.
  const CurvePtr rim = MakeCircle(Frame({}, {-1, 0, 0}), radius);
  builder.Face(MakeSphere(Frame({}, {0, 0, 1}), radius), true, {{builder.Along(rim, {0, kTurn}, false)}});
  builder.Face(MakePlane(Frame({}, {-1, 0, 0})), true, {{builder.Along(rim, {0, kTurn})}});
  return builder.Commit();
}
int MakeQuarterBall(double radius) {
  NetBuilder builder(BX::BodyType::Solid);
  const Vec3 x{1, 0, 0}, y{0, 1, 0}, low{0, 0, -radius}, high{0, 0, radius};
  // From the lower pole up, through x and through y.
  const auto meridian = [&](const Vec3& through, bool forward) {
    // The circle starts at the lower pole, reaches the given direction after a quarter turn and
    // the upper pole after half a turn. The ball goes up through y and down through x; each flat
    // side takes one of these the other way and closes with the straight edge between the poles.
    return builder.Along(MakeCircle(Frame({}, Cross({0, 0, -1}, through), {0, 0, -1}), radius), {0, kPi}, forward);
  };
  builder.Face(MakeSphere(Frame({}, {0, 0, 1}), radius), true, {{meridian(y, true), meridian(x, false)}});
  builder.Face(MakePlane(Frame({}, -y)), true, {{meridian(x, true), builder.Straight(high, low)}});
  builder.Face(MakePlane(Frame({}, -x)), true, {{builder.Straight(low, high), meridian(y, false)}});
  return builder.Commit();
}

// The rounded rim at one end of a slot, as a sheet: half a turn to the left, a quarter of the tube.
int MakeHalfRim(const Vec3& middle, double major, double minor) {
  NetBuilder builder(BX::BodyType::Sheet);
  // Half a turn about the upright axis, from positive y through negative x to negative y. It
  // serves for the top of the tube at the full radius and for its inner side, which is smaller by
  // minor.
  const auto level = [&](double radius, double height, bool forward) {
    return builder.Along(MakeCircle(Frame(middle + Vec3{0, 0, height}, {0, 0, 1}), radius), {kPi / 2, 3 * kPi / 2},
                         forward);
  };
  const auto upright = [&](double side, bool forward) {
    const Vec3 outward{0, side, 0};
    // The circle's angle begins outward and turns upward, so a quarter turn is the top of the tube
    // and half a turn its inner side. With middle (30, 30, 19), major 6 and minor 1 the sheet
    // therefore goes from height 20 at radius 6 down to height 19 at radius 5.
    return builder.Along(MakeCircle(Frame(middle + major * outward, {side, 0, 0}, outward), minor), {kPi / 2, kPi},
                         forward);
  };
  builder.Face(MakeTorus(Frame(middle, {0, 0, 1}), major, minor), true,
               {{level(major, minor, true), upright(-1, true), level(major - minor, 0, false), upright(1, false)}});
  return builder.Commit();
}

// The outside of a bent tube, half a turn round: its ends lie as little farther out as other systems leave.
int MakeElbow(double major, double minor) {
  NetBuilder builder(BX::BodyType::Sheet);
  // Each end is a loop of its own round the tube. Its centre is 3e-9 farther out than the torus
  // has it, so the edges lie slightly off the surface, and the two directions leave the half with
  // positive y.
  const auto end = [&](double side) {
    return NetBuilder::Fins{
        builder.Along(MakeCircle(Frame({side * (major + 3e-9), 0, 0}, {0, side, 0}), minor), {0, kTurn}, side > 0)};
  };
  builder.Face(MakeTorus(Frame({}, {0, 0, 1}), major, minor), true, {end(1), end(-1)});
  return builder.Commit();
}

TEST_F(Queries, MeasureFaces) {
  const int fillet = MakeFilletBlock(4), dome = MakeDome(5, 3), cone = MakeConeBody(3, 4), torus = MakeTorusBody(10, 2);
  const int plate = MakePlate({.holes = {{30, 30, 5}}});
  const int half = MakeHalfBall(5), quarter = MakeQuarterBall(5);
  const int rounded = MakePlate({.holes = {{50, 30, 10}}});
  ASSERT_TRUE(RoundEdges(rounded, {{60, 30, 20}}, 2));
  // The middle of the rounded rim lies this far from the wall of the hole and below the top: 2 -
  // sqrt(2), about 0.586. The point asked below is thus (60.586, 30, 19.414).
  const double deep = 2 * (1 - std::sqrt(0.5));
  const struct {
    const char* what;
    int face;
    // Worked out by hand. The dome is a zone of height 3 + 5 = 8 on a radius of 5, so 2 * pi * 5 *
    // 8. The rim is the inner quarter of a tube of radius 2 about a circle of 12: the integral of
    // 12 + 2 * cos over that quarter is 6 * pi - 2, taken times 2 and a full turn.
    double area;
    // The half ball spans the place where the angle starts anew, so its box must run on past a
    // full turn, from 3/2 pi to 5/2 pi, and not be broken in two.
    BX_UVBOX_s uvbox;  // zero: not asked
    int u, v;          // whether it goes all the way round
  } cases[] = {
      {"plane with hole", TopFace(plate), 6000 - kPi * 25, {}, 0, 0},
      {"hole", FaceAt(plate, {35, 30, 10}), 200 * kPi, {0, 0, kTurn, 20}, 1, 0},
      {"fillet",
       FaceAt(fillet, {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)}),
       60 * 2 * kPi,
       {0, -60, kPi / 2, 0},
       0,
       0},
      {"dome", FaceAt(dome, {0, 0, -5}), 2 * kPi * 5 * 8, {0, -kPi / 2, kTurn, std::asin(0.6)}, 1, 0},
      {"half ball", FaceAt(half, {5, 0, 0}), 2 * kPi * 25, {3 * kPi / 2, -kPi / 2, 5 * kPi / 2, kPi / 2}, 0, 0},
      {"quarter ball", FaceAt(quarter, {3, 4, 0}), kPi * 25, {0, -kPi / 2, kPi / 2, kPi / 2}, 0, 0},
      {"cone", FaceAt(cone, {1.5, 0, 2}), kPi * 15, {0, -4, kTurn, 0}, 1, 0},
      {"rim of a hole",
       FaceAt(rounded, {60 + deep, 30, 20 - deep}),
       kTurn * 2 * (12 * kPi / 2 - 2),
       {0, kPi / 2, kTurn, kPi},
       1,
       0},
      {"torus", FaceAt(torus, {12, 0, 0}), kTurn * 2 * kTurn * 10, {0, -kPi, kTurn, kPi}, 1, 1},
  };
  for (const auto& c : cases) {
    double area = 0;
    EXPECT_EQ(0, BX_TOPOL_eval_mass_props(1, &c.face, 1, nullptr, &area, nullptr, nullptr, nullptr, nullptr));
    EXPECT_NEAR(c.area, area, 1e-9 * c.area) << c.what;
    int u = 0, v = 0;
    EXPECT_EQ(0, BX_FACE_is_periodic(c.face, &u, &v));
    EXPECT_EQ(c.u, u != BX::Periodic::No) << c.what;
    EXPECT_EQ(c.v, v != BX::Periodic::No) << c.what;
    BX_UVBOX_s box;
    EXPECT_EQ(0, BX_FACE_find_uvbox(c.face, &box));
    // Rows with an empty box have equal bounds, and their box is only asked for, not compared.
    if (c.uvbox.vLow == c.uvbox.vHigh) continue;
    EXPECT_NEAR(c.uvbox.uLow, box.uLow, 1e-8) << c.what;
    EXPECT_NEAR(c.uvbox.uHigh, box.uHigh, 1e-8) << c.what;
    EXPECT_NEAR(c.uvbox.vLow, box.vLow, 1e-8) << c.what;
    EXPECT_NEAR(c.uvbox.vHigh, box.vHigh, 1e-8) << c.what;
  }
  // The solids by their formulas: the torus 2 * pi * pi * 10 * 4, the cone a third of base times
  // height, 12 * pi, and the quarter ball a fourth of 4/3 * pi * 125.
  EXPECT_NEAR(kPi * kPi * 2 * 10 * 4, Volume(torus), 1e-9);
  EXPECT_NEAR(kPi * 9 * 4 / 3, Volume(cone), 1e-9);
  EXPECT_NEAR(kPi * 125 / 3, Volume(quarter), 1e-7);
}

// Where one round face runs into another smoothly, their curve is known least, and it must not matter.
TEST_F(Queries, MeasureFacesThatNearlyTouch) {
  checksBodies = false;
  for (const double off : {2e-9, -2e-9}) {
    const int body = MakeBlock();
    // A fillet of radius 1 on an upright edge runs into one of radius 4 along the top. They meet
    // in an intersection curve, the only edge of that kind in the body, as the count below
    // confirms.
    ASSERT_TRUE(RoundEdges(body, {{100, 0, 10}}, 1) && RoundEdges(body, {{100, 30, 20}}, 4));
    const double exact = Volume(body);
    int meetings = 0;
    const auto shift = [&] {
      Model& model = TheModel();
      for (const int edge : EdgesIn(body)) {
        // Held by value so that meeting, which points into this curve, outlives the replacement in
        // the model a few lines down.
        const CurvePtr curve = CurveOf(model, model.Get<Edge>(edge));
        const auto* meeting = As<IntersectionCurve>(curve);
        if (!meeting) continue;
        // Only the curve's own copy of the surface is moved; the face keeps its place. The edge is
        // then up to 2e-9 off, and more along the curve where the two surfaces are nearly tangent.
        const SurfacePtr shifted = meeting->a->Transformed(Transform::Translation({off, 0, 0}));
        model.Modify<Geometry>(model.Get<Edge>(edge).curve).value =
            MakeIntersectionCurve(shifted, meeting->b, meeting->chart);
        ++meetings;
      }
    };
    ASSERT_EQ(0, Change("shift", shift));
    EXPECT_EQ(1, meetings);
    // Far looser than the shift of 2e-9, since a small gap between nearly tangent faces moves
    // their curve by much more than the gap itself.
    EXPECT_NEAR(exact, Volume(body), 1e-5);
  }
}

// A key-shaped face, once with a spline in the place of a line, so that it is measured step by step.
TEST_F(Queries, MeasureFlatFacesInClosedForm) {
  const Frame frame({3, -40, 7}, {1, 2, 3}, {2, -1, 0});
  // Turns flat coordinates into places on the tilted plane, so the outline can be read in two
  // dimensions while the sums must cope with a slanting normal.
  const auto at = [&](double x, double y) { return frame.At(x, y); };
  const auto pole = [&](double x, double y) { return Pole{at(x, y).x, at(x, y).y, at(x, y).z, 1}; };
  const CurvePtr round = MakeCircle(Frame(at(5, 0), -frame.z, frame.x), 5),
                 hole = MakeCircle(Frame(at(5, 3), frame.z), 1);
  // Taking at(0, 0) away leaves a pure direction. The outline goes from (5, 5) to (12, -2), on to
  // (5, -5), and the half circle brings it back through (0, 0).
  const CurvePtr line = MakeLine(at(5, 5), at(1, -1) - at(0, 0)), far = MakeLine(at(12, -2), at(-7, -3) - at(0, 0));
  const CurvePtr spline = MakeBCurve({1, {0, 0, 1, 1}}, {pole(5, 5), pole(12, -2)});
  const Plane plane(frame);
  // The arcs hold bare pointers, so the curves above must live as long as the patches. The length
  // differs by curve: the line runs over 7 * sqrt(2), its true length, the spline from 0 to 1.
  const auto outline = [&](const CurvePtr& first, double length) {
    // Clockwise, as the face looks the other way.
    return std::vector<std::vector<Arc>>{{{first.get(), {0, length}, true, 1},
                                          {far.get(), {0, Length(at(-7, -3) - at(0, 0))}, true, 2},
                                          {round.get(), {kPi / 2, 3 * kPi / 2}, true, 3}},
                                         {{hole.get(), {0, kTurn}, true, 4}}};
  };
  const Patch exact{&plane, false, outline(line, 7 * std::sqrt(2))}, stepwise{&plane, false, outline(spline, 1)};
  // The tolerance widens from 1e-9 for the amount to 1e-7 and 1e-5 for the first and second
  // moments, in which distances from the origin enter once and twice and enlarge the rounding.
  const auto expectSame = [](const Moments& a, const Moments& b) {
    EXPECT_NEAR(a.amount, b.amount, 1e-9);
    EXPECT_LT(Distance(a.first, b.first), 1e-7);
    for (double Moments::*second : {&Moments::xx, &Moments::yy, &Moments::zz, &Moments::xy, &Moments::yz, &Moments::zx})
      EXPECT_NEAR(a.*second, b.*second, 1e-5);
  };
  // Half a disc of radius 5 gives 12.5 * pi, the triangle beside it 10 * 7 / 2 = 35, and the hole
  // of radius 1 takes away pi.
  EXPECT_NEAR(kPi * 12.5 + 35 - kPi, AreaOf(exact).amount, 1e-9);
  expectSame(AreaOf(stepwise), AreaOf(exact));
  expectSame(VolumeUnder(stepwise, {9, 9, 9}), VolumeUnder(exact, {9, 9, 9}));
}

TEST_F(Queries, FindWhatHoldsAPoint) {
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}}), top = TopFace(plate);
  const int dome = MakeDome(5, 3), ball = FaceAt(dome, {0, 0, -5});
  const int cone = MakeConeBody(3, 4), slope = FaceAt(cone, {1.5, 0, 2});
  const int hole = FaceAt(plate, {35, 30, 10}),
            rim = FaceAt(MakeHalfRim({30, 30, 19}, 6, 1), {24 + std::sqrt(0.5), 30, 19 + std::sqrt(0.5)}),
            elbow = FaceAt(MakeElbow(10, 2), {0, 12, 0});
  const struct {
    const char* what;
    int face;
    Vec3 point;
    // The face itself for a point within it, the edge or vertex for a point on its border, and 0
    // for one outside. The point beside the apex is only 0.005 from it and still has to belong to
    // the face. The other end of the slot lies on the full torus, but not on the half that the
    // sheet keeps.
    int holder;
  } cases[] = {
      {"inside", top, {50, 30, 20}, top},
      {"level with the hole's middle", top, {10, 30, 20}, top},
      {"level with a pocket's side", top, {50, 20, 20}, top},
      {"in the hole", top, {31, 30, 20}, 0},
      {"in the pocket", top, {70, 30, 20}, 0},
      {"beside", top, {-1, 30, 20}, 0},
      {"above", top, {50, 30, 20.1}, 0},
      {"on the hole's rim", top, {30, 35, 20}, EdgeAt(plate, {30, 35, 20})},
      {"on the outer rim", top, {50, 0, 20}, EdgeAt(plate, {50, 0, 20})},
      {"in a corner", top, {0, 0, 20}, VertexAt(plate, {0, 0, 20})},
      {"on the hole's wall", hole, {30, 25, 3}, hole},
      {"below the hole's wall", hole, {30, 25, -1}, 0},
      {"pole of the ball", ball, {0, 0, -5}, ball},
      {"pole cut off", ball, {0, 0, 5}, 0},
      {"other end of the slot, level with an edge", rim, {36, 30, 20}, 0},
      {"on the crown of a bent tube", elbow, {0, 10 - 3e-9, 2}, elbow},
      {"beyond the end of its crown", elbow, {0, 3e-9 - 10, 2}, 0},
      {"apex", slope, {0, 0, 4}, VertexAt(cone, {0, 0, 4})},
      {"beside the apex", slope, {0.003, 0, 3.996}, slope},
  };
  for (const auto& c : cases) {
    const BX_VECTOR_s position = At(c.point.x, c.point.y, c.point.z);
    BX_FACE_contains_vectors_o_s options;
    options.positions = &position;
    // Starts at -1 because 0 is a true answer, meaning outside; a call that left it alone would
    // otherwise pass for one.
    int holder = -1;
    EXPECT_EQ(0, BX_FACE_contains_vectors(c.face, &options, &holder));
    EXPECT_EQ(c.holder, holder) << c.what;
  }
}

// On a grid that runs through corners and touches holes, where a straight look tells nothing.
TEST_F(Queries, AreNotMisledByCornersAndTouches) {
  const int plate =
      MakePlate({.x = 40, .y = 40, .holes = {{10, 10, 5}, {10, 20, 4}, {30, 30, 5}}, .pockets = {{30, 10, 10, 10, 5}}});
  const int top = TopFace(plate);
  // Steps of 2.5 are exact in binary, so the grid hits the sides at 0 and 40, the pocket's corners
  // and the rims of the larger holes exactly. It also begins and ends outside the plate.
  for (double x = -2.5; x < 43; x += 2.5) {
    for (double y = -2.5; y < 43; y += 2.5) {
      const auto off = [&](double cx, double cy, double r) { return std::hypot(x - cx, y - cy) - r; };
      // The signed room to the nearest border: above 0 on the face, 0 on an edge, below 0 outside
      // or in a hole. At (20, 20) the pocket is nearest with max(10, 10) - 5 = 5; at (10, 15) the
      // first hole gives 0.
      const double room =
          std::min({off(10, 10, 5), off(10, 20, 4), off(30, 30, 5), std::max(std::abs(x - 30), std::abs(y - 10)) - 5,
                    std::min({x, y, 40 - x, 40 - y})});
      const BX_VECTOR_s position = At(x, y, 20);
      BX_FACE_contains_vectors_o_s options;
      options.positions = &position;
      int holder = 0, cls = 0;
      ASSERT_EQ(0, BX_FACE_contains_vectors(top, &options, &holder));
      if (holder) BX_ENTITY_ask_class(holder, &cls);
      // The class stays 0 where nothing holds the point. Where room is 0, both lines together
      // demand something that is neither a face nor nothing, hence an edge or a vertex.
      EXPECT_EQ(room > 1e-9, cls == BX_CLASS_face) << x << ' ' << y;
      EXPECT_EQ(room < -1e-9, cls == 0) << x << ' ' << y;
    }
  }
}

// Takes shapes whose middle is no help: a hole that leaves 1 on either side of the plate, a sliver
// of a ball 0.1 high, and faces with an apex, with poles or without any border.
TEST_F(Queries, FindAPointInsideEveryFace) {
  for (const int body :
       {MakePlate({.holes = {{50, 30, 29}}, .pockets = {{10, 30, 10, 40, 5}}}), MakeDome(5, 3), MakeDome(5, -4.9),
        MakeConeBody(3, 4), MakeTorusBody(10, 2), MakeFilletBlock(19), MakeHalfBall(5), MakeQuarterBall(5)}) {
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    for (int i = 0; i < count; ++i) {
      BX_VECTOR_s inside;
      EXPECT_EQ(0, BX_FACE_find_interior_vec(faces[i], nullptr, &inside)) << Dump(body);
      BX_FACE_contains_vectors_o_s options;
      options.positions = &inside;
      int holder = 0;
      EXPECT_EQ(0, BX_FACE_contains_vectors(faces[i], &options, &holder));
      // The point has to be held by the face itself. One on the border would give an edge or a
      // vertex, and one in a hole 0.
      EXPECT_EQ(faces[i], holder);
    }
    BX_MEMORY_free(faces);
  }
}

TEST_F(Queries, TellHowEdgesBendTheBody) {
  const int plate =
      MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{80, 10, 5, 5}}, .pockets = {{70, 40, 20, 20, 5}}});
  const int fillet = MakeFilletBlock(4);
  const struct {
    const char* what;
    // The fillet of radius 4 leaves the top at x = 96 without a bend, so its side is the one case
    // that must also count as smooth, at an angle as small as 1e-11.
    int edge, convexity;
  } cases[] = {
      {"outer rim", EdgeAt(plate, {50, 0, 20}), BX::Convexity::Convex},
      {"hole's rim", EdgeAt(plate, {35, 30, 20}), BX::Convexity::Convex},
      {"boss's foot", EdgeAt(plate, {85, 10, 20}), BX::Convexity::Concave},
      {"pocket's floor", EdgeAt(plate, {60, 40, 15}), BX::Convexity::Concave},
      {"fillet's side", EdgeAt(fillet, {96, 30, 20}), BX::Convexity::SmoothConvex},
  };
  for (const auto& c : cases) {
    int convexity = 0;
    // Neither true nor false, so an answer that was never written fails in every row.
    BX_LOGICAL_t isSmooth = 2;
    EXPECT_EQ(0, BX_EDGE_ask_convexity(c.edge, nullptr, &convexity));
    EXPECT_EQ(c.convexity, convexity) << c.what;
    EXPECT_EQ(0, BX_EDGE_is_smooth(c.edge, 1e-11, &isSmooth));
    EXPECT_EQ(c.convexity == BX::Convexity::SmoothConvex, isSmooth) << c.what;
  }
}

TEST_F(Queries, TellTheTypesOfLoops) {
  const int plate = MakePlate({.holes = {{30, 30, 5}}}), dome = MakeDome(5, 3), cone = MakeConeBody(3, 4);
  const struct {
    const char* what;
    int face;
    // In the order in which the face gives its loops. A wall that goes all the way round has two
    // winding loops and neither is outer; on the cone the apex takes the place of one of them.
    std::vector<int> types;
    bool hasOuter;
  } cases[] = {
      {"plate", TopFace(plate), {BX::LoopType::Outer, BX::LoopType::Inner}, true},
      {"hole", FaceAt(plate, {35, 30, 10}), {BX::LoopType::Winding, BX::LoopType::Winding}, false},
      {"dome", FaceAt(dome, {0, 0, -5}), {BX::LoopType::Lone}, true},
      {"cone", FaceAt(cone, {1.5, 0, 2}), {BX::LoopType::Winding, BX::LoopType::Vertex}, false},
  };
  for (const auto& c : cases) {
    int count = 0, *loops = nullptr, outer = 0;
    ASSERT_EQ(0, BX_FACE_ask_loops(c.face, &count, &loops));
    // Has to stop the test if the numbers differ, as the loop below uses the same index for both
    // lists.
    ASSERT_EQ(c.types.size(), std::size_t(count)) << c.what;
    for (int i = 0; i < count; ++i) {
      int type = 0;
      EXPECT_EQ(0, BX_LOOP_ask_type(loops[i], &type));
      EXPECT_EQ(c.types[i], type) << c.what << i;
    }
    EXPECT_EQ(0, BX_FACE_find_outer_loop(c.face, nullptr, &outer));
    // Where there is an outer loop it must be the first. Where there is none, the call still
    // succeeds and gives 0.
    EXPECT_EQ(c.hasOuter ? loops[0] : 0, outer) << c.what;
    BX_MEMORY_free(loops);
  }
  int count = 0, *faces = nullptr;
  // No edge ends at the apex, so its face can be found only through the loop that holds the
  // vertex.
  ASSERT_EQ(0, BX_VERTEX_ask_faces(VertexAt(cone, {0, 0, 4}), &count, &faces));
  ASSERT_EQ(1, count);
  EXPECT_EQ(FaceAt(cone, {1.5, 0, 2}), faces[0]);
  BX_MEMORY_free(faces);
}

TEST_F(Queries, BoxesAreTight) {
  const int torus = MakeTorusBody(10, 2), dome = MakeDome(5, 3), fillet = MakeFilletBlock(4);
  const int round = FaceAt(fillet, {96 + 4 * std::cos(1), 30, 16 + 4 * std::sin(1)});
  const struct {
    const char* what;
    int topol;
    // Curved shapes must be measured at their bulge, not at their vertices: the ring at the dome's
    // rim has radius 4, and the half rim reaches x = 24 between its ends at x = 30.
    Vec3 low, high;
  } cases[] = {
      {"torus", torus, {-12, -12, -2}, {12, 12, 2}},
      {"dome", dome, {-5, -5, -5}, {5, 5, 3}},
      {"fillet", round, {96, 0, 16}, {100, 60, 20}},
      {"half a rim", MakeHalfRim({30, 30, 19}, 6, 1), {24, 24, 19}, {30, 36, 20}},
      {"edge", EdgeAt(dome, {4, 0, 3}), {-4, -4, 3}, {4, 4, 3}},
      {"vertex", VertexAt(fillet, {0, 0, 0}), {0, 0, 0}, {0, 0, 0}},
  };
  for (const auto& c : cases) {
    BX_BOX_s box;
    EXPECT_EQ(0, BX_TOPOL_find_box(c.topol, &box));
    EXPECT_PLACE(c.low, From(box.low)) << c.what;
    EXPECT_PLACE(c.high, From(box.high)) << c.what;
  }

  // In a frame turned by 45 degrees, moved along x.
  const int block = MakeBlock(10, 10, 1);
  int shift = 0;
  const BX_VECTOR_s by = At(100, 0, 0);
  ASSERT_EQ(0, BX_TRANSF_create_translation(&by, &shift));
  BX_TOPOL_find_nabox_o_s options;
  // Only the x direction is set; it need not have length 1.
  options.frame.refDirection = At(1, 1, 0);
  BX_NABOX_s box;
  ASSERT_EQ(0, BX_TOPOL_find_nabox(1, &block, &shift, &options, &box));
  const double d = std::sqrt(0.5);
  // The block, 10 by 10, now begins at x = 100. Along (1, 1) its corners (100, 0) and (110, 10)
  // give 100 * d and 120 * d; across it (110, 0) gives -110 * d and (100, 10) gives -90 * d.
  EXPECT_PLACE((Vec3{100 * d, -110 * d, 0}), From(box.low));
  EXPECT_PLACE((Vec3{120 * d, -90 * d, 1}), From(box.high));
}

TEST_F(Queries, MeasureTheLeastDistance) {
  const int block = MakeBlock(10, 10, 10), torus = MakeTorusBody(100, 2),
            wire = MakeWire(std::vector<Vec3>{{20, 5, -5}, {20, 5, 30}}, false);
  const int top = TopFace(block), inside = MakeBlock(1000, 1000, 1000);
  const int ringSide = FaceAt(torus, {102, 0, 0});
  const int hover = MakeWire(std::vector<Vec3>{{4, 5, 13}, {6, 5, 14}}, false);
  const struct {
    const char* what;
    int a, b;
    // The ring's inner side has radius 98, and the nearest place is the one farthest from the
    // axis: sqrt(20 * 20 + 5 * 5) for the wire, the corner (10, 10) for the block. A solid counts
    // as full, so a wire within it is at distance 0.
    double distance;
  } cases[] = {
      {"wire beside", block, wire, 10},
      {"wire above a face", top, hover, 3},
      {"ring round a wire", ringSide, wire, 98 - std::hypot(20, 5)},
      {"ring round a block", torus, block, 98 - std::hypot(10, 10)},
      {"within", inside, hover, 0},
      {"a corner shared", inside, block, 0},
  };
  for (const auto& c : cases) {
    int found = 0;
    BX_RANGE_2_s range;
    EXPECT_EQ(0, BX_TOPOL_range_array(1, &c.a, 1, &c.b, nullptr, &found, &range));
    EXPECT_EQ(BX::RangeResult::Found, found);
    EXPECT_NEAR(c.distance, range.distance, 1e-8) << c.what;
    // The ends must name the bodies or faces that were asked about, in the order given, and the
    // two places must lie as far apart as the distance says.
    EXPECT_EQ(c.a, range.ends[0].entity) << c.what;
    EXPECT_EQ(c.b, range.ends[1].entity) << c.what;
    EXPECT_NEAR(c.distance, Distance(From(range.ends[0].position), From(range.ends[1].position)), 1e-8) << c.what;
  }

  const struct {
    Vec3 point;
    double distance;
  } points[] = {{{5, 5, 13}, 3}, {{5, 5, 5}, 0}, {{13, 14, 5}, 5}, {{10, 10, 10}, 0}};
  for (const auto& c : points) {
    BX_RANGE_1_s range;
    int found = 0;
    const BX_VECTOR_s position = At(c.point.x, c.point.y, c.point.z);
    EXPECT_EQ(0, BX_TOPOL_range_vector(block, &position, nullptr, &found, &range));
    EXPECT_NEAR(c.distance, range.distance, 1e-8);
  }
}

TEST_F(Queries, CompareFaces) {
  const int a = MakeBlock(10, 10, 10), b = MakeBlock(10, 10, 20), c = MakeBlock(10, 11, 10);
  const int bottom = FaceAt(a, {5, 5, 0}), other = FaceAt(b, {5, 5, 0}), wider = FaceAt(c, {5, 5, 0});
  const int roof = TopFace(a);
  const struct {
    // Same needs the same extent and the same side: a bottom of 10 by 11 is no match for one of 10
    // by 10. The sheet covers the same square at height 0 but looks up where the bottom looks
    // down, so it is opposed.
    int a, b, answer;
  } cases[] = {{bottom, other, BX::Coincidence::Same},
               {bottom, wider, BX::Coincidence::No},
               {bottom, roof, BX::Coincidence::No},
               {TopFace(MakeSheet(10, 10)), bottom, BX::Coincidence::Opposed}};
  for (const auto& pair : cases) {
    int answer = 0;
    EXPECT_EQ(0, BX_FACE_is_coincident(pair.a, pair.b, 1e-8, nullptr, &answer));
    EXPECT_EQ(pair.answer, answer);
  }
}

TEST_F(Queries, TheTipOfAConeCounts) {
  // A cone that stands on its tip at the origin, and a square below it.
  NetBuilder cone(BX::BodyType::Sheet);
  // Radius 5 at height 5 and half a right angle put the tip at height 0. Unlike in MakeConeBody no
  // vertex marks it, so box and distance must find it from the surface alone.
  cone.Face(MakeCone(Frame({0, 0, 5}, {0, 0, 1}), 5, kPi / 4), true, {{cone.Ring({0, 0, 5}, 5, false)}});
  NetBuilder square(BX::BodyType::Sheet);
  square.Polygon(std::vector<Vec3>{{-9, -9, -3}, {9, -9, -3}, {9, 9, -3}, {-9, 9, -3}});
  const int body = cone.Commit(), below = square.Commit(), face = FaceAt(body, {3, 0, 3});
  BX_BOX_s box;
  ASSERT_EQ(0, BX_TOPOL_find_box(face, &box));
  EXPECT_NEAR(0, box.low.coord[2], 1e-9);
  int found = 0;
  BX_RANGE_2_s range;
  ASSERT_EQ(0, BX_TOPOL_range_array(1, &body, 1, &below, nullptr, &found, &range));
  // From the tip at the origin straight down to the square at -3. Measured from the rim alone, the
  // distance would be 8.
  EXPECT_NEAR(3, range.distance, 1e-9);
}

// The line comes near the circle in two places, neither of them where that closes.
TEST_F(Queries, ACircleHasNoEnds) {
  // The circle closes at (10, 0, 0). The line passes 3 above it where y = 4, at x = 9.17 and x =
  // -9.17, so two gaps are due and none at the closing point.
  const CurvePtr circle = MakeCircle({}, 10), line = MakeLine({0, 4, 3}, {1, 0, 0});
  const std::vector<Gap> gaps =
      GapsBetween(TargetOn(*circle, circle->Parameters()), TargetOn(*line, line->Parameters()));
  ASSERT_EQ(2u, gaps.size());
  for (const Gap& gap : gaps) EXPECT_NEAR(3, gap.distance, 1e-9);
}

}  // namespace
