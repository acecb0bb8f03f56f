/*
 * Plain records that carry points, directions, curves, planes and dimensions by value. Position,
 * Direction and Vector share one layout but do not convert into each other, so handing a point to
 * a parameter that wants a direction fails to compile. The larger records are put together from
 * these three, and entities appear in them as integers.
 */
#pragma once

#include "host/Array.h"
#include "host/Enums.h"
#include "host/Record.h"

namespace QOR {

// Three doubles in a row, for calls that take double[3]; such an array converts back.
struct Coordinates {
  // A default Direction is therefore (0, 0, 0), which cannot be normalised; fill it in before use.
  double x = 0, y = 0, z = 0;

  Coordinates() = default;
  Coordinates(double x, double y, double z) : x(x), y(y), z(z) {}
  // Not explicit, so a double[3] can be passed where a Position is expected. It reads three values
  // and does not test for null.
  Coordinates(const double* xyz) : x(xyz[0]), y(xyz[1]), z(xyz[2]) {}

  // Relies on x, y and z lying in this order without gaps: Data()[2] is z. Writing through the
  // pointer changes the object itself.
  double* Data() { return reinterpret_cast<double*>(this); }
  const double* Data() const { return reinterpret_cast<const double*>(this); }

  // Compares exactly, without a tolerance: 0.1 + 0.2 does not equal 0.3 here. It takes the base
  // type, so a Position can also be compared with a Direction.
  friend bool operator==(const Coordinates& a, const Coordinates& b) = default;
};
// Padding, a fourth member or a virtual function would break Data(), so the build stops here
// first.
static_assert(sizeof(Coordinates) == 3 * sizeof(double));

struct Position : Coordinates {
  using Coordinates::Coordinates;
};
// Of any length: who uses it normalises it.
struct Direction : Coordinates {
  using Coordinates::Coordinates;
};
struct Vector : Coordinates {
  using Coordinates::Coordinates;
};

// Row by row: rotation upper left, translation in the fourth column.
struct Double4x4 {
  // Starts as the identity, so an untouched matrix moves nothing. A shift by 5 along x is m[0][3]
  // = 5.
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
};

struct TagIndexPair {
  QOR_FIELD(int, tag, Tag)
  QOR_FIELD(int, index, Index)
};

struct IntegerDoublePair {
  QOR_FIELD(int, integer, Integer)
  QOR_FIELD(double, value, Value)
};

// An interval of a parameter.
struct DoubleDoublePair {
  QOR_FIELD(double, value1, Value1)
  QOR_FIELD(double, value2, Value2)
};

struct PointData {
  QOR_FIELD(Position, position, Position)
};

struct LineData {
  QOR_FIELD(Position, position, Position)
  QOR_FIELD(Direction, direction, Direction)
};

struct PlaneData {
  QOR_FIELD(Position, position, Position)
  QOR_FIELD(Direction, normal, Normal)
};

struct CircleData {
  QOR_FIELD(Position, centre, Centre)
  QOR_FIELD(Direction, axis, Axis)
  QOR_FIELD(Direction, xAxis, XAxis)
  QOR_FIELD(double, radius, Radius)
};

// Unlike in a circle, xAxis decides the shape here: about the origin, with radii 5 and 2, an axis
// of (0, 0, 1) and an xAxis of (1, 0, 0), the curve passes through (5, 0, 0) and (0, 2, 0).
struct EllipseData {
  QOR_FIELD(Position, centre, Centre)
  QOR_FIELD(Direction, axis, Axis)
  QOR_FIELD(Direction, xAxis, XAxis)  // of the major radius
  QOR_FIELD(double, majorRadius, MajorRadius)
  QOR_FIELD(double, minorRadius, MinorRadius)
};

struct ConicData {
  QOR_FIELD(Position, start, Start)
  QOR_FIELD(Position, end, End)
  QOR_FIELD(Position, control, Control)
  QOR_FIELD(double, rho, Rho)
};

struct ControlPointData {
  QOR_FIELD(Position, position, Position)
  QOR_OPTIONAL(Direction, firstDerivativeDirection, FirstDerivativeDirection)
  QOR_OPTIONAL(double, firstDerivativeMagnitude, FirstDerivativeMagnitude)
  QOR_OPTIONAL(Vector, secondDerivative, SecondDerivative)
};

struct InterpolationPointData {
  QOR_FIELD(Position, position, Position)
  QOR_OPTIONAL(Direction, firstDerivativeDirection, FirstDerivativeDirection)
  QOR_OPTIONAL(double, firstDerivativeMagnitude, FirstDerivativeMagnitude)
  QOR_OPTIONAL(Vector, secondDerivative, SecondDerivative)
};

// Without control points it is no curve.
struct SplineCurveData {
  QOR_FIELD(int, degree, Degree)
  QOR_FIELD(bool, isPeriodic, IsPeriodic)
  QOR_FIELD(Array<double>, knotVector, KnotVector)
  QOR_FIELD(Array<ControlPointData>, controlPointData, ControlPointData)
  QOR_FIELD(Array<double>, weights, Weights)
  QOR_FIELD(Array<InterpolationPointData>, interpolationPointData, InterpolationPointData)

  Array<Position> GetControlPoints() const {
    // Keeps the order and drops the derivatives. A curve given by interpolation points alone
    // yields an empty array.
    Array<Position> positions;
    for (const auto& point : controlPointData) positions.Add(point.position);
    return positions;
  }
};

struct OffsetCurveData {
  QOR_FIELD(int, baseCurve, BaseCurve)
  QOR_FIELD(double, distance, Distance)
  QOR_FIELD(OffsetCurveSide, side, Side)
  std::optional<SplineCurveData> approximateCurve{};

  // Null when there is none.
  const SplineCurveData* GetApproximateCurve() const { return approximateCurve ? &*approximateCurve : nullptr; }
  void SetApproximateCurve(const SplineCurveData* curve) {
    // Stores a copy, so the caller keeps its own curve; null removes the stored one. The copy is
    // made before the old curve is replaced, so a pointer from GetApproximateCurve may be passed
    // back in.
    approximateCurve = curve ? std::optional(*curve) : std::nullopt;
  }
};

struct EvaluateData {
  QOR_FIELD(Position, position, Position)
};

// What is to change of one entity. A radius of 0 and an empty curve stay as they are.
struct EntityChange {
  QOR_FIELD(Double4x4, transform, Transform)
  QOR_FIELD(double, newRadius, NewRadius)
  QOR_FIELD(double, newMinorRadius, NewMinorRadius)
  QOR_FIELD(SplineCurveData, newSplineCurveData, NewSplineCurveData)
  QOR_FIELD(ConicData, newConicData, NewConicData)
};

struct DimensionEnd {
  QOR_FIELD(DimensionEndType, dimensionEndType, DimensionEndType)
  QOR_FIELD(Array<int>, references, References)
};

// Two directions instead of the single normal of PlaneData: a normal would leave open which way is
// horizontal.
struct DimensionPlane {
  QOR_FIELD(Position, planePosition, PlanePosition)
  QOR_FIELD(Direction, horizontalDirection, HorizontalDirection)
  QOR_FIELD(Direction, verticalDirection, VerticalDirection)
};

struct DimensionDefinition {
  QOR_FIELD(DimensionType, dimensionType, DimensionType)
  QOR_FIELD(Array<DimensionEnd>, dimensionEnds, DimensionEnds)
  QOR_FIELD(DimensionPlane, dimensionPlane, DimensionPlane)
};

}  // namespace QOR
