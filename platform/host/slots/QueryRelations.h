/*
 * Serves callers that are about to set data on a relation: `QueryRelationEndDataIsValid` goes
 * before `RelationSetEndData`, for example. Relations, references and rules are all int, so a call
 * depends on their order, which differs between checks.
 */
#pragma once

// Checks of relations and their references, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// This one and `QueryRuleHasReference` pass tags that name nothing.
inline constexpr SlotA<void(Interface&, int relation, int reference, ResultType&)> QueryRelationHasReference{80};
// The reference comes first and the rule last, whereas `QueryRelationHasReference` begins with the
// relation.
inline constexpr SlotA<void(Interface&, int reference, int subtype, int rule, ResultType&)> QueryRuleHasReference{78};
inline constexpr SlotA<void(Interface&, int relation, int reference, const ReferenceHelpData& help, ResultType&)>
    QueryReferenceHelpDataIsValid{122};
// The order follows `RelationSetEndData` up to the second list. Where that takes the behaviours,
// an unread int stands here, so the behaviours do not reach this check.
inline constexpr SlotA<void(Interface&, int relation, int endReference, const Array<int>& bindingObjects,
                            const Array<int>& supportingReferences, int unread, ResultType&)>
    QueryRelationEndDataIsValid{31};
// `isUnplaced` is an int, as are `anyAllowed` and `entitiesOnly` below, so a tag put there by
// mistake compiles.
inline constexpr SlotA<void(Interface&, int reference, int isUnplaced, ResultType&)> QueryReferenceInstanceMatches{7};
inline constexpr SlotA<void(Interface&, int reference, int anyAllowed, ResultType&)> QueryReferenceIsOnModelBody{12};
inline constexpr SlotA<void(Interface&, int reference, int entitiesOnly, ResultType&)> QueryReferenceKindIsAllowed{144};
inline constexpr SlotA<void(Interface&, int relation, int unread, int unread2, ResultType&)>
    QueryRelationIsDistanceOrOffsetIn2D{153};
inline constexpr SlotA<void(Interface&, int relation, const Array<Array<int>>& referenceGroups, ResultType&)>
    QueryLoopOffsetGroupsAreValid{147};
inline constexpr SlotA<void(Interface&, int relation, int sideReference, const Array<int>& vertexReferences,
                            ResultType&)>
    QuerySymmetricRelationVerticesAreValid{154};
inline constexpr SlotA<void(Interface&, const LineData& line, ResultType&)> QueryLineDataIsValid{123};
inline constexpr SlotA<void(Interface&, const PlaneData& plane, ResultType&)> QueryPlaneDataIsValid{129};
// Bare pointers: the signature does not say how many doubles must lie behind each, and `record`
// accepts a pointer to an object of another type unnoticed.
inline constexpr SlotA<void(Interface&, void* record, const double* first, const double* second, ResultType&)>
    QueryDirectionsArePerpendicular{86};

}  // namespace QOR::slot
