/*
 * Keeps the extent of shapes as a lowest and a highest corner and answers quick questions about
 * overlap and distance. A box starts inside out, low above high, so the first point added sets
 * both corners and emptiness needs no flag. Adding a box, growing and the diagonal test for that
 * state first, while Centre and the distances rely on a box that has been filled.
 */
#pragma once

#include "kernel/geometry/Vector.h"

namespace kernel {

// A box along the axes; empty until something is added.
struct Box {
  Vec3 low{kEndless, kEndless, kEndless};
  Vec3 high{-kEndless, -kEndless, -kEndless};

  static Box Around(const Vec3& p, double reach) {
    const Vec3 r{reach, reach, reach};
    return {p - r, p + r};
  }

  bool IsEmpty() const { return low.x > high.x; }
  Vec3 Centre() const { return (low + high) / 2; }
  double Diagonal() const { return IsEmpty() ? 0 : Distance(low, high); }
  Box& Add(const Vec3& p) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    return *this;
  }
  Box& Add(const Box& b) { return b.IsEmpty() ? *this : Add(b.low).Add(b.high); }
  Box Grown(double by) const {
    const Vec3 r{by, by, by};
    return IsEmpty() ? *this : Box{low - r, high + r};
  }
  bool Contains(const Vec3& p) const {
    return p.x >= low.x && p.x <= high.x && p.y >= low.y && p.y <= high.y && p.z >= low.z && p.z <= high.z;
  }
  bool Meets(const Box& b) const {
    return low.x <= b.high.x && b.low.x <= high.x && low.y <= b.high.y && b.low.y <= high.y && low.z <= b.high.z &&
           b.low.z <= high.z;
  }
  // What lies in both.
  Box Common(const Box& b) const {
    const Box common{{std::max(low.x, b.low.x), std::max(low.y, b.low.y), std::max(low.z, b.low.z)},
                     {std::min(high.x, b.high.x), std::min(high.y, b.high.y), std::min(high.z, b.high.z)}};
    // Boxes apart only in y or z would leave a result inside out there, which IsEmpty, looking at
    // x alone, would take for a filled one.
    return Meets(b) ? common : Box{};
  }
  double SquareTo(const Vec3& p) const {
    // Not more than one difference per axis is above 0 in a filled box: for low 0 and high 2, 5
    // gives 3 and 1 gives 0.
    const Vec3 away{std::max({low.x - p.x, p.x - high.x, 0.0}), std::max({low.y - p.y, p.y - high.y, 0.0}),
                    std::max({low.z - p.z, p.z - high.z, 0.0})};
    return Dot(away, away);
  }
  double DistanceTo(const Vec3& p) const { return std::sqrt(SquareTo(p)); }
  double DistanceTo(const Box& b) const {
    return Length({std::max({low.x - b.high.x, b.low.x - high.x, 0.0}),
                   std::max({low.y - b.high.y, b.low.y - high.y, 0.0}),
                   std::max({low.z - b.high.z, b.low.z - high.z, 0.0})});
  }
};

}  // namespace kernel
