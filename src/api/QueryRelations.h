/*
 * Declares the checks that the host can ask for about relations, rules and the references they
 * hold, and about plain line, plane and direction data. The answer comes back in result only;
 * objects are named by tag and looked up anew in each call, so the queries can be asked in any
 * order.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryReferenceInstanceMatches(Interface& iface, int reference, int flag, ResultType& result);
void QueryReferenceIsOnModelBody(Interface& iface, int tag, int mode, ResultType& result);
// Neither list may name the same thing twice, and both may be empty.
void QueryRelationEndDataIsValid(Interface& iface, int relation, int endReference, const Array<int>& bindingObjects,
                                 const Array<int>& supportingReferences, int, ResultType& result);
void QueryRuleHasReference(Interface& iface, int reference, int mode, int rule, ResultType& result);
void QueryRelationHasReference(Interface& iface, int relation, int reference, ResultType& result);
// record must not be null, though its content is not used. Both directions need a length other
// than 0.
void QueryDirectionsArePerpendicular(Interface& iface, void* record, const double* a, const double* b,
                                     ResultType& result);
void QueryReferenceHelpDataIsValid(Interface& iface, int relation, int reference, const ReferenceHelpData&,
                                   ResultType& result);
void QueryLineDataIsValid(Interface& iface, const LineData&, ResultType& result);
void QueryPlaneDataIsValid(Interface& iface, const PlaneData&, ResultType& result);
void QueryReferenceKindIsAllowed(Interface& iface, int tag, int flag, ResultType& result);
// Each group lists edges by position, so their order matters.
void QueryLoopOffsetGroupsAreValid(Interface& iface, int relation, const Array<Array<int>>& referenceGroups,
                                   ResultType& result);
void QueryRelationIsDistanceOrOffsetIn2D(Interface& iface, int tag, int, int, ResultType& result);
void QuerySymmetricRelationVerticesAreValid(Interface& iface, int relation, int sideReference,
                                            const Array<int>& vertexReferences, ResultType& result);

}  // namespace VOVERAD019::Implementation
