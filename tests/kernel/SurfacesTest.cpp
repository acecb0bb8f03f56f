/*
 * Puts the kernel's surface kinds to tests whose answers can be had another way, from difference
 * quotients, from a known foot and height, or from plain radii. One table of sample surfaces with
 * parameter places feeds the tests on derivatives, heights, transforms, offsets and bounds, so a
 * row added there goes through all five. The tests on blends, swept and spun surfaces, curvature
 * and coincidence bring their own cases. The two pipes at the top are shared, so that a blend can
 * be checked against the very surfaces it was made from.
 */
#include "Shapes.h"
#include "kernel/geometry/Intersect.h"

namespace kernel {
namespace {

// The first place bears more than the others: the offset test uses it alone, and the bounds test
// spreads a piece round it, from u - 0.3 to u + 1 and v - 0.2 to v + 0.1. For {0.4, 0.3} that is
// 0.1 to 1.4 by 0.1 to 0.4, which must stay inside the surface's parameters.
struct SampleSurface {
  std::string name;
  SurfacePtr surface;
  std::vector<Uv> places;
};

const SurfacePtr kThick = MakeCylinder({}, 5), kThin = MakeCylinder({{}, {1, 0, 0}}, 2);

// The rounding, of radius 1, where a thin pipe comes out of a thick one.
SurfacePtr PipeBlend() { return MakeBlend(kThick, kThin, 1, 1, {6, 0, 3}, Box::Around({}, 12)); }

std::vector<SampleSurface> SampleSurfaces() {
  // Each place must have a normal, so poles and apexes are out. The tubes of the apple and the
  // lemon cross the axis, and v must stay where major + 2 cos v is positive: within about 2.09
  // either way for major 1, which admits -1.8, and within about 1.05 for major -1, which admits
  // -0.9.
  return {
      {"plane", MakePlane(kTilted), {{3, -4}, {0, 0}}},
      {"cylinder", MakeCylinder(kTilted, 4), {{1, 5}, {6, -5}}},
      {"cone", MakeCone(kTilted, 2, 0.4), {{1, 5}, {5, -2}}},
      {"sphere", MakeSphere(kTilted, 4), {{1, 1.2}, {4, -0.7}}},
      {"torus", MakeTorus(kTilted, 7, 2), {{1, 3}, {4, -0.7}, {3, 1}}},
      {"apple", MakeTorus(kTilted, 1, 2), {{1, 0.5}, {4, -1.8}}},
      {"lemon", MakeTorus(kTilted, -1, 2), {{1, 0.5}, {4, -0.9}}},
      {"B-surface", Hills(), {{0.4, 0.3}, {1.3, 0.8}}},
      {"rational B-surface", Hills(true), {{0.4, 0.3}, {1.3, 0.8}}},
      {"swept", MakeSwept(Wave(), {1, 2, 5}), {{0.4, 3}, {2, -4}}},
      {"slanted pipe", MakeSwept(MakeCircle({}, 3), {0, 1, 1}), {{0.4, 3}, {2, -4}}},
      {"spun", MakeSpun(Wave(), {0, -9, 0}, {1, 0, 0}), {{0.4, 3}, {2.2, 1}}},
      {"blend", PipeBlend(), {{0.4, 0.3}, {1.3, 4}}},
      {"ruled", MakeRuled(*Wave(), {0, 3}, *MakeLine({0, 0, 20}, {1, 0, 0}), {0, 9}), {{0.4, 0.3}, {1.3, 0.8}}},
      {"offset", MakeOffset(Hills(), 0.5), {{0.4, 0.3}, {1.3, 0.8}}},
  };
}

TEST(Surfaces, DerivativesAgreeWithDifferencesAndTheNormalWithThem) {
  // Central differences are off by about h squared, 1e-10 times a third derivative, plus rounding
  // of about 1e-16 / h, 1e-11 times the coordinates. A smaller h lowers the first and raises the
  // second.
  constexpr double h = 1e-5;
  for (const auto& [name, surface, places] : SampleSurfaces()) {
    for (const Uv at : places) {
      Jet j, u0, u1, v0, v1;
      surface->Evaluate(at, 2, j);
      surface->Evaluate({at.u - h, at.v}, 1, u0);
      surface->Evaluate({at.u + h, at.v}, 1, u1);
      surface->Evaluate({at.u, at.v - h}, 1, v0);
      surface->Evaluate({at.u, at.v + h}, 1, v1);
      // Second derivatives are compared with differences of first ones, and the mixed one is
      // reached both ways: u differenced along v, and v along u.
      const struct {
        const char* name;
        Vec3 before, after, expected;
      } rows[] = {{"u", u0.p, u1.p, j.u},   {"v", v0.p, v1.p, j.v},   {"uu", u0.u, u1.u, j.uu},
                  {"uv", v0.u, v1.u, j.uv}, {"uv", u0.v, u1.v, j.uv}, {"vv", v0.v, v1.v, j.vv}};
      for (const auto& r : rows) {
        ExpectNear((r.after - r.before) / (2 * h), r.expected, 1e-7 * (1 + Length(r.expected)), name + " " + r.name);
      }
      ExpectNear(Unit(Cross(j.u, j.v)), surface->Normal(at), 1e-12, name + " normal");
    }
  }
}

// Goes a known height off a known foot, and Height and Nearest must find both again. Heights must
// stay below the radius of curvature on the hollow side, or another foot could be nearer. Feet are
// compared without wrapping, so on a closed surface a place must lie in the range that Nearest
// answers in.
TEST(Surfaces, HeightIsMeasuredAlongTheNormal) {
  for (const auto& [name, surface, places] : SampleSurfaces()) {
    for (const Uv at : places) {
      for (double height : {0.25, -0.125}) {
        const Vec3 p = surface->Point(at) + height * surface->Normal(at);
        Vec3 gradient;
        EXPECT_NEAR(height, surface->Height(p, &gradient), 1e-12) << name;
        ExpectNear(surface->Normal(at), gradient, 1e-11, name + " gradient");
        const Uv foot = surface->Nearest(p);
        EXPECT_NEAR(at.u, foot.u, 1e-11) << name;
        EXPECT_NEAR(at.v, foot.v, 1e-11) << name;
      }
    }
  }
}

TEST(Surfaces, NormalsMoveAlongAlsoInAMirror) {
  // A mirror takes u cross v to the opposite of the mirrored normal, so the moved surface has to
  // make up for it. The halving must leave the normal's length at 1.
  const Transform move = Transform::Reflection({1, 2, 3}, {1, -1, 2}).Then(Transform::Scaling(0.5, {7, 7, 7}));
  for (const auto& [name, surface, places] : SampleSurfaces()) {
    const SurfacePtr moved = surface->Transformed(move);
    for (const Uv at : places) {
      const Vec3 p = move.Point(surface->Point(at));
      Vec3 normal;
      EXPECT_NEAR(0, moved->Height(p, &normal), 1e-12) << name;
      ExpectNear(move.Direction(surface->Normal(at)), normal, 1e-11, name);
    }
  }
}

TEST(Surfaces, OffsetsLieAtTheirDistance) {
  for (const auto& [name, surface, places] : SampleSurfaces()) {
    for (double distance : {0.75, -0.75}) {
      const SurfacePtr offset = MakeOffset(surface, distance);
      ASSERT_TRUE(offset) << name;
      const Vec3 p = surface->Point(places[0]) + distance * surface->Normal(places[0]);
      EXPECT_NEAR(0, offset->Height(p), 1e-12) << name << distance;
    }
  }
  // No surface comes back where the radius is used up: 2 - 2 = 0 for the cylinder, 2 - 3 = -1 for
  // the sphere.
  EXPECT_FALSE(MakeOffset(MakeCylinder({}, 2), -2));
  EXPECT_FALSE(MakeOffset(MakeSphere({}, 2), -3));
}

TEST(Surfaces, BoundsEncloseAndFeetAreStationary) {
  // Must lie on none of the samples, since the direction from a foot to it is made a unit vector.
  const Vec3 p{1, 9, -4};
  for (const auto& [name, surface, places] : SampleSurfaces()) {
    const UvBox piece{{places[0].u - 0.3, places[0].u + 1}, {places[0].v - 0.2, places[0].v + 0.1}};
    const Box box = surface->Bounds(piece).Grown(1e-12);
    for (double a : {0.0, 0.3, 0.5, 1.0}) {
      for (double b : {0.0, 0.6, 1.0}) {
        EXPECT_TRUE(box.Contains(surface->Point({piece.u.At(a), piece.v.At(b)}))) << name;
      }
    }
    for (const Uv foot : surface->Feet(p)) {
      ExpectNear({}, Cross(Unit(p - surface->Point(foot)), surface->Normal(foot)), 1e-11, name);
    }
  }
}

TEST(Blends, TouchBothSurfacesAlongRails) {
  const SurfacePtr blend = PipeBlend();
  for (const SurfacePtr& under : {kThick, kThin}) {
    // The ball touches either pipe along one closed rail, so the meeting must be a single periodic
    // piece that touches and does not cross.
    const Meeting meeting = IntersectSurfaces(blend, under, Box::Around({}, 12));
    ASSERT_EQ(1u, meeting.pieces.size());
    const MeetingPiece& rail = meeting.pieces[0];
    EXPECT_TRUE(rail.touches);
    EXPECT_TRUE(rail.curve->Parameters().periodic);
    for (double share : {0.0, 0.13, 0.5, 0.81}) {
      const Vec3 p = rail.curve->Point(rail.interval.At(share));
      Vec3 normals[2];
      EXPECT_NEAR(0, blend->Height(p, &normals[0]), 1e-9);
      EXPECT_NEAR(0, under->Height(p, &normals[1]), 1e-9);
      // Zero for normals that agree and for those that oppose; either counts as touching.
      ExpectNear({}, Cross(normals[0], normals[1]), 1e-8, "normals");
    }
  }
  // From the first surface's foot the angle grows towards the second's.
  const auto& tube = *As<BlendSurface>(blend);
  Vec3 foot[2];
  tube.Foot(1, 2, foot);
  EXPECT_LT(tube.Nearest(foot[0]).u, kPi);
}

TEST(Blends, ComeOutAsThePlainestKind) {
  const SurfacePtr floor = MakePlane({}), wall = MakePlane({{}, {1, 0, 0}});
  EXPECT_TRUE(As<Cylinder>(MakeBlend(floor, wall, 2, 2, {}, Box::Around({}, 9))));
  // The two numbers are signed distances of the ball's centre from the surfaces. It lies 1 above
  // the floor and 1 inside the pipe, so it runs round at height 1 and radius 5 - 1 = 4. With -6
  // the radius would be 5 - 6 = -1, and no blend is made.
  const auto torus = MakeBlend(floor, kThick, 1, -1, {}, Box::Around({}, 9));
  EXPECT_EQ(Facing::Same, Coincident(*torus, *MakeTorus({{0, 0, 1}, {0, 0, 1}}, 4, 1)));
  EXPECT_FALSE(MakeBlend(floor, kThick, 1, -6, {}, Box::Around({}, 9))) << "the ball does not fit";
}

TEST(Blends, ReachAsFarAsTheirExtremes) {
  // The second one's spine is level: a whole curve is highest.
  const SurfacePtr slanted = MakeCylinder({{}, {0, 1, 3}}, 5);
  for (const SurfacePtr& blend : {PipeBlend(), MakeBlend(MakePlane({}), slanted, 1, 1, {}, Box::Around({}, 20))}) {
    ASSERT_TRUE(As<BlendSurface>(blend));
    const Domain domain = blend->Parameters();
    for (const Vec3& d : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}, Unit({1, -2, 3})}) {
      // Stays at minus endless if a blend tells no extremes, and the comparison with the samples
      // then fails.
      double highest = -kEndless, sampled = -kEndless;
      for (const Uv at : blend->Extremes(d)) {
        ExpectNear({}, Cross(d, blend->Normal(at)), 1e-8, "normal");
        highest = std::max(highest, Dot(d, blend->Point(at)));
      }
      for (int i = 0; i < 40; ++i)
        for (int k = 0; k < 40; ++k)
          sampled = std::max(sampled, Dot(d, blend->Point({domain.u.At(i / 40.0), domain.v.At(k / 40.0)})));
      EXPECT_LE(sampled, highest + 1e-9);
      // The grid may miss the top by half a step: on an evenly stepped circle of radius 6 that
      // loses 6 * (1 - cos(pi / 40)), about 0.02.
      EXPECT_NEAR(sampled, highest, 0.05);
    }
  }
}

