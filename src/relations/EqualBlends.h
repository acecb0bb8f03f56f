#pragma once

#include <set>

namespace VOVERAD019 {

class Interaction;

// Equal blends in one line share their axis and the lines of their edges by chance: one that the staged edit gives
// another radius leaves the others. The entities are faces or edges.
bool IsOfBlendLeaving(Interaction& interaction, int entity, const std::set<int>& others);

}  // namespace VOVERAD019
