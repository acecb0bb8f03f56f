#pragma once

#include "constraints/FakeApp.h"

// A small system, written down once and made in any order.
namespace fake {

struct Part {
  Geometry shape;
  bool isFixed = false;
  Geometry drawn = {};  // how it stood before it was put aside, when it was
};

struct Link {
  DType type = DType::Distance;
  std::vector<int> ends;  // parts
  double value = 0;
  int reference = -1;  // the part that a distance or an angle is measured along or about
  std::vector<HalfSpace> sides = {};
};

struct Sketch {
  // As many orders of making as there are parts, and each backwards.
  int Orders() const { return 2 * static_cast<int>(parts.size()); }

  std::vector<Part> parts;
  std::vector<Link> links;
  std::vector<std::vector<int>> sets = {};  // parts that move as one
};

// The system made in one of its orders, and evaluated.
struct Made {
  Made(const Sketch& sketch, int order);

  // Where a part stands now, and how large it is.
  Geometry Now(int part) const;

  App app;
  std::vector<Geometry*> parts;  // as in the sketch
  std::vector<Bond*> links;
};

}  // namespace fake
