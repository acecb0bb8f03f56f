#pragma once

// Drafts faces: each turns about its edges, so that a part comes out of its mould. At once; `OperationSetTaper` stages
// it.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The angle, in radians, at which the faces stand to `direction` from then on: a positive one makes the body narrower
// along it. One list of edges for each face: it turns about the first, and the others stay where they are only if they
// are in line with that. `QueryTaperGroupsInputIsValid` checks the input. The options are needed; fillets beside the
// faces follow where they are listed there.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const double* direction, double angle,
                               const Array<Array<int>>& edgesPerFace, int options, ResultType&)>
    Taper{199};

// A face turns as a whole, and no step faces come about. Not offered, so that `Taper` is Failed: parting, taper and
// normal edges, another laminar edge type for sheets, and another method than Curve about an edge that is not level.
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateTaperOptions{200};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperMethodType type, ResultType&)>
    TaperOptionsSetTaperMethodType{201};

// An angle for each face, in place of the one for all.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<double>& angles, ResultType&)>
    TaperOptionsSetTaperAngles{560};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<double>* angles, ResultType&)>
    TaperOptionsGetTaperAngles{561};

inline constexpr MainSlot<void(EntryHandle&, int options, int partingBody, const Array<int>& partingEdges, ResultType&)>
    TaperOptionsSetPartingData{759};
inline constexpr MainSlot<void(EntryHandle&, int options, int& partingBody, Array<int>& partingEdges, ResultType&)>
    TaperOptionsGetPartingData{760};

// The other side of a wall follows. In a staged edit it does so anyway.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> TaperOptionsSetMaintainShell{203};

// Blends and chamfers that `Taper` remakes. Staged edits go by `SetFindGeometricBlends` and the like.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    TaperOptionsSetReblendFaces{204};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    TaperOptionsSetRechamferFaces{454};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* faces, ResultType&)> TaperOptionsGetRechamferFaces{
    455};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    TaperOptionsSetTaperEdges{205};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    TaperOptionsSetNormalEdges{206};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperLaminarEdgeType type, ResultType&)>
    TaperOptionsSetTaperLaminarEdgeType{202};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperStepFaceType type, ResultType&)>
    TaperOptionsSetBoundaryStepFaceType{579};
inline constexpr MainSlot<TaperStepFaceType(EntryHandle&, int options, ResultType&)>
    TaperOptionsGetBoundaryStepFaceType{580};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperStepFaceType type, ResultType&)>
    TaperOptionsSetInternalStepFaceType{581};
inline constexpr MainSlot<TaperStepFaceType(EntryHandle&, int options, ResultType&)>
    TaperOptionsGetInternalStepFaceType{582};

}  // namespace QOR::slot
