/*
 * Keeps the relations bound to an object in a list that travels with its undo copies. Adding and
 * removing report the change before they touch the list, and report nothing when the list would
 * stay as it is. At the end of the object each relation is told to forget it first, and only then
 * does the base class finish the destruction.
 */
#include "interaction/base/RelationBindableObject.h"

#include <algorithm>

#include "diagnostics/ObjectComparison.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

RelationBindableObject::~RelationBindableObject() = default;

void RelationBindableObject::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<RelationBindableObject*>(&target)) copy->relations_ = relations_;
}

void RelationBindableObject::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const RelationBindableObject*>(&source)) relations_ = copy->relations_;
}

void RelationBindableObject::Destroy() {
  // Walks a copy, since a relation that calls RemoveUsingObject while it forgets would erase from
  // the list under the loop.
  const std::vector<Relation*> relations = relations_;
  for (Relation* const relation : relations) relation->Forget(this);
  SerializableObject::Destroy();
}

// A file has them in another order.
int RelationBindableObject::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int result = SerializableObject::Compare(other, mode)) return result;
  const auto* const that = dynamic_cast<const RelationBindableObject*>(other);
  if (!that) return 1;
  const auto idsOf = [](const std::vector<Relation*>& relations) {
    std::vector<int> ids;
    for (const Relation* const relation : relations) ids.push_back(relation->GetId());
    return ids;
  };
  if (mode == CompareTypeAndId) return CompareIntArray(idsOf(relations_), idsOf(that->relations_), false);
  // In other modes only the counts matter: 3 relations against 5 give -2.
  return static_cast<int>(relations_.size()) - static_cast<int>(that->relations_.size());
}

bool RelationBindableObject::IsBoundToRelation(const Relation* relation) const {
  return std::ranges::find(relations_, relation) != relations_.end();
}

void RelationBindableObject::AddUsingObject(Object* object) {
  auto* const relation = dynamic_cast<Relation*>(object);
  // Keeps each relation once, so that the single erase in RemoveUsingObject is enough to unbind
  // it.
  if (!relation || IsBoundToRelation(relation)) return;
  NotifyModified();
  relations_.push_back(relation);
}

void RelationBindableObject::RemoveUsingObject(Object* object) {
  const auto found = std::ranges::find(relations_, object);
  if (found == relations_.end()) return;
  NotifyModified();
  relations_.erase(found);
}

}  // namespace VOVERAD019
