// Relations around an entity, and what the find of this configure has to do with them.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureFoundData.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/FilterCornerCPFs.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/RelationFinder.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"

namespace VOVERAD019 {
namespace {

// Answers what a configure asks about the relations around an entity and about what the find made
// or met. Most of the short queries switch on the find algorithm: a relation-based find is
// answered by the relation finder, a class-based one by the non-persistent object manager, and
// another algorithm gets false. Visits to equivalence classes and the behaviour of supporting
// references are remembered in metClasses_ and supportingBehaviours_, so those answers depend on
// what was asked before. The remaining methods walk from an entity through its references to their
// relations and look at the other end.
bool IsCircle(int entity) { return BXUtils().EntityGetGeometryDefinition(entity) == EntityClass::Circle; }

}  // namespace

// The relation-based options are asked for one pairing, plane against cylinder, while the
// class-based ones are asked for the tangent type as a whole. The two branches are therefore not
// equally wide.
bool ConfigureManagerBase::LooksForTangents() const {
  const GeometricFindOptions& options = *interaction_->GetGeometricFindOptions();
  switch (GetGeometricFindAlgorithm()) {
    case QOR::GeometricFindAlgorithmRelationBased:
      return options.IsRelationWanted(QOR::FindRelationTypeTangentAtEdge, EntityClass::Plane, EntityClass::Cylinder, 1);
    case QOR::GeometricFindAlgorithmEquivalenceClassBased:
      return options.IsRelationshipTypeDesired(QOR::GeometricFindRelationshipTypeTangentAtEdge);
    default:
      return false;
  }
}

// Created and found are separate questions with the same dispatch. WasFoundByFind picks between
// them by algorithm, so a new algorithm needs a case in both.
bool ConfigureManagerBase::IsRelationCreated(const Relation* relation) const {
  switch (GetGeometricFindAlgorithm()) {
    case QOR::GeometricFindAlgorithmRelationBased:
      return interaction_->GetRelationFinder().IsCreatedRelation(relation);
    case QOR::GeometricFindAlgorithmEquivalenceClassBased:
      return interaction_->GetNonPersistentObjectManager().IsCreatedRelation(relation);
    default:
      return false;
  }
}

bool ConfigureManagerBase::IsRelationFound(const Relation* relation) const {
  switch (GetGeometricFindAlgorithm()) {
    case QOR::GeometricFindAlgorithmRelationBased:
      return interaction_->GetRelationFinder().IsFoundRelation(relation);
    case QOR::GeometricFindAlgorithmEquivalenceClassBased:
      return interaction_->GetNonPersistentObjectManager().IsFoundRelation(relation);
    default:
      return false;
  }
}

bool ConfigureManagerBase::IsVirtualVertexCreated(const VirtualVertex* virtualVertex) const {
  switch (GetGeometricFindAlgorithm()) {
    case QOR::GeometricFindAlgorithmRelationBased:
      return interaction_->GetRelationFinder().IsCreatedVirtualVertex(virtualVertex);
    case QOR::GeometricFindAlgorithmEquivalenceClassBased:
      return interaction_->GetNonPersistentObjectManager().IsCreatedVirtualVertex(virtualVertex);
    default:
      return false;
  }
}

// The algorithm is tested first, so the object manager is not consulted for a relation-based find.
bool ConfigureManagerBase::IsEquivalenceClassCreated(const EquivalenceClass* equivalenceClass) const {
  return GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased &&
         interaction_->GetNonPersistentObjectManager().IsCreatedEquivalenceClass(equivalenceClass);
}

bool ConfigureManagerBase::IsEquivalenceClassFound(const EquivalenceClass* equivalenceClass) const {
  return GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased &&
         interaction_->GetNonPersistentObjectManager().IsFoundEquivalenceClass(equivalenceClass);
}

// The head of a class that the solver does not have comes with it, should it ever need the class.
ConfigureManagerBase::ClassVisit ConfigureManagerBase::VisitEquivalenceClass(EquivalenceClass* equivalenceClass,
                                                                             const EquivalenceClass* recordedWith) {
  const bool hasHead = equivalenceClass->GetHeadReference();
  // Without a companion the class is recorded under its own tag. The tag is stored on the first
  // visit only, since try_emplace leaves an existing entry as it is.
  const int record = (recordedWith ? recordedWith : equivalenceClass)->GetTag();
  const auto [met, isNew] = metClasses_.try_emplace(equivalenceClass, MetClass{hasHead, record});
  if (isNew) return ClassVisit::First;
  // Nothing is new if the class still lacks a head, or if it had one at an earlier visit.
  if (!hasHead || met->second.hadHead) return ClassVisit::Done;
  // Set before the lookup, so a late head is announced once. A class met without a head gives
  // First, met so again Done, then with a head ForHead or NotInSolver, and Done from there on.
  met->second.hadHead = true;
  // Looks under the tag of the first visit, whatever recordedWith says now. A class without any
  // record counts as ForHead.
  const ConfigureFoundData* const known = foundData_->ContainsQORObject(met->second.recordedAs);
  return known && !known->isAddedToSolver ? ClassVisit::NotInSolver : ClassVisit::ForHead;
}

bool ConfigureManagerBase::HasRelationOfTypeToDrag(int entity, QOR::RelationType type) const {
  if (!operationsManager_) return false;
  return std::ranges::any_of(operationsManager_->GetRelationsToChange(), [&](const Relation* relation) {
    return relation->GetRelationType() == type &&
           std::ranges::find(relation->GetReferences(), entity, &ReferenceBase::GetEntityTag) !=
               relation->GetReferences().end();
  });
}

QOR::RelationEndBehaviourType ConfigureManagerBase::DetermineSupportingReferenceBehaviour(ReferenceBase* reference,
                                                                                          bool* hasOwnRelation) {
  // Cleared up front, so the caller's flag is defined on the early return too.
  if (hasOwnRelation) *hasOwnRelation = false;
  const int entity = reference->GetEntityTag();
  // Anything in an instance, and anything that is neither a face nor a profile entity, moves
  // without a look at its relations and without an entry in the cache.
  if (reference->GetInstance() || !(BXUtils().EntityIsFace(entity) || interaction_->IsProfileEntity(entity))) {
    return QOR::RelationEndBehaviourTypeMoving;
  }
  // Kept by reference pointer, flag and behaviour together, so a later call gets both without a
  // new search. Relations added in between do not change an answer already stored.
  const auto [known, isNew] = supportingBehaviours_.try_emplace(reference);
  if (isNew) known->second = ComputeSupportingBehaviour(entity);
  if (hasOwnRelation) *hasOwnRelation = known->second.hasOwnRelation;
  return known->second.behaviour;
}

// Of all relations that the supporting faces have, the freest end counts. Without one of the entity's own it moves.
ConfigureManagerBase::SupportingBehaviour ConfigureManagerBase::ComputeSupportingBehaviour(int entity) {
  // A named local, so it lasts until the function returns and spans all lookups below.
  const FilterCornerCPFs filter(*interaction_, true);
  std::set<int> considered;
  // True means that no filtering is needed. Otherwise only relations whose tags were collected
  // count.
  const bool areAllConsidered = CollectAddedRelationIds(considered);

  // Starts at the most held value, from which std::min below can only go down towards Moving.
  SupportingBehaviour found = {QOR::RelationEndBehaviourTypeFixed, false};
  for (const int face : KYMUtils::FindSupportingPlateFaces(GetVersion(), entity)) {
    for (const Reference* const reference : interaction_->FindAllInReferenceMap(face, nullptr)) {
      for (const Relation* const relation : reference->GetRelations()) {
        if (!areAllConsidered && !considered.contains(relation->GetTag())) continue;
        QOR::RelationEndBehaviourType behaviour{};
        // A relation that has no say about this reference neither changes the behaviour nor counts
        // as one of the entity's own.
        if (!relation->GetSupportingBehaviour(reference, behaviour)) continue;
        found.behaviour = std::min(found.behaviour, behaviour);
        found.hasOwnRelation = found.hasOwnRelation || face == entity;
        // Moving has to be the lowest value of the enum for this exit to agree with std::min; no
        // later relation could then change the behaviour.
        if (behaviour == QOR::RelationEndBehaviourTypeMoving) return found;
      }
    }
  }
  // If only a neighbouring supporting face yields Fixed, the result is still Moving. The same
  // Fixed on the entity itself stays Fixed.
  if (!found.hasOwnRelation) found.behaviour = QOR::RelationEndBehaviourTypeMoving;
  return found;
}

bool ConfigureManagerBase::BehaviourGroupSharesAxisWithOutside(const std::set<int>& faces) {
  if (GetGeometricFindAlgorithm() != QOR::GeometricFindAlgorithmEquivalenceClassBased) return false;
  // Outside means in no instance and not one of the given faces. A member in an instance does not
  // count, even on the same axis.
  const auto isOutside = [&faces](const RefDefPair& pair) { return !pair.instance && !faces.contains(pair.entity); };
  const auto leadsOutside = [&isOutside](const FoundRelationship* tie) {
    const bool isOnAxis = tie->GetType() == QOR::GeometricFindRelationshipTypeSameAxis ||
                          tie->GetType() == QOR::GeometricFindRelationshipTypeCoplaxis;
    return isOnAxis && std::ranges::any_of(tie->GetMemberRefDefPairs(), isOutside);
  };
  return std::ranges::any_of(faces, [&](int face) {
    // A fresh list for each face, so ties of one face are not judged again with the next. The
    // search ends at the first face that leads outside.
    std::vector<FoundRelationship*> ties;
    interaction_->GetRelationshipFinder().CompleteSeedWithoutFrameworkCreation({face, nullptr}, ties);
    return std::ranges::any_of(ties, leadsOutside);
  });
}

// Adds to facesByPlate without clearing it, so results of several plates can be gathered in one
// map. A partner face is listed once for each symmetric relation that leads to it.
void ConfigureManagerBase::FindSymmetricLayerFacesOfPlate(int plate, std::map<int, std::vector<int>>& facesByPlate) {
  std::vector<int> layerFaces;
  KYMUtils::AskPlateLayerFacesBySide(GetVersion(), plate, nullptr, &layerFaces);
  for (const int face : layerFaces) {
    Pairs pairs;
    AddEntityRefDefPairs({face, nullptr}, pairs, true);
    for (const RefDefPair& pair : pairs) {
      const Reference* const reference = interaction_->FindInReferenceMap(pair, false);
      if (!reference) continue;
      for (Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeSymmetric)) {
        if (IsRelationRelaxed(relation)) continue;
        // Takes whichever of the first two references is not the one we came from.
        const ReferenceBase* const other = relation->GetReference(relation->GetReference(0) == reference ? 1 : 0);
        if (other->GetInstance() != pair.instance || !interaction_->Model()->FaceIsLayerFace(other->GetEntityTag()))
          continue;
        // The key is the plate of the partner face, not the plate that was asked about.
        facesByPlate[interaction_->Model()->FaceGetPlate(other->GetEntityTag())].push_back(other->GetEntityTag());
      }
    }
  }
}

bool ConfigureManagerBase::IsSectionSourceOfCoincidentCircles(int entity) const {
  if (!interaction_->IsASourceEntityForSection(entity)) return false;
  const auto isTiedToCircle = [](const Reference* reference) {
    return std::ranges::any_of(reference->CollectRelationsOfType(QOR::RelationTypeCoincident), [&](auto* relation) {
      const int first = relation->GetReference(0)->GetEntityTag();
      // Picks the end with the other entity tag, so it does not matter in which order the relation
      // holds its two references.
      return IsCircle(first == reference->GetEntityTag() ? relation->GetReference(1)->GetEntityTag() : first);
    });
  };
  return std::ranges::any_of(interaction_->GetSectionEntities(entity), [&](int sectionEntity) {
    return IsCircle(sectionEntity) &&
           std::ranges::any_of(Reference::FindInteractionReferences(interaction_, sectionEntity), isTiedToCircle);
  });
}

}  // namespace VOVERAD019
