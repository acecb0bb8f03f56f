/*
 * Carries a propagation from an entity along its relations and rules to the entities at their
 * other ends. AddRelationData and AddRuleData look up the reference of the entity and hand over
 * what is attached to it; PropagateRelation then records a relation once and queues its ends
 * through the walk. On the way, the supports in the end data are fixed or marked as potentially
 * fixed, and classes that take part are propagated before the relation between them. The sets of
 * processed objects and of references without end data are shared by these steps; the first stops
 * cycles, the second saves repeated queries.
 */
#include <algorithm>
#include <iterator>

#include "configure/ConfigureFoundData.h"
#include "configure/algorithm1/ConfigureManager.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/Rule.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {

void ConfigureManager::AddRelationData(const Walk& walk, const RefDefPair& pair) {
  if (!isPropagating_ || BaseOf(interaction_)->GetRelations().empty()) return;
  Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;

  const bool isFixed = fixedReferences_.IsFixed(*reference);
  // Starts as true for a fixed entity outside any instance and is cleared by the first relation
  // that gets past the two tests below. If such an entity has just a distance relation, that one
  // is skipped and the entity is reported as fixed; a relation of type Fixed would clear it.
  bool isHeldByAnother = isFixed && !pair.instance;
  for (Relation* const relation : reference->GetRelations()) {
    if (BaseOf(interaction_)->GetFoundDataManager().IsMembershipRelaxed(reference, relation)) continue;
    if (isFixed && relation->GetRelationType() != QOR::RelationTypeFixed) continue;
    isHeldByAnother = false;
    // A created relation is followed only if it is a seed; other created ones are passed over.
    if (!IsRelationCreated(relation))
      PropagateRelation(walk, relation);
    else if (seedRelations_.contains(relation))
      PropagateFoundSeedRelation(walk, relation);
  }
  // Loop offset relations are found through the profile edge, not through the reference, and are
  // followed even if the entity is fixed.
  for (Relation* const offset :
       BaseOf(interaction_)->GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(pair.entity)) {
    PropagateRelation(walk, offset);
  }
  // Such as the other side of a fixed plate. Nothing else tells the solver.
  if (isHeldByAnother) {
    foundData_->AddData({.type = ConfigureFoundDataType::FixedEntity, .foundLevel = walk.level, .entity = pair.entity});
  }
}

// Its own two ends are seeds by now: the next level must not begin there once more.
void ConfigureManager::PropagateFoundSeedRelation(const Walk& walk, Relation* relation) {
  PairSet ends;
  for (const int i : {0, 1})
    if (const ReferenceBase* const end = relation->GetReference(i)) ends.insert(end->GetRefDefPair());

  // A list of its own lets the ends be filtered out afterwards. For a relation between A and B
  // that reaches A, B and C, only C is passed on. The next wave is shared and is not filtered.
  Pairs reached;
  PropagateRelation({walk.level, walk.next, reached, walk.countFound}, relation);
  std::ranges::copy_if(reached, std::back_inserter(walk.reached),
                       [&ends](const RefDefPair& pair) { return !ends.contains(pair); });
  BaseOf(interaction_)->GetRelationFinder().AddFoundRelation(relation, walk.level);
}

