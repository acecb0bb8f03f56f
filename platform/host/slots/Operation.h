#pragma once

// The way of a staged edit: stage it (Staging.h), configure, start; then a step (Stepping.h) and an update for each
// mouse move; then end or abort, and clear. End and abort leave the edit staged, to be configured and started again:
// until `OperationClear`, marks, some options and calls that change bodies are refused with OperationStaged (offsets,
// thicknesses and radii with Failed), and another edit with AlreadyStaged. Once configured, more options are refused,
// with ConfigureAttempted; others count from the next configure on, and most of those on how bodies change (Options.h)
// from the next update on. From the start to the end, calls that change objects are refused, too, but for references,
// relations and free geometry.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Finds what follows the edit, by the options in `FindOptions.h` and `ConfigureOptions.h`, and builds the model of
// constraints. False when that failed, with a code that says why. Configured again, it begins anew; after it
// `FoundData.h` tells what was found, and lets the host relax it.
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationConfigure{275};

// The bodies as they are now are what every step starts from.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationStart{276};

// Goes back to the start and brings the bodies to the last step. ModelChanged: they follow. SolvedWithoutChange: the
// relations allow the step, the bodies refuse it, with code 0 or one that says more. Where a face ran into others
// elsewhere on the body, as a boss into the next one, `SetRepairDistantClashMode` (Options.h) joins them. NotSolved:
// the relations refuse it, and `DebugGetOverdefinedRegions` (Debug.h) tells which. Failed: it did not get that far, see
// the code. After all but the first, the bodies are as at the start, and the next step may do.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, ResultType&)> OperationUpdate{277};

// Keeps what the last update has changed; when that was refused, the model is as at the start. The host's options for
// previews can keep it so, too.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationEnd{278};

// Puts everything back as it was at the start.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationAbort{279};

// Ends a started edit only after end or abort (AlreadyStarted). What the configure found goes with it, the selection
// stays.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationClear{280};

// Back to before the configure, with the edit still staged. NotConfigured when there is nothing to go back to.
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationResetConfigure{687};

inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationGetConfigured{281};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationGetStarted{282};

// Of the edit that was staged first. New relations and classes are told as Evaluate; NoOperation when nothing is
// staged.
inline constexpr MainSlot<OperationType(EntryHandle&, ResultType&)> OperationGetType{283};

// Between configure and start.

// Takes in the late rules that were made since the configure (Rule.h). False when they do not go with it.
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationProcessLateRules{154};

// What the configure has found, before anything was left out as redundant. Only with the class-based find algorithm.
inline constexpr MainSlot<void(EntryHandle&, int unread, Array<GeometricRelationshipData>& relationships, ResultType&)>
    OperationGetOriginalFoundRelationships{869};

// What a wider search finds and the configure has not: ask it why a face stays behind. Only with the class-based find
// algorithm.
inline constexpr MainSlot<void(EntryHandle&, int options, Array<MissedRelationshipData>& relationships, ResultType&)>
    OperationGetMissedRelationships{666};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateOperationGetMissedRelationshipsOptions{667};
inline constexpr MainSlot<void(EntryHandle&, int options, const GeometricFindData& levels, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetFindLevels{668};
inline constexpr MainSlot<void(EntryHandle&, int options, GeometricFindData& levels, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetFindLevels{671};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& references, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs{670};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* references, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs{672};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& references, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs{669};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* references, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetCoPlaxisPlaneRefs{673};

// Beside the way.

// After an update, not after a snap (NotUpdated): tries to bring new relations about as well, each the first of a list
// of its own, and says of each whether it holds now. One that does not is given up, and those behind it are not tried.
// Then all that were made since the start are gone: make those that are to last after the end. What a relation names
// first moves, and must be selected or found, else nothing is snapped (NotFound): of a placed part, select all faces
// that may be snapped. The others are held: name no edge or corner of what moves there, as these go along unseen. After
// a linear drag the selection stays on its line.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<Array<int>>& relations, int unread,
                                       Array<SnappingConditionStatus>* status, ResultType&)>
    OperationSnapUpdate{922};

// Finds what follows the references, or the staged edit when there is one, and builds no constraints. Only with
// configure algorithm 2.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>* references, ResultType&)> OperationPropagate{743};

// Not offered: NotAllowed.
inline constexpr MainSlot<bool(EntryHandle&, const OperationPreviewConfigureInputData& input, int unread, ResultType&)>
    OperationPreviewConfigure{956};

}  // namespace QOR::slot
