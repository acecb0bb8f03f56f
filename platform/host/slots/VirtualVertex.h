#pragma once

// A point where faces or edges would meet if they were longer. It moves with them.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Where they meet next to the position, without making anything. VirtualVertexFailed when they meet along a line.
inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& entities, const double* position, double* point,
                               ResultType&)>
    GenerateVirtualVertexData{60};

inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, const double* position, ResultType&)>
    CreateVirtualVertex{141};
inline constexpr MainSlot<int(EntryHandle&, int virtualVertex, ResultType&)> VirtualVertexGetVirtualPointEntityTag{143};

// Appends.
inline constexpr MainSlot<void(EntryHandle&, int virtualVertex, Array<int>& references, ResultType&)>
    VirtualVertexGetDefiningReferences{142};

}  // namespace QOR::slot
