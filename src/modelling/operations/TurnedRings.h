#pragma once

namespace VOVERAD019 {

class Interaction;
class OperationsManager;
class Solver;

// What turns a side of a drawn slot or link turns it as a whole: its edges go as one. It tapers where the host holds
// the other side, or where the edit is about the angle between them.
void HoldTurnedRings(Interaction& interaction, const OperationsManager& operations, Solver& solver);

}  // namespace VOVERAD019
