// A host that reads and changes the plates of bent sheet metal and what connects them.

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "Hosted.h"
#include "LinearDrag.h"
#include "adaptors/BentPlate.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Dir.h"
#include "host/ApiDebugInformation.h"
#include "host/slots/Blend.h"
#include "host/slots/Callback.h"
#include "host/slots/ConfigureOptions.h"
#include "host/slots/Connector.h"
#include "host/slots/CoordinateSystem.h"
#include "host/slots/Debug.h"
#include "host/slots/Drag.h"
#include "host/slots/Geometry.h"
#include "host/slots/Interaction.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Operation.h"
#include "host/slots/Plate.h"
#include "host/slots/QueryReferences.h"
#include "host/slots/Relation.h"
#include "host/slots/Selection.h"
#include "host/slots/SheetMetal.h"
#include "host/slots/Staging.h"
#include "host/slots/Stepping.h"
#include "support/Files.h"
#include "toolkit/kym.h"

using namespace QOR;

namespace {

// The result belongs to the latest call on the part, so it has to be read before the next one.
// After does both in one step, for slots whose return value doesn't matter to the test.
struct HostedSheet : testing::Test, Hosted, BentPlate {
  template <class Slot, class... Arguments>
  ResultType After(Slot slot, Arguments&&... arguments) {
    // Forwarding keeps named variables as references, so out parameters such as the position and
    // direction of ConnectorAskAxis are filled in for the caller.
    part.Call(slot, std::forward<Arguments>(arguments)...);
    return part.Result();
  }
  Array<int> FirstSide(int plate) {
    Array<int> faces;
    part.Call(slot::PlateGetFirstSideFaces, plate, &faces);
    return faces;
  }
  // Goes from the frame to the reference of its origin, from there to the entity, and then to the
  // point. The y coordinate is not checked, as the bend runs along y. A failed ASSERT leaves only
  // this helper, and the calling test goes on.
  void ExpectOrigin(int frame, double x, double z) {
    PointData origin;
    const int entity = part.Call(slot::ReferenceGetEntity, part.Call(slot::CoordinateSystemGetOrigin, frame));
    ASSERT_TRUE(part.Call(slot::EntityGetPointData, entity, &origin));
    EXPECT_NEAR(x, origin.position.x, 1e-8);
    EXPECT_NEAR(z, origin.position.z, 1e-8);
  }
};

}  // namespace

// Reads the connector as the fixture made it, changes four of its values after a mark, and rolls
// back. All four must return, including the state of having no neutral factor, which is told by a
// result code and not by a number.
TEST_F(HostedSheet, TellsAndChangesItsConnector) {
  int first = 0, second = 0;
  part.Call(slot::ConnectorGetPlates, joint_, first, second);
  EXPECT_EQ(std::pair(level_, upright_), std::pair(first, second));
  EXPECT_EQ(3, part.Call(slot::ConnectorGetIdentifier, joint_));
  EXPECT_EQ(0, part.Call(slot::ConnectorGetConstruction, joint_));
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  const int mark = part.Call(slot::CreateMark);
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorSetIdentifier, joint_, 12));
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorSetBendRadius, joint_, 3.5));
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorSetConnectorAxisType, joint_, ConnectorAxisTypeOutside));
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorSetNeutralFactor, joint_, 0.4));
  EXPECT_EQ(12, part.Call(slot::ConnectorGetIdentifier, joint_));
  EXPECT_EQ(3.5, part.Call(slot::ConnectorGetBendRadius, joint_));
  EXPECT_EQ(ConnectorAxisTypeOutside, part.Call(slot::ConnectorGetConnectorAxisType, joint_));
  EXPECT_EQ(0.4, part.Call(slot::ConnectorGetNeutralFactor, joint_));

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(3, part.Call(slot::ConnectorGetIdentifier, joint_));
  EXPECT_EQ(3, part.Call(slot::ConnectorGetBendRadius, joint_));
  EXPECT_EQ(ConnectorAxisTypeInsidePlusOffset, part.Call(slot::ConnectorGetConnectorAxisType, joint_));
  EXPECT_EQ(ResultTypeNoNeutralFactor, After(slot::ConnectorGetNeutralFactor, joint_));
}

