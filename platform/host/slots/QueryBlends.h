#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<BlendData>&, int flag, ResultType&)> QueryBlendDataPassUsageCheck{
    54};
inline constexpr SlotA<void(Interface&, const Array<BlendCapData>&, ResultType&)> QueryBlendCapDataAreValid{55};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int flag, ResultType&)> QueryFacesAreLabelledBlends{
    58};
inline constexpr SlotA<void(Interface&, bool labelledOnly, bool anyBlend, int entity, ResultType&)> QueryEntityIsBlend{
    59};
inline constexpr SlotA<void(Interface&, const Array<BlendData>&, int flag, ResultType&)> QueryBlendDataPassBasicCheck{
    61};
inline constexpr SlotA<void(Interface&, int entity, ResultType&)> QueryEntityIsUsable{70};
inline constexpr SlotA<void(Interface&, const Array<int>& entities, ResultType&)> QueryEntityPartitionsAreUsable{71};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>&, ResultType&)> QueryEntityListPartitionsAreUsable{72};
inline constexpr SlotA<void(Interface&, const Array<BlendData>&, ResultType&)> QueryBlendDataAreValid{94};

}  // namespace QOR::slot
