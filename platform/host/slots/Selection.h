#pragma once

// What a drag moves. The references that are selected move as one rigid body, and all lie in one part, or all are
// placed. Select before the edit is staged; the selection stays until it is changed, also after `OperationClear`, but
// for references that have lost their entities (Reference.h). References to whole bodies only position them, by their
// instances; otherwise the configure answers NotSelectable.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// NotSelectable when it does not go with those that are selected, and without an instance when its entity only
// positions (`ReferenceSetBehaviour`). One that is selected already stays so.
inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> AddSelectedReference{133};

inline constexpr MainSlot<void(EntryHandle&, int reference, ResultType&)> RemoveSelectedReference{134};
inline constexpr MainSlot<void(EntryHandle&, ResultType&)> ClearSelections{137};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetSelectedReferenceCount{135};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetSelectedReference{136};
inline constexpr MainSlot<bool(EntryHandle&, int reference, ResultType&)> ReferenceIsSelected{525};

}  // namespace QOR::slot
