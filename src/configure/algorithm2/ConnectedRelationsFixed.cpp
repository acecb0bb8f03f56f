// What fixed relations hold, and what moves with a body's coordinate system.

#include <algorithm>

#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Answers whether references are held by fixed relations, and whether entities lie on one body
// that has a coordinate system. The methods first turn a pair into a reference with FindReference
// and give a negative answer when there is none. Relations whose membership has been relaxed do
// not count as holding. The body questions all end in AreEntitiesOnOneCoordinateSystemBody, which
// compares the bodies that the manager reports for a list of entities. Nothing is changed here
// except what the caller passes in to be filled.
bool ConnectedRelations::IsRefDefPairHeadReference(const RefDefPair& pair, EquivalenceClass** headed) const {
  const Reference* const reference = FindReference(pair);
  return reference && reference->IsEquivalenceClassHeadReference(headed);
}

bool ConnectedRelations::IsRefDefPairHeadReferenceOfIdenticalClasses(const RefDefPair& pair,
                                                                     EquivalenceClass** headed) const {
  EquivalenceClass* found = nullptr;
  if (!IsRefDefPairHeadReference(pair, &found)) return false;
  // Written before the class is tested, so the caller can receive a class together with the answer
  // false.
  if (headed) *headed = found;
  return found->IsIdenticalClass();
}

// A boundary relation is needed here: one that fixes just the axis or the centre does not count,
// unlike in IsEquivalenceClassFixed. Without such a relation, the end behaviour that the manager
// determines for the reference can still make it fixed.
bool ConnectedRelations::HasFixedRelation(const RefDefPair& pair) const {
  Reference* const reference = FindReference(pair);
  if (!reference) return false;
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  const bool isHeld =
      std::ranges::any_of(reference->CollectRelationsOfType(QOR::RelationTypeFixed), [&](const Relation* relation) {
        return !found.IsMembershipRelaxed(reference, relation) &&
               relation->GetRelationSubtype(reference) == QOR::RelationSubtypeBoundary;
      });
  return isHeld || manager_.DetermineSupportingReferenceBehaviour(reference) == QOR::RelationEndBehaviourTypeFixed;
}

// The strongest holding counts, of any member.
bool ConnectedRelations::IsEquivalenceClassFixed(EquivalenceClass& equivalenceClass, ClassFixing& fixing) const {
  const auto edited = manager_.GetOperationsManager()->GetEquivalenceClasses();
  // A class that is being edited or is due to be relaxed counts as free. This leaves before fixing
  // is touched, so fixing has a meaning only when the answer is true.
  if (edited.contains(&equivalenceClass) || AutoRelaxIncludesEC(&equivalenceClass)) return false;
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  std::set<QOR::RelationSubtype> subtypes;
  fixing.relations.clear();
  for (const RefDefPair& pair : equivalenceClass.GetAllReferences(true)) {
    const Reference* const reference = FindReference(pair);
    if (!reference) continue;
    // The head and references in an instance count as members without asking for relaxation; the
    // others count as long as their membership in the class holds.
    const bool isMember = reference->IsEquivalenceClassHeadReference() || reference->GetInstance() ||
                          !found.IsMembershipRelaxed(reference, &equivalenceClass);
    if (!isMember) continue;
    for (Relation* const relation : reference->CollectRelationsOfType(QOR::RelationTypeFixed)) {
      if (found.IsMembershipRelaxed(reference, relation)) continue;
      subtypes.insert(relation->GetRelationSubtype(reference));
      fixing.relations.push_back(relation);
    }
  }
  // The order of this list is the ranking. If one member is fixed by its centre and another by its
  // axis, boundary is not found, axis is, and the answer is true with subtype Axis, while
  // fixing.relations keeps both relations.
  for (const auto subtype : {QOR::RelationSubtypeBoundary, QOR::RelationSubtypeAxis, QOR::RelationSubtypeCentre}) {
    fixing.subtype = subtype;
    if (subtypes.contains(subtype)) return true;
  }
  return false;
}

bool ConnectedRelations::AreEntitiesOnOneCoordinateSystemBody(const std::vector<int>& entities) const {
  std::set<QORBody> bodies;
  // One entity without such a body settles the answer, and the rest are not looked at. An empty
  // list passes all_of but leaves no body, so the size test below makes it false. Entities on two
  // bodies give a size of 2 and are false as well.
  const bool areAll = std::ranges::all_of(entities, [&](int entity) {
    CoordinateSystem* system = nullptr;
    if (!manager_.IsEntityOnBodyWithCoordinateSystem(entity, &system)) return false;
    bodies.insert(system->GetBody());
    return true;
  });
  return areAll && bodies.size() == 1;
}

// The head of a class stands for members that can lie elsewhere.
bool ConnectedRelations::IsOnOneCoordinateSystemBody(const Pairs& pairs, int entity) const {
  const bool isFindByClasses = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  const auto isHead = [this](const RefDefPair& pair) { return IsRefDefPairHeadReference(pair); };
  if (pairs.size() < 2 || (isFindByClasses && std::ranges::any_of(pairs, isHead))) return false;
  std::vector<int> entities = {entity};
  for (const RefDefPair& pair : pairs) entities.push_back(pair.entity);
  return AreEntitiesOnOneCoordinateSystemBody(entities);
}

// Every list starts with the entity of the reference itself, so the relations are all measured
// against the body it lies on. A reference without relations gives false, which needs its own test
// because all_of is true for an empty list.
bool ConnectedRelations::AreRelationsOfReferenceOnOneCoordinateSystemBody(const ReferenceBase& reference) const {
  const std::vector<Relation*> relations = reference.GetRelations();
  return !relations.empty() && std::ranges::all_of(relations, [&](const Relation* relation) {
    std::vector<int> entities = {reference.GetEntityTag()};
    for (const ReferenceBase* const each : relation->GetReferences()) AppendEntities(*each, entities);
    return AreEntitiesOnOneCoordinateSystemBody(entities);
  });
}

}  // namespace VOVERAD019
