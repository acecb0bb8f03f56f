/*
 * Tests a search for geometric relations that starts from selected faces. A test builds a small
 * body, selects references to its faces and sets a level for the relation types it wants. It then
 * runs the search through the interaction and reads the result from the finder as sets of face
 * tags per level. Selection, options and found relations stay in the interaction, so a second
 * search in a test starts from what the first one left, unless the finder is cleared in between.
 */
#include "relations/RelationFinder.h"

#include <gtest/gtest.h>

#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinderInputData.h"
#include "support/Interaction.h"
#include "support/Turned.h"

using namespace VOVERAD019;

namespace {

// Searches a body from selected faces.
class FindingRelations : public testing::Test {
 protected:
  using FaceSet = std::set<int>;

  void Select(int face) {
    interaction_->GetSelectionManager().AddSelectedReference(Reference::Create(interaction_, face, nullptr));
  }
  // Between all kinds of geometry.
  void LookFor(QOR::FindRelationType type, int level) {
    // One counter covers the whole square of geometry types: the quotient is the first type and
    // the remainder the second, so a pair is set in both orders.
    for (int i = 0; i < QOR::FindGeometryTypeMax * QOR::FindGeometryTypeMax; ++i) {
      interaction_->GetGeometricFindOptions()->SetRelationGeometryOption(
          type, QOR::FindGeometryType(i / QOR::FindGeometryTypeMax),
          QOR::FindGeometryType(i % QOR::FindGeometryTypeMax), level);
    }
  }
  // The inputs are made afresh for each search from the interaction alone, so nothing is carried
  // over in them.
  QOR::ResultType Find() {
    RelationFinderInputData vary(interaction_), environment(interaction_);
    return interaction_->RunRelationFinder(vary, environment);
  }
  // What is joined at each level.
  std::map<int, std::set<FaceSet>> GetFound() {
    // Sets forget order and repeats. Two relations on the same faces at one level become one entry
    // here, so a test that cares about their number has to ask the interaction as well.
    std::map<int, std::set<FaceSet>> found;
    for (const auto& [relation, level] : finder_.GetFoundRelations()) {
      FaceSet faces;
      for (const ReferenceBase* const reference : relation->GetReferences()) faces.insert(reference->GetEntityTag());
      found[level].insert(faces);
    }
    return found;
  }

  const LiveInteraction interaction_;
  // Bound to something inside interaction_, so it has to be declared after it.
  RelationFinder& finder_ = interaction_->GetRelationFinder();
};

using Found = std::map<int, std::set<std::set<int>>>;

}  // namespace

