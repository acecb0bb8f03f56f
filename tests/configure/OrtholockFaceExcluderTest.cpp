/*
 * Checks which faces count as excluded once seeds, relations and equivalence classes have been
 * given. The fixture makes one block with references to its top and two of its sides. Each test
 * ties these faces together, hands over the top as the seed and then asks about faces through
 * their RefDefPair. What has been worked out for one question keeps answering later ones until a
 * rebuild is requested, so the order of seeding, rebuilding and asking matters.
 */
#include "configure/OrtholockFaceExcluder.h"

#include <gtest/gtest.h>

#include "host/Array.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "support/Interaction.h"

using namespace VOVERAD019;

namespace {

// A block whose top is selected.
class ExcludedFromOrtholock : public testing::Test {
 protected:
  Reference* ReferTo(const Vec3& place) { return Reference::Create(interaction_, FaceAt(block_, place), nullptr); }
  Relation* Relate(QOR::RelationType type, const Relation::References& references) {
    return Relation::Create(interaction_, type, references, nullptr);
  }
  bool IsExcluded(const Reference* face) { return excluder_.IsExcluded(face->GetRefDefPair()); }

  // These members are initialised from top to bottom: the references need both the interaction and
  // the block, and the excluder takes the interaction, so the order must stay.
  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  Reference* const top_ = ReferTo({50, 30, 20});
  Reference* const left_ = ReferTo({0, 30, 10});
  Reference* const front_ = ReferTo({50, 0, 10});
  OrtholockFaceExcluder excluder_{*interaction_};
};

}  // namespace

TEST_F(ExcludedFromOrtholock, AreTheSeedsAndWhatRelationsBindToThem) {
  const struct {
    const char* what;
    QOR::RelationType type;
    bool isBinding;
  } cases[] = {
      {"parallel", QOR::RelationTypeParallel, true},
      {"perpendicular", QOR::RelationTypePerpendicular, true},
      {"two planes", QOR::RelationTypeCoincident, true},
      {"a distance", QOR::RelationTypeDistance, false},
  };
  for (const auto& c : cases) {
    Relation* const relation = Relate(c.type, {top_, left_});
    // The front is tied only to the left side, so it can be excluded only by way of the left side.
    // With the distance, which does not bind, neither is reached.
    Relation* const further = Relate(QOR::RelationTypeRigid, {left_, front_});
    // The cases share one excluder, so the list of the last case would otherwise answer for this
    // one.
    excluder_.RequestRebuildAndClearExcludedList();
    excluder_.SetInitialSeeds({top_->GetRefDefPair()});
    EXPECT_TRUE(IsExcluded(top_)) << c.what;
    EXPECT_EQ(c.isBinding, IsExcluded(left_)) << c.what;
    EXPECT_EQ(c.isBinding, IsExcluded(front_)) << c.what;
    // Without this, the parallel of the first case would still bind the left side when the
    // distance is tried.
    relation->Destroy();
    further->Destroy();
  }
}

TEST_F(ExcludedFromOrtholock, AreKeptUntilTheyAreAskedForAnew) {
  // Asking before there are seeds settles an empty list, and seeds given afterwards do not change
  // it.
  EXPECT_FALSE(IsExcluded(top_));
  excluder_.SetInitialSeeds({top_->GetRefDefPair()});
  EXPECT_EQ(0, excluder_.GetExcludedCount());
  EXPECT_FALSE(IsExcluded(top_));

  Relate(QOR::RelationTypePerpendicular, {top_, left_});
  const Relation* const made = Relate(QOR::RelationTypePerpendicular, {top_, front_});
  // Passing the tag of the relation between top and front makes the rebuild skip that relation.
  // Neither this tag nor the seed is given again after the request, so both outlast it.
  excluder_.AddExcludedFaces({made->GetTag()});
  excluder_.RequestRebuildAndClearExcludedList();
  EXPECT_TRUE(IsExcluded(left_));
  EXPECT_FALSE(IsExcluded(front_)) << "made for a bend";
}

TEST_F(ExcludedFromOrtholock, AreNotBoundToAFixedFace) {
  Relate(QOR::RelationTypeParallel, {top_, left_});
  // The parallel alone would exclude the left side. A fixed seed stays excluded itself but passes
  // nothing on.
  Relate(QOR::RelationTypeFixed, {top_});
  excluder_.SetInitialSeeds({top_->GetRefDefPair()});
  EXPECT_TRUE(IsExcluded(top_));
  EXPECT_FALSE(IsExcluded(left_));
}

TEST_F(ExcludedFromOrtholock, AreTheMembersOfClassesAboveAndBelow) {
  QOR::ResultType result{};
  std::vector<Object*> identical;
  // Each face gets a class of its own so that the classes below can take classes as members. From
  // the top the way leads up to its class, on to the one of the same plane, and down to the left
  // side.
  for (Reference* const face : {top_, left_, front_}) {
    identical.push_back(EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeIdentical, {face}, result));
  }
  EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeSamePlane, {identical[0], identical[1]}, result);
  EquivalenceClass::Create(interaction_, QOR::EquivalenceClassTypeSameShape, {identical[1], identical[2]}, result);
  excluder_.SetInitialSeeds({top_->GetRefDefPair()});
  EXPECT_TRUE(IsExcluded(left_));
  EXPECT_FALSE(IsExcluded(front_)) << "only of the same shape";
}
