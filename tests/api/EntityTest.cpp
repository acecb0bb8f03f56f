/*
 * Asks faces, edges and bodies of a small model what the host knows about them: how a solve moved
 * them, which features, handles and plates they belong to, and which faces coincide with them.
 * Each test sets up its own model, changes it through the slots and then compares lists or
 * answers. An empty or false answer can mean either that there is nothing to tell or that the
 * question was wrong, so the result code is checked where the two could be confused.
 */
#include <gtest/gtest.h>

#include "HostedEdit.h"
#include "adaptors/BentPlate.h"
#include "host/slots/Coincident.h"
#include "host/slots/Entity.h"
#include "host/slots/EntityHandle.h"
#include "host/slots/Feature.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Plate.h"
#include "host/slots/Stepping.h"

using namespace QOR;

TEST(HostedEntities, TellHowTheLastSolveMovedThem) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {0, 30, 10});
  // Left unset on purpose of the check in rise: the entry it compares with 1 has to come from the
  // call, even when that answers no.
  double transform[4][4];
  // Checks the answer and returns how far the entity has moved along z, which is in the last
  // column of the third row.
  const auto rise = [&](int entity, bool isMoved) {
    EXPECT_EQ(isMoved, part.Call(slot::SolutionGetEntityTransform, entity, transform));
    EXPECT_EQ(1, transform[0][0]);
    return transform[2][3];
  };
  EXPECT_EQ(0, rise(edit.top, false));
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "nothing was solved";

  // Switched on before the solve whose movements are asked for below.
  part.Call(slot::SetSolutionDataMode, SolutionDataModeOn);
  edit.Select(edit.top);
  ASSERT_EQ(0, edit.StageLinear());
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  const double position[] = {57, 31, 25};
  part.Call(slot::OperationStepDragLinear, position);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  EXPECT_NEAR(5, rise(edit.top, true), 1e-9);
  // False has two meanings. Before any solve the result is "not found"; here the solve is known
  // and the side simply did not move, so the result is success.
  EXPECT_EQ(0, rise(side, false));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}

TEST(HostedEntities, TellTheFeaturesAroundThem) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {0, 30, 10});
  const int options = part.Call(slot::CreateMakeFeatureOptions);
  // The feature is made from the side but rests on the top. The top must therefore name it as
  // dependent and not as its own, and the side the other way round.
  part.Call(slot::MakeFeatureOptionsSetUnders, options, Array<int>{edit.top}, Array<int>{1}, 1);
  Array<int> labels = {1};
  const int feature = part.Call(slot::MakeFeature, Array<int>{side}, labels, 1, 5, options);
  const struct {
    const char* what;
    int face;
    Array<int> own, dependent;
  } cases[] = {{"its face", side, {feature}, {}}, {"its under", edit.top, {}, {feature}}};
  for (const auto& c : cases) {
    Array<int> own, dependent;
    part.Call(slot::TopolGetFeatures, c.face, own);
    part.Call(slot::EntityGetDependentFeatures, c.face, dependent);
    EXPECT_EQ(c.own, own) << c.what;
    EXPECT_EQ(c.dependent, dependent) << c.what;
    EXPECT_FALSE(part.Call(slot::FaceIsThicknessFace, c.face) || part.Call(slot::FaceIsLayerFace, c.face));
  }
  Array<int> none;
  // A feature list for no entity is a failure, unlike the empty list of a face without features.
  part.Call(slot::TopolGetFeatures, 0, none);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(ReferenceBehaviourModelling, part.Call(slot::EntityGetBehaviour, side));
}

