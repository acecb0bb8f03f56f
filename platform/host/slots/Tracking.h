#pragma once

// What a call has changed: which faces were split, merged or deleted, which objects came and went. Ask for it before
// the call (`InteractionHandle::TrackNextCalls`), and keep it before the first question (`KeepTrackingData`), since
// every other call clears it. Of a staged edit the records tell what the last update did, counted from the start: read
// them before `OperationEnd`. What is taken back is not told, by a roll to a mark, an abort or a refused step: a host
// that keeps a picture of its own goes back to the one that it had there.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Changes of faces, edges and vertices. Appends, like all lists here.
inline constexpr MainSlot<int(EntryHandle&, Array<int>* records, ResultType&)> TrackingGetBrentaMapData{81};

// Changes of what the model keeps on them: labels of blends, features and plates.
inline constexpr MainSlot<int(EntryHandle&, Array<int>* records, ResultType&)> TrackingGetBrentaLabelData{82};

// Changes of the interaction's objects. These alone need `TrackNextCalls`.
inline constexpr MainSlot<int(EntryHandle&, Array<int>* records, ResultType&)> TrackingGetQORData{83};

inline constexpr MainSlot<int(EntryHandle&, Array<int>* records, ResultType&)> TrackingGetQORUpdateData{84};

inline constexpr MainSlot<TrackingDataType(EntryHandle&, int trackingData, ResultType&)> TrackingDataGetType{85};

// By the type: a split has one old tag and several new ones, a merge the other way round.
inline constexpr MainSlot<int(EntryHandle&, int trackingData, Array<int>* tags, ResultType&)> TrackingDataGetOldTags{
    86};
inline constexpr MainSlot<int(EntryHandle&, int trackingData, Array<int>* tags, ResultType&)> TrackingDataGetNewTags{
    87};

// What became of features, by their identifiers. Replaces the list.
inline constexpr MainSlot<int(EntryHandle&, Array<FeatureTracking>& tracking, ResultType&)> GetFeatureTracking{1038};

// Switches, saved with the interaction.

// On at first. Off, no call records objects.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetTrackChanges{79};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetTrackChanges{80};

// Of changes that follow each other, only the first and the last state are told.
inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetMergeCallbackData{88};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetMergeCallbackData{89};

inline constexpr MainSlot<void(EntryHandle&, bool on, ResultType&)> TrackingSetReportUpdateData{90};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> TrackingGetReportUpdateData{91};

}  // namespace QOR::slot
