// Places beside edges that a change takes away: what no changed face has gone by is there as before.
#pragma once

#include <vector>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// It is in the material of a sound change, or out of it.
struct KnownPlace {
  kernel::Vec3 point;
  bool isMaterial;
};
// They lie across each edge, and half way to the nearest other one, where these were and where they have moved.
std::vector<KnownPlace> FindPlacesAtEdges(const Shape& shape, const Net& after, const std::vector<int>& lost);

}  // namespace toolkit
