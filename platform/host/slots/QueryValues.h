/*
 * Covers plain numbers, the records that describe curves, and indices of points on them. Numbers
 * come by value and records by const reference, so the caller's data stay as they are and the
 * ResultType passed last is what changes.
 */
#pragma once

// Checks of numbers and of curve data, before a call gets them. Each answers with its result alone.

#include "host/Names.h"
#include "host/Registration.h"

namespace QOR::slot {

// The minimum goes first. `QueryAngleRangeIsValid` has the same signature, so a range of angles
// given to 100, or of distances to 99, is not noticed by the compiler.
inline constexpr SlotA<void(Interface&, double minimum, double maximum, ResultType&)> QueryDistanceRangeIsValid{100};
inline constexpr SlotA<void(Interface&, double minimum, double maximum, ResultType&)> QueryAngleRangeIsValid{99};
inline constexpr SlotA<void(Interface&, double angle, ResultType&)> QueryAngleIsUnsetOrPositive{102};
// Takes the same argument as the one before but is a slot of its own, 103 against 102.
inline constexpr SlotA<void(Interface&, double angle, ResultType&)> QueryAngleIsUnsetOrPositiveAgain{103};
inline constexpr SlotA<void(Interface&, double factor, ResultType&)> QueryFactorIsInUnitRange{115};

// For `CreateWireBodies`.
inline constexpr SlotA<void(Interface&, const Array<int>& curves, const Array<DoubleDoublePair>& intervals, int options,
                            ResultType&)>
    QueryWireBodyCurvesAreValid{121};

inline constexpr SlotA<void(Interface&, const CircleData& circle, ResultType&)> QueryCircleDataIsValid{124};
inline constexpr SlotA<void(Interface&, const EllipseData& ellipse, ResultType&)> QueryEllipseDataIsValid{125};
inline constexpr SlotA<void(Interface&, const ConicData& conic, ResultType&)> QueryConicDataIsValid{135};
inline constexpr SlotA<void(Interface&, const Array<int>& edges, ResultType&)> QueryConicEdgesAreValid{140};
inline constexpr SlotA<void(Interface&, const Array<double>& values, ResultType&)> QueryRhoValuesAreValid{141};
// A 0 goes between index and result, a place that `QueryInterpolationPointIndexIsValid` does not
// have, so one call cannot simply be exchanged for the other.
inline constexpr SlotA<void(Interface&, int reference, int index, int mustBeZero, ResultType&)>
    QueryControlPointIndexIsValid{136};
inline constexpr SlotA<void(Interface&, int reference, int index, ResultType&)> QueryInterpolationPointIndexIsValid{
    138};
// A pair keeps a tag and its index together, but `first` and `second` have one type and can be
// swapped unnoticed.
inline constexpr SlotA<void(Interface&, const Array<TagIndexPair>& first, const Array<TagIndexPair>& second,
                            ResultType&)>
    QueryCurveEndPairsAreValid{149};
inline constexpr SlotA<void(Interface&, const Array<EdgeChangeData>& changes, ResultType&)> QueryEdgeChangeDataAreValid{
    111};
inline constexpr SlotA<void(Interface&, int geometry, int topology, int unread, ResultType&)> QueryGeometryIsFree{130};

}  // namespace QOR::slot
