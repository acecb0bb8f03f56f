#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationProcessLateRules{154};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationConfigure{275};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationStart{276};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, ResultType&)> OperationUpdate{277};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationEnd{278};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationAbort{279};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationClear{280};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationGetConfigured{281};
inline constexpr MainSlot<bool(EntryHandle&, ResultType&)> OperationGetStarted{282};
// Answers the type of the first staged operation; relation and equivalence class are given as Evaluate.
inline constexpr MainSlot<OperationType(EntryHandle&, ResultType&)> OperationGetType{283};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<MissedRelationshipData>&, ResultType&)>
    OperationGetMissedRelationships{666};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateOperationGetMissedRelationshipsOptions{667};
inline constexpr MainSlot<void(EntryHandle&, int options, const GeometricFindData&, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetFindLevels{668};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& references, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetCoPlaxisPlaneRefs{669};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& references, ResultType&)>
    OperationGetMissedRelationshipsOptionsSetSymmetryPlaneRefs{670};
inline constexpr MainSlot<void(EntryHandle&, int options, GeometricFindData&, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetFindLevels{671};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* references, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetSymmetryPlaneRefs{672};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* references, ResultType&)>
    OperationGetMissedRelationshipsOptionsGetCoPlaxisPlaneRefs{673};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> OperationResetConfigure{687};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>* references, ResultType&)> OperationPropagate{743};
inline constexpr MainSlot<void(EntryHandle&, int, Array<GeometricRelationshipData>&, ResultType&)>
    OperationGetOriginalFoundRelationships{869};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<Array<int>>& groups, int,
                                       Array<SnappingConditionStatus>* status, ResultType&)>
    OperationSnapUpdate{922};
inline constexpr MainSlot<bool(EntryHandle&, const OperationPreviewConfigureInputData& input, int, ResultType&)>
    OperationPreviewConfigure{956};

}  // namespace QOR::slot
