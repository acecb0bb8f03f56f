/*
 * Gives a host access to what was tracked while the model changed. Switches on the Interaction are
 * set and read through SetOption and GetOption. Records are read in two steps: a list call gives
 * their tags, and the TrackingData calls turn one such tag back into a record through the
 * TrackingManager. Feature tracking is different, as it is copied out whole, with the events
 * nested in their units.
 */
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/OptionEntries.h"
#include "host/Features.h"
#include "interaction/Interaction.h"
#include "update/tracking/FeatureTracking.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019::Implementation {
namespace {

using Records = TrackingManager::Records;

// Shared by the four record lists, which differ only in the Interaction method they pass. When the
// entry fails, tags is not touched.
int ListRecords(EntryHandle& handle, const Records& (Interaction::*list)() const, Array<int>* tags,
                ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const Records& records = (entry->*list)();
  AppendToHost(TagsOf(records), tags);
  // Counts the records and not the entries of tags, so what the caller already had in the array
  // does not enter the number.
  return static_cast<int>(records.size());
}

// Null means that the call must end, and the reason has then been reported already. The record
// stays with the manager, so callers must not delete it.
const TrackingData* FindRecord(const EntryScope& entry, int tag) {
  const TrackingData* const record = entry ? entry->GetTrackingManager()->GetTrackingDataFromTag(tag) : nullptr;
  // Only a usable entry is refused here, so that an entry that failed earlier keeps its own code
  // instead of ResultTypeNotFound.
  if (entry && !record) entry.Refuse(ResultTypeNotFound);
  return record;
}

// Zero can mean an empty list or an unknown record; result tells them apart.
int ListTags(EntryHandle& handle, int trackingData, const std::vector<int>& (TrackingData::*list)() const,
             Array<int>* tags, ResultType& result) {
  const EntryScope entry(handle, result);
  const TrackingData* const record = FindRecord(entry, trackingData);
  if (!record) return 0;
  AppendToHost((record->*list)(), tags);
  return static_cast<int>((record->*list)().size());
}

// Both namespaces have a FeatureTrackingEvent, hence the full names. The type and the new feature
// are taken over as they are, while the transform passes through its kernel form on the way to the
// host.
QOR::FeatureTrackingEvent EventToHost(const VOVERAD019::FeatureTrackingEvent& event) {
  return {event.type, ToHost(event.transform.ToKernelTransform()), event.newFeature, ToHost(event.oldFaces)};
}

}  // namespace

void TrackingSetTrackChanges(EntryHandle& handle, bool on, ResultType& result) {
  SetOption(handle, result, &Interaction::TrackingSetTrackChanges, on);
}

bool TrackingGetTrackChanges(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::TrackingGetTrackChanges, false);
}

void TrackingSetMergeCallbackData(EntryHandle& handle, bool on, ResultType& result) {
  SetOption(handle, result, &Interaction::TrackingSetMergeCallbackData, on);
}

bool TrackingGetMergeCallbackData(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::TrackingGetMergeCallbackData, false);
}

void TrackingSetReportUpdateData(EntryHandle& handle, bool on, ResultType& result) {
  SetOption(handle, result, &Interaction::TrackingSetReportUpdateData, on);
}

bool TrackingGetReportUpdateData(EntryHandle& handle, ResultType& result) {
  return GetOption(handle, result, &Interaction::TrackingGetReportUpdateData, false);
}

int TrackingGetBrentaMapData(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  return ListRecords(handle, &Interaction::TrackingGetBrentaMapData, tags, result);
}

int TrackingGetBrentaLabelData(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  return ListRecords(handle, &Interaction::TrackingGetBrentaLabelData, tags, result);
}

int TrackingGetQORData(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  return ListRecords(handle, &Interaction::TrackingGetQORData, tags, result);
}

int TrackingGetQORUpdateData(EntryHandle& handle, Array<int>* tags, ResultType& result) {
  return ListRecords(handle, &Interaction::TrackingGetQORUpdateData, tags, result);
}

TrackingDataType TrackingDataGetType(EntryHandle& handle, int trackingData, ResultType& result) {
  const EntryScope entry(handle, result);
  const TrackingData* const record = FindRecord(entry, trackingData);
  // An unknown record gives the zero value of the type, which has to be read together with result.
  return record ? record->GetType() : TrackingDataType{};
}

int TrackingDataGetOldTags(EntryHandle& handle, int trackingData, Array<int>* tags, ResultType& result) {
  return ListTags(handle, trackingData, &TrackingData::GetOldTags, tags, result);
}

int TrackingDataGetNewTags(EntryHandle& handle, int trackingData, Array<int>* tags, ResultType& result) {
  return ListTags(handle, trackingData, &TrackingData::GetNewTags, tags, result);
}

int GetFeatureTracking(EntryHandle& handle, Array<FeatureTracking>& tracking, ResultType& result) {
  // Emptied before the entry is checked, so that a failed call leaves no units from an earlier
  // one.
  tracking.RemoveAll();
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<const FeatureTrackingUnit*> units = entry->GetFeatureTracking();
  for (const FeatureTrackingUnit* const unit : units) {
    // A fresh array for each unit keeps the events apart. Two units with three events and none
    // give two entries, the second with an empty list, and the answer 2.
    Array<QOR::FeatureTrackingEvent> events;
    for (const auto& event : unit->events) events.Add(EventToHost(event));
    tracking.Add({unit->identifier, unit->feature, events});
  }
  return static_cast<int>(units.size());
}

}  // namespace VOVERAD019::Implementation
