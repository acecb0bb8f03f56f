#pragma once

// Pairs of tags, for callbacks that give the host such a list to read or to fill.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int mapping, int first, int second, ResultType&)> MappingDataAddEntry{75};
inline constexpr MainSlot<int(EntryHandle&, int mapping, ResultType&)> MappingDataGetCount{76};
inline constexpr MainSlot<void(EntryHandle&, int mapping, int index, int& first, int& second, ResultType&)>
    MappingDataGetEntry{77};
inline constexpr MainSlot<void(EntryHandle&, int mapping, int index, ResultType&)> MappingDataRemoveEntry{78};

}  // namespace QOR::slot
