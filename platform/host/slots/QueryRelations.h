#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, int reference, int flag, ResultType&)> QueryReferenceInstanceMatches{7};
inline constexpr SlotA<void(Interface&, int tag, int mode, ResultType&)> QueryReferenceIsOnModelBody{12};
inline constexpr SlotA<void(Interface&, int relation, int endReference, const Array<int>& bindingObjects,
                            const Array<int>& supportingReferences, int, ResultType&)>
    QueryRelationEndDataIsValid{31};
inline constexpr SlotA<void(Interface&, int reference, int mode, int rule, ResultType&)> QueryRuleHasReference{78};
inline constexpr SlotA<void(Interface&, int relation, int reference, ResultType&)> QueryRelationHasReference{80};
inline constexpr SlotA<void(Interface&, void* record, const double* a, const double* b, ResultType&)>
    QueryDirectionsArePerpendicular{86};
inline constexpr SlotA<void(Interface&, int relation, int reference, const ReferenceHelpData&, ResultType&)>
    QueryReferenceHelpDataIsValid{122};
inline constexpr SlotA<void(Interface&, const LineData&, ResultType&)> QueryLineDataIsValid{123};
inline constexpr SlotA<void(Interface&, const PlaneData&, ResultType&)> QueryPlaneDataIsValid{129};
inline constexpr SlotA<void(Interface&, int tag, int flag, ResultType&)> QueryReferenceKindIsAllowed{144};
inline constexpr SlotA<void(Interface&, int relation, const Array<Array<int>>& referenceGroups, ResultType&)>
    QueryLoopOffsetGroupsAreValid{147};
inline constexpr SlotA<void(Interface&, int tag, int, int, ResultType&)> QueryRelationIsDistanceOrOffsetIn2D{153};
inline constexpr SlotA<void(Interface&, int relation, int sideReference, const Array<int>& vertexReferences,
                            ResultType&)>
    QuerySymmetricRelationVerticesAreValid{154};

}  // namespace QOR::slot
