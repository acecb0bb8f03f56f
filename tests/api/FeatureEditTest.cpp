/*
 * Makes features on simple bodies and checks what the host slots do with them: editing, finding
 * cycles, changing unders, removing and restoring topologies, and working out where rigid ones
 * stand. Most tests build features directly through KYMUtils and then call a slot, reading the
 * outcome from the result that the part holds after the call. A feature owns some faces and rests
 * on others, its unders; when two features own each other's unders they form a cycle, which
 * several tests rely on.
 */
#include <gtest/gtest.h>

#include "Hosted.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/FeatureProcedureRecreateCallbackInformation.h"
#include "host/slots/Body.h"
#include "host/slots/Feature.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/QueryFeatures.h"
#include "host/slots/Reference.h"
#include "interaction/TagManager.h"
#include "modelling/FeatureHosts.h"

using namespace QOR;
using namespace VOVERAD019;

// Gives each test its own host and block. The members depend on their order: body_ wraps block_,
// and the faces are looked up on it, so block_ has to be initialised before them.
class ProceduralFeatures : public testing::Test {
 protected:
  // Makes a feature of one or two faces on a single under; a secondFace of 0 means there is none.
  // The faces get labels 1 and 2, and all of them count as canonical, so a call with two faces
  // passes {1, 2} and a count of 2. The identifier is raised before use, giving 1, 2, 3 within a
  // test.
  int MakeFeature(int type, int face, int under, int secondFace = 0) {
    std::vector<int> faces = {face}, labels = {1};
    if (secondFace) faces.push_back(secondFace), labels.push_back(2);
    return KYMUtils::MakeFeature(body_, {.topols = faces,
                                         .labels = labels,
                                         .canonicalTopols = static_cast<int>(faces.size()),
                                         .unders = {under},
                                         .underLabels = {1},
                                         .canonicalUnders = 1,
                                         .variationalLabels = {1},
                                         .variationalRoles = {KYM::Role::NotVariational},
                                         .type = type,
                                         .identifier = ++identifier_});
  }

  Hosted hosted_;
  const int block_ = MakeBlock();
  const int top_ = TopFace(block_), bottom_ = FaceAt(block_, {50, 30, 0});
  const int left_ = FaceAt(block_, {0, 30, 10}), right_ = FaceAt(block_, {100, 30, 10});

 private:
  FeatureMultipleBodyParameters body_{{QORBody::FromTag(block_)}, kNewestVersion, 0, false, true};
  int identifier_ = 0;
};

TEST_F(ProceduralFeatures, AreEditedOnlyWhereTheyCanBeMadeAnew) {
  // The top rests on the right face here, and the next call rests the right face on the top. The
  // cycle closes with that second feature, whose tag is not needed.
  const int inCycle = MakeFeature(KYM::FeatureType::Complex, top_, right_);
  MakeFeature(KYM::FeatureType::Complex, right_, top_);
  // The plain and the rigid feature also rest on each other's faces, left on bottom and bottom on
  // left, yet the rigid one is expected to fail for want of a callback and not as a cycle.
  const struct {
    const char* what;
    int feature;
    ResultType result;
  } cases[] = {
      {"a face", top_, ResultTypeNotFound},
      {"nothing", 0, ResultTypeNotFound},
      {"a plain feature", MakeFeature(KYM::FeatureType::Plain, left_, bottom_), ResultTypeNotFound},
      {"without a callback", MakeFeature(KYM::FeatureType::Rigid, bottom_, left_), ResultTypeFailed},
      {"in a cycle", inCycle, ResultTypeRecreateCycle},
  };
  for (const auto& c : cases) {
    hosted_.part.Call(slot::EditProceduralFeature, c.feature);
    EXPECT_EQ(c.result, hosted_.part.Result()) << c.what;
  }
}

