/*
 * Sorts what over-defines an edit into parts that can be let go one by one, and reads back after
 * the solve which parts were. AddOverdefiningEC fills relaxGroups before the configure;
 * relationRules and memberRules must then be filled and the system solved before the two
 * GetRelaxed methods can tell anything. These judge each rule by the status of its node and only
 * report: the relations and classes themselves stay as they are.
 */
#include "update/intent/OverdefiningRelationsAndECs.h"

#include <algorithm>
#include <set>

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/base/ReferenceBase.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {
namespace {

using MemberGroups = OverdefiningRelationsAndECs::MemberGroups;

// A class with one member and no head reference ties nothing together, so there is nothing in it
// to let go.
bool CanBeAutoRelaxed(const EquivalenceClass& equivalenceClass) {
  return equivalenceClass.GetClassType() != QOR::EquivalenceClassTypeSamePlane &&
         (equivalenceClass.GetMembers().size() > 1 || equivalenceClass.GetHeadReference());
}

using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

// Members that are classes count through all the references in them, so a group also matches when
// the edit moves something nested inside it.
bool HoldsAnyOf(const std::vector<Object*>& members, const PairSet& pairs) {
  const auto isOne = [&](const RefDefPair& pair) { return pairs.contains(pair); };
  return std::ranges::any_of(members, [&](const Object* member) {
    if (const auto* const reference = dynamic_cast<const ReferenceBase*>(member)) {
      return isOne(reference->GetRefDefPair());
    }
    const auto* const inner = dynamic_cast<const EquivalenceClass*>(member);
    return inner && std::ranges::any_of(inner->GetAllReferences(), isOne);
  });
}

// None when one found class holds all members: then that one is relaxed. What was let go before has no group. The
// others are tied to the first group: it is the one that the edit moves, so that only those leave it that cannot
// follow.
MemberGroups GroupMembers(InteractionBase& interaction, EquivalenceClass* equivalenceClass) {
  std::map<EquivalenceClass*, std::vector<Object*>, TaggedEntityPtrLessThan> byFoundClass;
  for (Object* const member : equivalenceClass->GetMembers()) {
    if (interaction.GetFoundDataManager().IsMembershipRelaxed(member, equivalenceClass)) continue;
    EquivalenceClass* const found =
        interaction.GetNonPersistentObjectManager().FindFoundEquivalenceClassOfType(member, equivalenceClass);
    // Members that no found class holds gather under the null key. They share nothing but that, so
    // below each becomes a group of its own.
    byFoundClass[found].push_back(member);
  }
  if (byFoundClass.size() == 1 && byFoundClass.begin()->first) return {};
  MemberGroups groups;
  for (const auto& [found, members] : byFoundClass) {
    if (found) {
      groups.push_back(members);
    } else {
      // With a and b in one found class and c and d in none, the groups are {a, b}, {c} and {d}.
      for (Object* const member : members) groups.push_back({member});
    }
  }
  std::vector<RefDefPair> seeds;
  interaction.GetOperationsManager()->GetSeedData(seeds);
  const PairSet moved(seeds.begin(), seeds.end());
  // If the edit moves d, {d} comes to the front and the others keep their order behind it.
  // Stability matters, as the front group is the one that stays.
  std::ranges::stable_partition(groups, [&](const std::vector<Object*>& group) { return HoldsAnyOf(group, moved); });
  return groups;
}

// What the edit has not reached still holds. Only what the library has declined does not.
bool IsKept(const SolverRule* rule) {
  return rule->GetRuleNode() && rule->GetRuleNode()->GetImposedStatus() != DimSysRuleStatusNotImposedOverDefining;
}

}  // namespace

bool OverdefiningRelationsAndECs::IsRelationBeingAutoRelaxed(const Relation* relation) const {
  // A plain search, since the list is a vector that keeps the order of finding.
  return std::ranges::find(unsolvedRelations, relation) != unsolvedRelations.end();
}

bool OverdefiningRelationsAndECs::IsECBeingAutoRelaxed(EquivalenceClass* equivalenceClass) const {
  return relaxGroups.contains(equivalenceClass);
}

void OverdefiningRelationsAndECs::MarkAutoRelaxHandled(TaggedEntity* entity) { handled.insert(entity); }

bool OverdefiningRelationsAndECs::ShouldAutoRelaxRelation(Relation* relation) const {
  // Marking an entity ends only this answer; IsRelationBeingAutoRelaxed goes on saying yes, so
  // later steps still know that the relation may give way.
  return IsRelationBeingAutoRelaxed(relation) && !handled.contains(relation);
}

bool OverdefiningRelationsAndECs::ShouldAutoRelaxEC(EquivalenceClass* equivalenceClass) const {
  return IsECBeingAutoRelaxed(equivalenceClass) && !handled.contains(equivalenceClass);
}

void OverdefiningRelationsAndECs::AddOverdefiningEC(Interaction& interaction, EquivalenceClass* equivalenceClass) {
  if (!CanBeAutoRelaxed(*equivalenceClass)) return;
  MemberGroups groups = GroupMembers(BaseOf(interaction), equivalenceClass);
  // No empty list is ever stored here: GetRelaxedECMembersAndECs takes the front group without
  // asking.
  if (groups.empty()) return;
  relaxGroups[equivalenceClass] = std::move(groups);
  for (Object* const member : equivalenceClass->GetAllMembers()) {
    auto* const inner = dynamic_cast<EquivalenceClass*>(member);
    // The outer class is entered before this loop, and a class already entered keeps its groups.
    if (!inner || !inner->GetFoundData() || !CanBeAutoRelaxed(*inner) || relaxGroups.contains(inner)) continue;
    MemberGroups ofInner = GroupMembers(BaseOf(interaction), inner);
    if (!ofInner.empty()) relaxGroups[inner] = std::move(ofInner);
  }
}

// The first group always stays. A class goes whole when that is a single member of which nothing else speaks.
OverdefiningRelationsAndECs::Relaxed OverdefiningRelationsAndECs::GetRelaxedECMembersAndECs(
    Interaction& interaction) const {
  Relaxed relaxed;
  for (const auto& [equivalenceClass, rules] : memberRules) {
    // Each class in memberRules must have its groups in relaxGroups, or at() throws. With groups
    // {a}, {b} and {c} and the rules of b and c declined, kept stays 1 and the class may go whole;
    // with {a, b} and {c} it starts at 2, and only c leaves.
    std::size_t kept = relaxGroups.at(equivalenceClass).front().size();
    for (const auto& [member, rule] : rules) {
      if (IsKept(rule)) {
        ++kept;
      } else {
        relaxed.members.emplace_back(equivalenceClass, member);
      }
    }
    // A head reference or a parent class still gives the last member a meaning, so such a class is
    // not dropped.
    const bool standsAlone = !equivalenceClass->GetHeadReference() && equivalenceClass->GetParents().empty();
    if (BaseOf(interaction).GetNonPersistentObjectManager().IsCreatedEquivalenceClass(equivalenceClass) && kept == 1 &&
        standsAlone) {
      relaxed.classes.push_back(equivalenceClass);
    }
  }
  return relaxed;
}

std::vector<Relation*> OverdefiningRelationsAndECs::GetRelaxedRelations() const {
  std::vector<Relation*> relaxed;
  std::ranges::copy_if(unsolvedRelations, std::back_inserter(relaxed), [this](Relation* relation) {
    const auto rule = relationRules.find(relation);
    // A relation for which no rule was made is not reported, as the solver was never asked to
    // break it.
    return rule != relationRules.end() && !IsKept(rule->second);
  });
  return relaxed;
}

}  // namespace VOVERAD019
