#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateDeleteFacesOptions{182};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int options, ResultType&)> DeleteFaces{183};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> DeleteFacesOptionsSetAllowNegated{
    389};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetAllowNegated{390};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    DeleteFacesOptionsSetBlendFaces{506};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>& blendFaces, ResultType&)>
    DeleteFacesOptionsGetBlendFaces{507};
inline constexpr MainSlot<void(EntryHandle&, int options, DeleteFacesOptionsHealAction, ResultType&)>
    DeleteFacesOptionsSetHealAction{508};
inline constexpr MainSlot<DeleteFacesOptionsHealAction(EntryHandle&, int options, ResultType&)>
    DeleteFacesOptionsGetHealAction{509};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)> DeleteFacesOptionsSetReportMethods{
    521};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetReportMethods{522};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& mappings, const Array<int>& methods,
                               ResultType&)>
    DeleteFacesOptionsSetMethods{523};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& mappings, Array<int>& methods, ResultType&)>
    DeleteFacesOptionsGetMethods{524};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<BlendCapData>&, ResultType&)>
    DeleteFacesOptionsSetBlendCaps{611};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<BlendCapData>&, ResultType&)>
    DeleteFacesOptionsGetBlendCaps{612};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& cappingSurfaces,
                               const Array<Array<int>>& cappedFaces, ResultType&)>
    DeleteFacesOptionsSetCappedFaces{693};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>& cappingSurfaces, Array<Array<int>>& cappedFaces,
                              ResultType&)>
    DeleteFacesOptionsGetCappedFaces{694};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    DeleteFacesOptionsSetIncludeDependentBlends{695};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetIncludeDependentBlends{
    696};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<BlendData>&, ResultType&)>
    DeleteFacesOptionsSetBlendData{840};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<BlendData>* blends, ResultType&)>
    DeleteFacesOptionsGetBlendData{841};
inline constexpr MainSlot<void(EntryHandle&, int options, int value, ResultType&)>
    DeleteFacesOptionsSetBlendRecognitionMethod{938};
inline constexpr MainSlot<BlendRecognitionMethod(EntryHandle&, int options, ResultType&)>
    DeleteFacesOptionsGetBlendRecognitionMethod{939};

}  // namespace QOR::slot
