// Relations and classes that the edit itself makes or drives: of what they bring together, the last one stays.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// Turns relations and equivalence classes of the running operation into hidden rules that keep one
// of their ends in place. DefineRulesForNewOperationRelationsAndECs goes through the operation's
// objects and sends relations to DefineRulesForNewRelation, while a class gets a rule for its last
// member. The rules of one object pass together through DefineRulesOfNewObject, which registers
// them and then groups those that remain into a cluster. GetLastMemberBeforeFind supplies the
// member to hold from the state of the class before the find. KeepMirror is a separate entry for a
// relation that was found, and holds its plane.
ConfigureRule MakeHiddenRule(QOR::RuleType type, const std::vector<RefDefPair>& pairs) {
  ConfigureRule rule(type, pairs);
  rule.isExternallyVisible = false;
  return rule;
}

GeometrySubtype ToGeometrySubtype(QOR::RelationSubtype subtype) {
  switch (subtype) {
    case QOR::RelationSubtypeCentre:
      return GeometrySubtype::Centre;
    case QOR::RelationSubtypeAxis:
      return GeometrySubtype::Axis;
    // Boundary and any other subtype hold the whole geometry.
    default:
      return GeometrySubtype::Whole;
  }
}

}  // namespace

void ConnectedRelations::DefineRulesForNewOperationRelationsAndECs() {
  // Without profiles, or with a profile solver other than the 2D one, no rules are made here.
  if (BaseOf(interaction_).GetProfiles().empty() ||
      BaseOf(interaction_).GetProfileSolverType() != QOR::ProfileSolverType2D)
    return;
  std::vector<TaggedEntity*> objects;
  manager_.GetOperationsManager()->GetOperationObjects(objects);
  for (TaggedEntity* const object : objects) {
    if (const auto* const relation = dynamic_cast<const Relation*>(object)) {
      // DefineRulesForNewRelation reads the reference at index 1, so a relation with a single
      // reference must not get there.
      if (relation->GetNumReferences() > 1 && !relation->IsLoopOffsetRelation()) DefineRulesForNewRelation(*relation);
    } else if (auto* const members = dynamic_cast<EquivalenceClass*>(object)) {
      const std::optional<RefDefPair> last = GetLastMemberBeforeFind(*members);
      if (last) DefineRulesOfNewObject({MakeHiddenRule(QOR::RuleTypeDoNotMove, {*last})});
    }
  }
}

// Rules that the host has let go are left out.
void ConnectedRelations::DefineRulesOfNewObject(std::vector<ConfigureRule> rules) {
  // The predicate registers the rule as it tests it. This works because erase_if applies it
  // exactly once to each element; a negative position drops the rule.
  std::erase_if(rules, [this](const ConfigureRule& rule) { return manager_.AddNewRule(rule).position < 0; });
  if (!rules.empty()) manager_.DefineRuleCluster({ConfigureRuleCluster::NewOperationRelationAndECs, rules});
}

// As it was before this edit added to it.
std::optional<RefDefPair> ConnectedRelations::GetLastMemberBeforeFind(EquivalenceClass& members) const {
  const auto* const kept = dynamic_cast<const EquivalenceClass*>(
      BaseOf(interaction_).GetNonPersistentObjectManager().GetPreFindObject(&members));
  // A class without a state from before the find gives an empty list, and so no member.
  const Pairs pairs = kept ? kept->GetAllReferences() : Pairs();
  return pairs.empty() ? std::nullopt : std::optional(pairs.back());
}

// The host has named the plane for what it mirrors, and does not want it elsewhere so that a face can stay.
void ConnectedRelations::KeepMirror(const Relation& found) {
  // The plane is the third reference, at index 2, so other counts leave before it is read.
  if (found.GetNumReferences() != 3) return;
  manager_.AddNewRuleWithCluster(MakeHiddenRule(QOR::RuleTypeDoNotMove, {found.GetReference(2)->GetRefDefPair()}),
                                 ConfigureRuleCluster::NewOperationRelationAndECs);
}

void ConnectedRelations::DefineRulesForNewRelation(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  const bool isLength = type == QOR::RelationTypeEqualLength;
  // Equal length keeps its last reference: with four references that is index 3. Other types keep
  // index 1, which in a symmetry of three is the second end, with the plane at index 2.
  const ReferenceBase* const kept = relation.GetReference(isLength ? relation.GetNumReferences() - 1 : 1);
  if (!kept->IsFEVGReference()) return;
  if (isLength) {
    Pairs ends;
    // The length is kept through the distance between the end vertices, so the edge can still move
    // as a whole. A zero in place of a vertex is skipped.
    for (const int vertex : kernel_.EdgeGetVertices(kept->GetEntityTag())) {
      if (vertex) ends.push_back({vertex, nullptr});
    }
    DefineRulesOfNewObject({MakeHiddenRule(QOR::RuleTypeKeepDistance, ends)});
    return;
  }
  std::vector<ConfigureRule> rules;
  const ReferenceBase* const plane = relation.GetReference(2);
  if (type == QOR::RelationTypeSymmetric && relation.GetNumReferences() == 3 && plane->IsFEVGReference()) {
    rules.push_back(MakeHiddenRule(QOR::RuleTypeDoNotMove, {plane->GetRefDefPair()}));
  }
  EquivalenceClass* headed = nullptr;
  const bool isHead = kept->IsEquivalenceClassHeadReference(&headed);
  // For the head of a class, the last member from before the find is held in its place. If there
  // is none, the kept reference itself is held.
  const RefDefPair pair = (isHead ? GetLastMemberBeforeFind(*headed) : std::nullopt).value_or(kept->GetRefDefPair());
  ConfigureRule& rule = rules.emplace_back(MakeHiddenRule(QOR::RuleTypeDoNotMove, {pair}));
  // The reference named rule points into the vector, so this must come before the push_back calls
  // below, which can move its elements.
  rule.refDefPairs.front().second = ToGeometrySubtype(relation.GetRelationSubtype(kept));
  // Boundaries get a rule each, so that one the host lets go does not take the others with it.
  for (const Reference* const boundary : relation.GetReferenceBoundaryReferences(kept)) {
    rules.push_back(MakeHiddenRule(QOR::RuleTypeDoNotMove, {boundary->GetRefDefPair()}));
  }
  DefineRulesOfNewObject(std::move(rules));
}

}  // namespace VOVERAD019
