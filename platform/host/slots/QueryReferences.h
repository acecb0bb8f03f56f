/*
 * Gives signatures and numbers to checks on the references that planes, axes, flanges, wrap cuts
 * and loops are made from, and on the values set for plates and joints. A reference is a plain int
 * like other tags, so its kind shows when the check runs, not when the call compiles. The answer
 * comes back in the ResultType passed last.
 */
#pragma once

// Checks of references, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// Planes and lines that lie on no face or edge.
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)> QueryReferencesArePlanesOrLines{9};
inline constexpr SlotA<void(Interface&, int reference, ResultType&)> QueryAxisReferenceIsValid{15};

// Such lines alone, though `CreateCoplaxisPlane` takes bores and edges, too.
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)>
    QueryCoplaxisPlaneReferencesAreValid{69};

// The signature does not tie the lengths of the two arrays together, so build them side by side.
// The same goes for joints and factors below.
inline constexpr SlotA<void(Interface&, const Array<int>& bodies, const Array<double>& thicknesses, int mustBeZero,
                            ResultType&)>
    QueryPlateThicknessChangeIsValid{30};
inline constexpr SlotA<void(Interface&, const Array<int>& joints, const Array<double>& factors, int mustBeZero,
                            ResultType&)>
    QueryJointNeutralFactorsAreValid{118};
// `faceGrid` and `thicknessReferences` have one type, so their order alone separates them; the
// base references are a flat list.
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& faceGrid, const Array<Array<int>>& thicknessReferences,
                            const Array<int>& baseReferences, bool isOpen, ResultType&)>
    QueryContourFlangeDataIsValid{91};
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)> QueryWrapCutReferencesAreValid{116};
inline constexpr SlotA<void(Interface&, const Array<Array<int>>& first, const Array<Array<int>>& second,
                            int firstReference, int secondReference, int unread, ResultType&)>
    QueryReferencePairAndListsAreValid{98};
inline constexpr SlotA<void(Interface&, const Array<int>& references, ResultType&)> QueryLoopReferencesAreValid{142};
inline constexpr SlotA<void(Interface&, int loop, int reference, int end, int unread, ResultType&)>
    QueryLoopEndReferenceIsValid{152};
// The unread int comes first, so the list is the second argument here, not the first as in
// `QueryLoopReferencesAreValid`.
inline constexpr SlotA<void(Interface&, int unread, const Array<int>& references, ResultType&)>
    QueryObjectsAreReferencesOrLoopReferences{145};

}  // namespace QOR::slot
