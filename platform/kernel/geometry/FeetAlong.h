#pragma once

#include <vector>

#include "kernel/geometry/Vector.h"

namespace kernel {

class Curve;
class Surface;
struct Transform;

// Where the places of a curve have their feet on a surface, near enough to find the exact ones without a search.
class FeetAlong {
 public:
  // Between those at the curve's steps, which are found at the first question. Each time the same two are asked about.
  Uv Near(double t, const Curve&, const Surface&) const;
  // What is known of the same two before they were moved. Only a turn and a shift leave all parameters as they were.
  void Take(const FeetAlong& known, const Transform&) const;

 private:
  mutable std::vector<double> steps_;
  mutable std::vector<Uv> feet_;  // periodic parameters run on without jumps
};

}  // namespace kernel
