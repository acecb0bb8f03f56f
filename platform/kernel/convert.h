// Values on their way through the kernel's interface.
#pragma once

#include <span>
#include <vector>

#include "kernel/bx_records.h"
#include "kernel/geometry/Box.h"
#include "kernel/geometry/Frame.h"
#include "kernel/model/Call.h"

namespace kernel {

inline Vec3 FromBX(const BX_VECTOR_s& v) { return {v.coord[0], v.coord[1], v.coord[2]}; }
inline Interval FromBX(const BX_INTERVAL_s& i) { return {i.low, i.high}; }
inline Uv FromBX(const BX_UV_s& uv) { return {uv.u, uv.v}; }
inline UvBox FromBX(const BX_UVBOX_s& b) { return {{b.uLow, b.uHigh}, {b.vLow, b.vHigh}}; }

inline BX_VECTOR_s ToBX(const Vec3& v) { return {{v.x, v.y, v.z}}; }
inline BX_INTERVAL_s ToBX(const Interval& i) { return {i.low, i.high}; }
inline BX_UV_s ToBX(const Uv& uv) { return {uv.u, uv.v}; }
// The record takes both lows before both highs, whereas UvBox pairs them by direction: u from 0 to
// 1 and v from 2 to 3 go out as 0, 2, 1, 3.
inline BX_UVBOX_s ToBX(const UvBox& b) { return {b.u.low, b.v.low, b.u.high, b.v.high}; }
inline BX_BOX_s ToBX(const Box& b) { return {ToBX(b.low), ToBX(b.high)}; }
inline BX_BASIS_s ToBX(const Frame& f) { return {ToBX(f.origin), ToBX(f.z), ToBX(f.x)}; }

// Refuses zero directions.
inline Frame FromBX(const BX_BASIS_s& b) {
  const Vec3 axis = FromBX(b.axis), reference = FromBX(b.refDirection);
  // An infinite vector has a length above zero, so the length test alone would let it pass.
  Require(Length(axis) > 0 && Length(reference) > 0 && IsFinite(axis) && IsFinite(reference));
  return Frame(FromBX(b.location), axis, reference);
}

// A list given as count and array.
template <class T>
std::span<const T> Given(int count, const T* items) {
  // A null array is accepted only with a count of zero. A negative count must be stopped before
  // the cast, which would turn it into a huge size. The span borrows the caller's array.
  Require(count >= 0 && (count == 0 || items));
  return {items, static_cast<std::size_t>(count)};
}

}  // namespace kernel
