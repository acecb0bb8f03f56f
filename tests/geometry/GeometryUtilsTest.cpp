/*
 * Checks free functions on directions, lines, planes, circles, surfaces and boxes against small
 * cases whose answers can be worked out by hand. The functions report success through their return
 * value and hand results back through pointers or references, so some tests also inspect the
 * outputs after a failed call. Table-driven tests loop over named rows and stream the name into
 * the failure message. Many numbers sit just on either side of a tolerance, 1e-8 for lengths and
 * 1e-11 for angles, so changing a tolerance changes expected results.
 */
#include "geometry/GeometryUtils.h"

#include <gtest/gtest.h>

#include <numbers>

#include "geometry/AlignedBox.h"
#include "geometry/Axes.h"
#include "geometry/CanonicalPlane.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

const double pi = std::numbers::pi;
TEST(GeometryUtils, Angles) {
  EXPECT_EQ(0, AbsoluteMinRadAngleBetweenDirs(x, -x));
  // The directions are 135 degrees apart; the smaller angle between the undirected lines, 45
  // degrees, is expected.
  EXPECT_DOUBLE_EQ(pi / 4, AbsoluteMinRadAngleBetweenDirs(x, Dir(-1, 1, 0)));
  EXPECT_EQ(0, AngleBetweenDirs(x, Dir(1, 9e-5, 0)));  // a cosine 4e-9 below 1
  // Here the cosine is about 2e-8 below 1, enough to give an angle that is not exactly zero.
  EXPECT_LT(0, AngleBetweenDirs(x, Dir(1, 2e-4, 0)));
  EXPECT_DOUBLE_EQ(pi / 2, GetAngleAboutAxis(x, y, z));
  // Turning the axis round turns pi / 2 into 2 pi - pi / 2, so the result is a full-circle angle
  // and not a signed one.
  EXPECT_DOUBLE_EQ(3 * pi / 2, GetAngleAboutAxis(x, y, -z));
  EXPECT_EQ(pi, GetAngleAboutAxis(x, -x, -z));

  Dir d(-1, -1, 0);
  OrientDirTowardsNearestAxis(d);
  EXPECT_TRUE(AreDirsEqual(Dir(1, 1, 0), d));
}

TEST(GeometryUtils, LinesMeetWhereTheyAreClosest) {
  Vec c1, c2;
  EXPECT_TRUE(GetClosestPointsOfLines({5, 0, 0}, x, {1, 7, 3}, y, &c1, &c2));
  EXPECT_TRUE(ArePositionsCoincident({1, 0, 0}, c1));
  EXPECT_TRUE(ArePositionsCoincident({1, 0, 3}, c2));
  // Antiparallel lines have no single closest pair, so the call returns false, yet c2 still
  // receives the foot of the first line's point on the second line.
  EXPECT_FALSE(GetClosestPointsOfLines({5, 0, 0}, x, {1, 0, 3}, -x, &c1, &c2));
  EXPECT_TRUE(ArePositionsCoincident({5, 0, 3}, c2));
  // The lines miss each other by 1e-9, which is within the linear tolerance.
  EXPECT_TRUE(DoLinesIntersect({5, 0, 0}, x, {1, 7, 1e-9}, y));
  EXPECT_FALSE(AreLinesCoplanar({5, 0, 0}, x, {1, 7, 3}, y));
  EXPECT_TRUE(AreLinesCoplanar({5, 0, 0}, x, {1, 7, 3}, x));
}

TEST(GeometryUtils, PlanesMeetInALineOfBoth) {
  const Vec p1{3, -2, 5}, p2{-1, 4, 2};
  for (const Dir& n1 : {x, y, z, Dir(1, 2, 3), Dir(-1, 1, 0)}) {
    for (const Dir& n2 : {Dir(1, 1, 1), Dir(0, 1, -1), Dir(5, -1, 2)}) {
      Vec point;
      Dir dir;
      ASSERT_TRUE(IntersectPlanes(p1, n1, p2, n2, &point, &dir));
      EXPECT_TRUE(IsLineInPlane(point, dir, p1, n1));
      EXPECT_TRUE(IsLineInPlane(point, dir, p2, n2));
    }
  }
  // Opposite normals mean parallel planes. The two output pointers may be left out.
  EXPECT_FALSE(IntersectPlanes(p1, x, p2, -x));
}

