#pragma once

namespace VOVERAD019 {

// A piece of a curve's parameter range. On a periodic curve high may lie beyond the period.
struct Interval {
  double low = 0;
  double high = 0;

  double Width() const { return high - low; }
  double Middle() const { return (low + high) * 0.5; }
};

// A point of a surface, by its parameters.
struct UV {
  double u = 0;
  double v = 0;
};

struct UVBox {
  double uLow = 0;
  double vLow = 0;
  double uHigh = 0;
  double vHigh = 0;
};

}  // namespace VOVERAD019
