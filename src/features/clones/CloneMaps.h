#pragma once

#include <map>

#include "features/clones/CloneFeatureDataUnit.h"

namespace VOVERAD019 {

// What corresponds to the faces and the edges of a sample in one of its copies.
using FaceMap = std::map<PlacedEntity, PlacedEntity>;
using EdgeMap = std::map<PlacedEntity, PlacedEntity>;

}  // namespace VOVERAD019
