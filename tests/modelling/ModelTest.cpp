#include "modelling/Model.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Array.h"
#include "host/Callbacks.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "modelling/FaceChangeRequest.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/TrackedEntityMapping.h"
#include "relations/Relation.h"
#include "support/Interaction.h"
#include "update/tracking/FeatureTracking.h"
#include "update/tracking/TrackingManager.h"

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

// The side goes past a pocket, which is gone then, if the host agrees.
TEST_F(ModelFaceChange, AsksTheHostWhetherFacesMayVanish) {
  struct Host {
    int answer = 0;
    int interaction = 0;
    int vanishing = 0;
  };
  const QOR::ClashCallback answer = [](int interaction, QOR::ClashType, QOR::Array<int>&, QOR::Array<int>&,
                                       QOR::Array<int>& vanishing, void* userData,
                                       QOR::ClashCallbackBehaviour* behaviour) {
    Host& host = *static_cast<Host*>(userData);
    host.interaction = interaction;
    host.vanishing = vanishing.GetSize();
    *behaviour = QOR::ClashCallbackBehaviour(host.answer);
  };
  const struct {
    const char* what;
    int answer;
    QOR::GrowFaceType growing;
    bool isDone;
  } cases[] = {{"go on", 6, QOR::GrowFaceTypeAuto, true},
               {"stop", 5, QOR::GrowFaceTypeAuto, false},
               {"no answer that there is", 9, QOR::GrowFaceTypeAuto, true},
               {"no face may grow", 6, QOR::GrowFaceTypeFail, false}};
  for (const auto& c : cases) {
    Host host{c.answer};
    interaction_->SetClashCallback(answer, &host, "test");
    interaction_->SetGrowFaceType(c.growing);
    const int plate = MakePlate({.pockets = {{85, 20, 10, 10, 5}}});
    const std::string before = Dump(plate);
    EXPECT_EQ(c.isDone, Change({FaceAt(plate, {100, 30, 5})}, Moved({-40, 0, 0})) == 0) << c.what;
    if (c.isDone) {
      EXPECT_NEAR(72000, Volume(plate), 0.1) << c.what;
    } else {
      EXPECT_EQ(before, Dump(plate)) << c.what;
    }
    if (c.growing == QOR::GrowFaceTypeFail) continue;
    EXPECT_EQ(interaction_->GetTag(), host.interaction) << c.what;
    EXPECT_EQ(5, host.vanishing) << c.what;
  }
}

TEST_F(ModelFaceChange, TellsOfTheHolesThatItTakesAway) {
  const int plate = MakePlate({.holes = {{80, 30, 5}}}), wall = FaceAt(plate, {85, 30, 10});
  KYMHoleRecord hole{.origin = {80, 30, 20}, .axis = Dir(0, 0, -1), .under = TopFace(plate), .identifier = 7};
  hole.segments = {{KYM::HoleSegment::OpenEnd}, {KYM::HoleSegment::Straight, 20, 5}, {KYM::HoleSegment::OpenEnd}};
  KernelTags created;
  const int feature = KYMUtils::FaceMakeHole({wall}, {1}, hole, created);
  ASSERT_TRUE(KYMUtils::IsHole(QOR::kNewestVersion, feature));

  ASSERT_EQ(0, Change({FaceAt(plate, {100, 30, 10})}, Moved({-40, 0, 0})));
  const auto told = interaction_->GetTrackingManager()->GetFeatureTracking();
  ASSERT_EQ(1u, told.size());
  EXPECT_EQ(7, told[0]->identifier);
  ASSERT_EQ(1u, told[0]->events.size());
  EXPECT_EQ(QOR::FeatureTrackingEventTypeDeleted, told[0]->events[0].type);
  EXPECT_EQ(std::vector{wall}, told[0]->events[0].oldFaces);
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

// Two bosses at once. Their tops are related in the part, and where the plate is placed.
TEST_F(ModelFaceChange, CarriesRelationsOnInEachPlace) {
  Instance* const ground = Instance::Create(interaction_, QORBody::FromTag(block_), nullptr);
  for (const bool isPlateNamed : {false, true}) {
    const int plate = MakePlate({.bosses = {{25, 30, 20, 20, 5}, {75, 30, 20, 20, 5}}});
    const std::vector<int> bossTops = {FaceAt(plate, {25, 30, 25}), FaceAt(plate, {75, 30, 25})};
    const int top = FaceAt(plate, {5, 5, 20});
    Instance* const placed = Instance::Create(interaction_, QORBody::FromTag(plate), nullptr);
    if (isPlateNamed) Reference::Create(interaction_, top, nullptr);
    Reference* const bottom = Reference::Create(interaction_, FaceAt(plate, {5, 5, 0}), nullptr);
    Reference* const blockTop = Reference::Create(interaction_, top_, ground);
    for (const int bossTop : bossTops) {
      for (Reference* const other : {bottom, blockTop}) {
        Instance* const place = other == blockTop ? placed : nullptr;
        ASSERT_TRUE(Relation::CreateBinary(interaction_, QOR::RelationTypeParallel,
                                           Reference::Create(interaction_, bossTop, place), other));
      }
    }
    ASSERT_EQ(0, Change(bossTops, Moved({0, 0, -5})));
    for (Instance* const place : {static_cast<Instance*>(nullptr), placed}) {
      const Reference* const reference = interaction_->FindInReferenceMap(top, place);
      ASSERT_TRUE(reference);
      EXPECT_EQ(2u, reference->GetRelations().size());
    }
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
