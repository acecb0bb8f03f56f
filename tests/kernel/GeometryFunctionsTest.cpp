// Curves and surfaces through the kernel's interface.
#include <gtest/gtest.h>

#include <cstring>

#include "Shapes.h"
#include "kernel/bx.h"
#include "kernel/geometries.h"
#include "support/Kernel.h"
#include "support/KernelAsk.h"

namespace kernel {
namespace {

class GeometryFunctions : public testing::Test {
 protected:
  // Runs before session_ is destroyed, so the arrays are counted while the session is still open.
  // A test therefore has to give back every array it gets from the kernel, through Taken or
  // BX_MEMORY_free.
  ~GeometryFunctions() override { EXPECT_EQ(0, LiveArrays()); }
  KernelSession session_;
};

BX_VECTOR_s V(double x, double y, double z) { return {{x, y, z}}; }

int MakePlaneAt(double z) {
  BX_PLANE_sf_s definition;
  // Only the location is set. The default axes have to stay square to those of a default cylinder,
  // since a later test expects a circle where the two meet.
  definition.basis.location = V(0, 0, z);
  int plane = 0;
  EXPECT_EQ(0, BX_PLANE_create(&definition, &plane));
  return plane;
}

int MakeWave() {
  // A closed rational curve of two spans, as callers hand it in.
  double vertices[] = {0, 0, 0, 1, 4, 0, 0, 2, 2, 2, 0, 1, -1, 2, 1, 1, 0, 0, 0, 1};
  // The multiplicities add up to 4 + 1 + 4 = 9, which is the vertex count plus the degree plus
  // one, 5 + 3 + 1. The single knot at 1 leaves room for two more.
  double knots[] = {0, 1, 2};
  int multiplicities[] = {4, 1, 4};
  BX_BCURVE_sf_s d;
  d.degree = 3, d.vertexCount = 5, d.vertexDim = 4, d.rational = 1, d.vertices = vertices;
  d.knotCount = 3, d.knots = knots, d.multiplicities = multiplicities, d.knotType = BX::KnotType::BezierEnds;
  int curve = 0;
  EXPECT_EQ(0, BX_BCURVE_create(&d, &curve));
  return curve;
}

TEST_F(GeometryFunctions, DefinitionsComeBackBitForBit) {
  const double third = std::sqrt(1 / 3.0);
  BX_CIRCLE_sf_s circle, circleBack;
  // Values such as 0.1 and the root of a third are rounded already; normalising the axes again or
  // converting units could change their last bits, and memcmp would show it.
  circle.basis = {V(0.1, 0.2, 0.3), V(third, third, third), V(std::sqrt(0.5), -std::sqrt(0.5), 0)};
  circle.radius = 1e-6;
  int tag = 0;
  ASSERT_EQ(0, BX_CIRCLE_create(&circle, &tag));
  ASSERT_EQ(0, BX_CIRCLE_ask(tag, &circleBack));
  EXPECT_EQ(0, std::memcmp(&circle, &circleBack, sizeof circle));

  BX_BCURVE_sf_s wave;
  ASSERT_EQ(0, BX_BCURVE_ask(MakeWave(), &wave));
  EXPECT_EQ((std::vector<double>{0, 1, 2}), Taken(wave.knotCount, wave.knots));
  EXPECT_EQ((std::vector{4, 1, 4}), Taken(wave.knotCount, wave.multiplicities));
  // Index 7 is 1 * 4 + 3, the fourth number of the second vertex.
  EXPECT_EQ(2, Taken(wave.vertexCount * wave.vertexDim, wave.vertices)[7]);
  EXPECT_EQ(BX::KnotType::BezierEnds, wave.knotType);
  // The first and last vertex are equal, so the curve is closed, but its knots end in fourfold
  // ones and do not wrap round.
  EXPECT_EQ(1, wave.closed);
  EXPECT_EQ(0, wave.periodic);
}

TEST_F(GeometryFunctions, WhatMakesNoSenseIsRefused) {
  const int plane = MakePlaneAt(0), wave = MakeWave();
  BX_CYL_sf_s thin;
  thin.radius = 1e-9;
  BX_CONE_sf_s blunt;
  blunt.radius = 1, blunt.halfAngle = 2;
  BX_LINE_sf_s nowhere;
  nowhere.direction = V(0, 0, 0);
  BX_SWEPT_sf_s ofPlane;
  ofPlane.curve = plane;
  BX_PLANE_sf_s planeForm;
  BX_VECTOR_s p[3];
  const BX_VECTOR_s off = V(7, 7, 7);
  double t = 0;
  int tag = 0;
  BX_UV_s uv;
  // The calls run while the table is built, in the order written, and the loop below only compares
  // their codes. The creating calls share one tag, whose final 0 shows that no refused call wrote
  // to it. The wave runs from 0 to 2, so 2.1 and the interval from 1 to 3 both leave it.
  const struct {
    const char* what;
    int expected, code;
  } cases[] = {
      {"cylinder without thickness", BX::Error::BadArgument, BX_CYL_create(&thin, &tag)},
      {"half angle beyond a quarter turn", BX::Error::BadArgument, BX_CONE_create(&blunt, &tag)},
      {"no direction", BX::Error::BadArgument, BX_LINE_create(&nowhere, &tag)},
      {"no definition", BX::Error::BadArgument, BX_TORUS_create(nullptr, &tag)},
      {"a surface as profile", BX::Error::WrongEntity, BX_SWEPT_create(&ofPlane, &tag)},
      {"another kind", BX::Error::WrongEntity, BX_PLANE_ask(wave, &planeForm)},
      {"dead tag", BX::Error::WrongEntity, BX_CURVE_eval(999999, 0, 0, p)},
      {"surface as a curve", BX::Error::WrongEntity, BX_CURVE_eval(plane, 0, 0, p)},
      {"past the end", BX::Error::OutsideCurve, BX_CURVE_eval(wave, 2.1, 0, p)},
      {"interval past the end", BX::Error::OutsideCurve, BX_CURVE_find_length(wave, {1, 3}, &t)},
      {"interval backwards", BX::Error::BadArgument, BX_CURVE_find_length(wave, {1, 0}, &t)},
      {"off the curve", BX::Error::NotOnCurve, BX_CURVE_parameterise_vector(wave, &off, &t)},
      {"off the surface", BX::Error::NotOnSurface, BX_SURF_parameterise_vector(plane, &off, &uv)},
      {"coincident planes", BX::Error::CannotDo,
       BX_SURF_intersect_surf(plane, MakePlaneAt(0), nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr)},
      {"a knot at the end", BX::Error::BadArgument, BX_BCURVE_add_knot(wave, 2)},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, c.code) << c.what;
  EXPECT_EQ(0, tag);
}

TEST_F(GeometryFunctions, KnotsAreAddedInPlaceUpToTheDegree) {
  const int wave = MakeWave();
  BX_VECTOR_s before, after;
  ASSERT_EQ(0, BX_CURVE_eval(wave, 1.3, 0, &before));
  // A parameter this close to a knot counts as that knot. Its multiplicity goes from 1 to 2 here
  // and to 3, the degree, with the next call, so a third one has to fail.
  EXPECT_EQ(0, BX_BCURVE_add_knot(wave, 1 + 1e-9)) << "the knot at 1";
  EXPECT_EQ(0, BX_BCURVE_add_knot(wave, 1));
  EXPECT_NE(0, BX_BCURVE_add_knot(wave, 1));
  ASSERT_EQ(0, BX_CURVE_eval(wave, 1.3, 0, &after));
  ExpectNear(FromBX(before), FromBX(after), 1e-14, "shape");
}

TEST_F(GeometryFunctions, DerivativesStandInTheirPlaces) {
  BX_SPHERE_sf_s definition;
  definition.radius = 2;
  int sphere = 0;
  ASSERT_EQ(0, BX_SPHERE_create(&definition, &sphere));
  BX_VECTOR_s p[6], four[4], normal;
  ASSERT_EQ(0, BX_SURF_eval_with_normal(sphere, {0, 0}, 2, 2, 1, p, &normal));
  // The order is P, Pu, Puu, Pv, Puv, Pvv: u runs fastest, and the flag 1 leaves out what goes
  // beyond the second order in total. With flag 0 and one derivative each way the array is a full
  // square, P, Pu, Pv, Puv, so Pv moves from index 3 to 2.
  const Vec3 expected[6] = {{2, 0, 0}, {0, 2, 0}, {-2, 0, 0}, {0, 0, 2}, {0, 0, 0}, {-2, 0, 0}};
  for (int i = 0; i < 6; ++i) ExpectNear(expected[i], FromBX(p[i]), 1e-15, std::to_string(i));
  ExpectNear({1, 0, 0}, FromBX(normal), 1e-15, "normal");
  ASSERT_EQ(0, BX_SURF_eval(sphere, {0, 0}, 1, 1, 0, four));
  ExpectNear({0, 0, 2}, FromBX(four[2]), 1e-15, "v of the square");
}

TEST_F(GeometryFunctions, IntersectionsAreNewOrphans) {
  BX_CYL_sf_s definition;
  definition.radius = 3;
  int cylinder = 0, count = 0, points = -1, *curves = nullptr, cls = 0;
  BX_INTERVAL_s* intervals = nullptr;
  ASSERT_EQ(0, BX_CYL_create(&definition, &cylinder));
  ASSERT_EQ(0, BX_SURF_intersect_surf(cylinder, MakePlaneAt(4), nullptr, &count, &curves, &intervals, nullptr, &points,
                                      nullptr));
  ASSERT_EQ(1, count);
  // Began at -1, so 0 shows that the count was written although no array for points was asked for.
  EXPECT_EQ(0, points);
  EXPECT_DOUBLE_EQ(kTurn, Taken(count, intervals)[0].high);
  const int curve = Taken(count, curves)[0];
  ASSERT_EQ(0, BX_ENTITY_ask_class(curve, &cls));
  EXPECT_EQ(BX_CLASS_circle, cls);
}

TEST_F(GeometryFunctions, ProfilesOfSweptSurfacesKeepOneTag) {
  BX_SWEPT_sf_s definition, first, second;
  definition.curve = MakeWave();
  int swept = 0, highest = 0, later = 0;
  ASSERT_EQ(0, BX_SWEPT_create(&definition, &swept));
  ASSERT_EQ(0, BX_SWEPT_ask(swept, &first));
  // The first ask may hand out a tag for the profile; the second has to find that one again. An
  // unchanged highest tag shows that no further copy was made.
  BX_SESSION_ask_tag_highest(&highest);
  ASSERT_EQ(0, BX_SWEPT_ask(swept, &second));
  BX_SESSION_ask_tag_highest(&later);
  EXPECT_EQ(first.curve, second.curve);
  EXPECT_NE(definition.curve, first.curve) << "a copy of its own";
  EXPECT_EQ(highest, later);
  BX_VECTOR_s p, q;
  ASSERT_EQ(0, BX_CURVE_eval(first.curve, 0.7, 0, &p));
  ASSERT_EQ(0, BX_CURVE_eval(definition.curve, 0.7, 0, &q));
  EXPECT_EQ(FromBX(q), FromBX(p));
}

}  // namespace
TEST_F(GeometryFunctions, SplinesWithACuspOrACrossingAreFaulty) {
  const Knots cubic = {3, {0, 0, 0, 0, 1, 1, 1, 1}};
  // Ends that meet are no crossing, so the closed spline passes. The noose has y = 27t(1 - t),
  // equal at t and 1 - t, and x agrees too near t = 0.096 and 0.904. For the cusp the derivative
  // at t = 0.5 is 3 * ((1, 1) + (-2, 0) + (1, -1)) = 0.
  const struct {
    const char* what;
    CurvePtr curve;
    int faults;
  } cases[] = {
      {"circle", MakeCircle({}, 3), 0},
      {"wave", Wave(), 0},
      {"closed", MakeBCurve(cubic, {{0, 0, 0}, {9, 0, 0}, {0, 9, 0}, {0, 0, 0}}), 0},
      {"noose", MakeBCurve(cubic, {{0, 0, 0}, {9, 9, 0}, {-5, 9, 0}, {4, 0, 0}}), 1},
      {"cusp", MakeBCurve(cubic, {{0, 0, 0}, {4, 4, 0}, {0, 4, 0}, {4, 0, 0}}), 1},
  };
  for (const auto& c : cases) {
    int tag = 0, faults = -1;
    ASSERT_EQ(0, Change("test", [&] { tag = MakeOrphan(c.curve); }));
    EXPECT_EQ(0, BX_GEOM_check(tag, nullptr, &faults, nullptr));
    EXPECT_EQ(c.faults, faults) << c.what;
  }
}

TEST_F(GeometryFunctions, CopiesMayBelongToABody) {
  const int block = MakeBlock(), edge = EdgeAt(block, {50, 0, 0});
  int curve = 0, count = 0, *copies = nullptr, part = -1;
  BX_EDGE_ask_curve(edge, &curve);
  BX_GEOM_copy_o_s options;
  // Owner 0 leaves the copy an orphan, which then reports part 0; with the block as owner it
  // reports the block.
  for (const int owner : {0, block}) {
    options.owner = owner;
    ASSERT_EQ(0, BX_GEOM_copy(1, &curve, &options, &count, &copies, nullptr));
    ASSERT_EQ(1, count);
    EXPECT_EQ(0, BX_CURVE_ask_part(copies[0], &part));
    EXPECT_EQ(owner, part);
    BX_LOGICAL_t isSame = 0;
    EXPECT_EQ(0, BX_GEOM_is_coincident(curve, copies[0], &isSame));
    EXPECT_EQ(1, isSame);
    BX_MEMORY_free(copies);
  }
}

}  // namespace kernel
