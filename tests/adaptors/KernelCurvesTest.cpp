/*
 * Pins down how BXUtils carries curves with properties beyond the kernel's own curve: circles
 * without radius, ellipses whose first radius is the smaller one, conics, B-curves with
 * interpolation conditions, and offset curves. The extra facts are kept in labels, so the tests
 * make a curve, read it back, then copy, move, scale or re-attach it and ask again. Offset curves
 * form chains: a B-curve records distance and side, a group join ties it to its base, and
 * evaluation goes through that base. Data must therefore be set and the join made before such a
 * curve is asked anything.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "adaptors/Answers.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/Bezier.h"
#include "geometry/CurveDescriptor.h"
#include "host/Enums.h"
#include "kernel/bx.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

using kernel::kPi;

class KernelCurves : public testing::Test {
 protected:
  Vec Evaluate(KernelTag curve, double parameter) {
    std::vector<Vec> values;
    EXPECT_TRUE(bx_.CurveEvaluate(curve, parameter, 0, values));
    // After a failed evaluation the NaN makes ExpectNear fail too, since no comparison with NaN
    // holds.
    return values.empty() ? Vec{NAN, NAN, NAN} : values.front();
  }

  // Through the points as corners of its control polygon, in the body.
  KernelTag MakeBcurve(const std::vector<Vec>& points, const QORBody& body) {
    // The form, knot type and self-intersection are left open, so the definition claims nothing
    // about the curve beyond its points and knots.
    BcurveDef definition = MakeBezier(points);
    definition.form = BX::BcurveForm::Unset;
    definition.knotType = BX::KnotType::Unset;
    definition.selfIntersection = BX::SelfIntersection::Unset;
    return bx_.BcurveCreate(definition, &body);
  }

  // Declared before the utilities, so the session starts before they are made and ends after they
  // are gone.
  KernelSession session_;
  BXUtils bx_;
};

}  // namespace

TEST_F(KernelCurves, ACircleWithoutRadiusIsAPoint) {
  const Vec centre = {1, 2, 3};
  // A radius this small is remembered as asked, 5e-9, while the kernel's own circle gets 1e-6. The
  // curve then answers as a point: any parameter gives the centre, and there is no curvature.
  const KernelTag circle = bx_.CircleCreate(centre, GetZAxisDir(), 5e-9);
  ASSERT_TRUE(bx_.CurveIsZeroRadiusCircle(circle));
  EXPECT_EQ(BX::BodyType::Minimum, QORBody::QORBodyOfEntity(circle).GetType());
  GeometryDefinition data;
  std::string text;
  EXPECT_EQ(EntityClass::Circle, bx_.EntityGetGeometryDefinition(circle, data, nullptr, &text));
  EXPECT_EQ(5e-9, data.radius);
  EXPECT_NE(std::string::npos, text.find("    radius:    5e-09 (BX radius 1e-06)\n"));
  ExpectNear(centre, Evaluate(circle, 1));
  double curvature = 0;
  EXPECT_FALSE(bx_.CurveEvaluateCurvature(circle, 1, nullptr, nullptr, &curvature));
  // Starts at a value that cannot be the answer, so the 0 expected below must have been written by
  // the call.
  double parameter = -1;
  EXPECT_TRUE(bx_.CurveParameteriseVector(circle, centre, &parameter));
  EXPECT_EQ(0, parameter);

  // It stays a point when it moves, and becomes a circle when it is scaled.
  ASSERT_TRUE(bx_.GeometryTransform(circle, bx_.TransfCreateTranslation({1, 0, 0})));
  EXPECT_TRUE(bx_.CurveIsZeroRadiusCircle(circle));
  ASSERT_TRUE(bx_.GeometryTransform(circle, bx_.TransfCreateEqualScaleAbout(2, {})));
  EXPECT_FALSE(bx_.CurveIsZeroRadiusCircle(circle));

  // So does the centre point of a larger one.
  const KernelTag centrePoint = bx_.CircleCreate(centre, GetZAxisDir(), 5);
  ASSERT_TRUE(bx_.CircleCreateCentrePoint(centrePoint));
  ASSERT_TRUE(bx_.GeometryTransform(centrePoint, bx_.TransfCreateTranslation({1, 0, 0})));
  EXPECT_TRUE(bx_.CurveIsZeroRadiusCircle(centrePoint));

  // Its body goes with it.
  const KernelTag body = bx_.EntityGetOwningBody(circle);
  // Made without a body, a circle gets a carrier of its own. Deleting this one takes that carrier
  // along and leaves the first circle's body alone.
  const KernelTag point = bx_.CircleCreate(centre, GetZAxisDir(), 0);
  const KernelTag carrier = bx_.EntityGetOwningBody(point);
  EXPECT_TRUE(bx_.EntityDelete(point));
  EXPECT_FALSE(bx_.EntityIsValid(carrier));
  EXPECT_TRUE(bx_.EntityIsValid(body));
}

TEST_F(KernelCurves, KnowLabelsThatOthersWereFirstToWrite) {
  // The plain circle is asked about first, so bx_ has already looked once when another BXUtils
  // makes the point-like circle. Remembering "no such label" from the first question would make
  // the second one fail.
  EXPECT_FALSE(bx_.CurveIsZeroRadiusCircle(bx_.CircleCreate({}, GetZAxisDir(), 1)));
  EXPECT_TRUE(bx_.CurveIsZeroRadiusCircle(BXUtils().CircleCreate({}, GetZAxisDir(), 0)));
}

TEST_F(KernelCurves, AnEllipseMayHaveItsSmallerRadiusFirst) {
  const struct {
    const char* what;
    double first, second;
    int kernelClass;
  } cases[] = {{"larger first", 3, 1, BX_CLASS_ellipse},
               {"smaller first", 1, 3, BX_CLASS_ellipse},
               {"round", 2, 2 + 1e-9, BX_CLASS_circle}};
  for (const auto& c : cases) {
    // The reference direction belongs to the first radius, even if that is the smaller one. With
    // radii 1 and 3, parameter 0 lies at (6, 0, 0) and parameter pi / 2 at (5, 3, 0).
    const KernelTag ellipse = bx_.EllipseCreate({5, 0, 0}, GetZAxisDir(), GetXAxisDir(), c.first, c.second);
    EXPECT_EQ(EntityClass::Ellipse, bx_.EntityGetClass(ellipse)) << c.what;
    // Radii that differ by 1e-9 become a circle in the kernel, yet the class reported above stays
    // Ellipse. Code that goes by the kernel class alone would take the wrong branch.
    EXPECT_EQ(c.kernelClass, bx_.EntityAskKernelClass(ellipse)) << c.what;
    GeometryDefinition data;
    EXPECT_TRUE(bx_.EllipseGetData(ellipse, data));
    EXPECT_NEAR(c.first, data.radius, 1e-8) << c.what;
    EXPECT_NEAR(c.second, data.minorRadius, 1e-8) << c.what;
    EXPECT_TRUE(AreDirsEqual(GetXAxisDir(), data.refDirection)) << c.what;
    ExpectNear({5 + c.first, 0, 0}, Evaluate(ellipse, 0));
    ExpectNear({5, c.second, 0}, Evaluate(ellipse, kPi / 2));
    double parameter = 0;
    EXPECT_TRUE(bx_.CurveParameteriseVector(ellipse, {5, c.second, 0}, &parameter)) << c.what;
    EXPECT_NEAR(kPi / 2, parameter, 1e-8) << c.what;
    Interval interval;
    EXPECT_TRUE(bx_.CurveGetInterval(ellipse, interval));
    EXPECT_EQ(0, interval.low);
    EXPECT_NEAR(2 * kPi, interval.high, 1e-12);
  }
}

TEST_F(KernelCurves, KeepTheirLabelsOnASecondEdge) {
  KernelTags edges;
  const KernelTag ellipse = bx_.EllipseCreate({}, GetZAxisDir(), GetXAxisDir(), 3, 5);
  ASSERT_NE(0, bx_.CurvesMakeWireBodyKeepingLabels({ellipse}, {{0, kPi}}, false, edges));
  // The half from 0 to pi runs from (3, 0, 0) to (-3, 0, 0), so the vertices of a wire between
  // these ends lie on the ellipse and its edge can take the curve.
  const Vec3 ends[] = {{3, 0, 0}, {-3, 0, 0}};
  const KernelTag edge = EdgeAt(MakeWire(ends, false), {});
  ASSERT_TRUE(bx_.EdgeAttachCurveKeepingLabels(edge, bx_.EdgeGetCurve(edges[0])));
  for (const KernelTag on : {edges[0], edge}) {
    GeometryDefinition data;
    EXPECT_EQ(EntityClass::Ellipse, bx_.EntityGetGeometryDefinition(on, data));
    // 3 is the smaller radius, so finding it first shows that the order survived on both edges.
    EXPECT_NEAR(3, data.radius, 1e-12);
  }
}

TEST_F(KernelCurves, AConicKeepsItsShape) {
  const struct {
    double rho;
    int form;
  } cases[] = {{0.25, BX::BcurveForm::Elliptic}, {0.5, BX::BcurveForm::Parabolic}, {0.75, BX::BcurveForm::Hyperbolic}};
  // The values of rho lie below, at and above 0.5, which separates ellipses from hyperbolas, with
  // the parabola between them. For 0.25 the top is at (1, 0.25, 0), as the chord's middle is (1,
  // 0, 0) and the corner (1, 1, 0).
  for (const auto& c : cases) {
    const KernelTag conic = bx_.ConicCreate(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, c.rho));
    EXPECT_EQ(EntityClass::Conic, bx_.EntityGetClass(conic));
    ConicDef read;
    EXPECT_TRUE(bx_.ConicAppendData(conic, read));
    EXPECT_TRUE(read.IsEqual(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, c.rho)));
    // The top lies at rho on the way from the chord to the corner.
    ExpectNear({1, c.rho, 0}, Evaluate(conic, 0.5));
    // A conic is not handed out as an ordinary B-curve. Its copy is still known as a conic, so the
    // label is copied with it.
    EXPECT_FALSE(bx_.BcurveGetFullData(conic, nullptr));
    EXPECT_EQ(EntityClass::Conic, bx_.EntityGetClass(bx_.EntityCopy(conic)));
  }
}

TEST_F(KernelCurves, ThatCannotBeMadeLeaveNoBody) {
  // The mark is set before the attempts, so that asking for bodies made since then reveals a
  // carrier left by a failed call. The 0 that such a call returns would not show it.
  const KernelTag mark = bx_.PartitionMakePmark(bx_.SessionGetCurrentPartition());
  // A rho of 1 and a negative radius are both refused.
  EXPECT_EQ(0, bx_.ConicCreate(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, 1)));
  EXPECT_EQ(0, bx_.EllipseCreate({}, GetZAxisDir(), GetXAxisDir(), -1, 2));
  KernelTags made;
  EXPECT_TRUE(bx_.PmarkAskEntitiesOfClasses(mark, {BX_CLASS_body}, 0, &made, nullptr, nullptr));
  EXPECT_EQ(KernelTags(), made);
}

TEST_F(KernelCurves, ABcurveKeepsItsConditions) {
  BcurveDef definition = MakeBezier({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}});
  definition.form = BX::BcurveForm::Unset;
  definition.knotType = BX::KnotType::Unset;
  definition.selfIntersection = BX::SelfIntersection::Unset;
  // The conditions agree with the curve itself. At 0.5 it passes (1, 0.5, 0), it starts along (1,
  // 1, 0), and its second derivative is 2 * (P0 - 2 * P1 + P2) = (0, -4, 0).
  definition.interpolationParameters = {0, 0.5, 1};
  definition.interpolationPoints = {{0, 0, 0}, {1, 0.5, 0}, {2, 0, 0}};
  definition.firstDerivativeDirections[0] = Dir(1, 1, 0);
  definition.secondDerivatives[2] = {0, -4, 0};
  const KernelTag curve = bx_.BcurveCreate(definition);
  ASSERT_NE(0, curve);
  BcurveDef read;
  ASSERT_TRUE(bx_.BcurveGetData(curve, read));
  EXPECT_TRUE(definition == read);

  // Scaling moves points and lengthens vectors; directions keep their length.
  ASSERT_TRUE(bx_.GeometryTransform(curve, bx_.TransfCreateEqualScaleAbout(2, {})));
  ASSERT_TRUE(bx_.BcurveGetData(curve, read));
  ExpectNear({2, 1, 0}, read.interpolationPoints[1]);
  ExpectNear({0, -8, 0}, read.secondDerivatives[2]);
  EXPECT_TRUE(AreDirsEqual(Dir(1, 1, 0), read.firstDerivativeDirections[0]));

  // The pieces of a split edge share the curve, which moves once.
  KernelTags edges;
  const KernelTag wire = bx_.CurvesMakeWireBodyKeepingLabels({curve}, {{0, 1}}, true, edges);
  ASSERT_EQ(1u, edges.size());
  ASSERT_EQ(0, BX_EDGE_euler_split(edges[0], 1, nullptr, nullptr));
  ASSERT_TRUE(bx_.BodyTransform(wire, bx_.TransfCreateTranslation({10, 0, 0}), 1e-8));
  ASSERT_TRUE(bx_.BcurveGetData(bx_.EdgeGetCurve(edges[0]), read));
  // Scaling had brought the point to (2, 1, 0). One move by 10 gives x = 12; moving the shared
  // curve once for each edge would give 22.
  ExpectNear({12, 1, 0}, read.interpolationPoints[1]);
}

TEST_F(KernelCurves, APieceOfABcurveIsTheSameCurve) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag curve = MakeBcurve({{0, 0, 0}, {1, 3, 0}, {2, -1, 1}, {4, 0, 0}}, body);
  const double low = 0.25, high = 0.75, outside = 1.5;
  const KernelTag piece = bx_.BcurveCreateOnInterval(curve, &low, &high);
  ASSERT_NE(0, piece);
  // The piece keeps the parameters of the whole, so both are evaluated at the same t, with no
  // rescaling to 0..1.
  for (const double t : {0.25, 0.4, 0.75}) ExpectNear(Evaluate(curve, t), Evaluate(piece, t));
  Interval interval;
  EXPECT_TRUE(bx_.CurveGetInterval(piece, interval));
  EXPECT_NEAR(low, interval.low, 1e-12);
  EXPECT_NEAR(high, interval.high, 1e-12);
  // A null bound leaves that end where it is. Swapped bounds, a bound outside the curve's 0..1,
  // and no bounds at all are refused.
  EXPECT_NE(0, bx_.BcurveCreateOnInterval(curve, nullptr, &high));
  EXPECT_EQ(0, bx_.BcurveCreateOnInterval(curve, &high, &low));
  EXPECT_EQ(0, bx_.BcurveCreateOnInterval(curve, &outside, nullptr));
  EXPECT_EQ(0, bx_.BcurveCreateOnInterval(curve, nullptr, nullptr));

  // The curve passes the origin twice, at parameters 0 and 3. The cut at 3 has to go by parameter,
  // as the position alone would also fit the start. What remains runs from (0, 0, 0) to (-3, 1,
  // 0), so 3.5 lies halfway, at (-1.5, 0.5, 0).
  BcurveDef twiceThere;
  twiceThere.degree = 1;
  twiceThere.controlPoints = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 0, 0}, {-3, 1, 0}};
  twiceThere.knots = {0, 0, 1, 2, 3, 4, 4};
  const double second = 3;
  const KernelTag rest = bx_.BcurveCreateOnInterval(bx_.BcurveCreate(twiceThere), &second, nullptr);
  ASSERT_NE(0, rest);
  ExpectNear({-1.5, 0.5, 0}, Evaluate(rest, 3.5));
}

TEST_F(KernelCurves, HoldEveryPointBesideACorner) {
  BcurveDef hairpin;
  hairpin.degree = 1;
  // With these knots the corners lie at parameters 0, 1, 2 and 3. The edge covers 1 to 2, the
  // straight leg from x = 0 to 10, so x = 5 has parameter 1.5. The legs before and after it fold
  // back at sharp angles and run close by near the corners.
  hairpin.controlPoints = {{4, 1, 0}, {0, 0, 0}, {10, 0, 0}, {6, 1, 0}};
  hairpin.knots = {0, 0, 1, 2, 3, 3};
  const KernelTag curve = bx_.BcurveCreate(hairpin);
  KernelTags edges;
  ASSERT_NE(0, bx_.CurvesMakeWireBodyKeepingLabels({curve}, {{1, 2}}, false, edges));
  for (const double x : {1.0, 5.0, 9.0}) {
    double parameter = 0;
    EXPECT_TRUE(bx_.CurveParameteriseVector(curve, {x, 0, 0}, &parameter)) << x;
    EXPECT_NEAR(1 + x / 10, parameter, 1e-9);
    EXPECT_TRUE(bx_.EdgeContainsPosition(edges[0], {x, 0, 0}, nullptr, false)) << x;
  }
  Dir start, end;
  // At parameter 2 the curve has two tangents. The edge ends there, so its end tangent is that of
  // the leg it covers, along +x, while the next leg heads back towards x = 6.
  ASSERT_TRUE(bx_.EdgeGetEndTangents(edges[0], start, end));
  EXPECT_NEAR(1, end.x(), 1e-12) << "not the way on round the corner";
}

TEST_F(KernelCurves, OffsetCurvesFollowTheirBase) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag line = bx_.LineCreate({0, 0, 0}, GetXAxisDir(), &body);
  const KernelTag first = MakeBcurve({{0, 3, 0}, {10, 3, 0}}, body);
  const KernelTag second = MakeBcurve({{0, 1, 0}, {10, 1, 0}}, body);
  // The B-curves supply points of their own, but what they are offset from is told by this record
  // and the joins below. The chain is the line at y = 0, first at y = 3 and second at y = 1.
  bx_.OffsetCurveSetData(first, 3, 0, false);
  bx_.OffsetCurveSetData(second, 2, 1, true);
  ASSERT_TRUE(bx_.OffsetCurveGroupJoin(line, first));
  ASSERT_TRUE(bx_.OffsetCurveGroupJoin(first, second));
  EXPECT_EQ(EntityClass::OffsetCurve, bx_.EntityGetClass(first));

  KernelTag base = 0;
  double offset = 0;
  int side = -1;
  // The whole chain is summed up on the side of the curve asked about: 2 on side 1 less 3 on side
  // 0 makes -1 on side 1, which is y = 1.
  ASSERT_TRUE(bx_.OffsetCurveGetUltimateBase(second, base, &offset, &side));
  EXPECT_EQ(line, base);
  EXPECT_NEAR(-1, offset, 1e-12);  // two back from three
  EXPECT_EQ(1, side);
  ExpectNear({5, 1, 0}, Evaluate(second, 5));
  double parameter = 0;
  EXPECT_TRUE(bx_.CurveParameteriseVector(second, {7, 1, 0}, &parameter));
  EXPECT_NEAR(7, parameter, 1e-8);
  int error = 0;
  // The point is 1 away from the curve. It is refused with an error instead of being answered with
  // the nearest parameter.
  EXPECT_FALSE(bx_.CurveParameteriseVector(second, {7, 2, 0}, &parameter, &error));
  EXPECT_EQ(67, error);
  EXPECT_EQ((KernelTags{line, first, second}), bx_.OffsetCurveGetFamily(second));
  EXPECT_FALSE(bx_.OffsetCurveGroupJoin(bx_.LineCreate({}, GetXAxisDir()), first));

  // A copy stands on the same base as its original, not on a copy of that base.
  const KernelTag copy = bx_.EntityCopy(second);
  EXPECT_TRUE(bx_.OffsetCurveGetBaseEntity(copy, base));
  EXPECT_EQ(first, base);

  // They move together, or not at all.
  const KernelTag elsewhere = bx_.PartitionCreateEmpty();
  const QORBody stranger = QORBody::FromTag(MakeBlock());
  ASSERT_TRUE(stranger.ChangePartition(QOR::kNewestVersion, elsewhere));
  // A body in another partition cannot take the family, and the refusal leaves first in its old
  // body.
  EXPECT_FALSE(bx_.GeometryMoveToBody(first, stranger));
  EXPECT_EQ(body.tag(), bx_.EntityGetOwningBody(first));
  const QORBody target = QORBody::FromTag(MakeBlock());
  // Moving the middle curve takes its base along, and the chain from second down to the line still
  // holds.
  EXPECT_TRUE(bx_.GeometryMoveToBody(first, target));
  EXPECT_EQ(target.tag(), bx_.EntityGetOwningBody(line));
  EXPECT_TRUE(bx_.OffsetCurveGetUltimateBase(second, base));
  EXPECT_EQ(line, base);
  // Clearing takes second out of the chain. Its record can still be read but names no base, so it
  // cannot be evaluated, and it now moves alone.
  bx_.EntityClearOffsetCurveData(second);
  OffsetCurveData data;
  EXPECT_TRUE(bx_.EntityGetOffsetCurveData(second, data));
  EXPECT_EQ(0, data.base);
  std::vector<Vec> values;
  EXPECT_FALSE(bx_.CurveEvaluate(second, 5, 0, values)) << "without its base";
  EXPECT_TRUE(bx_.GeometryMoveToBody(second, body));
  EXPECT_EQ(body.tag(), bx_.EntityGetOwningBody(second));
  EXPECT_EQ(target.tag(), bx_.EntityGetOwningBody(first)) << "the others stay";
}

TEST_F(KernelCurves, OffsetCurvesAreDescribedByTheirFirstBase) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const struct {
    EntityClass kind;
    KernelTag base;
  } cases[] = {
      {EntityClass::Bcurve, MakeBcurve({{0, 0, 0}, {10, 0, 0}}, body)},
      {EntityClass::Conic, bx_.ConicCreate(ConicDef({{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}, 0.4), &body)},
      {EntityClass::Ellipse, bx_.EllipseCreate({1, 2, 0}, GetZAxisDir(), GetXAxisDir(), 5, 3, &body)},
  };
  for (const auto& c : cases) {
    const KernelTag first = MakeBcurve({{0, 3, 0}, {10, 3, 0}}, body),
                    second = MakeBcurve({{0, 1, 0}, {10, 1, 0}}, body);
    bx_.OffsetCurveSetData(first, 3, 0, false);
    bx_.OffsetCurveSetData(second, 2, 1, false);
    ASSERT_TRUE(bx_.OffsetCurveGroupJoin(c.base, first) && bx_.OffsetCurveGroupJoin(first, second));
    const OffsetCurveDefinition definition(second);
    // The description passes over first and tells of the curve at the bottom of the chain, with
    // offset 2 - 3 = -1 on side 1. Of the three members for a base, the one that fits its class is
    // filled.
    EXPECT_EQ(c.kind, definition.baseClass);
    EXPECT_EQ(1, definition.side);
    EXPECT_NEAR(-1, definition.offset, 1e-12);
    EXPECT_EQ(c.kind == EntityClass::Bcurve, definition.bcurve.IsValid());
    EXPECT_EQ(c.kind == EntityClass::Conic, definition.conic.IsValid());
    EXPECT_EQ(c.kind == EntityClass::Ellipse ? 5 : 0, definition.ellipse.firstRadius);
    EXPECT_EQ(0, CurveDescriptor(second).CreateCurve(body, 0)) << "it names no base in the model";

    // The others can be made from their descriptions, elsewhere and in another partition.
    CurveDescriptor described(c.base);
    // This moves the description and leaves the curve in the model alone, so the new curve is
    // expected 7 above the old one.
    described.Transform(Xform(Rot(), {0, 0, 7}));
    const KernelTag current = bx_.SessionGetCurrentPartition(), elsewhere = bx_.PartitionCreateEmpty();
    const KernelTag made = described.CreateCurve(QORBody(), elsewhere);
    // The curve is made in the partition asked for, and the session's current one must be as it
    // was before.
    EXPECT_EQ(current, bx_.SessionGetCurrentPartition());
    // An ellipse cannot be made from its description, so that case ends here, while the other two
    // are read back.
    ASSERT_EQ(c.kind != EntityClass::Ellipse, made != 0);
    if (!made) continue;
    EXPECT_EQ(elsewhere, bx_.EntityGetPartition(made));
    EXPECT_EQ(c.kind, bx_.EntityGetClass(made));
    ExpectNear(Evaluate(c.base, 0.3) + Vec{0, 0, 7}, Evaluate(made, 0.3));
  }
  // A curve that is offset from nothing gives a description without a base class.
  EXPECT_EQ(EntityClass{}, OffsetCurveDefinition(cases[0].base).baseClass);
}

TEST_F(KernelCurves, OffsetCurvesFindABaseWithoutALabel) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag line = bx_.LineCreate({0, 0, 0}, GetXAxisDir(), &body);
  const KernelTag curve = MakeBcurve({{0, 3, 0}, {10, 3, 0}}, body);
  bx_.OffsetCurveSetData(curve, 3, 0, false);
  ASSERT_TRUE(bx_.OffsetCurveGroupJoin(line, curve));
  OffsetCurveGroupRecord group;
  ASSERT_TRUE(bx_.EntityGetOffsetCurveGroupEntities(curve, group));
  // Setting the label to 0 takes away what marks the line within the group. The base has to be
  // recognised without it.
  ASSERT_EQ(0, BX_GROUP_set_entity_label(group.group, line, 0));
  KernelTag base = 0;
  EXPECT_TRUE(bx_.OffsetCurveGetBaseEntity(curve, base));
  EXPECT_EQ(line, base);
}

// Whatever the parameters are.
TEST_F(KernelCurves, EdgesHaveTheirMiddleBetweenTheirEnds) {
  for (const KernelTag edge : QORBody::FromTag(MakeBlock(4 * kPi, 60, 20)).GetOwnEdges()) {
    const std::vector<Vec> ends = bx_.EdgeGetVertexPositions(edge);
    Vec middle, position;
    Dir tangent;
    ASSERT_TRUE(bx_.EdgeGetMidPosition(edge, middle) && bx_.EdgeEvaluateAtMidParameter(edge, tangent, &position));
    // The edges are straight, so the mean of the two vertices is the true middle, and both ways of
    // asking must agree on it.
    ExpectNear((ends[0] + ends[1]) / 2, middle);
    ExpectNear(middle, position);
  }
}

TEST_F(KernelCurves, OffsetCurvesStayWithABaseUnderAnEdge) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag line = bx_.EdgeGetCurve(EdgeAt(body.tag(), {50, 0, 0}));
  const KernelTag offset = MakeBcurve({{0, 3, 0}, {100, 3, 0}}, body);
  bx_.OffsetCurveSetData(offset, 3, 0, false);
  ASSERT_TRUE(bx_.OffsetCurveGroupJoin(line, offset));
  // The family moves as a whole, and the line cannot leave the edge that uses it, so the offset
  // curve is held back too.
  EXPECT_FALSE(bx_.GeometryMoveToBody(offset, QORBody::FromTag(MakeBlock())));
  EXPECT_EQ(body.tag(), bx_.EntityGetOwningBody(offset));
  KernelTag base = 0;
  EXPECT_TRUE(bx_.OffsetCurveGetUltimateBase(offset, base));
  // Compared by geometry, so the check holds whether the base is named by the edge or by the curve
  // under it.
  EXPECT_EQ(line, bx_.EntityGetGeometry(base));
}

TEST_F(KernelCurves, OffsetCurvesAreTransformedWithTheirBody) {
  // Growing by 2 about (1, 5, 0) takes the line from y = 0 to -5 and its offset from 3 to 1. The
  // recorded distance of 3 must become 6.
  const KernelTag grow = bx_.TransfCreateEqualScaleAbout(2, {1, 5, 0});
  const KernelTag mirror = bx_.TransfCreateReflection({}, GetYAxisDir());
  // Two reflections make half a turn about x. Like the mirror alone, it brings the offset curve
  // from y = 3 to -3, but it keeps handedness, so the recorded side must come out right in both
  // cases.
  const KernelTag turnOver = bx_.TransfCompose(mirror, bx_.TransfCreateReflection({}, GetZAxisDir()));
  for (const KernelTag transf : {grow, mirror, turnOver}) {
    const QORBody body = QORBody::FromTag(MakeBlock());
    const KernelTag line = bx_.LineCreate({0, 0, 0}, GetXAxisDir(), &body);
    const KernelTag offset = MakeBcurve({{0, 3, 0}, {10, 3, 0}}, body);
    bx_.OffsetCurveSetData(offset, 3, 0, false);
    ASSERT_TRUE(bx_.OffsetCurveGroupJoin(line, offset) && bx_.OffsetCurveCheckAtParameter(offset, 0));
    ASSERT_TRUE(body.Transform(transf, 1e-8));
    EXPECT_TRUE(bx_.OffsetCurveCheckAtParameter(offset, 0));
  }
}

TEST_F(KernelCurves, OffsetFromEachOtherHaveNoBase) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag first = MakeBcurve({{0, 3, 0}, {10, 3, 0}}, body);
  const KernelTag second = MakeBcurve({{0, 1, 0}, {10, 1, 0}}, body);
  for (const KernelTag curve : {first, second}) bx_.OffsetCurveSetData(curve, 2, 0, false);
  // Each curve is now the other's base, so following bases never reaches an end. The search has to
  // notice the loop, and it succeeds with 0 as its answer.
  ASSERT_TRUE(bx_.OffsetCurveGroupJoin(first, second) && bx_.OffsetCurveGroupJoin(second, first));
  KernelTag base = -1;
  EXPECT_TRUE(bx_.OffsetCurveGetUltimateBase(first, base));
  EXPECT_EQ(0, base);
  // Whether an offset curve is periodic depends on its base, so this question must also come to an
  // end on the loop.
  EXPECT_FALSE(bx_.CurveIsPeriodic(first));
}

TEST_F(KernelCurves, BendOffsetCurvesByTheirSide) {
  const QORBody body = QORBody::FromTag(MakeBlock());
  const KernelTag circle = bx_.CircleCreate({}, GetZAxisDir(), 10, nullptr, &body);
  const struct {
    int side;
    double radius;
  } cases[] = {{0, 8}, {1, 12}};  // Z x tangent points to the centre
  for (const auto& c : cases) {
    // The curve's own points make a straight piece of length 1. The curvature of 1 / 8 or 1 / 12
    // and the period can come only from the circle and the record.
    const KernelTag offset = MakeBcurve({{c.radius, 0, 0}, {c.radius, 1, 0}}, body);
    bx_.OffsetCurveSetData(offset, 2, c.side, true);
    ASSERT_TRUE(bx_.OffsetCurveGroupJoin(circle, offset));
    Vec position;
    double curvature = 0;
    ASSERT_TRUE(bx_.CurveEvaluateCurvature(offset, 0, &position, nullptr, &curvature));
    ExpectNear({c.radius, 0, 0}, position);
    EXPECT_NEAR(1 / c.radius, curvature, 1e-10);
    EXPECT_TRUE(bx_.CurveIsPeriodic(offset));
  }
}

TEST_F(KernelCurves, TangencyAllowsMoreWhereCurvesBend) {
  const KernelTag circle = bx_.CircleCreate({0, 0, 0}, GetZAxisDir(), 0.01);
  const struct {
    double angle;
    bool expected;
  } cases[] = {{0, true}, {1e-7, true}, {1e-5, false}};
  // On a radius of 0.01 an angle of 1e-7 is an arc of 1e-9 and still passes; 1e-5 is an arc of
  // 1e-7 and does not. The radius returned is the circle's, or 0 where the curves are not tangent.
  for (const auto& c : cases) {
    const KernelTag line = bx_.LineCreate({0.01, 0, 0}, Dir(std::sin(c.angle), std::cos(c.angle), 0));
    double radius = 0;
    EXPECT_EQ(c.expected, bx_.CurvesAreTangentAtPosition({circle, line}, {0.01, 0, 0}, nullptr, &radius)) << c.angle;
    EXPECT_NEAR(c.expected ? 0.01 : 0, radius, 1e-12);
  }
}

TEST_F(KernelCurves, ZeroLengthCountsArcs) {
  const KernelTag circle = bx_.CircleCreate({}, GetZAxisDir(), 2);
  // The length is angle times radius: 4e-9 gives an arc of 8e-9, which counts as zero, and 6e-9
  // gives 1.2e-8, which does not. A full turn ends where it starts but is no zero length.
  EXPECT_TRUE(bx_.CurveIsZeroLength(circle, 0, 4e-9));
  EXPECT_FALSE(bx_.CurveIsZeroLength(circle, 0, 6e-9));
  EXPECT_FALSE(bx_.CurveIsZeroLength(circle, 0, 2 * kPi));
  const KernelTag line = bx_.LineCreate({}, GetXAxisDir());
  // An empty interval is widened at its upper end and keeps its lower one. On a line the parameter
  // is a length, so it grows by 1e-6.
  const Interval wide = bx_.CurveWidenZeroLengthInterval({2, 2}, line);
  EXPECT_EQ(2, wide.low);
  EXPECT_NEAR(2 + 1e-6, wide.high, 1e-15);
}