// True only if the relation was recorded now and its ends were followed. False covers relations
// that are skipped, put off, already processed, unusable or relaxed.
bool ConfigureManager::PropagateRelation(const Walk& walk, Relation* relation, int complexFeature) {
  if (relation->GetRelationType() == QOR::RelationTypeOffset && !relation->IsLoopOffsetRelation()) {
    ++skippedOffsetRelationCount_;
    return false;
  }
  // This has to come before the relation is marked as processed. One that is put off for a missing
  // class stays unmarked and can be followed at a later level.
  if (GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased &&
      !PropagateClassesOfRelation(walk, relation)) {
    return false;
  }
  // Also ends the recursion, since the end data of an entity may lead back to the same relation.
  // An unusable relation is marked here as well, so it is not examined again.
  if (!processedObjects_.insert(relation).second) return false;
  if (relation->GetIsDangling() || !relation->IsReferenceCombinationValid() || relation->HasEmptyEquivalenceClass()) {
    return false;
  }

  if (!AddFoundData({.type = ConfigureFoundDataType::Relation,
                     .foundLevel = walk.level,
                     .callbackFeature = complexFeature,
                     .object = relation})) {
    return false;
  }

  for (ReferenceBase* const reference : GetHeldReferences(*relation)) {
    if (!BaseOf(interaction_)->GetFoundDataManager().IsMembershipRelaxed(reference, relation))
      PropagateRelationEnd(walk, relation, reference);
  }
  AddSymmetricPlateData(walk, relation);
  return true;
}

void ConfigureManager::PropagateRelationEnd(const Walk& walk, Relation* relation, ReferenceBase* reference) {
  const RefDefPair pair = reference->GetRefDefPair();
  PropagateEndDataRelations(walk, pair);

  // HoldSupports stands first so that it runs for each end, as it fixes the supports. An end with
  // neither supports nor bound relations is about to move and can no longer count as potentially
  // fixed.
  if (!HoldSupports(*relation, reference, walk.level) && relation->GetBoundRelations().empty())
    RemovePotentialFixedEntity(pair.entity);

  // Must follow the removal above, because a reference whose entity is still potentially fixed may
  // be held back from the wave.
  AddReferenceToNextWave(reference, walk.next);
  MarkReached(pair.entity, pair.instance, walk.reached);
  // A fixed relation fixes its boundary end, except where that entity is being replaced.
  if (relation->GetRelationType() == QOR::RelationTypeFixed &&
      relation->GetRelationSubtype(reference) == QOR::RelationSubtypeBoundary && !IsBeingReplaced(pair.entity)) {
    fixedReferences_.AddFixedByConfigure(pair);
  }
}

bool ConfigureManager::HoldSupports(const Relation& relation, const ReferenceBase* end, int level) {
  const Relation::EndData* const data = relation.GetEndData(end);
  if (!data) return false;
  areEndDataRelationsSeen_ = true;
  for (const auto& [support, _] : data->supports) {
    // Two outcomes matter: a support that may stay is noted as such, a fixed one is also reported
    // to the solver. Any other behaviour leaves the support alone.
    const QOR::RelationEndBehaviourType behaviour = DetermineSupportingReferenceBehaviour(support);
    if (behaviour == QOR::RelationEndBehaviourTypePotentiallyFixed) {
      AddPotentialFixedEntity(support->GetEntityTag(), level);
    } else if (behaviour == QOR::RelationEndBehaviourTypeFixed) {
      fixedReferences_.AddFixedByConfigure(support->GetRefDefPair());
      foundData_->AddData(
          {.type = ConfigureFoundDataType::FixedEntity, .foundLevel = level, .entity = support->GetEntityTag()});
    }
  }
  // Tells whether the end has supports at all, not whether any of them was fixed.
  return !data->supports.empty();
}

