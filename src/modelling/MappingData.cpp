/*
 * Keeps pairs of key and tag sorted by key, so that a key is found by binary search, while a tag
 * needs a walk through the whole list. Edits of the entries call NotifyModified before they touch
 * the list. When the model changes, each tracked tag is replaced by taking its entry out and
 * adding it again, so it passes the validation once more and counts as newly added.
 */
#include "modelling/MappingData.h"

#include <algorithm>
#include <memory>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "adaptors/toolkit/ToolkitResults.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

constexpr auto kByKey = [](const std::pair<int, int>& entry) { return entry.first; };
constexpr auto kByTag = [](const std::pair<int, int>& entry) { return entry.second; };

}  // namespace

MappingData::MappingData(Interaction* interaction) : Object(interaction, QOR::ObjectTypeMappingData) {}

MappingData* MappingData::Create(Interaction* interaction, Validation validation) {
  std::unique_ptr<MappingData> mapping(new MappingData(interaction));
  mapping->validation_ = validation;
  mapping->NotifyCreated();
  return mapping.release();
}

RollableReference MappingData::Clone() const { return FillCopy(new MappingData(nullptr)); }

void MappingData::CopyStateTo(RollableEntity& target) const {
  Object::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<MappingData*>(&target)) {
    copy->entries_ = entries_;
    copy->validation_ = validation_;
  }
}

// The added tags do not go back with the entries; they stay as they are.
void MappingData::RestoreStateFrom(const RollableEntity& source) {
  Object::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const MappingData*>(&source)) {
    entries_ = copy->entries_;
    validation_ = copy->validation_;
  }
}

bool MappingData::GetEntry(int index, int& key, int& tag) const {
  if (index < 0 || index >= GetCount()) return false;
  std::tie(key, tag) = entries_[index];
  return true;
}

QOR::ResultType MappingData::AddEntry(int key, int tag, bool validate) {
  if (validate && validation_) {
    // Success must be zero for this test to work. Any other code goes back to the caller before
    // anything has changed.
    if (const QOR::ResultType refusal = validation_(*this, key, tag)) return refusal;
  }
  NotifyModified();
  // The upper bound puts a new entry behind those with an equal key: with keys 2, 5, 5, another 5
  // goes to index 3, and a 3 to index 1.
  entries_.insert(std::ranges::upper_bound(entries_, key, {}, kByKey), {key, tag});
  addedTags_.push_back(tag);
  return QOR::ResultTypeSuccess;
}

bool MappingData::RemoveEntry(int index) {
  if (index < 0 || index >= GetCount()) return false;
  NotifyModified();
  entries_.erase(entries_.begin() + index);
  return true;
}

// Unlike AddEntry, this asks no validation and does not list the tag as added.
void MappingData::SetTag(int index, int tag) {
  NotifyModified();
  entries_[index].second = tag;
}

void MappingData::SetValidationFunction(Validation validation) {
  if (validation == validation_) return;
  NotifyModified();
  validation_ = validation;
}

// What has merged goes on as the survivor. An entity that is gone keeps its entry.
void MappingData::UpdateTagsFromTracking(const KYM_ENTITY_track_r_s& tracking) {
  for (int i = 0; i < tracking.count; ++i) {
    const KYM_ENTITY_track_record_r_s& record = tracking.records[i];
    for (int j = 0; j < record.oldCount && record.newCount > 0; ++j) {
      // With three old entities and two new ones, the old ones at 0, 1 and 2 go to the new ones at
      // 0, 1 and 1. With no new ones the loop does not run.
      ReplaceTag(record.oldEntities[j], record.newEntities[std::min(j, record.newCount - 1)]);
    }
  }
}

void MappingData::ReplaceTag(int oldTag, int newTag) {
  // Without this the loop below would find the entry it has just added again and never end.
  if (oldTag == newTag) return;
  while (true) {
    // The search starts afresh each time, because taking out and adding shift the entries and
    // invalidate the iterator.
    const auto entry = std::ranges::find(entries_, oldTag, kByTag);
    if (entry == entries_.end()) return;
    const int key = entry->first;
    RemoveEntry(static_cast<int>(entry - entries_.begin()));
    // The old entry is already out of the list here, so ValidateUniqueKey does not meet the
    // entry's own key.
    AddEntry(key, newTag, true);
  }
}

QOR::ResultType MappingData::ValidateUniqueKey(const MappingData& mapping, int key, int) {
  const bool isKnown = std::ranges::binary_search(mapping.entries_, key, {}, kByKey);
  return isKnown ? QOR::ResultTypeFailed : QOR::ResultTypeSuccess;
}

QOR::ResultType MappingData::ValidateLateBinding(const MappingData& mapping, int key, int tag) {
  const auto known = std::ranges::lower_bound(mapping.entries_, key, {}, kByKey);
  if (known != mapping.entries_.end() && *known == std::pair(key, tag)) return QOR::ResultTypeRepeated;
  InteractionBase& interaction = BaseOf(*mapping.GetInteraction());
  BXUtils& kernel = interaction.GetBXUtils();
  // A key of 0 skips the tests of the plane, but those of the face still apply.
  if (key && !kernel.GeometryIsSupported(key, true)) return QOR::ResultTypeNotFound;
  if (!kernel.EntityIsFaceEdgeOrVertex(tag)) return QOR::ResultTypeNotFound;
  if (key && !kernel.EntityIsClass(key, EntityClass::Plane)) return QOR::ResultTypeNotAllowed;
  if (!kernel.FaceIsPlanar(tag)) return QOR::ResultTypeNotAllowed;
  // The end of a plate lies on none.
  const QORBody ofPlane = QORBody::QORBodyOfEntity(key);
  // This applies only when the plane belongs to a body and the host has set no callback for
  // alternate bodies.
  if (ofPlane.IsNotNull() && !QOR::StaticData::GetGetAlternateBodyCallback() &&
      QORBody::QORBodyOfEntity(tag) != ofPlane) {
    return QOR::ResultTypeSeveralBodies;
  }
  const UpdateManager* const updateManager = interaction.GetUpdateManager();
  if (updateManager && updateManager->IsAConfiguredEntity(tag)) return QOR::ResultTypeGeometryUnfit;
  if (key && !kernel.GeometryIsCoincident(key, kernel.EntityGetGeometry(tag))) return QOR::ResultTypeNotCoincident;
  return QOR::ResultTypeSuccess;
}

}  // namespace VOVERAD019
