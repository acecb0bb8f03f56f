/*
 * Checks control points and interpolation points, which are objects owned by a curve and standing
 * at a kernel point of their own. The fixture makes free curves in the part of a block, and each
 * test makes points on them by index, then looks at the object, its point reference, the kernel
 * point behind it and the curve's object count. These have to stay in step when something is
 * destroyed, rolled to a mark or read from XML. A second kernel point, the proxy, is made only on
 * request.
 */
#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/BcurveDef.h"
#include "geometry/Bezier.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "host/Result.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "kernel/bx.h"
#include "support/Interaction.h"
#include "support/Kernel.h"

using namespace VOVERAD019;

namespace {

// Serves as the poles of a curve and as the expected positions. All three lie at height 30, above
// the block.
const std::vector<Vec> kPoints = {{0, 0, 30}, {40, 20, 30}, {90, 0, 30}};

// Curves that lie free in the part of a block.
class OwnedPoints : public testing::Test {
 protected:
  // Without interpolation points the definition gets no parameters either, and the curve counts as
  // not made through points. With three of them the parameters become 0, 0.5 and 1.
  Reference* MakeBcurve(const std::vector<Vec>& interpolationPoints = {}) {
    BcurveDef definition = MakeBezier(kPoints);
    definition.form = BX::BcurveForm::Unset;
    definition.knotType = BX::KnotType::Unset;
    definition.selfIntersection = BX::SelfIntersection::Unset;
    definition.interpolationPoints = interpolationPoints;
    for (std::size_t i = 0; i < interpolationPoints.size(); ++i) definition.interpolationParameters.push_back(0.5 * i);
    return Reference::Create(interaction_, kernel_.BcurveCreate(definition, &block_), nullptr);
  }
  // A curve that has neither control points nor interpolation points, for the cases that must be
  // refused.
  Reference* MakeCircle() {
    return Reference::Create(interaction_, kernel_.CircleCreate({0, 0, 30}, GetZAxisDir(), 5, nullptr, &block_),
                             nullptr);
  }
  ControlPoint* MakePoint(Reference* curve, int index) {
    return ControlPoint::Create(interaction_, curve, index, 0, nullptr);
  }
  // Asks the kernel and not the interaction, so it shows where the point really lies. The tag has
  // to be that of a point.
  Vec PositionOf(int point) {
    GeometryDefinition definition;
    EXPECT_EQ(EntityClass::Point, kernel_.EntityGetGeometryDefinition(point, definition));
    return definition.position;
  }

  // Members are built in this order, and the block can only be made once the interaction has been
  // set up.
  const LiveInteraction interaction_;
  BXUtils kernel_;
  const QORBody block_ = QORBody::FromTag(MakeBlock());
};

}  // namespace

TEST_F(OwnedPoints, CanLoseTheirPlaceDuringAFind) {
  ControlPoint* const point = MakePoint(MakeBcurve(), 1);
  Reference* const place = point->GetPointReference();
  NonPersistentObjectManager& found = interaction_->GetNonPersistentObjectManager();
  // The point and its place are both registered, and then the place is destroyed. Clear has to
  // cope with an entry that died in the meantime, and the point is left without a place.
  found.AddPreFindObject(point);
  found.AddPreFindObject(place);
  place->Destroy();
  found.Clear(true);
  EXPECT_EQ(nullptr, point->GetPointReference());
}

TEST_F(OwnedPoints, StandWhereTheCurveHasThem) {
  Reference* const bcurve = MakeBcurve();
  // A conic has three points here: its two ends and, in the middle, the place where its end
  // tangents meet. They are the same kPoints, so the loop can use one list for both curves.
  Reference* const conic =
      Reference::Create(interaction_, kernel_.ConicCreate(ConicDef(kPoints, 0.4), &block_), nullptr);
  Reference* const circle = MakeCircle();
  // The valid indices run from 0 to 2. An index outside them and a null curve give Failed, while a
  // circle, which has no such points at all, gives NotAllowed.
  const struct {
    const char* what;
    Reference* curve;
    int index;
    QOR::ResultType expected;
  } cases[] = {
      {"first", bcurve, 0, QOR::ResultTypeSuccess},
      {"last", bcurve, 2, QOR::ResultTypeSuccess},
      {"beyond the last", bcurve, 3, QOR::ResultTypeFailed},
      {"before the first", bcurve, -1, QOR::ResultTypeFailed},
      {"where a conic's tangents meet", conic, 1, QOR::ResultTypeSuccess},
      {"a conic has three", conic, 3, QOR::ResultTypeFailed},
      {"a curve without such points", circle, 0, QOR::ResultTypeNotAllowed},
      {"no curve", nullptr, 0, QOR::ResultTypeFailed},
  };
  for (const auto& c : cases) {
    QOR::ResultType result{};
    ControlPoint* const point = ControlPoint::Create(interaction_, c.curve, c.index, 0, &result);
    EXPECT_EQ(c.expected, result) << c.what;
    // Stops the test on a mismatch, and also fixes that a point is returned exactly when the
    // result is success.
    ASSERT_EQ(c.expected == QOR::ResultTypeSuccess, point != nullptr) << c.what;
    if (point) {
      EXPECT_TRUE(ArePositionsCoincident(kPoints[c.index], PositionOf(point->GetVirtualPointTag()))) << c.what;
    }
  }
  // Three cases succeed, the first, the last and the conic's middle one, so the refused ones must
  // not have left a point behind.
  EXPECT_EQ(3u, interaction_->GetControlPoints().size()) << "a refusal leaves nothing";
}

