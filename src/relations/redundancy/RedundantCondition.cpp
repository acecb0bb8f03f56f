/*
 * Keeps groups of pairs that do not overlap, and beside them a map from each pair to the number of
 * its group. Both are filled together, so membership is looked up in the map without walking the
 * groups. The constructors and SetRefDefPairSubsets go through the two adding methods, which
 * enforce that a pair belongs to one group only. On top of this the class decides which conditions
 * may feed a condition between groups.
 */
#include "relations/redundancy/RedundantCondition.h"

#include <utility>

#include "features/patterns/RCDataForStructureObject.h"

namespace VOVERAD019 {

RedundantCondition::RedundantCondition(Type type, const Pairs& pairs, int preferredSubset)
    : type_(type), preferredSubset_(preferredSubset) {
  AddSingleRefDefPairSubsets(pairs);
}

RedundantCondition::RedundantCondition(Type type, const Subsets& subsets, int preferredSubset)
    : type_(type), preferredSubset_(preferredSubset) {
  AddRefDefPairSubsets(subsets);
}

RedundantCondition::RedundantCondition(Type type, RelationshipType validFor, const Subsets& subsets,
                                       int preferredSubset)
    : RedundantCondition(type, subsets, preferredSubset) {
  // The delegated constructor has filled the subsets by now; this only narrows the relationships
  // they count for.
  SetValidForType(validFor);
}

RedundantCondition::RedundantCondition(const RCDataForStructureObject& data)
    : RedundantCondition(Type::StructureObject, data.subsets) {
  structureObjectId_ = data.structureObjectId;
}

bool RedundantCondition::AddRefDefPairSubsets(const Subsets& subsets) {
  const std::size_t count = subsets_.size();
  for (const Pairs& subset : subsets) {
    Pairs added;
    for (const RefDefPair& pair : subset) {
      // The number is that of the subset about to be appended. The first subset to name a pair
      // keeps it: {A, B}, {B, C}, {A} end up as {A, B} and {C}.
      if (subsetOfPair_.emplace(pair, static_cast<int>(subsets_.size())).second) added.push_back(pair);
    }
    // Dropping an empty subset moves later ones down by one, so a preferred subset is counted
    // among those kept.
    if (!added.empty()) subsets_.push_back(std::move(added));
  }
  return subsets_.size() > count;
}

bool RedundantCondition::AddSingleRefDefPairSubsets(const Pairs& pairs) {
  const std::size_t count = subsets_.size();
  for (const RefDefPair& pair : pairs) {
    // A repeated pair adds no subset, and the result is false if all were repeats.
    if (subsetOfPair_.emplace(pair, static_cast<int>(subsets_.size())).second) subsets_.push_back({pair});
  }
  return subsets_.size() > count;
}

void RedundantCondition::SetRefDefPairSubsets(const Subsets& subsets) {
  // The map must be cleared as well, or the old pairs would count as taken. The argument must not
  // be this object's own list, which is emptied here first. The preferred number stays as it was.
  subsets_.clear();
  subsetOfPair_.clear();
  AddRefDefPairSubsets(subsets);
}

RedundantCondition::Pairs RedundantCondition::GetAllRefDefPairs() const {
  Pairs all;
  for (const Pairs& subset : subsets_) all.insert(all.end(), subset.begin(), subset.end());
  return all;
}

int RedundantCondition::GetSubsetOfRefDefPair(const RefDefPair& pair) const {
  const auto found = subsetOfPair_.find(pair);
  return found == subsetOfPair_.end() ? kNone : found->second;
}

bool RedundantCondition::AreRefDefPairsInRedundantCondition(const Pairs& pairs, std::set<int>& subsets) const {
  subsets.clear();
  for (const RefDefPair& pair : pairs) {
    // Pairs of one subset give its number once, and unknown pairs are skipped: with two pairs in
    // subset 2 and one unknown, the output is {2} and the result true.
    if (const int subset = GetSubsetOfRefDefPair(pair); subset != kNone) subsets.insert(subset);
  }
  return !subsets.empty();
}

bool RedundantCondition::IsRefDefPairInPreferredSubset(const RefDefPair& pair) const {
  // A negative number means no preference and must not match the answer for an unknown pair.
  return preferredSubset_ >= 0 && GetSubsetOfRefDefPair(pair) == preferredSubset_;
}

bool RedundantCondition::IsSuitableForBetweenGroupCondition(RelationshipType type) const {
  // Validity for the asked type is not enough; the condition must hold for identical ones too.
  if (!IsValidForRelationshipType(QOR::GeometricFindRelationshipTypeIdentical) || !IsValidForRelationshipType(type)) {
    return false;
  }
  switch (type_) {
    case Type::RigidFeature:
    case Type::Pattern:
    case Type::RigidSelection:
    case Type::RigidInstance:
    case Type::RigidRelation:
    case Type::MirrorRigidRelation:
    case Type::MirrorRigidGroups:
    case Type::CoordinateSystemBody:
    case Type::DragScaleValueSeeds:
    case Type::Slotdog:
    case Type::StructureObject:
    case Type::RelationToChange:
    case Type::LoopOffsetRelation:
      return false;
    case Type::OffsetRelationship:
      return type != QOR::GeometricFindRelationshipTypeIdentical && type != QOR::GeometricFindRelationshipTypeSymmetric;
    case Type::SymmetricRelationship:
      return type != QOR::GeometricFindRelationshipTypeIdentical &&
             type != QOR::GeometricFindRelationshipTypeTangentAtEdge;
    case Type::ContourFlange:
      // Looks at the first two subsets alone: sizes 3 and 1 are refused, 3 and 2 or 1 and 1 are
      // accepted.
      return !(subsets_.size() > 1 && subsets_[0].size() > 1 && subsets_[1].size() == 1);
    default:
      // A new type is accepted unless it is listed above. Conditions between groups also come this
      // way, which BetweenGroupCondition needs to mark implied members.
      return true;
  }
}

std::optional<QOR::FoundDataType> RedundantCondition::GetFoundDataTypeOfConditionType(Type type) {
  switch (type) {
    case Type::OffsetFaces:
      // Only offset faces count as an offset; an offset relationship is reported as a relation
      // below.
      return QOR::FoundDataTypeOffset;
    case Type::Fixed:
    case Type::FixedAxis:
    case Type::RigidRelation:
    case Type::OffsetRelationship:
    case Type::LoopOffsetRelation:
      return QOR::FoundDataTypeRelation;
    default:
      return std::nullopt;
  }
}

}  // namespace VOVERAD019
