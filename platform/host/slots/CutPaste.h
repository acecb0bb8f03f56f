#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCutOptions{174};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, int kernelTag, int options, ResultType&)> Cut{175};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCopyOptions{176};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, int, int options, ResultType&)> Copy{177};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreatePasteOptions{178};
inline constexpr MainSlot<void(EntryHandle&, int options, int pasteType, ResultType&)> PasteOptionsSetPasteType{179};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> PasteOptionsSetPasteReblend{180};
inline constexpr MainSlot<void(EntryHandle&, int toolInstance, int targetInstance, int options, ResultType&)> PasteBody{
    181};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateBodyIsPasteToolOptions{227};
inline constexpr MainSlot<bool(EntryHandle&, int body, int options, ResultType&)> BodyIsPasteTool{228};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> CutOptionsSetReportMethods{517};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> CutOptionsGetReportMethods{518};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& mappings, const Array<int>& methods,
                               ResultType&)>
    CutOptionsSetMappings{519};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& mappings, Array<int>& methods, ResultType&)>
    CutOptionsGetMappings{520};
inline constexpr MainSlot<void(EntryHandle&, int options, int healAction, ResultType&)> CutOptionsSetHealAction{689};
// Answers 1 or 2.
inline constexpr MainSlot<int(EntryHandle&, int options, ResultType&)> CutOptionsGetHealAction{690};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> CutOptionsSetIncludeDependentBlends{
    691};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> CutOptionsGetIncludeDependentBlends{692};

}  // namespace QOR::slot
