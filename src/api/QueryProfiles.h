/*
 * Declares checks of input for editing profiles, their loops, curves and vertices, and for
 * offsetting faces. Each leaves its answer in result, its last parameter, with different codes for
 * different causes in several of them. They do not depend on being called in a certain order.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryOffsetFacesInputIsValid(Interface& iface, const Array<int>& entities, int options, ResultType& result);
void QueryPointLiesOnProfilePlanes(Interface& iface, const Array<int>& edges, const double* position, int flag,
                                   ResultType& result);
// Relies on the entities that the last operation has updated, so ask before another operation
// runs.
void QueryProfileRelationsAreValid(Interface& iface, const Array<Array<int>>& relations, int flag, ResultType& result);
void QuerySplineCurveDataIsValid(Interface& iface, const SplineCurveData&, ResultType& result);
void QueryProfileEntityChangesAreValid(Interface& iface, const Array<int>& entities, const Array<EntityChange>&,
                                       ResultType& result);
void QueryOffsetCurveDataIsValid(Interface& iface, const OffsetCurveData&, ResultType& result);
void QueryReferenceIsInLoop(Interface& iface, int loop, int reference, ResultType& result);
void QueryLoopCapEdgeIsValid(Interface& iface, int loop, int reference, LoopEdgeCapType, ResultType& result);
// Across all groups, each edge at the vertex must be used up exactly.
void QueryVertexEdgeGroupsAreValid(Interface& iface, int vertex, const Array<Array<int>>& edgeGroups, int flag,
                                   ResultType& result);
void QueryVerticesCanBeMerged(Interface& iface, const Array<int>& vertices, int flag, ResultType& result);

}  // namespace VOVERAD019::Implementation
