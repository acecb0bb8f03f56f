/*
 * Deletes features and faces through the host's slots and checks what remains: the faces
 * themselves, the tracking events and the references. Each test builds its own Hosted and works
 * through its InteractionHandle. Some answers come from the slots and others from KYMUtils, the
 * kernel or the Interaction behind the handle's tag, so both the session and the model are looked
 * at.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/FaceReferences.h"
#include "host/Features.h"
#include "host/slots/Debug.h"
#include "host/slots/DeleteFaces.h"
#include "host/slots/Feature.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Part.h"
#include "host/slots/Tracking.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"
#include "support/KernelAsk.h"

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

  // Set after the feature is made and before it is deleted, so that rolling back to it at the end
  // has to restore the feature.
  const int mark = part.Call(slot::CreateMark);
  // Tracking goes on before the deletion, whose events are read further down.
  part.TrackNextCalls(true);
  part.Call(slot::DeleteFeature, feature, false);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_FALSE(KYMUtils::IsFeature(kNewestVersion, feature));
  EXPECT_EQ(top, TopFace(block));
  part.KeepTrackingData(true);
  Array<FeatureTracking> tracked;
  ASSERT_EQ(1, part.Call(slot::GetFeatureTracking, tracked));
  EXPECT_EQ(FeatureTrackingEventTypeDelabelled, tracked[0].events[0].type);
  // The event names the face that lost its label, which is the top that still stands in the block.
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
  // This edge and the corner below both lie at z = 20, on the outline of the top. One reference
  // has no instance and the others have one, so both sorts must go.
  part.Call(slot::CreateReference, EdgeAt(block, {50, 0, 20}), 0);
  part.Call(slot::CreateReference, VertexAt(block, {0, 0, 20}), instance);
  // At z = 0 the edge bounds the bottom and does not touch the top, so its reference has to stay.
  const int kept = part.Call(slot::CreateReference, EdgeAt(block, {50, 0, 0}), instance);
  VOVERAD019::DestroyReferencesOfFaces(VOVERAD019::TagManager::FindInteractionFromTag(part.Tag()), {TopFace(block)});
  Array<int> references;
  part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references);
  EXPECT_EQ(Array<int>{kept}, references);
}

// Faces and edges that grow into a gap may be cut back, or merge and part again.
TEST(FaceReferences, StayAloneInTheirGroupsWhereGapsAreClosed) {
  const struct {
    const char* what;
    Vec3 faces[2];
  } cases[] = {
      {"an edge ends as it was", {{5, 0, 15}, {50, 0, 5}}},
      {"a face leaves two others its place", {{50, 0, 15}, {50, 60, 15}}},
      {"two faces merge and part", {{95, 30, 5}, {5, 60, 15}}},
  };
  for (const auto& c : cases) {
    Hosted hosted;
    InteractionHandle& part = hosted.part;
    const int block = MakeProfile({{0, 10}, {10, 0}, {90, 0}, {100, 10}, {100, 20}, {0, 20}});
    VOVERAD019::BXUtils kernel;
    // The planes split the walls at x = 10, x = 90 and z = 10. The place (5, 0, 15), for example,
    // then picks just the upper left piece of the wall at y = 0.
    for (const int plane : {kernel.PlaneCreate({10, 0, 0}, VOVERAD019::GetXAxisDir()),
                            kernel.PlaneCreate({90, 0, 0}, VOVERAD019::GetXAxisDir()),
                            kernel.PlaneCreate({0, 0, 10}, VOVERAD019::GetZAxisDir())}) {
      ASSERT_TRUE(VOVERAD019::QORBody::FromTag(block).ImprintPlane(plane));
    }
    // Every face, edge and vertex gets a reference before the deletion, so whatever the closing of
    // the gap cuts, merges or parts has one attached.
    for (const auto& entities : {FacesIn(block), EdgesIn(block), VerticesIn(block)}) {
      for (const int entity : entities) part.Call(slot::CreateReference, entity, 0);
    }
    const Array<int> faces = {FaceAt(block, c.faces[0]), FaceAt(block, c.faces[1])};
    part.Call(slot::DeleteFaces, faces, part.Call(slot::CreateDeleteFacesOptions));
    EXPECT_EQ(ResultTypeSuccess, part.Result()) << c.what;
    EXPECT_TRUE(part.Call(slot::DebugCheckValidity, part.Tag(), nullptr, nullptr)) << c.what;
  }
}
