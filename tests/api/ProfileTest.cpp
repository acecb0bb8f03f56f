// Drawings, as a host makes and keeps them.

#include <gtest/gtest.h>

#include "HostedEdit.h"
#include "HostedOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Operation.h"
#include "host/slots/OwnedPoint.h"
#include "host/slots/Profile.h"

using namespace QOR;

class HostedProfiles : public HostedOptions {};

TEST_F(HostedProfiles, AreKeptWithTheirPlane) {
  const std::vector<Vec3> bent = {{0, 0, 5}, {10, 0, 5}, {10, 10, 5}}, slanted = {{0, 0, 5}, {10, 0, 6}};
  const int level = MakeWire(bent, false), other = MakeWire(slanted, false);
  const double position[] = {0, 0, 5}, normal[] = {0, 0, 1}, x[] = {0, 1, 0};
  EXPECT_EQ(0, part.Call(slot::CreateProfile, Array<int>{level, other}, position, normal, x));
  EXPECT_EQ(ResultTypeBodyNotInPlane, part.Result());
  EXPECT_EQ(0, part.Call(slot::CreateProfile, Array<int>{}, position, normal, x));
  EXPECT_EQ(ResultTypeFailed, part.Result());

  const int mark = part.Call(slot::CreateMark);
  const int made = part.Call(slot::CreateProfile, Array<int>{level}, position, normal, x);
  InteractionHandle copy = ReadBack();
  const int profile = OnlyOne(copy, ObjectTypeProfile);
  Array<int> bodies;
  ASSERT_EQ(1, copy.Call(slot::ProfileGetBodies, profile, bodies));
  EXPECT_EQ(Dump(level), Dump(bodies[0]));
  double read[3][3];
  copy.Call(slot::ProfileGetPlaneDefinition, profile, read[0], read[1], read[2]);
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(position[i], read[0][i]);
    EXPECT_EQ(normal[i], read[1][i]);
    EXPECT_EQ(x[i], read[2][i]);
  }

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(0, part.Call(slot::ProfileGetBodies, made, bodies)) << "it was undone";
}

TEST_F(HostedProfiles, HavePointsThatBelongToTheirCurves) {
  NetBuilder rings(BX::BodyType::Wire);
  rings.Ring({50, 30, 0}, 10);
  const int ring = rings.Commit(), path = MakeWire(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  const int circle = part.Call(slot::CreateReference, EdgeAt(ring, {60, 30, 0}), 0);
  const int line = part.Call(slot::CreateReference, EdgeAt(path, {5, 0, 0}), 0);
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  const auto centreOf = [this](int curve) { return part.Call(slot::CreateCentrePoint, curve); };
  const auto pointOn = [this](int curve, CoincidentPointType type) {
    return part.Call(slot::CreateCoincidentPoint, curve, type, nullptr);
  };
  EXPECT_EQ(0, centreOf(circle));
  EXPECT_EQ(ResultTypeNotAllowed, part.Result()) << "no drawing yet";
  ASSERT_NE(0, part.Call(slot::CreateProfile, Array<int>{ring, path}, position, normal, x));

  const int centre = centreOf(circle);
  EXPECT_NE(0, centre);
  EXPECT_EQ(centre, centreOf(circle));
  EXPECT_EQ(circle, part.Call(slot::CentrePointGetOwnerEntityReference, centre));
  EXPECT_NE(0, part.Call(slot::CentrePointGetPointReference, centre));
  EXPECT_EQ(0, centreOf(line));
  EXPECT_EQ(0, pointOn(circle, CoincidentPointTypeMidPoint)) << "it has no ends";
  const struct {
    int curve;
    CoincidentPointType type;
    Position place;
  } points[] = {{line, CoincidentPointTypeMidPoint, {5, 0, 0}},
                {circle, CoincidentPointTypeExtremePositiveX, {60, 30, 0}}};
  for (const auto& c : points) {
    const int point = pointOn(c.curve, c.type);
    Position place;
    part.Call(slot::CoincidentPointGetPosition, point, place);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_TRUE(place.x == c.place.x && place.y == c.place.y && place.z == c.place.z) << c.type;
    EXPECT_EQ(c.type, part.Call(slot::CoincidentPointGetType, point));
    EXPECT_EQ(c.curve, part.Call(slot::CoincidentPointGetOwnerEntityReference, point));
    EXPECT_NE(0, part.Call(slot::CoincidentPointGetPointReference, point));
  }
  InteractionHandle copy = ReadBack();
  const int read = OnlyOne(copy, ObjectTypeCentrePoint);
  EXPECT_NE(0, copy.Call(slot::CentrePointGetOwnerEntityReference, read));
}

TEST_F(HostedProfiles, MayBeStraightLinesInSpace) {
  const std::vector<Vec3> path = {{0, 0, 5}, {10, 0, 6}, {10, 10, 20}};
  const int wire = MakeWire(path, false);
  NetBuilder ring(BX::BodyType::Wire);
  ring.Ring({}, 5);
  const struct {
    Array<int> bodies;
    ResultType result;
  } refused[] = {{{}, ResultTypeFailed},
                 {{wire, ring.Commit()}, ResultTypeGeometryNotSolvable},
                 {{block, wire}, ResultTypeBodyNotInPlane}};
  for (const auto& [bodies, result] : refused) {
    EXPECT_EQ(0, part.Call(slot::CreateThreeDSketch, bodies));
    EXPECT_EQ(result, part.Result());
  }
  ASSERT_NE(0, part.Call(slot::CreateThreeDSketch, Array<int>{wire}));
  InteractionHandle copy = ReadBack();
  Array<int> bodies;
  ASSERT_EQ(1, copy.Call(slot::ThreeDSketchGetBodies, OnlyOne(copy, ObjectTypeThreeDSketch), bodies));
  EXPECT_EQ(Dump(wire), Dump(bodies[0]));
}

TEST(ProfilesInADrag, WaitForAConfigureThatKnowsThem) {
  HostedEdit edit;
  const std::vector<Vec3> line = {{0, 0, 0}, {10, 0, 0}};
  const double position[] = {0, 0, 0}, normal[] = {0, 0, 1}, x[] = {1, 0, 0};
  ASSERT_NE(0, edit.part.Call(slot::CreateProfile, Array<int>{MakeWire(line, false)}, position, normal, x));
  edit.Select(edit.top);
  EXPECT_EQ(ResultTypeSuccess, edit.StageLinear());
  EXPECT_FALSE(edit.part.Call(slot::OperationConfigure));
  EXPECT_EQ(ResultTypeNotAllowed, edit.part.Result());
}
