#pragma once

// Rounded edges. Blends are recognised by their shape, or by labels that say which faces lie under them; edits of those
// faces remake them. No call rounds an edge; a plate bent by the kernel has round ones, as in `example/fillet.cpp`.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// At once; to drag it, stage `OperationSetDragBlendRadius`. ModelChanged, or a code that says why not. Two fillets that
// end at each other in a corner get it both; one that ends in a round corner gets it alone. NotFound for the cone
// between drafted walls, which has no radius: give it another cone by `ReplaceFaces`.
inline constexpr MainSlot<UpdateStatus(EntryHandle&, const Array<int>& blendFaces, double radius, ResultType&)>
    EditBlendRadius{197};

// Gives faces that are blends already the radius in their records, and takes no others along; those without one stay.
// `QueryBlendDataAreValid` checks them.
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>& blends, ResultType&)> CreateBlends{617};

// Where blends meet, the first of each pair runs over the second from now on.
inline constexpr MainSlot<void(EntryHandle&, const Array<int>& firstFaces, const Array<int>& secondFaces, int options,
                               ResultType&)>
    ReorderBlends{173};

// Which of the faces are blends, and what they hang on; the type chooses blends, chains of them, or what depends on the
// faces. Without options (0) the defaults count.
inline constexpr MainSlot<int(EntryHandle&, const Array<int>& faces, BlendIdentifyType type, int options,
                              Array<Array<BlendData>>& chains, ResultType&)>
    IdentifyBlends{620};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateIdentifyBlendsOptions{621};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    IdentifyBlendsOptionsSetIdentifyLabelledBlends{622};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)> IdentifyBlendsOptionsGetIdentifyLabelledBlends{
    623};
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    IdentifyBlendsOptionsSetIdentifyUnLabelledBlends{624};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetIdentifyUnLabelledBlends{625};
inline constexpr MainSlot<void(EntryHandle&, int options, BlendRecognitionMethod method, ResultType&)>
    IdentifyBlendsOptionsSetBlendRecognitionMethod{964};
inline constexpr MainSlot<BlendRecognitionMethod(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetBlendRecognitionMethod{963};
inline constexpr MainSlot<void(EntryHandle&, int options, IdentifyBlendsOptimiseChainType type, ResultType&)>
    IdentifyBlendsOptionsSetOptimiseChainType{808};
inline constexpr MainSlot<IdentifyBlendsOptimiseChainType(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetOptimiseChainType{807};
// Kept, and changes nothing.
inline constexpr MainSlot<void(EntryHandle&, int options, bool on, ResultType&)>
    IdentifyBlendsOptionsSetUseRadiusRatioForMutualDependency{797};
inline constexpr MainSlot<bool(EntryHandle&, int options, ResultType&)>
    IdentifyBlendsOptionsGetUseRadiusRatioForMutualDependency{798};

// Labels. They change no shape.

// All of them, or none. Whether the faces look like blends is not checked; `QueryBlendDataPassUsageCheck` checks the
// records.
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>& blends, int mustBeZero, ResultType&)> MakeBlends{
    618};

inline constexpr MainSlot<void(EntryHandle&, const Array<int>& faces, int mustBeZero, ResultType&)> DeleteBlendLabels{
    619};

// Fills in the faces under blends whose neighbours are gone.
inline constexpr MainSlot<void(EntryHandle&, const Array<BlendData>& blends, int mustBeZero, Array<BlendData>& built,
                               ResultType&)>
    BuildBlendUnders{626};

// For blends that hold up each other: what is to change with the radius. Needs
// `SetUseBlendRadiusChangeBehaviourControl`. The face keeps it; what a later version of the unit has written there is
// neither understood nor changed: Failed.
inline constexpr MainSlot<void(EntryHandle&, int face, BlendRadiusChangeBehaviourType type, ResultType&)>
    BlendAttributeSetRadiusChangeBehaviourType{674};
inline constexpr MainSlot<BlendRadiusChangeBehaviourType(EntryHandle&, int face, ResultType&)>
    BlendAttributeGetRadiusChangeBehaviourType{675};

inline constexpr MainSlot<int(EntryHandle&, ResultType&)> CreateReorderBlendsOptions{172};

}  // namespace QOR::slot
