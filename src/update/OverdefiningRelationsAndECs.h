#pragma once

#include <map>
#include <set>
#include <utility>
#include <vector>

#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class Object;
class Relation;
class SolverRule;

// Relations and classes that over-define the system, and how they are let go for this edit.
struct OverdefiningRelationsAndECs {
  std::vector<Relation*> unsolvedRelations;  // in the order of finding
  std::map<EquivalenceClass*, std::vector<std::vector<Object*>>, TaggedEntityPtrLessThan> relaxGroups;
  std::map<Relation*, SolverRule*, TaggedEntityPtrLessThan> relationRules;
  std::map<EquivalenceClass*, std::map<Object*, SolverRule*, TaggedEntityPtrLessThan>, TaggedEntityPtrLessThan>
      memberRules;
  std::set<TaggedEntity*, TaggedEntityPtrLessThan> handled;  // the configure has made their rules

  bool IsEmpty() const { return unsolvedRelations.empty() && relaxGroups.empty(); }
};

}  // namespace VOVERAD019
