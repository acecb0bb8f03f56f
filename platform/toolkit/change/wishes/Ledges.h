// Ledges beside faces that move.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

// Where a face stops on its way, to go on from there with a step.
struct Halt {
  kernel::Transform way;
  std::set<int> over;  // the faces over which it steps out; none for those that it leaves in its own plane
};

// A flat face that leaves one in its own plane makes a step there. Where a ledge leads to one that looks the same way,
// as beside an upright that is shorter than its bend, a face that moves beyond the ledge uses it up first. None when
// the face leaves no other one behind.
std::optional<Halt> FindStep(int face, const std::map<int, Target>& targets);
// Faces beyond a ledge that look elsewhere end a face, or are cut by it. When neither can be, it may step out over
// them. None without such a ledge on its way.
std::optional<Halt> FindEndOfLedge(int face, const std::map<int, Target>& targets);

}  // namespace toolkit