// A host that takes its pocket out and cannot bring it back.
TEST(ProceduralFeaturesOfHosts, AreNotLost) {
  struct Refusing {
    // Status 1 is taken as a failure by the edit below, which is what makes the host's second step
    // go wrong after its first has succeeded.
    static FeatureProcedureCallbackStatus Recreate(int, int, int, int, int) {
      return FeatureProcedureCallbackStatus(1);
    }
  };
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  // The pocket is 20 by 20 around 70, 30 and 10 deep in a plate whose top is at z = 20. Its floor
  // is therefore at z = 10, and its walls are at x = 60 and 80 and y = 20 and 40, picked halfway
  // up at z = 15.
  const int plate = MakePlate({.pockets = {{70, 30, 20, 20, 10}}});
  const int feature = MakeFeature(plate, KYM::FeatureType::Complex,
                                  {{70, 30, 10}, {60, 30, 15}, {80, 30, 15}, {70, 20, 15}, {70, 40, 15}}, {{5, 5, 20}});
  // Refers to the under of the pocket. It must lead to the same face after the failed edit, so
  // restoring the shape alone would not be enough.
  const int top = part.Call(slot::CreateReference, FaceAt(plate, {5, 5, 20}), 0);
  // Includes the labels, so the comparison after the edit covers the feature's labelling as well
  // as the body.
  const std::string before = Dump(plate, DumpWith::Labels);
  // The counter is static and would otherwise carry over counts from earlier use.
  PocketHost::removed = 0;
  part.Call(slot::SetComplexProceduralFeatureCallbacks, PocketHost::Remove, Refusing::Recreate, nullptr, nullptr);
  part.Call(slot::EditProceduralFeature, feature);
  EXPECT_EQ(ResultTypeFeatureCallbackFailed, part.Result());
  // The pocket really was taken out once, so the equal dumps that follow mean that it was put back
  // and not that nothing happened.
  EXPECT_EQ(1, PocketHost::removed);
  EXPECT_EQ(before, Dump(plate, DumpWith::Labels));
  EXPECT_EQ(FaceAt(plate, {5, 5, 20}), part.Call(slot::ReferenceGetEntity, top));
}

TEST_F(ProceduralFeatures, ThatDependOnEachOtherAreFoundInTheirBody) {
  Array<int> features;
  Array<Array<int>> topologies;
  // Top rests on right and left rests on top. This is a chain with no way back, so the search
  // answers false but still succeeds.
  const int onRight = MakeFeature(KYM::FeatureType::Complex, top_, right_);
  MakeFeature(KYM::FeatureType::Complex, left_, top_);
  EXPECT_FALSE(hosted_.part.Call(slot::BodyFindFeatures, block_, features, topologies));
  EXPECT_EQ(ResultTypeSuccess, hosted_.part.Result());

  // Right now rests on top, which closes the cycle with onRight.
  const int onTop = MakeFeature(KYM::FeatureType::Complex, right_, top_);
  EXPECT_TRUE(hosted_.part.Call(slot::BodyFindFeatures, block_, features, topologies));
  // The feature on the left face depends on the cycle without being part of it, so it is not
  // listed. Each of the two found is paired with the face it rests on: onRight with right_, onTop
  // with top_.
  EXPECT_EQ((Array<int>{onRight, onTop}), features);
  EXPECT_EQ((Array<Array<int>>{{right_}, {top_}}), topologies);
}

