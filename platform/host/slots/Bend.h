#pragma once

// How the bend at a joint is to be: cylinders like its inner and its outer face, which relations can take, and from
// which the host's callback makes it anew. NotFound for plates that meet in a sharp edge, and for the later columns of
// a contour flange. As long as there is one, configure algorithm 1 answers NotAllowed to staged edits.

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
