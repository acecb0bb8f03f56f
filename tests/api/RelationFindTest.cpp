/*
 * Checks finds that run inside a configure: which faces they make follow, which planes they leave
 * alone, and what a callback may do meanwhile. Most tests share a grooved block whose left top
 * half is selected and set up for an upward drag, so that a found relation to the right half shows
 * in whether that half can move. Options come before OperationConfigure, and found relations last
 * until OperationClear.
 */
#include <gtest/gtest.h>

#include <set>

#include "Hosted.h"
#include "host/Operations.h"
#include "host/slots/Body.h"
#include "host/slots/Callback.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/EquivalenceClass.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Interaction.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Part.h"
#include "host/slots/Relation.h"
#include "host/slots/RelationshipFind.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"

using namespace QOR;

namespace {

// The left half of a top is to be dragged upwards.
struct HostedGroove : Hosted {
  // The members below are initialised before this runs, so the reference on the left half already
  // exists and can be selected.
  HostedGroove() {
    part.Call(slot::AddSelectedReference, reference);
    const double point[] = {20, 30, 0}, up[] = {0, 0, 1}, start[] = {20, 30, 20};
    part.Call(slot::OperationSetDragLinear, point, up, start);
  }
  void LookForCoplanarFaces(int level) {
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeCoPlanar, FindGeometryTypePlane, FindGeometryTypePlane,
              level);
  }
  bool CanMove(int face) {
    SolveInformation information;
    // The answer is written into the structure. The 0 stands for no instance, as the faces are
    // named in the body itself.
    part.Call(slot::OperationGetSolveInformation, face, 0, information);
    return information.geometryMobilityStatus == GeometryMobilityStatusCanMove;
  }

  const int block = MakeGroovedBlock();
  const int left = FaceAt(block, {20, 30, 20}), right = FaceAt(block, {80, 30, 20});
  const int reference = part.Call(slot::CreateReference, left, 0);
};

// Tries to take away what the configure works with, each time it is asked.
struct RuthlessHost {
  // The callback is a plain function without data of its own, so the test leaves the edit here
  // before it configures.
  static inline HostedGroove* edit = nullptr;
  // A set, because the callback may be asked several times. If each attempt is refused alike, a
  // single value is left to compare.
  static inline std::set<ResultType> answers;
  static inline int notes = 0;

  static bool Accept(int, int, RelationType, int, int, int, int, int, int) {
    // A generic lambda, since the slots differ in type and arguments. Result is read right after
    // each call, before the next attempt replaces it.
    const auto tryTo = [](const auto& slot, const auto&... arguments) {
      edit->part.Call(slot, arguments...);
      answers.insert(edit->part.Result());
    };
    tryTo(slot::OperationConfigure);
    tryTo(slot::OperationResetConfigure);
    tryTo(slot::OperationAbort);
    tryTo(slot::OperationEnd);
    tryTo(slot::OperationClear);
    tryTo(slot::ComputeChangeableEntities, 0, nullptr, nullptr);
    tryTo(slot::DestroyUnusedReferences);
    tryTo(slot::MakeBodyBare, Array<int>{edit->block});
    // Counts the calls of the callback as well, and the test uses that to show that it was asked
    // at all.
    edit->part.Call(slot::ObjectSetApplicationData, edit->reference, ++notes);
    EXPECT_EQ(ResultTypeSuccess, edit->part.Result()) << "what the host notes for itself";
    // Making and destroying a relation of its own is allowed, unlike the attempts above. It is
    // destroyed again so that it takes no part in the configure.
    const int asked = edit->part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{edit->reference});
    edit->part.Call(slot::DestroyObject, asked);
    EXPECT_EQ(ResultTypeSuccess, edit->part.Result()) << "what the host has made to find its answer";
    // Its result is not among the answers, because this is not refused but put off: the running
    // configure still ends with success, and only then is the interaction gone.
    edit->part.Call(slot::DestroyInteraction);
    return true;
  }
};

}  // namespace

TEST(HostedFinds, OutliveWhatTheirCallbackDoes) {
  HostedGroove edit;
  edit.LookForCoplanarFaces(1);
  RuthlessHost::edit = &edit;
  edit.part.Call(slot::SetFindAcceptRelationCallback, RuthlessHost::Accept);
  EXPECT_TRUE(edit.part.Call(slot::OperationConfigure));
  EXPECT_EQ(std::set{ResultTypeNotAllowed}, RuthlessHost::answers);
  EXPECT_LT(0, RuthlessHost::notes);
  edit.part.Call(slot::GetRelationCount);
  EXPECT_EQ(ResultTypeFailed, edit.part.Result()) << "the interaction ended with the call";
}

TEST(HostedFinds, LetTheOtherHalfOfATopFollow) {
  HostedGroove edit;
  InteractionHandle& part = edit.part;
  // With no option set nothing is found, so only the selected half can move.
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  EXPECT_EQ(0, part.Call(slot::GetRelationCount));
  EXPECT_TRUE(edit.CanMove(edit.left));
  EXPECT_FALSE(edit.CanMove(edit.right));

  // The earlier configure is reset before the option changes, and the option is then accepted.
  part.Call(slot::OperationResetConfigure);
  edit.LookForCoplanarFaces(1);
  ASSERT_EQ(ResultTypeSuccess, part.Result());
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  ASSERT_EQ(1, part.Call(slot::GetRelationCount));
  const int relation = part.Call(slot::GetRelation, 0);
  EXPECT_EQ(RelationTypeCoPlanar, part.Call(slot::RelationGetType, relation));
  EXPECT_TRUE(edit.CanMove(edit.left));
  EXPECT_TRUE(edit.CanMove(edit.right));

  // A second configure must come to the same relation under the same tag and not add another
  // beside it.
  ASSERT_TRUE(part.Call(slot::OperationConfigure));
  ASSERT_EQ(1, part.Call(slot::GetRelationCount)) << "it is found again";
  EXPECT_EQ(relation, part.Call(slot::GetRelation, 0));
  EXPECT_EQ(1, part.Call(slot::GetFoundRelations, nullptr));
  // Ending the operation keeps what was found, clearing it takes the relation away.
  part.Call(slot::OperationEnd);
  EXPECT_EQ(1, part.Call(slot::GetRelationCount));
  part.Call(slot::OperationClear);
  EXPECT_EQ(0, part.Call(slot::GetRelationCount));
}

