#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "configure/ConfigureRule.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Interaction;
class Object;
class Relation;
class SolverRule;

// Relations, classes and rules that over-define the system, and how they are let go for this edit: the configure gives
// each a rule that the solver may break, and what it breaks is relaxed.
struct OverdefiningRelationsAndECs {
  using MemberGroups = std::vector<std::vector<Object*>>;

  std::vector<Relation*> unsolvedRelations;  // in the order of finding
  std::map<EquivalenceClass*, MemberGroups, TaggedEntityPtrLessThan> relaxGroups;
  std::set<ConfigureRule, ConfigureRuleLessThan> relaxedRules;
  std::map<Relation*, SolverRule*, TaggedEntityPtrLessThan> relationRules;
  std::map<EquivalenceClass*, std::map<Object*, SolverRule*, TaggedEntityPtrLessThan>, TaggedEntityPtrLessThan>
      memberRules;
  std::set<TaggedEntity*, TaggedEntityPtrLessThan> handled;  // the configure has made their rules

  // What the host has said and does not hold: the edit is configured without it.
  std::set<const Object*, TaggedEntityPtrLessThan> leftOpen;

  bool IsEmpty() const { return unsolvedRelations.empty() && relaxGroups.empty() && relaxedRules.empty(); }
  bool IsRelationBeingAutoRelaxed(const Relation* relation) const;
  bool IsECBeingAutoRelaxed(EquivalenceClass* equivalenceClass) const;
  bool IsRuleBeingAutoRelaxed(const ConfigureRule& rule) const { return relaxedRules.contains(rule); }
  // Until it is marked as handled.
  bool ShouldAutoRelaxRelation(Relation* relation) const;
  bool ShouldAutoRelaxEC(EquivalenceClass* equivalenceClass) const;
  void MarkAutoRelaxHandled(TaggedEntity* entity);

  // With those of its members that are classes. Members that a found class holds together go together.
  void AddOverdefiningEC(Interaction& interaction, EquivalenceClass* equivalenceClass);
  // After the solve: the members that it has let go, and classes of which too little is left.
  struct Relaxed {
    std::vector<std::pair<EquivalenceClass*, Object*>> members;
    std::vector<EquivalenceClass*> classes;
  };
  Relaxed GetRelaxedECMembersAndECs(Interaction& interaction) const;
  std::vector<Relation*> GetRelaxedRelations() const;
};

}  // namespace VOVERAD019
