/*
 * Lets a host switch tracking on and read what it recorded. The calls that list data give tags,
 * which TrackingDataGetType, TrackingDataGetOldTags and TrackingDataGetNewTags then take one at a
 * time.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void TrackingSetTrackChanges(EntryHandle& handle, bool on, ResultType& result);
bool TrackingGetTrackChanges(EntryHandle& handle, ResultType& result);
// The tags go into the array, and the returned int is the number of records found, or zero on
// failure.
int TrackingGetBrentaMapData(EntryHandle& handle, Array<int>* tags, ResultType& result);
int TrackingGetBrentaLabelData(EntryHandle& handle, Array<int>* tags, ResultType& result);
int TrackingGetQORData(EntryHandle& handle, Array<int>* tags, ResultType& result);
int TrackingGetQORUpdateData(EntryHandle& handle, Array<int>* tags, ResultType& result);
TrackingDataType TrackingDataGetType(EntryHandle& handle, int trackingData, ResultType& result);
int TrackingDataGetOldTags(EntryHandle& handle, int trackingData, Array<int>* tags, ResultType& result);
int TrackingDataGetNewTags(EntryHandle& handle, int trackingData, Array<int>* tags, ResultType& result);
void TrackingSetMergeCallbackData(EntryHandle& handle, bool on, ResultType& result);
bool TrackingGetMergeCallbackData(EntryHandle& handle, ResultType& result);
void TrackingSetReportUpdateData(EntryHandle& handle, bool on, ResultType& result);
bool TrackingGetReportUpdateData(EntryHandle& handle, ResultType& result);
// Clears the array it is given before filling it, so results of several calls cannot be gathered
// in one array.
int GetFeatureTracking(EntryHandle& handle, Array<FeatureTracking>&, ResultType& result);

}  // namespace VOVERAD019::Implementation
