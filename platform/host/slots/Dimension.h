#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, const DimensionDefinition&, ResultType&)> CreateDimension{1035};
inline constexpr MainSlot<void(EntryHandle&, int dimension, DimensionDefinition&, ResultType&)> DimensionGetDefinition{
    1036};
inline constexpr MainSlot<double(EntryHandle&, int dimension, ResultType&)> DimensionGetValue{1037};

}  // namespace QOR::slot