TEST(SweptAndSpun, ComeOutAsThePlainestKind) {
  const Vec3 x{1, 0, 0}, z{0, 0, 1};
  // The slanted line and that of the other nappe are one line, x = 3 + z, which meets the axis at
  // z = -3. The starting point picks the nappe: (3, 0, 0) lies above the apex, (-3, 0, -6) below
  // it.
  const CurvePtr upright = MakeLine({3, 0, 0}, z), level = MakeLine({3, 0, 2}, x),
                 slanted = MakeLine({3, 0, 0}, {1, 0, 1});
  const struct {
    const char* what;
    SurfacePtr made, expected;
  } cases[] = {
      {"swept line", MakeSwept(upright, x), MakePlane({{}, {0, 1, 0}})},
      {"circle along its axis", MakeSwept(MakeCircle({}, 3), -z), MakeCylinder({}, 3)},
      {"spun upright line", MakeSpun(upright, {}, z), MakeCylinder({}, 3)},
      {"spun level line", MakeSpun(level, {}, z), MakePlane({{0, 0, 2}, z})},
      {"spun slanted line", MakeSpun(slanted, {}, z), MakeCone({}, 3, kPi / 4)},
      {"its other nappe", MakeSpun(MakeLine({-3, 0, -6}, {1, 0, 1}), {}, z), MakeCone({{0, 0, -6}, -z}, 3, kPi / 4)},
      {"spun circle", MakeSpun(MakeCircle({{5, 0, 1}, {0, 1, 0}}, 2), {}, z), MakeTorus({{0, 0, 1}, z}, 5, 2)},
      {"spun circle on the axis", MakeSpun(MakeCircle({{0, 0, 1}, {0, 1, 0}}, 2), {}, z),
       MakeSphere({{0, 0, 1}, z}, 2)},
  };
  for (const auto& c : cases) {
    ASSERT_TRUE(c.made) << c.what;
    EXPECT_NE(Facing::No, Coincident(*c.made, *c.expected)) << c.what;
  }
  // A line pushed along itself and a circle turned about its own axis cover no area, so no surface
  // is made.
  EXPECT_FALSE(MakeSwept(upright, z));
  EXPECT_FALSE(MakeSpun(MakeCircle({}, 2), {}, z));
}

