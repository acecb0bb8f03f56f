#pragma once

// Faces of one body that lie on each other and stay together in its edits. Those of two are refused with SeveralBodies.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int mustBeZero, ResultType&)> MakeCoincident{637};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int mustBeZero, ResultType&)>
    DeleteCoincidentRelations{638};
inline constexpr MainSlot<int(EntryHandle&, const int* face, int mustBeZero, Array<int>* faces, ResultType&)>
    EntityAskCoincidentFaces{639};

}  // namespace QOR::slot
