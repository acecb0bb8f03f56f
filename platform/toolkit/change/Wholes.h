// Faces on one surface are one face to a change, and stay several to whoever holds them.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "kernel/geometry/Transform.h"
#include "toolkit/tracking.h"

namespace toolkit {

struct WholeChange {
  std::function<bool(int, int)> mayJoin;                          // two faces
  std::function<std::optional<kernel::Transform>(int)> motionOf;  // of a face that takes along what parts it
  std::function<void(const std::vector<kernel::Event>& joined, Tracker& told)> run;  // refuses what does not work out
};

// Which pieces count: those beside the given faces that nothing holds apart but the line between them; or also those
// whose line begins at a corner, as between the ends of a plate and of its bend, and those farther around.
enum class PiecesJoined { Loose, All };

// Runs a change as if none of some faces, and of those beside them, lay in pieces; afterwards they part again. False
// when none does.
bool ChangeAsWhole(std::span<const int> faces, PiecesJoined which, const WholeChange& change, Tracker& tracker);

}  // namespace toolkit