// A point or a line counts only if it is common to the whole set of planes. In the prism, x = 0, y
// = 0 and x + y = 2 meet pairwise in three parallel lines but share nothing, whereas the sheaf's
// third plane, x + y = 0, contains the z axis. Coincident planes alone give None, because their
// intersection is neither a point nor a line.
TEST(GeometryUtils, CommonIntersectionOfPlanes) {
  const Vec o;
  const struct {
    const char* what;
    std::vector<Vec> points;
    std::vector<Dir> normals;
    EntityClass expected;
  } cases[] = {
      {"coordinate planes", {o, {0, 5, 0}, o}, {x, z, y}, EntityClass::Point},
      {"one of them twice", {o, {0, 5, 0}, o, {2, 2, 0}}, {x, z, y, -z}, EntityClass::Point},
      {"a sheaf through z", {o, o, o}, {x, y, Dir(1, 1, 0)}, EntityClass::Line},
      {"parallel planes", {o, {1, 0, 0}}, {x, x}, EntityClass::None},
      {"a prism", {o, o, {1, 1, 0}}, {x, y, Dir(1, 1, 0)}, EntityClass::None},
      {"one plane twice", {o, {0, 1, 0}}, {x, x}, EntityClass::None},
      {"one plane", {o}, {x}, EntityClass::None},
  };
  for (const auto& c : cases) {
    // Starts off the z axis, so a None row passes only if the call has not moved the point onto
    // that axis.
    Vec point{9, 9, 9};
    Dir dir;
    EXPECT_EQ(c.expected, IntersectAllPlanes(c.points, c.normals, &point, &dir)) << c.what;
    EXPECT_EQ(c.expected != EntityClass::None, IsPointOnLine(point, o, z)) << c.what;
    // Checked for Point and None rows too, so dir has to be parallel to z even where no line is
    // expected.
    EXPECT_TRUE(AreDirsParallel(z, dir)) << c.what;
  }
}

TEST(GeometryUtils, LinesOfASheafMayRunBothWays) {
  Dir dir;
  // The cross products of these normals lie along x, with a sign that depends on the order of the
  // factors, so only parallelism is tested. A null point must not stop dir from being filled.
  EXPECT_EQ(EntityClass::Line, IntersectAllPlanes({{}, {}, {}}, {z, Dir(0, 1, 1), Dir(0, 1, -1)}, nullptr, &dir));
  EXPECT_TRUE(AreDirsParallel(x, dir));
}

TEST(GeometryUtils, PlaneThroughTwoLines) {
  Vec point;
  Dir normal;
  EXPECT_TRUE(GetPlaneContainingLines({0, 0, 1}, x, {0, 5, 1}, x, y, point, normal));
  EXPECT_TRUE(AreDirsParallel(z, normal));
  EXPECT_TRUE(GetPlaneContainingLines({0, 0, 1}, x, {0, 5, 1}, y, x, point, normal));
  EXPECT_TRUE(AreDirsParallel(z, normal));
  // These parallel lines do share a plane, but it does not contain y, the fifth argument, and the
  // call is expected to fail.
  EXPECT_FALSE(GetPlaneContainingLines({0, 0, 1}, x, {0, 5, 2}, x, y, point, normal));
  // The fifth argument now repeats the line direction, so only the step of (0, 5, 0) between the
  // lines can fix the normal.
  EXPECT_TRUE(GetPlaneContainingLines({0, 0, 1}, x, {0, 5, 1}, x, x, point, normal));
  EXPECT_TRUE(AreDirsParallel(z, normal));
}

TEST(GeometryUtils, CirclesAndLines) {
  std::vector<Vec> points;
  const struct {
    const char* what;
    Vec linePoint;
    Dir dir;
    size_t count;
  } cases[] = {
      {"through", {0, 0.5, 0}, x, 2},        {"tangent", {9, 1, 0}, x, 1},           {"past", {0, 1.1, 0}, x, 0},
      {"piercing the rim", {1, 0, 9}, z, 1}, {"piercing inside", {0.5, 0, 9}, z, 0}, {"above", {0, 0, 1}, x, 0},
  };
  for (const auto& c : cases) {
    // The vector is reused from row to row and its size is compared exactly, so each call has to
    // discard the points of the one before.
    IntersectCircleWithLine({}, z, 1, c.linePoint, c.dir, points);
    EXPECT_EQ(c.count, points.size()) << c.what;
    for (const Vec& p : points) EXPECT_TRUE(IsPointOnCircle(p, {}, z, 1)) << c.what;
  }
}

