// Relations that hold what they tie as one body.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

// Of pairs that belong together, the partners of an entity.
void AppendPartners(const Pairs& first, const Pairs& second, int entity, Pairs& partners) {
  // The lists run in parallel and must be equally long. For first {a, b}, second {c, a} and entity
  // a, the partners are c and then b.
  for (std::size_t i = 0; i < first.size(); ++i) {
    if (first[i].entity == entity) partners.push_back(second[i]);
    if (second[i].entity == entity) partners.push_back(first[i]);
  }
}

}  // namespace

// A relation that does not act as a rigid group leaves ties as they are and answers true; false
// means failure. The flag is set before pairs are gathered, so ties can say one body without
// having gained a pair.
bool ConnectedRelations::FollowRigidRelation(Relation* relation, Reference* reference, RigidTies& ties) {
  if (!ShouldAddRelationAsRigidGroups(*relation)) return true;
  ties.areOneBody = true;
  return AddRefDefPairsOfRigidRelation(relation, reference, ties.pairs);
}

// A rigid relation is followed once, from the first end that is reached. The others hold edges of wires.
bool ConnectedRelations::AddRefDefPairsOfRigidRelation(Relation* relation, ReferenceBase* reference, Pairs& pairs) {
  const QOR::RelationType type = relation->GetRelationType();
  const bool isRigid = type == QOR::RelationTypeRigid;
  // The insertion comes before the tests below, so a rigid relation that turns out to be let go
  // also counts as followed.
  if (isRigid && !followedRigidRelations_.insert(relation).second) return true;
  const FoundDataManager& found = BaseOf(interaction_).GetFoundDataManager();
  // A relation with an emptied class is passed over, except while the operation is changing it.
  const bool isEmptied =
      relation->HasEmptyEquivalenceClass() && !manager_.GetOperationsManager()->IsRelationBeingChanged(relation);
  if (relation->GetIsDangling() || !relation->IsReferenceCombinationValid() || manager_.IsRelationRelaxed(relation) ||
      isEmptied || found.IsMembershipRelaxed(reference, relation)) {
    return true;
  }

  if (!isRigid && !relation->ContainsProfileEntities()) return true;
  const int entity = reference->GetEntityTag();
  Pairs first, second;
  if (type == QOR::RelationTypeCoincident) {
    // For an end that lies on an edge, just the partners of this entity are added, not all the
    // pairs of the relation.
    if (relation->IsLiesOnEdgeRelation(first, second)) AppendPartners(first, second, entity, pairs);
    return true;
  }
  if (!isRigid && type != QOR::RelationTypeOffset) return true;
  // The list of ends includes the reference we came from, so its own pair can be added as well.
  for (ReferenceBase* const end : relation->GetReferences()) {
    if (found.IsMembershipRelaxed(end, relation)) continue;
    if (end->IsFEVGReference()) pairs.push_back(end->GetRefDefPair());
    if (!isRigid) continue;
    // A loop cannot be an end of a rigid relation here. The host gets a result and the failure
    // goes back through FollowRigidRelation; pairs gathered so far stay in the list.
    if (end->IsLoopReference()) {
      manager_.SetConfigureResult(QOR::ResultTypeNotAllowed);
      return false;
    }
    EquivalenceClass* headed = nullptr;
    if (end->IsEquivalenceClassHeadReference(&headed)) AddEquivalenceClassData(end, headed);
  }
  int count = 0;
  // The pairs are asked for only when the relation is an offset, because the && stops at a rigid
  // one.
  const bool isOffset = !isRigid && relation->GetPairsThatSatisfyRelation(count, first, second, false);
  if (isOffset) AppendPartners(first, second, entity, pairs);
  return true;
}

// An edge or vertex of a wire goes with what the head of its class is held to, and a vertex with those at its place.
bool ConnectedRelations::FollowRigidRelationsOfWireClass(Reference& reference, RigidTies& ties) {
  // The reference must belong to at least one class, as the first one is used without a test.
  const EquivalenceClass* const shared = reference.GetEquivalenceClass(0);
  Reference* const head = shared->GetHeadReference();
  if (head && head != &reference) {
    const std::vector<Relation*> relations = head->GetRelations();
    // Stops at the first relation that fails, and the failure is passed on.
    const bool areFollowed =
        std::ranges::all_of(relations, [&](Relation* relation) { return FollowRigidRelation(relation, head, ties); });
    if (!areFollowed) return false;
  }
  const RefDefPair pair = reference.GetRefDefPair();
  // The vertices at the same place follow only within an identical class, and only for a vertex.
  if (!shared->IsIdenticalClass() || !kernel_.EntityIsVertex(pair.entity)) return true;
  for (const int vertex : BaseOf(interaction_).GetProfileModelUtils().ProfileVertexGetCoincidentVertices(pair.entity)) {
    if (vertex == pair.entity) continue;
    // The coincident vertices are given the instance of the reference, as the model utility
    // returns bare tags.
    ties.pairs.push_back({vertex, pair.instance});
    ties.areOneBody = true;
  }
  return true;
}

}  // namespace VOVERAD019