TEST_F(ProceduralFeatures, RestOnOneFaceAndKeepWhatTheHostSays) {
  InteractionHandle& part = hosted_.part;
  const int feature = MakeFeature(KYM::FeatureType::Rigid, left_, top_);
  // Uses new options for each attempt, so faces added or deleted in a refused one do not reach the
  // next. Each added face gets label 1, which keeps the number of labels equal to the number of
  // faces.
  const auto rest = [&](const Array<int>& added, const Array<int>& deleted) {
    const int options = part.Call(slot::CreateFeatureSetUndersOptions);
    Array<int> labels;
    for (int i = 0; i < added.GetSize(); ++i) labels.Add(1);
    part.Call(slot::FeatureSetUndersOptionsSetNewUnders, options, added, labels);
    part.Call(slot::FeatureSetUndersOptionsSetDeleteUnders, options, deleted);
    part.Call(slot::FeatureSetUnders, feature, 1, options);
    return part.Result();
  };
  // A rigid feature must end with exactly one under, counted after both lists are applied: 1 + 1 -
  // 0 = 2 is refused, 1 + 2 - 1 = 2 is refused, and 1 + 1 - 1 = 1 is accepted.
  EXPECT_EQ(ResultTypeNotFound, rest({bottom_}, {})) << "it would rest on two";
  EXPECT_EQ(ResultTypeNotFound, rest({bottom_, right_}, {top_}));
  EXPECT_EQ(ResultTypeSuccess, rest({bottom_}, {top_}));
  Array<int> unders, labels;
  part.Call(slot::FeatureGetUnders, feature, unders, labels);
  EXPECT_EQ(Array<int>{bottom_}, unders);
  part.Call(slot::FeatureSetUnders, feature, 1, 0);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "no options";

  part.Call(slot::FeatureSetFeaturePropertiesValue, feature, 12);
  part.Call(slot::FeatureSetPropertiesFlag, feature, true);
  EXPECT_EQ(12, part.Call(slot::FeatureGetFeaturePropertiesValue, feature));
  EXPECT_TRUE(part.Call(slot::FeatureIsPropertiesFlagSet, feature));
  part.Call(slot::FeatureSetIdentifier, feature, 77);
  EXPECT_EQ(77, part.Call(slot::FeatureGetIdentifier, feature));
  part.Call(slot::FeatureSetDormant, feature, true);
  EXPECT_TRUE(part.Call(slot::FeatureIsDormant, feature));
  part.Call(slot::FeatureDelete, feature);
  // The tag of a deleted feature may still be asked about. The answers are empty, and the result
  // tells that the call failed.
  EXPECT_EQ(FeatureTypeNone, part.Call(slot::FeatureGetType, feature));
  EXPECT_EQ(ResultTypeFailed, part.Result());
  EXPECT_EQ(0, part.Call(slot::FeatureGetLabelledTopols, feature, nullptr, nullptr, nullptr));
  EXPECT_EQ(ResultTypeFailed, part.Result());
}

TEST_F(ProceduralFeatures, TakeTopologiesBack) {
  InteractionHandle& part = hosted_.part;
  // Both types must behave alike. The feature is deleted at the end of each round, which frees the
  // faces for the next.
  for (const int type : {KYM::FeatureType::Rigid, KYM::FeatureType::Complex}) {
    const int feature = MakeFeature(type, left_, top_, right_);
    const auto topologies = [&] {
      Array<int> found, labels;
      part.Call(slot::FeatureGetTopols, feature, found, labels);
      return found;
    };
    part.Call(slot::FeatureRemoveTopols, feature, Array<int>{left_}, part.Call(slot::CreateFeatureRemoveTopolsOptions));
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    // Removing a face takes it out of the feature only; the other stays, and the feature remains
    // usable for the restore below.
    EXPECT_EQ(Array<int>{right_}, topologies());
    const int options = part.Call(slot::CreateFeatureRestoreTopolsOptions);
    // Two labels for one face are refused as a whole. The retry with one label then succeeds, so
    // the refusal has left the feature fit for another try.
    Array<int> labels = {1, 1};
    part.Call(slot::FeatureRestoreTopols, feature, Array<int>{left_}, labels, options);
    EXPECT_EQ(ResultTypeNotFound, part.Result()) << "more labels than faces";
    labels = {1};
    part.Call(slot::FeatureRestoreTopols, feature, Array<int>{left_}, labels, options);
    EXPECT_EQ(ResultTypeSuccess, part.Result());
    EXPECT_EQ(2, topologies().GetSize());
    part.Call(slot::FeatureDelete, feature);
  }
}

