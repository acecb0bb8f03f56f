/*
 * Declares the checks that the host can ask for before it hands references, loops, bodies or
 * joints to a call. Each takes the interface and plain tags or values and answers through result
 * alone, so a caller must read result and gets no changed data back.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryReferencesArePlanesOrLines(Interface& iface, const Array<int>& references, ResultType& result);
void QueryAxisReferenceIsValid(Interface& iface, int reference, ResultType& result);
// thicknessValues holds one value for each body or a single one for all, and the values must be
// equal.
void QueryPlateThicknessChangeIsValid(Interface& iface, const Array<int>& bodies, const Array<double>& thicknessValues,
                                      int flag, ResultType& result);
// Refuses whatever QueryReferencesArePlanesOrLines refuses, then judges the combination.
void QueryCoplaxisPlaneReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result);
void QueryContourFlangeDataIsValid(Interface& iface, const Array<Array<int>>& faceGrid,
                                   const Array<Array<int>>& thicknessReferences, const Array<int>& baseReferences,
                                   bool isOpen, ResultType& result);
void QueryReferencePairAndListsAreValid(Interface& iface, const Array<Array<int>>& first,
                                        const Array<Array<int>>& second, int firstReference, int secondReference, int,
                                        ResultType& result);
void QueryWrapCutReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result);
void QueryJointNeutralFactorsAreValid(Interface& iface, const Array<int>& joints, const Array<double>& factors,
                                      int flag, ResultType& result);
void QueryLoopReferencesAreValid(Interface& iface, const Array<int>& references, ResultType& result);
void QueryObjectsAreReferencesOrLoopReferences(Interface& iface, int, const Array<int>& tags, ResultType& result);
// end is 0 or 1; other values are refused.
void QueryLoopEndReferenceIsValid(Interface& iface, int loop, int reference, int end, int, ResultType& result);

}  // namespace VOVERAD019::Implementation