// Classes and rows of axes hold their planes themselves. That of axes takes part where the host asks for it.
TEST(HostedFinds, RelateNothingToThePlaneOfAClassOrOfAxes) {
  // Only the last case, a listed plane of axes, may gain users.
  const struct { bool isOfClass, isListed; } cases[] = {{true, false}, {true, true}, {false, false}, {false, true}};
  for (const auto [isOfClass, isListed] : cases) {
    SCOPED_TRACE(testing::Message() << isOfClass << isListed);
    HostedGroove edit;
    InteractionHandle& part = edit.part;
    const auto gather = [&part](EquivalenceClassType type, int member) {
      return part.Call(slot::CreateEquivalenceClass, type, Array<int>{member}, nullptr);
    };
    // The reference goes into a class of identical faces, that class into one of the same plane,
    // and the head of the latter is the plane to test. It lies in the top, so coplanar finds could
    // reach it.
    const auto makePlaneOfClass = [&] {
      const int top = gather(EquivalenceClassTypeIdentical, edit.reference);
      return part.Call(slot::EquivalenceClassCreateHeadReference, gather(EquivalenceClassTypeSamePlane, top));
    };
    const auto makePlaneOfAxes = [&] {
      const double origin[] = {0, 0, 0}, normal[] = {0, 1, 0};
      Array<int> axes;
      // Two upright edges of the front, at x 0 and 100 with y 0, which span the plane with normal
      // y.
      for (const Vec3& place : {Vec3{0, 0, 10}, {100, 0, 10}}) {
        axes.Add(part.Call(slot::CreateReference, EdgeAt(edit.block, place), 0));
      }
      const int made = part.Call(slot::CreateCoplaxisPlane, axes, origin, normal);
      return part.Call(slot::CoplaxisGetPlaneReference, made);
    };
    const int plane = isOfClass ? makePlaneOfClass() : makePlaneOfAxes();
    Array<int> before, after;
    // The class or the row of axes that holds the plane is its one user. More users after the
    // configure would be found relations.
    EXPECT_EQ(1, part.Call(slot::ObjectGetUsers, plane, &before)) << "its own object";
    const Array<int> listed{plane};
    if (isListed) part.Call(slot::SetVirtualGeometries, false, &listed);
    edit.LookForCoplanarFaces(1);
    // The plane of the class is coplanar with the top and the plane of the axes is perpendicular
    // to it, so both types are needed for either plane to have something to relate to.
    part.Call(slot::SetRelationGeometryOption, FindRelationTypePerpendicular, FindGeometryTypePlane,
              FindGeometryTypePlane, 1);
    EXPECT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    // Shows that the find did run, so that an unchanged count of users means something.
    EXPECT_TRUE(edit.CanMove(edit.right));
    part.Call(slot::ObjectGetUsers, plane, &after);
    EXPECT_EQ(isListed && !isOfClass, after.GetSize() > before.GetSize());
  }
}

// The plane is named where the part is placed, as the hole is.
TEST(HostedFinds, ReachTheMirrorImageInAPlacedPart) {
  for (const ConfigureAlgorithm algorithm : {ConfigureAlgorithm1, ConfigureAlgorithm2}) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    part.Call(slot::SetConfigureAlgorithm, algorithm);
    // The pocket reaches from x 50 to 70, so its wall at x 50 lies midway between the holes at x
    // 20 and 80 and can serve as the mirror plane.
    const int plate = MakePlate({.holes = {{20, 10, 5}, {80, 10, 5}}, .pockets = {{60, 50, 20, 10, 5}}});
    const int placed = part.Call(slot::CreateInstance, plate, Double4x4());
    const int middle = part.Call(slot::CreateReference, FaceAt(plate, {50, 50, 18}), placed);
    part.Call(slot::SetSymmetryPlanes, Array<int>{middle});
    part.Call(slot::SetRelationGeometryOption, FindRelationTypeSymmetric, FindGeometryTypeCylinderFull,
              FindGeometryTypeCylinderFull, 1);
    // The wall of the left hole at 20 - 5 = 15. It is named with the same instance as the plane.
    const int hole = part.Call(slot::CreateReference, FaceAt(plate, {15, 10, 10}), placed);
    part.Call(slot::AddSelectedReference, hole);
    // Drags the hole by 5 along y, from 10 to 15.
    const double point[] = {20, 10, 0}, along[] = {0, 1, 0}, to[] = {20, 15, 0};
    part.Call(slot::OperationSetDragLinear, point, along, point);
    ASSERT_TRUE(part.Call(slot::OperationConfigure));
    part.Call(slot::OperationStart);
    part.Call(slot::OperationStepDragLinear, to);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    // The other hole was not selected. Its wall at 80 - 5 = 75 must now be met at y 15, which only
    // the mirror relation can bring about.
    EXPECT_NE(0, FaceAt(plate, {75, 15, 10})) << algorithm;
  }
}
