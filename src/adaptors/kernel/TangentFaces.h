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

// Whether a round face encloses a bore about its axis, through one of its ends and past bevels and fillets there. The
// other side of a bend is none: that runs into flat sides.
bool EnclosesBore(BXUtils& kernel, KernelTag round);

// Whether a face does both.
bool IsEye(BXUtils& kernel, KernelTag face);

// Whether an eye is the end of an ear, whose flat sides stand on something. It stays about its bore when it gets
// another radius, where a corner of a plate goes along its sides.
bool IsEndOfEar(BXUtils& kernel, KernelTag eye);

// All eyes of the crank of which a face is one. It is spanned between them, each about its bore: flat sides run
// smoothly from one to the next, all round. Where all sides are square to each other, these are the corners of a plate.
KernelTags FindEyesOfCrank(BXUtils& kernel, KernelTag face);

// Those about which the sides of a crank lean when one of them gets another radius. Where sides are parallel it may as
// well be a plate: they stay.
KernelTags FindEyesThatStay(BXUtils& kernel, KernelTag resized);

}  // namespace VOVERAD019