TEST_F(ProceduralFeatures, AreMadeOfFacesThatGiveUpTheirReferences) {
  InteractionHandle& part = hosted_.part;
  for (const int face : {left_, right_, top_}) part.Call(slot::CreateReference, face, 0);
  const int options = part.Call(slot::CreateMakeFeatureOptions);
  part.Call(slot::MakeFeatureOptionsSetUnders, options, Array<int>{top_}, Array<int>{1}, 1);
  // Only label 2 is named, so the right face becomes variational while the left one, with label 1,
  // does not.
  part.Call(slot::MakeFeatureOptionsSetVariationalLabels, options, Array<int>{2},
            Array<FeatureLabelVariationalType>{FeatureLabelVariationalTypeRemainVariational});
  Array<int> labels = {1, 2};
  // No type was set in the options, and the feature comes out complex. The 2 counts the canonical
  // faces, and 5 is the identifier read back below.
  const int feature = part.Call(slot::MakeFeature, Array<int>{left_, right_}, labels, 2, 5, options);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  EXPECT_EQ(FeatureTypeComplex, part.Call(slot::FeatureGetType, feature));
  EXPECT_EQ(5, part.Call(slot::FeatureGetIdentifier, feature));
  EXPECT_FALSE(part.Call(slot::FeatureGetVariationalTypeOfTopol, feature, left_));
  EXPECT_TRUE(part.Call(slot::FeatureGetVariationalTypeOfTopol, feature, right_));
  Array<int> references, bodies;
  // Three references were created, one for each face, and two are left once the feature has been
  // made.
  EXPECT_EQ(2, part.Call(slot::GetObjectsOfType, ObjectTypeReference, &references));
  EXPECT_EQ(1, part.Call(slot::FeatureGetBodies, feature, 0, &bodies));
  EXPECT_EQ(Array<int>{block_}, bodies);
  part.Call(slot::FeatureDelete, feature);
  EXPECT_EQ(0, part.Call(slot::FeatureGetBodies, feature, 0, &bodies));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "it is gone";

  EXPECT_EQ(0, part.Call(slot::MakeFeature, Array<int>{left_}, labels, 1, 6, 0));
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "no options";
}

TEST_F(ProceduralFeatures, TellHowTheyHaveMoved) {
  InteractionHandle& part = hosted_.part;
  auto* const told =
      FeatureProcedureRecreateCallbackInformation::Create(TagManager::FindInteractionFromTag(part.Tag()));
  // Feature 7 gets a shift of 3 along x with unrotated axes, so entry [0][3] of its matrix is 3.
  told->SetFeatureTagToXformMap({{7, Xform({3, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1})}});
  // Checks whether the slot knows the feature and returns the x shift, which is 0 for a feature
  // that is not in the map.
  const auto shiftOf = [&](int feature, bool isKnown) {
    Double4x4 transform;
    EXPECT_EQ(isKnown,
              part.Call(slot::FeatureProcedureRecreateCallbackInformationGetXform, told->GetTag(), feature, transform));
    return transform.m[0][3];
  };
  EXPECT_EQ(3, shiftOf(7, true));
  EXPECT_EQ(0, shiftOf(8, false));
  // Set while the map holds feature 7. The object itself is older than the mark, so rolling back
  // keeps it and undoes just the exchange of its map.
  const int mark = part.Call(slot::CreateMark);
  told->SetFeatureTagToXformMap({{8, Xform()}});
  // Confirms that the new map replaced the old one instead of adding to it; otherwise finding 7
  // after the roll would prove nothing.
  shiftOf(7, false);
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(3, shiftOf(7, true));
}

