#pragma once

#include "geometry/Rot.h"

namespace VOVERAD019 {

// Orders of values within the tolerances, for maps and sets that must not see rounding. Equivalence that a tolerance
// gives is not transitive: values nearer than the tolerance but not equal should not chain.

// 0 when equal within the tolerance, otherwise 1 or -1. Vectors are decided by the first coordinate that differs.
int CompareLinear(double a, double b);
int CompareVecs(const Vec& a, const Vec& b);
int CompareDirs(const Dir& a, const Dir& b, bool ignoreSense);

struct DoubleLessThan {
  bool operator()(double a, double b) const { return CompareLinear(a, b) < 0; }
};

struct DoubleFlagPair {
  double value = 0;
  bool flag = false;
};

// Of equal values the flagged one comes first.
struct DoubleFlagPairLessThan {
  bool operator()(const DoubleFlagPair& a, const DoubleFlagPair& b) const {
    const int order = CompareLinear(a.value, b.value);
    return order < 0 || (order == 0 && a.flag && !b.flag);
  }
};

struct DirLessThan {
  bool operator()(const Dir& a, const Dir& b) const;
};

struct PositionLessThan {
  bool operator()(const Vec& a, const Vec& b) const { return CompareVecs(a, b) < 0; }
};

// Exact, entry by entry.
struct TransformLessThan {
  bool operator()(const KernelMatrix& a, const KernelMatrix& b) const { return a < b; }
};

}  // namespace VOVERAD019
