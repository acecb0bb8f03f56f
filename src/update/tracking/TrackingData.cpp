/*
 * Turns what the kernel, the toolkit and the model layer say about changed entities into records
 * of one form. A record is owned by one of the manager's four lists, and it enters itself in the
 * manager's two indexes: by old tag as old tags are added, and by its own tag once GetTag has
 * obtained one. Its destructor clears the index by its own tag only, so whoever destroys a record
 * must take it out of the index by old tag.
 */
#include "update/tracking/TrackingData.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "modelling/TrackedEntityMapping.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

// The types of kernel and toolkit records run in the order of ours, from these on.
constexpr int kFirstKernelType = BX::TrackType::Deleted;
constexpr int kKernelTypes = 5;
constexpr int kFirstToolkitType = KYM::Track::Deleted;
constexpr int kToolkitTypes = 7;

// Shifts a foreign type so that the first becomes 1: with a count of 5, the types from first to
// first + 4 give 1 to 5, and first + 5 gives the zero value, as does all else outside the range.
QOR::TrackingDataType TypeFrom(int type, int first, int count) {
  const bool isKnown = type >= first && type < first + count;
  return isKnown ? static_cast<QOR::TrackingDataType>(type - first + 1) : QOR::TrackingDataType();
}

}  // namespace

TrackingData::TrackingData(TrackingManager& manager, QOR::TrackingDataType type) : manager_(manager), type_(type) {}

TrackingData::~TrackingData() {
  // Without a tag the record was never entered by tag, so there is nothing to undo.
  if (!tag_) return;
  manager_.byTag_.erase(tag_);
  BaseOf(manager_.GetInteraction()).DeleteEntityTag(tag_);
}

int TrackingData::GetTag() {
  if (!tag_) tag_ = BaseOf(manager_.GetInteraction()).CreateEntityTag(this);
  // If no tag could be made, the record stays out of the index and the next call tries again.
  if (tag_) manager_.byTag_[tag_] = this;
  return tag_;
}

TrackingData* TrackingData::Create(TrackingManager& manager, Records& records, QOR::TrackingDataType type) {
  // The list holds the record by pointer, so the returned address stays valid while the list
  // grows.
  return records.emplace_back(new TrackingData(manager, type)).get();
}

TrackingData* TrackingData::CreateBrentaLabelData(TrackingManager& manager, QOR::TrackingDataType type) {
  return Create(manager, manager.labelData_, type);
}

TrackingData* TrackingData::CreateBrentaMapData(TrackingManager& manager, QOR::TrackingDataType type) {
  manager.GetBrentaMapData();  // what was told before it comes first
  return Create(manager, manager.mapData_, type);
}

TrackingData* TrackingData::CreateQORData(TrackingManager& manager, QOR::TrackingDataType type) {
  return Create(manager, manager.objectData_, type);
}

TrackingData* TrackingData::CreateQORUpdateData(TrackingManager& manager, QOR::TrackingDataType type) {
  return Create(manager, manager.updateData_, type);
}

// Old tags {3, 0, 5} and new tags {5, 7} give {3, 5, 7}. A tag found twice within one list stays
// twice.
void TrackingData::GetAllTags(std::vector<int>& tags) {
  std::sort(oldTags_.begin(), oldTags_.end());
  std::sort(newTags_.begin(), newTags_.end());
  tags.clear();
  std::set_union(oldTags_.begin(), oldTags_.end(), newTags_.begin(), newTags_.end(), std::back_inserter(tags));
  std::erase(tags, 0);
}

void TrackingData::AddOldTag(int tag) {
  // Keep the list and the index in step: HasEquivalentData finds records only through the index.
  oldTags_.push_back(tag);
  manager_.byOldTag_[tag].push_back(this);
}

void TrackingData::AddNewTag(int tag) { newTags_.push_back(tag); }

void TrackingData::AddModifiedTag(int tag) {
  // Overrides the type that the record was made with; the old tags stay as they are.
  type_ = QOR::TrackingDataTypeChanged;
  AddNewTag(tag);
}

QOR::TrackingDataType TrackingData::GetTypeFromKYM(int type) {
  return TypeFrom(type, kFirstToolkitType, kToolkitTypes);
}

void TrackingData::AddTrackRecord(const TrackRecord& record, QOR::TrackingDataType type) {
  type_ = type;
  // Goes through AddOldTag for the sake of the index; new tags are not indexed and can be appended
  // at once.
  for (const int tag : record.inputs) AddOldTag(tag);
  newTags_.insert(newTags_.end(), record.outputs.begin(), record.outputs.end());
}

void TrackingData::AddBXTrackRecord(const TrackRecord& record) {
  AddTrackRecord(record, TypeFrom(record.type, kFirstKernelType, kKernelTypes));
}

void TrackingData::AddKYMTrackRecord(const TrackRecord& record) { AddTrackRecord(record, GetTypeFromKYM(record.type)); }

void TrackingData::SetFromTrackRecord(const TrackedEntityMapping& event) {
  // Meant for a record without old tags: the lists are replaced, but index entries made for
  // earlier tags would remain.
  SetFromTrackRecordUnindexed(event);
  for (const int tag : oldTags_) manager_.byOldTag_[tag].push_back(this);
}

// HasEquivalentData does not find a record that was filled this way.
void TrackingData::SetFromTrackRecordUnindexed(const TrackedEntityMapping& event) {
  type_ = event.kind;
  oldTags_ = event.oldTags;
  newTags_ = event.newTags;
}

bool TrackingData::IsEquivalent(TrackedEntityMapping& event) {
  // Sorting all four lists first lets a plain comparison ignore the order. Repeated tags still
  // count: {1, 1} differs from {1}.
  for (std::vector<int>* const tags : {&oldTags_, &newTags_, &event.oldTags, &event.newTags}) {
    std::sort(tags->begin(), tags->end());
  }
  return type_ == event.kind && oldTags_ == event.oldTags && newTags_ == event.newTags;
}

}  // namespace VOVERAD019