TEST_F(OwnedPoints, OfInterpolationNeedACurveThatWasMadeThroughPoints) {
  // The middle point lies on the curve at parameter 0.5: a quarter of each end pole plus half the
  // middle one gives x = 20 + 22.5 = 42.5 and y = 10. The pole (40, 20, 30) itself is off the
  // curve, so mixing up the two kinds of point would show.
  const std::vector<Vec> through = {kPoints[0], {42.5, 10, 30}, kPoints[2]};
  QOR::ResultType result{};
  InterpolationPoint* const point = InterpolationPoint::Create(interaction_, MakeBcurve(through), 1, &result);
  ASSERT_NE(nullptr, point);
  EXPECT_TRUE(ArePositionsCoincident(through[1], PositionOf(point->GetVirtualPointTag())));
  // This curve is of the right kind but was not made through points, which gives Failed. The
  // circle is of the wrong kind and gives NotAllowed.
  EXPECT_EQ(nullptr, InterpolationPoint::Create(interaction_, MakeBcurve(), 0, &result));
  EXPECT_EQ(QOR::ResultTypeFailed, result);
  EXPECT_EQ(nullptr, InterpolationPoint::Create(interaction_, MakeCircle(), 0, &result));
  EXPECT_EQ(QOR::ResultTypeNotAllowed, result);
}

TEST_F(OwnedPoints, AreMadeOnce) {
  Reference* const curve = MakeBcurve();
  ControlPoint* const point = MakePoint(curve, 1);
  // A value that creation wouldn't leave on success, so it shows that finding an existing point
  // doesn't write the result.
  QOR::ResultType result = QOR::ResultTypeConflict;
  EXPECT_EQ(point, ControlPoint::Create(interaction_, curve, 1, 0, &result));
  EXPECT_EQ(QOR::ResultTypeConflict, result) << "left alone";
  // Both indices belong to the identity, so another V index makes another point on the same curve.
  EXPECT_NE(point, ControlPoint::Create(interaction_, curve, 1, 1, &result));

  ControlPoint* found = nullptr;
  // Goes from the tag of the kernel point back to its owner. The curve's own tag names no control
  // point, and a control point is not taken for an interpolation point.
  EXPECT_TRUE(ControlPoint::IsControlPointEntity(interaction_, point->GetVirtualPointTag(), &found));
  EXPECT_EQ(point, found);
  EXPECT_FALSE(ControlPoint::IsControlPointEntity(interaction_, curve->GetEntityTag()));
  EXPECT_FALSE(InterpolationPoint::IsInterpolationPointEntity(interaction_, point->GetVirtualPointTag()));
}

TEST_F(OwnedPoints, TakeTheirPlacesInTheKernelAlong) {
  Reference* const curve = MakeBcurve();
  ControlPoint* const point = MakePoint(curve, 1);
  // Made on the first request and returned again on the second. It is a separate kernel point at
  // the same position as the original.
  Reference* const proxy = point->GetOrMakeProxyReference();
  ASSERT_NE(nullptr, proxy);
  EXPECT_EQ(proxy, point->GetOrMakeProxyReference());
  EXPECT_TRUE(proxy->IsOwnedGeometryProxy());
  EXPECT_FALSE(point->GetPointReference()->IsOwnedGeometryProxy());
  // The tags are noted now, because the point can't be asked for them once it has been destroyed.
  const int places[] = {point->GetVirtualPointTag(), proxy->GetEntityTag()};
  EXPECT_NE(places[0], places[1]);
  EXPECT_TRUE(ArePositionsCoincident(PositionOf(places[0]), PositionOf(places[1])));

  const int before = interaction_->CreateMark();
  const int tag = point->GetTag();
  point->Destroy();
  // Both kernel points have to go, and neither may stay in the reference map. The curve survives
  // and no longer counts the point.
  for (const int place : places) {
    EXPECT_FALSE(kernel_.EntityIsValid(place));
    EXPECT_EQ(nullptr, interaction_->FindInReferenceMap(place, nullptr));
  }
  EXPECT_TRUE(kernel_.EntityIsValid(curve->GetEntityTag()));
  EXPECT_EQ(0, curve->GetObjectCount());
  const int after = interaction_->CreateMark();

  // The roll brings back the same object at the same address with the same kernel point, and it is
  // connected to its curve again.
  ASSERT_TRUE(interaction_->RollToMark(before));
  EXPECT_EQ(point, interaction_->GetTagManager()->FindTaggedEntityFromTag(tag));
  EXPECT_EQ(places[0], point->GetVirtualPointTag());
  EXPECT_FALSE(point->GetIsDangling());
  EXPECT_EQ(1, curve->GetObjectCount());
  std::vector<TaggedEntity*> invalid;
  std::vector<QOR::InvalidityType> types;
  EXPECT_TRUE(point->CheckValidity(invalid, types));

  // Rolling forward has to repeat the destruction in the kernel as well as among the objects.
  ASSERT_TRUE(interaction_->RollToMark(after));
  EXPECT_TRUE(interaction_->GetControlPoints().empty());
  EXPECT_FALSE(kernel_.EntityIsValid(places[0]));
}

