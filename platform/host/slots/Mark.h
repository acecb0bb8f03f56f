#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMark{166};
inline constexpr MainSlot<void(EntryHandle&, int mark, ResultType&)> RollToMark{167};
inline constexpr MainSlot<void(EntryHandle&, int mark, ResultType&)> DeleteMark{168};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetMarkCount{169};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetMark{170};
inline constexpr MainSlot<int(EntryHandle&, bool& flag, ResultType&)> GetCurrentMark{171};

}  // namespace QOR::slot