// The operation is staged once and then run three times, as neither aborting nor ending it takes
// it off the stage. While it runs the connector shows 0.3. Aborting brings back 0.4, and ending
// keeps 0.3. The third run starts from 0.3 already and must still report a changed model.
TEST_F(HostedSheet, IsEditedByItsNeutralFactor) {
  part.Call(slot::ConnectorSetNeutralFactor, joint_, 0.4);
  part.Call(slot::OperationSetChangeConnectorNeutralFactor, Array<int>{joint_}, Array<double>{0.3}, 0);
  const struct {
    decltype(slot::OperationEnd) end;
    double kept;
  } ways[] = {{slot::OperationAbort, 0.4}, {slot::OperationEnd, 0.3}, {slot::OperationEnd, 0.3}};
  for (const auto& [end, kept] : ways) {
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    EXPECT_EQ(0.3, part.Call(slot::ConnectorGetNeutralFactor, joint_));
    part.Call(end);
    EXPECT_EQ(kept, part.Call(slot::ConnectorGetNeutralFactor, joint_));
  }
}

// The inner faces lie at x = 103 and z = 2, the outer ones at x = 105 and z = 0. The axis types
// Inside and Outside give the lines where these planes meet. With the offset, here the bend radius
// of 3, the axis is at 103 - 3 = 100 and 2 + 3 = 5. Its direction may point either way along y.
TEST_F(HostedSheet, BendsAboutAnAxis) {
  const struct {
    ConnectorAxisType type;
    double x, z;
  } axes[] = {{ConnectorAxisTypeInsidePlusOffset, 100, 5},
              {ConnectorAxisTypeInside, 103, 2},
              {ConnectorAxisTypeOutside, 105, 0}};
  for (const auto& [type, x, z] : axes) {
    part.Call(slot::ConnectorSetConnectorAxisType, joint_, type);
    Position position;
    Direction direction;
    ASSERT_EQ(ResultTypeSuccess, After(slot::ConnectorAskAxis, joint_, position, direction)) << type;
    EXPECT_NEAR(x, position.x, 1e-9) << type;
    EXPECT_NEAR(z, position.z, 1e-9) << type;
    EXPECT_NEAR(1, std::abs(direction.y), 1e-9) << type;
  }
}

// Once the host has put a frame on a bend, the frame says where its axis is.
TEST_F(HostedSheet, KeepsTheAxisOfAFrame) {
  const int frame = part.Call(slot::CreateCoordinateSystem, joint_);
  ASSERT_NE(0, frame) << part.Result();
  // Another radius or axis type would move the axis away from the frame, so both are refused.
  // Setting the type that the connector has already moves nothing and succeeds.
  EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetBendRadius, joint_, 4));
  EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetConnectorAxisType, joint_, ConnectorAxisTypeInside));
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorSetConnectorAxisType, joint_, ConnectorAxisTypeInsidePlusOffset))
      << "it has that";
  EXPECT_EQ(3, part.Call(slot::ConnectorGetBendRadius, joint_));

  const int mark = part.Call(slot::CreateMark);
  // The frame depends on the connector and is deleted with it. Rolling back has to bring back
  // both, and the connector's tie to the level plate.
  EXPECT_EQ(ResultTypeSuccess, After(slot::ConnectorDelete, joint_));
  EXPECT_EQ(0, part.Call(slot::PlateGetJoints, level_, nullptr));
  EXPECT_NE(ResultTypeSuccess, After(slot::CoordinateSystemGetType, frame)) << "it went along";
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(ResultTypeSuccess, After(slot::CoordinateSystemGetType, frame));
  EXPECT_EQ(1, part.Call(slot::PlateGetJoints, level_, nullptr));
}

TEST_F(HostedSheet, HasItsFrameWhereverItLies) {
  VOVERAD019::BXUtils kernel;
  // The kernel moves the body before there is a frame, so the frame has to be found from the
  // geometry as it lies now: 100 + 9000 = 9100 and 5 + 700 = 705.
  ASSERT_TRUE(kernel.BodyTransform(body_, kernel.TransfCreateTranslation({9000, -2000, 700}), 1e-8));
  const int frame = part.Call(slot::CreateCoordinateSystem, joint_);
  ASSERT_NE(0, frame) << part.Result();
  ExpectOrigin(frame, 9100, 705);
}

