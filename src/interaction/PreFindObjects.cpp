#include <algorithm>

#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "update/tracking/RollbackState.h"

namespace VOVERAD019 {

void NonPersistentObjectManager::AddPreFindObjects() {
  if (BaseOf(interaction_)->GetEquivalenceClasses().empty() && BaseOf(interaction_)->GetCoplaxisPlanes().empty())
    return;
  NotifyModified();
  for (EquivalenceClass* const equivalenceClass : BaseOf(interaction_)->GetEquivalenceClasses()) {
    AddPreFindObject(equivalenceClass);
  }
  for (CoplaxisPlane* const plane : BaseOf(interaction_)->GetCoplaxisPlanes()) AddPreFindObject(plane);
}

// Takes along what a find may change together with the object.
void NonPersistentObjectManager::AddPreFindObject(TaggedEntity* object) {
  if (!object || copies_.contains(object) || IsCreated(object)) return;
  StorePreFindCopy(object, object->Clone());

  const auto addWithUsers = [this, object](Reference* reference) {
    AddPreFindObject(reference);
    for (Object* const user : reference->GetUsingObjects()) {
      if (user != object) AddPreFindObject(user);
    }
  };
  if (const auto* const relation = dynamic_cast<Relation*>(object)) {
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      for (Object* const bound : relation->GetEndDataObjects(reference)) {
        if (dynamic_cast<Relation*>(bound)) AddPreFindObject(bound);
      }
    }
  } else if (const auto* const plane = dynamic_cast<CoplaxisPlane*>(object)) {
    if (Reference* const geometry = plane->GetPlaneReference()) addWithUsers(geometry);
  } else if (const auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(object)) {
    if (const Reference* const head = equivalenceClass->GetHeadReference()) {
      const std::vector<Reference*> references =
          Reference::FindInteractionReferences(interaction_, head->GetEntityTag());
      for (Reference* const named : references) addWithUsers(named);
    }
    for (Object* const member : equivalenceClass->GetMembers()) {
      if (!dynamic_cast<EquivalenceClass*>(member)) AddPreFindObject(member);
    }
  }
}

template <class T>
const T* NonPersistentObjectManager::FindCopy(TaggedEntity* object) const {
  return dynamic_cast<const T*>(GetPreFindObject(object));
}

template <class T>
T* NonPersistentObjectManager::ReplaceCopy(TaggedEntity* object) {
  const T* const known = FindCopy<T>(object);
  if (!known) return nullptr;
  const std::shared_ptr<RollableEntity> copy = known->Clone();
  copies_.Set({object, copy});
  return static_cast<T*>(copy.get());
}

void NonPersistentObjectManager::RemoveCopiedUse(TaggedEntity* user, TaggedEntity* reference) {
  const auto uses = copiedUses_.EqualRange(user);
  const auto use = std::ranges::find_if(uses, [reference](const auto& entry) { return entry.second == reference; });
  if (use != uses.end()) copiedUses_.erase(use);
}

void NonPersistentObjectManager::StorePreFindCopy(TaggedEntity* object, RollableReference copy) {
  DropPreFindCopy(object);
  if (const auto* const reference = dynamic_cast<const ReferenceBase*>(copy.get())) {
    for (Object* const user : reference->GetUsingObjects())
      copiedUses_.Add({user, static_cast<ReferenceBase*>(object)});
  }
  copies_.Set({object, std::move(copy)});
}

void NonPersistentObjectManager::DropPreFindCopy(TaggedEntity* object) {
  if (const auto* const copy = FindCopy<ReferenceBase>(object)) {
    for (Object* const user : copy->GetUsingObjects()) RemoveCopiedUse(user, object);
  }
  copies_.Remove(object);
}

// The copies take on what the host has changed, and nothing that was found.
void NonPersistentObjectManager::FollowHost(const RollbackState& changes) {
  if (copies_.empty()) return;
  for (const auto& [changed, change] : changes.GetActions()) {
    auto* const object = static_cast<TaggedEntity*>(changed);
    const RollableEntity* const before = change.GetRollbackObject();
    if (!before || !copies_.contains(changed)) continue;
    NotifyModified();
    RollableReference copy = GetPreFindObject(object)->Clone();
    if (auto* const reference = dynamic_cast<ReferenceBase*>(copy.get())) {
      reference->ChangeAlike(static_cast<const ReferenceBase&>(*before), static_cast<const ReferenceBase&>(*object));
    } else if (auto* const shared = dynamic_cast<EquivalenceClass*>(copy.get())) {
      shared->ChangeAlike(static_cast<const EquivalenceClass&>(*before), static_cast<const EquivalenceClass&>(*object));
    } else {
      copy = object->Clone();
    }
    StorePreFindCopy(object, std::move(copy));
  }
}

