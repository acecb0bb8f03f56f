#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "kernel/geometry/Vector.h"

namespace kernel {

class Curve;

// What goes along with a curve and is dear to find, as the foot of a rolling ball: the function's places and their
// derivatives. Each stretch is looked at in a few places when it is first asked about, and known from then on.
class PlacesAlong {
 public:
  using Find = std::function<void(double t, Vec3 d[2])>;
  // Up to the second derivative. False where the function bends too suddenly to be told from a few places, and beyond
  // the curve. Each time the same two are asked about.
  bool Tell(double t, int order, Vec3* d, const Curve&, const Find&) const;

 private:
  struct Stretch : Interval {
    int halvings = 0;
    bool isSudden = false;
    std::unique_ptr<const std::array<Vec3, 8>> shares;  // of a polynomial
  };
  static void Look(Stretch&, const Find&);

  mutable std::vector<Stretch> stretches_;
};

}  // namespace kernel
