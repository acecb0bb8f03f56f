#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<int>& faces, const Array<int>& labels, int options, ResultType&)>
    QueryMakeFeatureDataIsValid{20};
inline constexpr SlotA<void(Interface&, const Array<int>& features, int flag, ResultType&)> QueryFeatureListIsValid{34};
inline constexpr SlotA<void(Interface&, const Array<BlendData>&, int flag, ResultType&)> QueryBlendDataArrayIsValid{57};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int mode, int options, ResultType&)>
    QueryIdentifyBlendsInputIsValid{60};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int flag, ResultType&)> QueryFacesShareMainBody{66};
inline constexpr SlotA<void(Interface&, int reference, const Array<int>& features, ResultType&)>
    QueryFeaturesMatchEntityBody{84};
inline constexpr SlotA<void(Interface&, int, const Array<FeatureData>&, const Array<int>& a, const Array<int>& b,
                            ResultType&)>
    QueryFeatureDataIndicesAreValid{131};
inline constexpr SlotA<void(Interface&, const HoleFeatureData&, ResultType&)> QueryHoleFeatureDataIsValid{156};

}  // namespace QOR::slot
