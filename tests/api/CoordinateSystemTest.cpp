/*
 * Checks, through the slots of a host, planes laid through the axes of holes and coordinate
 * systems given to bodies and features. The plane tests share a plate with two holes and
 * references to their walls, while the others make their own blocks. A refused call is told by its
 * tag of 0 or by the result, which is read right after the call that it belongs to. Several tests
 * set marks around a change and roll to them, to see that objects and their settings come and go
 * with the history.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "host/Geometry.h"
#include "host/slots/Body.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"

using namespace QOR;

// The order of the members matters: the plate has to be made before the references, because At
// looks for faces on it.
class CoplaxisPlanes : public testing::Test, protected Hosted {
 protected:
  int At(const Vec3& place) { return part.Call(slot::CreateReference, FaceAt(plate, place), 0); }
  // The plane faces along y, so the offset is its y. The default of 30 puts it through the axes of
  // both holes.
  int Create(const Array<int>& references, double offset = 30) {
    const double position[] = {0, offset, 0}, normal[] = {0, 1, 0};
    return part.Call(slot::CreateCoplaxisPlane, references, position, normal);
  }

  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
  // Points on the walls of the holes at half height: 30 - 5 = 25 for the left and 70 + 5 = 75 for
  // the right.
  const int left = At({25, 30, 10}), right = At({75, 30, 10});
};

TEST_F(CoplaxisPlanes, KnowWhatTheyAreMadeFor) {
  const int mark = part.Call(slot::CreateMark);
  const int plane = Create({left, right});
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(ObjectTypeCoplaxisPlane, part.Call(slot::GetObjectType, plane));
  Array<int> references;
  EXPECT_EQ(2, part.Call(slot::CoplaxisGetDirectionReferences, plane, references));
  EXPECT_EQ((Array<int>{left, right}), references);
  const int reference = part.Call(slot::CoplaxisGetPlaneReference, plane);
  EXPECT_NE(0, reference);
  // Set while the plane exists. Rolling to it after the destruction brings back the plane with the
  // same reference, and rolling to the first mark leaves none at all.
  const int later = part.Call(slot::CreateMark);

  part.Call(slot::DestroyObject, plane);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::CoplaxisGetPlaneReference, plane);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  part.Call(slot::RollToMark, later);
  EXPECT_EQ(reference, part.Call(slot::CoplaxisGetPlaneReference, plane));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(0, part.Call(slot::GetObjectsOfType, ObjectTypeCoplaxisPlane, nullptr));
}

TEST_F(CoplaxisPlanes, LoseTheirReferenceWithTheBody) {
  const int plane = Create({left, right});
  part.Call(slot::MakeBodyBare, Array<int>{plate});
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  // The plane can still be asked after its body is made bare, but answers 0 instead of a reference
  // that no longer leads anywhere.
  EXPECT_EQ(0, part.Call(slot::CoplaxisGetPlaneReference, plane));
}

TEST_F(CoplaxisPlanes, AreRefusedForWhatDoesNotBelongTogether) {
  const int other = part.Call(slot::CreateReference, TopFace(MakeBlock()), 0);
  const struct {
    Array<int> references;
    int expected;
  } cases[] = {{{}, 1}, {{left, left}, 8}, {{left, 0}, 8}, {{left, other}, 103}};
  for (const auto& c : cases) {
    EXPECT_EQ(0, Create(c.references));
    EXPECT_EQ(c.expected, part.Result());
  }
}

TEST(CoordinateSystems, OfBodiesAreGivenTheirFrame) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int system = part.Call(slot::CreateCoordinateSystem, block);
  ASSERT_NE(0, system) << part.Result();
  EXPECT_EQ(3, part.Call(slot::CoordinateSystemGetType, system));
  EXPECT_EQ(system, part.Call(slot::EntityGetCoordinateSystem, block));
  // A frame belongs to exactly the entity that it was made for: a face does not answer with that
  // of its body.
  EXPECT_EQ(0, part.Call(slot::EntityGetCoordinateSystem, TopFace(block)));
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(block, part.Call(slot::CoordinateSystemGetCoordinateSystemEntity, system));

  // Directions need not have unit length, as z shows with its 2, but one of length zero is
  // refused.
  const Direction x{1, 0, 0}, z{0, 0, 2}, none{0, 0, 0};
  const int origin = part.Call(slot::CoordinateSystemSetOrigin, system, Position{1, 2, 3});
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NE(0, origin);
  EXPECT_EQ(origin, part.Call(slot::CoordinateSystemGetOrigin, system));
  // The good z comes together with a bad x, and neither may be set. A null pointer is no fault and
  // leaves its axis out, as y shows below.
  part.Call(slot::CoordinateSystemSetAxisDirections, system, &none, nullptr, &z);
  EXPECT_EQ(ResultTypeNotFound, part.Result());
  EXPECT_EQ(0, part.Call(slot::CoordinateSystemGetZAxis, system)) << "all or nothing";
  part.Call(slot::CoordinateSystemSetAxisDirections, system, &x, nullptr, &z);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_NE(0, part.Call(slot::CoordinateSystemGetZAxis, system));
  EXPECT_EQ(0, part.Call(slot::CoordinateSystemGetYAxis, system));

  part.Call(slot::CoordinateSystemGetConstrainingType, system);
  // The frame of a body has no constraining type to ask for. That of a feature has one, as the
  // next test shows.
  EXPECT_EQ(ResultTypeNotAllowed, part.Result());
  part.Call(slot::CoordinateSystemUnset, system);
  EXPECT_EQ(0, part.Call(slot::CoordinateSystemGetOrigin, system));
}

TEST(CoordinateSystems, OfRigidFeaturesTieAnotherBodyOfTheirPart) {
  using namespace VOVERAD019;
  Hosted hosted;
  QOR::InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), helper = MakeBlock(), stranger = MakeBlock();
  // Block and helper share a part and the stranger is outside it, which decides below who can be
  // tied.
  part.Call(slot::CreatePart, Array<int>{block, helper});
  FeatureMultipleBodyParameters body{{QORBody::FromTag(block)}, kNewestVersion, 0, false, true};
  const int feature = KYMUtils::MakeFeature(body, {.topols = {FaceAt(block, {0, 30, 10})},
                                                   .labels = {1},
                                                   .canonicalTopols = 1,
                                                   .unders = {TopFace(block)},
                                                   .underLabels = {1},
                                                   .canonicalUnders = 1,
                                                   .type = KYM::FeatureType::Rigid,
                                                   .identifier = 1});
  const int system = part.Call(slot::CreateCoordinateSystem, feature);
  ASSERT_NE(0, system) << part.Result();
  EXPECT_EQ(system, part.Call(slot::CreateCoordinateSystem, feature)) << "it has one";
  const auto tie = [&](int other) {
    part.Call(slot::CoordinateSystemSetAuxiliaryBody, system, other);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeFailed, tie(helper)) << "it has no place yet";
  EXPECT_EQ(0, part.Call(slot::CoordinateSystemSetOrigin, system, QOR::Position{10, 10, 5}));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "not on the face that the feature stands on";
  // Creating the system has not yet written an attribute on the feature, and a refused origin
  // writes none either. It is there once an origin is accepted.
  EXPECT_EQ(0, part.Call(slot::EntityGetCoordinateSystemAttribute, feature));
  EXPECT_NE(0, part.Call(slot::CoordinateSystemSetOrigin, system, QOR::Position{10, 10, 20}));
  EXPECT_NE(0, part.Call(slot::EntityGetCoordinateSystemAttribute, feature));

  // Comes after the origin is set, so that rolling back undoes only the tie and the constraining
  // type.
  const int mark = part.Call(slot::CreateMark);
  // Unfit for three reasons: a body outside the part, the body that carries the feature itself,
  // and a face where a body is needed.
  for (const int unfit : {stranger, block, TopFace(helper)}) EXPECT_EQ(ResultTypeFailed, tie(unfit));
  EXPECT_EQ(ResultTypeSuccess, tie(helper));
  EXPECT_EQ(helper, part.Call(slot::CoordinateSystemGetAuxiliaryBody, system));
  part.Call(slot::CoordinateSystemSetConstrainingType, system, CoordinateSystemConstrainingTypeAxisLocking);
  // A value outside the enumeration is refused, and the type set before it stays.
  part.Call(slot::CoordinateSystemSetConstrainingType, system, CoordinateSystemConstrainingType(3));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "there is no such type";
  EXPECT_EQ(CoordinateSystemConstrainingTypeAxisLocking, part.Call(slot::CoordinateSystemGetConstrainingType, system));
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(0, part.Call(slot::CoordinateSystemGetAuxiliaryBody, system));
  EXPECT_EQ(CoordinateSystemConstrainingTypeFree, part.Call(slot::CoordinateSystemGetConstrainingType, system));
}

TEST(CoordinateSystems, OfAnEntityWithTwoAttributesHaveNone) {
  Hosted hosted;
  const int top = TopFace(MakeBlock());
  VOVERAD019::BXUtils kernel;
  // The attributes are made directly in the kernel, past the slots, so the definition that the
  // part uses has to be fetched from its interaction.
  const int definition =
      VOVERAD019::TagManager::FindInteractionFromTag(hosted.part.Tag())->GetCoordinateSystemAttDefTag();
  int first = 0, second = 0;
  ASSERT_TRUE(kernel.AttribCreateEmpty(top, definition, first));
  EXPECT_EQ(first, hosted.part.Call(slot::EntityGetCoordinateSystemAttribute, top));
  ASSERT_TRUE(kernel.AttribCreateEmpty(top, definition, second));
  EXPECT_EQ(0, hosted.part.Call(slot::EntityGetCoordinateSystemAttribute, top));
  // Asking is what removes them. With two there is no telling which one counts, so the lookup
  // deletes both and answers 0.
  EXPECT_FALSE(kernel.EntityIsValid(first) || kernel.EntityIsValid(second));
}
