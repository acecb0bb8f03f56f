/*
 * Checks the geometry kernel's answers for surfaces that meet surfaces, curves that meet surfaces
 * or curves, feet of curves on surfaces, and points shared by three surfaces. Tables of cases with
 * known answers run through a loop, which puts the points found back into the shapes, where Height
 * must be about 0. Simple pairs must give lines, circles and ellipses in closed form; others give
 * a traced curve of class BX_CLASS_icurve, whose pieces are counted as closed or open. Touching is
 * held to looser bounds than crossing, as a touch fixes a place less sharply.
 */
#include <random>

#include "Shapes.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"

namespace kernel {
namespace {

// Bounds the search, as planes, cylinders and cones have no end. It stays put when Check moves a
// pair, so the pieces expected of a case must lie in it in both positions.
const Box kRoom{{-50, -50, -50}, {50, 50, 50}};

// A frame at a place, its axis along z unless told otherwise. Callers also pass axes that are not
// of length 1, such as {1, 0, 2}.
Frame At(double x, double y, double z, const Vec3& axis = {0, 0, 1}) { return {{x, y, z}, axis}; }

struct SurfacePair {
  const char* what;
  SurfacePtr a, b;
  // Compared in order with what is found, even when a and b change places. No row mixes kinds, so
  // the order of the pieces does not matter.
  std::vector<int> kinds;  // of the pieces; 0: a point
  // Holds for all pieces of the pair; a row cannot ask for one that touches beside one that
  // crosses.
  bool touches = false;
};

// Solves a pair four ways, in place and moved and in both orders, and expects the same kinds of
// piece each time. The motion turns about a slanted axis, so that an answer cannot rest on axes
// that lie along x, y or z.
void Check(const SurfacePair& c) {
  const Transform move = Transform::Rotation({1, 2, 3}, {1, 1, 0}, 0.7).Then(Transform::Translation({5, 0, -3}));
  for (bool moved : {false, true}) {
    const SurfacePtr a = moved ? c.a->Transformed(move) : c.a, b = moved ? c.b->Transformed(move) : c.b;
    for (bool swapped : {false, true}) {
      const Meeting meeting = IntersectSurfaces(swapped ? b : a, swapped ? a : b, kRoom);
      std::vector<int> kinds;
      for (const MeetingPiece& piece : meeting.pieces) {
        kinds.push_back(piece.curve ? piece.curve->Class() : 0);
        EXPECT_EQ(c.touches, piece.touches) << c.what;
        for (double share : {0.0, 0.15, 0.5, 0.77, 1.0}) {
          const Vec3 p = piece.curve ? piece.curve->Point(piece.interval.At(share)) : piece.point;
          // The looser bound leaves room for pairs that count as touching although they part a
          // little: over a length of 50, a turn of 5e-12 opens a gap of 2.5e-10.
          EXPECT_NEAR(0, a->Height(p), c.touches ? 1e-8 : 1e-12) << c.what;
          EXPECT_NEAR(0, b->Height(p), c.touches ? 1e-8 : 1e-12) << c.what;
        }
      }
      EXPECT_EQ(c.kinds, kinds) << c.what << moved << swapped;
    }
  }
}

constexpr int kLine = BX_CLASS_line, kCircle = BX_CLASS_circle, kEllipse = BX_CLASS_ellipse;

TEST(SurfaceIntersections, ClosedForms) {
  const Vec3 x{1, 0, 0}, z{0, 0, 1}, slanted{1, 0, 2};
  const SurfacePtr cylinder = MakeCylinder({}, 3), cone = MakeCone({}, 2, 0.5), sphere = MakeSphere({}, 5);
  const SurfacePtr torus = MakeTorus({}, 6, 2);
  // With off at 0 the normal (cos 0.02, 0, -sin 0.02) is that of a cone of half angle 0.02 where
  // it passes (3, 0, 0), so the plane would touch it along one line. With 5e-12 either way the
  // answer must still be that one touching line, rather than some long thin curve or nothing.
  const auto besideSlender = [](double off) {  // a plane, turned off the cone by less than directions are told apart
    return MakePlane(At(3, 0, 0, {std::cos(0.02 + off), 0, -std::sin(0.02 + off)}));
  };
  // Touching pairs have sizes that add up. Cylinders of radius 3 and 2 touch from outside with
  // axes 3 + 2 = 5 apart, from inside at 3 - 2 = 1, and cross in two lines at 4. Opposite cones 5
  // apart have radii 2 + z tan 0.5 and 3 - z tan 0.5, which sum to 5 at any height, hence one
  // line. The first cone's apex is at -2 / tan 0.5, about -3.66, and nothing goes on behind it, so
  // a plane at -40 misses it.
  const SurfacePair cases[] = {
      {"planes", MakePlane({}), MakePlane(At(1, 2, 3, slanted)), {kLine}},
      {"parallel planes", MakePlane({}), MakePlane(At(1, 2, 3)), {}},
      {"plane across a cylinder", MakePlane(At(0, 0, 4)), cylinder, {kCircle}},
      {"plane along a cylinder", MakePlane(At(2, 0, 0, x)), cylinder, {kLine, kLine}},
      {"plane beside a cylinder", MakePlane(At(3, 0, 0, x)), cylinder, {kLine}, true},
      {"plane clear of a cylinder", MakePlane(At(4, 0, 0, x)), cylinder, {}},
      {"slanted plane, cylinder", MakePlane(At(0, 0, 4, slanted)), cylinder, {kEllipse}},
      {"plane across a cone", MakePlane(At(0, 0, 4)), cone, {kCircle}},
      {"plane behind the apex", MakePlane(At(0, 0, -40)), cone, {}},
      {"plane across the apex", MakePlane(At(0, 0, -2 / std::tan(0.5))), cone, {0}, true},
      {"plane through a cone's axis", MakePlane(At(0, 0, 0, x)), cone, {kLine, kLine}},
      {"slanted plane, cone", MakePlane(At(0, 0, 4, slanted)), cone, {kEllipse}},
      {"plane a little off a cone", besideSlender(5e-12), MakeCone({}, 3, 0.02), {kLine}, true},
      {"plane a little into a cone", besideSlender(-5e-12), MakeCone({}, 3, 0.02), {kLine}, true},
      {"plane a little off a wide cone",
       MakePlane(At(0, 0, 0, {1, 0, -std::tan(0.01 + 5e-12)})),
       MakeCone(At(-300, 0, 0), 300, 0.01),
       {kLine},
       true},
      {"plane, sphere", MakePlane(At(0, 0, 4, slanted)), sphere, {kCircle}},
      {"plane on a sphere", MakePlane(At(0, 0, 5)), sphere, {0}, true},
      {"plane across a torus", MakePlane(At(0, 0, 1)), torus, {kCircle, kCircle}},
      {"plane on a torus", MakePlane(At(0, 0, 2)), torus, {kCircle}, true},
      {"plane through a torus' axis", MakePlane(At(0, 0, 0, x)), torus, {kCircle, kCircle}},
      {"parallel cylinders", cylinder, MakeCylinder(At(4, 0, 0), 2), {kLine, kLine}},
      {"cylinders side by side", cylinder, MakeCylinder(At(5, 0, 0), 2), {kLine}, true},
      {"cylinder within another", cylinder, MakeCylinder(At(1, 0, 0), 2), {kLine}, true},
      {"crossing pipes of one radius", cylinder, MakeCylinder(At(0, 0, 7, slanted), 3), {kEllipse, kEllipse}},
      {"cylinder, cone", cylinder, cone, {kCircle}},
      {"cylinder, sphere", cylinder, sphere, {kCircle, kCircle}},
      {"cylinder round a sphere", MakeCylinder({}, 5), sphere, {kCircle}, true},
      {"cylinder, torus", MakeCylinder({}, 5), torus, {kCircle, kCircle}},
      {"cylinder round a fillet", MakeCylinder({}, 8), torus, {kCircle}, true},
      {"opposite cones", cone, MakeCone(At(0, 0, 9, -z), 1, 0.3), {kCircle}},
      {"opposite cones side by side", cone, MakeCone(At(5, 0, 0, -z), 3, 0.5), {kLine}, true},
      {"wide cones, one a little turned",
       MakeCone(At(-300, 0, 0), 300, 0.01),
       MakeCone(At(300, 0, 0, {5e-12, 0, -1}), 300, 0.01),
       {kLine},
       true},
      {"cone within another", cone, MakeCone(At(1, 0, 0), 3, 0.5), {kLine}, true},
      {"spheres", sphere, MakeSphere(At(1, 2, 6), 4), {kCircle}},
      {"spheres side by side", sphere, MakeSphere(At(0, 9, 0), 4), {0}, true},
      {"nested spheres", sphere, MakeSphere({}, 4), {}},
      {"tori", torus, MakeTorus(At(0, 0, 3), 6, 2), {kCircle, kCircle}},
      {"ball in a tube", torus, MakeSphere(At(6, 0, 1), 1), {0}, true},
  };
  for (const SurfacePair& c : cases) Check(c);
  // The same radius about the same line is the same surface, though the axis points the other way
  // and starts at 8.
  EXPECT_TRUE(IntersectSurfaces(cylinder, MakeCylinder(At(0, 0, 8, -z), 3), kRoom).coincident);
}

// Nothing is traced where both run along one direction, though the offset has no bend of its own at the spline's end.
TEST(SurfaceIntersections, AreLinesBesideASplineThatEndsAtSpeedZero) {
  // The last two poles coincide, so the speed at parameter 1 is zero and gives no direction there.
  // On its way from x = 0 to 30 the spline passes 20 once, and the plane there holds the sweep
  // direction z, so the cut must be one line.
  const CurvePtr spline = MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{0, 0, 0}, {10, 10, 0}, {30, 0, 0}, {30, 0, 0}});
  for (const double distance : {1, -1}) {
    const SurfacePtr offset = MakeOffset(MakeSwept(spline, {0, 0, 1}), distance);
    const Meeting meeting = IntersectSurfaces(offset, MakePlane(At(20, 0, 0, {1, 0, 0})), kRoom);
    ASSERT_EQ(1, meeting.pieces.size());
    EXPECT_EQ(kLine, meeting.pieces[0].curve->Class());
    EXPECT_NEAR(0, offset->Height(meeting.pieces[0].curve->Point(0)), kLinear);
  }
}

