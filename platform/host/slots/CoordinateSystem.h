#pragma once

// The frame that moves with a joint, a rigid feature or a body, and what of it stays fixed. A body with a frame is
// rigid: a drag of any of its faces moves all of it.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int entity, ResultType&)> CreateCoordinateSystem{462};
inline constexpr MainSlot<int(EntryHandle&, int entity, ResultType&)> EntityGetCoordinateSystem{463};

// 1 of a joint, 2 of a rigid feature, 3 of a body.
inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetType{464};

inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetCoordinateSystemEntity{465};

// Not of bodies: NotAllowed.
inline constexpr MainSlot<void(EntryHandle&, int csys, CoordinateSystemConstrainingType type, ResultType&)>
    CoordinateSystemSetConstrainingType{504};
inline constexpr MainSlot<CoordinateSystemConstrainingType(EntryHandle&, int csys, ResultType&)>
    CoordinateSystemGetConstrainingType{505};
inline constexpr MainSlot<int(EntryHandle&, int csys, const Position& position, ResultType&)> CoordinateSystemSetOrigin{
    466};
inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetOrigin{467};

// Null for an axis that follows from the others.
inline constexpr MainSlot<void(EntryHandle&, int csys, const Direction* xAxis, const Direction* yAxis,
                               const Direction* zAxis, ResultType&)>
    CoordinateSystemSetAxisDirections{468};

inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetXAxis{469};
inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetYAxis{470};
inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetZAxis{471};

// Takes origin and axes off. The frame itself ends with `DestroyObject`.
inline constexpr MainSlot<void(EntryHandle&, int csys, ResultType&)> CoordinateSystemUnset{501};

inline constexpr MainSlot<void(EntryHandle&, int csys, int body, ResultType&)> CoordinateSystemSetAuxiliaryBody{706};
inline constexpr MainSlot<int(EntryHandle&, int csys, ResultType&)> CoordinateSystemGetAuxiliaryBody{707};
inline constexpr MainSlot<void(EntryHandle&, int csys, int firstInstance, int secondInstance, ResultType&)>
    CoordinateSystemSetAuxiliaryBodyInstance{526};
inline constexpr MainSlot<void(EntryHandle&, int csys, int& firstInstance, int& secondInstance, ResultType&)>
    CoordinateSystemGetAuxiliaryBodyInstance{527};
inline constexpr MainSlot<int(EntryHandle&, int entity, ResultType&)> EntityGetCoordinateSystemAttribute{513};

// A plane in which several axes lie. Whether they do is not checked.

inline constexpr MainSlot<int(EntryHandle&, const Array<int>& references, const double* position,
                              const double* direction, ResultType&)>
    CreateCoplaxisPlane{643};
inline constexpr MainSlot<int(EntryHandle&, int coplaxisPlane, ResultType&)> CoplaxisGetPlaneReference{644};
inline constexpr MainSlot<int(EntryHandle&, int coplaxisPlane, Array<int>& references, ResultType&)>
    CoplaxisGetDirectionReferences{645};

}  // namespace QOR::slot