TEST_F(ProceduralFeatures, AreCheckedBeforeTheyAreMade) {
  InteractionHandle& part = hosted_.part;
  // Occupies the left face. The cases that use left_, once as a face and once as an under, run
  // into this feature.
  const int feature = MakeFeature(KYM::FeatureType::Complex, left_, bottom_);
  const int elsewhere = MakeBlock();
  // The same right face can serve in case after case because the query makes nothing.
  const struct {
    const char* what;
    FeatureType type;
    Array<int> faces, labels, unders;
    ResultType result;
  } cases[] = {
      {"complex", FeatureTypeComplex, {right_}, {1}, {top_}, ResultTypeSuccess},
      {"complex without faces", FeatureTypeComplex, {}, {}, {top_}, ResultTypeFailed},
      {"a face without a label", FeatureTypeComplex, {right_}, {}, {top_}, ResultTypeNotFound},
      {"a face of another feature", FeatureTypeComplex, {left_}, {1}, {top_}, ResultTypeComplexFeatureInTheWay},
      {"rigid", FeatureTypeRigid, {right_}, {1}, {top_}, ResultTypeSuccess},
      {"rigid on two unders", FeatureTypeRigid, {right_}, {1}, {top_, bottom_}, ResultTypeNotFound},
      {"rigid on a face of a complex one", FeatureTypeRigid, {right_}, {1}, {left_}, ResultTypeComplexFeatureInTheWay},
      {"rigid on two bodies", FeatureTypeRigid, {TopFace(elsewhere)}, {1}, {top_}, ResultTypeSeveralParts},
  };
  for (const auto& c : cases) {
    const int options = part.Call(slot::CreateMakeFeatureOptions);
    part.Call(slot::MakeFeatureOptionsSetType, options, c.type);
    // Gives as many labels as there are unders, so that the case with two unders is refused for
    // their number and not for a missing label.
    const Array<int> labels = c.unders.GetSize() == 2 ? Array<int>{1, 2} : Array<int>{1};
    part.Call(slot::MakeFeatureOptionsSetUnders, options, c.unders, labels, 1);
    part.Call(slot::QueryMakeFeatureDataIsValid, c.faces, c.labels, options);
    EXPECT_EQ(c.result, part.Result()) << c.what;
  }
  const auto check = [&](const Array<int>& features) {
    part.Call(slot::QueryFeatureListIsValid, features, 0);
    return part.Result();
  };
  EXPECT_EQ(ResultTypeSuccess, check({feature}));
  // A list may not name a feature twice, and a tag that belongs to a face is refused in the same
  // way.
  EXPECT_EQ(ResultTypeNotFound, check({feature, feature}));
  EXPECT_EQ(ResultTypeNotFound, check({left_}));
}

// By the vertices that they share with their under, or by the middle of what stands upright on it.
TEST_F(ProceduralFeatures, ThatAreRigidTellWhereTheyStand) {
  // The hole goes through at 30, 30 with radius 5. The boss stands at 70, 40 with radius 10 and
  // reaches from z = 20 to z = 30.
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 40, 10, 10}}});
  // The plate needs parameters of its own, since those of the fixture are bound to the block.
  FeatureMultipleBodyParameters ofPlate{{QORBody::FromTag(plate)}, kNewestVersion, 0, false, true};
  const auto makeOnPlate = [&](const Vec3& face, int identifier) {
    return KYMUtils::MakeFeature(ofPlate, {.topols = {FaceAt(plate, face)},
                                           .labels = {1},
                                           .canonicalTopols = 1,
                                           .unders = {FaceAt(plate, {5, 5, 20})},
                                           .underLabels = {1},
                                           .canonicalUnders = 1,
                                           .type = KYM::FeatureType::Rigid,
                                           .identifier = identifier});
  };
  // The left side shares the vertices 0, 0, 0 and 0, 60, 0 with the bottom, whose middle is 0, 30,
  // 0. The boss and the hole answer with their centres at the height of the under, z = 20, even
  // for the boss's top face, which lies at z = 30 and does not touch it.
  const struct {
    const char* what;
    int feature;
    ResultType result;
    Vec3 place;
  } cases[] = {
      {"a side", MakeFeature(KYM::FeatureType::Rigid, left_, bottom_), ResultTypeSuccess, {0, 30, 0}},
      {"a round boss", makeOnPlate({80, 40, 25}, 1), ResultTypeSuccess, {70, 40, 20}},
      {"a hole", makeOnPlate({35, 30, 10}, 2), ResultTypeSuccess, {30, 30, 20}},
      {"above the under", makeOnPlate({70, 40, 30}, 3), ResultTypeSuccess, {70, 40, 20}},
      {"not rigid", MakeFeature(KYM::FeatureType::Plain, right_, bottom_), ResultTypeNotFound, {7, 7, 7}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // Starts from values that no successful case expects, so the last case can show that a refused
    // call leaves the position alone.
    double position[] = {7, 7, 7};
    hosted_.part.Call(slot::FeatureComputeRigidPosition, c.feature, position);
    EXPECT_EQ(c.result, hosted_.part.Result());
    EXPECT_NEAR(0, Length(Vec3{position[0], position[1], position[2]} - c.place), 1e-8);
  }
}