// So is what a ball leaves that rolls round such a wall, and it touches that.
TEST(SurfaceIntersections, AreCirclesAroundTheAxisOfATurnedOffset) {
  const CurvePtr profile =
      MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{15, 0, 0}, {22, 0, 15}, {20, 0, 35}, {14, 0, 50}});
  const SurfacePtr wider = MakeOffset(MakeSpun(profile, {}, {0, 0, 1}), -2);
  // The wall's own point halfway along: x = (15 + 3 * 22 + 3 * 20 + 14) / 8 = 19.375 and z = (0 +
  // 3 * 15 + 3 * 35 + 50) / 8 = 25. A tube of radius 2 centred there lies against the offset,
  // which is 2 away from the wall, in one circle.
  const Vec3 centre = profile->Point(0.5);
  for (const SurfacePtr& other : {MakePlane(At(0, 0, 20)), MakeTorus(At(0, 0, centre.z), centre.x, 2)}) {
    const Meeting meeting = IntersectSurfaces(wider, other, kRoom);
    ASSERT_EQ(1, meeting.pieces.size());
    EXPECT_EQ(kCircle, meeting.pieces[0].curve->Class());
    EXPECT_NEAR(0, wider->Height(meeting.pieces[0].curve->Point(0)), kLinear);
  }
}

