/*
 * Collects partners of the given faces under symmetries, each paired with the entity of the
 * symmetry plane. Find asks two sources for each face: first the relations of the face and its
 * classes, then the relationships found by geometry. The order matters, since the first source
 * notes partners in visited_ and the second leaves those out. That set starts empty for each face,
 * while relations_ and relationships_ last as long as the object, so a second Find on it skips the
 * symmetries already gone through.
 */
#include "modelling/MirroredFaces.h"

#include <algorithm>

#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

// The one of the two that does not lie among the faces while the other does; 0 for none.
int GetPartner(int first, int second, const std::set<int>& faces) {
  return faces.contains(first) ? second : faces.contains(second) ? first : 0;
}

}  // namespace

std::vector<std::pair<int, int>> MirroredFaces::Find(const std::set<int>& faces) {
  found_.clear();
  for (const int face : faces) {
    visited_.clear();
    GetSymmetricFacesFromRelations(face, faces);
    GetSymmetricFacesFromFoundRelationships(face, faces);
  }
  return std::exchange(found_, {});
}

bool MirroredFaces::StandsStill(const RefDefPair& plane) const {
  Solver& solver = *interaction_.GetSolver();
  bool canMove = false;
  // A plane that is not in the solver, or for which the solver gives no answer, does not count as
  // standing still. The flag is read only after the question has succeeded.
  return solver.IsEffectivelyInSolver(plane) && solver.IsAbleToMove(plane, canMove) && !canMove;
}

// Its own, and those of the classes that it is a member of.
void MirroredFaces::GetSymmetricFacesFromRelations(int face, const std::set<int>& faces) {
  const Reference* const reference = interaction_.FindInReferenceMap({face, nullptr}, false);
  if (!reference) return;
  std::vector<Relation*> relations = reference->GetRelations();
  for (const EquivalenceClass* const equivalenceClass : reference->GetEquivalenceClasses()) {
    // Only classes of identical members count, and only when they have a head, whose relations
    // then hold for the face as well.
    const Reference* const head = equivalenceClass->IsIdenticalClass() ? equivalenceClass->GetHeadReference() : nullptr;
    if (!head) continue;
    const std::vector<Relation*> ofClass = head->GetRelations();
    relations.insert(relations.end(), ofClass.begin(), ofClass.end());
  }
  for (const Relation* const relation : relations) {
    // The third reference is the plane, which AddPartners reads without asking for the size again.
    if (relation->GetRelationType() != QOR::RelationTypeSymmetric || relation->GetReferences().size() < 3) continue;
    // The same relation can be reached from both of its faces, or through a class head, so its tag
    // lets it through just once.
    if (relations_.insert(relation->GetTag()).second) AddPartners(*relation, faces);
  }
}

void MirroredFaces::AddPartners(const Relation& relation, const std::set<int>& faces) {
  const auto& ends = relation.GetReferences();
  const RefDefPair plane = ends[2]->GetRefDefPair();
  if (!StandsStill(plane)) return;
  std::vector<std::pair<ReferenceBase*, ReferenceBase*>> pairs;
  // A class head stands for its members, so the relation is asked for the actual pairs. Otherwise
  // its two ends are the only pair.
  if (interaction_.IsEntityReferenceEquivalenceClassHead(ends[0]->GetRefDefPair().entity) ||
      interaction_.IsEntityReferenceEquivalenceClassHead(ends[1]->GetRefDefPair().entity)) {
    int count = 0;
    std::vector<RefDefPair> first, second;
    relation.GetPairsThatSatisfyRelation(count, first, second, false);
    for (std::size_t i = 0; i < first.size(); ++i) {
      Reference* const a = interaction_.FindInReferenceMap(first[i], false);
      Reference* const b = interaction_.FindInReferenceMap(second[i], false);
      if (a && b) pairs.emplace_back(a, b);
    }
  } else {
    pairs.emplace_back(ends[0], ends[1]);
  }
  const FoundDataManager& found = interaction_.GetFoundDataManager();
  for (const auto& [first, second] : pairs) {
    const int partner = GetPartner(first->GetRefDefPair().entity, second->GetRefDefPair().entity, faces);
    if (!partner) continue;
    // The partner is noted before the test for relaxed memberships. One that is relaxed is thus
    // not reported here, and the search by geometry does not bring it back for this face.
    visited_.insert(partner);
    if (!found.IsMembershipRelaxed(first, &relation) && !found.IsMembershipRelaxed(second, &relation)) {
      found_.emplace_back(partner, plane.entity);
    }
  }
}

// Only where the edit has found relationships by geometry.
void MirroredFaces::GetSymmetricFacesFromFoundRelationships(int face, const std::set<int>& faces) {
  if (interaction_.GetGeometricFindOptions()->GetGeometricFindAlgorithm() !=
      QOR::GeometricFindAlgorithmEquivalenceClassBased) {
    return;
  }
  std::vector<FoundRelationship*> relationships;
  interaction_.GetRelationshipFinder().CompleteSeedWithoutFrameworkCreation({face, nullptr}, relationships);
  // The list grows during the loop, hence the index and the count taken beforehand. If the first
  // of three relationships is identical and has two users, the list ends with five, but only the
  // first three are looked at for users.
  for (std::size_t i = 0, count = relationships.size(); i < count; ++i) {
    if (relationships[i]->GetType() != QOR::GeometricFindRelationshipTypeIdentical) continue;
    for (const auto& [user, instance] : relationships[i]->GetUsingRelationships()) relationships.push_back(user);
  }
  for (const FoundRelationship* const relationship : relationships) {
    // The identifier is noted last, so only symmetries between different faces get into the set.
    if (relationship->GetType() != QOR::GeometricFindRelationshipTypeSymmetric || relationship->IsSelfSymmetry() ||
        !relationships_.insert(relationship->GetIdentifier()).second) {
      continue;
    }
    const RefDefPair plane = relationship->GetAuxiliarRefDefPair(0);
    if (!StandsStill(plane)) continue;
    for (const auto& [first, second] : relationship->GetPairsThatSatisfyRelationship()) {
      const int partner = GetPartner(first.entity, second.entity, faces);
      // Partners found here are not added to visited_, so one can be reported again with another
      // plane.
      if (partner && !visited_.contains(partner)) found_.emplace_back(partner, plane.entity);
    }
  }
}

}  // namespace VOVERAD019
