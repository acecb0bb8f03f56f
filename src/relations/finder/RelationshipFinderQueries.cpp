/*
 * Answers the finders' questions about the running operation: what is a seed, dragged, fixed, a
 * chamfer or excluded. The configure manager, reached through the update manager, decides where
 * there is one; otherwise the answer comes from the interaction, its model or the seeds of its
 * operation. The level of a search builds on these answers, from seed to dragged to tied by
 * tangency. The rest keeps the owners of redundant pairs and the configure seeds, and sorts groups
 * of tags from the host into pairs, instances and bodies.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Part.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
#include "interaction/base/QORPart.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/RelationshipFinder.h"
#include "relations/redundancy/RedundantDataManager.h"
#include "update/UpdateManager.h"

// What the finders ask about the operation that a find serves.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;

bool IsTangency(Type type) {
  return type == QOR::GeometricFindRelationshipTypeTangent || type == QOR::GeometricFindRelationshipTypeTangentAtEdge;
}

}  // namespace

// Null when the interaction, the update manager or the configure manager is not there. Callers
// take null as the sign to use their fallback.
ConfigureManagerBase* RelationshipFinder::GetConfigureManager() const {
  const UpdateManager* const updates = interaction_ ? interaction_->GetUpdateManager() : nullptr;
  return updates ? updates->GetConfigureManager() : nullptr;
}

RelationshipFinder::Pairs RelationshipFinder::GetOperationSeedData() const {
  Pairs seeds;
  if (interaction_ && interaction_->IsOperationSet()) interaction_->GetOperationsManager()->GetSeedData(seeds);
  return seeds;
}

bool RelationshipFinder::IsRefDefPairSeed(const RefDefPair& pair) const {
  if (const ConfigureManagerBase* const manager = GetConfigureManager()) {
    // The manager is asked by entity alone, so each instance of a seed entity counts as a seed.
    // The fallback below compares the whole pair, instance included.
    return manager->IsInitialSeedEntity(pair.entity);
  }
  const Pairs seeds = GetOperationSeedData();
  return std::ranges::find(seeds, pair) != seeds.end();
}

// Also what is tied by its place to something dragged.
bool RelationshipFinder::IsDragged(const RefDefPair& pair) const {
  // Types that leave the place open, such as SameDirection or Perpendicular, are no tie, and
  // neither are the tangencies. A coplaxis with something dragged is one.
  return IsRefDefPairSeed(pair) || IsTiedToDragged(pair, [](Type type) {
           switch (type) {
             case QOR::GeometricFindRelationshipTypeSameDirection:
             case QOR::GeometricFindRelationshipTypeSameShape:
             case QOR::GeometricFindRelationshipTypeSameProjection:
             case QOR::GeometricFindRelationshipTypePerpendicular:
               return false;
             default:
               return !IsTangency(type);
           }
         });
}

// A pair is tied when one of its relationships is of an accepted type and is also recorded among
// those of dragged entities. A pair without found data is not tied, and nothing is searched for it
// here.
template <class Test>
bool RelationshipFinder::IsTiedToDragged(const RefDefPair& pair, const Test& isTie) const {
  const FoundRelationshipData* const known =
      std::as_const(geometricFinder_->GetFoundData()).GetFoundRelationshipData(pair);
  return known && std::ranges::any_of(known->GetFoundRelationships(), [&](const FoundRelationship* relationship) {
           return isTie(relationship->GetType()) && configureWalks_.ofDragged.contains(relationship->GetIdentifier());
         });
}

// Seeds get the full level. A pair tied to something dragged by a tangency alone isn't dragged
// itself, but the second test still gives it Tangencies; with no tie at all it gets Off.
GeometricFinder::LevelOne RelationshipFinder::GetLevelOne(const RefDefPair& pair) const {
  if (IsRefDefPairSeed(pair)) return GeometricFinder::LevelOne::On;
  return IsDragged(pair) || IsTiedToDragged(pair, IsTangency) ? GeometricFinder::LevelOne::Tangencies
                                                              : GeometricFinder::LevelOne::Off;
}

bool RelationshipFinder::IsRefDefPairFixed(const RefDefPair& pair, QOR::RelationSubtype subtype) const {
  if (ConfigureManagerBase* const manager = GetConfigureManager()) {
    // The manager's answer is final, even if it is no. The sets of the update manager are
    // consulted only without one.
    return manager->IsRefDefPairFixedForSubtype(pair, subtype);
  }
  if (!interaction_) return false;
  // What the last configure held counts as long as its edit lasts.
  if (const UpdateManager* const updates = interaction_->GetUpdateManager()) {
    // Each set serves one subtype. A pair held for its boundary says nothing about its axis, and
    // other subtypes go straight to the interaction.
    if (subtype == QOR::RelationSubtypeBoundary && updates->GetFixedBoundaryRefDefPairs().contains(pair)) return true;
    if (subtype == QOR::RelationSubtypeAxis && updates->GetFixedRefDefPairs().contains(pair)) return true;
  }
  return interaction_->IsRefDefPairFixed(pair, subtype);
}

bool RelationshipFinder::IsEntityExcludedFromFind(int entity) const {
  const UpdateManager* const updates = interaction_ ? interaction_->GetUpdateManager() : nullptr;
  // Uses the cached verdict on blends, because this is asked by the finders and a fresh check
  // would start a search of its own.
  return (updates && updates->IsBeingReplaced(entity)) || IsKnownPureBlend(entity);
}

bool RelationshipFinder::IsChamfer(int entity) const {
  const ConfigureManagerBase* const manager = GetConfigureManager();
  // Without a manager and without an interaction the answer is no.
  return manager ? manager->IsChamfer(entity) : interaction_ && interaction_->Model()->EntityIsChamfer(entity);
}

bool RelationshipFinder::IsDependentOffsetOfEntityBeingReplaced(int entity) const {
  const UpdateManager* const updates = interaction_ ? interaction_->GetUpdateManager() : nullptr;
  return updates && updates->IsDependentOffsetOfEntityBeingReplaced(entity);
}

bool RelationshipFinder::IsRefDefPairCompletedAndPreFiltered(const RefDefPair& pair) const {
  // Both are needed: a pair can be filtered before its search is complete, and the other way
  // round.
  return redundantDataManager_->IsRefDefPairPreFiltered(pair) && geometricFinder_->IsRefDefPairCompleted(pair);
}

EquivalenceClass* RelationshipFinder::RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const {
  const auto found = redundantPairOwners_.find(pair);
  if (found == redundantPairOwners_.end()) return nullptr;
  // The owner is looked up by its tag on each call, so no pointer to a class is kept between
  // calls.
  return ObjectCast<EquivalenceClass>(interaction_->GetTagManager()->FindTaggedEntityFromTag(found->second));
}

// The owner must not be null, as its tag is read at once. A later owner of the same pair replaces
// the earlier one.
void RelationshipFinder::SetRedundantRefDefPairOwningEC(const RefDefPair& pair, EquivalenceClass* owner) {
  redundantPairOwners_[pair] = owner->GetTag();
}

void RelationshipFinder::RetainConfigureSeeds(const PairSet& a, const PairSet& b) {
  // A seed stays if either set has it. The same test is applied to both containers so that they
  // keep the same seeds, and the order of the list is preserved.
  const auto isForgotten = [&](const RefDefPair& pair) { return !a.contains(pair) && !b.contains(pair); };
  std::erase_if(configureSeeds_.known, isForgotten);
  std::erase_if(configureSeeds_.inOrder, isForgotten);
}

// The first tag of a group sets the meaning of the rest. If 5 is an instance, {5, 11, 12} gives
// the pairs of 11 and 12 in that instance; if it isn't, both get a null instance and 5 itself is
// dropped.
RelationshipFinder::InputFromFindGeometricRelations::InputFromFindGeometricRelations(
    Interaction* interaction, const std::vector<std::vector<int>>& groups) {
  if (!interaction) return;
  const TagManager& tags = *interaction->GetTagManager();
  for (const std::vector<int>& group : groups) {
    if (group.empty()) continue;
    const int first = group.front();
    TaggedEntity* const object = tags.FindTaggedEntityFromTag(first);
    auto* const instance = dynamic_cast<Instance*>(object);
    for (std::size_t i = 1; i < group.size(); ++i) refDefPairs.insert({group[i], instance});
    // Only a group of one tag stands for the object itself, which is then tried as instance, body
    // and part in turn. A part adds all its parent bodies.
    if (group.size() > 1) continue;

    if (instance) instances.insert(instance);
    if (interaction->GetBXUtils().EntityIsBody(first)) bodies.insert(QORBody::FromTag(first));
    if (auto* const part = dynamic_cast<Part*>(object)) {
      for (const QORBody& body : QORPart(part).GetParentBodies()) bodies.insert(body);
    }
  }
}

}  // namespace VOVERAD019