// Circles count as meeting when they share a point of the rim, not when one passes through the
// other's disc. The linked circle crosses z = 0 at x = 0.5 and 1.5 and misses the unit rim; the
// upright one crosses at x = 0 and 1 and hits it.
TEST(GeometryUtils, CirclesMeet) {
  const struct {
    const char* what;
    Vec centre;
    Dir normal;
    double radius;
    bool expected;
  } cases[] = {
      {"the same", {}, z, 1, true},
      {"apart", {3, 0, 0}, z, 1, false},
      {"touching", {2, 0, 0}, z, 1, true},
      {"crossing, turned round", {1, 0, 0}, -z, 1, true},
      {"inside", {0.1, 0, 0}, z, 0.5, false},
      {"touching from inside", {0.3, 0, 0}, z, 0.7, true},
      {"parallel planes", {0, 0, 0.5}, z, 1, false},
      {"linked", {1, 0, 0}, y, 0.5, false},
      {"upright through the rim", {0.5, 0, 0}, y, 0.5, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, DoCirclesIntersect({}, z, 1, c.centre, c.normal, c.radius)) << c.what;
    // The answer must not depend on which circle comes first.
    EXPECT_EQ(c.expected, DoCirclesIntersect(c.centre, c.normal, c.radius, {}, z, 1)) << c.what;
  }
}

TEST(GeometryUtils, SurfacesCoincideUnderATransform) {
  const Xform turn(Rot(Dir(1, 2, 3), 0.8), {4, 5, 6});
  const Vec p{1, 2, 3};
  const Dir d(1, -1, 2);
  const Vec q = turn * p;
  const Dir e = turn * d;
  EXPECT_TRUE(ArePlanesCoincidentWithXform(q, -e, p, d, turn));
  // A cylinder's reference point may slide along its axis and the axis may be reversed without
  // changing the surface.
  EXPECT_TRUE(AreCylindersCoincidentWithXform(q + 3 * e, -e, 2, p, d, 2, turn));
  EXPECT_FALSE(AreCylindersCoincidentWithXform(q, e, 2, p, d, 2 + 2e-8, turn));
  // The same cone given at another height.
  const double half = 0.3;
  // Moving 5 along the axis widens the radius by 5 * tan(0.3), about 1.55, so the same cone is
  // described by a radius of about 3.55 there. Keeping the radius at 2, as in the next check,
  // describes another cone.
  EXPECT_TRUE(AreConesCoincidentWithXform(q + 5 * e, e, half, 2 + 5 * std::tan(half), p, d, half, 2, turn));
  EXPECT_FALSE(AreConesCoincidentWithXform(q + 5 * e, e, half, 2, p, d, half, 2, turn));
  EXPECT_TRUE(AreSpheresCoincidentWithXform(q, 2, p, 2, turn));
  EXPECT_TRUE(AreToriCoincidentWithXform(q, -e, 5, 1, p, d, 5, 1, turn));
  EXPECT_FALSE(AreToriCoincidentWithXform(q, e, 5, 1, p, d, 5, 1 + 1e-9, turn));  // radii to the angular tolerance
}

TEST(GeometryUtils, Tangency) {
  Vec point;
  Dir dir;
  EXPECT_TRUE(IsCylinderTangentToPlane({0, 0, 2}, x, 2, {7, 7, 0}, z, &point, &dir));
  // The contact is the foot of the cylinder's own axis point on the plane, not the plane point (7,
  // 7, 0) that was passed in.
  EXPECT_TRUE(ArePositionsCoincident({}, point));
  EXPECT_FALSE(IsCylinderTangentToPlane({0, 0, 2}, x, 1, {7, 7, 0}, z));
  // Outer contact needs an axis distance equal to the sum of the radii, here 3 = 1 + 2. The
  // reported point stays at the height of the first cylinder's point, 0 and not 9.
  EXPECT_TRUE(AreCylindersTangent({}, z, 1, {3, 0, 9}, -z, 2, point, dir));  // side by side
  EXPECT_TRUE(ArePositionsCoincident({1, 0, 0}, point));
  // Inner contact needs a distance equal to the difference of the radii, 1 = 2 - 1, and lies on
  // the side away from the larger cylinder's axis.
  EXPECT_TRUE(AreCylindersTangent({}, z, 1, {1, 0, 9}, z, 2, point, dir));  // inside the second
  EXPECT_TRUE(ArePositionsCoincident({-1, 0, 0}, point));
  EXPECT_TRUE(AreCylindersTangent({}, z, 2, {1, 0, 9}, z, 1, point, dir));  // around it
  EXPECT_TRUE(ArePositionsCoincident({2, 0, 0}, point));
  EXPECT_FALSE(AreCylindersTangent({}, z, 1, {2, 0, 9}, z, 2, point, dir));
  // Distance and difference of radii are both 0, but coincident cylinders touch everywhere and do
  // not count as tangent.
  EXPECT_FALSE(AreCylindersTangent({}, z, 1, {0, 0, 9}, z, 1, point, dir));
}

