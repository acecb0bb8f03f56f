// Curves and surfaces behind tags, for the functions of their families.
#pragma once

#include "kernel/convert.h"
#include "kernel/model/Contents.h"
#include "kernel/model/Session.h"

namespace kernel {

inline const CurvePtr& CurvePtrAt(int tag) {
  const CurvePtr* curve = std::get_if<CurvePtr>(&TheModel().Get<Geometry>(tag).value);
  Require(curve, BX::Error::WrongEntity);
  return *curve;
}
inline const Curve& CurveAt(int tag) { return *CurvePtrAt(tag); }
inline const SurfacePtr& SurfaceAt(int tag) {
  const SurfacePtr* surface = std::get_if<SurfacePtr>(&TheModel().Get<Geometry>(tag).value);
  Require(surface, BX::Error::WrongEntity);
  return *surface;
}

// A new orphan in the current partition. Makers of geometry answer null when the numbers make none.
template <class Value>
int MakeOrphan(const Value& value) {
  if constexpr (!std::is_same_v<Value, Vec3>) Require(value != nullptr);
  return CreateGeometry(TheModel().CurrentPartition(), value);
}

// The definition of one kind of curve or surface; another kind is refused.
template <class Kind, class Definition, class Fill>
int AskKind(const char* function, int tag, Definition* definition, const Fill& fill) {
  return Ask(function, [&] {
    const Kind* kind = nullptr;
    if constexpr (std::is_base_of_v<Curve, Kind>) {
      kind = As<Kind>(CurveAt(tag));
    } else {
      kind = As<Kind>(SurfaceAt(tag));
    }
    Require(kind, BX::Error::WrongEntity);
    Put(definition, fill(*kind));
  });
}

inline BX_PARAM_sf_s ParamOf(const Range& range) {
  return {ToBX(range.Finite()), int(range.periodic ? BX::Periodic::Yes : BX::Periodic::No)};
}

// A parameter within the range, the last rounding forgiven.
inline double Within(const Range& range, double t) {
  Require(std::isfinite(t));
  if (range.periodic) return t;
  Require(range.Contains(t, kLinear), BX::Error::OutsideCurve);
  return range.Clamp(t);
}

// Low before high, on the curve.
inline Interval On(const Curve& curve, const BX_INTERVAL_s& interval) {
  const Range range = curve.Parameters();
  Require(interval.low <= interval.high);
  return {Within(range, interval.low), Within(range, interval.high)};
}

// What is searched may also go on without end, as a line does.
inline Interval OnOrEndless(const Curve& curve, const BX_INTERVAL_s& interval) {
  const Range range = curve.Parameters();
  Require(interval.low <= interval.high);
  return {interval.low == range.low ? range.low : Within(range, interval.low),
          interval.high == range.high ? range.high : Within(range, interval.high)};
}

// A parameter approached from a side, for what jumps there. BX::Hand
inline double FromSide(const Range& range, double t, int hand) {
  Require(hand == BX::Hand::Below || hand == BX::Hand::Above);
  return hand == BX::Hand::Below && (range.periodic || t > range.low) ? std::nextafter(t, -kEndless) : t;
}

// A box in a frame of its own. Its kind is the number of directions in which it extends.
Transform IntoFrame(const Frame& frame);
void PutBox(const Frame& frame, const Box& box, BX_VECTOR_s* centre, BX_VECTOR_s* axes, double* extents, int* kind);

// Definitions of splines name each knot once, with its multiplicity.
struct DistinctKnots {
  std::vector<double> values;
  std::vector<int> multiplicities;
};
DistinctKnots Distinct(const std::vector<double>& knots);
std::vector<double> WrittenOut(int count, const double* knots, const int* multiplicities);
std::vector<double> CoordinatesOf(const std::vector<Pole>& poles, bool weights);
std::vector<Pole> PolesFrom(int count, int dimension, const double* coordinates);

}  // namespace kernel
