#pragma once

#include <vector>

namespace VOVERAD019 {

class ConfigureManagerBase;

// Blends on both sides of a wall have one axis. Where the edit gives one of them another radius the other goes along:
// it gets the radius that fits between the faces beside it, and the wall stays as it is. Not so where a relation holds
// its radius: then the wall makes room.
//
// The one that the edit resizes, for the other; 0 for none.
int FindResizedBlendAcross(ConfigureManagerBase& manager, int blend);
// What stays beside the two: all that is no blend.
std::vector<int> FindFacesBesideBoth(ConfigureManagerBase& manager, int blend, int across);

}  // namespace VOVERAD019
