// Least distances between points, pieces of curves, and surfaces or faces.
#pragma once

#include "kernel/topology/Inside.h"

namespace kernel {

struct Target {
  int entity = 0;  // for the asker
  Vec3 point;      // when there is neither curve nor surface
  const Curve* curve = nullptr;
  Interval within;
  const Surface* surface = nullptr;
  UvBox piece;                                // of the surface
  std::function<bool(const Vec3&)> isOnFace;  // null: the whole piece counts
};
Target TargetAt(const Vec3& p, int entity = 0);
Target TargetOn(const Curve& curve, const Interval& within, int entity = 0);
Target TargetOn(const Surface& surface, const UvBox& piece, int entity = 0);

struct Gap {
  double distance = kEndless;
  struct End {
    int entity = 0;
    Vec3 point;
    Uv at;  // a curve's parameter is u
  } ends[2];
};

// The places where the distance is a minimum in the inside of both and at the ends of curves, nearest first. What
// bounds a face is not looked at: its edges are targets of their own.
std::vector<Gap> GapsBetween(const Target& a, const Target& b);

}  // namespace kernel
