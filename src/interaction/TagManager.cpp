#include "interaction/TagManager.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/MappingData.h"
#include "relations/Relation.h"
#include "relations/Rule.h"

namespace VOVERAD019 {
namespace {

// By tag. An interaction whose tag could not be made is not here: nobody could name it.
std::map<int, Interaction*>& UnitInteractions() {
  static std::map<int, Interaction*> interactions;
  return interactions;
}

}  // namespace

TagManager::TagManager(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) interaction_->ObjectCreated(this);
}

TagManager::~TagManager() = default;

RollableReference TagManager::Clone() const { return FillCopy(new TagManager(nullptr)); }

void TagManager::CopyStateTo(RollableEntity& target) const {
  if (auto* const copy = dynamic_cast<TagManager*>(&target)) copy->objects_ = objects_;
}

void TagManager::RestoreStateFrom(const RollableEntity& source) {
  const auto* const copy = dynamic_cast<const TagManager*>(&source);
  if (!copy) return;
  objects_ = copy->objects_;
  ids_.clear();
}

void TagManager::AddTaggedEntity(TaggedEntity* object) {
  if (interaction_) interaction_->ObjectModified(this);
  const bool isNewest = objects_.empty() || objects_.back().first < object->GetTag();
  if (!isNewest && FindTaggedEntityFromTag(object->GetTag())) return;
  if (!ids_.empty()) ids_.emplace(object->GetId(), object->GetTag());
  objects_.Add({object->GetTag(), object});  // last: nobody takes out an object whose making fails here
}

bool TagManager::RemoveTaggedEntity(int tag) {
  const auto found = objects_.Find(tag);
  if (found == objects_.end()) return false;
  if (interaction_) interaction_->ObjectModified(this);
  if (!ids_.empty()) ids_.erase({found->second->GetId(), tag});
  objects_.erase(found);
  return true;
}

TaggedEntity* TagManager::FindTaggedEntityFromTag(int tag) const {
  const auto found = objects_.Find(tag);
  return found == objects_.end() ? nullptr : found->second;
}

template <class T>
T* TagManager::Find(int tag, QOR::ObjectType type) const {
  TaggedEntity* const object = FindTaggedEntityFromTag(tag);
  return object && object->GetType() == type ? static_cast<T*>(object) : nullptr;
}

Instance* TagManager::FindInstanceFromTag(int tag) const { return Find<Instance>(tag, QOR::ObjectTypeInstance); }
Reference* TagManager::FindReferenceFromTag(int tag) const { return Find<Reference>(tag, QOR::ObjectTypeReference); }
Relation* TagManager::FindRelationFromTag(int tag) const { return Find<Relation>(tag, QOR::ObjectTypeRelation); }
MappingData* TagManager::FindMappingDataFromTag(int tag) const {
  return Find<MappingData>(tag, QOR::ObjectTypeMappingData);
}
VirtualVertex* TagManager::FindVirtualVertexFromTag(int tag) const {
  return Find<VirtualVertex>(tag, QOR::ObjectTypeVirtualVertex);
}

void TagManager::ChangeId(const TaggedEntity& object, int id) {
  if (ids_.erase({object.GetId(), object.GetTag()})) ids_.emplace(id, object.GetTag());
}

TaggedEntity* TagManager::FindTaggedEntityById(int id) const {
  if (!id) return nullptr;
  if (ids_.empty()) {
    for (const auto& [tag, object] : objects_) ids_.emplace(object->GetId(), tag);
  }
  const auto found = ids_.lower_bound({id, 0});
  return found == ids_.end() || found->first != id ? nullptr : FindTaggedEntityFromTag(found->second);
}

bool TagManager::ContainsTaggedEntity(const Entity* object) const {
  return std::ranges::any_of(objects_, [&](const auto& entry) { return entry.second == object; });
}

int TagManager::MakeEntityIdsUnique() {
  std::set<int> ids;
  std::vector<TaggedEntity*> repeated;
  for (const auto& [tag, object] : objects_) {
    if (!ids.insert(object->GetId()).second) repeated.push_back(object);
  }
  int last = ids.empty() ? 0 : *ids.rbegin();
  for (TaggedEntity* const object : repeated) {
    object->SetId(last < std::numeric_limits<int>::max() ? ++last : FindFreeEntityId());
  }
  return last;
}

int TagManager::FindFreeEntityId() const {
  std::set<int> ids;
  for (const auto& [tag, object] : objects_) ids.insert(object->GetId());
  int free = 1;
  for (auto id = ids.lower_bound(free); id != ids.end() && *id == free; ++id) ++free;
  return free;
}

void TagManager::AddThisUnitInteraction(Interaction* interaction) {
  if (interaction->GetTag()) UnitInteractions().emplace(interaction->GetTag(), interaction);
}

bool TagManager::RemoveThisUnitInteraction(Interaction* interaction) {
  return UnitInteractions().erase(interaction->GetTag()) > 0;
}

Interaction* TagManager::FindInteractionFromTag(int tag) {
  // Other objects have such items too, and a dead interaction may still be in the kernel's memory.
  return BXUtils().AppitemIs(tag) ? FindThisUnitInteraction(tag) : nullptr;
}

Interaction* TagManager::FindThisUnitInteraction(int tag) {
  const auto found = UnitInteractions().find(tag);
  return found == UnitInteractions().end() ? nullptr : found->second;
}

int TagManager::GetThisUnitInteractionCount() { return static_cast<int>(UnitInteractions().size()); }

void TagManager::DeleteThisUnitInteractions() {
  const auto interactions = UnitInteractions();
  for (const auto& [tag, interaction] : interactions) interaction->Destroy();
  ClearThisUnitInteractions();
}

void TagManager::ClearThisUnitInteractions() { UnitInteractions().clear(); }

}  // namespace VOVERAD019