// The axis goes with the radius, and the frame with the axis.
TEST_F(HostedSheet, TakesTheFrameAlongWhenItsBendGetsAnotherRadius) {
  const int frame = part.Call(slot::CreateCoordinateSystem, joint_);
  ASSERT_NE(0, frame) << part.Result();
  const int mark = part.Call(slot::CreateMark);
  // The inner faces stay at x = 103 and z = 2 while the axis keeps one radius away from both.
  // Radius 5 puts it at (98, 7), and radius 2 then puts it at (101, 4).
  for (const double radius : {5.0, 2.0}) {
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, Array<int>{innerBend_}, radius));
    ExpectOrigin(frame, 103 - radius, 2 + radius);
  }
  part.Call(slot::RollToMark, mark);
  ExpectOrigin(frame, 100, 5);
}

// The next edit solves it, and takes the end of the plate along.
TEST_F(HostedSheet, KeepsASizeToTheFrameOfABendThatGetsAnotherRadius) {
  const int frame = part.Call(slot::CreateCoordinateSystem, joint_);
  const int end = part.Call(slot::CreateReference, end_, 0), side = part.Call(slot::CreateReference, uprightOuter_, 0);
  const int axis = part.Call(slot::CoordinateSystemGetXAxis, frame);
  // The relation holds the 100 between the axis and the end of the level plate. Radius 5 moves the
  // axis to 103 - 5 = 98 and leaves the end behind. The drag moves the upright plate by 4, so the
  // axis gets to 102, and the solver puts the end at 102 - 100 = 2.
  ASSERT_NE(0, part.Call(slot::CreateRelation, RelationTypeDistance, Array<int>{axis, end})) << part.Result();
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::EditBlendRadius, Array<int>{innerBend_}, 5.0));
  part.Call(slot::AddSelectedReference, side);
  ASSERT_TRUE(StartLinearDrag(part, {4, 0, 0}));
  EXPECT_EQ(UpdateStatusModelChanged, StepLinearDrag(part, {4, 0, 0}));
  ExpectOrigin(frame, 102, 7);
  EXPECT_NEAR(2, VOVERAD019::BXUtils().VertexGetPosition(VOVERAD019::BXUtils().FaceGetVertices(end_)[0]).x, 1e-8);
}

// The other side moves, on which the axis lies.
TEST_F(HostedSheet, TakesTheFrameAlongWhenItsPlatesGetThicker) {
  // The first side stays and the other one moves. With the outer faces first, the inner ones go to
  // 105 - 2.5 = 102.5 and 0 + 2.5 = 2.5. With the inner faces first, the outer ones go to 103 +
  // 2.5 = 105.5 and 2 - 2.5 = -0.5.
  const struct {
    ConnectorAxisType type;
    bool isOuterFirst;
    double x, z;
  } axes[] = {{ConnectorAxisTypeInside, true, 102.5, 2.5}, {ConnectorAxisTypeOutside, false, 105.5, -0.5}};
  const int mark = part.Call(slot::CreateMark);
  for (const auto& [type, isOuterFirst, x, z] : axes) {
    part.Call(slot::ConnectorSetConnectorAxisType, joint_, type);
    part.Call(slot::PlateSetFirstSideFaces, level_, Array<int>{isOuterFirst ? levelOuter_ : levelInner_});
    part.Call(slot::PlateSetFirstSideFaces, upright_, Array<int>{isOuterFirst ? uprightOuter_ : uprightInner_});
    const int frame = part.Call(slot::CreateCoordinateSystem, joint_);
    ASSERT_NE(0, frame) << part.Result();
    part.Call(slot::OperationSetChangeSheetMetalThicknessValues, Array<int>{body_}, Array<double>{2.5}, 0);
    ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
    part.Call(slot::OperationStart);
    EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
    part.Call(slot::OperationEnd);
    part.Call(slot::OperationClear);
    ExpectOrigin(frame, x, z);
    // Undoes the axis type, first sides, frame and thickness of this pass, so the next one starts
    // from plates that are 2 thick again. A mark can be rolled to more than once.
    part.Call(slot::RollToMark, mark);
  }
}

