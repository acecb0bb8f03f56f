#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateOffsetFacesOptions{194};
// `offsets`: one per face, or one for all.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& faces, const Array<double>& offsets, int options,
                                       ResultType&)>
    OffsetFaces{195};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& faces, double value, bool flag, ResultType&)>
    EditThickness{196};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateMakeOffsetOptions{400};
inline constexpr MainSlot<void(EntryHandle&, int options, double value, ResultType&)> MakeOffsetOptionsSetMaxDeviation{
    401};
inline constexpr MainSlot<double(EntryHandle&, int options, ResultType&)> MakeOffsetOptionsGetMaxDeviation{402};
inline constexpr MainSlot<void(EntryHandle&, int body, const Array<Array<int>>& firstFaces,
                               const Array<Array<int>>& secondFaces, const Array<double>& offsetValues, int options,
                               ResultType&)>
    MakeOffset{403};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<OffsetDominanceType>&, ResultType&)>
    MakeOffsetOptionsSetOffsetDominances{510};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<OffsetDominanceType>* dominances, ResultType&)>
    MakeOffsetOptionsGetOffsetDominances{511};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateCreateOffsetOptions{552};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    CreateOffsetOptionsSetReblendFaces{553};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    CreateOffsetOptionsGetReblendFaces{554};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<int>& faces, ResultType&)>
    CreateOffsetOptionsSetRechamferFaces{555};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<int>* tags, ResultType&)>
    CreateOffsetOptionsGetRechamferFaces{556};
inline constexpr MainSlot<void(EntryHandle&, const Array<Array<int>>& offsetFaces, const Array<Array<int>>& baseFaces,
                               const Array<double>& distances, int options, ResultType&)>
    CreateOffset{557};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<OffsetDirectionData>&, ResultType&)>
    OffsetFacesOptionsSetOffsetDirectionData{756};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<OffsetDirectionData>* directions, ResultType&)>
    OffsetFacesOptionsGetOffsetDirectionData{757};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<AlignmentType>&, ResultType&)>
    CreateOffsetOptionsSetAlignments{772};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<AlignmentType>*, ResultType&)>
    CreateOffsetOptionsGetAlignments{773};
inline constexpr MainSlot<void(EntryHandle&, int options, const Array<AlignmentType>&, ResultType&)>
    MakeOffsetOptionsSetAlignments{774};
inline constexpr MainSlot<int(EntryHandle&, int options, Array<AlignmentType>* alignments, ResultType&)>
    MakeOffsetOptionsGetAlignments{775};
inline constexpr MainSlot<int(EntryHandle&, const OffsetCurveData&, ResultType&)> CreateOffsetCurve{999};
inline constexpr MainSlot<bool(EntryHandle&, int entity, OffsetCurveData*, ResultType&)> EntityGetOffsetCurveData{1000};

}  // namespace QOR::slot
