/*
 * Tests curves of the geometry kernel against facts known from elsewhere: difference quotients,
 * closed formulas and the same curve reached another way. A shared list of samples, one for each
 * kind of curve, runs through the tests of derivatives, nearest points and transforms. The
 * remaining tests pick single curves to probe closing points, subdivision, coincidence and the
 * knots of B-curves, including input that has to be refused.
 */
#include "Shapes.h"
#include "kernel/geometry/Intersect.h"

namespace kernel {
namespace {

struct SampleCurve {
  std::string name;
  CurvePtr curve;
  Interval interval;
};

// The thinner pipe passes through both walls of the thicker one, so there are two separate loops;
// the first will do as a sample.
CurvePtr CrossingPipes() {
  const SurfacePtr thick = MakeCylinder({}, 3), thin = MakeCylinder({{}, {1, 0, 0}}, 2);
  return IntersectSurfaces(thick, thin, Box::Around({}, 9)).pieces.at(0).curve;
}

// The intervals leave room at their ends. The B-curves run from 0 to 3, so 0.1 to 2.9 lets the
// nearest-point test step 0.1 outside the interval and still be on the curve. The circle and
// ellipse intervals stay short of a full turn, which keeps their two ends apart.
std::vector<SampleCurve> SampleCurves() {
  return {
      {"line", MakeLine({1, 2, 3}, {1, 1, 0}), {-5, 9}}, {"circle", MakeCircle(kTilted, 4), {1, 6}},
      {"ellipse", MakeEllipse(kTilted, 5, 2), {-1, 4}},  {"B-curve", Wave(), {0.1, 2.9}},
      {"rational B-curve", Wave(true), {0.1, 2.9}},      {"intersection curve", CrossingPipes(), {1, 7}},
  };
}

TEST(Curves, DerivativesAgreeWithDifferences) {
  constexpr double h = 1e-4;
  for (const auto& [name, curve, interval] : SampleCurves()) {
    for (double share : {0.1, 0.37, 0.8}) {
      const double t = interval.At(share);
      Vec3 d[3], before[3], after[3];
      curve->Evaluate(t, 2, d);
      curve->Evaluate(t - h, 2, before);
      curve->Evaluate(t + h, 2, after);
      // Each derivative is compared with the central difference of the one below it: points give
      // the first, first derivatives the second. The error of the quotient falls with h squared,
      // about 1e-8 here, well below the limit.
      for (int i = 0; i < 2; ++i) {
        ExpectNear((after[i] - before[i]) / (2 * h), d[i + 1], 1e-6 * (1 + Length(d[i + 1])),
                   name + " derivative " + std::to_string(i + 1));
      }
    }
  }
}

TEST(Curves, NearestPointFindsItsParameterAndStopsAtTheEnds) {
  for (const auto& [name, curve, interval] : SampleCurves()) {
    for (double share : {0.0, 0.21, 0.5, 0.99, 1.0}) {
      const double t = interval.At(share);
      // A small step square to the tangent leaves the foot of the perpendicular where it was, so
      // the parameter must come back unchanged.
      const Vec3 aside = 0.01 * AnyAcross(curve->Tangent(t));
      EXPECT_NEAR(t, curve->Nearest(curve->Point(t) + aside, interval), 1e-9) << name;
    }
    // Past an end the answer is the limit itself, hence the exact comparison.
    EXPECT_EQ(interval.low, curve->Nearest(curve->Point(interval.low - 0.1), interval)) << name;
    EXPECT_EQ(interval.high, curve->Nearest(curve->Point(interval.high + 0.1), interval)) << name;
  }
}

TEST(Curves, TransformsKeepTheParameterAlsoInAMirror) {
  const Transform move = Transform::Reflection({1, 2, 3}, {1, -1, 2})
                             .Then(Transform::Rotation({4, 0, 0}, {0, 1, 1}, 1.2))
                             .Then(Transform::Scaling(3, {7, 7, 7}));
  for (const auto& [name, curve, interval] : SampleCurves()) {
    // A line is measured by length, so scaling by 3 turns parameter t into 3 t. The other samples
    // keep theirs.
    const double t = interval.At(0.3), scaled = curve->Class() == BX_CLASS_line ? 3 * t : t;
    ExpectNear(move.Point(curve->Point(t)), curve->Transformed(move)->Point(scaled), 1e-12 * 100, name);
    // Reversing changes the parameters, so the matching one is looked up through the point.
    ExpectNear(-curve->Tangent(t), curve->Reversed()->Tangent(curve->Reversed()->Nearest(curve->Point(t))), 1e-12,
               name);
  }
}

TEST(Curves, LengthsAndExtremes) {
  EXPECT_NEAR(2 * kPi, MakeCircle(kTilted, 4)->ArcLength({0, kPi / 2}), 1e-14);
  // The whole way round an ellipse of axes 5 and 2, by its complete elliptic integral.
  EXPECT_NEAR(4 * 5 * std::comp_ellint_2(std::sqrt(1 - 4.0 / 25)), MakeEllipse(kTilted, 5, 2)->ArcLength({0, kTurn}),
              1e-11);

  // The long axis lies along y and the short one along -x. Around (1, 2) the whole ellipse spans x
  // from -1 to 3 and y from -3 to 7; the first quarter goes from (1, 7) to (-1, 2).
  const CurvePtr ellipse = MakeEllipse({{1, 2, 3}, {0, 0, 1}, {0, 1, 0}}, 5, 2);
  const Box whole = ellipse->Bounds({0, kTurn}), quarter = ellipse->Bounds({0, kPi / 2});
  ExpectNear({-1, -3, 3}, whole.low, 1e-14, "whole, low");
  ExpectNear({3, 7, 3}, whole.high, 1e-14, "whole, high");
  ExpectNear({-1, 2, 3}, quarter.low, 1e-14, "quarter, low");
  ExpectNear({1, 7, 3}, quarter.high, 1e-14, "quarter, high");
}

// Where a curve closes it is one place, from either side.
TEST(Curves, FeetAreFoundWhereTheCurveCloses) {
  const CurvePtr ellipse = MakeEllipse({}, 15, 10);
  for (const double y : {0.0, 1e-15, -1e-15, 1e-12, -1e-12, 1e-6, -1e-6}) {
    // From (20, 0) the feet are (15, 0) and (-15, 0). The first lies where parameters 0 and a full
    // turn meet, and must be neither missed nor counted twice when y shifts it slightly to one
    // side.
    const std::vector<double> feet = ellipse->Feet({20, y, 0}, ellipse->Parameters());
    ASSERT_EQ(2u, feet.size()) << y;
    EXPECT_NEAR(
        5, std::min(Distance(ellipse->Point(feet[0]), {20, y, 0}), Distance(ellipse->Point(feet[1]), {20, y, 0})), 1e-9)
        << y;
  }
}

TEST(Curves, LengthsDoNotChaseRounding) {
  // A circle as traced far from the origin: its speed trembles.
  struct Trembling final : Curve {
    Trembling() : Curve(BX_CLASS_icurve) {}
    Range Parameters() const override { return {{0, kTurn}}; }
    void Evaluate(double t, int order, Vec3* d) const override {
      ++calls;
      circle->Evaluate(t, order, d);
      // The disturbance goes through more than 123 million waves in one turn, so no refinement of
      // the sampling can settle it. The limit on calls catches an integration that keeps halving
      // its steps in the attempt.
      if (order > 0) d[1] *= 1 + 1e-9 * std::sin(123456789 * t);
    }
    CurvePtr Transformed(const Transform&) const override { return nullptr; }
    CurvePtr Reversed() const override { return nullptr; }
    const CurvePtr circle = MakeCircle({}, 0.01);
    mutable int calls = 0;
  } curve;
  EXPECT_NEAR(0.01 * kTurn, curve.ArcLength({0, kTurn}), 1e-11);
  EXPECT_LT(curve.calls, 1000);
}

TEST(Curves, PolylineKeepsItsLimits) {
  const CurvePtr circle = MakeCircle({}, 10);
  // The last three arguments limit the deviation of the chord, the turn and the spacing, and 0
  // switches a limit off. On a circle of radius 10 with angle d between points, the deviation is
  // 10 (1 - cos(d / 2)) and the chord 20 sin(d / 2). A deviation of 0.01 thus allows d up to about
  // 0.089.
  const std::vector<double> byTurn = Polyline(*circle, {0, kTurn}, 0, 0.1, 0);
  const std::vector<double> byChord = Polyline(*circle, {0, kTurn}, 0.01, 0, 0);
  const std::vector<double> bySpacing = Polyline(*circle, {0, kTurn}, 0, 0, 1);
  for (size_t i = 1; i < byTurn.size(); ++i) EXPECT_LE(byTurn[i] - byTurn[i - 1], 0.1 + 1e-12);
  for (size_t i = 1; i < byChord.size(); ++i) EXPECT_LE(10 * (1 - std::cos((byChord[i] - byChord[i - 1]) / 2)), 0.01);
  for (size_t i = 1; i < bySpacing.size(); ++i) EXPECT_LE(20 * std::sin((bySpacing[i] - bySpacing[i - 1]) / 2), 1);
  EXPECT_EQ((std::vector<double>{-3, 8}), Polyline(*MakeLine({}, {1, 0, 0}), {-3, 8}, 0.1, 0.1, 0));
}

TEST(Curves, CoincidenceIgnoresDirectionAndStart) {
  // The axis is flipped and the x direction moved to the old y. A circle does not notice, but an
  // ellipse has its long axis turned by a quarter.
  const Frame other{kTilted.origin, -kTilted.z, kTilted.y};
  const struct {
    const char* what;
    CurvePtr a, b;
    bool expected;
  } cases[] = {
      {"line backwards from elsewhere", MakeLine({1, 2, 3}, {1, 1, 0}), MakeLine({5, 6, 3}, {-1, -1, 0}), true},
      {"line beside it", MakeLine({1, 2, 3}, {1, 1, 0}), MakeLine({1, 2, 3.0001}, {1, 1, 0}), false},
      {"circle backwards", MakeCircle(kTilted, 4), MakeCircle(other, 4), true},
      {"greater circle", MakeCircle(kTilted, 4), MakeCircle(kTilted, 4.0001), false},
      {"ellipse turned half", MakeEllipse(kTilted, 5, 2), MakeEllipse({other.origin, other.z, -kTilted.x}, 5, 2), true},
      {"ellipse turned a quarter", MakeEllipse(kTilted, 5, 2), MakeEllipse(other, 5, 2), false},
      {"circle and line", MakeCircle(kTilted, 4), MakeLine({1, 2, 3}, {1, 1, 0}), false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, Coincident(*c.a, *c.b)) << c.what;
    EXPECT_EQ(c.expected, Coincident(*c.b, *c.a)) << c.what;
  }
}

// A quarter of a circle is the simplest rational B-curve whose shape is known.
CurvePtr QuarterCircle() {
  // Poles are given with their coordinates already multiplied by the weight, which comes last. The
  // middle pole stands at (3, 3, 0) with weight cos 45°.
  const double w = std::sqrt(0.5);
  return MakeBCurve({2, {0, 0, 0, 1, 1, 1}}, {{3, 0, 0, 1}, {3 * w, 3 * w, 0, w}, {0, 3, 0, 1}});
}

TEST(BCurves, RationalOnesMakeExactCircles) {
  const CurvePtr arc = QuarterCircle();
  for (double t : {0.0, 0.2, 0.7, 1.0}) EXPECT_NEAR(3, Length(arc->Point(t)), 1e-14);
  EXPECT_NEAR(1.5 * kPi, arc->ArcLength({0, 1}), 1e-12);
  EXPECT_TRUE(arc->Feet({1, 1, 0}, {0, 1}).size() == 1);
}

TEST(BCurves, AnotherKnotKeepsTheShape) {
  CurvePtr curve = Wave(true);
  for (double t : {0.5, 0.5, 1.0, 2.5}) {
    curve = As<BCurve>(curve)->WithKnot(t);
    // A null curve would be dereferenced in the next round.
    ASSERT_TRUE(curve);
  }
  for (double t : {0.0, 0.4, 0.5, 1.0, 1.7, 3.0}) ExpectNear(Wave(true)->Point(t), curve->Point(t), 1e-14, "knot");
  EXPECT_FALSE(As<BCurve>(curve)->WithKnot(1)) << "as often as the degree already";
  EXPECT_FALSE(As<BCurve>(curve)->WithKnot(3)) << "an end";
}

TEST(BCurves, ExtensionsAreStraight) {
  const CurvePtr curve = Wave(), longer = MakeExtended(curve, {-2, 4});
  for (double t : {0.0, 0.4, 1.0, 3.0}) ExpectNear(curve->Point(t), longer->Point(t), 1e-13, "inside");
  Vec3 low[2], high[2];
  curve->Evaluate(0, 1, low);
  curve->Evaluate(3, 1, high);
  // Beyond an end the curve goes on along its tangent at the end's speed, so parameter -2 lies two
  // first derivatives before the start.
  ExpectNear(low[0] - 2 * low[1], longer->Point(-2), 1e-12, "before");
  ExpectNear(high[0] + 0.5 * high[1], longer->Point(3.5), 1e-12, "behind");

  // The last two poles coincide, so the first derivative vanishes at the end. The direction then
  // comes from the pole before them: (3, 0) - (1, 1) = (2, -1).
  const CurvePtr slowing = MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{0, 0, 0}, {1, 1, 0}, {3, 0, 0}, {3, 0, 0}});
  const Vec3 way = MakeExtended(slowing, {0, 1.5})->Point(1.5) - Vec3{3, 0, 0};
  ExpectNear(Unit({2, -1, 0}), Unit(way), 1e-12, "behind an end at speed 0");
}

