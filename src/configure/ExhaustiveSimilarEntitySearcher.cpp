/*
 * Gathers what is tied to an entity by walking outwards from it: the sources are asked about the
 * start, then about what they answered, until nothing new turns up. Patterns, mirrors, relations
 * and equivalence classes are looked up here through the owner's interaction, while three virtual
 * searches come from the subclass. The sources remember across calls whom they have dealt with, so
 * a later search can come back shorter than an earlier one. A caller that needs the whole group
 * again must therefore keep the first answer.
 */
#include "configure/ExhaustiveSimilarEntitySearcher.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "features/patterns/MirrorManager.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "sheetmetal/LoopReference.h"

namespace VOVERAD019 {

// The lambdas hold this object and reach the virtual searches only when a search runs. Running one
// during construction would meet the pure virtual functions.
ExhaustiveSimilarEntitySearcher::ExhaustiveSimilarEntitySearcher(ConfigureManagerBase& owner)
    : owner_(owner),
      sources_{{[this](int entity) { return GetPatternEntityTags(entity); }},
               {[this](int entity) {
                  MirrorManager* const mirrors = owner_.GetMirrorManager();
                  // With the flag false, a partner found here is still put to this source in its
                  // turn.
                  return mirrors ? mirrors->GetStructurePartnerTags(entity) : Tags();
                },
                false},
               {[this](int entity) { return GetRelationEntityTags(entity); }},
               {[this](int entity) { return FindCoincidentSimilarEntities(entity); }},
               {[this](int entity) { return FindOffsetSimilarEntities(entity); }},
               {[this](int entity) {
                 return owner_.GetInteraction()->GetEquivalenceClasses().empty()
                            ? Tags()
                            : GetEquivalenceClassEntityTags(entity);
               }},
               {[this](int entity) { return FindSectionSimilarEntities(entity); }, false}} {}

// The vector is both result and queue. If patterns answer 5, 6, 7 for 5, it becomes 5, 5, 6, 7:
// the second 5 is skipped, and 6 and 7 go to the other sources but not to patterns again.
ExhaustiveSimilarEntitySearcher::Tags ExhaustiveSimilarEntitySearcher::FindSimilarEntities(int entity) {
  Tags similar = {entity};
  std::set<int> visited;
  for (std::size_t i = 0; i < similar.size(); ++i) {
    // Copied, and reached by index, because the insertion below may move the vector's storage.
    const int next = similar[i];
    if (!visited.insert(next).second) continue;
    for (Source& source : sources_) {
      // Unlike the visited set, this one outlives the call: a second search from the same entity
      // gives that entity alone.
      if (!source.done.insert(next).second) continue;
      const Tags found = source.find(next);
      similar.insert(similar.end(), found.begin(), found.end());
      if (source.areAnswersDone) source.done.insert(found.begin(), found.end());
    }
  }
  return similar;
}

// Takes the entity's counterparts in its patterns, then lets an enclosing pattern widen the list,
// so that nested patterns are covered too. User-defined outer patterns do not widen it.
ExhaustiveSimilarEntitySearcher::Tags ExhaustiveSimilarEntitySearcher::GetPatternEntityTags(int entity) const {
  Tags entities;
  for (const Pattern* const pattern : owner_.GetInteraction()->FindPatternsContainingEntity(entity)) {
    int member = -1;
    std::vector<Reference*> faces;
    pattern->GetPatternedFaces(entity, member, faces, true);
    for (const StructureObject* const parent : pattern->GetStructureObjectParents()) {
      const auto* const outer = dynamic_cast<const Pattern*>(parent);
      if (outer && outer->GetType() != QOR::ObjectTypeUserDefinedPattern) {
        outer->ExpandPatternedFacesFromChildren(member, faces, true);
      }
    }
    for (const Reference* const face : faces) {
      if (face) entities.push_back(face->GetEntityTag());
    }
  }
  return entities;
}

// Mirror images, what has the same size, and what keeps its distance without being free to change it.
ExhaustiveSimilarEntitySearcher::Tags ExhaustiveSimilarEntitySearcher::GetRelationEntityTags(int entity) const {
  Interaction* const interaction = owner_.GetInteraction();
  const FoundDataManager& foundData = interaction->GetFoundDataManager();
  Tags entities;
  for (const Reference* const reference : Reference::FindInteractionReferences(interaction, entity)) {
    for (Relation* const relation : reference->GetRelations()) {
      // An offset ties only while its distance is not left to rules. Offsets between loops are
      // left out here and go through their edge pairs below.
      const bool isTie = relation->GetRelationType() == QOR::RelationTypeSymmetric ||
                         relation->GetRelationType() == QOR::RelationTypeSimilar ||
                         (relation->GetRelationType() == QOR::RelationTypeOffset && !relation->IsLoopOffsetRelation() &&
                          !interaction->DefineOffsetRelationDistanceAsRules(relation));
      if (!isTie || relation->IsRelaxed() || foundData.IsMembershipRelaxed(reference, relation)) continue;
      // Just the first two references count as partners; a third, at index 2, is not looked at.
      for (int i = 0; i < std::min(2, relation->GetNumReferences()); ++i) {
        const ReferenceBase* const other = relation->GetReference(i);
        // Compared by tag, since one entity can have several references.
        if (other->GetEntityTag() != entity && !foundData.IsMembershipRelaxed(other, relation)) {
          entities.push_back(other->GetEntityTag());
        }
      }
    }
    if (!interaction->GetLoops().empty()) AddLoopOffsetPartners(*reference, entities);
  }

  const GeometricFindOptions* const options = interaction->GetGeometricFindOptions();
  if (owner_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased &&
      options->GetSelfSymmetricBehaviour() == QOR::SelfSymmetricBehaviourTypeAutomatic) {
    AddSelfSymmetricEntities(entity, entities);
  }
  BXUtils kernel;
  const EntityClass geometry = kernel.EntityGetGeometryClass(entity);
  // Comes last so that it also covers loop partners and self-symmetric entities: for a line, a
  // circle among them is dropped.
  std::erase_if(entities, [&](int other) { return kernel.EntityGetGeometryClass(other) != geometry; });
  return entities;
}

// Joins the edge's own loop offsets with those on the reference that stands for its whole loop. A
// relation found in both places is listed once.
std::vector<Relation*> ExhaustiveSimilarEntitySearcher::GetLoopOffsetRelations(const Reference& edge) const {
  std::vector<Relation*> relations = edge.GetRelations();
  std::erase_if(relations, [](const Relation* relation) { return !relation->IsLoopOffsetRelation(); });
  Loop* const loop = edge.GetOwningLoop();
  const LoopReference* const whole = loop ? owner_.GetInteraction()->FindInLoopReferenceMap(loop, nullptr) : nullptr;
  if (!whole) return relations;
  for (Relation* const relation : whole->CollectRelationsOfType(QOR::RelationTypeOffset)) {
    if (!std::ranges::count(relations, relation)) relations.push_back(relation);
  }
  return relations;
}

void ExhaustiveSimilarEntitySearcher::AddLoopOffsetPartners(const Reference& edge, Tags& entities) const {
  const OperationsManager* const operations = owner_.GetInteraction()->GetOperationsManager();
  for (const Relation* const relation : GetLoopOffsetRelations(edge)) {
    // An offset whose value is free, or is being changed by the edit, does not make its edges
    // alike.
    if (!relation->GetIsValueConstrained() || operations->IsRelationBeingChanged(relation)) continue;
    for (const auto& [first, second] : relation->GetAllOffsetLoopEdgePairs()) {
      // The edge may be on either side of a pair, and is recognised by its address, not by its
      // tag.
      if (first == &edge) entities.push_back(second->GetEntityTag());
      if (second == &edge) entities.push_back(first->GetEntityTag());
    }
  }
}

}  // namespace VOVERAD019
