#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, const Array<int>& entities, int options, ResultType&)>
    QueryOffsetFacesInputIsValid{89};
inline constexpr SlotA<void(Interface&, const Array<int>& edges, const double* position, int flag, ResultType&)>
    QueryPointLiesOnProfilePlanes{110};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& relations, int flag, ResultType&)>
    QueryProfileRelationsAreValid{120};
inline constexpr SlotA<void(Interface&, const SplineCurveData&, ResultType&)> QuerySplineCurveDataIsValid{126};
inline constexpr SlotA<void(Interface&, const Array<int>& entities, const Array<EntityChange>&, ResultType&)>
    QueryProfileEntityChangesAreValid{139};
inline constexpr SlotA<void(Interface&, const OffsetCurveData&, ResultType&)> QueryOffsetCurveDataIsValid{148};
inline constexpr SlotA<void(Interface&, int loop, int reference, ResultType&)> QueryReferenceIsInLoop{150};
inline constexpr SlotA<void(Interface&, int loop, int reference, LoopEdgeCapType, ResultType&)> QueryLoopCapEdgeIsValid{
    151};
inline constexpr SlotA<void(Interface&, int vertex, const Array<Array<int>>& edgeGroups, int flag, ResultType&)>
    QueryVertexEdgeGroupsAreValid{158};
inline constexpr SlotA<void(Interface&, const Array<int>& vertices, int flag, ResultType&)> QueryVerticesCanBeMerged{
    159};

}  // namespace QOR::slot
