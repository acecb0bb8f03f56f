#pragma once

#include <array>
#include <vector>

#include "host/Enums.h"
#include "interaction/base/TaggedEntity.h"

namespace VOVERAD019 {

class Pattern;

// What an edit does to the occurrences along one direction, one action for each that there is or comes. An edit without
// actions keeps them all.
using PatternActionList = std::vector<QOR::EditFacePatternActionType>;
using PatternActions = std::array<PatternActionList, 2>;  // along x or around, and along y

int CountExisting(const PatternActionList& actions);
// For each place afterwards the one that it was before; -1 for a new one.
std::vector<int> FindPlacesAfter(const PatternActionList& actions, int count);
std::vector<int> FindRemoved(const PatternActionList& actions);

// By the members of one occurrence after the other.
int CompareOccurrences(const Pattern& a, const Pattern& b, TaggedEntity::CompareMode mode);

}  // namespace VOVERAD019
