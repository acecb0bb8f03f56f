/*
 * Finds the group of entities that are offsets of a seed and turns its pairs into relationships
 * between classes of identical entities. A group is built from the targets of a find, handed to
 * the cache and read back through the seed's record, whose completed mark prevents another search.
 * Processing walks the pairs of the seed's whole identical class and passes unprocessed ones on to
 * be related, class by class. The processed marks live in the group, so relating two classes once
 * also settles the pairs that later turns of the loop would meet.
 */
#include <cmath>

#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/OffsetFinder.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/offsets/OffsetChain.h"
#include "relations/offsets/OffsetEntityGroup.h"
#include "relations/offsets/OffsetEntityPair.h"

// Parallel faces are many. Two are taken for offsets of each other when their neighbours are too, at the same distance.

namespace VOVERAD019 {
OffsetChain* GeometricFinder::GetFoundOffsetChain(int entity1, int entity2) {
  return offsetFinder_->GetFoundOffsetChain({entity1, entity2});
}

// Null for what is placed, and for an entity without candidates.
OffsetEntityGroup* GeometricFinder::GetOffsetEntityGroup(const RefDefPair& pair, const Findings* findings) {
  if (pair.instance || !GetBodyOfEntity(pair.entity).IsNotNull()) return nullptr;
  FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
  // A completed record without a group is a settled answer: null is returned and no new find is
  // started.
  if (record.IsRelationshipTypeCompleted(kOffset) || record.GetOffsetEntityGroup())
    return record.GetOffsetEntityGroup();

  Findings own;
  if (!findings) {
    own = FindRelationshipsFromSeed(pair, nullptr, FindRelationshipTypes().set(kIdentical).set(kOffset));
    findings = &own;
  }
  const auto finding = findings->others.find(kOffset);
  if (finding == findings->others.end()) return nullptr;
  if (finding->second.targets.size() == 1) {  // itself
    record.SetRelationshipTypeCompleted(kOffset);
    return nullptr;
  }
  cache_->AddOffsetEntityGroup(std::make_unique<OffsetEntityGroup>(interaction_, finding->second.targets));
  // The reference was taken before the find and the insertion, so it must stay valid through both.
  return record.GetOffsetEntityGroup();
}

// False means that relating two classes failed; the member being handled and those after it are
// then not marked as completed.
bool GeometricFinder::ProcessOffsetFoundData(const RefDefPair& seed, Findings& findings) {
  OffsetEntityGroup* const group = GetOffsetEntityGroup(seed, &findings);
  if (!group || group->GetOffsetPairCount() == 0) {
    cache_->SetRefDefPairsCompletedForRelationshipType(GetEquivalentRefDefPairs(findings, seed, kIdentical), kOffset);
    return true;
  }
  // Shared by all members, so two classes are related once even when several members lead to them.
  std::set<std::pair<int, int>> relatedClasses;
  for (const RefDefPair& member : GetIdenticalClass(seed)) {
    for (const OffsetEntityPair& pair : group->GetOffsetPairsOfEntity(member.entity)) {
      if (!group->IsOffsetPairProcessed(pair) && !RelateOffsetClasses(*group, pair, relatedClasses)) return false;
    }
    cache_->SetRefDefPairCompletedForRelationshipType(member, kOffset);
  }
  return true;
}

// One relationship for two classes, which knows all pairs of their members.
bool GeometricFinder::RelateOffsetClasses(OffsetEntityGroup& group, const OffsetEntityPair& pair,
                                          std::set<std::pair<int, int>>& relatedClasses) {
  const auto getClass = [&](int entity) {
    const std::optional<Relationships> found =
        CompleteSeedForRelationshipType({entity, nullptr}, &group.GetAllMemberEntities(), kIdentical);
    return found && !found->empty() ? found->front() : nullptr;
  };
  FoundRelationship* const a = getClass(pair.first);
  FoundRelationship* const b = getClass(pair.second);
  // The smaller identifier goes first, so classes 7 and 3 give (3, 7) whichever side the pair
  // starts from. A missing class or a repeated couple counts as success, with nothing to create.
  if (!a || !b || !relatedClasses.insert(std::minmax({a->GetIdentifier(), b->GetIdentifier()})).second) return true;

  FoundRelationshipAuxInfo info;
  info.type = kOffset;
  info.index = 0;
  info.value = pair.offset;
  for (const OffsetEntityPair& between : group.GetOffsetPairsBetweenIdenticalClasses(*a, *b)) {
    if (offsetFinder_->FindOffsetChain(between).IsStrong()) {
      info.satisfyingPairs.push_back({{between.first, nullptr}, {between.second, nullptr}});
    }
    // Pairs without a strong chain are marked too, so they are not tried again although they stay
    // out of the relationship.
    group.SetOffsetPairAsProcessed(between);
  }
  return info.satisfyingPairs.empty() || CreateFoundRelationships({{a, nullptr}, {b, nullptr}}, kOffset, &info);
}

}  // namespace VOVERAD019