TEST(BCurves, PeriodicOnesCloseSmoothlyHoweverTheirKnotsStand) {
  // Four poles go round; the first three are repeated.
  std::vector<Pole> poles{{1, 0, 0}, {0, 1, 0}, {-1, 0, 0}, {0, -1, 0}};
  poles.insert(poles.end(), poles.begin(), poles.begin() + 3);
  // With degree 3 the curve proper runs from the fourth knot, 0, to the fourth from the end, 4.
  const CurvePtr curve = MakeBCurve({3, {-3, -2, -1, 0, 1, 2, 3, 4, 5, 6, 7}, true}, poles);
  ASSERT_TRUE(curve);
  EXPECT_TRUE(curve->Parameters().periodic);
  EXPECT_EQ(4, curve->Parameters().Length());
  ExpectNear(curve->Point(0.5), curve->Point(4.5), 1e-15, "a turn later");
  EXPECT_TRUE(curve->Breaks(2).empty());
  // A pole of a uniform cubic and its neighbours weigh 4 to 1 to 1.
  ExpectNear({0, 2.0 / 3, 0}, curve->Point(0), 1e-15, "start");
}

TEST(BCurves, BreaksAreWhereTheShapeJumpsNotWhereKnotsStandTwice) {
  // At knot 1 the line goes straight on at the same speed; at knot 2 it turns, and that alone is a
  // break.
  const auto corner = MakeBCurve({1, {0, 0, 1, 2, 3, 3}}, {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 2, 0}});
  EXPECT_EQ(std::vector{2.0}, corner->Breaks(1));
  EXPECT_TRUE(Wave()->Breaks(1).empty());
  EXPECT_EQ(std::vector{1.0}, Wave()->Breaks(2));
  // Knot 0.5 now stands as often as the degree allows, yet the shape is still the smooth arc.
  EXPECT_TRUE(As<BCurve>(As<BCurve>(QuarterCircle())->WithKnot(0.5))->WithKnot(0.5)->Breaks(2).empty());
}

TEST(BCurves, UnsoundOnesAreRefused) {
  const std::vector<Pole> poles{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}};
  // Three poles need 3 + degree + 1 knots. Apart from the case with too few, the counts are right,
  // so each refusal has to come from the fault named.
  const struct {
    const char* what;
    Knots knots;
  } cases[] = {
      {"knots fall", {2, {0, 0, 0, 1, 1, 0.5}}},
      {"too few knots", {2, {0, 0, 0, 1, 1}}},
      {"degree 0", {0, {0, 0, 1, 1}}},
      {"no length", {2, {0, 0, 0, 0, 0, 0}}},
      {"torn in the middle", {1, {0, 0.5, 0.5, 0.5, 1}}},
      {"not a number", {2, {0, 0, 0, 1, 1, std::nan("")}}},
  };
  for (const auto& c : cases) EXPECT_FALSE(MakeBCurve(c.knots, poles)) << c.what;
  EXPECT_FALSE(MakeBCurve({2, {0, 0, 0, 1, 1, 1}}, {{0, 0, 0}, {1, 0, 0, 0}, {1, 1, 0}})) << "weight 0";
}

}  // namespace
}  // namespace kernel
