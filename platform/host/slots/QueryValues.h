#pragma once

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

inline constexpr SlotA<void(Interface&, double minimum, double maximum, ResultType&)> QueryAngleRangeIsValid{99};
inline constexpr SlotA<void(Interface&, double minimum, double maximum, ResultType&)> QueryDistanceRangeIsValid{100};
inline constexpr SlotA<void(Interface&, double value, ResultType&)> QueryAngleIsUnsetOrPositive{102};
inline constexpr SlotA<void(Interface&, double value, ResultType&)> QueryAngleIsUnsetOrPositiveAgain{103};
inline constexpr SlotA<void(Interface&, const Array<EdgeChangeData>&, ResultType&)> QueryEdgeChangeDataAreValid{111};
inline constexpr SlotA<void(Interface&, double value, ResultType&)> QueryFactorIsInUnitRange{115};
inline constexpr SlotA<void(Interface&, const Array<int>& curves, const Array<DoubleDoublePair>& intervals, int options,
                            ResultType&)>
    QueryWireBodyCurvesAreValid{121};
inline constexpr SlotA<void(Interface&, const CircleData&, ResultType&)> QueryCircleDataIsValid{124};
inline constexpr SlotA<void(Interface&, const EllipseData&, ResultType&)> QueryEllipseDataIsValid{125};
inline constexpr SlotA<void(Interface&, int geometry, int topology, int, ResultType&)> QueryGeometryIsFree{130};
inline constexpr SlotA<void(Interface&, const ConicData&, ResultType&)> QueryConicDataIsValid{135};
inline constexpr SlotA<void(Interface&, int reference, int index, int flag, ResultType&)> QueryControlPointIndexIsValid{
    136};
inline constexpr SlotA<void(Interface&, int reference, int index, ResultType&)> QueryInterpolationPointIndexIsValid{
    138};
inline constexpr SlotA<void(Interface&, const Array<int>& edges, ResultType&)> QueryConicEdgesAreValid{140};
inline constexpr SlotA<void(Interface&, const Array<double>&, ResultType&)> QueryRhoValuesAreValid{141};
inline constexpr SlotA<void(Interface&, const Array<TagIndexPair>& first, const Array<TagIndexPair>& second,
                            ResultType&)>
    QueryCurveEndPairsAreValid{149};

}  // namespace QOR::slot
