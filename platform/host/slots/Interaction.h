#pragma once

// An interaction is the context in which some bodies are edited. References, relations, options, marks and the staged
// edit belong to it and end with it; the bodies stay. `Host::CreateInteraction` (host/Host.h) makes one, and its handle
// ends it: the first two calls are for hosts that keep handles of their own.

#include <string>

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Answers 0 when it refuses: NoPrecision and RollbackOff while the kernel session has no precision or no rollback,
// VersionTooNew for a version above the unit's.
inline constexpr MainSlot<int(Version version, ResultType&)> CreateInteraction{4};

// In a callback, the interaction ends with the call that is under way.
inline constexpr MainSlot<void(EntryHandle&)> DestroyInteraction{6};

// Solves all relations, without a staged edit: the bodies come to satisfy them, or stay as they are. Classes and found
// intent count in staged edits only. The answers are those of `OperationUpdate`.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, ResultType&)> Update{93};

// Files. Both kinds hold the bodies that a call has named, the objects, the options and the selection, but no marks to
// go back to and no staged edit. What that had found comes along: `OperationClear` ends it in the copy.

// NotFound when the file cannot be written: one that was there stays. Each file names the user and the machine.
inline constexpr MainSlot<void(EntryHandle&, const char* file, ResultType&)> DebugSaveToFile{106};

// Makes new bodies and a new interaction: give its tag to `Host::Adopt`. All tags are new. Identifiers stay, so
// `ObjectFindFromId` finds what `ObjectGetId` named before. Failed, and nothing is left, when the file is not whole.
inline constexpr MainSlot<int(Version version, const char* file, ResultType&)> DebugCreateFromFile{5};

// For journals of several interactions: an element `QORJournal` with the text of a snapshot for each. Appends.
inline constexpr MainSlot<void(Version version, const char* file, Array<int>& tags, ResultType&)>
    DebugCreateMultipleFromFile{640};

// The same as a text in memory. False or 0 when it could not be written or read, without a code.
inline constexpr SlotC<bool(Interface&, SnapshotRepresentation& snapshot, ResultType&)> GetSnapshot{4};
inline constexpr SlotC<int(Version version, SnapshotRepresentation& snapshot, ResultType&)>
    CreateInteractionFromSnapshot{5};

// References on bodies learn of the host's new handle for their interaction. `Host::Adopt` calls it.
inline constexpr SlotB<void(EntryHandle&, ResultType&)> InteractionInstallInterface{4};

// Checks.

// Answers whether nothing is wrong with the items: bodies, faces, plates, complex features and objects. `kinds` says
// which kinds of things in them are looked at. Conflict when there is nothing to look at.
inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& items, const Array<CheckItemType>& kinds, int unread,
                               CheckResult* checkResult, ResultType&)>
    CheckItems{941};

// The entities of profiles that can still move or change their size under all relations. Refused in callbacks and while
// an edit is staged. It locks options and finds as a configure does, until `OperationResetConfigure` or an edit.
inline constexpr MainSlot<bool(EntryHandle&, int mustBeZero, void* mustBeNull, Array<int>* entities, ResultType&)>
    ComputeChangeableEntities{1012};

// Answer whether two interactions hold the same. The type is 0 for all of it, 1 for instances with their bodies, 2 for
// the objects alone and 3 for instances alone. `error` gets a line for each difference, though none for options,
// of which some do not count.
inline constexpr MainSlot<bool(EntryHandle&, int otherInteraction, InteractionCompareType type, std::string* error,
                               ResultType&)>
    DebugCompare{94};
inline constexpr MainSlot<bool(EntryHandle&, int otherInteraction, double tolerance, InteractionCompareType type,
                               std::string* error, ResultType&)>
    DebugCompareWithTolerance{575};
inline constexpr SlotC<bool(int firstInteraction, int secondInteraction, InteractionCompareType type, ResultType&)>
    InteractionCompare{3};

// What the host's library asks.

// Each call answers a new identifier, which no object gets.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetNextEntityId{102};

// The kernel partitions that its marks roll, with its own. Appends.
inline constexpr SlotB<int(EntryHandle&, Array<int>* tags, ResultType&)> GetInteractionPartitions{2};

// Its own partition, where it keeps geometry that lies on no body.
inline constexpr SlotC<int(Interface&, ResultType&)> GetQORPartition{7};

// Forget interactions that are alive, before the unit is unloaded.
inline constexpr SlotB<void(EntryHandle&, ResultType&)> ClearInteraction{3};
inline constexpr SlotB<void()> ClearInteractions{0};

inline constexpr SlotC<bool(Interface&, ResultType&)> IsSurfaceExtensionCallbackSet{8};
inline constexpr SlotC<bool(Interface&, ResultType&)> IsRPFRemoveRecreateCallbacksSet{9};

}  // namespace QOR::slot