// The axes are not treated alike: boxes that share only an x face do not intersect, while a shared
// z face gives a flat box with low.z equal to high.z.
TEST(AlignedBox, Intersections) {
  const AlignedBox unit{{0, 0, 0}, {1, 1, 1}};
  AlignedBox out;
  EXPECT_FALSE(IntersectBoxes(unit, {{1, 0, 0}, {2, 1, 1}}, out));  // touching along x
  EXPECT_TRUE(IntersectBoxes(unit, {{0, 0, 1}, {1, 1, 2}}, out));   // touching along z
  EXPECT_EQ(1, out.low.z);
  EXPECT_EQ(1, out.high.z);
  EXPECT_FALSE(IntersectBoxes(unit, {{0, 0, 1 + 2e-8}, {1, 1, 2}}, out));
  // The successful call above left 1 here, so a failed call must overwrite the output.
  EXPECT_EQ(0, out.high.x);
}

// Overlap accepts a gap of up to the tolerance and is tested in both orders; containment lets the
// inner box stand out by 5e-9 but not by 3e-8.
TEST(AlignedBox, OverlapsAndContainsWithinTheTolerance) {
  const AlignedBox unit{{0, 0, 0}, {1, 1, 1}};
  const struct {
    const char* what;
    AlignedBox box;
    bool overlaps, isInside;
  } cases[] = {
      {"itself", unit, true, true},
      {"smaller", {{0.2, 0.2, 0.2}, {0.8, 0.8, 0.8}}, true, true},
      {"flat along z", {{0.2, 0.2, 0.5}, {0.8, 0.8, 0.5}}, true, true},
      {"standing out within the tolerance", {{0, 0, 0}, {1 + 5e-9, 1, 1}}, true, true},
      {"standing out", {{0, 0, 0}, {1 + 3e-8, 1, 1}}, true, false},
      {"touching", {{1, 0, 0}, {2, 1, 1}}, true, false},
      {"beside, within the tolerance", {{1 + 1e-8, 0, 0}, {2, 1, 1}}, true, false},
      {"beside", {{1 + 3e-8, 0, 0}, {2, 1, 1}}, false, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.overlaps, DoBoxesOverlap(unit, c.box)) << c.what;
    EXPECT_EQ(c.overlaps, DoBoxesOverlap(c.box, unit)) << c.what;
    EXPECT_EQ(c.isInside, DoesBoxContainBox(unit, c.box)) << c.what;
  }
}

TEST(CanonicalPlane, IsOneForEachPlane) {
  const auto plane = [](double px, double py, double pz, double nx, double ny, double nz) {
    return MakeCanonicalPlane({px, py, pz}, Dir(nx, ny, nz));
  };
  // The point and normal have a dot product of -5, but the canonical offset is +5.
  EXPECT_EQ(5, plane(0, 0, -5, 0, 0, 1).offset);
  // Neither the choice of point in the plane nor the sense of the normal may affect the canonical
  // form.
  EXPECT_TRUE(CanonicalPlanesEqual(plane(0, 0, 5, 0, 0, 1), plane(3, 4, 5, 0, 0, -1)));
  EXPECT_TRUE(CanonicalPlanesEqual(plane(3, 0, 0, 0, -1, 0), plane(0, 0, 9, 0, 1, 0)));
  EXPECT_FALSE(CanonicalPlanesEqual(plane(0, 0, 5, 0, 0, 1), plane(0, 0, -5, 0, 0, 1)));  // either side of the origin
  EXPECT_FALSE(CanonicalPlanesEqual(plane(0, 0, 5, 0, 0, 1), plane(0, 0, 5 + 2e-8, 0, 0, 1)));
}

