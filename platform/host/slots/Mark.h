#pragma once

// Undo. A mark is a state to come back to, of the bodies and of everything in the interaction, its selection, too. Make
// one before an edit and one after it: undo rolls back to the first, redo rolls forward to the second. A new mark, or
// an edit that is kept, ends the marks ahead of where the model stands. All but the questions are refused with
// OperationStaged until `OperationClear`, and rolls in callbacks, too (NotAllowed).
//
// Bodies roll with their whole kernel partition, also those that another interaction edits. Give each interaction a
// partition of its own before its bodies are made or read: `BX_PARTITION_create_empty`, `BX_PARTITION_set_current`.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// A mark that has ended, or never was, changes nothing and is no error: ask with `QueryMarkExists`.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMark{166};
inline constexpr MainSlot<void(EntryHandle&, int mark, ResultType&)> RollToMark{167};

inline constexpr MainSlot<void(EntryHandle&, int mark, ResultType&)> DeleteMark{168};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> GetMarkCount{169};
inline constexpr MainSlot<int(EntryHandle&, int index, ResultType&)> GetMark{170};

// Where the model stands, or the last mark before that; `isUnchanged` tells them apart. NotFound, and 0, without a
// mark.
inline constexpr MainSlot<int(EntryHandle&, bool& isUnchanged, ResultType&)> GetCurrentMark{171};

}  // namespace QOR::slot