// Here the pieces are held to the right number of closed and open ones, to points on both
// surfaces, and to closing without a kink. Unlike in the closed forms, no room is given.
TEST(SurfaceIntersections, TracedCurvesLieOnBothAndClose) {
  const Vec3 x{1, 0, 0};
  const SurfacePtr pipe = MakeCylinder({}, 3), torus = MakeTorus({}, 6, 2);
  const struct {
    const char* what;
    SurfacePtr a, b;
    // A plane through the centre of the torus touches it twice at slope 1 / sqrt(8), about 0.354.
    // The cut is then two circles of radius 6, together 24 pi long, which the two touching points
    // divide into four open pieces. Slope 1 / 3 is just flatter and slope 2 steeper, and both give
    // two closed curves. The pipe of radius 2 at y = 2 reaches out to 4, past the wall at 3, so
    // its two mouths join into one curve.
    int closed, open;
    double length = 0;  // of all pieces, where it is known
  } cases[] = {
      {"thin pipe through a thick one", pipe, MakeCylinder(At(0, 0, 0, x), 2), 2, 0},
      {"pipes past each other's axis", pipe, MakeCylinder(At(0, 2, 0, x), 2), 1, 0},
      {"slanted plane, torus", MakePlane(At(0, 0, 0, {1, 0, 3})), torus, 2, 0},
      {"steep plane, torus", MakePlane(At(0, 0, 0, {2, 0, 1})), torus, 2, 0},
      {"plane that touches a torus inside", MakePlane(At(4, 0, 0, x)), torus, 0, 2},
      {"plane that touches a torus twice", MakePlane(At(0, 0, 0, {1, 0, std::sqrt(8)})), torus, 0, 4, 24 * kPi},
      {"pipes of nearly one radius", pipe, MakeCylinder(At(0, 0, 0, x), 3 - 1e-6), 2, 0},
      {"plane that cuts a cone open", MakePlane(At(2, 0, 0, x)), MakeCone({}, 0, 0.5), 0, 1},
      {"ball beside a pipe's axis", MakeSphere(At(3, 0, 0), 1), pipe, 1, 0},
      {"small ball in a big room", MakeSphere(At(3, 0, 40.3), 0.1), pipe, 1, 0, 0.2 * kPi},
      {"hills, plane", Hills(), MakePlane(At(0, 0, 0.5)), 0, 3},
      {"hills, pipe", Hills(true), MakeCylinder(At(6, 6, 0), 2), 1, 0},
      {"vase, pipe", MakeSpun(Wave(), {0, -9, 0}, x), MakeCylinder(At(4, -9, 0), 1), 2, 0},
  };
  for (const auto& c : cases) {
    for (bool swapped : {false, true}) {
      const Meeting meeting = IntersectSurfaces(swapped ? c.b : c.a, swapped ? c.a : c.b);
      int closed = 0, open = 0;
      double length = 0;
      for (const MeetingPiece& piece : meeting.pieces) {
        ASSERT_TRUE(piece.curve) << c.what;
        EXPECT_EQ(BX_CLASS_icurve, piece.curve->Class()) << c.what;
        const Interval whole = piece.interval;
        // Closed means that the curve is periodic, not just that its ends meet. The plane at x = 4
        // cuts two loops that leave the touching point and return to it, and these count as open.
        ++(piece.curve->Parameters().periodic ? closed : open);
        if (c.length > 0) length += piece.curve->ArcLength(whole);
        for (int i = 0; i <= 50; ++i) {
          const Vec3 p = piece.curve->Point(whole.At(i / 50.0));
          EXPECT_NEAR(0, c.a->Height(p), 1e-12) << c.what;
          EXPECT_NEAR(0, c.b->Height(p), 1e-12) << c.what;
        }
        if (!piece.curve->Parameters().periodic) continue;
        // The seam must not show: both ends agree in place and in direction.
        ExpectNear(piece.curve->Point(whole.low), piece.curve->Point(whole.high), 1e-13, c.what);
        ExpectNear(piece.curve->Tangent(whole.low), piece.curve->Tangent(whole.high), 1e-11, c.what);
      }
      EXPECT_EQ(c.closed, closed) << c.what << swapped;
      EXPECT_EQ(c.open, open) << c.what << swapped;
      if (c.length > 0) {
        // One percent of room, since the small ball's curve on the bent wall is just nearly a
        // circle of radius 0.1.
        EXPECT_NEAR(c.length, length, 1e-2 * c.length) << c.what;
      }
    }
  }
}

