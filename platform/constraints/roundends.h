// Round ends, as those of slots and eyes, and which of them stay when one is told another radius.
#pragma once

#include <cstddef>
#include <set>
#include <vector>

#include "constraints/component.h"

namespace QS3X160000 {

// What a round face or arc touches, or stays away from.
std::vector<const End*> SidesOf(const Component& component, size_t round);

// Sides that taper between two round ends, as those of an ear, lean as these ask, and the shorter they are the more.
// Those of a slot stay parallel.
std::set<int> FindTaperedSides(const Component& component);

// That those stay which are told another radius, and those into which their sides run. The sides lean about them. With
// `leadOn` only where all sides run into others: else they would shift, and a round corner goes along them instead.
std::vector<Condition> HoldEnds(const Component& component, bool leadOn);
int CountSlid(const Component& component);  // of these, how many have left their places

}  // namespace QS3X160000
