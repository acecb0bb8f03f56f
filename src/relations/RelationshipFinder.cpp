/*
 * Looks up which equivalence class stands for a redundant pair in a map, where a missing pair
 * gives null, and empties that map.
 */
#include "relations/RelationshipFinder.h"

namespace VOVERAD019 {

RelationshipFinder::RelationshipFinder() = default;
RelationshipFinder::~RelationshipFinder() = default;

void RelationshipFinder::ClearFoundRelationships() { redundantPairOwners_.clear(); }

EquivalenceClass* RelationshipFinder::RedundantRefDefPairGetOwningEC(const RefDefPair& pair) const {
  const auto found = redundantPairOwners_.find(pair);
  return found == redundantPairOwners_.end() ? nullptr : found->second;
}

}  // namespace VOVERAD019
