#pragma once

// What a configure has found, one object for each finding: list them with `GetObjectsOfType`, or ask an object for its
// own with `ObjectGetFoundData`. Between configure and start the host can relax a finding, so that the edit need not
// keep it; configure again for it to count. They end with `OperationClear` and with the next full configure.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<FoundDataType(EntryHandle&, int foundData, ResultType&)> FoundDataGetType{117};

// The relation, class, virtual vertex or blend face that it stands for. 0 with NotAllowed for walls and chamfers: see
// below.
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetObject{121};

// How many steps it is away from the edit.
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetLevel{122};

// Whether the last configure has met it: true for the host's own relations, too.
inline constexpr MainSlot<bool(EntryHandle&, int foundData, ResultType&)> FoundDataGetWasFound{120};

inline constexpr MainSlot<bool(EntryHandle&, int foundData, ResultType&)> FoundDataGetIsImpure{839};

// The complex feature for whose sake it was found. 0 with NotFound for most.
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetCallbackFeature{474};

// Relax.

// Relations, classes, walls, chamfers and virtual vertices can be relaxed.
inline constexpr MainSlot<void(EntryHandle&, int foundData, FoundDataState state, ResultType&)> FoundDataSetState{119};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, ResultType&)> FoundDataGetState{118};

// One member of a class alone, as `EquivalenceClassGetMembers` lists it: a reference or a class, not a face.
inline constexpr MainSlot<void(EntryHandle&, int foundData, int member, int instance, FoundDataState state,
                               ResultType&)>
    FoundDataSetMemberState{589};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, int member, int instance, ResultType&)>
    FoundDataGetMemberState{590};

// Only the size that a blend or an offset keeps, and only when profiles are solved in 2D: ask
// `QueryFoundDataCanChangeState`, the call takes any finding. Once relaxed it stays so.
inline constexpr MainSlot<void(EntryHandle&, int foundData, FoundDataState state, ResultType&)> FoundDataSetValueState{
    1024};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, ResultType&)> FoundDataGetValueState{1025};

// By type.

// A wall's sides and thickness.
inline constexpr MainSlot<void(EntryHandle&, int foundData, OffsetClusterData& offset, ResultType&)> FoundDataGetOffset{
    780};
inline constexpr MainSlot<void(EntryHandle&, int foundData, Array<int>& side1, Array<int>& side2, double& thickness,
                               ResultType&)>
    FoundDataGetShell{123};

inline constexpr MainSlot<void(EntryHandle&, int foundData, Array<ChamferData>& chain, ResultType&)>
    FoundDataGetChamferChain{834};

// For what its object is the same in: answers a finding for the class of that type around the object, so that single
// members of it can be relaxed. Ask `QueryFoundEquivalenceClassCanChangeType` first: the call answers one for any type.
inline constexpr MainSlot<int(EntryHandle&, int foundData, EquivalenceClassType type, long long unread, ResultType&)>
    FoundDataCreateEquivalenceClass{710};

}  // namespace QOR::slot
