#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<FoundDataType(EntryHandle&, int foundData, ResultType&)> FoundDataGetType{117};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, ResultType&)> FoundDataGetState{118};
inline constexpr MainSlot<void(EntryHandle&, int foundData, FoundDataState, ResultType&)> FoundDataSetState{119};
inline constexpr MainSlot<bool(EntryHandle&, int foundData, ResultType&)> FoundDataGetWasFound{120};
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetObject{121};
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetLevel{122};
inline constexpr MainSlot<void(EntryHandle&, int foundData, Array<int>& side1, Array<int>& side2, double& thickness,
                               ResultType&)>
    FoundDataGetShell{123};
inline constexpr MainSlot<int(EntryHandle&, int foundData, ResultType&)> FoundDataGetCallbackFeature{474};
inline constexpr MainSlot<void(EntryHandle&, int foundData, int entity, int instance, FoundDataState, ResultType&)>
    FoundDataSetMemberState{589};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, int entity, int instance, ResultType&)>
    FoundDataGetMemberState{590};
inline constexpr MainSlot<int(EntryHandle&, int foundData, EquivalenceClassType, long long unread, ResultType&)>
    FoundDataCreateEquivalenceClass{710};
inline constexpr MainSlot<void(EntryHandle&, int foundData, OffsetClusterData&, ResultType&)> FoundDataGetOffset{780};
inline constexpr MainSlot<void(EntryHandle&, int foundData, Array<ChamferData>&, ResultType&)> FoundDataGetChamferChain{
    834};
inline constexpr MainSlot<bool(EntryHandle&, int foundData, ResultType&)> FoundDataGetIsImpure{839};
inline constexpr MainSlot<void(EntryHandle&, int foundData, FoundDataState, ResultType&)> FoundDataSetValueState{1024};
inline constexpr MainSlot<FoundDataState(EntryHandle&, int foundData, ResultType&)> FoundDataGetValueState{1025};

}  // namespace QOR::slot
