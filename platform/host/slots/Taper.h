#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, const double* direction, double angle,
                               const Array<Array<int>>& edgesPerFace, int options, ResultType&)>
    Taper{199};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateTaperOptions{200};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperMethodType, ResultType&)> TaperOptionsSetTaperMethodType{
    201};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperLaminarEdgeType, ResultType&)>
    TaperOptionsSetTaperLaminarEdgeType{202};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> TaperOptionsSetMaintainShell{203};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    TaperOptionsSetReblendFaces{204};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    TaperOptionsSetTaperEdges{205};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& edges, ResultType&)>
    TaperOptionsSetNormalEdges{206};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    TaperOptionsSetRechamferFaces{454};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)> TaperOptionsGetRechamferFaces{
    455};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<double>& angles, ResultType&)>
    TaperOptionsSetTaperAngles{560};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<double>*, ResultType&)> TaperOptionsGetTaperAngles{561};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperStepFaceType, ResultType&)>
    TaperOptionsSetBoundaryStepFaceType{579};
inline constexpr MainSlot<TaperStepFaceType(EntryHandle&, int options, ResultType&)>
    TaperOptionsGetBoundaryStepFaceType{580};
inline constexpr MainSlot<void(EntryHandle&, int options, TaperStepFaceType, ResultType&)>
    TaperOptionsSetInternalStepFaceType{581};
inline constexpr MainSlot<TaperStepFaceType(EntryHandle&, int options, ResultType&)>
    TaperOptionsGetInternalStepFaceType{582};
inline constexpr MainSlot<void(EntryHandle&, int options, int body, const Array<int>& edges, ResultType&)>
    TaperOptionsSetPartingData{759};
inline constexpr MainSlot<void(EntryHandle&, int options, int& partingBody, Array<int>& partingEdges, ResultType&)>
    TaperOptionsGetPartingData{760};

}  // namespace QOR::slot
