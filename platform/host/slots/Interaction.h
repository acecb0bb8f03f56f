#pragma once

#include <string>

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(Version version, ResultType&)> CreateInteraction{4};
inline constexpr MainSlot<int(Version version, const char* file, ResultType&)> DebugCreateFromFile{5};
inline constexpr MainSlot<void(EntryHandle&)> DestroyInteraction{6};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, ResultType&)> Update{93};
inline constexpr MainSlot<bool(EntryHandle&, int otherInteraction, InteractionCompareType type, std::string* error,
                               ResultType&)>
    DebugCompare{94};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetNextEntityId{102};
inline constexpr MainSlot<void(EntryHandle&, const char* file, ResultType&)> DebugSaveToFile{106};
inline constexpr MainSlot<bool(EntryHandle&, int otherInteraction, double tolerance, InteractionCompareType type,
                               std::string* error, ResultType&)>
    DebugCompareWithTolerance{575};
inline constexpr MainSlot<void(Version version, const char* file, Array<int>& tags, ResultType&)>
    DebugCreateMultipleFromFile{640};
// Answers whether no issue was found.
inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& items, const Array<CheckItemType>& kinds, int,
                               CheckResult*, ResultType&)>
    CheckItems{941};
inline constexpr MainSlot<bool(EntryHandle&, int, void*, Array<int>* entities, ResultType&)> ComputeChangeableEntities{
    1012};
inline constexpr SlotB<void()> ClearInteractions{0};
inline constexpr SlotB<int(EntryHandle&, Array<int>* tags, ResultType&)> GetInteractionPartitions{2};
inline constexpr SlotB<void(EntryHandle&, ResultType&)> ClearInteraction{3};
inline constexpr SlotB<void(EntryHandle&, ResultType&)> InteractionInstallInterface{4};
inline constexpr SlotC<bool(int firstInteraction, int secondInteraction, InteractionCompareType, ResultType&)>
    InteractionCompare{3};
inline constexpr SlotC<bool(Interface&, SnapshotRepresentation& snapshot, ResultType&)> GetSnapshot{4};
inline constexpr SlotC<int(Version version, SnapshotRepresentation& snapshot, ResultType&)>
    CreateInteractionFromSnapshot{5};
inline constexpr SlotC<int(Interface&, ResultType&)> GetQORPartition{7};
inline constexpr SlotC<bool(Interface&, ResultType&)> IsSurfaceExtensionCallbackSet{8};
inline constexpr SlotC<bool(Interface&, ResultType&)> IsRPFRemoveRecreateCallbacksSet{9};

}  // namespace QOR::slot
