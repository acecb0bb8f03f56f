#include <algorithm>

#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassReference.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void NonPersistentObjectManager::AddPreFindObjects() {
  if (interaction_->GetEquivalenceClasses().empty() && interaction_->GetCoplaxisPlanes().empty()) return;
  NotifyModified();
  for (EquivalenceClass* const equivalenceClass : interaction_->GetEquivalenceClasses()) {
    AddPreFindObject(equivalenceClass);
  }
  for (CoplaxisPlane* const plane : interaction_->GetCoplaxisPlanes()) AddPreFindObject(plane);
}

// Takes along what a find may change together with the object.
void NonPersistentObjectManager::AddPreFindObject(TaggedEntity* object) {
  if (!object || preFind_.contains(object) || IsCreated(object)) return;
  preFind_.emplace(object, object->Clone());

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
  } else if (auto* const reference = dynamic_cast<Reference*>(object)) {
    for (Object* const user : reference->GetUsingObjects()) preFindUsers_[user].push_back(reference);
  } else if (const auto* const plane = dynamic_cast<CoplaxisPlane*>(object)) {
    if (Reference* const geometry = plane->GetPlaneReference()) addWithUsers(geometry);
  } else if (const auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(object)) {
    if (const Reference* const head = equivalenceClass->GetHeadReference()) {
      std::vector<Reference*> references;
      Reference::FindInteractionReferences(interaction_, head->GetEntityTag(), references);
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

// So that putting the copies back brings no link to it.
void NonPersistentObjectManager::RemoveFromPreFindObjects(TaggedEntity* object) {
  if (const auto* const copy = dynamic_cast<Reference*>(object) ? FindCopy<Reference>(object) : nullptr) {
    const std::list<Object*> users = copy->GetUsingObjects();
    for (Object* const user : users) {
      RemovePreFindObjectUse(user, object);
      const auto known = preFindUsers_.find(user);
      if (known != preFindUsers_.end()) std::erase(known->second, object);
    }
  } else if (const auto* const relation = dynamic_cast<Relation*>(object)) {
    for (ReferenceBase* const reference : relation->GetReferences()) {
      auto* const used = preFind_.contains(object) ? nullptr : FindCopy<ReferenceBase>(reference);
      if (used) used->RemoveUsingObject(static_cast<Object*>(object));
    }
  }

  const auto known = preFindUsers_.find(object);
  if (known != preFindUsers_.end()) {
    for (Reference* const reference : known->second) {
      auto* const used = FindCopy<ReferenceBase>(reference);
      if (used && !preFind_.contains(object)) used->RemoveUsingObject(static_cast<Object*>(object));
    }
    preFindUsers_.erase(known);
  }
  preFind_.erase(object);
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
  }
}

EquivalenceClass* NonPersistentObjectManager::FindFoundEquivalenceClassOfType(
    TaggedEntity* object, EquivalenceClass* equivalenceClass) const {
  std::vector<EquivalenceClass*> above;
  if (const auto* const reference = FindCopy<ReferenceBase>(object)) {
    reference->GetEquivalenceClasses(above);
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
