/*
 * Checks that the label of a chamfer outlives what happens to its face: the manager remembers it,
 * sets it again where it is gone, and carries its records along when tracking reports faces as
 * replaced. The fixture first labels the face and then has the manager store it, since the record
 * is taken from the label. Tell plays the part of an operation and reports which faces came out of
 * which.
 */
#include "features/chamfers/ChamferLabelManager.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "features/chamfers/KYMChamferStructs.h"
#include "support/Interaction.h"
#include "support/KernelTest.h"
#include "update/tracking/TrackingManager.h"

using namespace VOVERAD019;

namespace {

// A block whose chamfer between top and right bears its label.
class ChamferLabels : public KernelTest {
 protected:
  ChamferLabels() {
    ChamferDataUnit chamfer;
    chamfer.chamferEntity = face_;
    chamfer.unders = {{top_}, {right_}};
    chamfer.chamferType = QOR::ChamferTypeEdgeOffset;
    chamfer.params = {5, 5};
    KYMChamferStruct label(chamfer.GetKYMChamferData());
    KYMUtils::SetChamfer(QOR::kNewestVersion, face_, label.GetRecord());
    // Top bears no label, so of these two only the chamfer is remembered.
    labels_.StoreChamferLabels({top_, face_});
  }
  void Tell(const std::vector<int>& oldFaces, const std::vector<int>& newFaces) {
    TrackingManager& tracking = *interaction_->GetTrackingManager();
    tracking.ClearData();
    TrackingData* const data = TrackingData::CreateBrentaMapData(tracking, QOR::TrackingDataTypeReplaced);
    for (const int face : oldFaces) data->AddOldTag(face);
    for (const int face : newFaces) data->AddNewTag(face);
    labels_.ProcessTrackingData(tracking);
  }
  std::vector<int> LabelledFaces() const {
    std::vector<int> faces;
    for (const auto& [face, chamfer] : labels_.GetLabelledChamfers()) faces.push_back(face);
    return faces;
  }

  LiveInteraction interaction_{session};
  const int block_ = MakeChamferBlock(5);
  const int top_ = TopFace(block_), right_ = FaceAt(block_, {100, 30, 5}), face_ = FaceAt(block_, {97.5, 30, 17.5});
  ChamferLabelManager labels_{*interaction_};
};

TEST_F(ChamferLabels, ComeBackWhereTheToolkitForgetsThem) {
  const auto isLabelled = [&] { return KYMUtils::IdentifyChamfers(QOR::kNewestVersion, face_); };
  EXPECT_EQ(std::vector{face_}, LabelledFaces());
  EXPECT_TRUE(labels_.GetChamfersToRelabel().empty());
  // The manager is not told of this, so it still has the record from which to restore the label.
  KYMUtils::UnsetChamfers(QOR::kNewestVersion, {face_});
  ASSERT_FALSE(isLabelled());
  labels_.UpdateChamferLabels(*interaction_->GetTrackingManager());
  EXPECT_TRUE(isLabelled());
}

TEST_F(ChamferLabels, FollowTheirFaces) {
  // Tags of no face built here: following them takes numbers only, no geometry.
  const int a = 900001, b = 900002, c = 900003;
  Tell({face_}, {a, b});  // a split
  EXPECT_EQ((std::vector{face_, a, b}), LabelledFaces());
  Tell({a, b}, {c});  // together again
  EXPECT_EQ((std::vector{face_, b, c}), LabelledFaces());

  Tell({top_}, {a});  // on which they rest
  for (const auto& [face, chamfer] : labels_.GetLabelledChamfers()) {
    // The replaced face stays and the new one joins it on the same side; the other side is
    // untouched.
    EXPECT_EQ((ChamferDataUnit::Unders{{top_, a}, {right_}}), chamfer.unders) << face;
  }
}

}  // namespace