TEST_F(OwnedPoints, DangleWithoutWhatTheyNeed) {
  Reference* const curve = MakeBcurve();
  ControlPoint* const orphan = MakePoint(curve, 0);
  // Lies on a curve of its own, so the loss of the first curve doesn't touch this point.
  ControlPoint* const placeless = MakePoint(MakeBcurve(), 0);
  const int place = orphan->GetVirtualPointTag();
  // Noted before the place is destroyed, since the point answers 0 afterwards.
  const int lostPlace = placeless->GetVirtualPointTag();
  placeless->GetPointReference()->Destroy();
  EXPECT_FALSE(kernel_.EntityIsValid(lostPlace));
  EXPECT_EQ(0, placeless->GetVirtualPointTag());
  // The two losses differ: destroying the reference to a place removes its kernel point, while
  // destroying the curve leaves the orphan's kernel point standing.
  curve->Destroy();
  EXPECT_EQ(nullptr, orphan->GetOwnerEntityReference());
  EXPECT_TRUE(kernel_.EntityIsValid(place));
  // Without an owner no proxy can be made.
  EXPECT_EQ(nullptr, orphan->GetOrMakeProxyReference());
  // Either loss alone leaves a point dangling and gives exactly one finding, which concerns the
  // point's own content.
  for (ControlPoint* const point : {orphan, placeless}) {
    std::vector<TaggedEntity*> invalid;
    std::vector<QOR::InvalidityType> types;
    EXPECT_TRUE(point->GetIsDangling());
    EXPECT_FALSE(point->CheckValidity(invalid, types));
    EXPECT_EQ(std::vector{QOR::InvalidityTypeOwnContent}, types);
  }
}

TEST_F(OwnedPoints, ComeBackFromAFile) {
  Reference* const curve = MakeBcurve();
  // Unlike indices, so that swapping U and V when writing or reading would show.
  ControlPoint* const point = ControlPoint::Create(interaction_, curve, 1, 4, nullptr);
  SnapshotXMLIO writer("R", false, false);
  ASSERT_TRUE(point->DoIO(writer));
  EXPECT_EQ(nullptr, ControlPoint::CreateFromXML(interaction_, writer)) << "it is being written";

  std::string text;
  writer.GetCurrentElementText(text);
  // Each text gets a reader of its own, placed inside the root element before the point is read.
  const auto read = [&](const std::string& content) {
    SnapshotXMLIO reader("R", false, false);
    EXPECT_TRUE(reader.LoadNodeFromString(content.c_str(), "R"));
    EXPECT_TRUE(reader.BeginElement("R"));
    return ControlPoint::CreateFromXML(interaction_, reader);
  };
  ControlPoint* const copy = read(text);
  ASSERT_NE(nullptr, copy);
  EXPECT_EQ(1, copy->GetUIndex());
  EXPECT_EQ(4, copy->GetVIndex());
  EXPECT_EQ(curve, copy->GetOwnerEntityReference());
  // The copy is a second object that shares the place of the first, and the curve counts both.
  EXPECT_EQ(point->GetPointReference(), copy->GetPointReference());
  EXPECT_EQ(2, curve->GetObjectCount());

  const std::size_t index = text.find("uIndex=\"1\"");
  ASSERT_NE(std::string::npos, index);
  // The searched text uIndex="1" is 10 characters long, which is the length replaced. It is done
  // in a copy, because the intact text is needed for the next case.
  EXPECT_EQ(nullptr, read(std::string(text).replace(index, 10, "uIndex=\"-1\""))) << "no curve has such a point";
  const std::size_t owner = text.find("ownerRef");
  ASSERT_NE(std::string::npos, owner);
  // Replaces the 8 characters of the name, so the reader finds no owner. As the last use of the
  // text, this changes it in place.
  EXPECT_EQ(nullptr, read(text.replace(owner, 8, "otherRef"))) << "nobody owns it";
  // Still the original and its copy: the two refused texts must not have added themselves to the
  // curve.
  EXPECT_EQ(2, curve->GetObjectCount());
}
