// Entities that the host has tied together as alike.

#include <algorithm>

#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "interaction/base/ObjectCast.h"
#include "relations/ECWalker.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {
namespace {

// A class passes if it is identical or of the same-shape type. Both the choice of classes to start
// from and the filter on every step rest on this test, so widening it widens the whole walk.
bool IsOfOneShape(const EquivalenceClass& equivalenceClass) {
  return equivalenceClass.IsIdenticalClass() || equivalenceClass.GetClassType() == QOR::EquivalenceClassTypeSameShape;
}

// Looks at no more than the first two references; a third or later one is ignored. For ends 5 and
// 9, entity 5 gives the reference on 9. If both ends are on the entity, or there are no
// references, the result is null, so callers must test it.
const ReferenceBase* GetOtherEnd(const Relation& relation, int entity) {
  const ReferenceBase* other = nullptr;
  for (int i = 0; i < std::min(2, relation.GetNumReferences()); ++i) {
    if (relation.GetReference(i)->GetEntityTag() != entity) other = relation.GetReference(i);
  }
  return other;
}

// To classes above and below, and to those on the other side of a symmetry.
class ECWalkerNextStepForBehaviourGroupEntities : public ECWalkerNextStep {
 public:
  std::vector<EquivalenceClass*> NextECs(const EquivalenceClass& from) const override {
    std::vector<EquivalenceClass*> classes = ECWalkerUpwards().NextECs(from);
    // A member can stand for a class through a reference or be a class itself. Plain members give
    // null in both casts and are skipped.
    for (Object* const member : from.GetMembers()) {
      auto* const reference = ObjectCast<EquivalenceClassReference>(member);
      auto* const below = reference ? reference->GetEquivalenceClass() : ObjectCast<EquivalenceClass>(member);
      if (below) classes.push_back(below);
    }
    // Symmetries are followed from the head of an identical class. For other classes head is null,
    // and the empty vector below makes the loop run zero times.
    const Reference* const head = from.IsIdenticalClass() ? from.GetHeadReference() : nullptr;
    for (const Relation* const relation : head ? head->GetRelations() : std::vector<Relation*>()) {
      const bool isSymmetry = relation->GetRelationType() == QOR::RelationTypeSymmetric;
      const ReferenceBase* const opposite = isSymmetry ? GetOtherEnd(*relation, head->GetEntityTag()) : nullptr;
      for (EquivalenceClass* const other :
           opposite ? opposite->GetEquivalenceClasses() : std::vector<EquivalenceClass*>()) {
        if (other->IsIdenticalClass()) classes.push_back(other);
      }
    }
    // Filtering comes last so that it covers classes from above, from below and from across a
    // symmetry alike. The class the walk starts from does not pass through here, so the caller
    // tests it.
    std::erase_if(classes, [](const EquivalenceClass* next) { return !IsOfOneShape(*next); });
    return classes;
  }
};

class ECWalkerDataCollectorForBehaviourGroupEntities : public ECWalkerDataCollector {
 public:
  void GatherData(EquivalenceClass& visited) override {
    // A set, because classes above and below one another can hold the same entity.
    for (const RefDefPair& pair : visited.GetAllReferences()) entities_.insert(pair.entity);
  }
  const std::set<int>& GetEntities() const { return entities_; }

 private:
  std::set<int> entities_;
};

}  // namespace

// Joins direct ties from relations with what the class walks collect. The list is not made unique:
// an entity tied by two relations appears twice. The caller owns the visited classes, and the same
// set goes to every walk.
std::vector<int> ConfigureManagerBase::GetEntitiesTiedAsAlike(int entity, ECWalker::Classes& visited) const {
  std::vector<int> alike;
  for (const Reference* const reference : Reference::FindInteractionReferences(interaction_, entity)) {
    for (Object* const user : reference->GetUsingObjects()) {
      if (const auto* const relation = ObjectCast<Relation>(user)) {
        const QOR::RelationType type = relation->GetRelationType();
        const bool isTie = type == QOR::RelationTypeEqualRadius || type == QOR::RelationTypeCoincident ||
                           type == QOR::RelationTypeSymmetric;
        // Null for a relation that is no tie and for one with both ends on the entity, so neither
        // adds anything.
        const ReferenceBase* const other = isTie ? GetOtherEnd(*relation, entity) : nullptr;
        if (other) alike.push_back(other->GetEntityTag());
      } else if (auto* const equivalenceClass = ObjectCast<EquivalenceClass>(user);
                 equivalenceClass && IsOfOneShape(*equivalenceClass)) {
        const ECWalkerNextStepForBehaviourGroupEntities nextStep;
        ECWalkerDataCollectorForBehaviourGroupEntities collector;
        ECWalker(nextStep, collector, &visited).Walk(equivalenceClass);
        alike.insert(alike.end(), collector.GetEntities().begin(), collector.GetEntities().end());
      }
    }
  }
  return alike;
}

}  // namespace VOVERAD019