TEST(Surfaces, CurvatureOfRoundThings) {
  // Curvature is negative where the surface bends away from its normal, and k1 is the greater one.
  // On the torus the tube gives k2 = -1/2, while k1 is -1/(6 + 2) = -0.125 outside and 1/(6 - 2) =
  // 0.25 inside.
  const struct {
    const char* what;
    SurfacePtr surface;
    Uv at;
    double k1, k2;
  } cases[] = {
      {"plane", MakePlane(kTilted), {1, 1}, 0, 0},
      {"cylinder", MakeCylinder(kTilted, 4), {1, 1}, 0, -0.25},
      {"sphere at its pole", MakeSphere(kTilted, 4), {1, kPi / 2}, -0.25, -0.25},
      {"outside of a torus", MakeTorus(kTilted, 6, 2), {1, 0}, -0.125, -0.5},
      {"inside of a torus", MakeTorus(kTilted, 6, 2), {1, kPi}, 0.25, -0.5},
  };
  for (const auto& c : cases) {
    const Curvature k = c.surface->CurvatureAt(c.at);
    EXPECT_NEAR(c.k1, k.k1, 1e-9) << c.what;
    EXPECT_NEAR(c.k2, k.k2, 1e-9) << c.what;
  }
}

TEST(Surfaces, CoincidenceTellsHowTheNormalsFace) {
  const Frame along = kTilted.MovedTo(kTilted.At(0, 0, 3)), across = kTilted.MovedTo(kTilted.At(2, 5));
  const Frame back{across.origin, -across.z, across.y}, lower{along.origin, -along.z, along.x};
  // Turning a frame over turns a plane's normal, but that of a cylinder, sphere or torus still
  // points outwards. The slender cone is a mere 5e-9 wider, yet its apex lies 5e-9 / tan 0.01,
  // about 5e-7, further down, so apexes cannot be compared as strictly as the surfaces themselves.
  const struct {
    const char* what;
    SurfacePtr a, b;
    Facing expected;
  } cases[] = {
      {"plane from another point", MakePlane(kTilted), MakePlane(across), Facing::Same},
      {"plane seen from behind", MakePlane(kTilted), MakePlane(back), Facing::Opposed},
      {"parallel plane", MakePlane(kTilted), MakePlane(along), Facing::No},
      {"cylinder upside down", MakeCylinder(kTilted, 2), MakeCylinder(lower, 2), Facing::Same},
      {"cylinder beside it", MakeCylinder(kTilted, 2), MakeCylinder(across, 2), Facing::No},
      {"cone from higher up", MakeCone(kTilted, 2, 0.5), MakeCone(along, 2 + 3 * std::tan(0.5), 0.5), Facing::Same},
      {"slender cone, hardly wider", MakeCone(kTilted, 2, 0.01), MakeCone(kTilted, 2 + 5e-9, 0.01), Facing::Same},
      {"the other nappe", MakeCone(kTilted, 0, 0.5), MakeCone({kTilted.origin, -kTilted.z}, 0, 0.5), Facing::No},
      {"sphere turned", MakeSphere(along, 2), MakeSphere(lower, 2), Facing::Same},
      {"torus upside down", MakeTorus(along, 5, 2), MakeTorus(lower, 5, 2), Facing::Same},
      {"plane and cylinder", MakePlane(kTilted), MakeCylinder(kTilted, 2), Facing::No},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, Coincident(*c.a, *c.b)) << c.what;
    EXPECT_EQ(c.expected, Coincident(*c.b, *c.a)) << c.what;
  }
}

}  // namespace
}  // namespace kernel
