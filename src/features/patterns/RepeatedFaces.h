#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;

// The faces that repeat one in other occurrences of its patterns. Blends and chamfers that only join an occurrence to
// what lies around it count, too.
std::vector<int> GetRepeatedFaces(Interaction& interaction, int face);
// Those with which mirrors pair it.
std::vector<int> GetMirroredFaces(Interaction& interaction, int face);

}  // namespace VOVERAD019
