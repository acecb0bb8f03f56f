/*
 * Gives direct access to the steps of a RelationshipFinder and to the stores it works with. Seeds
 * are prepared or collected first, relationships are found from a seed, and framework objects are
 * then made for a relationship. The geometric finder and the redundant data are reached through
 * the finder, and the non-persistent objects through its interaction, so what the calls leave
 * there is shared with others that use the same interaction.
 */
#pragma once

#include <vector>

#include "configure/behaviour/ConfigureRuleCluster.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "relations/finder/FrameworkObjects.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {

// Also of the objects that it makes.
class RelationshipFinderTester {
 public:
  using Finder = RelationshipFinder;
  using Pairs = RelationshipFinder::Pairs;
  using Input = RelationshipFinder::InputFromFindGeometricRelations;

  static void TestClearGeometricFinder(Finder& finder) {
    // A finder without a geometric finder has nothing to clear, and is left as it is.
    if (finder.GetGeometricFinder()) finder.GetGeometricFinder()->Clear();
  }
  static GeometricFinderCache& TestGetGeometricFinderCache(const Finder& finder) {
    // There is no test for null here, so the geometric finder must exist before this is called.
    return finder.GetGeometricFinder()->GetFoundData();
  }
  static RedundantDataManager& TestGetRedundantDataManager(const Finder& finder) {
    return finder.GetRedundantDataManager();
  }

  // Seeds.
  static bool TestIgnoreSeed(Finder& finder, const RefDefPair& seed) { return finder.IgnoreSeed(seed); }
  static auto TestPrepareSeedsAndTargets(Finder& finder, const Input& seeds, const Input& targets) {
    return finder.PrepareSeedsAndTargets(seeds, targets);
  }
  // What the last configure went through and did not fix, as all instances show it.
  static Pairs TestCollectSeedsForMissedRelationshipsFinding(const Finder& finder);
  // Classes from before the find, as relationships.
  static auto TestAddPersistentFoundData(Finder& finder, const RefDefPair& seed) {
    return finder.MakePersistentRelationships(seed);
  }
  static Finder::Found TestFindRelationships(Finder& finder, int level, const RefDefPair& seed) {
    // The seed is looked at alone, with nothing passed for the fourth argument's place before the
    // flag.
    return finder.FindRelationships(level, seed, {}, true);
  }
  static auto TestConstructFoundRelationshipRefDefPairSetVec(const Finder::Relationships& relationships) {
    return ConstructFoundRelationshipRefDefPairSetVec(relationships);
  }

  // The objects that stand for a relationship, which knows its rules.
  struct Objects {
    // From TestCreateOrGetFrameworkObjects these are the ones in all whose id is newer than the
    // call. From the self-symmetry method both lists come from the maker as they are.
    std::vector<Object*> created;
    std::vector<Object*> all;
    QOR::ResultType result{};
  };
  static Objects TestCreateOrGetFrameworkObjects(Finder& finder, FoundRelationship& relationship);
  static Objects TestGetOrCreateFrameworkObjects(Interaction& interaction, FoundRelationship& relationship) {
    // Takes the finder that belongs to the interaction, so its state is used and changed, not that
    // of a fresh one.
    return TestCreateOrGetFrameworkObjects(BaseOf(interaction).GetRelationshipFinder(), relationship);
  }
  static Objects TestCreateSelfSymmetryRelationObjects(Finder& finder, FoundRelationship& relationship);
  static NonPersistentObjectManager& TestGetNonPersistentObjectManager(const Finder& finder) {
    // The manager belongs to the interaction and not to the finder, so two finders of one
    // interaction answer with the same one.
    return BaseOf(finder.interaction_)->GetNonPersistentObjectManager();
  }
  static auto TestGetCreatedObjects(const Finder& finder) {
    return TestGetNonPersistentObjectManager(finder).GetCreatedObjects();
  }
  static auto TestGetFoundObjects(const Finder& finder) {
    return TestGetNonPersistentObjectManager(finder).GetFoundLevels();
  }
};

}  // namespace VOVERAD019
