#include <gtest/gtest.h>

#include "HostedEdit.h"
#include "host/slots/Entity.h"
#include "host/slots/Feature.h"
#include "host/slots/Operation.h"
#include "host/slots/Options.h"
#include "host/slots/Stepping.h"

using namespace QOR;

TEST(HostedEntities, TellHowTheLastSolveMovedThem) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {0, 30, 10});
  double transform[4][4];
  const auto rise = [&](int entity, bool isMoved) {
    EXPECT_EQ(isMoved, part.Call(slot::SolutionGetEntityTransform, entity, transform));
    EXPECT_EQ(1, transform[0][0]);
    return transform[2][3];
  };
  EXPECT_EQ(0, rise(edit.top, false));
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "nothing was solved";

  part.Call(slot::SetSolutionDataMode, SolutionDataModeOn);
  edit.Select(edit.top);
  ASSERT_EQ(0, edit.StageLinear());
  part.Call(slot::OperationConfigure);
  part.Call(slot::OperationStart);
  const double position[] = {57, 31, 25};
  part.Call(slot::OperationStepDragLinear, position);
  EXPECT_EQ(UpdateStatusModelChanged, part.Call(slot::OperationUpdate));
  EXPECT_NEAR(5, rise(edit.top, true), 1e-9);
  EXPECT_EQ(0, rise(side, false));
  EXPECT_EQ(ResultTypeSuccess, part.Result());
}

TEST(HostedEntities, TellTheFeaturesAroundThem) {
  HostedEdit edit;
  InteractionHandle& part = edit.part;
  const int side = FaceAt(edit.body, {0, 30, 10});
  const int options = part.Call(slot::CreateMakeFeatureOptions);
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
  part.Call(slot::TopolGetFeatures, 0, none);
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(ReferenceBehaviourModelling, part.Call(slot::EntityGetBehaviour, side));
}
