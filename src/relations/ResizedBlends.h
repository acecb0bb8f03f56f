#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

class ConfigureManagerBase;
class Interaction;

// Blends on both sides of a wall have one axis. Where the edit gives one of them another radius the other goes along:
// it gets the radius that fits between the faces beside it, and the wall stays as it is. Not so where the host holds
// its radius: then the two part, or the wall makes room where the host itself wants them on one axis.

// Those that the edit names or drives or makes as round as others, or that an update of everything brings to the radius
// that the host has given. Each relation is measured for that: a configure asks once.
std::set<int> FindResizedBlends(Interaction& interaction);
// Whether the edit gives a blend another radius, or one that it is to be as round as.
bool IsResized(const ConfigureManagerBase& manager, int blend);
// Whether the edit leaves it the radius that the host has given it, or one that it is to be as round as.
bool IsRadiusHeld(const ConfigureManagerBase& manager, int blend);

// The sides of one that is resized, or of none: as many stay as can, each by itself. Where it turns by more than a
// quarter they do so together, as one alone would send it aside; those of a crank or an ear lean instead.
std::vector<std::vector<int>> FindSidesThatStay(const ConfigureManagerBase& manager, int blend,
                                                const std::vector<int>& unders);

// Whether it is one of two parallel sides between which a round end gets another radius: those of a slot or link.
bool IsSideOfResizedEnd(const ConfigureManagerBase& manager, int side);

// The one that the edit resizes, for the other; 0 for none.
int FindResizedBlendAcross(const ConfigureManagerBase& manager, int blend);
// Whether the wall between the two gets another thickness, and a blend a radius with which it keeps the axis: the one
// inside, unless the host holds that.
bool GivesWayToWall(const ConfigureManagerBase& manager, int blend);
// What stays beside the two: all that is no blend, unless the edit moves such faces against each other.
std::vector<int> FindFacesBesideBoth(const ConfigureManagerBase& manager, int blend, int across);

}  // namespace VOVERAD019
