#include "modelling/Model.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Reference.h"
#include "modelling/FaceChangeRequest.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/TrackedEntityMapping.h"
#include "relations/Relation.h"
#include "support/Interaction.h"
#include "update/TrackingManager.h"

using namespace VOVERAD019;

namespace {

// Faces of a body are changed without a face changer: the operations are made by hand.
class ModelFaceChange : public testing::Test {
 protected:
  KYMFaceChangeOperationData Moved(const Vec& translation) {
    KYMFaceChangeOperationData operation;
    operation.change = FaceTransform{kernel_.TransfCreateTranslation(translation), {}, {}};
    return operation;
  }
  int Change(const std::vector<int>& faces, KYMFaceChangeOperationData operation) {
    FaceChangeRequest request;
    request.faces = faces;
    request.changeOf.assign(faces.size(), 0);
    request.changes = {operation.GetKYMRecord()};
    for (const int face : faces) request.bodies.insert(QORBody::QORBodyOfEntity(face));
    KYMEntityTrackInfo tracking;
    return Model::FaceChange(*interaction_, request, tracking);
  }
  // How often the records for the host tell this of the entity; those of the kernel or of the toolkit.
  int CountRecords(QOR::TrackingDataType type, int entity, bool ofKernel) {
    int count = 0;
    for (const auto& data : interaction_->GetTrackingManager()->GetBrentaMapData()) {
      std::vector<int> tags;
      data->GetAllTags(tags);
      count += data->GetType() == type && data->IsDirectMap() == ofKernel && std::ranges::count(tags, entity);
    }
    return count;
  }

  // The body, and what its references name.
  std::string Describe(int body) {
    std::string text = Dump(body);
    for (const Reference* const reference :
         Reference::FindInteractionReferencesForBody(interaction_, QORBody::FromTag(body))) {
      TrackedEntityMapping mapping;
      reference->GetEntityMapping(mapping);
      const bool isLost = mapping.kind != QOR::TrackingDataType{} || reference->GetIsDangling();
      text += isLost ? "lost\n" : kernel_.EntityIsFace(reference->GetEntityTag()) ? "face\n" : "edge\n";
    }
    return text;
  }

  KernelSession session_;
  LiveInteraction interaction_{session_};
  BXUtils kernel_;
  const int block_ = MakeBlock();
  const int top_ = TopFace(block_), right_ = FaceAt(block_, {100, 30, 10});
};

TEST_F(ModelFaceChange, IsCarriedOnToReferencesAndRecords) {
  Reference* const reference = Reference::Create(interaction_, top_, nullptr);
  ASSERT_EQ(0, Change({top_}, Moved({0, 0, 5})));
  EXPECT_NEAR(150000, Volume(block_), 0.15);
  EXPECT_EQ(top_, TopFace(block_));
  EXPECT_EQ(top_, reference->GetEntityTag());
  EXPECT_FALSE(reference->GetIsDangling());
  for (const bool ofKernel : {true, false}) {
    EXPECT_EQ(1, CountRecords(QOR::TrackingDataTypeChanged, top_, ofKernel));
  }

  // Two faces can share an operation.
  ASSERT_EQ(0, Change({top_, right_}, Moved({5, 0, 5})));
  EXPECT_NEAR(105 * 60 * 30, Volume(block_), 0.15);
}

TEST_F(ModelFaceChange, LeavesNothingBehindWhenItIsRefused) {
  Reference* const reference = Reference::Create(interaction_, top_, nullptr);
  const std::string before = Dump(block_, DumpWith::Labels);
  EXPECT_NE(0, Change({top_}, Moved({0, 0, -25})));
  EXPECT_EQ(before, Dump(block_, DumpWith::Labels));
  EXPECT_EQ(top_, reference->GetEntityTag());
  EXPECT_TRUE(interaction_->GetTrackingManager()->GetBrentaMapData().empty());
}

// A boss is pushed into the plate, and its top becomes one with that of the plate, which may be named, too.
TEST_F(ModelFaceChange, CarriesRelationsOnToTheFaceThatIsLeft) {
  for (const bool isPlateNamed : {false, true}) {
    const int plate = MakePlate({.bosses = {{50, 30, 20, 20, 5}}});
    const int bossTop = TopFace(plate), top = FaceAt(plate, {5, 5, 20});
    Relation* const relation = Relation::CreateBinary(
        interaction_, QOR::RelationTypeParallel, Reference::Create(interaction_, bossTop, nullptr),
        Reference::Create(interaction_, FaceAt(plate, {5, 5, 0}), nullptr));
    if (isPlateNamed) Reference::Create(interaction_, top, nullptr);
    interaction_->PartitionSetRolling(kernel_.EntityGetPartition(plate));
    const int mark = interaction_->CreateMark();
    const auto firstFace = [&] { return relation->GetReferences().front()->GetEntityTag(); };
    const auto lastFace = [&] { return relation->GetReferences().back()->GetEntityTag(); };

    ASSERT_EQ(0, Change({bossTop}, Moved({0, 0, -5})));
    EXPECT_TRUE(firstFace() == top || lastFace() == top);
    EXPECT_FALSE(relation->GetIsDangling());
    ASSERT_TRUE(interaction_->RollToMark(mark));
    EXPECT_TRUE(firstFace() == bossTop || lastFace() == bossTop);
    EXPECT_FALSE(relation->GetIsDangling());
  }
}

// Whatever call of the kernel or the toolkit fails: the change is whole or has not been, and the next one works.
TEST_F(ModelFaceChange, IsWholeOrNotAtAll) {
  for (const bool isPlateNamed : {false, true}) {
    const auto make = [&] {
      const int plate = MakePlate({.bosses = {{50, 30, 20, 20, 5}}});
      Reference::Create(interaction_, TopFace(plate), nullptr);
      Reference::Create(interaction_, FaceAt(plate, {60, 30, 22}), nullptr);
      Reference::Create(interaction_, EdgeAt(plate, {60, 30, 25}), nullptr);
      if (isPlateNamed) Reference::Create(interaction_, FaceAt(plate, {5, 5, 20}), nullptr);
      return plate;
    };
    const KYMFaceChangeOperationData move = Moved({0, 0, -5});
    const int good = make(), goodTop = TopFace(good);
    const std::string before = Describe(good);
    const int callsBefore = CallsSoFar();
    ASSERT_EQ(0, Change({goodTop}, move));
    const int calls = CallsSoFar() - callsBefore;
    const std::string after = Describe(good);

    for (int nth = 1; nth <= calls; ++nth) {
      SCOPED_TRACE(testing::Message() << "call " << nth << " of " << calls << ", " << isPlateNamed);
      const int plate = make(), top = TopFace(plate);
      int error = 0;
      {
        const FailingCall failure(nullptr, nth, 999);
        error = Change({top}, move);
      }
      EXPECT_EQ(error ? before : after, Describe(plate));
      if (error) {
        EXPECT_EQ(0, Change({top}, move));
      }
      EXPECT_EQ(after, Describe(plate));
    }
  }
}

}  // namespace
