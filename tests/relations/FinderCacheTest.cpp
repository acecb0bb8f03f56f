/*
 * Tests the store behind the geometric finder: the relationships found so far, who uses whom, and
 * which searches are done. Relationships can have other relationships as members, so looking up a
 * face also leads to those that reach it through a class, and being redundant depends on who uses
 * a class. The cache takes over what is added and hands back plain pointers, which the tests use
 * to follow these links. Later tests compare two caches to see what a search missed, and ask a
 * real finder for a class that it had not stored.
 */
#include <gtest/gtest.h>

#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/finder/RelationshipTypes.h"
#include "support/Interaction.h"

namespace VOVERAD019 {
namespace {

constexpr auto kLiesOnPlane = QOR::GeometricFindRelationshipTypeLiesOnPlane;

using Members = FoundRelationship::Members;
using Pairs = std::vector<RefDefPair>;

class FinderCacheTest : public testing::Test {
 protected:
  FoundRelationship* Add(FoundRelationship::Type type, const Members& members,
                         const FoundRelationshipAuxInfo* info = nullptr) {
    return Add(cache_, type, members, info);
  }
  // Ownership moves into the cache with the vector, so the pointer handed back is borrowed. The
  // cache is a parameter because one test fills a second one.
  static FoundRelationship* Add(GeometricFinderCache& cache, FoundRelationship::Type type, const Members& members,
                                const FoundRelationshipAuxInfo* info = nullptr) {
    std::vector<std::unique_ptr<FoundRelationship>> found;
    found.push_back(FoundRelationship::Create(type, members, info));
    return cache.AddFoundRelationships(std::move(found)).front();
  }

