/*
 * Checks what the host is told about the geometry of an entity: its class, the data behind it, and
 * how an edge relates to its curve. One fixture supplies a plate with a hole and a line in its
 * body, and some tests add curves of their own. Data is read through one helper that also demands
 * success, while wrong entities are asked directly so that their result can be compared. Each
 * failing call is judged by its result as well as its answer, since the answer alone can look like
 * a real one.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/BcurveDef.h"
#include "host/slots/Geometry.h"
#include "host/slots/Offset.h"
#include "host/slots/Options.h"
#include "host/slots/Part.h"
#include "host/slots/Profile.h"

using namespace QOR;

namespace {

// A plate with a hole, which is also seen turned in another place: what is told is always where the plate itself lies.
class EntityGeometry : public testing::Test, protected Hosted {
 protected:
  // Runs after the members below are initialised, so the plate is there to be instanced. The
  // matrix takes (x, y, z) to (500 - y, x, z): the corner at (100, 60, 20) is also seen at (440,
  // 100, 20), and a test that got that position would fail.
  EntityGeometry() {
    part.Call(slot::SetProfileSolverType, ProfileSolverType2D);  // which knows conics
    part.Call(slot::CreateInstance, plate, Double4x4{{{0, -1, 0, 500}, {1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}});
  }

  // Data is named by the caller and Slot is deduced. Both the answer and the result are checked,
  // so a test that compares a field knows that the call filled it.
  template <class Data, class Slot>
  Data Read(const Slot& entry, int entity) {
    Data data;
    EXPECT_TRUE(part.Call(entry, entity, &data));
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    return data;
  }

  int MakeSpline() {
    // Three points of degree 2 need 3 + 2 + 1 = 6 knots. The threefold end knots make the curve
    // start in the first point and end in the last.
    SplineCurveData data{.degree = 2, .knotVector = {0, 0, 0, 1, 1, 1}};
    data.controlPointData = {{.position = {0, 0, 0}}, {.position = {5, 9, 0}}, {.position = {10, 0, 0}}};
    return part.Call(slot::CreateSplineCurve, data);
  }

  // Three beside a line.
  int MakeOffsetCurve(int side, bool isApproximate) {
    VOVERAD019::BcurveDef beside;
    beside.degree = 1;
    beside.controlPoints = {{0, 3, 0}, {10, 3, 0}};
    // The knots run from 0 to 10 over a length of 10, so the parameter advances at the same rate
    // as on the base line, whose direction has length 1.
    beside.knots = {0, 0, 10, 10};
    const int curve = kernel.BcurveCreate(beside, &body);
    kernel.OffsetCurveSetData(curve, 3, side, isApproximate);
    // The offset curve refers to the line it lies beside, so the two are joined in one group once
    // its data is set.
    EXPECT_TRUE(kernel.OffsetCurveGroupJoin(line, curve));
    return curve;
  }

  // These are initialised in this order: the faces, edges and body need the plate, and the line
  // needs both kernel and body.
  const Direction x{1, 0, 0}, z{0, 0, 1};
  const int plate = MakePlate({.holes = {{30, 30, 5}}});
  // The hole is centred at (30, 30) with radius 5, so x = 35 lies on its wall, and at height 20 on
  // its rim.
  const int top = TopFace(plate), wall = FaceAt(plate, {35, 30, 10}), corner = VertexAt(plate, {100, 60, 20});
  const int edge = EdgeAt(plate, {50, 0, 20}), rim = EdgeAt(plate, {35, 30, 20});
  VOVERAD019::BXUtils kernel;
  const VOVERAD019::QORBody body = VOVERAD019::QORBody::FromTag(plate);
  const int line = kernel.LineCreate({0, 0, 0}, {1, 0, 0}, &body);
};

}  // namespace

TEST_F(EntityGeometry, IsOfOneClass) {
  const int ellipse = part.Call(slot::CreateEllipse, EllipseData{{1, 2, 3}, z, x, 5, 4});
  const int conic = part.Call(slot::CreateConic, ConicData{{0, 0, 0}, {10, 0, 0}, {5, 9, 0}, 0.5});
  const int sphere = kernel.SphereCreate({0, 0, 0}, 5);
  constexpr auto kFine = ResultTypeSuccess;
  // A failing call answers with the line class, so the result is what tells "no geometry" from a
  // real line. The sphere exists but is refused in another way than a body, zero or an unknown
  // tag.
  const struct {
    const char* what;
    int entity;
    GeometryClass expected;
    ResultType result;
  } cases[] = {{"vertex", corner, GeometryClassPoint, kFine},
               {"edge", edge, GeometryClassLine, kFine},
               {"rim", rim, GeometryClassCircle, kFine},
               {"ellipse", ellipse, GeometryClassEllipse, kFine},
               {"spline", MakeSpline(), GeometryClassSplineCurve, kFine},
               {"top", top, GeometryClassPlane, kFine},
               {"conic", conic, GeometryClassConic, kFine},
               {"wall", wall, GeometryClassCylinder, kFine},
               {"offset", MakeOffsetCurve(0, false), GeometryClassOffsetCurve, kFine},
               {"sphere", sphere, GeometryClassLine, ResultTypeNotAllowed},
               {"body", plate, GeometryClassLine, ResultTypeFailed},
               {"nothing", 0, GeometryClassLine, ResultTypeFailed},
               {"no tag", 123456789, GeometryClassLine, ResultTypeFailed}};
  for (const auto& c : cases) {
    EXPECT_EQ(c.expected, part.Call(slot::EntityGetGeometryClass, c.entity)) << c.what;
    EXPECT_EQ(c.result, part.Result()) << c.what;
    // Without a place for the data they only answer whether it is there.
    const auto check = [&](GeometryClass kind, const auto& entry) {
      // Success counts as zero here. Without the second condition the sphere, the body and the two
      // missing tags would be expected to have line data, as their expected class is the line.
      const bool isThere = kind == c.expected && !c.result;
      EXPECT_EQ(isThere, part.Call(entry, c.entity, nullptr)) << c.what << " as " << kind;
      EXPECT_EQ(isThere ? kFine : ResultTypeNoSuchGeometry, part.Result()) << c.what << " as " << kind;
    };
    // The cylinder has no entry in this list, so the wall must answer no to each of them.
    check(GeometryClassPoint, slot::EntityGetPointData);
    check(GeometryClassLine, slot::EntityGetLineData);
    check(GeometryClassCircle, slot::EntityGetCircleData);
    check(GeometryClassEllipse, slot::EntityGetEllipseData);
    check(GeometryClassSplineCurve, slot::EntityGetSplineCurveData);
    check(GeometryClassPlane, slot::EntityGetPlaneData);
    check(GeometryClassConic, slot::EntityGetConicData);
    check(GeometryClassOffsetCurve, slot::EntityGetOffsetCurveData);
  }
}

TEST_F(EntityGeometry, IsToldAsItWasMade) {
  EXPECT_EQ((Position{100, 60, 20}), Read<PointData>(slot::EntityGetPointData, corner).position);
  const auto straight = Read<LineData>(slot::EntityGetLineData, edge);
  // The point may lie anywhere along the line, so x is compared with itself and only y and z are
  // pinned.
  EXPECT_EQ((Position{straight.position.x, 0, 20}), straight.position);
  // Either direction along the edge will do, hence the absolute value, as for the normal and the
  // axis below.
  EXPECT_EQ(1, std::abs(straight.direction.x));
  const auto plane = Read<PlaneData>(slot::EntityGetPlaneData, top);
  EXPECT_EQ(20, plane.position.z);
  EXPECT_EQ(1, std::abs(plane.normal.z));
  const auto circle = Read<CircleData>(slot::EntityGetCircleData, rim);
  EXPECT_EQ((Position{30, 30, 20}), circle.centre);
  EXPECT_EQ(5, circle.radius);
  EXPECT_EQ(1, std::abs(circle.axis.z));
  // Where the x axis points around the circle is left open; it only has to lie in the plane of the
  // rim.
  EXPECT_EQ(0, circle.xAxis.z);

  // The kernel holds the longer radius first.
  const auto ellipse =
      Read<EllipseData>(slot::EntityGetEllipseData, part.Call(slot::CreateEllipse, EllipseData{{1, 2, 3}, z, x, 4, 5}));
  EXPECT_EQ((Position{1, 2, 3}), ellipse.centre);
  EXPECT_EQ(x, ellipse.xAxis);
  EXPECT_EQ(4, ellipse.majorRadius);
  EXPECT_EQ(5, ellipse.minorRadius);
  const auto conic = Read<ConicData>(slot::EntityGetConicData,
                                     part.Call(slot::CreateConic, ConicData{{0, 0, 0}, {10, 0, 0}, {5, 9, 0}, 0.5}));
  EXPECT_EQ((Position{10, 0, 0}), conic.end);
  EXPECT_EQ((Position{5, 9, 0}), conic.control);
  EXPECT_EQ(0.5, conic.rho);
  const auto spline = Read<SplineCurveData>(slot::EntityGetSplineCurveData, MakeSpline());
  EXPECT_EQ(2, spline.degree);
  EXPECT_EQ((Array<double>{0, 0, 0, 1, 1, 1}), spline.knotVector);
  // The weights are not looked at, only the places of the points.
  EXPECT_EQ((Array<Position>{{0, 0, 0}, {5, 9, 0}, {10, 0, 0}}), spline.GetControlPoints());

  // Side 1 is the second side and side 0 the first. An exact offset curve has no approximating one
  // to offer, while an approximate one gives back the spline it was made from.
  const auto exact = Read<OffsetCurveData>(slot::EntityGetOffsetCurveData, MakeOffsetCurve(1, false));
  EXPECT_EQ(line, exact.baseCurve);
  EXPECT_EQ(3, exact.distance);
  EXPECT_EQ(OffsetCurveSideSecond, exact.side);
  EXPECT_EQ(nullptr, exact.GetApproximateCurve());
  const auto near = Read<OffsetCurveData>(slot::EntityGetOffsetCurveData, MakeOffsetCurve(0, true));
  EXPECT_EQ(OffsetCurveSideFirst, near.side);
  ASSERT_NE(nullptr, near.GetApproximateCurve());
  EXPECT_EQ((Array<Position>{{0, 3, 0}, {10, 3, 0}}), near.GetApproximateCurve()->GetControlPoints());
}

TEST_F(EntityGeometry, OfAnEdgeIsAPieceOfItsCurve) {
  const int own = part.Call(slot::CreateLine, LineData{{7, 0, 0}, x}), curve = part.Call(slot::EdgeGetCurve, rim);
  EXPECT_EQ(5, Read<CircleData>(slot::EntityGetCircleData, curve).radius);
  DoubleDoublePair interval;
  part.Call(slot::EdgeGetInterval, rim, interval);
  // The rim is a full circle and its parameter an angle, so the interval is one turn long. It ends
  // where it starts and still must not count as having no length.
  EXPECT_NEAR(2 * std::numbers::pi, interval.value2 - interval.value1, 1e-12);
  EXPECT_FALSE(part.Call(slot::EdgeIsZeroLength, rim));
  EvaluateData far;
  part.Call(slot::CurveEvaluate, line, 2000, 0, far);
  EXPECT_EQ(ResultTypeSuccess, part.Result()) << "a line goes on";
  EXPECT_NEAR(2000, far.position.x, 1e-9);

  Array<int> bodies, edges;
  // The interval from 2 to 2 makes an edge of a single point, at x = 7 + 2 = 9.
  part.Call(slot::CreateWireBodies, Array<int>{own}, Array<DoubleDoublePair>{{2, 2}}, 0, bodies, edges);
  ASSERT_EQ(1, edges.GetSize());
  EXPECT_TRUE(part.Call(slot::EdgeIsZeroLength, edges[0]));
  const int kept = part.Call(slot::EdgeGetCurve, edges[0]);
  // The curve keeps its own origin at 7; where the edge lies on it is told by the interval alone.
  EXPECT_EQ((Position{7, 0, 0}), Read<LineData>(slot::EntityGetLineData, kept).position);
  part.Call(slot::EdgeGetInterval, edges[0], interval);
  EXPECT_NEAR(2, interval.value1, 1e-12);
  EXPECT_NEAR(2, interval.value2, 1e-12);

  // Known values, to show after the loop that the refused calls have not written here.
  interval = {3, 4};
  // The curve is that of the rim: having come from an edge does not make it one.
  for (const int other : {top, corner, curve, plate, 0, 123456789}) {
    EXPECT_EQ(0, part.Call(slot::EdgeGetCurve, other)) << other;
    EXPECT_EQ(ResultTypeNotAnEdge, part.Result()) << other;
    EXPECT_FALSE(part.Call(slot::EdgeIsZeroLength, other)) << other;
    EXPECT_EQ(ResultTypeNotAnEdge, part.Result()) << other;
    part.Call(slot::EdgeGetInterval, other, interval);
    EXPECT_EQ(ResultTypeNotAnEdge, part.Result()) << other;
  }
  EXPECT_EQ(3, interval.value1);
}
