#pragma once

// A horizontal or vertical distance between two points, seen in a plane. It measures once, when it is made. To hold a
// size, or to measure between faces, make a Distance and read its value (Relation.h).

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// `QueryDimensionDefinitionIsValid` checks the definition. Where there are profiles or sketches it answers NotAllowed,
// though the call works there.
inline constexpr MainSlot<int(EntryHandle&, const DimensionDefinition& definition, ResultType&)> CreateDimension{1035};

inline constexpr MainSlot<void(EntryHandle&, int dimension, DimensionDefinition& definition, ResultType&)>
    DimensionGetDefinition{1036};
inline constexpr MainSlot<double(EntryHandle&, int dimension, ResultType&)> DimensionGetValue{1037};

}  // namespace QOR::slot
