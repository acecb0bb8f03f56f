/*
 * Completes seeds, pairs of an entity and an instance, and gathers the relationships that come of
 * it. A find turns its inputs into lists of unique pairs, walks the seeds, and appends to that
 * same list the identical partners it meets on the way. CompleteSeedAndCollect is the path that
 * the find, the question about one seed and the purity check share: options, the test for ignored
 * seeds, pre-filter, completion, update of redundancy, collection. The result of the geometric
 * finder is state that outlives a call, so those three reset it before they start. The find also
 * changes rollable_.currentEntities and puts it back at its end.
 */
#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/CurrentModelDataCache.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/LookAlikes.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantDataManager.h"

// Completing seeds: those that do not count, and what a find collects for the others.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

FindRelationshipTypes TypesOf(std::initializer_list<Type> types) {
  FindRelationshipTypes set;
  for (const Type type : types) set.set(type);
  return set;
}

// Keeps the order of adding.
struct UniquePairs {
  RelationshipFinder::Pairs inOrder;
  RelationshipFinder::PairSet known;

  // The first adding fixes the place: A, B, A gives A, B.
  void Add(const RefDefPair& pair) {
    if (known.insert(pair).second) inOrder.push_back(pair);
  }
};

}  // namespace

// Notes the identifier of each relationship and, for identical ones, where in the member list each
// entity stands. The place is kept instead of the answer, so that MayBeRepresented reads whether
// the member is effective at the time it is asked. This relies on members keeping their places
// while the walk lasts.
void SeedWalk::Add(const std::vector<FoundRelationship*>& relationships) {
  for (const FoundRelationship* const relationship : relationships) {
    if (!known_.insert(relationship->GetIdentifier())) continue;
    if (relationship->GetType() != QOR::GeometricFindRelationshipTypeIdentical) continue;
    // With a single member there is no other that could stand for it.
    if (relationship->GetMemberCount() < 2) continue;
    int place = 0;
    for (const FoundRelationshipMember& member : relationship->GetMembers()) {
      if (const RefDefPair* const pair = member.GetMemberData()) {
        identicalMembers_.emplace(pair->entity, std::pair(relationship, place));
      }
      // Counts members without pair data too, as place is an index into GetMembers(): a nested
      // relationship followed by two pairs gives the pairs 1 and 2.
      ++place;
    }
  }
}

// Goes by the entity alone and leaves the instance out, so it may say yes for a pair that nothing
// stands for. That costs little: the caller then merely does without the walk.
bool SeedWalk::MayBeRepresented(int entity) const {
  const auto [first, last] = identicalMembers_.equal_range(entity);
  return std::any_of(first, last, [](const auto& entry) {
    const auto& [relationship, place] = entry.second;
    return !relationship->GetMembers()[place].IsEffective();
  });
}

// Seeds that do not count.

bool RelationshipFinder::IgnoreSeed(const RefDefPair& seed) {
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::IgnoreSeed);
  return geometricFinder_->IgnoreEntity(seed.entity) || geometricFinder_->FilterEntity(seed.entity) ||
         IsRefDefPairFixed(seed, QOR::RelationSubtypeBoundary) || IsKnownPureBlend(seed.entity) ||
         (GetConfigureManager() && IsOnlyPlaneOfSection(*interaction_, seed.entity));
}

// One that was a member of a class before the find: the head of the class stands for it.
bool RelationshipFinder::IsNonHeadMemberOfExistingClass(const RefDefPair& seed) const {
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  // Without objects noted before the find, nothing can be told to be older than it.
  if (!objects.HasPreFindObjects()) return false;
  Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(seed.entity, nullptr);
  if (!reference || !objects.GetPreFindObject(reference)) return false;
  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  // The size is tested first because front() needs a class to be there. With two or more classes
  // no single head would stand for the seed. The class, like the reference, must be older than the
  // find.
  return classes.size() == 1 && classes.front()->GetHeadReference() != reference &&
         objects.GetPreFindObject(classes.front());
}

