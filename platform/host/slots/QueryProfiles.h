#pragma once

// Checks of drawings and curves, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// For `OffsetFaces`, faces or edges. The options are needed here.
inline constexpr SlotA<void(Interface&, const Array<int>& entities, int options, ResultType&)>
    QueryOffsetFacesInputIsValid{89};

// For `OperationSetEntityChanges`.
inline constexpr SlotA<void(Interface&, const Array<int>& entities, const Array<EntityChange>& changes, ResultType&)>
    QueryProfileEntityChangesAreValid{139};

inline constexpr SlotA<void(Interface&, const Array<Array<int>>& relations, int mustBeZero, ResultType&)>
    QueryProfileRelationsAreValid{120};
inline constexpr SlotA<void(Interface&, const Array<int>& edges, const double* position, int mustBeZero, ResultType&)>
    QueryPointLiesOnProfilePlanes{110};
inline constexpr SlotA<void(Interface&, const SplineCurveData& data, ResultType&)> QuerySplineCurveDataIsValid{126};
inline constexpr SlotA<void(Interface&, const OffsetCurveData& data, ResultType&)> QueryOffsetCurveDataIsValid{148};
inline constexpr SlotA<void(Interface&, int loop, int reference, ResultType&)> QueryReferenceIsInLoop{150};
inline constexpr SlotA<void(Interface&, int loop, int reference, LoopEdgeCapType capType, ResultType&)>
    QueryLoopCapEdgeIsValid{151};

// For `VertexSplitWireBody` and `VertexKnitWireBodies`.
inline constexpr SlotA<void(Interface&, int vertex, const Array<Array<int>>& edgeGroups, int mustBeZero, ResultType&)>
    QueryVertexEdgeGroupsAreValid{158};
inline constexpr SlotA<void(Interface&, const Array<int>& vertices, int mustBeZero, ResultType&)>
    QueryVerticesCanBeMerged{159};

}  // namespace QOR::slot
