#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<bool(EntryHandle&, const Array<int>& entities, const double* position, double* point,
                               ResultType&)>
    GenerateVirtualVertexData{60};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, const double* position, ResultType&)>
    CreateVirtualVertex{141};
inline constexpr MainSlot<void(EntryHandle&, int virtualVertex, Array<int>& references, ResultType&)>
    VirtualVertexGetDefiningReferences{142};
inline constexpr MainSlot<int(EntryHandle&, int virtualVertex, ResultType&)> VirtualVertexGetVirtualPointEntityTag{143};

}  // namespace QOR::slot
