#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/FaceReferences.h"
#include "host/Features.h"
#include "host/slots/Feature.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Tracking.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"

using namespace QOR;
using VOVERAD019::KYMUtils;

TEST(DeletedFeatures, LeaveTheirFaces) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock(), top = TopFace(block);
  auto* const interaction = VOVERAD019::TagManager::FindInteractionFromTag(part.Tag());
  const int feature = KYMUtils::MakeFeature(
      *interaction->GetFeatureMultipleBodyParameters(top),
      {.topols = {top}, .labels = {1}, .canonicalTopols = 1, .type = KYM::FeatureType::Complex, .identifier = 5});
  ASSERT_NE(0, feature);

  const int mark = part.Call(slot::CreateMark);
  part.TrackNextCalls(true);
  part.Call(slot::DeleteFeature, feature, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_FALSE(KYMUtils::IsFeature(kNewestVersion, feature));
  EXPECT_EQ(top, TopFace(block));
  part.KeepTrackingData(true);
  Array<FeatureTracking> tracked;
  ASSERT_EQ(1, part.Call(slot::GetFeatureTracking, tracked));
  EXPECT_EQ(FeatureTrackingEventTypeDelabelled, tracked[0].events[0].type);
  EXPECT_EQ(Array<int>{top}, tracked[0].events[0].oldFaces);
  part.KeepTrackingData(false);

  part.Call(slot::DeleteFeature, feature, false);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "it is gone";
  part.Call(slot::RollToMark, mark);
  EXPECT_TRUE(KYMUtils::IsFeature(kNewestVersion, feature));
}

TEST(FaceReferences, GoWithThoseOfTheOutline) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int block = MakeBlock();
  const int instance = part.Call(slot::CreateInstance, block, Double4x4());
  part.Call(slot::CreateReference, TopFace(block), instance);
  part.Call(slot::CreateReference, EdgeAt(block, {50, 0, 20}), 0);
  part.Call(slot::CreateReference, VertexAt(block, {0, 0, 20}), instance);
  const int kept = part.Call(slot::CreateReference, EdgeAt(block, {50, 0, 0}), instance);
  VOVERAD019::DestroyReferencesOfFaces(VOVERAD019::TagManager::FindInteractionFromTag(part.Tag()), {TopFace(block)});
  Array<int> references;
  part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references);
  EXPECT_EQ(Array<int>{kept}, references);
}
