/*
 * Works out which relationships of the current cache, reached from a list of seeds, were not in an
 * older cache. Each one found starts as a remainder holding its members, and older relationships
 * of the same type are taken out of it one after the other. What is left over becomes a data unit
 * for the caller. Neither cache is changed here.
 */
#include <algorithm>

#include "relations/finder/GeometricFinderCache.h"

namespace VOVERAD019 {
namespace {

using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
using Pairs = std::vector<RefDefPair>;

// What is left of a new relationship when the old ones have been taken from it.
class Remainder {
 public:
  Remainder(const FoundRelationship& relationship, PairSet members)
      : type_(relationship.GetType()),
        members_(std::move(members)),
        auxiliary_(relationship.GetAuxiliarRefDefPairArray()) {}

  // Members {a, b, c} less an old {a, b} leave {c}, which is still reported.
  void Subtract(const FoundRelationship& old, const PairSet& oldMembers) {
    const Pairs& oldAuxiliary = old.GetAuxiliarRefDefPairArray();
    // An old coplaxis that shares no member says nothing about this one. With a shared member but
    // another auxiliary list, the members stay and the known auxiliary pairs go: {p, q} less {p}
    // leaves {q}.
    if (type_ == QOR::GeometricFindRelationshipTypeCoplaxis) {
      if (std::ranges::none_of(oldMembers, [&](const RefDefPair& pair) { return members_.contains(pair); })) return;
      if (auxiliary_ != oldAuxiliary) {
        std::erase_if(auxiliary_, [&](const RefDefPair& pair) { return std::ranges::count(oldAuxiliary, pair); });
        return;
      }
    } else if (type_ == QOR::GeometricFindRelationshipTypeSymmetric && auxiliary_ != oldAuxiliary) {
      return;
    }
    for (const RefDefPair& pair : oldMembers) members_.erase(pair);
  }

  bool IsEmpty() const {
    // A coplaxis is also used up when its auxiliary pairs have run out, though its members remain.
    return members_.empty() || (type_ == QOR::GeometricFindRelationshipTypeCoplaxis && auxiliary_.empty());
  }

  MissedRelationshipDataUnit ToDataUnit() const {
    const bool hasAuxiliary =
        type_ == QOR::GeometricFindRelationshipTypeCoplaxis || type_ == QOR::GeometricFindRelationshipTypeSymmetric;
    return {type_, members_, hasAuxiliary ? auxiliary_ : Pairs()};
  }

 private:
  QOR::GeometricFindRelationshipType type_;
  PairSet members_;
  Pairs auxiliary_;
};

}  // namespace

std::vector<MissedRelationshipDataUnit> GeometricFinderCache::FindMissedRelationships(const GeometricFinderCache& old,
                                                                                      const Pairs& seeds) const {
  Relationships found;
  std::set<const FoundRelationship*> met;
  // Several seeds may belong to one relationship, so the set of pointers lets it in once.
  for (const RefDefPair& seed : seeds)
    for (FoundRelationship* const relationship : GetFoundRelationships(seed))
      if (met.insert(relationship).second && !relationship->IsRedundant()) found.push_back(relationship);

  const auto known = ConstructFoundRelationshipRefDefPairSetVec(old.GetFoundRelationshipsNotRedundant());
  std::vector<MissedRelationshipDataUnit> missed;
  for (const auto& [relationship, members] : ConstructFoundRelationshipRefDefPairSetVec(found)) {
    if (relationship->IsSelfSymmetry()) continue;
    Remainder remainder(*relationship, members);
    for (const auto& [oldRelationship, oldMembers] : known)
      if (oldRelationship->GetType() == relationship->GetType()) remainder.Subtract(*oldRelationship, oldMembers);
    if (!remainder.IsEmpty()) missed.push_back(remainder.ToDataUnit());
  }
  return missed;
}

}  // namespace VOVERAD019
