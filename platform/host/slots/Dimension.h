#pragma once

// A horizontal or vertical distance between two entities, seen in a plane. It only measures: to hold a size, make a
// relation.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// `QueryDimensionDefinitionIsValid` checks the definition.
inline constexpr MainSlot<int(EntryHandle&, const DimensionDefinition& definition, ResultType&)> CreateDimension{1035};

inline constexpr MainSlot<void(EntryHandle&, int dimension, DimensionDefinition& definition, ResultType&)>
    DimensionGetDefinition{1036};
inline constexpr MainSlot<double(EntryHandle&, int dimension, ResultType&)> DimensionGetValue{1037};

}  // namespace QOR::slot
