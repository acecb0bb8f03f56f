#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int, ResultType&)> MakeCoincident{637};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int, ResultType&)> DeleteCoincidentRelations{638};
inline constexpr MainSlot<int(EntryHandle&, const int* face, int, Array<int>* faces, ResultType&)>
    EntityAskCoincidentFaces{639};

}  // namespace QOR::slot