// Off by less than anyone can tell, two pipes that touch inside part where their curves had crossed: these go on as if
// they still did.
TEST(SurfaceIntersections, CrossThemselvesWherePipesHardlyTouch) {
  for (const double size : {1.0, 0.001})
    for (const double off : {0.0, 1e-9, -1e-9}) {
      // The narrow pipe reaches 0.5 + 3.5 = 4 sizes out, to the wall of the wide one, and touches
      // it from inside. Shifted outward by 1e-9, the two curves would strictly join into one;
      // shifted inward, they would pass each other by. Two pieces are wanted each time.
      const SurfacePtr wide = MakeCylinder({{}, {0, 0, 1}}, 4 * size);
      const SurfacePtr narrow = MakeCylinder({{0, 0.5 * size + off, 0}, {1, 0, 0}}, 3.5 * size);
      const Meeting meeting = IntersectSurfaces(wide, narrow, Box::Around({}, 10 * size));
      EXPECT_EQ(2, meeting.pieces.size()) << size << ' ' << off;
      for (const MeetingPiece& piece : meeting.pieces) {
        constexpr int kSteps = 5000;
        const double step = piece.interval.Length() / kSteps;
        Vec3 last = piece.curve->Point(piece.interval.low);
        double shortest = kEndless, longest = 0;
        for (int i = 1; i <= kSteps; ++i) {
          const Vec3 next = piece.curve->Point(piece.interval.At(double(i) / kSteps));
          // Length of a short chord for each unit of parameter. The parameter has to keep pace
          // with length, so a jump or a near stop at the crossing would push one of the two ratios
          // out of 0.9 to 1.1.
          shortest = std::min(shortest, Distance(last, next) / step);
          longest = std::max(longest, Distance(last, next) / step);
          last = next;
        }
        EXPECT_GT(shortest, 0.9) << size << ' ' << off;
        EXPECT_LT(longest, 1.1) << size << ' ' << off;
      }
    }
}

TEST(SurfaceIntersections, APipeTouchesItsBendInACircle) {
  const SurfacePtr bend = MakeTorus({}, 6, 2);
  for (const SurfacePtr& next : {MakeCylinder(At(6, 0, 0, {0, 1, 0}), 2), MakeSphere(At(6, 0, 0), 2)}) {
    int joints = 0;
    for (const MeetingPiece& piece : IntersectSurfaces(bend, next, Box::Around({6, 0, 0}, 3)).pieces) {
      // Pieces that cross are left out of the count. What matters is that the end circle at (6, 0,
      // 0) comes once, neither divided nor doubled.
      if (!piece.touches) continue;
      ++joints;
      ASSERT_TRUE(piece.curve);
      EXPECT_TRUE(Coincident(*piece.curve, *MakeCircle(At(6, 0, 0, {0, 1, 0}), 2)));
    }
    EXPECT_EQ(1, joints);
  }
}

TEST(SurfaceIntersections, WidePipesMeetInBothMouthsWhicheverIsFirst) {
  // The thin pipe spans z from 100 - 200 = -100 to 300, within the 400 that the thick one reaches
  // to either side, so it goes right through and leaves two mouths.
  const SurfacePtr thin = MakeCylinder(At(-200, 200, 100, {1, 0, 0}), 200);
  const SurfacePtr thick = MakeCylinder(At(100, 200, 0, {0, 1, 0}), 400);
  EXPECT_EQ(2u, IntersectSurfaces(thin, thick).pieces.size());
  EXPECT_EQ(2u, IntersectSurfaces(thick, thin).pieces.size());
}

// Planes that lie nearly along or across what they cut: places on the curve can still be named by a parameter.
TEST(SurfaceIntersections, HardlySlantedPlanesAreExact) {
  const SurfacePtr cylinder = MakeCylinder({}, 20), cone = MakeCone(At(0, 0, 3, {0, 0, -1}), 15, kPi / 4);
  // At 1e-9 the ellipse on the cylinder has a long half axis of about 20 / 1e-9 = 2e10. Doubles
  // near 1 are about 2e-16 apart, so a plain angle would step some 4e-6 along such a curve, far
  // more than the 1e-9 allowed below.
  for (const double lean : {1e-4, 1e-6, 5e-8, 1e-9}) {
    const struct {
      SurfacePtr surface, plane;
    } cases[] = {{cylinder, MakePlane(At(0, 4, 0, {0, 1, lean}))}, {cone, MakePlane(At(0, 0, 6, {lean, 0, 1}))}};
    for (const auto& c : cases) {
      const Meeting meeting = IntersectSurfaces(c.surface, c.plane, Box::Around({}, 60));
      EXPECT_FALSE(meeting.pieces.empty()) << lean;
      for (const MeetingPiece& piece : meeting.pieces)
        for (const double z : {0.0, 5.0, 10.0}) {
          // The place asked about is close to the cylinder's wall, which is at x = sqrt(400 - 16),
          // about 19.6, where y is 4. Nearest names a parameter for it, and asked again from the
          // point so found it has to come back to the same place.
          const Vec3 p = piece.curve->Point(piece.curve->Nearest({19, 4, z}));
          EXPECT_NEAR(0, c.surface->Height(p), 1e-9) << lean;
          EXPECT_NEAR(0, c.plane->Height(p), 1e-9) << lean;
          ExpectNear(p, piece.curve->Point(piece.curve->Nearest(p)), 1e-9, "place");
        }
    }
  }
}

