/*
 * Checks what the geometric finder answers about contact: whether a point lies on a curve, and
 * where two curves touch. The tests build small wires, a cylinder rim and ellipses through the
 * kernel, wrap them as GeometryData, and compare the finder's answers with positions worked out by
 * hand. Curve and edge are asked about separately throughout, since a curve runs on past the ends
 * of its edge. Some cases place the same entity through an instance, so that the answer has to
 * follow the placement and not the entity alone.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/LiesOnFinder.h"
#include "solver/geometry/GeometryData.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

class CurveContactTest : public testing::Test {
 protected:
  // The entity, where its body is placed.
  RefDefPair Place(int entity, const Vec& position) {
    const KernelMatrix transform = Xform(Rot(), position).ToKernelTransform();
    return {entity, Instance::Create(interaction_, QORBody::QORBodyOfEntity(entity), &transform)};
  }
  // The wire is open and has a single segment, so picking at the midpoint of the two ends can find
  // no other edge.
  static GeometryData EdgeBetween(const Vec3& from, const Vec3& to) {
    const Vec3 points[] = {from, to};
    return GeometryData({EdgeAt(MakeWire(points, false), 0.5 * (from + to)), nullptr});
  }

  // Declared before the finder, which is built from it: members are initialised in the order of
  // their declaration.
  const LiveInteraction interaction_;
  // A circle of radius 10 about {0, 0, 20}; the expected positions below rest on this.
  const int rim_ = EdgeAt(MakeCylinder(10, 20), {10, 0, 20});
  GeometricFinder finder_{interaction_};
};

TEST_F(CurveContactTest, PointsLieOnCurvesAndWithinEdges) {
  const GeometryData edge = EdgeBetween({0, 0, 0}, {10, 0, 0});
  const GeometryData rim({rim_, nullptr});
  const struct {
    const char* what;
    Vec position;
    const GeometryData& curve;
    // Lying on the curve is the weaker answer. The edge's end at x = 10 is on the curve, yet it
    // does not count as within the edge.
    bool isOnCurve, isWithinEdge;
  } cases[] = {
      {"within", {4, 0, 0}, edge, true, true},
      {"at the end", {10, 0, 0}, edge, true, false},
      {"beyond", {11, 0, 0}, edge, true, false},
      {"aside by little", {4, 1e-6, 0}, edge, false, false},
      {"on the rim", {0, 10, 20}, rim, true, true},
      {"as far from its centre, but above", {6, 0, 28}, rim, false, false},
  };
  for (const auto& c : cases) {
    const auto found = finder_.GetLiesOnFinder().CheckLiesOnEdge(GeometryData::CreatePoint(c.position), c.curve);
    EXPECT_EQ(c.isOnCurve, found.isOnCurve) << c.what;
    EXPECT_EQ(c.isWithinEdge, found.isWithinEdge) << c.what;
  }

  // One vertex, and one edge in two places.
  const GeometryData vertex({VertexAt(MakeBlock(), {0, 0, 0}), nullptr});
  // The edge runs from 0 to 10, so at x = -5 it covers -5 to 5 and holds the vertex at 0, while at
  // x = 5 it covers 5 to 15 and misses it. The first placement comes again at the end, so that an
  // answer kept for the edge without regard to its place would fail.
  for (const double x : {-5.0, 5.0, -5.0}) {
    const GeometryData placed(Place(edge.GetRefDefPair().entity, {x, 0, 0}));
    EXPECT_EQ(x < 0, finder_.GetLiesOnFinder().CheckLiesOnEdge(vertex, placed).isWithinEdge) << x;
  }
}

TEST_F(CurveContactTest, EdgesTouchWhereBothAre) {
  const GeometryData rim({rim_, nullptr});
  const struct {
    const char* what;
    GeometryData edge;
    // The line y = 10 touches the circle at x = 0. An edge from x = 5 to 20 lies on that line but
    // misses the contact, hence tangent curves without touching edges.
    bool areCurvesTangent, doEdgesTouch;
  } cases[] = {
      {"touches", EdgeBetween({-20, 10, 20}, {20, 10, 20}), true, true},
      {"ends before", EdgeBetween({5, 10, 20}, {20, 10, 20}), true, false},
      {"cuts", EdgeBetween({-20, 9, 20}, {20, 9, 20}), false, false},
      {"passes above", EdgeBetween({-20, 10, 21}, {20, 10, 21}), false, false},
  };
  for (const auto& c : cases) {
    bool areCurvesTangent = false;
    std::vector<Vec> contacts;
    EXPECT_EQ(c.doEdgesTouch, finder_.CheckTangent(rim, c.edge, areCurvesTangent, &contacts)) << c.what;
    EXPECT_EQ(c.areCurvesTangent, areCurvesTangent) << c.what;
    // Contacts follow the curves, not the edges: they are expected even when CheckTangent returns
    // false because an edge ends too early.
    EXPECT_EQ(c.areCurvesTangent, !contacts.empty()) << c.what;
    for (const Vec& contact : contacts) EXPECT_TRUE(ArePositionsCoincident({0, 10, 20}, contact)) << c.what;
  }
}

TEST_F(CurveContactTest, ALineTouchesAnEllipseHoweverLargeAndFarItIs) {
  for (const double size : {1.0, 100.0}) {
    const int ellipse = BXUtils().EllipseCreate({}, GetZAxisDir(), GetXAxisDir(), 10 * size, 5 * size);
    for (const double from : {3.0, 2000.0}) {
      for (int i = 0; i < 10; ++i) {
        // Ten turns from 0.1 to 5.5 radians go nearly once round the ellipse and keep clear of the
        // ends of its axes.
        const double turn = 0.1 + 0.6 * i;
        const Vec contact(10 * size * std::cos(turn), 5 * size * std::sin(turn), 0);
        // The derivative of the contact position by the turn. The size is left out, as it scales
        // both components alike and leaves the direction as it is.
        const Dir along(-10 * std::sin(turn), 5 * std::cos(turn), 0);
        const auto at = [&](double t) { return Vec3{contact.x + t * along.x(), contact.y + t * along.y(), 0}; };
        // The contact is at t = 0, inside the edge but away from its middle, which is at t = 3 for
        // the short edge and t = -995.5 for the long one.
        const std::vector<Vec> found = finder_.FindTangentPointBetweenCurveGeometries(EdgeBetween(at(-from), at(9)),
                                                                                      GeometryData({ellipse, nullptr}));
        ASSERT_EQ(1u, found.size()) << size << " from " << from << " at " << turn;
        EXPECT_TRUE(ArePositionsCoincident(contact, found.front())) << size << " from " << from << " at " << turn;
      }
    }
  }
}

TEST_F(CurveContactTest, PlacedCurvesTouchWhereTheyAreSeen) {
  const int ellipse = BXUtils().EllipseCreate({0, 0, 0}, GetZAxisDir(), GetXAxisDir(), 40, 20);
  const GeometryData standing({ellipse, nullptr});
  for (const double gap : {0.0, 1.0}) {
    // The rim drops from z = 20 to 0 and its centre moves to x = 50 + gap. Its nearest point is
    // then x = 40 + gap, which meets the ellipse's end at x = 40 when the gap is 0.
    const GeometryData placed(Place(rim_, {50 + gap, 0, -20}));
    // Both orders are tried, since the contact must not depend on which curve is given first or
    // which one is placed.
    for (const auto& [a, b] : {std::pair(standing, placed), std::pair(placed, standing)}) {
      const std::vector<Vec> contacts = finder_.FindTangentPointBetweenCurveGeometries(a, b);
      EXPECT_EQ(gap == 0, !contacts.empty()) << gap;
      for (const Vec& contact : contacts) EXPECT_TRUE(ArePositionsCoincident({40, 0, 0}, contact));
    }
  }
}

}  // namespace
}  // namespace VOVERAD019
