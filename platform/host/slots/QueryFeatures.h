#pragma once

// Checks of records on features, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& labels, int options, ResultType&)>
    QueryMakeFeatureDataIsValid{20};

// For `CreateHoleFeature`. It wants an identifier, too: NotFound without, though the call itself takes such a hole.
inline constexpr SlotA<void(Interface&, const HoleFeatureData& hole, ResultType&)> QueryHoleFeatureDataIsValid{156};

// Complex and rigid ones from `MakeFeature`, no holes from `CreateHoleFeature`.
inline constexpr SlotA<void(Interface&, const Array<int>& features, int mustBeZero, ResultType&)>
    QueryFeatureListIsValid{34};
inline constexpr SlotA<void(Interface&, int reference, const Array<int>& features, ResultType&)>
    QueryFeaturesMatchEntityBody{84};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int mustBeZero, ResultType&)> QueryFacesShareMainBody{
    66};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int type, int options, ResultType&)>
    QueryIdentifyBlendsInputIsValid{60};
inline constexpr SlotA<void(Interface&, const Array<BlendData>& blends, int mustBeZero, ResultType&)>
    QueryBlendDataArrayIsValid{57};

// For `GroupFeatures`, which also takes other features than clones in assemblies.
inline constexpr SlotA<void(Interface&, int unread, const Array<FeatureData>& features, const Array<int>& firstIndices,
                            const Array<int>& secondIndices, ResultType&)>
    QueryFeatureDataIndicesAreValid{131};

}  // namespace QOR::slot
