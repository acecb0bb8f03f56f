#pragma once

#include <vector>

#include "interaction/base/TaggedEntity.h"
#include "solver/patterns/PatternActions.h"

namespace VOVERAD019 {

class Pattern;

int CountExisting(const PatternActionList& actions);
// For each place afterwards the one that it was before; -1 for a new one.
std::vector<int> FindPlacesAfter(const PatternActionList& actions, int count);
std::vector<int> FindRemoved(const PatternActionList& actions);

// By the members of one occurrence after the other.
int CompareOccurrences(const Pattern& a, const Pattern& b, TaggedEntity::CompareMode mode);

}  // namespace VOVERAD019
