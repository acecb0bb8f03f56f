/*
 * Keeps a reference's anchor, its kernel group and attribute, in step with the entity it names,
 * and describes what became of that entity as a mapping of old to new tags. The stored tag is the
 * state before a change and the group's members the state after it; GetEntityMapping compares the
 * two. ReplaceEntityTag adopts a new entity, editing the group within one body and leaving the
 * rest to MoveAnchor.
 */
#include <algorithm>
#include <set>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/TrackedEntityMapping.h"

namespace VOVERAD019 {

void Reference::ReplaceEntityTag(int entity) {
  NotifyModified();
  BXUtils kernel;
  // Set before the anchor moves, because MoveAnchor works from entity_. The old tag is still
  // needed to find the entry in the reference map.
  const int oldEntity = std::exchange(entity_, entity);
  const int oldGroup = attribute_ ? kernel.AttribGetOwner(attribute_) : 0;
  const QORBody anchored = attribute_ ? QORBody::QORBodyOfEntity(attribute_) : QORBody();
  const QORBody body = QORBody::QORBodyOfEntity(entity);
  // Without an attribute the anchored body is null, so an entity in a body gets its first anchor
  // here, while one outside any body needs neither branch.
  if (anchored != body) {
    MoveAnchor();
  } else if (body.IsNotNull()) {
    std::vector<int> others = kernel.GroupGetEntities(oldGroup);  // several when the old one was split as well
    // If the group holds 7 and 9 and the new entity is 9, only 7 is removed and the merge leaves 9
    // as the single member.
    std::erase(others, entity);
    kernel.GroupRemoveEntities(oldGroup, others);
    kernel.GroupMergeEntities(oldGroup, {entity});
  }

  if (Interaction* const interaction = GetInteraction()) {
    // The map is keyed by entity and instance, so lookups by the new tag would miss the reference
    // if it stayed under the old one.
    interaction->RemoveFromReferenceMap(oldEntity, GetInstance(), this);
    interaction->AddToReferenceMap(entity, GetInstance(), this);
  }
}

void Reference::MoveAnchor() {
  BXUtils kernel;
  // Cleared first, so a reference whose entity lies in no body ends up without an anchor instead
  // of keeping the tag of a deleted one.
  const int oldAttribute = std::exchange(attribute_, 0);
  if (QORBody::QORBodyOfEntity(entity_).IsNotNull()) {
    GetInteraction()->EntitySeen(entity_);  // first, so that the new anchor rolls
    WriteBrentaData();
  }
  const int oldGroup = oldAttribute ? kernel.AttribGetOwner(oldAttribute) : 0;
  if (oldGroup) kernel.EntityDelete(oldGroup);
}

void Reference::SwapToAlternate() {
  if (const int alternate = GetFirstAlternate(entity_)) ReplaceEntityTag(alternate);
}

void Reference::UpdateGroupEntity() {
  BXUtils kernel;
  const int group = kernel.AttribGetOwner(attribute_);
  kernel.GroupRemoveAllEntities(group);
  kernel.GroupAddEntities(group, {entity_});
}

// The reference's own group, then those of references to other entities that now share this one. Adds whom they name.
std::vector<int> Reference::FindSharingReferenceGroups(int group, int entity, std::set<int>& entities) const {
  std::vector<int> groups = {group};
  // Starting with the own entity leaves out groups of other references to that same entity; each
  // further entity contributes one group only.
  std::set<int> seen = {entity_};
  for (const int owner : BXUtils().EntityGetOwningGroups(entity)) {
    if (owner == group) continue;
    const Reference* const reference = GetReferenceFromGroup(GetInteraction(), owner);
    if (reference && seen.insert(reference->entity_).second) groups.push_back(owner);
  }
  entities.insert(seen.begin(), seen.end());
  return groups;
}

bool Reference::GetEntityMapping(TrackedEntityMapping& mapping) const {
  if (!attribute_) return true;
  const int group = BXUtils().AttribGetOwner(attribute_);
  const std::vector<int> held = BXUtils().GroupGetEntities(group);
  std::set<int> named;
  std::vector<std::vector<int>> sharing;
  // Runs parallel to held: sharing.front() belongs to held.front().
  for (const int entity : held) sharing.push_back(FindSharingReferenceGroups(group, entity, named));
  const bool isAlone = std::ranges::all_of(sharing, [](const auto& groups) { return groups.size() == 1; });

  if (held.empty()) {
    mapping.kind = QOR::TrackingDataTypeDeleted;
    mapping.oldTags.push_back(entity_);
  } else if (held == std::vector{entity_} && isAlone) {
    mapping.kind = {};
  } else if (held.size() > 1 && isAlone && std::ranges::find(held, entity_) != held.end()) {
    // Entity 10 with a group of 10 and 11 gives old tag 10 and new tag 11; the surviving tag is
    // not repeated among the new ones.
    mapping.kind = QOR::TrackingDataTypeSplit;
    mapping.oldTags.push_back(entity_);
    std::ranges::remove_copy(held, std::back_inserter(mapping.newTags), entity_);
  } else if (held.size() != 1 || !GetMergeMapping(mapping, held.front(), sharing.front(), named)) {
    mapping.kind = QOR::TrackingDataTypeReplaced;
    mapping.oldTags.assign(named.begin(), named.end());
    mapping.newTags = held;
    RemoveCommonIntArrayEntries(mapping.oldTags, mapping.newTags);
    mapping.oldTags.push_back(entity_);
    PruneTrackedEntityMapping(mapping);
  }
  return true;
}

bool Reference::GetMergeMapping(TrackedEntityMapping& mapping, int survivor, const std::vector<int>& groups,
                                const std::set<int>& named) const {
  // All hold the survivor at least. Where its own reference holds more it was split as well, and what merged into it
  // still ends there.
  const bool isSplit =
      std::ranges::any_of(groups, [](int group) { return BXUtils().GroupGetEntities(group).size() > 1; });
  // False makes the caller report a replacement instead.
  if (isSplit && (survivor == entity_ || !named.contains(survivor))) return false;

  if (survivor != entity_) {
    // For entity 10 whose group now holds just 12, the old tags are 12 and 10 and the new tag is
    // 12.
    mapping.oldTags = {survivor, entity_};
  } else {
    mapping.oldTags.assign(named.begin(), named.end());
  }
  mapping.kind = QOR::TrackingDataTypeMerged;
  mapping.newTags = {survivor};
  return true;
}

}  // namespace VOVERAD019
