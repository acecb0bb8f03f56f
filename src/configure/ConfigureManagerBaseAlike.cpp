// Entities that the host has tied together as alike.

#include <algorithm>

#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

using Classes = std::set<EquivalenceClass*, TaggedEntityPtrLessThan>;

bool IsOfOneShape(const EquivalenceClass& equivalenceClass) {
  return equivalenceClass.IsIdenticalClass() || equivalenceClass.GetClassType() == QOR::EquivalenceClassTypeSameShape;
}

const ReferenceBase* GetOtherEnd(const Relation& relation, int entity) {
  const ReferenceBase* other = nullptr;
  for (int i = 0; i < std::min(2, relation.GetNumReferences()); ++i) {
    if (relation.GetReference(i)->GetEntityTag() != entity) other = relation.GetReference(i);
  }
  return other;
}

// Those above, those below, and those on the other side of a symmetry.
std::vector<EquivalenceClass*> GetNeighbours(const EquivalenceClass& equivalenceClass) {
  std::vector<EquivalenceClass*> neighbours;
  for (const auto& [parent, instance] : equivalenceClass.GetParents()) neighbours.push_back(parent);
  for (Object* const member : equivalenceClass.GetMembers()) {
    auto* const reference = ObjectCast<EquivalenceClassReference>(member);
    auto* const below = reference ? reference->GetEquivalenceClass() : ObjectCast<EquivalenceClass>(member);
    if (below) neighbours.push_back(below);
  }
  const Reference* const head = equivalenceClass.IsIdenticalClass() ? equivalenceClass.GetHeadReference() : nullptr;
  for (const Relation* const relation : head ? head->GetRelations() : std::vector<Relation*>()) {
    const bool isSymmetry = relation->GetRelationType() == QOR::RelationTypeSymmetric;
    const ReferenceBase* const opposite = isSymmetry ? GetOtherEnd(*relation, head->GetEntityTag()) : nullptr;
    for (EquivalenceClass* const other :
         opposite ? opposite->GetEquivalenceClasses() : std::vector<EquivalenceClass*>()) {
      if (other->IsIdenticalClass()) neighbours.push_back(other);
    }
  }
  return neighbours;
}

void CollectFromClasses(EquivalenceClass& equivalenceClass, Classes& visited, std::set<int>& entities) {
  if (!IsOfOneShape(equivalenceClass) || !visited.insert(&equivalenceClass).second) return;
  for (const RefDefPair& pair : equivalenceClass.GetAllReferences()) entities.insert(pair.entity);
  for (EquivalenceClass* const next : GetNeighbours(equivalenceClass)) CollectFromClasses(*next, visited, entities);
}

}  // namespace

std::vector<int> ConfigureManagerBase::GetEntitiesTiedAsAlike(int entity, Classes& visited) const {
  std::vector<int> alike;
  for (const Reference* const reference : Reference::FindInteractionReferences(interaction_, entity)) {
    for (Object* const user : reference->GetUsingObjects()) {
      if (const auto* const relation = ObjectCast<Relation>(user)) {
        const QOR::RelationType type = relation->GetRelationType();
        const bool isTie = type == QOR::RelationTypeEqualRadius || type == QOR::RelationTypeCoincident ||
                           type == QOR::RelationTypeSymmetric;
        const ReferenceBase* const other = isTie ? GetOtherEnd(*relation, entity) : nullptr;
        if (other) alike.push_back(other->GetEntityTag());
      } else if (auto* const equivalenceClass = ObjectCast<EquivalenceClass>(user)) {
        std::set<int> members;
        CollectFromClasses(*equivalenceClass, visited, members);
        alike.insert(alike.end(), members.begin(), members.end());
      }
    }
  }
  return alike;
}

}  // namespace VOVERAD019