TEST(HostedEntities, TellWhatCoincidesWithThem) {
  HostedEdit edit(MakeGroovedBlock);
  const int left = FaceAt(edit.body, {20, 30, 20}), right = FaceAt(edit.body, {80, 30, 20});
  // Face and list are passed as pointers, so that either can be left out.
  const auto ask = [&](const int* face, Array<int>* faces) {
    return edit.part.Call(slot::EntityAskCoincidentFaces, face, 0, faces);
  };
  // Filled beforehand, to show that a successful question replaces the contents even when nothing
  // coincides.
  Array<int> found{1, 2};
  EXPECT_EQ(0, ask(&left, &found));
  EXPECT_EQ(Array<int>(), found);
  edit.part.Call(slot::MakeCoincident, Array<int>{left, right}, 0);
  // Without a list the call still returns the count.
  EXPECT_EQ(2, ask(&left, nullptr));
  EXPECT_EQ(2, ask(&right, &found));
  EXPECT_EQ((Array<int>{left, right}), found) << "with the face itself";
  const int none = 0;
  // A pointer to zero and no pointer at all are both refused, and both leave the list from the
  // last good answer as it was.
  for (const int* const missing : {&none, static_cast<const int*>(nullptr)}) {
    EXPECT_EQ(0, ask(missing, &found));
    EXPECT_NE(ResultTypeSuccess, edit.part.Result());
    EXPECT_EQ(2, found.GetSize()) << "left alone";
  }
}

TEST(HostedEntities, TellTheirHandles) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {0, 30, 10});
  // The side gets two handles and the top one, so the order in the side's list can be checked too.
  const int both = part.Call(slot::MakeEntityHandle, Array<int>{edit.top, side}, 1001, 7, 0);
  const int single = part.Call(slot::MakeEntityHandle, Array<int>{side}, 1002, 8, 0);
  const struct {
    const char* what;
    int entity;
    Array<int> handles;
    // An edge without handles is a valid question with an empty answer. A body, a handle and zero
    // are not, though they return the same count of 0.
    ResultType result;
  } cases[] = {{"top", edit.top, {both}, ResultTypeSuccess},
               {"side", side, {both, single}, ResultTypeSuccess},
               {"edge", EdgeAt(edit.body, {50, 0, 0}), {}, ResultTypeSuccess},
               {"body", edit.body, {}, ResultTypeNotFound},
               {"handle", both, {}, ResultTypeNotFound},
               {"nothing", 0, {}, ResultTypeNotFound}};
  for (const auto& c : cases) {
    Array<int> handles;
    EXPECT_EQ(c.handles.GetSize(), part.Call(slot::EntityGetEntityHandles, c.entity, 0, &handles)) << c.what;
    EXPECT_EQ(c.result, part.Result()) << c.what;
    EXPECT_EQ(c.handles, handles) << c.what;
    EXPECT_EQ(c.handles.GetSize(), part.Call(slot::EntityGetEntityHandles, c.entity, 0, nullptr)) << c.what;
  }

  Array<int> entities;
  EXPECT_EQ(2, part.Call(slot::EntityHandleGetEntities, both, 0, entities));
  // The same list is used again without being emptied, because this call appends: two entities and
  // then one make three.
  EXPECT_EQ(1, part.Call(slot::EntityHandleGetEntities, single, 0, entities));
  EXPECT_EQ((Array<int>{edit.top, side, side}), entities) << "one after the other";
  part.Call(slot::DeleteEntityHandle, single, 0);
  // A deleted handle, a face and zero all count as having no entities and no type, without an
  // error and without touching the list.
  for (const int other : {single, side, 0}) {
    EXPECT_EQ(0, part.Call(slot::EntityHandleGetEntities, other, 0, entities));
    EXPECT_EQ(0, part.Call(slot::EntityHandleGetType, other, 0));
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << "it just has none";
  }
  EXPECT_EQ(3, entities.GetSize());
}

TEST(HostedEntities, TellTheirPlates) {
  // Joins the two helpers in one object, so that the bent plate is made within a running host and
  // Check can reach the members of both.
  struct : Hosted, BentPlate {
    void Check() {
      // The face of the bend belongs to neither plate, which is a successful answer of 0. Zero and
      // a body also give 0, and only the result tells them apart.
      const struct {
        int face, plate;
        ResultType result;
      } cases[] = {{levelInner_, level_, ResultTypeSuccess},
                   {uprightOuter_, upright_, ResultTypeSuccess},
                   {innerBend_, 0, ResultTypeSuccess},
                   {0, 0, ResultTypeNotFound},
                   {body_, 0, ResultTypeFailed}};
      for (const auto& c : cases) {
        EXPECT_EQ(c.plate, part.Call(slot::FaceGetPlate, c.face));
        EXPECT_EQ(c.result, part.Result());
      }
    }
  } bend;
  bend.Check();
}
