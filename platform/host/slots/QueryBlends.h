#pragma once

// Checks of records on blends, before a call gets them. Each answers with its result alone: Success, or what is wrong.
// The call itself may take more, and may still refuse what passes here.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// For `MakeBlends`.
inline constexpr SlotA<void(Interface&, const Array<BlendData>& blends, int mustBeZero, ResultType&)>
    QueryBlendDataPassUsageCheck{54};

// For `CreateBlends`: the faces under a blend may also be edges.
inline constexpr SlotA<void(Interface&, const Array<BlendData>& blends, ResultType&)> QueryBlendDataAreValid{94};

inline constexpr SlotA<void(Interface&, const Array<BlendData>& blends, int mustBeZero, ResultType&)>
    QueryBlendDataPassBasicCheck{61};
inline constexpr SlotA<void(Interface&, const Array<BlendCapData>& caps, ResultType&)> QueryBlendCapDataAreValid{55};
inline constexpr SlotA<void(Interface&, const Array<int>& faces, int mustBeZero, ResultType&)>
    QueryFacesAreLabelledBlends{58};
inline constexpr SlotA<void(Interface&, bool labelledOnly, bool anyBlend, int entity, ResultType&)> QueryEntityIsBlend{
    59};

// Whether the host lets the interaction change entities: their kernel partitions may be another's.

inline constexpr SlotA<void(Interface&, int entity, ResultType&)> QueryEntityIsUsable{70};
inline constexpr SlotA<void(Interface&, const Array<int>& entities, ResultType&)> QueryEntityPartitionsAreUsable{71};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& lists, ResultType&)>
    QueryEntityListPartitionsAreUsable{72};

}  // namespace QOR::slot
