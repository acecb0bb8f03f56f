#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReorderBlendsOptions{172};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& firstFaces, const Array<int>& secondFaces, int options,
                               ResultType&)>
    ReorderBlends{173};
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& blendFaces, double radius, ResultType&)>
    EditBlendRadius{197};
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>&, ResultType&)> CreateBlends{617};
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>&, int, ResultType&)> MakeBlends{618};
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int, ResultType&)> DeleteBlendLabels{619};
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, BlendIdentifyType, int options,
                              Array<Array<BlendData>>& chains, ResultType&)>
    IdentifyBlends{620};
inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateIdentifyBlendsOptions{621};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    IdentifyBlendsOptionsSetIdentifyLabelledBlends{622};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> IdentifyBlendsOptionsGetIdentifyLabelledBlends{
    623};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    IdentifyBlendsOptionsSetIdentifyUnLabelledBlends{624};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetIdentifyUnLabelledBlends{625};
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>& blends, int, Array<BlendData>& built, ResultType&)>
    BuildBlendUnders{626};
inline constexpr MainSlot<void(EntryHandle&, int face, BlendRadiusChangeBehaviourType type, ResultType&)>
    BlendAttributeSetRadiusChangeBehaviourType{674};
inline constexpr MainSlot<BlendRadiusChangeBehaviourType(EntryHandle&, int face, ResultType&)>
    BlendAttributeGetRadiusChangeBehaviourType{675};
inline constexpr MainSlot<void(EntryHandle&, int options, bool value, ResultType&)>
    IdentifyBlendsOptionsSetUseRadiusRatioForMutualDependency{797};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency{798};
inline constexpr MainSlot<IdentifyBlendsOptimiseChainType(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetOptimiseChainType{807};
inline constexpr MainSlot<void(EntryHandle&, int options, IdentifyBlendsOptimiseChainType, ResultType&)>
    IdentifyBlendsOptionsSetOptimiseChainType{808};
inline constexpr MainSlot<BlendRecognitionMethod(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetBlendRecognitionMethod{963};
inline constexpr MainSlot<void(EntryHandle&, int options, BlendRecognitionMethod, ResultType&)>
    IdentifyBlendsOptionsSetBlendRecognitionMethod{964};

}  // namespace QOR::slot
