#pragma once

#include "adaptors/kernel/KernelTag.h"

namespace VOVERAD019 {

class BXUtils;

// Whether its two faces run smoothly into each other at a straight or a round edge. The rounder they are, the larger
// the angle that counts as none.
bool IsTangentEdge(BXUtils& kernel, KernelTag edge);
bool AreFacesTangentAtEdge(BXUtils& kernel, KernelTag first, KernelTag second);  // at one of their common edges

// Whether a face turns by more than a quarter between two into which it runs smoothly, as an eye does. A round corner
// of a plate does not.
bool TurnsByMoreThanQuarter(BXUtils& kernel, KernelTag face);

}  // namespace VOVERAD019