TEST(SurfaceIntersections, APatchThatLiesInAPlaneIsTold) {
  const std::vector<Pole> corners{{0, 0, 0}, {0, 4, 0}, {5, 0, 0}, {5, 4, 0}};
  // A flat patch of 5 by 4 at z = 0. The meeting is told as coincident where both exist, whereas
  // Coincident also wants the same extent.
  const SurfacePtr patch = MakeBSurface({1, {0, 0, 1, 1}}, {1, {0, 0, 1, 1}}, corners);
  EXPECT_TRUE(IntersectSurfaces(patch, MakePlane({})).coincident);
  EXPECT_EQ(Facing::No, Coincident(*patch, *MakePlane({}))) << "the plane goes on";
}

// However the hills of a landscape lie, each line of one height is found once.
TEST(SurfaceIntersections, LinesOfOneHeightAreFoundOnce) {
  constexpr int kPoles = 8;
  // Eight poles of degree 3 need 8 + 3 + 1 = 12 knots.
  const Knots knots{3, {0, 0, 0, 0, 1, 2, 3, 4, 5, 5, 5, 5}};
  // Without a seed the generator starts from its standard default, so each run sees the same 40
  // landscapes.
  std::mt19937 random;
  for (int i = 0; i < 40; ++i) {
    std::vector<Pole> poles;
    // Poles are 10 apart, so that pole 10 lies at (10, 20). Heights go from 0.01 * 0 - 8 = -8 to
    // 0.01 * 1600 - 8 = 8, so the plane at 0 cuts through the middle of their range.
    for (int pole = 0; pole < kPoles * kPoles; ++pole)
      poles.push_back({10.0 * (pole / kPoles), 10.0 * (pole % kPoles), 0.01 * (random() % 1601) - 8});
    const Meeting meeting = IntersectSurfaces(MakeBSurface(knots, knots, poles), MakePlane({}));
    for (const MeetingPiece& piece : meeting.pieces)
      for (const MeetingPiece& other : meeting.pieces) {
        const Vec3 middle = piece.curve->Point(piece.interval.Middle());
        const double off = Distance(middle, other.curve->Point(other.curve->Nearest(middle, other.interval)));
        // Compares each piece with each, itself included. The middle of a piece must lie on that
        // piece and on no other, so a line found twice fails here, and so does a piece whose
        // Nearest misses its own point.
        EXPECT_EQ(&piece == &other, off < 1e-6) << i;
      }
  }
}

TEST(SurfaceIntersections, TracedCurvesCanBeFollowedFarther) {
  // A hyperbola, cut off near its vertex.
  const SurfacePtr plane = MakePlane(At(2, 0, 0, {1, 0, 0})), cone = MakeCone({}, 0, 0.5);
  // The hyperbola's vertex is at height 2 / tan 0.5, about 3.66, and so inside the box about 3.5.
  // Should no piece be found, at() throws instead of reading past the end.
  const CurvePtr curve = IntersectSurfaces(plane, cone, Box::Around({2, 0, 3.5}, 1)).pieces.at(0).curve;
  const Range range = curve->Parameters();
  const CurvePtr longer = MakeExtended(curve, {range.low - 5, range.high + 20});
  ASSERT_TRUE(longer);
  // The extension may go farther than asked, but not less far.
  EXPECT_LE(longer->Parameters().low, range.low - 5);
  EXPECT_GE(longer->Parameters().high, range.high + 20);
  for (double t : {range.low - 4, range.Middle(), range.high + 19}) {
    EXPECT_NEAR(0, plane->Height(longer->Point(t)), 1e-12);
    EXPECT_NEAR(0, cone->Height(longer->Point(t)), 1e-12);
  }
  // A parameter of the old range still names the same point, so places noted on the short curve
  // stay good on the longer one.
  ExpectNear(curve->Point(range.Middle()), longer->Point(range.Middle()), 1e-12, "inside");
  EXPECT_FALSE(MakeExtended(IntersectSurfaces(Hills(), MakePlane(At(0, 0, 0.5))).pieces.at(0).curve, {-9, 99}))
      << "the hills end";
}