TEST_F(FindingRelations, KeepsOneRelationBetweenCoplanarFaces) {
  const int block = MakeGroovedBlock();
  // Both points are at height 20 on either side of the groove, so the two faces share a plane
  // without being one face.
  const int left = FaceAt(block, {20, 30, 20}), right = FaceAt(block, {80, 30, 20});
  Select(left);
  EXPECT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_TRUE(interaction_->GetRelations().empty()) << "nothing is wanted";

  LookFor(QOR::FindRelationTypeCoPlanar, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ((Found{{1, {{left, right}}}}), GetFound());
  Relation* const relation = interaction_->GetRelations().front();
  EXPECT_EQ(QOR::RelationTypeCoPlanar, relation->GetRelationType());

  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  // Pointers are compared, so a second relation that says the same would fail here too.
  EXPECT_EQ(std::vector<Relation*>{relation}, std::vector<Relation*>(interaction_->GetRelations()))
      << "it is found again";
  EXPECT_TRUE(finder_.IsFoundRelation(relation));
  finder_.Clear(true);
  EXPECT_TRUE(interaction_->GetRelations().empty());
}

TEST_F(FindingRelations, HoldsWhatRunsOnSmoothlyBeyondAFace) {
  const int plate = MakeSlotted(-5);
  // The slot lies around (50, 30): its long walls are at y 25 and 35, and its ends reach x 35 and
  // 65.
  const int front = FaceAt(plate, {50, 25, 18}), back = FaceAt(plate, {50, 35, 18});
  const int ends[] = {FaceAt(plate, {35, 30, 18}), FaceAt(plate, {65, 30, 18})};
  Select(front);
  LookFor(QOR::FindRelationTypeTangentAtEdge, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  // Two walls times two ends gives four pairs, all at level 1 although the back does not touch the
  // selected front. The set with the back alone is a relation with no other face in it.
  EXPECT_EQ((Found{{1, {{front, ends[0]}, {front, ends[1]}, {back, ends[0]}, {back, ends[1]}, {back}}}}), GetFound());
  EXPECT_EQ(5U, interaction_->GetRelations().size()) << "the back is fixed once";
}

TEST_F(FindingRelations, GoesOnFromWhatItReaches) {
  // A hole is x, y and radius. Three share y 30 and two share x 80, so the one at (80, 30) leads
  // from the first line to the second.
  const int plate = MakePlate({.holes = {{20, 30, 5}, {50, 30, 5}, {80, 30, 8}, {80, 10, 3}}});
  // A point on a hole's wall is its centre plus the radius along x: 20 + 5 gives 25, 80 + 8 gives
  // 88.
  const auto wallAt = [plate](double x, double y) { return FaceAt(plate, {x, y, 10}); };
  const int left = wallAt(25, 30), middle = wallAt(55, 30), right = wallAt(88, 30), front = wallAt(83, 10);
  const int alongX = wallAt(100, 30), alongY = wallAt(50, 0);
  // These side faces stand for the directions: the one at x 100 looks along x, the one at y 0
  // along y. A found relation names the one it used as its third reference.
  interaction_->GetGeometricFindOptions()->SetCoplaxisReferences(
      {Reference::Create(interaction_, alongX, nullptr), Reference::Create(interaction_, alongY, nullptr)});
  Select(left);
  LookFor(QOR::FindRelationTypeCoPlaxis, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  const std::set<FaceSet> inLine = {{left, middle, alongX}, {left, right, alongX}};
  EXPECT_EQ((Found{{1, inLine}}), GetFound());

  LookFor(QOR::FindRelationTypeCoPlaxis, 2);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  // The second step starts from right and finds front on the line x 80. Middle and right are in
  // line too, but no relation is expected between them.
  EXPECT_EQ((Found{{1, inLine}, {2, {{right, front, alongY}}}}), GetFound());
}

TEST_F(FindingRelations, ComparesFacesAcrossInstances) {
  // Both blocks are 20 high and are placed without a transform, so their tops share a plane.
  const int body = MakeBlock(), other = MakeBlock(50, 50, 20);
  Instance* const seenIn[] = {Instance::Create(interaction_, QORBody::FromTag(body), nullptr),
                              Instance::Create(interaction_, QORBody::FromTag(other), nullptr)};
  interaction_->GetSelectionManager().AddSelectedReference(Reference::Create(interaction_, TopFace(body), seenIn[0]));
  LookFor(QOR::FindRelationTypeCoPlanar, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  ASSERT_EQ((Found{{1, {{TopFace(body), TopFace(other)}}}}), GetFound());
  const Relation& relation = *interaction_->GetRelations().front();
  EXPECT_EQ(seenIn[0], relation.GetReference(0)->GetInstance());
  EXPECT_EQ(seenIn[1], relation.GetReference(1)->GetInstance());
}

TEST_F(FindingRelations, SaysNothingNewOfFacesThatKeepTheirDistance) {
  const int plate = MakePlate({.holes = {{20, 30, 5}}});
  const int top = TopFace(plate), bottom = FaceAt(plate, {50, 30, 0}), hole = FaceAt(plate, {25, 30, 10});
  LookFor(QOR::FindRelationTypePerpendicular, 1);
  Select(hole);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ((Found{{1, {{hole, top}, {hole, bottom}}}}), GetFound());
  finder_.Clear(true);
  // Top and bottom are now held 20 apart on the body itself. A hole upright on one is then upright
  // on the other, so one relation says it all; which one is kept is left open.
  ASSERT_TRUE(QORBody::FromTag(plate).MakeOffsetRelations(
      QOR::kNewestVersion, {{.first = {top}, .second = {bottom}, .offset = 20}}, 1e-6, 1e-6));
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ(1U, GetFound()[1].size());
}

TEST_F(FindingRelations, LeavesBlendsToTheFacesThatTheyRestOn) {
  // The top runs into a blend, and even with tangents wanted the search must not relate the two.
  Select(TopFace(MakeFilletBlock(5)));
  LookFor(QOR::FindRelationTypeTangent, 1);
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ(Found(), GetFound());
}

TEST_F(FindingRelations, StopsWhereTheHostWants) {
  Select(FaceAt(MakeGroovedBlock(), {20, 30, 20}));
  LookFor(QOR::FindRelationTypeCoPlanar, 1);
  QOR::StaticData::AbortAt(QOR::CodePositionFoundRelationFilter);
  // A failed check must not end the test here, as the abort is static and would stay armed without
  // the reset that follows.
  EXPECT_EQ(QOR::ResultTypeAborted, Find());
  QOR::StaticData::Reset();
  EXPECT_TRUE(interaction_->GetRelations().empty());
  EXPECT_EQ(QOR::ResultTypeSuccess, Find());
  EXPECT_EQ(1U, interaction_->GetRelations().size());
}

TEST_F(FindingRelations, OutlivesAnyFailureOfTheKernel) {
  Select(FaceAt(MakeSlotted(-5), {50, 25, 18}));
  LookFor(QOR::FindRelationTypeTangent, 1);
  LookFor(QOR::FindRelationTypeTangentAtEdge, 1);
  LookFor(QOR::FindRelationTypeParallel, 1);
  // The undisturbed run supplies the number of kernel calls, the expected relations and the count
  // of live arrays.
  const int before = CallsSoFar();
  ASSERT_EQ(QOR::ResultTypeSuccess, Find());
  const int calls = CallsSoFar() - before;
  const auto expected = GetFound();
  const int arrays = LiveArrays();
  // Tries at most about a hundred calls. With 1000 calls the step is 11, which makes 91 rounds;
  // below 100 calls the step is 1 and each call fails once.
  for (int nth = 1; nth <= calls; nth += 1 + calls / 100) {
    finder_.Clear(true);
    {
      // Lives just for this block, so the search after it runs undisturbed. The result of the
      // failing one is not checked.
      const FailingCall failure(nullptr, nth, 999);
      Find();
    }
    EXPECT_EQ(arrays, LiveArrays()) << "failure of call " << nth;
    ASSERT_EQ(QOR::ResultTypeSuccess, Find()) << "after the failure of call " << nth;
    ASSERT_EQ(expected, GetFound()) << "after the failure of call " << nth;
  }
}

TEST_F(FindingRelations, TakesThoseOfTheSelectionThatLeadToOthers) {
  const int block = MakeBlock();
  const auto refer = [&](const Vec3& at) { return Reference::Create(interaction_, FaceAt(block, at), nullptr); };
  Reference* const top = refer({50, 30, 20});
  Reference* const bottom = refer({50, 30, 0});
  Reference* const side = refer({100, 30, 10});
  const auto relate = [&](QOR::RelationType type, const Relation::References& references) {
    return Relation::Create(interaction_, type, references, nullptr);
  };
  // Both faces are selected below, so this relation leads to nothing new and is not counted.
  relate(QOR::RelationTypeParallel, {top, bottom});
  Relation* const outwards = relate(QOR::RelationTypePerpendicular, {top, side});
  Relation* const fixed = relate(QOR::RelationTypeFixed, {bottom});
  // Joins the same faces as outwards, but its type is not switched on below.
  relate(QOR::RelationTypeConcentric, {top, side});
  for (Reference* const reference : {top, bottom}) {
    interaction_->GetSelectionManager().AddSelectedReference(reference);
  }
  GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  EXPECT_EQ(0, finder_.TestQORFindRelations()) << "nothing is wanted";
  options.SetFindQORGeometryType(EntityClass::Plane, true);
  for (const auto type : {QOR::RelationTypeParallel, QOR::RelationTypePerpendicular, QOR::RelationTypeFixed}) {
    options.SetFindQORRelationType(type, true);
  }
  // Counted are outwards, which leads from the top to the unselected side, and fixed, which has no
  // second face at all.
  EXPECT_EQ(2, finder_.TestQORFindRelations());
  EXPECT_EQ(1, finder_.GetFoundRelationLevel(outwards, nullptr));
  EXPECT_TRUE(finder_.IsFoundRelation(fixed));
}