// What the members of a class share with others is found before the relation between the classes. False when the
// relation lies between classes that this configure has not found: it is followed once they are.
bool ConfigureManager::PropagateClassesOfRelation(const Walk& walk, Relation* relation) {
  NonPersistentObjectManager& found = BaseOf(interaction_)->GetNonPersistentObjectManager();
  Pairs members;
  bool isClassMissing = false;
  for (ReferenceBase* const reference : relation->GetReferences()) {
    EquivalenceClass* equivalenceClass = nullptr;
    if (BaseOf(interaction_)->GetFoundDataManager().IsMembershipRelaxed(reference, relation)) continue;
    if (!reference->IsEquivalenceClassHeadReference(&equivalenceClass)) continue;
    // A class that was not created in this run contributes its members. A created one has to be
    // found already, or the relation may have to wait for it.
    if (!found.IsCreated(equivalenceClass))
      std::ranges::copy(equivalenceClass->GetAllReferences(), std::back_inserter(members));
    else if (!IsEquivalenceClassFound(equivalenceClass))
      isClassMissing = true;
  }
  // A missing class puts the relation off only if no members were collected. If one class is
  // created but not found and the other contributes members, the relation still goes on.
  if (members.empty()) {
    if (isClassMissing) {
      // The ends count as reached even though the relation waits, so that the walk goes on from
      // them.
      for (const ReferenceBase* const reference : relation->GetReferences())
        walk.reached.push_back(reference->GetRefDefPair());
    }
    return !isClassMissing;
  }

  ExpandThroughConnections(members);
  for (const RefDefPair& member : members) {
    const RelationshipFinder::Found shared =
        BaseOf(interaction_)->GetRelationshipFinder().FindRelationships(walk.level, member, {}, true);
    for (EquivalenceClass* const equivalenceClass : shared.classes) {
      if (found.IsFound(equivalenceClass) || found.IsCreated(equivalenceClass)) continue;
      // The level is set before the class is propagated, so that a walk that comes back to this
      // class meets it as found and does not enter it again.
      found.SetFoundLevel(equivalenceClass, walk.level);
      PropagateEquivalenceClass({walk.level, walk.next, walk.reached, true}, equivalenceClass);
    }
  }
  return true;
}

// A face with thousands of relations is met once for each.
bool ConfigureManager::HasEndData(const Reference& reference) {
  // Only a negative answer is remembered. A reference that gained end data later in the run would
  // be missed here.
  if (referencesWithoutEndData_.contains(reference.GetId())) return false;
  const bool hasAny = reference.HasEndData();
  if (!hasAny) referencesWithoutEndData_.insert(reference.GetId());
  return hasAny;
}

void ConfigureManager::PropagateEndDataRelations(const Walk& walk, const RefDefPair& pair) {
  if (BaseOf(interaction_)->GetRelations().empty() || entitiesWithoutEndData_.contains(pair.entity)) return;
  const std::vector<Reference*> references = Reference::FindInteractionReferences(interaction_, pair.entity);
  if (std::ranges::none_of(references, [this](const Reference* reference) { return HasEndData(*reference); })) {
    // Remembered by entity, whatever the instance, which saves the search for references next
    // time. The loop below then has nothing to do.
    entitiesWithoutEndData_.insert(pair.entity);
  }
  for (const Reference* const reference : references) {
    if (!HasEndData(*reference)) continue;
    areEndDataRelationsSeen_ = true;
    // PropagateRelation comes back here for the ends of these relations; its set of processed
    // objects stops the circle.
    for (Relation* const relation : reference->GetEndDataRelations()) PropagateRelation(walk, relation);
  }
}

void ConfigureManager::AddRuleData(const Walk& walk, const RefDefPair& pair) {
  // A fixed entity does not pass its rules on, and unlike in AddRelationData nothing is reported
  // for it.
  if (!isPropagating_ || BaseOf(interaction_)->GetRules().empty() || fixedReferences_.IsFixed(pair)) return;
  const Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, pair.instance);
  if (!reference) return;
  for (Rule* const rule : reference->GetRules()) PropagateRule(walk, rule);
}

void ConfigureManager::PropagateRule(const Walk& walk, Rule* rule) {
  // A rule with a single reference leads nowhere else. These tests come before the marking, so a
  // rule that is dangling or invalid now is looked at again when it is next met.
  if (rule->GetIsSingleReferenceRule() || rule->GetIsDangling() || !rule->IsValid(nullptr)) return;
  if (!processedObjects_.insert(rule).second) return;
  // The rule itself is not added to the found data; just its references are queued and marked as
  // reached, the one it was met through included.
  for (const ReferenceBase* const reference : rule->GetReferences())
    Follow(walk, reference->GetEntityTag(), reference->GetInstance());
}

}  // namespace VOVERAD019
