#pragma once

#include <array>
#include <vector>

#include "host/Enums.h"

namespace VOVERAD019 {

// What an edit does to the occurrences along one direction, one action for each that there is or comes. An edit without
// actions keeps them all.
using PatternActionList = std::vector<QOR::EditFacePatternActionType>;
using PatternActions = std::array<PatternActionList, 2>;  // along x or around, and along y

}  // namespace VOVERAD019
