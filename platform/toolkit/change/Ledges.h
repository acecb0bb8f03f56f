// Ledges beside faces that move.
#pragma once

#include <map>
#include <optional>

#include "toolkit/change/Targets.h"

namespace toolkit {

// A flat face that leaves one in its own plane makes a step there. Where a ledge leads to one that looks the same way,
// as beside an upright that is shorter than its bend, a face that moves beyond the ledge uses it up first. This answers
// the way to where the step begins; none when the face leaves no other one behind.
std::optional<kernel::Transform> WayToStep(int face, const std::map<int, Target>& targets);

}  // namespace toolkit
