/*
 * Tests questions about whether geometries are mirror images, touch or run smoothly into each
 * other, and where two curves touch. An answer may be missing when the question does not suit the
 * geometries, and the tables keep that apart from a plain no. Cases that hold exactly stand beside
 * ones moved a little, so both sides of the limit are tried. Within a test the same query object
 * answers one question after another, so an earlier answer must not colour a later one.
 */
#include "relations/finder/RelationQuery.h"

#include <gtest/gtest.h>

#include <functional>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "solver/geometry/GeometryData.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

// 1 for yes, 0 for no, -1 when it cannot be told.
int Told(RelationQuery::Answer answer) { return answer ? *answer : -1; }

class RelationQueryTest : public testing::Test {
 protected:
  // Shifts without turning, so a point of the placed part is the body's point plus the position.
  Instance* Place(int body, const Vec& position) {
    const KernelMatrix transform = Xform(Rot(), position).ToKernelTransform();
    return Instance::Create(interaction_, QORBody::FromTag(body), &transform);
  }

  const LiveInteraction interaction_;
  RelationQuery query_{interaction_};
};

TEST_F(RelationQueryTest, FindsMirrorImagesByShapeAndOutline) {
  // The far end of this block is the plane x 50, halfway along the plate, which is 100 long.
  const int half = MakeBlock(50);
  const RefDefPair middle{FaceAt(half, {50, 30, 10}), nullptr};
  const int plate = MakePlate({.holes = {{20, 30, 5}, {80, 30, 5}, {80, 10, 5}, {80, 50, 4}}});
  const auto wall = [&](double x, double y, double radius) { return FaceAt(plate, {x - radius, y, 10}); };
  // Mirrored at x 50, the hole at x 20 lands on x 80, so y and the radius decide the rest. The top
  // crosses the plane and is its own image. A face and an edge cannot be compared, which is no
  // answer and not a no.
  const struct {
    const char* what;
    int a, b;
    int expected;
  } cases[] = {
      {"holes", wall(20, 30, 5), wall(80, 30, 5), 1},
      {"holes aside", wall(20, 30, 5), wall(80, 10, 5), 0},
      {"holes of two sizes", wall(20, 30, 5), wall(80, 50, 4), 0},
      {"the two ends", FaceAt(plate, {0, 30, 10}), FaceAt(plate, {100, 30, 10}), 1},
      {"a face across the plane", TopFace(plate), TopFace(plate), 1},
      {"edges along the ends", EdgeAt(plate, {0, 30, 20}), EdgeAt(plate, {100, 30, 20}), 1},
      {"edges at two heights", EdgeAt(plate, {0, 30, 20}), EdgeAt(plate, {100, 30, 0}), 0},
      {"a face and an edge", TopFace(plate), EdgeAt(plate, {100, 30, 0}), -1},
  };
  for (const auto& c : cases)
    EXPECT_EQ(c.expected, Told(query_.DoSymmetricIsSatisfiedQuery({c.a, nullptr}, {c.b, nullptr}, middle))) << c.what;

  // Each is one of the placed parts, and the plane stands still.
  const int block = MakeBlock(10, 10, 10);
  const RefDefPair left{FaceAt(block, {0, 5, 5}), Place(block, {20, 0, 0})};
  // The left face is at x 20 + 0 and the right one at 70 + 10 = 80, both 30 away from the middle.
  const int right = FaceAt(block, {10, 5, 5});
  EXPECT_EQ(1, Told(query_.DoSymmetricIsSatisfiedQuery(left, {right, Place(block, {70, 0, 0})}, middle)));
  bool isGeometrySymmetric = false;
  // Moved by 5 along y, the face stays in the plane x 80 but no longer covers the mirrored
  // outline. The flag speaks of the surfaces alone and stays true.
  EXPECT_EQ(0, Told(query_.DoSymmetricIsSatisfiedQuery(left, {right, Place(block, {70, 5, 0})}, middle,
                                                       &isGeometrySymmetric)));
  EXPECT_TRUE(isGeometrySymmetric) << "in one plane, but aside";
}

TEST_F(RelationQueryTest, FindsWhatTouches) {
  const int block = MakeBlock();
  const int rod = MakeCylinder(10, 20);
  const RefDefPair side{FaceAt(block, {0, 30, 10}), nullptr};
  const int round = FaceAt(rod, {10, 0, 10});
  // The rod has radius 10 and its axis is at x -10 - gap, so it meets the face at x 0 just when
  // the gap is 0. Even 1e-6 counts as apart. The last 0 repeats the first question after the
  // misses.
  for (const double gap : {0.0, 1.0, 1e-3, 1e-6, 0.0})
    EXPECT_EQ(gap == 0, Told(query_.DoTangentIsSatisfiedQuery({round, Place(rod, {-10 - gap, 30, 0})}, side))) << gap;
  EXPECT_EQ(-1, Told(query_.DoTangentIsSatisfiedQuery(side, {TopFace(block), nullptr}))) << "two planes";
}

