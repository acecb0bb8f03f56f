#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> AddSelectedReference{133};
inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> RemoveSelectedReference{134};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetSelectedReferenceCount{135};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetSelectedReference{136};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> ClearSelections{137};
inline constexpr MainSlot<bool(EntryHandle&, int reference, ResultType&)> ReferenceIsSelected{525};

}  // namespace QOR::slot