TEST_F(HostedSheet, CanGiveUpTheFrameOfABendThatWasRead) {
  ASSERT_NE(0, part.Call(slot::CreateCoordinateSystem, joint_)) << part.Result();
  const std::string path = TestFilePath("BendFrame.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  InteractionHandle read = host.Adopt(part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str()));
  // The interaction has been read in full by now, so the file can go before the frame is looked
  // at.
  std::filesystem::remove(path);
  Array<int> frames;
  ASSERT_EQ(1, read.Call(slot::GetObjectsOfType, ObjectTypeCoordinateSystem, &frames));
  EXPECT_NE(0, read.Call(slot::CoordinateSystemGetOrigin, frames[0]));
  read.Call(slot::CoordinateSystemUnset, frames[0]);
  EXPECT_EQ(0, read.Call(slot::CoordinateSystemGetOrigin, frames[0]));
}

TEST_F(HostedSheet, TellsAndChangesItsPlates) {
  EXPECT_EQ(1, part.Call(slot::PlateGetIdentifier, level_));
  EXPECT_NEAR(2, part.Call(slot::PlateGetThickness, level_), 1e-9);
  EXPECT_EQ(0, part.Call(slot::PlateGetPlateConstruction, level_));
  // The 7 must be gone after the call, as this slot replaces what is in the arrays. The one that
  // lists the faces of a wrap cut adds to them instead.
  Array<int> first, second{7}, found;
  EXPECT_EQ(2, part.Call(slot::PlateGetLayerFaces, level_, &first, &second));
  EXPECT_EQ(std::pair(Array<int>{levelInner_}, Array<int>{levelOuter_}), std::pair(first, second));
  EXPECT_EQ(1, part.Call(slot::PlateGetJoints, upright_, &found));
  EXPECT_EQ(Array<int>{joint_}, found);

  const int mark = part.Call(slot::CreateMark);
  EXPECT_EQ(ResultTypeSuccess, After(slot::PlateSetIdentifier, level_, 8));
  EXPECT_EQ(ResultTypeSuccess, After(slot::PlateAddBorderFaces, level_, Array<int>{end_}));
  EXPECT_EQ(8, part.Call(slot::PlateGetIdentifier, level_));
  EXPECT_EQ(1, part.Call(slot::PlateGetBorderFaces, level_, &found));
  EXPECT_EQ(Array<int>{end_}, found);
  // A deleted plate lets go of its border face and takes its connector along, so the upright plate
  // has no joint left. That is an answer of 0 and not a failure. Rolling back restores the
  // connector, too.
  EXPECT_EQ(ResultTypeSuccess, After(slot::PlateDelete, level_));
  EXPECT_EQ(0, part.Call(slot::FaceGetPlate, end_));
  EXPECT_EQ(0, part.Call(slot::PlateGetJoints, upright_, nullptr));
  EXPECT_EQ(ResultTypeSuccess, part.Result());

  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(1, part.Call(slot::PlateGetIdentifier, level_));
  EXPECT_EQ(0, part.Call(slot::PlateGetBorderFaces, level_, nullptr));
  EXPECT_EQ(1, part.Call(slot::PlateGetJoints, upright_, nullptr));
}

TEST_F(HostedSheet, LetsEitherSideOfAPlateLead) {
  // A first side has to be exactly one whole side of this plate. No faces, both sides at once, a
  // face at the end and a face of the other plate are all refused.
  for (const Array<int>& unfit : {Array<int>(), {levelInner_, levelOuter_}, {end_}, {uprightInner_}}) {
    EXPECT_EQ(ResultTypeNotFound, After(slot::PlateSetFirstSideFaces, level_, unfit));
  }
  const int mark = part.Call(slot::CreateMark);
  // The order covers a change of side as well as setting the side that leads already. Each face is
  // given twice and must count once. The thickness stays at 2 whichever side leads, and the
  // connector is kept.
  for (const int side : {levelInner_, levelOuter_, levelOuter_, levelInner_, levelOuter_}) {
    EXPECT_EQ(ResultTypeSuccess, After(slot::PlateSetFirstSideFaces, level_, Array<int>{side, side}));
    EXPECT_EQ(Array<int>{side}, FirstSide(level_));
    EXPECT_NEAR(2, part.Call(slot::PlateGetThickness, level_), 1e-9);
    EXPECT_EQ(1, part.Call(slot::PlateGetJoints, level_, nullptr));
  }
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(Array<int>{levelInner_}, FirstSide(level_));
}

// The check asks for one condition after another: the faces have to lie on plates, and the
// connector between these needs a neutral factor. Only when both hold are the references valid.
TEST_F(HostedSheet, IsCutAcrossItsBend) {
  const auto [levelRim, uprightRim] = DivideFront();
  const int rims[] = {levelRim, uprightRim};
  const auto refer = [&](int face) { return part.Call(slot::CreateReference, face, 0); };
  const Array<int> faces = {refer(rims[0]), refer(rims[1])};
  EXPECT_EQ(ResultTypeNotFound, After(slot::QueryWrapCutReferencesAreValid, faces)) << "they are on no plate";
  part.Call(slot::PlateAddBorderFaces, level_, Array<int>{rims[0], end_});
  part.Call(slot::PlateAddBorderFaces, upright_, Array<int>{rims[1]});
  EXPECT_EQ(ResultTypeNoNeutralFactor, After(slot::QueryWrapCutReferencesAreValid, faces));
  part.Call(slot::ConnectorSetNeutralFactor, joint_, 0.4);
  EXPECT_EQ(ResultTypeSuccess, After(slot::QueryWrapCutReferencesAreValid, faces));
  // Too few faces, a null tag, a connector instead of a reference, and two faces that both lie on
  // the level plate, with no bend between them.
  for (const Array<int>& unfit :
       {Array<int>(), {faces[0]}, {faces[0], 0}, {faces[0], joint_}, {faces[0], refer(end_)}}) {
    EXPECT_EQ(ResultTypeNotFound, After(slot::QueryWrapCutReferencesAreValid, unfit));
  }
  EXPECT_NE(ResultTypeSuccess, After(slot::QueryWrapCutReferencesAreValid, Array<int>{refer(end_), faces[1]}))
      << "the bend leads elsewhere";

  const int mark = part.Call(slot::CreateMark);
  const int cut = part.Call(slot::CreateWrapCut, faces);
  Array<int> found{7};
  EXPECT_EQ(2, part.Call(slot::WrapCutGetCutFaceRefs, cut, &found));
  EXPECT_EQ((Array<int>{7, faces[0], faces[1]}), found) << "what the host has in it stays";
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(ResultTypeNotFound, After(slot::WrapCutGetCutFaceRefs, cut, nullptr));
  for (const int unfit : {0, joint_, part.Call(slot::CreateConnectorOptions)}) {
    EXPECT_EQ(0, part.Call(slot::CreateWrapCut, Array<int>{faces[0], unfit}));
    EXPECT_NE(ResultTypeSuccess, part.Result()) << unfit;
  }

  const int lost = part.Call(slot::CreateWrapCut, faces);
  // The flat length of the bend depends on the neutral factor, so changing the factor also edits
  // the rims of a cut across that bend. Once the cut is destroyed, the operation touches no faces.
  part.Call(slot::OperationSetChangeConnectorNeutralFactor, Array<int>{joint_}, Array<double>{0.3}, 0);
  Array<int> edited;
  EXPECT_EQ(ResultTypeSuccess, After(slot::OperationGetEntities, edited));
  EXPECT_EQ((Array<int>{rims[0], rims[1]}), edited);
  EXPECT_EQ(ResultTypeSuccess, After(slot::DestroyObject, lost));
  // Emptied first, so that faces from the earlier call can't be taken for an answer of this one.
  edited.RemoveAll();
  part.Call(slot::OperationGetEntities, edited);
  EXPECT_EQ(Array<int>(), edited);
}

// What is no cut yet can be made one later. Until then edits of it are refused.
TEST_F(HostedSheet, KeepsCutsThatAreNone) {
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto [levelRim, uprightRim] = DivideFront();
  part.Call(slot::PlateAddBorderFaces, level_, Array<int>{levelRim});
  part.Call(slot::PlateAddBorderFaces, upright_, Array<int>{uprightRim});
  const int level = part.Call(slot::CreateReference, levelRim, 0);
  const int upright = part.Call(slot::CreateReference, uprightRim, 0);
  // The first pair spans the bend, but the connector has no neutral factor. The second cut lies on
  // one plate only. Both are made all the same, although the query finds them invalid and a drag
  // of the rim can't be configured.
  for (const Array<int>& faces : {Array<int>{level, upright}, {level}}) {
    EXPECT_NE(ResultTypeSuccess, After(slot::QueryWrapCutReferencesAreValid, faces));
    const int cut = part.Call(slot::CreateWrapCut, faces);
    ASSERT_NE(0, cut) << part.Result();
    part.Call(slot::AddSelectedReference, level);
    const double origin[] = {0, 0, 0}, front[] = {0, -1, 0};
    part.Call(slot::OperationSetDragLinear, origin, front, origin);
    EXPECT_FALSE(part.Call(slot::OperationConfigure));
    EXPECT_NE(ResultTypeSuccess, part.Result());
    ApiDebugInformation told;
    part.Call(slot::DebugFillApiDebugInformation, told);
    const bool isOnOnePlate = faces.GetSize() == 1;  // which leaves the solver alone without an answer
    // The two values must differ: the cut on two plates is named in the diagnostics, and the cut
    // on one plate is not.
    EXPECT_NE(isOnOnePlate, told.GetDiagnosticsXML().find("by=\"wrap cut\"") != std::string::npos);
    part.Call(slot::OperationClear);

    const std::string path = TestFilePath("WrapCut.xml");
    part.Call(slot::DebugSaveToFile, path.c_str());
    const int copy = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
    std::filesystem::remove(path);
    ASSERT_NE(0, copy);
    InteractionHandle read = host.Adopt(copy);
    // A cut that is not valid yet must survive being saved and read, or it could not be completed
    // later.
    EXPECT_EQ(1, read.Call(slot::GetObjectsOfType, ObjectTypeWrapCut, nullptr));
    EXPECT_EQ(ResultTypeSuccess, After(slot::DestroyObject, cut));
  }
}

// In the flat sheet a cut is one line. Where that turns on the upright plate, it does so on the level one, too. When
// the upright plate itself turns, the level one has no part in it. For the rest the host takes out the bend.
TEST_F(HostedSheet, KeepsItsCutStraightWhenUnfolded) {
  part.Call(slot::SetConfigureAlgorithm, ConfigureAlgorithm2);
  const auto [levelRim, uprightRim] = DivideFront();
  part.Call(slot::PlateAddBorderFaces, level_, Array<int>{levelRim});
  part.Call(slot::PlateAddBorderFaces, upright_, Array<int>{uprightRim});
  const double neutral = 0.4, angle = 0.01, before = Volume(body_);
  part.Call(slot::ConnectorSetNeutralFactor, joint_, neutral);
  Array<int> cut;
  for (const int rim : {levelRim, uprightRim}) cut.Add(part.Call(slot::CreateReference, rim, 0));
  part.Call(slot::CreateWrapCut, cut);
  ASSERT_EQ(ResultTypeSuccess, part.Result());

  part.Call(slot::AddSelectedReference, cut[1]);
  // The neutral line has the radius 3 + 2 * 0.4 = 3.8 and turns through a right angle, so its
  // length is 3.8 * pi / 2, about 5.97, and half of it is about 2.98. The upright plate starts at
  // z = 5, so in the flat sheet the middle of the bend lies at z = 5 - 2.98 = 2.02 in its plane.
  // The rim turns about that point.
  const double half = (3 + 2 * neutral) * std::numbers::pi / 4;  // of the bend's length
  const double middle[] = {105, 0, 5 - half}, axis[] = {1, 0, 0};
  part.Call(slot::OperationSetDragRotate, middle, axis);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRotate, angle);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  // A plate of this length loses or gains a wedge that begins half a bend from the pivot. Its face
  // has the area tan(angle) * ((length + half)^2 - half^2) / 2, and the thickness of 2 cancels the
  // division. The upright plate is 60 - 5 = 55 long and gains about 33.5, the level one is 100
  // long and loses about 106, which makes about -72.4. The bend itself is left out, which the
  // tolerance of 1 covers.
  const auto area = [&](double length) { return (length + half) * (length + half) - half * half; };
  EXPECT_NEAR(std::tan(angle) * (area(55) - area(100)), Volume(body_) - before, 1);
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  part.Call(slot::ClearSelections);

  // Tells how far from the given place, along y, the plane of the face is met. The division needs
  // a plane that is not parallel to y, which holds for rims that are turned only slightly.
  const auto rimAt = [](int face, const VOVERAD019::Vec& place) {
    VOVERAD019::GeometryDefinition rim;
    VOVERAD019::BXUtils().EntityGetGeometryDefinition(face, rim);
    return DotProduct(rim.position - place, rim.axis) / rim.axis.y();
  };
  const double start = rimAt(levelRim, {0, 0, 0}), end = rimAt(levelRim, {100, 0, 0});
  const int mark = part.Call(slot::CreateMark);
  const int level = part.Call(slot::CreateReference, levelInner_, 0);
  // The level plate is held, so changing the angle turns the upright one. The rim on the level
  // plate must stay where it was at both ends, x = 0 and x = 100, and the cut must stay valid.
  part.Call(slot::CreateRelation, RelationTypeFixed, Array<int>{level});
  const int upright = part.Call(slot::CreateReference, uprightInner_, 0);
  const int relation = part.Call(slot::CreateRelation, RelationTypeAngle, Array<int>{level, upright});
  part.Call(slot::OperationSetDragRelationValue, relation);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  part.Call(slot::OperationStepDragRelationValue, relation, part.Call(slot::RelationGetValue, relation) + 0.1);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  EXPECT_NEAR(start, rimAt(levelRim, {0, 0, 0}), 1e-9);
  EXPECT_NEAR(end, rimAt(levelRim, {100, 0, 0}), 1e-9);
  EXPECT_EQ(ResultTypeSuccess, After(slot::QueryWrapCutReferencesAreValid, cut));
  part.Call(slot::OperationEnd);
  part.Call(slot::OperationClear);
  // The last part of the test compares the rims at the original right angle, so the turned plate
  // and the relations have to go first.
  part.Call(slot::RollToMark, mark);

  // Takes the bend out by deleting its faces in the kernel, and passes on as the status whether
  // that returned an error code. The second callback does nothing and reports no trouble. The
  // operation below relies on both to solve the plates without the bend between them.
  const auto takeOut = [](int, int feature, int, int, int, int) {
    std::vector<int> faces;
    VOVERAD019::KYMUtils::AskSingleFeatureTopols(feature, faces);
    const KYM_FACE_delete_o_s options;
    return FeatureProcedureCallbackStatus(
        KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), &options, nullptr) != 0);
  };
  const auto leaveOut = [](int, int, int, int, int) { return FeatureProcedureCallbackStatus(); };
  part.Call(slot::SetComplexProceduralFeatureCallbacks, takeOut, leaveOut, nullptr, nullptr);
  part.Call(slot::OperationSetChangeConnectorNeutralFactor, Array<int>{joint_}, Array<double>{0.2}, 0);
  ASSERT_TRUE(part.Call(slot::OperationConfigure)) << part.Result();
  part.Call(slot::OperationStart);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate)) << part.Result();
  // Along the bend the straight cut shifts by the slope times the flat length. With the factor 0.2
  // that length is (3 + 0.4) * pi / 2, about 5.34, so the rims differ by about 0.053 between x =
  // 100 on the level plate and z = 5 on the upright one.
  EXPECT_NEAR(std::tan(angle) * (3 + 2 * 0.2) * std::numbers::pi / 2,
              rimAt(levelRim, {100, 0, 0}) - rimAt(uprightRim, {105, 0, 5}), 1e-9);
}