// The quarter turn maps (x, y) to (-y, x), so x spans -2 to 0 and, after the shift, 8 to 10. The
// low corner itself lands at x = 10, which is why low and high have to be sorted again after the
// turn.
TEST(AlignedBox, MovesByItsCorners) {
  AlignedBox box{{0, 0, 0}, {1, 2, 3}};
  TransformBox(box, Xform(Rot(z, pi / 2), {10, 0, 0}));
  EXPECT_TRUE(ArePositionsCoincident({8, 0, 0}, box.low));
  EXPECT_TRUE(ArePositionsCoincident({10, 1, 3}, box.high));
  // Reads the box in the turned frame and writes it in the standard one, which undoes the
  // transform above.
  TransformBoxBetweenFrames(box, {10, 0, 0}, y, -x, z, {}, x, y, z);
  EXPECT_TRUE(ArePositionsCoincident({}, box.low));
  EXPECT_TRUE(ArePositionsCoincident({1, 2, 3}, box.high));

  // Only x is shorter than 2, so it grows about its centre 0.5 to span -0.5 to 1.5, while y and z
  // keep their size.
  EnsureBoxMinimumSize(box, 2);
  EXPECT_TRUE(ArePositionsCoincident({-0.5, 0, 0}, box.low));
  EXPECT_TRUE(ArePositionsCoincident({1.5, 2, 3}, box.high));
}

TEST(AlignedBox, MiddleOfALineInside) {
  AxisRanges ranges;
  // No points means no box, and the call reports failure.
  ASSERT_FALSE(ComputeBoundingBoxOfPoints({}, ranges));
  ASSERT_TRUE(ComputeBoundingBoxOfPoints({{2, 0, 0}, {0, 4, 0}, {0, 0, 6}}, ranges));
  Vec middle;
  // The line is infinite: it starts outside at x = -9, is clipped to x from 0 to 2, and the middle
  // is x = 1.
  EXPECT_TRUE(GetMidpointOfLineInBox(ranges, {-9, 1, 1}, x, middle));
  EXPECT_TRUE(ArePositionsCoincident({1, 1, 1}, middle));
  EXPECT_TRUE(GetMidpointOfLineInBox(ranges, {0, 0, 0}, Dir(1, 2, 3), middle));  // corner to corner
  EXPECT_TRUE(ArePositionsCoincident({1, 2, 3}, middle));
  EXPECT_FALSE(GetMidpointOfLineInBox(ranges, {-9, 5, 1}, x, middle));
}

// Parameters grow in proportion to the distance covered. The chords 1 and 2 give 0, 1/3 and 1;
// closing the curve adds a chord of 3 and a fourth value, so the fractions become 1/6, 3/6 and
// 6/6. The range 2 to 5 scales the open fractions to 2, 3 and 5.
TEST(GeometryUtils, ChordLengthParameters) {
  const std::vector<Vec> points = {{0, 0, 0}, {1, 0, 0}, {3, 0, 0}};
  const struct {
    bool isClosed;
    double start, end;
    std::vector<double> expected;
  } cases[] = {
      {false, 0, 1, {0, 1. / 3, 1}},
      {true, 0, 1, {0, 1. / 6, 0.5, 1}},
      {false, 2, 5, {2, 3, 5}},
  };
  std::vector<double> parameters;
  for (const auto& c : cases) {
    ASSERT_TRUE(ComputeChordLengthParameters(points, c.isClosed, parameters, c.start, c.end));
    ASSERT_EQ(c.expected.size(), parameters.size());
    for (size_t i = 0; i < parameters.size(); ++i) EXPECT_DOUBLE_EQ(c.expected[i], parameters[i]);
  }
  // Coincident points have no total length to divide by; a reversed range and a single point are
  // refused as well.
  EXPECT_FALSE(ComputeChordLengthParameters({{}, {}}, false, parameters));
  EXPECT_FALSE(ComputeChordLengthParameters(points, false, parameters, 1, 0));
  EXPECT_FALSE(ComputeChordLengthParameters({{}}, true, parameters));
}

}  // namespace
}  // namespace VOVERAD019