// Starts from the rollable skipped types and adds to them by what is fixed and by the profile
// directions. An ignored seed skips all types, unless it is a non-head member of an older class,
// which goes on through the later tests.
FindRelationshipTypes RelationshipFinder::GetSkippedRelationshipTypes(const RefDefPair& seed) {
  if (IgnoreSeed(seed) && !IsNonHeadMemberOfExistingClass(seed)) return FindRelationshipTypes().set();

  FindRelationshipTypes skipped = rollable_.skippedTypes;
  if (IsRefDefPairFixed(seed, QOR::RelationSubtypeAxis)) {
    skipped |= TypesOf({QOR::GeometricFindRelationshipTypeLiesOnPlane, QOR::GeometricFindRelationshipTypeLiesOnAxis,
                        QOR::GeometricFindRelationshipTypeCoplaxis});
    // Such a member keeps same axis and same direction open even when its axis is fixed.
    if (!IsNonHeadMemberOfExistingClass(seed)) {
      skipped |= TypesOf({QOR::GeometricFindRelationshipTypeSameAxis, QOR::GeometricFindRelationshipTypeSameDirection});
    }
  }
  const FindRelationshipTypes directions =
      TypesOf({QOR::GeometricFindRelationshipTypeSameDirection, QOR::GeometricFindRelationshipTypePerpendicular});
  // The test of the profile asks the kernel, so it is made only while one of the two types is
  // still open. If same direction is skipped and perpendicular is not, the masked set differs from
  // directions and the test runs.
  if ((skipped & directions) != directions && IsAlongProfile(seed.entity)) skipped |= directions;
  return skipped;
}

// Whether it is a line along a direction of its profile, and those are not wanted.
bool RelationshipFinder::IsAlongProfile(int entity) const {
  if (!options_ || options_->GetFindOrthogonalMode() != QOR::FindOrthogonalModeExcludeLocalXYZ) return false;
  const std::vector<Dir>& directions = geometricFinder_->GetFoundData().GetProfileDirections();
  GeometryDefinition line;
  if (directions.empty() || BXUtils().EntityGetGeometryDefinition(entity, line) != EntityClass::Line) return false;
  return std::ranges::any_of(directions,
                             [&](const Dir& direction) { return AreDirsParallel(Dir(line.axis), direction); });
}

// Completing.

void RelationshipFinder::UpdateRedundantData() { redundantDataManager_->UpdateRedundantData(); }

// False means that the search failed. True with no relationships can mean that the seed was passed
// over, or that another member stands for it, so callers must not take an empty list for a
// failure.
bool RelationshipFinder::CompleteSeedAndCollect(const RefDefPair& seed, bool isSeed, const Pairs* targets,
                                                Relationships& relationships, Purpose purpose, const SeedWalk* walk) {
  relationships.clear();
  // The set guards the list, so a seed that comes by again is not listed twice.
  if (GetConfigureManager() && configureSeeds_.known.insert(seed).second) configureSeeds_.inOrder.push_back(seed);
  const GeometricFinder::LevelOne levelOne = isSeed ? GeometricFinder::LevelOne::On : GetLevelOne(seed);
  geometricFinder_->SetupFindOptions(levelOne);

  // Declared at this level because targets may point to it until CompleteSeed has run.
  const Pairs itself{seed};
  // Purity does not ask IgnoreSeed. It only needs the geometry to be of a desired type.
  if (purpose == Purpose::Purity) {
    if (!geometricFinder_->GetDesiredGeometryTypes().contains(GeometryData(seed).GetType())) return true;
  } else if (IgnoreSeed(seed)) {
    // An ignored seed that was a non-head member before the find is still completed, but with
    // itself as the one target. If the caller has set targets, it is passed over like the others.
    if (targets || !IsNonHeadMemberOfExistingClass(seed)) return true;
    targets = &itself;
  }
  InfoCollector& collector = BaseOf(interaction_)->GetInfoCollector();
  {
    // The block ends the timer's life, so that the next stage is not counted in this one.
    const StageTimer timer(collector, InfoCollectorType::PreFilterSeed);
    redundantDataManager_->PreFilterSeed(seed);
  }
  {
    const StageTimer timer(collector, InfoCollectorType::CompleteSeed);
    if (!geometricFinder_->CompleteSeed(seed, levelOne, targets)) return false;
  }
  const StageTimer timer(collector, InfoCollectorType::CollectFoundRelationships);
  // Has to come before collecting, which goes by IsRedundant and IsEffective.
  UpdateRedundantData();
  if (GetConfigureManager() && IsDragged(seed)) {
    // Reads the list before it is narrowed, so relationships of a dragged seed are noted even if
    // collecting leaves them out, because the walk knows them or another member stands for the
    // seed.
    for (const FoundRelationship* const relationship : GetFoundRelationships(seed)) {
      configureWalks_.ofDragged.insert(relationship->GetIdentifier());
    }
  }
  relationships = CollectFoundRelationships(seed, purpose, walk);
  return geometricFinder_->GetResult() == QOR::ResultTypeSuccess;
}

