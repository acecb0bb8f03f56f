#pragma once

// Open edges of a sheet that keep their distance from another face of it, whichever of its faces an edit moves.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Brings the edges to their distances, once. `QueryLaminarEdgeControlDataAreValid` checks the data.
inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>& controls, ResultType&)>
    CreateLaminarEdgeControls{631};

// Notes the distances for later edits, and moves nothing. A negative one is told as positive with the other sense.
inline constexpr MainSlot<void(EntryHandle&, const Array<LaminarEdgeControlData>& controls, int mustBeZero,
                               ResultType&)>
    MakeLaminarEdgeControls{632};

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& edges, int mustBeZero, ResultType&)>
    DeleteLaminarEdgeControls{633};
inline constexpr MainSlot<int(EntryHandle&, int entity, Array<LaminarEdgeControlData>* controls, ResultType&)>
    EntityGetLaminarEdgeControls{634};

}  // namespace QOR::slot
