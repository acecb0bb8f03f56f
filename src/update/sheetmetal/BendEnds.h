#pragma once

namespace VOVERAD019 {

class Interaction;
struct SolvedChanges;

// Where a bend is longer than a plate on it, it ends in a flat face through its axis. That goes with the bend, which
// follows the plates. An end across the axis goes with the plate that ends there aslant at a corner.
void MoveEndsOfBends(Interaction& interaction, SolvedChanges& changes);

}  // namespace VOVERAD019
