/*
 * Answers whether a pair stays in place, and remembers the answer for the group that the manager
 * reports with it. What the configure has fixed is looked up first, then earlier decisions, and
 * only then are the fixed relations searched. Nothing is withdrawn from the fixed sets, so they
 * grow as questions are asked and pairs are added.
 */
#include "configure/FixedReferenceCache.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// A pair that is already in ends here, which saves asking the manager for its group again.
void FixedReferenceCache::AddFixedByConfigure(const RefDefPair& pair) {
  if (!fixedByConfigure_.insert(pair).second) return;
  const ConfigureManager::FixedGroup group = manager_.GetRefDefPairsFixedWith(pair, subtype_, true);
  fixedByConfigure_.insert(group.pairs.begin(), group.pairs.end());
  fixedByConfigure_.insert(group.ancestorHeads.begin(), group.ancestorHeads.end());
}

bool FixedReferenceCache::IsFixed(const RefDefPair& pair) {
  // Must precede the stored decisions: a pair once found free can be fixed by the configure later,
  // and its old false would otherwise win.
  if (IsFixedByConfigure(pair)) return true;
  const auto known = decisions_.find(pair);
  return known == decisions_.end() ? ComputeIsFixed(pair) : known->second;
}

bool FixedReferenceCache::IsFixed(const Reference& reference) { return IsFixed(reference.GetRefDefPair()); }

// One fixed relation holds the whole group, and what stands above it.
bool FixedReferenceCache::ComputeIsFixed(const RefDefPair& pair) {
  if (BaseOf(interaction_).GetRelations().empty()) return false;
  if (!manager_.IsAnyRelationOfType(QOR::RelationTypeFixed)) return decisions_[pair] = false;
  // Only faces hang together without anybody naming them. Most corners and edges stand alone.
  const bool isAlone = !BaseOf(interaction_).GetBXUtils().EntityIsFace(pair.entity) &&
                       BaseOf(interaction_).FindAllInReferenceMap(pair.entity).empty();
  if (isAlone) {
    // The lookup above was by entity without an instance, so the answer holds for the other
    // instances too.
    for (const RefDefPair& other : manager_.GetOtherInstanceRefDefPairs(pair)) decisions_[other] = false;
    return false;
  }
  const bool followClasses = manager_.GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmEquivalenceClassBased;
  const ConfigureManager::FixedGroup group = manager_.GetRefDefPairsFixedWith(pair, subtype_, followClasses);
  const auto isHeld = [this](const RefDefPair& other) { return IsFixedByRelation(other); };
  // Class references can hold the group, but get no decision of their own from it.
  const bool isFixed = std::ranges::any_of(group.pairs, isHeld) || std::ranges::any_of(group.classReferences, isHeld);
  for (const RefDefPair& other : group.pairs) decisions_[other] = isFixed;
  if (isFixed) {
    // Heads are told only of a true answer. A free group does not show that what stands above it
    // is free as well.
    for (const RefDefPair& head : group.ancestorHeads) decisions_[head] = true;
    foundFixed_.insert(group.pairs.begin(), group.pairs.end());
    foundFixed_.insert(group.ancestorHeads.begin(), group.ancestorHeads.end());
  }
  return isFixed;
}

// The first relation that could hold it decides, even when it is relaxed.
bool FixedReferenceCache::IsFixedByRelation(const RefDefPair& pair) const {
  const std::vector<Reference*> references = BaseOf(interaction_).FindAllInReferenceMap(pair.entity, pair.instance);
  if (references.empty() || manager_.IsBeingReplaced(pair.entity)) return false;
  const Reference* const reference = references.front();
  const FoundDataManager& foundData = BaseOf(interaction_).GetFoundDataManager();
  for (Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeFixed)) {
    // A relaxed membership passes the question on to the next relation, whereas a relaxed relation
    // ends it below.
    if (relation->GetRelationSubtype(reference) != subtype_ || foundData.IsMembershipRelaxed(reference, relation)) {
      continue;
    }
    return !manager_.IsRelationRelaxed(relation);
  }
  return false;
}

// Holds only what has been asked or added so far; a pair not met yet is missing even if a relation
// fixes it.
FixedReferenceCache::PairSet FixedReferenceCache::GetFixedRefDefPairs() const {
  PairSet pairs = fixedByConfigure_;
  pairs.insert(foundFixed_.begin(), foundFixed_.end());
  return pairs;
}

std::set<int> FixedReferenceCache::GetEntitiesInFixedCache() const {
  std::set<int> entities;
  for (const RefDefPair& pair : GetFixedRefDefPairs()) entities.insert(pair.entity);
  return entities;
}

}  // namespace VOVERAD019
