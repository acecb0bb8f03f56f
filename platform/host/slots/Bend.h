#pragma once

// A bend that is only planned: round geometry for a joint whose plates still meet in an edge, so that relations can
// take it.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr MainSlot<int(EntryHandle&, int joint, ResultType&)> CreateBendConstruction{718};
inline constexpr MainSlot<int(EntryHandle&, int bendConstruction, ResultType&)> BendConstructionGetConnector{721};
inline constexpr MainSlot<int(EntryHandle&, int bendConstruction, ResultType&)> BendConstructionCreateInnerGeometry{
    719};
inline constexpr MainSlot<int(EntryHandle&, int bendConstruction, ResultType&)> BendConstructionGetInnerGeometry{720};
inline constexpr MainSlot<int(EntryHandle&, int bendConstruction, ResultType&)> BendConstructionCreateOuterGeometry{
    734};
inline constexpr MainSlot<int(EntryHandle&, int bendConstruction, ResultType&)> BendConstructionGetOuterGeometry{735};

}  // namespace QOR::slot