TEST(CurveIntersections, WithSurfacesComeInOrder) {
  // A half angle of 45 degrees makes the normal of one side parallel to the side opposite. A line
  // that comes down this normal from 20000 away therefore has one hit, at 20000, and no second one
  // where it runs along the other side.
  const SurfacePtr torus = MakeTorus({}, 6, 2), leaning = MakeCone(Frame({}, Unit({1, 2, 3})), 2, kPi / 4);
  const double far = 2e4;
  const struct {
    const char* what;
    CurvePtr curve;
    // The line nearly along a cone's side meets it where -x = 5 + (1 + 1e-6) x, at x = -5 / (2 +
    // 1e-6), which is about -2.5. The other solution, x = -5e6, lies far outside {-20, 20}.
    Interval interval;
    SurfacePtr surface;
    // Rising parameters on the curve. A curve that lies in the surface gives the two ends of the
    // shared stretch, marked as touching. On an ellipse, a hit right beside the joint is told
    // once, as 0: the plane at y = -1e-9 asks for 2 sin t = -1e-9, strictly at 2 pi - 5e-10 and pi
    // + 5e-10, and the former becomes 0 and comes first. In the flat crossing the hits lie evenly
    // about the angle whose tangent is tan(0.01) / 1.5, at 1e-7, told as 0, and at twice that
    // angle less 1e-7.
    std::vector<double> expected;
    bool touches = false;
  } cases[] = {
      {"line, plane", MakeLine({0, 0, -4}, {0, 0, 1}), {-9, 9}, MakePlane({}), {4}},
      {"line that ends at a plane", MakeLine({0, 0, -4}, {0, 0, 1}), {-9, 4}, MakePlane({}), {4}},
      {"line that ends before it", MakeLine({0, 0, -4}, {0, 0, 1}), {-9, 3.9}, MakePlane({}), {}},
      {"line in a plane", MakeLine({1, 2, 0}, {0, 1, 0}), {-1, 2}, MakePlane({}), {-1, 2}, true},
      {"line, cylinder", MakeLine({-9, 0, 0}, {1, 0, 0}), {0, 20}, MakeCylinder({}, 3), {6, 12}},
      {"line beside a cylinder", MakeLine({-9, 3, 0}, {1, 0, 0}), {0, 20}, MakeCylinder({}, 3), {9}, true},
      {"line on a cylinder", MakeLine({0, 3, 0}, {0, 0, 1}), {0, 20}, MakeCylinder({}, 3), {0, 20}, true},
      {"line, one nappe", MakeLine({-9, 0, 1}, {1, 0, 0}), {0, 20}, MakeCone({}, 0, kPi / 4), {8, 10}},
      {"line nearly along one side of a cone",
       MakeLine({}, Unit({1, 0, 1 + 1e-6})),
       {-20, 20},
       MakeCone({}, 5, kPi / 4),
       {-5 / (2 + 1e-6) * std::hypot(1, 1 + 1e-6)}},
      {"line, other nappe", MakeLine({-9, 0, -1}, {1, 0, 0}), {0, 20}, MakeCone({}, 0, kPi / 4), {}},
      {"line from far away, along the other side of a cone",
       MakeLine(leaning->Point({}) + far * leaning->Normal({}), -leaning->Normal({})),
       {0, 2 * far},
       leaning,
       {far}},
      {"line, sphere", MakeLine({-9, 0, 3}, {1, 0, 0}), {0, 20}, MakeSphere({}, 5), {5, 13}},
      {"line, torus", MakeLine({-9, 0, 0}, {1, 0, 0}), {0, 20}, torus, {1, 5, 13, 17}},
      {"long line, thin torus",
       MakeLine({}, {1, 0, 0}),
       {-300, 260},
       MakeTorus({}, 2, 0.25),
       {-2.25, -1.75, 1.75, 2.25}},
      {"line on top of a torus", MakeLine({-9, 0, 2}, {1, 0, 0}), {0, 20}, torus, {3, 15}, true},
      {"endless line, torus", MakeLine({-9, 0, 0}, {1, 0, 0}), {-kEndless, kEndless}, torus, {1, 5, 13, 17}},
      {"circle, plane", MakeCircle({}, 2), {0, kTurn}, MakePlane(At(1, 0, 0, {1, 0, 0})), {kPi / 3, 5 * kPi / 3}},
      {"arc, plane", MakeCircle({}, 2), {0, 2}, MakePlane(At(1, 0, 0, {1, 0, 0})), {kPi / 3}},
      {"circle at a plane", MakeCircle({}, 2), {0, kTurn}, MakePlane(At(-2, 0, 0, {1, 0, 0})), {kPi}, true},
      {"circle, cylinder", MakeCircle({}, 2), {0, kTurn}, MakeCylinder(At(2, 0, 0), 2), {kPi / 3, 5 * kPi / 3}},
      {"circle on a sphere", MakeCircle(At(0, 0, 3), 4), {1, 2}, MakeSphere({}, 5), {1, 2}, true},
      {"ellipse, plane near its joint",
       MakeEllipse({}, 4, 2),
       {0, kTurn},
       MakePlane(At(0, -1e-9, 0, {0, 1, 0})),
       {0, kPi + 5e-10}},
      {"ellipse crossed flatly beside its joint",
       MakeEllipse({}, 1.5, 1),
       {0, kTurn},
       MakePlane(Frame(MakeEllipse({}, 1.5, 1)->Point(1e-7), {std::cos(0.01), std::sin(0.01), 0})),
       {0, 2 * std::atan2(std::sin(0.01), 1.5 * std::cos(0.01)) - 1e-7}},
      {"ellipse at a plane in its joint",
       MakeEllipse({}, 4, 2),
       {0, kTurn},
       MakePlane(At(4, 0, 0, {1, 0, 0})),
       {0},
       true},
      {"ellipse, plane", MakeEllipse({}, 4, 2), {0, kTurn}, MakePlane(At(2, 0, 0, {1, 0, 0})), {kPi / 3, 5 * kPi / 3}},
  };
  for (const auto& c : cases) {
    const std::vector<CurveHit> hits = IntersectCurve(*c.curve, c.interval, *c.surface);
    ASSERT_EQ(c.expected.size(), hits.size()) << c.what;
    for (size_t i = 0; i < hits.size(); ++i) {
      // At a touch the height grows with the square of the way along the curve, so 1e-8 of height
      // leaves the parameter open by about 1e-4.
      EXPECT_NEAR(c.expected[i], hits[i].t, c.touches ? 1e-4 : 1e-11) << c.what;
      EXPECT_EQ(c.touches, hits[i].touches) << c.what;
      // The surface parameters of a hit must name the same point as the curve's.
      ExpectNear(hits[i].point, c.surface->Point(hits[i].uv), 2e-8, c.what);
    }
  }
}

