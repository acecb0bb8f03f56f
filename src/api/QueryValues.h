/*
 * Declares checks of plain numbers, curve data, edge changes and point indices, which write their
 * verdict to the result. Some also read it first: the factor, conic edge and curve end checks keep
 * an earlier result when they pass, and the two point index checks return at once if it is a
 * refusal. Set it to success before calling those.
 */
#pragma once

#include "host/Names.h"

namespace VOVERAD019::Implementation {

using namespace QOR;

void QueryAngleRangeIsValid(Interface& iface, double minimum, double maximum, ResultType& result);
void QueryDistanceRangeIsValid(Interface& iface, double minimum, double maximum, ResultType& result);
void QueryAngleIsUnsetOrPositive(Interface& iface, double value, ResultType& result);
// Gives the same answer as QueryAngleIsUnsetOrPositive, to which it hands the call.
void QueryAngleIsUnsetOrPositiveAgain(Interface& iface, double value, ResultType& result);
void QueryEdgeChangeDataAreValid(Interface& iface, const Array<EdgeChangeData>&, ResultType& result);
void QueryFactorIsInUnitRange(Interface& iface, double value, ResultType& result);
// Curves and intervals belong together by position, so both arrays need the same length. Options 0
// means that there are no connected ends to check.
void QueryWireBodyCurvesAreValid(Interface& iface, const Array<int>& curves, const Array<DoubleDoublePair>& intervals,
                                 int options, ResultType& result);
void QueryCircleDataIsValid(Interface& iface, const CircleData&, ResultType& result);
void QueryEllipseDataIsValid(Interface& iface, const EllipseData&, ResultType& result);
void QueryGeometryIsFree(Interface& iface, int geometry, int topology, int, ResultType& result);
void QueryConicDataIsValid(Interface& iface, const ConicData&, ResultType& result);
void QueryControlPointIndexIsValid(Interface& iface, int reference, int index, int flag, ResultType& result);
void QueryInterpolationPointIndexIsValid(Interface& iface, int reference, int index, ResultType& result);
void QueryConicEdgesAreValid(Interface& iface, const Array<int>& edges, ResultType& result);
void QueryRhoValuesAreValid(Interface& iface, const Array<double>&, ResultType& result);
void QueryCurveEndPairsAreValid(Interface& iface, const Array<TagIndexPair>& first, const Array<TagIndexPair>& second,
                                ResultType& result);

}  // namespace VOVERAD019::Implementation
