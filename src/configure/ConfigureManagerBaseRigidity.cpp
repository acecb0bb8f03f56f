// Whether entities are rigid with one another already, so that a configure need not hold them together.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void ConfigureManagerBase::TestSetEntitiesAsRigidlySelected(const Pairs& pairs) {
  for (const RefDefPair& pair : pairs) rigidlySelected_.insert(InPart(pair));
}

bool ConfigureManagerBase::AreReferencesInSelectionRigidGroup(const Pairs& pairs) {
  return !pairs.empty() && std::ranges::all_of(pairs, [this](const auto& pair) { return IsRefDefPairSelected(pair); });
}

// Asked for thousands of pairs in hundreds of places, where most often none is.
bool ConfigureManagerBase::IsAnyRelationOfType(QOR::RelationType type) {
  auto& [among, isThere] = anyRelations_[type];
  const SharedList<Relation*> relations = BaseOf(interaction_)->GetRelations();
  if (!(relations == among)) {
    auto [gone, unknown] = std::ranges::mismatch(among, relations);  // mostly some have come behind those known
    if (gone != among.end()) {
      unknown = relations.begin();
      isThere = false;
    }
    isThere = isThere || std::any_of(unknown, relations.end(),
                                     [type](const Relation* relation) { return relation->GetRelationType() == type; });
  }
  among = relations;  // also an equal one: the same list is known at a glance
  return isThere;
}

bool ConfigureManagerBase::AreReferencesRigidByRelation(const Pairs& pairs) {
  if (!IsAnyRelationOfType(QOR::RelationTypeRigid)) return false;
  const FoundDataManager& foundData = interaction_->GetFoundDataManager();
  const auto holds = [&](Relation* relation) {
    return !IsRelationRelaxed(relation) && std::ranges::none_of(pairs, [&](const RefDefPair& pair) {
      return foundData.IsMembershipRelaxed(interaction_->FindInReferenceMap(pair, false), relation);
    });
  };
  return std::ranges::any_of(Relation::FindCommonRelations(interaction_, pairs, QOR::RelationTypeRigid), holds);
}

// The cheap ways first: features and patterns, the selection, relations.
bool ConfigureManagerBase::AreReferencesRigid(const Pairs& pairs, bool allowFacePair) {
  if (pairs.empty()) return false;
  const QORBody body = interaction_->EntityGetParentBody(pairs.front().entity);
  const bool isOneBody = body.IsNotNull() && std::ranges::all_of(pairs, [&](const RefDefPair& pair) {
                           return interaction_->EntityGetParentBody(pair.entity) == body;
                         });
  Instance* const instance = pairs.front().instance;
  const bool isOneInstance =
      std::ranges::all_of(pairs, [instance](const RefDefPair& pair) { return pair.instance == instance; });

  if (isOneBody && isOneInstance && !instance && AreRigidByModel(pairs, allowFacePair)) return true;
  if (AreReferencesInSelectionRigidGroup(pairs) || AreReferencesRigidByRelation(pairs)) return true;
  return isOneBody && AreRigidInAnotherInstance(pairs, isOneInstance ? instance : nullptr);
}

bool ConfigureManagerBase::AreRigidByModel(const Pairs& pairs, bool allowFacePair) {
  std::vector<int> entities;
  entities.reserve(pairs.size());
  for (const RefDefPair& pair : pairs) entities.push_back(pair.entity);
  const bool areTwo = entities.size() == 2;
  if (!std::ranges::all_of(entities, [](int entity) { return BXUtils().EntityIsFace(entity); })) {
    return areTwo && interaction_->AreEntitiesInSameRigidOccurrence(entities);
  }
  return interaction_->AreFacesRigid(entities) ||
         (allowFacePair && areTwo && CanDefineRPFUnderRigidityForFacePair({entities[0], entities[1]}));
}

// The entities move with the part, so what holds them in one instance holds them in all.
bool ConfigureManagerBase::AreRigidInAnotherInstance(Pairs pairs, const Instance* instance) {
  if (!IsAnyRelationOfType(QOR::RelationTypeRigid)) return false;
  const auto references = Reference::FindInteractionReferences(interaction_, pairs.front().entity);
  return std::ranges::any_of(references, [&](const Reference* reference) {
    if (reference->GetInstance() == instance) return false;
    for (RefDefPair& pair : pairs) pair.instance = reference->GetInstance();
    return AreReferencesRigidByRelation(pairs);
  });
}

}  // namespace VOVERAD019
