/*
 * Checks which curves may become wire bodies. A curve comes with a piece, the stretch of its
 * parameters to use, and the query looks at where the curve came from, whether it is in use, and
 * whether the piece fits it. Further tests cover ends that are declared to meet, a curve that
 * closes on itself, and a curve together with its offset.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "api/QueryAnswers.h"
#include "host/slots/Geometry.h"
#include "host/slots/Profile.h"
#include "host/slots/QueryValues.h"

using namespace QOR;

namespace {

class CurvesForWires : public testing::Test, protected Hosted {
 protected:
  using Pieces = Array<DoubleDoublePair>;
  // pieces holds the start and end parameter for the curve at the same position. Without options
  // the last argument is 0.
  ResultType Check(const Array<int>& curves, const Pieces& pieces, int options = 0) {
    part.Call(slot::QueryWireBodyCurvesAreValid, curves, pieces, options);
    return part.Result();
  }

  VOVERAD019::BXUtils kernel;
  const int body = MakeBlock();
};

}  // namespace

TEST_F(CurvesForWires, AreUnusedAndWhole) {
  const Direction x{1, 0, 0}, z{0, 0, 1};
  // Made through the kernel directly and not through a host slot, which is enough to have it
  // refused, though an equal line made below is accepted.
  const int loose = kernel.LineCreate({0, 0, 0}, {1, 0, 0});
  EXPECT_EQ(ResultTypeGeometryUnfit, Check({loose}, {{0, 1}})) << "the host has made none";

  const int line = part.Call(slot::CreateLine, LineData{{0, 0, 0}, x});
  // Starts at (10, 0, 0), which is where the piece from 0 to 10 of line ends.
  const int next = part.Call(slot::CreateLine, LineData{{10, 0, 0}, {0, 1, 0}});
  const int circle = part.Call(slot::CreateCircle, CircleData{{0, 0, 0}, z, x, 5});
  const int referred = part.Call(slot::CreateLine, LineData{{0, 0, 0}, x});
  // The reference alone makes the curve unfit; otherwise it equals line.
  part.Call(slot::CreateReference, referred, 0);
  SplineCurveData data{.degree = 1, .knotVector = {0, 0, 1, 1}};
  data.controlPointData = {{.position = {0, 0, 0}}, {.position = {9, 0, 0}}};
  const int spline = part.Call(slot::CreateSplineCurve, data);
  // Three points of degree 1 need five knots. The curve turns from x to y at parameter 0.5, which
  // gives it the corner that is to be refused.
  data.knotVector = {0, 0, 0.5, 1, 1};
  data.controlPointData.Add({.position = {9, 9, 0}});
  const int bent = part.Call(slot::CreateSplineCurve, data);
  const struct {
    const char* what;
    Array<int> curves;
    // Whether a piece without length passes depends on the curve: {3, 3} is good for a line, but
    // {0.5, 0.5} is not for a spline. A line may not run backwards from 10 to 0, while 1e-10 to 0
    // on a circle is close enough to a point. A spline is held to its knots, so 1.1 is too far.
    Pieces pieces;
    ResultType expected;
  } cases[] = {
      {"two lines", {line, next}, {{0, 10}, {0, 5}}, kFine},
      {"nothing", {}, {}, kWrong},
      {"one without a piece", {line, next}, {{0, 10}}, kWrong},
      {"one twice", {line, line}, {{0, 10}, {10, 20}}, ResultTypeRepeated},
      {"no entity", {123456789}, {{0, 1}}, kWrong},
      {"a face", {TopFace(body)}, {{0, 1}}, ResultTypeGeometryUnfit},
      {"the curve of an edge", {kernel.EdgeGetCurve(EdgeAt(body, {50, 0, 20}))}, {{0, 1}}, ResultTypeGeometryUnfit},
      {"a curve that the host has not made", {loose}, {{0, 1}}, ResultTypeGeometryUnfit},
      {"one with a reference", {referred}, {{0, 1}}, ResultTypeGeometryUnfit},
      {"one with a corner", {bent}, {{0, 1}}, ResultTypeGeometryUnfit},
      {"a line backwards", {line}, {{10, 0}}, ResultTypeOutOfRange},
      {"a point of a line", {line}, {{3, 3}}, kFine},
      {"no number", {line}, {{std::nan(""), 3}}, ResultTypeOutOfRange},
      {"a whole circle", {circle}, {{0, 2 * std::numbers::pi}}, kFine},
      {"a point of a circle, backwards", {circle}, {{1e-10, 0}}, kFine},
      {"a whole spline", {spline}, {{0, 1}}, kFine},
      {"a point of a spline", {spline}, {{0.5, 0.5}}, ResultTypeOutOfRange},
      {"more than a spline", {spline}, {{0, 1.1}}, ResultTypeOutOfRange},
  };
  for (const auto& c : cases) EXPECT_EQ(c.expected, Check(c.curves, c.pieces)) << c.what;

  const int options = part.Call(slot::CreateCreateWireBodiesOptions);
  // Uses the same options for each attempt and sets the ends anew, while the curves and pieces
  // stay the same.
  const auto join = [&](const TagIndexPair& first, const TagIndexPair& second) {
    part.Call(slot::CreateWireBodiesOptionsSetConnectedEnds, options, Array<TagIndexPair>{first},
              Array<TagIndexPair>{second});
    return Check({line, next}, {{0, 10}, {0, 5}}, options);
  };
  // End 1 of line and end 0 of next are both at (10, 0, 0). End 0 of line is at the origin, 10
  // away, so the next attempt fails.
  EXPECT_EQ(kFine, join({line, 1}, {next, 0}));
  EXPECT_EQ(ResultTypeEndsDoNotMeet, join({line, 0}, {next, 0}));
  EXPECT_EQ(ResultTypeEndsDoNotMeet, join({line, 1}, {circle, 0})) << "not among them";
  EXPECT_EQ(kWrong, Check({line}, {{0, 1}}, line)) << "no options";
}

TEST_F(CurvesForWires, MayEndWhereTheyBegin) {
  SplineCurveData drop{.degree = 3, .knotVector = {0, 0, 0, 0, 1, 1, 1, 1}};
  // Four knots at either end make the curve start at its first control point and stop at its last.
  // The last one is left at its default, the origin, so the curve closes on itself.
  drop.controlPointData = {{.position = {0, 0, 0}}, {.position = {30, 30, 0}}, {.position = {-30, 30, 0}}, {}};
  const int curve = part.Call(slot::CreateSplineCurve, drop);
  EXPECT_EQ(kFine, Check({curve}, {{0, 1}}));
  Array<int> wires, edges;
  part.Call(slot::CreateWireBodies, Array<int>{curve}, Pieces{{0, 1}}, 0, wires, edges);
  double length = 0;
  // With both ends in one place an edge could shrink to a point; the length shows that it runs
  // round the whole curve.
  ASSERT_TRUE(kernel.EdgeGetLength(edges[0], length));
  EXPECT_NEAR(61.1008, length, 1e-4);
}

// Neither an offset curve nor its base goes alone.
TEST_F(CurvesForWires, ComeWithTheirOffsets) {
  // The spline runs from x = 0 to 10 at y = 3 with knots from 0 to 10, so it lies exactly 3 beside
  // the line and shares its parameters.
  SplineCurveData data{.degree = 1, .knotVector = {0, 0, 10, 10}};
  data.controlPointData = {{.position = {0, 3, 0}}, {.position = {10, 3, 0}}};
  const int line = part.Call(slot::CreateLine, LineData{{0, 0, 0}, {1, 0, 0}});
  const int beside = part.Call(slot::CreateSplineCurve, data);
  const auto block = VOVERAD019::QORBody::FromTag(body);
  ASSERT_TRUE(kernel.GeometryMoveToBody(line, block) && kernel.GeometryMoveToBody(beside, block));
  const auto check = [&](double distance, const Array<int>& curves) {
    // The distance is set on every call, but the two curves are joined only once, when the line
    // has no offsets yet.
    kernel.OffsetCurveSetData(beside, distance, 0, true);
    if (kernel.EntityGetOffsetEntities(line).empty()) kernel.OffsetCurveGroupJoin(line, beside);
    // There must be as many pieces as curves, or the query would refuse the input for that reason
    // alone.
    return Check(curves, curves.GetSize() == 2 ? Pieces{{0, 10}, {0, 10}} : Pieces{{0, 10}});
  };
  EXPECT_EQ(kFine, check(3, {line, beside}));
  EXPECT_EQ(ResultTypeGeometryUnfit, check(3, {line}));
  EXPECT_EQ(ResultTypeGeometryUnfit, check(3, {beside}));
  // The curve still lies at a distance of 3, so a stated 4 no longer describes it.
  EXPECT_EQ(ResultTypeGeometryUnfit, check(4, {line, beside})) << "it lies elsewhere";
}
