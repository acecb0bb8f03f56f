#pragma once

#include "constraints/Sketch.h"

namespace fake {

// A system that has a solution, since it was made from one: mixed shapes, each with relations to those before it.
// Its parts stand where they were put after that, a given part of the size away.
Sketch DrawSystem(unsigned seed, double size, double disturbance);

// How far a relation is from holding between shapes, as a length; by other formulas than the library's.
double Error(const Link& link, const std::vector<Geometry>& shapes);

}  // namespace fake