// Each purpose stops at its own depth: purity takes the list before the test for a representing
// member, a question takes it after that test, and a find adds the nested relationships as well.
RelationshipFinder::Relationships RelationshipFinder::CollectFoundRelationships(const RefDefPair& seed, Purpose purpose,
                                                                                const SeedWalk* walk) {
  Relationships found = GetFoundRelationships(seed);
  // What was found for the entity without its instance holds for the seed too.
  if (seed.instance) {
    const Relationships own = GetFoundRelationships({seed.entity, nullptr});
    found.insert(found.end(), own.begin(), own.end());
  }
  // IsRepresented below can only see an identical relationship that is still in the list. If the
  // walk dropped it as known, a represented seed would pass for one that stands for itself.
  // Without the walk, known nested relationships come in again too.
  if (walk && walk->MayBeRepresented(seed.entity)) walk = nullptr;
  if (walk) std::erase_if(found, [walk](const FoundRelationship* known) { return walk->Knows(known); });
  MarkPureBlendRelationships(found);
  if (purpose == Purpose::Purity) return found;
  if (IsRepresented(seed, found)) return {};
  if (purpose == Purpose::Find) AddMemberRelationships(found, walk);
  return found;
}

// Whether another member of its class of identical entities stands for it.
bool RelationshipFinder::IsRepresented(const RefDefPair& seed, const Relationships& found) const {
  // Compares entities and not instances, as MayBeRepresented does.
  const auto isReplaced = [&seed](const FoundRelationshipMember& member) {
    const RefDefPair* const pair = member.GetMemberData();
    return pair && pair->entity == seed.entity && !member.IsEffective();
  };
  const auto isByOther = [&isReplaced](const FoundRelationship* relationship) {
    return relationship->GetType() == QOR::GeometricFindRelationshipTypeIdentical && !relationship->IsRedundant() &&
           std::ranges::any_of(relationship->GetMembers(), isReplaced);
  };
  // A non-head member of an older class keeps its relationships, although another member is
  // effective in its place.
  return std::ranges::any_of(found, isByOther) && !IsNonHeadMemberOfExistingClass(seed);
}

// Those among the members, and among theirs in turn, each once.
void RelationshipFinder::AddMemberRelationships(Relationships& found, const SeedWalk* walk) {
  TagSet known;
  for (const FoundRelationship* const relationship : found) known.insert(relationship->GetIdentifier());
  // Goes by index because push_back lengthens the list during the loop and may move its storage.
  // If A has the members B and C, and B has D, the list grows from A to A, B, C, D. Since known
  // takes each identifier once, the loop ends even if relationships refer to each other.
  for (std::size_t i = 0; i < found.size(); ++i) {
    // It stays in the list, but its members are not followed.
    if (found[i]->IsRedundant()) continue;
    for (const FoundRelationshipMember& member : found[i]->GetMembers()) {
      FoundRelationship* const nested = member.GetMemberRelationship();
      if (nested && !(walk && walk->Knows(nested)) && known.insert(nested->GetIdentifier())) found.push_back(nested);
    }
  }
}

// Finds.