// Once the bend is a fixed feature, its faces can neither join a plate nor make one. A single such
// face refuses the whole call: the end face given along with it is not added either, and the plate
// has no border faces afterwards.
TEST_F(HostedSheet, LeavesTheFacesOfAFixedFeatureOutOfItsPlates) {
  FeatureMultipleBodyParameters parameters({VOVERAD019::QORBody::FromTag(body_)}, kVersion, 0, false, true);
  MakeBendFeature(parameters);
  EXPECT_EQ(ResultTypeTopologyExcluded, After(slot::PlateAddBorderFaces, level_, Array<int>{end_, innerBend_}));
  const Array<int> inner = {innerBend_}, outer = {outerBend_};
  EXPECT_EQ(ResultTypeTopologyExcluded, After(slot::MakePlate, 9, inner, outer, 2.0, Array<int>(), 0));
  EXPECT_EQ(0, part.Call(slot::PlateGetBorderFaces, level_, nullptr));
}

TEST_F(HostedSheet, RefusesWhatIsNoPlateOrConnector) {
  const int frame = part.Call(slot::CreateCoordinateSystem, body_);
  ASSERT_NE(0, frame) << part.Result();
  Position position;
  Direction direction;
  int first = 7, second = 7;
  Array<int> faces{7};
  // The null tag is not even asked about.
  for (const int unfit : {0, body_, end_, level_, 1 << 30}) {
    const ResultType refusal = unfit ? ResultTypeFailed : ResultTypeNotFound;
    EXPECT_EQ(refusal, After(slot::ConnectorGetPlates, unfit, first, second)) << unfit;
    // On refusal this slot sets both plates to 0. The one for the first side leaves the array as
    // it was, so the 7 stays in it.
    EXPECT_EQ(std::pair(0, 0), std::pair(first, second));
    EXPECT_EQ(refusal, After(slot::ConnectorGetIdentifier, unfit));
    EXPECT_EQ(refusal, After(slot::ConnectorSetIdentifier, unfit, 4));
    EXPECT_EQ(refusal, After(slot::ConnectorGetBendRadius, unfit));
    // This setter and the one for the axis type give Failed for the null tag as well, while the
    // neutral factor gives NotFound for each of the unfit tags.
    EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetBendRadius, unfit, 4));
    EXPECT_EQ(refusal, After(slot::ConnectorGetConnectorAxisType, unfit));
    EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetConnectorAxisType, unfit, ConnectorAxisTypeInside));
    EXPECT_EQ(refusal, After(slot::ConnectorAskAxis, unfit, position, direction));
    EXPECT_EQ(refusal, After(slot::ConnectorDelete, unfit));
    EXPECT_EQ(ResultTypeNotFound, After(slot::ConnectorSetNeutralFactor, unfit, 0.4));
    // The level plate is unfit as a connector only. The calls below would work on it, and the last
    // of them would delete it.
    if (unfit == level_) continue;
    EXPECT_EQ(refusal, After(slot::PlateGetIdentifier, unfit));
    EXPECT_EQ(refusal, After(slot::PlateSetIdentifier, unfit, 4));
    EXPECT_EQ(refusal, After(slot::PlateGetThickness, unfit));
    EXPECT_EQ(refusal, After(slot::PlateAddBorderFaces, unfit, Array<int>{end_}));
    EXPECT_EQ(refusal, After(slot::PlateDelete, unfit));
    EXPECT_EQ(refusal, After(slot::PlateGetFirstSideFaces, unfit, &faces));
    EXPECT_EQ(Array<int>{7}, faces);
  }
  // The frame sits on the body, whose tag went through all the refused calls, deletions included,
  // and it must still be there.
  EXPECT_EQ(ObjectTypeCoordinateSystem, part.Call(slot::GetObjectType, frame));
  EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetConnectorAxisType, joint_, ConnectorAxisType(5)));
  EXPECT_EQ(ResultTypeNotFound, After(slot::ConnectorSetIdentifier, joint_, 0));
  for (const double unfit : {-1.0, double(NAN), HUGE_VAL}) {
    EXPECT_EQ(ResultTypeFailed, After(slot::ConnectorSetBendRadius, joint_, unfit)) << unfit;
  }
  // A face that belongs to the other plate gives another code than an empty list.
  EXPECT_EQ(ResultTypeFailed, After(slot::PlateAddBorderFaces, level_, Array<int>{uprightInner_}));
  EXPECT_EQ(ResultTypeNotFound, After(slot::PlateAddBorderFaces, level_, Array<int>{}));
}
