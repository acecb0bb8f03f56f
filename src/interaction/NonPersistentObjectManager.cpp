#include "interaction/NonPersistentObjectManager.h"

#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

void NonPersistentObjectManager::NotifyModified() { BaseOf(interaction_)->ObjectModified(BaseOf(interaction_)); }

void NonPersistentObjectManager::AddCreatedObject(TaggedEntity* object) {
  NotifyModified();
  created_.AddOnce(object);
}

// One from before the find has a copy. It outlives the find.
void NonPersistentObjectManager::AddFoundObject(TaggedEntity* object, int foundLevel) {
  if (!GetPreFindObject(object)) AddCreatedObject(object);
  SetFoundLevel(object, foundLevel);
}

void NonPersistentObjectManager::SetFoundLevel(TaggedEntity* object, int foundLevel) {
  NotifyModified();
  foundLevels_.Set({object, foundLevel});
}

void NonPersistentObjectManager::ClearFoundLevels() {
  if (foundLevels_.empty()) return;
  NotifyModified();
  foundLevels_ = {};
}

bool NonPersistentObjectManager::IsFound(const TaggedEntity* object) const { return foundLevels_.contains(object); }

bool NonPersistentObjectManager::IsCreated(const TaggedEntity* object) const { return created_.contains(object); }

bool NonPersistentObjectManager::IsFoundRelation(const Relation* relation) const { return IsFound(relation); }
bool NonPersistentObjectManager::IsFoundEquivalenceClass(const EquivalenceClass* equivalenceClass) const {
  return IsFound(equivalenceClass);
}
bool NonPersistentObjectManager::IsFoundCoplaxisPlane(const CoplaxisPlane* plane) const { return IsFound(plane); }
bool NonPersistentObjectManager::IsFoundVirtualVertex(const VirtualVertex* vertex) const { return IsFound(vertex); }
bool NonPersistentObjectManager::IsCreatedRelation(const Relation* relation) const { return IsCreated(relation); }
bool NonPersistentObjectManager::IsCreatedEquivalenceClass(const EquivalenceClass* equivalenceClass) const {
  return IsCreated(equivalenceClass);
}
bool NonPersistentObjectManager::IsCreatedCoplaxisPlane(const CoplaxisPlane* plane) const { return IsCreated(plane); }
bool NonPersistentObjectManager::IsCreatedVirtualVertex(const VirtualVertex* vertex) const { return IsCreated(vertex); }

std::vector<TaggedEntity*> NonPersistentObjectManager::GetCreatedMirrors() const {
  std::vector<TaggedEntity*> mirrors;
  for (TaggedEntity* const object : created_) {
    if (object->GetType() == QOR::ObjectTypeMirror) mirrors.push_back(object);
  }
  return mirrors;
}

RollableEntity* NonPersistentObjectManager::GetPreFindObject(TaggedEntity* object) const {
  const auto found = object ? copies_.Find(object) : copies_.end();
  return found == copies_.end() ? nullptr : found->second.get();
}

// What the find has given the host's classes to hold them by goes, with the relations that it has made to that. Where
// the host has made one since, the head is its own.
void NonPersistentObjectManager::TakeBackHeads() {
  std::vector<EquivalenceClass*> classes;
  for (const auto& [object, copy] : copies_) {
    auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(object);
    const bool hasNewHead = equivalenceClass && equivalenceClass->GetHeadReference() &&
                            !static_cast<const EquivalenceClass&>(*copy).GetHeadReference();
    if (hasNewHead) classes.push_back(equivalenceClass);
  }
  for (EquivalenceClass* const equivalenceClass : classes) {
    std::vector<Object*> found;
    bool isHeldByHost = false;
    const int geometry = equivalenceClass->GetHeadReference()->GetEntityTag();
    for (const Reference* const head : Reference::FindInteractionReferences(interaction_, geometry)) {
      for (Object* const user : head->GetUsingObjects()) {
        if (user == equivalenceClass) continue;
        if (IsCreated(user)) {
          found.push_back(user);
        } else {
          isHeldByHost = true;
        }
      }
    }
    BaseOf(interaction_)->DestroyObjects(found);
    if (isHeldByHost) {
      ReplaceCopy<EquivalenceClass>(equivalenceClass)->TakeHeadOf(*equivalenceClass);
    } else {
      equivalenceClass->DeleteHeadReference();
    }
  }
}

void NonPersistentObjectManager::RestorePreFindObjects() {
  TakeBackHeads();
  const Copies copies = copies_;
  std::vector<EquivalenceClass*> emptied;  // of the host's own members, with found ones left
  for (const auto& [object, copy] : copies) {
    BaseOf(interaction_)->ObjectModified(object);
    object->ReassignFrom(*copy);
    auto* const equivalenceClass = dynamic_cast<EquivalenceClass*>(object);
    if (equivalenceClass && equivalenceClass->GetMembers().empty()) emptied.push_back(equivalenceClass);
  }
  ClearPreFindObjects();
  BaseOf(interaction_)->DestroyObjects(emptied);
}

void NonPersistentObjectManager::ClearPreFindObjects() {
  if (copies_.empty()) return;
  NotifyModified();
  copies_ = {};
  copiedUses_ = {};
}

void NonPersistentObjectManager::RemoveObject(TaggedEntity* object) {
  if (IsCreated(object) || IsFound(object)) {
    NotifyModified();
    created_.Remove(object);
    foundLevels_.Remove(object);
  }
  if (copies_.contains(object) || copiedUses_.contains(object)) RemoveFromPreFindObjects(object);
}

void NonPersistentObjectManager::Clear(bool destroyCreatedObjects) {
  if (created_.empty() && foundLevels_.empty() && copies_.empty()) return;
  NotifyModified();
  // Objects that go take themselves out of the records, so these are emptied first. The newest go first: they hold the
  // others, and stand at the ends of all lists.
  std::vector<TaggedEntity*> created(created_.rbegin(), created_.rend());
  created_ = {};
  ClearFoundLevels();
  if (destroyCreatedObjects) {
    BaseOf(interaction_)->DestroyObjects(created);
    RestorePreFindObjects();
  }
  ClearPreFindObjects();
}

}  // namespace VOVERAD019