  const LiveInteraction interaction_;
  const int block_ = MakeBlock();
  const RefDefPair top_{TopFace(block_), nullptr};
  const RefDefPair bottom_{FaceAt(block_, {50, 30, 0}), nullptr};
  const RefDefPair left_{FaceAt(block_, {0, 30, 10}), nullptr};
  const RefDefPair right_{FaceAt(block_, {100, 30, 10}), nullptr};
  GeometricFinderCache cache_{interaction_};
};

TEST_F(FinderCacheTest, ListsRelationshipsByTypeAndOrder) {
  FoundRelationship* const topPlane = Add(kSamePlane, {top_});
  FoundRelationship* const side = Add(kSamePlane, {left_});
  // Its members are the two classes and not the faces, yet it must be found when either face is
  // looked up.
  FoundRelationship* const corner = Add(kPerpendicular, {{topPlane, nullptr}, {side, nullptr}});
  FoundRelationship* const itself = Add(kIdentical, {top_});
  using Found = GeometricFinderCache::Relationships;
  // The order goes by type and not by time: the identical one was added last and is listed first.
  EXPECT_EQ((Found{itself, topPlane, corner}), cache_.GetFoundRelationships(top_));
  EXPECT_EQ((Found{corner}), cache_.GetFoundRelationships(left_, kPerpendicular));
  // Identifiers count from 0 in the order of adding, and this was the third.
  EXPECT_EQ(2, corner->GetIdentifier());
  // Taking empties the list of the unprocessed, though the relationships themselves stay in the
  // cache.
  EXPECT_EQ(4u, cache_.TakeUnprocessedFoundRelationships().size());
  EXPECT_TRUE(cache_.TakeUnprocessedFoundRelationships().empty());

  // A class of one only says something while another relationship that counts uses it.
  EXPECT_FALSE(topPlane->IsRedundant());
  EXPECT_TRUE(itself->IsRedundant());
  // The corner was the one user of both plane classes. Once it stops counting they say nothing
  // more, so no relationship is left that is not redundant.
  corner->SetAsRedundant();
  EXPECT_TRUE(topPlane->IsRedundant());
  EXPECT_TRUE(cache_.GetFoundRelationshipsNotRedundant().empty());

  cache_.Clear();
  EXPECT_TRUE(cache_.IsCleared());
}

TEST_F(FinderCacheTest, OneMemberStandsForItsRedundantGroup) {
  FoundRelationship* const pairs[] = {Add(kIdentical, {top_}), Add(kIdentical, {bottom_}), Add(kIdentical, {left_})};
  FoundRelationship* const all =
      Add(kSamePlane, {{pairs[0], nullptr}, {pairs[1], nullptr}, {pairs[2], nullptr}, right_});
  // The numbers in the inner lists are member indices. Only the group of 1 and 2 has an effect:
  // member 1, the bottom, stands for member 2, the left side, which drops out. Members 0 and 3
  // both stay although the first list names them together, and a group of one has nothing to leave
  // out.
  all->SetRedundantGroups({{-1, {0, 3}}, {1, {3}}, {2, {1, 2}}});
  EXPECT_EQ(1u, all->GetRedundantGroups().size());
  EXPECT_EQ((Pairs{top_, bottom_, right_}), all->GetEffectiveMemberRefDefPairs());
  EXPECT_EQ(3u, all->GetEffectiveMembers().size());
  // The member that stands for the group is still in use, while the one it replaces loses its link
  // to this relationship.
  EXPECT_EQ(1u, pairs[1]->GetUsingRelationships().size());
  EXPECT_TRUE(pairs[2]->GetUsingRelationships().empty()) << "used no more";

  // Taking the groups away must tie the dropped member to its user again.
  all->SetRedundantGroups({});
  EXPECT_EQ(1u, pairs[2]->GetUsingRelationships().size());
}

TEST_F(FinderCacheTest, MembersAreSeenInTheirInstance) {
  const KernelMatrix transform = Xform(Rot(), {0, 0, 5}).ToKernelTransform();
  Instance* const raised = Instance::Create(interaction_, QORBody::FromTag(block_), &transform);
  FoundRelationship* const plane = Add(kSamePlane, {top_});
  // The relationship is stored once, for the face as it is; the instance is put beside it for this
  // use only.
  const FoundRelationshipMember seen(plane, raised);
  EXPECT_EQ((Pairs{{top_.entity, raised}}), seen.GetRefDefPairs());
  EXPECT_EQ((std::vector<Instance*>{raised}), seen.GetInstances());
  // The top is at z = 20 and the instance raises it by 5. The member and the bare pair must give
  // the same 25.
  EXPECT_NEAR(25, seen.GetGeometryData().GetPosition().z, LinearTolerance);
  EXPECT_NEAR(25, GeometryData({top_.entity, raised}).GetPosition().z, LinearTolerance);
}

TEST_F(FinderCacheTest, ForgetsWhatADestroyedRelationshipWas) {
  const auto user = [&](const FoundRelationship& used) { return used.GetUsingRelationships().size(); };
  // Held by the test and not by the cache, so that each can be destroyed at a chosen moment.
  auto plane = FoundRelationship::Create(kSamePlane, {top_});
  auto side = FoundRelationship::Create(kSamePlane, {left_});
  const Members members{{plane.get(), nullptr}, {side.get(), nullptr}};
  // A rejected relationship lasts for this statement only. The count of one user below shows that
  // it leaves no trace in its members.
  EXPECT_TRUE(FoundRelationship::CreateRejected(kPerpendicular, members)->IsRedundant());
  auto corner = FoundRelationship::Create(kPerpendicular, members);
  EXPECT_EQ(1u, user(*plane));
  // The member goes before its user, which must forget it: one of the two members remains.
  plane.reset();
  EXPECT_EQ(1, corner->GetMemberCount());
  // Now the user goes first, and its remaining member must not keep a link to it.
  corner.reset();
  EXPECT_EQ(0u, user(*side));
}

TEST_F(FinderCacheTest, KnowsWhichSearchesAreComplete) {
  Instance* const placed = Instance::Create(interaction_, QORBody::FromTag(block_), nullptr);
  const RefDefPair seen{top_.entity, placed};
  cache_.SetRefDefPairCompletedForRelationshipType(seen, kSameAxis);
  cache_.SetRefDefPairCompletedForRelationshipType(seen, kSymmetric);
  // An axis search done for the face in one instance also holds for the bare face, whereas a
  // symmetry search depends on where the face is.
  EXPECT_TRUE(cache_.IsRefDefPairCompletedForRelationshipType(top_, kSameAxis));
  EXPECT_FALSE(cache_.IsRefDefPairCompletedForRelationshipType(top_, kSymmetric)) << "placement matters";
  for (int type = 0; type < QOR::GeometricFindRelationshipTypeMax; ++type) {
    // Asked before each marking, so the pair may count as complete only after the last type was
    // set.
    EXPECT_FALSE(cache_.IsRefDefPairCompleted(seen));
    cache_.SetRefDefPairCompletedForRelationshipType(seen, FoundRelationship::Type(type));
  }
  EXPECT_TRUE(cache_.IsRefDefPairCompleted(seen));

  const RefDefPair ring{EdgeAt(MakeCylinder(5, 10), {5, 0, 10}), nullptr};
  // A circular edge can lie on a plane by its centre, its axis or its own plane. The type is
  // complete once these three have been searched, and not before.
  for (const GeometrySubtype subtype : {GeometrySubtype::Centre, GeometrySubtype::Axis, GeometrySubtype::Plane}) {
    EXPECT_FALSE(cache_.IsRefDefPairCompletedForRelationshipType(ring, kLiesOnPlane));
    cache_.SetRefDefPairCompletedForRelationshipType(ring, kLiesOnPlane, subtype);
    EXPECT_TRUE(cache_.IsRefDefPairGeometrySubtypeCompletedForRelationshipType(ring, subtype, kLiesOnPlane));
  }
  EXPECT_TRUE(cache_.IsRefDefPairCompletedForRelationshipType(ring, kLiesOnPlane));
}

TEST_F(FinderCacheTest, TellsWhatAnEarlierSearchMissed) {
  GeometricFinderCache old(interaction_);
  Add(old, kSamePlane, {top_, bottom_});
  // The same data goes with both symmetric relationships, so that they can be recognised as equal
  // across the two caches.
  FoundRelationshipAuxInfo mirror{.type = kSymmetric, .refDefPair = left_};
  Add(cache_, kSymmetric, {top_, bottom_}, &mirror);
  const Pairs seeds{top_};
  // Reports what this cache has and the old one lacks. The plane known to the old one alone does
  // not count.
  EXPECT_EQ(1u, cache_.FindMissedRelationships(old, seeds).size());
  Add(old, kSymmetric, {top_, bottom_}, &mirror);
  EXPECT_TRUE(cache_.FindMissedRelationships(old, seeds).empty());

  // The old cache has this plane with two of the three faces, so just the missing right one is
  // reported.
  Add(kSamePlane, {top_, bottom_, right_});
  const auto missed = cache_.FindMissedRelationships(old, seeds);
  ASSERT_EQ(1u, missed.size());
  EXPECT_EQ(kSamePlane, missed[0].type);
  EXPECT_EQ((Pairs{right_}), Pairs(missed[0].members.begin(), missed[0].members.end()));
}

TEST_F(FinderCacheTest, MakesTheClassOfASingleEntityWhenAsked) {
  GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  options.SetFindLevel(kSamePlane, QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindLevelAll);
  // The options are handed over here, so the find level has to be set before this call.
  interaction_->GetRelationshipFinder().Initialise(options);
  GeometricFinder& finder = *interaction_->GetRelationshipFinder().GetGeometricFinder();
  ASSERT_TRUE(finder.CompleteSeed(top_, GeometricFinder::LevelOne::On));
  EXPECT_TRUE(finder.IsRefDefPairCompletedForRelationshipType(top_, kSamePlane));
  // The search is complete and yet nothing is stored, because a plane class of one face tells
  // nothing by itself.
  EXPECT_TRUE(finder.GetFoundData().GetFoundRelationships(top_, kSamePlane).empty());

  const auto classes = finder.GetRelationshipsOfType(top_, kSamePlane);
  ASSERT_EQ(1u, classes.size());
  EXPECT_EQ(Pairs{top_}, classes.front()->GetMemberRefDefPairs());
  // The second call must return the class made by the first and not make another.
  EXPECT_EQ(classes, finder.GetRelationshipsOfType(top_, kSamePlane)) << "and once";
}

}  // namespace
}  // namespace VOVERAD019
