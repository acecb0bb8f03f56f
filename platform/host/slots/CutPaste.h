#pragma once

// Takes faces off a body, or copies them, as a body of their own, and puts such a body into another: to move or repeat
// a feature. Bodies come and go as instances, which say where they are.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Answers the instance of the new body, and closes the gap. The options are needed, here and below.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, int unread, int options, ResultType&)> Cut{175};

// `userValue` stays with the new body. Features that the faces make up are copied, too, but not what lies under them.
// So are fillets between the faces; name those at the foot as well. A cut takes both along.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, int userValue, int options, ResultType&)> Copy{
    177};

// Joins the tool to the target, or cuts it out: PasteTypeAdd or PasteTypeSubtract, else as it was cut or copied. Both
// are instances of single bodies, the tool of any solid. It stays, to be pasted again, and later edits find its faces,
// too: when it is done, end its instance with `DestroyObject`, then its body with `DeleteBody` (Body.h), else it is
// saved with each document. References to faces that were cut lead to the tool: `MakeBodyBare` ends them first.
inline constexpr MainSlot<void(EntryHandle&, int toolInstance, int targetInstance, int options, ResultType&)> PasteBody{
    181};

// Whether the body came from a cut or a copy.
inline constexpr MainSlot<bool(EntryHandle&, int body, int options, ResultType&)> BodyIsPasteTool{228};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCutOptions{174};
inline constexpr MainSlot<void(EntryHandle&, int options, int action, ResultType&)> CutOptionsSetHealAction{689};
inline constexpr MainSlot<int(EntryHandle&, int options, ResultType&)> CutOptionsGetHealAction{690};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> CutOptionsSetIncludeDependentBlends{
    691};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> CutOptionsGetIncludeDependentBlends{692};
// Kept, and change nothing, as those for deletes.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> CutOptionsSetReportMethods{517};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> CutOptionsGetReportMethods{518};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& mappings, const Array<int>& methods,
                               ResultType&)>
    CutOptionsSetMappings{519};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& mappings, Array<int>& methods, ResultType&)>
    CutOptionsGetMappings{520};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCopyOptions{176};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreatePasteOptions{178};
inline constexpr MainSlot<void(EntryHandle&, int options, PasteType type, ResultType&)> PasteOptionsSetPasteType{179};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> PasteOptionsSetPasteReblend{180};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateBodyIsPasteToolOptions{227};

}  // namespace QOR::slot
