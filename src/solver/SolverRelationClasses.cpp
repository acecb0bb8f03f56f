// What a relation holds besides its references: boundaries, further symmetric entities, and members that an
// equivalence class does not hold.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {

// A profile's own curves take the place of their classes.
void SolverRelation::ResolveEquivalenceClassReferences(ReferenceList& references) const {
  // Without profiles the head references stand for their classes and the list is left as it is.
  if (BaseOf(relation_.GetInteraction())->GetProfiles().empty()) return;
  const QOR::RelationType type = relation_.GetRelationType();
  const bool isResolved = type == QOR::RelationTypeTangent || type == QOR::RelationTypeCoincident ||
                          type == QOR::RelationTypeOffset || type == QOR::RelationTypeSymmetric;
  // The list is changed in place, so the caller bonds the members found here and later passes the
  // same list to AddEquivalenceClassBonds.
  if (isResolved && relation_.IsBetweenEquivalenceClasses().size() == 2) ResolveClassMembers(references);
}

// The sides of a symmetry correspond boundary by boundary.
bool SolverRelation::AddBoundaryReferenceBonds() {
  if (relation_.GetNumReferences() < 2) return true;
  const std::vector<Reference*> first = relation_.GetReferenceBoundaryReferences(relation_.GetReference(0));
  if (first.empty()) return true;
  const std::vector<Reference*> second = relation_.GetReferenceBoundaryReferences(relation_.GetReference(1));
  const std::set<const Reference*, TaggedEntityPtrLessThan> excluded = GetEndsOfRelaxedEdges();
  ReferenceBase* const middle = relation_.GetReference(2);
  for (std::size_t i = 0; i < first.size(); ++i) {
    // An entity that both sides share needs no partner, and the ends of relaxed edges must stay
    // free, or they would still hold the edge in place.
    if (first[i] == second[i] || excluded.contains(first[i]) || excluded.contains(second[i])) continue;
    // The two sides come before the middle, as in the relation itself. The pair passes through the
    // same path as the main bond, so it gets the relation's type but, with bonds_ already filled,
    // no help data.
    const ReferenceList pair = {
        {first[i], GeometrySubtype::Whole}, {second[i], GeometrySubtype::Whole}, {middle, GeometrySubtype::Whole}};
    if (!AddBondForReferences(pair)) return false;
  }
  return true;
}

// Edges that the relation no longer holds leave their ends free too.
std::set<const Reference*, TaggedEntityPtrLessThan> SolverRelation::GetEndsOfRelaxedEdges() const {
  std::set<const Reference*, TaggedEntityPtrLessThan> ends;
  const auto addEndsOf = [&](const ReferenceBase* member) {
    // Only edges that the relation has let go add their ends; null members and other entities are
    // passed over.
    if (!member || !BXUtils().EntityIsEdge(member->GetEntityTag()) || !IsRelaxed(member)) return;
    for (const int vertex : BXUtils().EdgeGetVertices(member->GetEntityTag())) {
      // A vertex that the interaction has no reference for cannot turn up among the boundary
      // references, so it is left out.
      if (const Reference* const end = BaseOf(relation_.GetInteraction())->FindInReferenceMap(vertex, nullptr)) {
        ends.insert(end);
      }
    }
  };
  for (const ReferenceBase* const reference : relation_.GetReferences()) {
    EquivalenceClass* headOf = nullptr;
    // A head stands for its class, so each member is looked at, not just the head. A relaxed
    // member alone is enough to free its own two ends.
    if (reference->IsEquivalenceClassHeadReference(&headOf)) {
      for (const Reference* const member : headOf->GetAllMemberReferences()) addEndsOf(member);
    } else if (reference->IsFEVGReference()) {
      addEndsOf(reference);
    }
  }
  return ends;
}

bool SolverRelation::AddEquivalenceClassBonds(const ReferenceList& references) {
  const QOR::RelationType type = relation_.GetRelationType();
  const std::vector<EquivalenceClass*> classes = relation_.IsBetweenEquivalenceClasses();
  const bool areTwoClasses = classes.size() == 2;
  if (type == QOR::RelationTypeSymmetric) {
    const bool areIdentical = areTwoClasses && std::ranges::all_of(classes, &EquivalenceClass::IsIdenticalClass);
    // Member bonds need two classes that are both identical ones. Otherwise they are skipped
    // without failing, and the further symmetric pairs are still added.
    return (!areIdentical || AddSymmetricMemberBonds(classes)) && AddSymmetricPairBonds();
  }
  // Types that cannot hold for some members only, and relations not between exactly two classes,
  // succeed here with nothing added.
  return !TraitsOf(type).CanHoldForSomeMembers() || !areTwoClasses || AddRelaxedMemberBonds(classes, references);
}

// An entity that is its own mirror image lies in the middle.
bool SolverRelation::AddSymmetricPairBonds() {
  if (symmetricPairs_.empty()) return true;
  // Reference 2 is the middle of the symmetry; without its geometry no pair can be bonded, and the
  // relation fails.
  GeometryBase* const middle = solver_.FindGeometry(relation_.GetReference(2), false);
  if (!middle) return false;
  const auto findGeometry = [this](const RefDefPair& pair) -> GeometryBase* {
    // As for references, the entity is entered in the body map before its geometry is looked up.
    const bool isKnown = solver_.AddToBodyStarMap(pair, QOR::ReferenceBehaviourModelling, GeometrySubtype::Whole);
    return isKnown ? solver_.FindGeometry(pair, false) : nullptr;
  };
  return std::ranges::all_of(symmetricPairs_, [&](const auto& pair) {
    GeometryBase* const first = findGeometry(pair.first);
    GeometryBase* const second = findGeometry(pair.second);
    if (!first || !second) return false;
    // MakeBonds is called directly because the type differs from pair to pair and does not follow
    // from the relation. Neither type has a value, hence the zero.
    return first == second ? MakeBonds({first, middle}, DimSysDTypeCoincident, 0)
                           : MakeBonds({first, second, middle}, DimSysDTypeSymmetric, 0);
  });
}

}  // namespace VOVERAD019
