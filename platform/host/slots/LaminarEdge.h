#pragma once

// Open edges of a sheet that stay on a face when that face moves.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Brings the edges to their faces, and lets them follow. `QueryLaminarEdgeControlDataAreValid` checks the data.
inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>& controls, ResultType&)>
    CreateLaminarEdgeControls{631};

// Only notes that they do.
inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>& controls, int mustBeZero,
                               ResultType&)>
    MakeLaminarEdgeControls{632};

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, int mustBeZero, ResultType&)>
    DeleteLaminarEdgeControls{633};
inline constexpr MainSlot<int(EntryHandle&, int entity, Array<LaminarEdgeControlData>* controls, ResultType&)>
    EntityGetLaminarEdgeControls{634};

}  // namespace QOR::slot
