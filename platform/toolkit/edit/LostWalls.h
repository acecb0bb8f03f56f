// The walls on which fillets had rested, where something has cut them away up to there.
#pragma once

#include <optional>

#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

// Where a round face leads on smoothly past an edge at which another one cuts it: into a wall that is left elsewhere,
// or into one that had ended just there. None where it has both its sides, or nothing tells.
std::optional<Target> FindLostWall(int face);

}  // namespace toolkit
