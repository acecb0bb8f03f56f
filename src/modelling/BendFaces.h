#pragma once

#include <vector>

#include "modelling/OperationPacket.h"

namespace VOVERAD019 {

class Interaction;
class KYMOperationDataManager;

// Where one of the two round faces of a bend gets another radius and the other one would only follow its neighbours, it
// keeps its distance instead: the sheet is as thick there as it was. What ends the bend at its axis goes with that, and
// so does what ends a plate there that reaches over its neighbour.
void KeepBendsWhole(Interaction& interaction, std::vector<FaceOperation>& operations, KYMOperationDataManager& store);

}  // namespace VOVERAD019
