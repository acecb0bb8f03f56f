#pragma once

#include <bitset>

namespace VOVERAD019 {

// A set of relationship types, each at its place in QOR::GeometricFindRelationshipType.
using FindRelationshipTypes = std::bitset<17>;

}  // namespace VOVERAD019
