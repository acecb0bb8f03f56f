#pragma once

// Gives faces other surfaces and lets their neighbours meet them. This is also the way to move several faces by
// different distances at once: a new surface for each. Relations are not asked, here and in `Taper`: one that does not
// hold afterwards says so (`ObjectIsSatisfied`), and `Update` moves its ends. A distance counts to the near side of a
// round face, and lets go of a face that lies on the far one.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// One surface and one sense for each face. A sense of 1 lets the face look along the surface's normal. Faces get
// copies: the host deletes its surfaces. `options` may be 0. `QueryReplaceInputIsValid` checks the input.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const Array<int>& surfaces,
                               const Array<int>& senses, int options, ResultType&)>
    ReplaceFaces{215};

// The sheet takes the place of all the faces, and is used up. SheetNotBare when relations or references are on it.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int sheetBody, int options, ResultType&)>
    ReplaceFacesWithSheet{217};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReplaceOptions{207};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReplaceFacesWithSheetOptions{216};

// Kept, and changes nothing: whether faces on one surface merge is said by `SetMergeFaces` (Options.h).
inline constexpr MainSlot<void(EntryHandle&, int options, ReplaceMergeType type, ResultType&)>
    ReplaceOptionsSetMergeType{212};

// The other side of a wall follows. In a staged edit it does so anyway.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> ReplaceOptionsSetMaintainShell{213};

// Blends and chamfers to be remade by an edit at once. Those of a staged one are found: `SetFindGeometricBlends` and
// `SetFindGeometricChamfers` (FindOptions.h).
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ReplaceOptionsSetReblendFaces{214};

inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    ReplaceOptionsSetRechamferFaces{456};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)>
    ReplaceOptionsGetRechamferFaces{457};

// Kept, and change nothing.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& modes, ResultType&)>
    ReplaceOptionsSetReplaceModes{532};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* modes, ResultType&)> ReplaceOptionsGetReplaceModes{
    533};

// Where the new edges and vertices are to be, when the surfaces leave a choice.

inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, const Array<Position>& points,
                               ResultType&)>
    ReplaceOptionsSetEdgeHelp{210};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& vertices, const Array<Position>& points,
                               ResultType&)>
    ReplaceOptionsSetVertexHelp{211};
// A curve has to lie on the new surface: else Yes is refused, and with Attempt the edge finds its own way.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, const Array<int>& curves,
                               const Array<double>& tolerances, ReplaceEdgesUseType useType, ResultType&)>
    ReplaceOptionsSetEdgeData{208};
// Refused where they cannot lie there. Straight open edges of a sheet come along.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& vertices, const Array<Position>& positions,
                               const Array<double>& tolerances, ResultType&)>
    ReplaceOptionsSetVertexData{209};
// All methods take the curve as it is. The offset counts towards the edge.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<EdgeChangeData>& changes, ResultType&)>
    ReplaceOptionsSetEdgeChangeData{886};

// Appends.
inline constexpr MainSlot<void(EntryHandle&, int options, Array<EdgeChangeData>& changes, ResultType&)>
    ReplaceOptionsGetEdgeChangeData{887};

}  // namespace QOR::slot
