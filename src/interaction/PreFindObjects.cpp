#include <algorithm>

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"
#include "update/RollbackState.h"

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
  if (!object || preFind_->copies.contains(object) || IsCreated(object)) return;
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
T* NonPersistentObjectManager::FindCopy(TaggedEntity* object) const {
  return dynamic_cast<T*>(GetPreFindObject(object));
}

void NonPersistentObjectManager::StorePreFindCopy(TaggedEntity* object, RollableReference copy) {
  PreFindObjects& known = preFind_.Edit();
  DropPreFindCopy(object);
  if (const auto* const reference = dynamic_cast<const ReferenceBase*>(copy.get())) {
    for (Object* const user : reference->GetUsingObjects()) {
      known.users[user].push_back(static_cast<ReferenceBase*>(object));
    }
  }
  known.copies[object] = std::move(copy);
}

void NonPersistentObjectManager::DropPreFindCopy(TaggedEntity* object) {
  PreFindObjects& known = preFind_.Edit();
  if (const auto* const copy = FindCopy<ReferenceBase>(object)) {
    for (Object* const user : copy->GetUsingObjects()) std::erase(known.users[user], object);
  }
  known.copies.erase(object);
}

void NonPersistentObjectManager::FollowHost(const RollbackState& changes) {
  for (const auto& [object, change] : changes.GetActions()) {
    const auto known = preFind_->copies.find(object);
    const RollableEntity* const before = change.GetRollbackObject();
    if (known == preFind_->copies.end() || !before) continue;
    NotifyModified();
    RollableReference copy = known->second->Clone();
    if (auto* const reference = dynamic_cast<ReferenceBase*>(copy.get())) {
      reference->ChangeAlike(static_cast<const ReferenceBase&>(*before), static_cast<const ReferenceBase&>(*object));
    } else if (auto* const shared = dynamic_cast<EquivalenceClass*>(copy.get())) {
      shared->ChangeAlike(static_cast<const EquivalenceClass&>(*before), static_cast<const EquivalenceClass&>(*object));
    } else {
      copy = object->Clone();
    }
    StorePreFindCopy(static_cast<TaggedEntity*>(object), std::move(copy));
  }
}

// So that putting the copies back brings no link to it.
void NonPersistentObjectManager::RemoveFromPreFindObjects(TaggedEntity* object) {
  NotifyModified();
  PreFindObjects& known = preFind_.Edit();  // from here on the copies are ours alone
  if (const auto* const copy = FindCopy<ReferenceBase>(object)) {
    const std::list<Object*> users = copy->GetUsingObjects();
    for (Object* const user : users) RemovePreFindObjectUse(user, object);
  }
  if (const auto* const copy = FindCopy<EquivalenceClass>(object)) {
    for (Object* const user : std::vector(copy->GetUsingObjects())) RemovePreFindObjectUse(user, object);
    for (Object* const member : copy->GetMembers()) {
      if (auto* const nested = FindCopy<EquivalenceClass>(member))
        nested->RemoveUsingObject(static_cast<Object*>(object));
    }
  }
  if (const auto used = known.users.extract(object)) {
    for (ReferenceBase* const reference : used.mapped()) {
      FindCopy<ReferenceBase>(reference)->RemoveUsingObject(static_cast<Object*>(object));
    }
  }
  DropPreFindCopy(object);
}

void NonPersistentObjectManager::RemoveReference(ReferenceBase* reference, Object* user) {
  if (!preFind_->copies.contains(user) || preFind_->copies.contains(reference)) return;
  NotifyModified();
  static_cast<Object*>(preFind_.Edit().copies[user].get())->RemoveReference(reference);
}

void NonPersistentObjectManager::RemovePreFindObjectUse(TaggedEntity* user, TaggedEntity* used) {
  auto* const userCopy = FindCopy<Object>(user);
  auto* const usedCopy = FindCopy<Object>(used);
  if (!userCopy || !usedCopy) return;
  auto* const usingObject = static_cast<Object*>(user);

  if (auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(userCopy)) {
    // A class without members goes out of those above it.
    if (equivalenceClass->GetMembers().size() == 1 && equivalenceClass->GetMembers().front() == used) {
      const std::vector<Object*> above = equivalenceClass->GetUsingObjects();
      for (Object* const object : above) RemovePreFindObjectUse(object, user);
    }
    if (auto* const member = dynamic_cast<EquivalenceClass*>(usedCopy)) {
      equivalenceClass->RemoveMember(static_cast<Object*>(used));
      member->RemoveUsingObject(usingObject);
      return;
    }
  } else if (const auto* const reference = dynamic_cast<EquivalenceClassReference*>(userCopy)) {
    RemovePreFindObjectUse(reference->GetParentEquivalenceClass(), user);
    auto* const named = FindCopy<EquivalenceClass>(reference->GetEquivalenceClass());
    if (named) named->RemoveUsingObject(usingObject);
    return;
  }
  if (auto* const reference = dynamic_cast<ReferenceBase*>(usedCopy)) {
    userCopy->RemoveReference(static_cast<ReferenceBase*>(used));
    reference->RemoveUsingObject(usingObject);
    std::vector<ReferenceBase*>& known = preFind_.Edit().users[user];
    if (const auto use = std::ranges::find(known, used); use != known.end()) known.erase(use);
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
