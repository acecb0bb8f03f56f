#pragma once

// Points that an edge of a profile has without a vertex there: its centre, its middle, the poles of a spline. Made into
// objects, they have references of their own, which relations can take. NotAllowed for edges of other bodies.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Of a circle or an arc. NotAllowed for an ellipse: a relation takes its centre by `RelationSetSubtype`.
inline constexpr MainSlot<int(EntryHandle&, int reference, ResultType&)> CreateCentrePoint{1026};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> CentrePointGetPointReference{1028};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> CentrePointGetOwnerEntityReference{1027};
inline constexpr MainSlot<int(EntryHandle&, int reference, CoincidentPointType type, void* mustBeNull, ResultType&)>
    CreateCoincidentPoint{1029};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> CoincidentPointGetPointReference{1031};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> CoincidentPointGetOwnerEntityReference{1030};
inline constexpr MainSlot<CoincidentPointType(EntryHandle&, int point, ResultType&)> CoincidentPointGetType{1032};
inline constexpr MainSlot<void(EntryHandle&, int point, Position& position, ResultType&)> CoincidentPointGetPosition{
    1033};
inline constexpr MainSlot<int(EntryHandle&, int reference, int u, int v, ResultType&)> CreateControlPoint{965};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> ControlPointGetPointReference{968};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> ControlPointGetOwnerEntityReference{966};
inline constexpr MainSlot<void(EntryHandle&, int point, int* u, int* v, ResultType&)> ControlPointGetIndices{967};

// It follows its curve. An edit that drags it, or in which something else holds it, is refused (NotAllowed): curves are
// bent by their control points.
inline constexpr MainSlot<int(EntryHandle&, int reference, int index, ResultType&)> CreateInterpolationPoint{976};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> InterpolationPointGetPointReference{979};
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> InterpolationPointGetOwnerEntityReference{977};

// -1 for what is no such point.
inline constexpr MainSlot<int(EntryHandle&, int point, ResultType&)> InterpolationPointGetIndex{978};

}  // namespace QOR::slot