QOR::ResultType RelationshipFinder::FindGeometricRelationships(Pairs seeds, const Pairs* targets, bool createsObjects,
                                                               bool clearsAfterwards) {
  // The model stays as it is, unless a host is called that may change it.
  std::optional<CurrentModelDataCache> cache;
  if (interaction_ && !(options_ && options_->GetFoundRelationshipCallback())) cache.emplace(*interaction_);
  geometricFinder_->ResetResult();
  // Kept to be put back below, since the additions hold for this find only.
  const TagSet currentEntities = rollable_.currentEntities;
  // The interaction's own finder adds its seeds to the set. Another finder takes over the set of
  // that one, so that both go by the same entities.
  if (IsInteractionsOwn()) {
    for (const RefDefPair& seed : seeds) rollable_.currentEntities.insert(seed.entity);
  } else {
    rollable_.currentEntities = BaseOf(interaction_)->GetRelationshipFinder().rollable_.currentEntities;
  }

  // What is identical to a seed is looked at too, but not as a seed of the host.
  QOR::ResultType result = QOR::ResultTypeSuccess;
  SeedWalk walk;
  // Taken before the list grows. With two seeds given and one partner appended, the partner has i
  // = 2 and is completed with isSeed false.
  const std::size_t givenCount = seeds.size();
  PairSet known(seeds.begin(), seeds.end());
  for (std::size_t i = 0; i < seeds.size() && result == QOR::ResultTypeSuccess; ++i) {
    Relationships found;
    if (!CompleteSeedAndCollect(RefDefPair(seeds[i]), i < givenCount, targets, found, Purpose::Find, &walk)) {
      // Leaves the loop instead of returning, so that the clearing and restoring below still take
      // place.
      result = geometricFinder_->GetResult();
      break;
    }
    walk.Add(found);
    // A failure here ends the loop at its next test. Partners of this seed may still be appended,
    // but are not completed.
    if (createsObjects) result = CreateAndRecordFrameworkObjects(found);
    for (const FoundRelationship* const relationship : found) {
      if (relationship->IsRedundant()) continue;
      if (relationship->GetType() != QOR::GeometricFindRelationshipTypeIdentical) continue;
      for (const RefDefPair& pair : relationship->GetEffectiveMemberRefDefPairs()) {
        // Because known begins with the given seeds, a partner that is a seed already is not
        // walked twice. Each pair enters once, which also brings the walk to an end.
        if (known.insert(pair).second) seeds.push_back(pair);
      }
    }
  }

  // Waits for the end of the loop, since walk holds pointers to found relationships until then.
  if (clearsAfterwards) {
    geometricFinder_->Clear();
    redundantDataManager_->Clear();
  }
  rollable_.currentEntities = currentEntities;
  configureWalks_ = {};
  return result;
}

// Records nothing until the objects for the whole list have been made, so a failure adds none of
// them to the found objects.
QOR::ResultType RelationshipFinder::CreateAndRecordFrameworkObjects(const Relationships& relationships) {
  const QOR::ResultType result = CreateOrGetAllFrameworkObjects(relationships);
  if (result != QOR::ResultTypeSuccess) return result;
  NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  for (const FoundRelationship* const relationship : relationships) {
    if (relationship->IsRedundant()) continue;
    for (Object* const object : relationship->GetFrameworkObjects()) objects.AddFoundObject(object, 0);
  }
  return result;
}

QOR::ResultType RelationshipFinder::FindGeometricRelationships(const InputFromFindGeometricRelations& seedInput,
                                                               const InputFromFindGeometricRelations& targetInput,
                                                               bool createsObjects, bool clearsAfterwards) {
  if (!interaction_) return QOR::ResultTypeFailed;
  NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  // Restoring comes first, so that AddPreFindObjects and the reading of the selection below start
  // from the restored state.
  objects.RestorePreFindObjects();
  if (IsInteractionsOwn()) objects.AddPreFindObjects();

  const SeedsAndTargets pairs = PrepareSeedsAndTargets(seedInput, targetInput);
  // The pointer leads into the local pairs, which outlives the call. Null stands for no list of
  // targets.
  return FindGeometricRelationships(pairs.seeds, pairs.targets ? &*pairs.targets : nullptr, createsObjects,
                                    clearsAfterwards);
}

