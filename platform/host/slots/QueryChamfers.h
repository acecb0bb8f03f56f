#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const ChamferData&, ResultType&)> QueryChamferDataIsValid{22};
inline constexpr SlotA<void(Interface&, const Array<ChamferData>&, ResultType&)> QueryChamferDataListIsValid{23};
inline constexpr SlotA<void(Interface&, const Array<Array<ChamferData>>& chains, ResultType&)>
    QueryChamferChainsAreIdentified{24};
inline constexpr SlotA<void(Interface&, int face, ResultType&)> QueryFaceIsChamfer{25};
inline constexpr SlotA<void(Interface&, const Array<Array<ChamferData>>& chains, ResultType&)>
    QueryTwoUnderChamferChainsAreValid{92};

}  // namespace QOR::slot
