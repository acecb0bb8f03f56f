// What holds a point: one rule serves faces and solids. Go from the point to any known place; the side of the first
// boundary crossed decides.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <vector>

#include "kernel/topology/Patch.h"

namespace kernel {

// The boundary of a face, asked for box by box, so that a face with thousands of loops costs what lies near.
struct Boundary {
  std::function<std::vector<Arc>(const Box&)> near;  // all arcs that meet the box, and maybe others
  Box reach;                                         // round all of them; empty: they are few and come at once
  // Places along arcs on a surface whose parameter lines have no closed form, kept once they were asked for. By
  // surface, curve and interval.
  using Samples = std::map<std::tuple<const Surface*, const Curve*, double, double>, std::vector<Uv>>;
  std::shared_ptr<Samples> samples = std::make_shared<Samples>();

  static Boundary Of(std::vector<Arc> arcs);
  static Boundary Of(const Patch& patch);
};

struct Holding {
  enum Place { Off, In, OnEdge, AtLow, AtHigh };  // the last two: at the ends of the edge's interval
  Place place = Off;
  int edge = 0;  // as its arc names it
  explicit operator bool() const { return place != Off; }
};

Holding HoldingOf(const Surface& surface, bool forward, const Boundary& boundary, const Vec3& p);
inline Holding HoldingOf(const Patch& patch, const Vec3& p) {
  return HoldingOf(*patch.surface, patch.forward, Boundary::Of(patch), p);
}

// A point of the face off its edges: the middle of the longest inner piece of a parameter line. None when the face
// has no area.
std::optional<Vec3> InteriorPoint(const Patch& patch);

}  // namespace kernel
