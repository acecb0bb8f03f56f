#pragma once

#include <span>
#include <vector>

#include "kernel/geometry/Intersect.h"

namespace kernel {

struct WireBody {
  int body = 0;
  std::vector<int> edges;  // one for each curve, running with it
};
// Of a grid for the ends of curves: about as large as these are long.
double CellSizeFor(std::span<const CurvePiece> pieces);
// Ends that coincide share a vertex, a closed curve has one. Partition 0 is the current one.
WireBody MakeWire(std::span<const CurvePiece> pieces, double tolerance, int partition = 0);
// Orphans of the current partition become the edges' curves
// themselves, others are copied. Branches and separate pieces are refused unless they are wanted.
WireBody MakeWire(std::span<const int> curves, std::span<const Interval> intervals, double tolerance, bool general);

}  // namespace kernel