// The second one touches the first, and no longer does when it is moved aside.
TEST_F(RelationQueryTest, FindsRoundPartsThatTouch) {
  using Data = GeometryData;
  const Dir x = GetXAxisDir(), y = GetYAxisDir(), z = GetZAxisDir();
  // At 45 degrees a cone's radius grows as fast as its height.
  const double slope = std::atan(1);
  const auto ring = [&](const Vec& centre, const Dir& axis) { return Data::CreateTorus(centre, axis, 10, 2); };
  const auto rod = [&](const Vec& at, const Dir& axis) { return Data::CreateCylinder(at, axis, 3); };
  const auto cone = [&](const Vec& at, const Dir& axis) { return Data::CreateCone(at, axis, 10, slope); };
  // Rings have radii 10 and 2, rods 3, cones 10 at their position. Stacked rings are 2 + 2 = 4
  // apart. In the chain the second ring's centre line comes to 16 - 10 = 6, which is 4 from the
  // first one's at 10. The rod stands at 10 + 2 + 3 = 15 outside the ring or 10 - 2 - 3 = 5
  // inside. Across the cone, 3 * sqrt(2) along y is a distance of 3 from the slope. Upside down,
  // the cones' radii add up to 20 at any height.
  const struct {
    const char* what;
    Data first;
    std::function<Data(const Vec&, const Dir&)> second;
    Vec position;
    Dir axis;
    Vec aside;
  } cases[] = {
      {"two rings, one on the other", ring({}, z), ring, {0, 0, 4}, z, {0, 0, 1}},
      {"two rings of a chain", ring({}, z), ring, {16, 0, 0}, y, {-1, 0, 0}},
      {"a rod beside a ring", ring({}, z), rod, {15, 0, 0}, y, {1, 0, 0}},
      {"a rod in a ring", ring({}, z), rod, {0, 5, 0}, z, {0, -5, 0}},
      {"a rod across a cone", cone({}, z), rod, {0, 10 + 3 * std::sqrt(2.0), 0}, x, {0, 1, 0}},
      {"two cones upside down", cone({}, z), cone, {20, 0, 0}, -z, {1, 0, 0}},
  };
  for (const auto& c : cases) {
    for (const double gap : {0.0, 1e-3, 1.0}) {
      const Data second = c.second(c.position + c.aside * gap, c.axis);
      // Asked in both orders, as the answer must not depend on which geometry comes first.
      EXPECT_EQ(gap == 0, Told(query_.DoTangentIsSatisfiedQuery(c.first, second))) << c.what << " " << gap;
      EXPECT_EQ(gap == 0, Told(query_.DoTangentIsSatisfiedQuery(second, c.first))) << c.what << " " << gap;
    }
  }
}

TEST_F(RelationQueryTest, FindsSmoothEdges) {
  const int rounded = MakeFilletBlock(5);
  const int cut = MakeChamferBlock(5);
  const int top = TopFace(rounded);
  // The middle of the blend: its axis lies 5 in from both faces, and at 45 degrees the surface
  // stays 5 * (1 - 0.707) = 1.46 short of the sharp edge in x and in z.
  const double mid = 5 * (1 - std::sqrt(0.5));
  const int fillet = FaceAt(rounded, {100 - mid, 30, 20 - mid});
  const auto ask = [&](int a, int b) {
    return Told(
        query_.DoTangentAtEdgeIsSatisfiedQuery({a, nullptr}, {b, nullptr}, BXUtils().FacesGetCommonEdges(a, b)));
  };
  EXPECT_EQ(1, ask(top, fillet));
  EXPECT_EQ(1, ask(fillet, top));
  EXPECT_EQ(0, ask(fillet, FaceAt(rounded, {0, 30, 10}))) << "they do not meet";
  EXPECT_EQ(-1, ask(top, FaceAt(rounded, {50, 0, 10}))) << "planes do not run into each other";
  // The chamfer is a plane as well, so this is again no answer. Its middle is 2.5 in from both
  // faces.
  EXPECT_EQ(-1, ask(TopFace(cut), FaceAt(cut, {97.5, 30, 17.5})));
}

TEST_F(RelationQueryTest, FindsWhereCurvesTouch) {
  BXUtils kernel;
  // The ellipse ends at x 4, just where the circle of radius 1 about x 5 begins, so they touch
  // there.
  const int ellipse = kernel.EllipseCreate({0, 0, 0}, GetZAxisDir(), GetXAxisDir(), 4, 2);
  const int circle = kernel.CircleCreate({5, 0, 0}, GetZAxisDir(), 1);
  // Centred on the end of the ellipse, this circle cuts through the curve without touching it.
  const int crossing = kernel.CircleCreate({4, 0, 0}, GetZAxisDir(), 1);
  // A rough guess, off by 0.1 and 0.3; the position that comes back must be the true one.
  const std::vector<Vec> near{{3.9, 0.3, 0}};
  const std::vector<Vec> found = query_.FindTangentPositions(ellipse, circle, near, near);
  ASSERT_EQ(1u, found.size());
  EXPECT_TRUE(ArePositionsCoincident({4, 0, 0}, found.front()));
  EXPECT_TRUE(query_.FindTangentPositions(ellipse, crossing, near, near).empty());
  EXPECT_EQ(1u, query_.FindTangentPositions(circle, ellipse, near, near).size()) << "asked again, the other way";
}

}  // namespace
}  // namespace VOVERAD019
