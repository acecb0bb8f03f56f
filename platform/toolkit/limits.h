// Where the toolkit draws its lines when it changes bodies: what several questions share, and what breaks when it is
// changed. How exact a model is stands in kernel/tolerances.h, and what one question alone needs stands with it.
#pragma once

#include "kernel/tolerances.h"

namespace toolkit {

// Places that were sought, as where curves meet, are one when nearer. With kLinear a boss that has come over a side by
// hardly more is refused, though clashes are to be repaired.
constexpr double kNear = 10 * kernel::kLinear;
// So far from a face or an edge it is asked what lies beside it. With 2 * kLinear rounding answers, and a window cannot
// leave a hole whose corner it had cut; with 1e-3 a rib loses its end where that stands out past a corner.
constexpr double kBeside = 100 * kernel::kLinear;
// The share of a way at which it is asked what lies there: no usual part has a corner there, as halfway.
constexpr double kAmid = 0.4371;

}  // namespace toolkit
