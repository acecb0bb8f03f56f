#pragma once

// Checks of records on chamfers, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const ChamferData& chamfer, ResultType&)> QueryChamferDataIsValid{22};
inline constexpr SlotA<void(Interface&, const Array<ChamferData>& chamfers, ResultType&)> QueryChamferDataListIsValid{
    23};

// For `EditChamfers`: chamfers known by their shape, and labelled ones.
inline constexpr SlotA<void(Interface&, const Array<Array<ChamferData>>& chains, ResultType&)>
    QueryTwoUnderChamferChainsAreValid{92};
inline constexpr SlotA<void(Interface&, const Array<Array<ChamferData>>& chains, ResultType&)>
    QueryChamferChainsAreIdentified{24};

// Labelled ones only.
inline constexpr SlotA<void(Interface&, int face, ResultType&)> QueryFaceIsChamfer{25};

}  // namespace QOR::slot