// However close a curve runs beside a surface, or beside another curve, the answer comes as soon.
TEST(CurveIntersections, CostAlikeWhereThingsNearlyLieInEachOther) {
  const SurfacePtr pipe = MakeCylinder(At(0, 0, 0), 5), thin = MakeCylinder(At(0, 0, 0, {1, 0, 0}), 3);
  const CurvePtr mouth = IntersectSurfaces(pipe, thin).pieces.at(0).curve;
  // The smaller the turn, the closer the mouth comes to lying in the turned pipe, and to its own
  // turned copy. The limits on work below are the same for each turn, so a search that splits ever
  // finer near such a pair would overrun them.
  for (const double turn : {0.1, 1e-2, 1e-3, 1e-4, 1e-5, 1e-6, 1e-7, 2e-8}) {
    const Transform motion = Transform::Rotation({}, Unit({1, 2, 3}), turn);
    const SurfacePtr turned = pipe->Transformed(motion);
    // workDone runs on from call to call, so the cost of one call is the difference.
    long long before = workDone;
    const std::vector<CurveHit> hits = IntersectCurve(*mouth, mouth->Parameters(), *turned);
    EXPECT_LT(workDone - before, 10'000) << turn;
    EXPECT_GE(hits.size(), 2u) << turn;
    for (const CurveHit& hit : hits) EXPECT_NEAR(0, turned->Height(hit.point), 1e-8) << turn;
    before = workDone;
    // The hits are dropped here; this call is made for its cost.
    IntersectCurves(*mouth, mouth->Parameters(), *mouth->Transformed(motion), mouth->Parameters());
    EXPECT_LT(workDone - before, 100'000) << turn;
  }
}

TEST(CurveIntersections, WithCurves) {
  const CurvePtr circle = MakeCircle({}, 5), ellipse = MakeEllipse({}, 5, 3);
  const struct {
    const char* what;
    CurvePtr a;
    Interval ia;
    CurvePtr b;
    Interval ib;
    // For an overlap, the two ends of the shared stretch. In the row "one line" the second line
    // covers x from 13 down to 3 and the first from 0 to 9, so they share 3 to 9.
    std::vector<double> expected;  // on the first
    bool overlaps = false;
  } cases[] = {
      {"lines", MakeLine({0, 0, 1}, {1, 0, 0}), {0, 9}, MakeLine({4, 4, 1}, {0, 1, 0}), {-9, 9}, {4}},
      {"skew lines", MakeLine({0, 0, 1}, {1, 0, 0}), {0, 9}, MakeLine({4, 4, 2}, {0, 1, 0}), {-9, 9}, {}},
      {"lines that meet outside", MakeLine({0, 0, 1}, {1, 0, 0}), {0, 3}, MakeLine({4, 4, 1}, {0, 1, 0}), {-9, 9}, {}},
      {"one line", MakeLine({}, {1, 0, 0}), {0, 9}, MakeLine({4, 0, 0}, {-1, 0, 0}), {-9, 1}, {3, 9}, true},
      {"lines end to end", MakeLine({}, {1, 0, 0}), {0, 4}, MakeLine({4, 0, 0}, {1, 0, 0}), {0, 5}, {4}},
      {"line, circle", MakeLine({-9, 3, 0}, {1, 0, 0}), {0, 20}, circle, {0, kTurn}, {5, 13}},
      {"line, half a circle", MakeLine({-9, 3, 0}, {1, 0, 0}), {0, 20}, circle, {0, 1.5}, {13}},
      {"line through a circle", MakeLine({5, 0, -3}, {0, 0, 1}), {0, 20}, circle, {0, kTurn}, {3}},
      {"circles", circle, {0, kTurn}, MakeCircle(At(5, 0, 0), 5), {0, kTurn}, {kPi / 3, 5 * kPi / 3}},
      {"linked circles", circle, {0, kTurn}, MakeCircle(At(5, 0, 0, {0, 1, 0}), 5), {0, kTurn}, {}},
      {"circles across", circle, {0, kTurn}, MakeCircle(At(5, 0, 5, {0, 1, 0}), 5), {0, kTurn}, {0}},
      {"arcs of one circle", circle, {0, 2}, circle, {1, 3}, {1, 2}, true},
      {"ellipse, line", ellipse, {0, kTurn}, MakeLine({2.5, 0, 0}, {0, 1, 0}), {-9, 9}, {kPi / 3, 5 * kPi / 3}},
      {"ellipse, circle", ellipse, {1, 6}, MakeCircle({}, 3), {0, kTurn}, {kPi / 2, 3 * kPi / 2}},
  };
  for (const auto& c : cases) {
    const std::vector<CurvesHit> hits = IntersectCurves(*c.a, c.ia, *c.b, c.ib);
    ASSERT_EQ(c.expected.size(), hits.size()) << c.what;
    for (size_t i = 0; i < hits.size(); ++i) {
      // The ellipse and the circle of radius 3 touch at the ends of the short axis instead of
      // crossing, which leaves the parameter less sharp, so that row alone gets 1e-4.
      EXPECT_NEAR(c.expected[i], hits[i].ta, 1e-4 * (std::string(c.what) == "ellipse, circle") + 1e-10) << c.what;
      EXPECT_EQ(c.overlaps, hits[i].overlaps) << c.what;
      ExpectNear(hits[i].point, c.b->Point(hits[i].tb), 1e-8, c.what);
    }
  }
}

// A foot has to run in step with its curve: the same share of both intervals gives a point and the
// place on the surface nearest to it. The class is checked too, so that a foot which is a line,
// circle or B-curve is not handed out as a traced curve.
TEST(Projections, AreTheFeetOfTheCurve) {
  const SurfacePtr plane = MakePlane({}), cylinder = MakeCylinder({}, 3), sphere = MakeSphere({}, 9);
  const struct {
    const char* what;
    CurvePtr curve;
    Interval interval;
    SurfacePtr surface;
    int kind;
  } cases[] = {
      {"line on a plane", MakeLine({1, 2, 3}, {1, 1, 1}), {0, 5}, plane, BX_CLASS_line},
      {"line along a cylinder", MakeLine({4, 2, 3}, {0, 0, 1}), {0, 5}, cylinder, BX_CLASS_line},
      {"line past a cylinder", MakeLine({4, 2, 3}, {0, 1, 1}), {0, 5}, cylinder, BX_CLASS_icurve},
      {"line through a sphere", MakeLine({0, 2, 3}, {0, 1, 1}), {0, 9}, sphere, BX_CLASS_icurve},
      {"circle on a plane", MakeCircle(At(1, 2, 3), 4), {0, kTurn}, plane, BX_CLASS_circle},
      {"circle round a sphere", MakeCircle(At(0, 0, 3), 4), {1, 3}, sphere, BX_CLASS_circle},
      {"slanted circle on a plane", MakeCircle(At(1, 2, 3, {1, 0, 2}), 4), {0, kTurn}, plane, BX_CLASS_icurve},
      {"B-curve on a plane", Wave(true), {0, 3}, MakePlane(kTilted), BX_CLASS_bcurve},
      {"B-curve on a sphere", Wave(), {0.5, 3}, sphere, BX_CLASS_icurve},
      {"curve that lies in the surface", MakeCircle(At(0, 0, 3), 3), {0, 1}, cylinder, BX_CLASS_circle},
  };
  for (const auto& c : cases) {
    const auto foot = ProjectCurve(c.curve, c.interval, c.surface);
    ASSERT_TRUE(foot) << c.what;
    EXPECT_EQ(c.kind, foot->curve->Class()) << c.what;
    for (double share : {0.0, 0.2, 0.5, 0.9, 1.0}) {
      const Vec3 p = c.curve->Point(c.interval.At(share)), expected = c.surface->Point(c.surface->Nearest(p));
      ExpectNear(expected, foot->curve->Point(foot->interval.At(share)), 1e-8, c.what);
      EXPECT_NEAR(0, c.surface->Height(foot->curve->Point(foot->interval.At(share))), 1e-12) << c.what;
    }
  }
  // The line goes from y = -5 to 4 at x = 4, and a foot is the point drawn in to radius 3. So (4,
  // -5) goes to (12, -15) / sqrt(41), and (4, 4) goes to (3, 3) / sqrt(2).
  const auto across = ProjectCurve(MakeLine({4, -5, 3}, {0, 1, 0}), {0, 9}, cylinder);
  ASSERT_TRUE(across && across->curve->Class() == BX_CLASS_circle);
  ExpectNear(Vec3{12, -15, 0} / std::hypot(4, 5) + Vec3{0, 0, 3}, across->curve->Point(across->interval.low), 1e-12,
             "");
  ExpectNear(Vec3{3, 3, 0} / std::sqrt(2) + Vec3{0, 0, 3}, across->curve->Point(across->interval.high), 1e-12, "");
  EXPECT_FALSE(ProjectCurve(MakeLine({1, 2, 3}, {0, 0, 1}), {0, 5}, plane)) << "it shrinks to a point";
  // Degree 1 from (2, 3, 1) to (2, 3, 9), so it stands upright and its feet all fall on (2, 3, 0).
  const auto upright = MakeBCurve({1, {0, 0, 1, 1}}, {{2, 3, 1, 1}, {2, 3, 9, 1}});
  EXPECT_FALSE(ProjectCurve(upright, {0, 1}, plane)) << "so does a straight spline";
}

TEST(TriplePoints, OnlyWhereSurfacesCross) {
  const SurfacePtr top = MakePlane(At(0, 0, 10)), side = MakePlane(At(2, 0, 0, {1, 0, 0}));
  const SurfacePtr cylinder = MakeCylinder({}, 4), sphere = MakeSphere(At(0, 0, 10), 4);
  // At x = 2 the cylinder of radius 4 has y = sqrt(16 - 4) or its negative, so two points fit. The
  // start decides: (1, 3, 9) leads to the first, (1, -3, 9) to the other.
  const auto corner = TriplePoint(*top, *side, *cylinder, {1, 3, 9});
  ASSERT_TRUE(corner);
  ExpectNear({2, std::sqrt(12), 10}, *corner, 1e-13, "corner");
  ASSERT_TRUE(TriplePoint(*top, *side, *cylinder, {1, -3, 9}));
  EXPECT_LT(TriplePoint(*top, *side, *cylinder, {1, -3, 9})->y, 0);

  // The start (4, 0, 10) lies on all three surfaces. Still there is no answer, since cylinder and
  // sphere share the whole circle at height 10, which is also in the plane, and no single point
  // stands out.
  EXPECT_FALSE(TriplePoint(*top, *cylinder, *sphere, {4, 0, 10})) << "cylinder and sphere touch";
  EXPECT_FALSE(TriplePoint(*top, *cylinder, *MakePlane(At(5, 0, 0, {1, 0, 0})), {4, 0, 10})) << "no common point";
}

}  // namespace
}  // namespace kernel