// Takes the selection when no seeds are given. Given targets are put behind the seeds, so that
// seeds are also targets of one another: seeds A, B and targets B, C give A, B, C. An empty target
// input gives no list at all, which is not the same as an empty list.
RelationshipFinder::SeedsAndTargets RelationshipFinder::PrepareSeedsAndTargets(
    const InputFromFindGeometricRelations& seedInput, const InputFromFindGeometricRelations& targetInput) {
  UniquePairs seeds;
  if (!seedInput.IsEmpty()) {
    // The collected pairs are unique already and nothing is added to them later, so the set of
    // known ones can stay empty.
    seeds = {CollectRefDefPairsFromInput(seedInput), {}};
  } else {
    for (const Reference* const selected :
         BaseOf(interaction_)->GetSelectionManager().GetFilteredSelectedReferences()) {
      if (selected && !geometricFinder_->IgnoreEntity(selected->GetEntityTag())) seeds.Add(selected->GetRefDefPair());
    }
  }
  if (targetInput.IsEmpty()) return {seeds.inOrder, std::nullopt};
  UniquePairs targets;
  for (const RefDefPair& pair : seeds.inOrder) targets.Add(pair);
  for (const RefDefPair& pair : CollectRefDefPairsFromInput(targetInput)) targets.Add(pair);
  return {seeds.inOrder, targets.inOrder};
}

// Given pairs come first, then the candidates of bodies, then those of instances, whose pairs
// carry the instance. A pair that comes by twice keeps its first place.
RelationshipFinder::Pairs RelationshipFinder::CollectRefDefPairsFromInput(
    const InputFromFindGeometricRelations& input) {
  UniquePairs pairs;
  for (const RefDefPair& pair : input.refDefPairs) {
    if (!geometricFinder_->IgnoreEntity(pair.entity)) pairs.Add(pair);
  }
  const auto addBody = [&](const QORBody& body, Instance* instance) {
    for (const int entity : geometricFinder_->GetCandidateEntitiesOfBody(body, true)) pairs.Add({entity, instance});
  };
  for (const QORBody& body : input.bodies) addBody(body, nullptr);
  for (Instance* const instance : input.instances) {
    for (const QORBody& body : instance->GetQORPart().GetParentBodies()) addBody(body, instance);
  }
  return pairs.inOrder;
}

// Nothing, as long as no configure has asked for a find: an update solves the relations that are there.
bool RelationshipFinder::FindGeometricRelationships(const RefDefPair& seed, bool isSeed, Relationships& relationships) {
  relationships.clear();
  if (!options_) return true;
  geometricFinder_->ResetResult();
  // No walk is passed, so relationships that came up with earlier seeds are returned again.
  return CompleteSeedAndCollect(seed, isSeed, nullptr, relationships, Purpose::Question);
}

// Goes straight to the geometric finder, without the test for ignored seeds, the pre-filter and
// the update of redundancy. It does not reset the finder's result, and it returns what is recorded
// for the seed even if completion failed.
bool RelationshipFinder::CompleteSeedWithoutFrameworkCreation(const RefDefPair& seed, Relationships& relationships) {
  relationships.clear();
  if (!options_) return true;
  const bool isCompleted = geometricFinder_->CompleteSeed(seed, GetLevelOne(seed));
  relationships = GetFoundRelationships(seed);
  return isCompleted;
}

RelationshipFinder::Relationships RelationshipFinder::GetFoundRelationships(const RefDefPair& seed, bool* isCompleted) {
  // An ignored seed counts as completed, although no search was made for it.
  if (isCompleted) *isCompleted = geometricFinder_->IsRefDefPairCompleted(seed) || IgnoreSeed(seed);
  return geometricFinder_->GetFoundData().GetFoundRelationships(seed);
}

// Pure is what is identical to nothing else.
bool RelationshipFinder::CheckGeometricPurity(const RefDefPair& seed, bool isSeed, QOR::ResultType& result) {
  Relationships found;
  geometricFinder_->ResetResult();
  const bool isCompleted = CompleteSeedAndCollect(seed, isSeed, nullptr, found, Purpose::Purity);
  result = isCompleted ? QOR::ResultTypeSuccess : geometricFinder_->GetResult();
  // An empty list answers true, and the list is also empty when the geometry is not desired or
  // CompleteSeed failed. The caller therefore has to look at result before relying on the answer.
  return std::ranges::none_of(found, [](const FoundRelationship* relationship) {
    return relationship->GetType() == QOR::GeometricFindRelationshipTypeIdentical && !relationship->IsRedundant();
  });
}

}  // namespace VOVERAD019
