/*
 * Works out what follows from one found relationship by looking at the conditions that already tie
 * other entities to its members. Make first collects these conditions, keeping offsets apart, then
 * decides whether the offsets count, and stops if the result is implied already. What is left is
 * turned into subsets of one pair each, which form the new condition. The lists fill up during
 * this and are not cleared, so an object serves for one call of Make. The conditions in them are
 * only borrowed and must stay alive meanwhile.
 */
#include "relations/redundancy/BetweenGroupCondition.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/redundancy/RedundantCondition.h"
#include "relations/redundancy/RedundantDataManager.h"

namespace VOVERAD019 {
namespace {

using Type = RedundantConditionType;
using Relations = OperationsManager::Relations;

// One condition is usually met again through several pairs. The linear search keeps the order of
// finding, which later decides the order of the subsets.
void AddOnce(std::vector<const RedundantCondition*>& conditions, const RedundantCondition* condition) {
  if (std::ranges::find(conditions, condition) == conditions.end()) conditions.push_back(condition);
}

// Of the entity and of the class that it belongs to.
Relations GetOffsetsAmong(const Relations& wanted, const Reference& reference) {
  const EquivalenceClass* const shared = reference.GetEquivalenceClass(0);
  const Reference* const head = shared ? shared->GetHeadReference() : nullptr;
  Relations found;
  // The entity can be the head of its own class; the set then takes its relations once.
  for (const Reference* const end : {&reference, head}) {
    if (!end) continue;
    for (Relation* const relation : end->CollectRelationsOfType(QOR::RelationTypeOffset)) {
      if (wanted.contains(relation)) found.insert(relation);
    }
  }
  return found;
}

}  // namespace

std::unique_ptr<RedundantCondition> BetweenGroupCondition::Make() {
  if (relationship_.GetMemberCount() < 2 || relationship_.IsSelfSymmetry() ||
      relationship_.IsSymmetryBetweenRigidGroups()) {
    return nullptr;
  }
  const auto& groups = relationship_.GetRedundantGroups();
  std::size_t countOfLastList = 0;
  const auto collect = [&](const std::vector<FoundRelationshipMember>& members) {
    for (const FoundRelationshipMember& member : members) CollectConditionsOfMember(member);
    countOfLastList = members.size();
  };
  // Without groups all members form a single list. With groups only the members in them are looked
  // at.
  if (groups.empty()) collect(relationship_.GetMembers());
  for (const auto& group : groups) collect(group->members);
  // Must follow the whole collection, as it weighs all offsets together, and precede the test for
  // sources, as offsets may be the only ones.
  AddOffsetConditions();
  if (sources_.empty() || IsImpliedAlready(countOfLastList)) return nullptr;

  const std::vector<Pairs> subsets = MakeSubsets();
  // A condition ties subsets to each other, so a single one says nothing.
  if (subsets.size() < 2) return nullptr;
  return std::make_unique<RedundantCondition>(Type::BetweenGroups, relationship_.GetType(), subsets);
}

void BetweenGroupCondition::CollectConditionsOfMember(const FoundRelationshipMember& member) {
  for (const RefDefPair& pair : member.GetEffectiveRefDefPairs()) {
    ownPairs_.push_back(pair);
    for (const RedundantCondition* const condition : manager_.GetAllRedundantConditionsForRefDefPair(pair)) {
      if (!condition->IsSuitableForBetweenGroupCondition(relationship_.GetType()) ||
          IsConditionOverriddenByRelationToChange(*condition)) {
        continue;
      }
      if (condition->GetType() == Type::BetweenGroups) {
        // Such a condition does not become a source. It only marks the member, and the set counts
        // a member once however many of its pairs are tied.
        impliedMembers_.insert(&member);
      } else {
        const bool isOffset =
            condition->GetType() == Type::OffsetFaces || condition->GetType() == Type::OffsetRelationship;
        // Offsets wait in their own list until AddOffsetConditions has seen all of them.
        AddOnce(isOffset ? offsets_ : sources_, condition);
      }
    }
  }
}

// Offsets that the edit sets do not keep together what the others do.
void BetweenGroupCondition::AddOffsetConditions() {
  const auto countSet = std::ranges::count_if(
      offsets_, [this](const RedundantCondition* condition) { return IsConditionSetByOperation(*condition); });
  // All or nothing: of three offsets, none or three set by the edit let all three in, while one or
  // two set keep all three out.
  if (countSet == 0 || countSet == std::ssize(offsets_)) {
    sources_.insert(sources_.end(), offsets_.begin(), offsets_.end());
  }
}

bool BetweenGroupCondition::IsImpliedAlready(std::size_t countOfLastList) const {
  // A lone group reached by a lone source is taken as implied. Without groups the second test asks
  // whether every member is tied already: of three members, three marked ones end the work and two
  // do not.
  return (relationship_.GetRedundantGroups().size() == 1 && sources_.size() == 1) ||
         impliedMembers_.size() == countOfLastList;
}

std::vector<BetweenGroupCondition::Pairs> BetweenGroupCondition::MakeSubsets() const {
  std::vector<Pairs> subsets;
  PairSet taken;
  const PairSet own(ownPairs_.begin(), ownPairs_.end());
  const Pairs auxiliaryPairs = GetAuxiliaryRefDefPairs();
  for (const RedundantCondition* const source : sources_) {
    for (const Pairs& subset : source->GetRefDefPairSubsets()) {
      for (const RefDefPair& pair : subset) {
        // A pair goes to the first source that brings it, so later sources add only what is new.
        if (taken.contains(pair) || IsEndOfOpenProfile(pair)) continue;
        // The relationship's own members are tied by it anyway and are left out, except where a
        // pattern brings them.
        if (source->GetType() != Type::Pattern && own.contains(pair)) continue;
        taken.insert(pair);
        subsets.push_back({pair});
      }
    }
    // These are added again for each source and bypass the taken set; RedundantCondition keeps
    // only the first of equal pairs.
    for (const RefDefPair& pair : auxiliaryPairs) subsets.push_back({pair});
  }
  return subsets;
}

// It can be symmetric to another one with another length.
bool BetweenGroupCondition::IsEndOfOpenProfile(const RefDefPair& pair) const {
  // The kernel is asked last, and only about entities known to be profile edges.
  return relationship_.GetType() == QOR::GeometricFindRelationshipTypeSymmetric &&
         interaction_.EntityIsProfileEdge(pair.entity) && interaction_.GetBXUtils().EdgeHasFreeEnd(pair.entity);
}

BetweenGroupCondition::Pairs BetweenGroupCondition::GetAuxiliaryRefDefPairs() const {
  // Coplaxis passes on its whole auxiliary array, symmetry only the first entry, and other types
  // have none to add.
  switch (relationship_.GetType()) {
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return relationship_.GetAuxiliarRefDefPairArray();
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return {relationship_.GetAuxiliarRefDefPair(0)};
    default:
      return {};
  }
}

bool BetweenGroupCondition::IsConditionSetByOperation(const RedundantCondition& condition) const {
  // An offset relationship is judged by the relations being changed, other conditions by their
  // faces, where one face in the offset operation is enough.
  if (condition.GetType() == Type::OffsetRelationship) return IsOffsetBeingChanged(condition);
  return std::ranges::any_of(condition.GetAllRefDefPairs(), [this](const RefDefPair& pair) {
    return interaction_.IsFaceInOffsetOperation(pair.entity);
  });
}

bool BetweenGroupCondition::IsConditionOverriddenByRelationToChange(const RedundantCondition& condition) const {
  // One pair under a relation to change is enough to set the whole offset relationship aside.
  return condition.GetType() == Type::OffsetRelationship &&
         std::ranges::any_of(condition.GetAllRefDefPairs(), [this](const RefDefPair& pair) {
           return !manager_.GetRedundantConditionsOfTypeForRefDefPair(pair, Type::RelationToChange).empty();
         });
}

// By a relation that ties all subsets.
bool BetweenGroupCondition::IsOffsetBeingChanged(const RedundantCondition& condition) const {
  const Relations changing = interaction_.GetOperationsManager()->GetRelationsToChange();
  const RedundantCondition::Subsets& subsets = condition.GetRefDefPairSubsets();
  if (changing.empty() || subsets.empty()) return false;
  const auto getOffsets = [&](const RefDefPair& pair) {
    const Reference* const reference = interaction_.FindInReferenceMap(pair, false);
    return reference ? GetOffsetsAmong(changing, *reference) : Relations();
  };
  Relations common;
  // Starts with the union over the first subset, since any of its entities may carry the relation.
  // Later subsets can only take relations away.
  for (const RefDefPair& pair : subsets.front()) common.merge(getOffsets(pair));
  for (std::size_t i = 1; i < subsets.size(); ++i) {
    // One pair that has a reference speaks for its subset.
    const auto known = std::ranges::find_if(
        subsets[i], [this](const RefDefPair& pair) { return interaction_.FindInReferenceMap(pair, false); });
    // A subset without any reference has no say. If the first subset gives relations 1 and 2, the
    // second only 2 and the third has no reference, 2 remains and the answer is true.
    if (known == subsets[i].end()) continue;
    const Relations offsets = getOffsets(*known);
    std::erase_if(common, [&offsets](Relation* relation) { return !offsets.contains(relation); });
  }
  return !common.empty();
}

}  // namespace VOVERAD019
