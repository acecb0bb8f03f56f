#pragma once

// Takes faces off a body and closes the gap by what grows together around it: that removes a hole, a boss or a blend.
// At once; refused, the body is as it was.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The options are needed: Failed without. Give all faces of a hole or a boss in one call.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int options, ResultType&)> DeleteFaces{183};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateDeleteFacesOptions{182};

// Auto at first. Laminar leaves the gap open, and No does on sheets; PlanarCap closes it with a new face, CapOnly with
// the capping surfaces.
inline constexpr MainSlot<void(EntryHandle&, int options, DeleteFacesOptionsHealAction action, ResultType&)>
    DeleteFacesOptionsSetHealAction{508};
inline constexpr MainSlot<DeleteFacesOptionsHealAction(EntryHandle&, int options, ResultType&)>
    DeleteFacesOptionsGetHealAction{509};

// Blends that stand on the faces go with them, and the pieces of bevels that run past them, as above a cut corner. The
// bevelled mouth of a round hole stays, unless it is named, too.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    DeleteFacesOptionsSetIncludeDependentBlends{695};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetIncludeDependentBlends{
    696};

// Kept, and changes nothing: no result is inside out.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> DeleteFacesOptionsSetAllowNegated{389};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetAllowNegated{390};

inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& blendFaces, ResultType&)>
    DeleteFacesOptionsSetBlendFaces{506};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>& blendFaces, ResultType&)>
    DeleteFacesOptionsGetBlendFaces{507};
// Kept, and changes nothing: blends are known by their shape and their labels.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<BlendData>& blends, ResultType&)>
    DeleteFacesOptionsSetBlendData{840};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<BlendData>* blends, ResultType&)>
    DeleteFacesOptionsGetBlendData{841};
inline constexpr MainSlot<void(EntryHandle&, int options, int method, ResultType&)>
    DeleteFacesOptionsSetBlendRecognitionMethod{938};
inline constexpr MainSlot<BlendRecognitionMethod(EntryHandle&, int options, ResultType&)>
    DeleteFacesOptionsGetBlendRecognitionMethod{939};
// Where blends that are named above have to end afterwards, at a face, an edge or a vertex. `DeleteFaces` answers
// BlendCapUnfit, and changes nothing, when one would not.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<BlendCapData>& caps, ResultType&)>
    DeleteFacesOptionsSetBlendCaps{611};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<BlendCapData>& caps, ResultType&)>
    DeleteFacesOptionsGetBlendCaps{612};
// Each surface is tried first for the gap that its faces leave.
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& cappingSurfaces,
                               const Array<Array<int>>& cappedFaces, ResultType&)>
    DeleteFacesOptionsSetCappedFaces{693};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>& cappingSurfaces, Array<Array<int>>& cappedFaces,
                              ResultType&)>
    DeleteFacesOptionsGetCappedFaces{694};

// Kept with the options for those who read them back. How a gap closes is found anew each time, and nothing is
// reported.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)> DeleteFacesOptionsSetReportMethods{
    521};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> DeleteFacesOptionsGetReportMethods{522};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& mappings, const Array<int>& methods,
                               ResultType&)>
    DeleteFacesOptionsSetMethods{523};
inline constexpr MainSlot<void(EntryHandle&, int options, Array<int>& mappings, Array<int>& methods, ResultType&)>
    DeleteFacesOptionsGetMethods{524};

}  // namespace QOR::slot
