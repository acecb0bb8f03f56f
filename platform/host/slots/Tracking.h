#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetTrackChanges{79};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetTrackChanges{80};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> TrackingGetBrentaMapData{81};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> TrackingGetBrentaLabelData{82};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> TrackingGetQORData{83};
inline constexpr MainSlot<int(EntryHandle&, Array<int>* tags, ResultType&)> TrackingGetQORUpdateData{84};
inline constexpr MainSlot<TrackingDataType(EntryHandle&, int trackingData, ResultType&)> TrackingDataGetType{85};
inline constexpr MainSlot<int(EntryHandle&, int trackingData, Array<int>* tags, ResultType&)> TrackingDataGetOldTags{
    86};
inline constexpr MainSlot<int(EntryHandle&, int trackingData, Array<int>* tags, ResultType&)> TrackingDataGetNewTags{
    87};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetMergeCallbackData{88};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetMergeCallbackData{89};
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetReportUpdateData{90};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetReportUpdateData{91};
inline constexpr MainSlot<int(EntryHandle&, Array<FeatureTracking>&, ResultType&)> GetFeatureTracking{1038};

}  // namespace QOR::slot