// So that putting the copies back brings no link to it.
void NonPersistentObjectManager::RemoveFromPreFindObjects(TaggedEntity* object) {
  NotifyModified();
  if (const auto* const copy = FindCopy<ReferenceBase>(object)) {
    const std::list<Object*> users = copy->GetUsingObjects();
    for (Object* const user : users) RemovePreFindObjectUse(user, object);
  }
  if (const auto* const copy = FindCopy<EquivalenceClass>(object)) {
    const std::vector<Object*> users = copy->GetUsingObjects(), members = copy->GetMembers();
    for (Object* const user : users) RemovePreFindObjectUse(user, object);
    for (Object* const member : members) {
      if (auto* const nested = ReplaceCopy<EquivalenceClass>(member)) {
        nested->RemoveUsingObject(static_cast<Object*>(object));
      }
    }
  }
  const auto uses = copiedUses_;
  for (const auto& [user, reference] : uses.EqualRange(object)) {
    ReplaceCopy<ReferenceBase>(reference)->RemoveUsingObject(static_cast<Object*>(object));
    copiedUses_.Remove(object);
  }
  DropPreFindCopy(object);
}

void NonPersistentObjectManager::RemoveReference(ReferenceBase* reference, Object* user) {
  if (!copies_.contains(user) || copies_.contains(reference)) return;
  NotifyModified();
  ReplaceCopy<Object>(user)->RemoveReference(reference);
}

void NonPersistentObjectManager::RemovePreFindObjectUse(TaggedEntity* user, TaggedEntity* used) {
  if (!FindCopy<Object>(user) || !FindCopy<Object>(used)) return;
  auto* const usingObject = static_cast<Object*>(user);

  if (const auto* const above = FindCopy<EquivalenceClass>(user)) {
    // A class without members goes out of those above it.
    if (above->GetMembers().size() == 1 && above->GetMembers().front() == used) {
      const std::vector<Object*> holders = above->GetUsingObjects();
      for (Object* const holder : holders) RemovePreFindObjectUse(holder, user);
    }
    if (auto* const member = ReplaceCopy<EquivalenceClass>(used)) {
      ReplaceCopy<EquivalenceClass>(user)->RemoveMember(static_cast<Object*>(used));
      member->RemoveUsingObject(usingObject);
      return;
    }
  } else if (const auto* const reference = FindCopy<EquivalenceClassReference>(user)) {
    EquivalenceClass* const shared = reference->GetEquivalenceClass();
    RemovePreFindObjectUse(reference->GetParentEquivalenceClass(), user);
    if (auto* const named = ReplaceCopy<EquivalenceClass>(shared)) named->RemoveUsingObject(usingObject);
    return;
  }
  if (auto* const reference = ReplaceCopy<ReferenceBase>(used)) {
    ReplaceCopy<Object>(user)->RemoveReference(static_cast<ReferenceBase*>(used));
    reference->RemoveUsingObject(usingObject);
    RemoveCopiedUse(user, used);
  }
}

EquivalenceClass* NonPersistentObjectManager::FindFoundEquivalenceClassOfType(
    TaggedEntity* object, EquivalenceClass* equivalenceClass) const {
  std::vector<EquivalenceClass*> above;
  if (const auto* const reference = FindCopy<ReferenceBase>(object)) {
    above = reference->GetEquivalenceClasses();
  } else if (const auto* const member = FindCopy<EquivalenceClass>(object)) {
    for (Object* const user : member->GetUsingObjects()) {
      if (auto* const parent = dynamic_cast<EquivalenceClass*>(user)) above.push_back(parent);
    }
  }
  for (EquivalenceClass* const parent : above) {
    const auto* const copy = FindCopy<EquivalenceClass>(parent);
    if (!copy) continue;
    if (copy->GetClassType() == equivalenceClass->GetClassType()) return parent;
    if (EquivalenceClass* const found = FindFoundEquivalenceClassOfType(parent, equivalenceClass)) return found;
  }
  return nullptr;
}

}  // namespace VOVERAD019
