// Round walls that run through each other, as crossing bores do. When one of them changes they may come to meet in
// other edges.
#pragma once

#include <optional>
#include <vector>

#include "toolkit/change/Shape.h"

namespace toolkit {

// Where a wall ended at another one, in the middle of the loop there.
struct OpenEnd {
  int face, other;
  kernel::Vec3 middle;
};

// Whether one that has changed, or got another end, runs through others.
bool HasCrossings(const Shape& shape);
// Takes the edges between them out of a net, as if each wall were alone. None where something else ends there, too.
std::optional<std::vector<OpenEnd>> OpenCrossings(const Shape& shape, Net& net);
// The parts of a wall on both sides of what runs through it meet in a ring. One that ends in the other gets an end
// there, level with the axis of that, which no part of the body may show in the end.
void JoinAcross(const Shape& shape, std::vector<OpenEnd> ends, Net& net);

}  // namespace toolkit
