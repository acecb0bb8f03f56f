#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReplaceOptions{207};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, const Array<int>& curves,
                               const Array<double>& tolerances, ReplaceEdgesUseType, ResultType&)>
    ReplaceOptionsSetEdgeData{208};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& vertices, const Array<Position>&,
                               const Array<double>& tolerances, ResultType&)>
    ReplaceOptionsSetVertexData{209};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, const Array<Position>&, ResultType&)>
    ReplaceOptionsSetEdgeHelp{210};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& vertices, const Array<Position>&,
                               ResultType&)>
    ReplaceOptionsSetVertexHelp{211};
inline constexpr MainSlot<void(EntryHandle&, int options, ReplaceMergeType, ResultType&)> ReplaceOptionsSetMergeType{
    212};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> ReplaceOptionsSetMaintainShell{213};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ReplaceOptionsSetReblendFaces{214};
// `flags`: one per face.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<int>& surfaces,
                               const Array<int>& flags, int options, ResultType&)>
    ReplaceFaces{215};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReplaceFacesWithSheetOptions{216};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int sheetBody, int options, ResultType&)>
    ReplaceFacesWithSheet{217};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ReplaceOptionsSetRechamferFaces{456};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    ReplaceOptionsGetRechamferFaces{457};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& replaceModes, ResultType&)>
    ReplaceOptionsSetReplaceModes{532};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)> ReplaceOptionsGetReplaceModes{
    533};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<EdgeChangeData>&, ResultType&)>
    ReplaceOptionsSetEdgeChangeData{886};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<EdgeChangeData>&, ResultType&)>
    ReplaceOptionsGetEdgeChangeData{887};

}  // namespace QOR::slot
