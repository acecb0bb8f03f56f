// Faces on one surface are one face to a change, and stay several to whoever holds them.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "kernel/geometry/Transform.h"
#include "toolkit/tracking.h"

namespace toolkit {

bool IsPiece(int face);
// Whether some of them close round and meet themselves on an edge.
bool HaveSeams(std::span<const int> faces);
// The pieces of a round face that no edit can part, as the halves of a bore, itself among them.
std::vector<int> PiecesOfRound(int face);

enum class Joins { OwnSeams, AllAround };
struct WholeChange {
  Joins joins = Joins::AllAround;
  std::function<bool(int, int)> mayJoin;                          // two faces
  std::function<std::optional<kernel::Transform>(int)> motionOf;  // of a face that takes along what parts it
  std::function<void(const std::vector<kernel::Event>& joined, Tracker& told)> run;  // refuses what does not work out
};

// Runs a change as if none of some faces, and of those around them, lay in pieces; afterwards they part again. False
// where nothing lies in pieces, or they would not part again. Refuses what does not work out; then nothing has changed.
bool ChangeAsWhole(std::span<const int> faces, const WholeChange& change, Tracker& tracker);

}  // namespace toolkit
