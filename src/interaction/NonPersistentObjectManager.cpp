#include "interaction/NonPersistentObjectManager.h"

#include "geometry/owned/VirtualVertex.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

NonPersistentObjectManager::NonPersistentObjectManager() = default;
NonPersistentObjectManager::~NonPersistentObjectManager() = default;

NonPersistentObjectManager::NonPersistentObjectManager(const NonPersistentObjectManager& other) { *this = other; }

NonPersistentObjectManager& NonPersistentObjectManager::operator=(const NonPersistentObjectManager& other) {
  if (this == &other) return *this;
  // The interaction stays: an undo copy has none.
  foundLevels_ = other.foundLevels_;
  created_ = other.created_;
  preFind_.clear();
  for (const auto& [object, copy] : other.preFind_) preFind_.emplace(object, copy->Clone());
  preFindUsers_ = other.preFindUsers_;
  return *this;
}

void NonPersistentObjectManager::NotifyModified() { interaction_->ObjectModified(interaction_); }

void NonPersistentObjectManager::AddCreatedObject(TaggedEntity* object) {
  NotifyModified();
  created_.insert(object);
}

void NonPersistentObjectManager::AddFoundObject(TaggedEntity* object, int foundLevel) {
  AddCreatedObject(object);
  foundLevels_[object] = foundLevel;
}

void NonPersistentObjectManager::SetFoundLevel(TaggedEntity* object, int foundLevel) {
  NotifyModified();
  foundLevels_[object] = foundLevel;
}

void NonPersistentObjectManager::ClearFoundLevels() {
  if (foundLevels_.empty()) return;
  NotifyModified();
  foundLevels_.clear();
}

bool NonPersistentObjectManager::IsFound(const TaggedEntity* object) const {
  return foundLevels_.contains(const_cast<TaggedEntity*>(object));
}

bool NonPersistentObjectManager::IsCreated(const TaggedEntity* object) const {
  return created_.contains(const_cast<TaggedEntity*>(object));
}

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

void NonPersistentObjectManager::GetCreatedMirrors(std::vector<TaggedEntity*>& mirrors) const {
  mirrors.clear();
  for (TaggedEntity* const object : created_) {
    if (object->GetType() == QOR::ObjectTypeMirror) mirrors.push_back(object);
  }
}

RollableEntity* NonPersistentObjectManager::GetPreFindObject(TaggedEntity* object) const {
  const auto found = object ? preFind_.find(object) : preFind_.end();
  return found == preFind_.end() ? nullptr : found->second.get();
}

void NonPersistentObjectManager::RestorePreFindObjects() {
  if (preFind_.empty()) return;
  NotifyModified();
  for (const auto& [object, copy] : preFind_) {
    interaction_->ObjectModified(object);
    object->ReassignFrom(*copy);
  }
  ClearPreFindObjects();
}

void NonPersistentObjectManager::ClearPreFindObjects() {
  if (preFind_.empty()) return;
  NotifyModified();
  preFind_.clear();
  preFindUsers_.clear();
}

void NonPersistentObjectManager::RemoveObject(TaggedEntity* object) {
  if (IsCreated(object) || IsFound(object)) {
    NotifyModified();
    created_.erase(object);
    foundLevels_.erase(object);
  }
  if (!preFind_.empty()) RemoveFromPreFindObjects(object);
}

void NonPersistentObjectManager::Clear(bool destroyCreatedObjects) {
  if (created_.empty() && foundLevels_.empty() && preFind_.empty()) return;
  NotifyModified();
  // Objects that go take themselves out of the records, so these are emptied first.
  Objects created = std::move(created_);
  created_.clear();
  if (destroyCreatedObjects) {
    interaction_->DestroyObjects(created);
    RestorePreFindObjects();
  }
  ClearPreFindObjects();
  ClearFoundLevels();
}

}  // namespace VOVERAD019
