#include "interaction/TagManager.h"

#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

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
  if (const auto* const copy = dynamic_cast<const TagManager*>(&source)) objects_ = copy->objects_;
}

void TagManager::AddTaggedEntity(TaggedEntity* object) {
  if (interaction_) interaction_->ObjectModified(this);
  objects_.emplace(object->GetTag(), object);
}

bool TagManager::RemoveTaggedEntity(int tag) {
  if (!objects_.contains(tag)) return false;
  if (interaction_) interaction_->ObjectModified(this);
  objects_.erase(tag);
  return true;
}

TaggedEntity* TagManager::FindTaggedEntityFromTag(int tag) const {
  const auto found = objects_.find(tag);
  return found == objects_.end() ? nullptr : found->second;
}
