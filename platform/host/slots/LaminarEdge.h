#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>&, ResultType&)>
    CreateLaminarEdgeControls{631};
inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>&, int, ResultType&)>
    MakeLaminarEdgeControls{632};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, int, ResultType&)> DeleteLaminarEdgeControls{633};
inline constexpr MainSlot<int(EntryHandle&, int entity, Array<LaminarEdgeControlData>*, ResultType&)>
    EntityGetLaminarEdgeControls{634};

}  // namespace QOR::slot
