#pragma once

#include "solver/dimsys/DimSysGNodeUser.h"

namespace VOVERAD019 {

// An object of the solver that uses geometry nodes.
class SolverConstruction : public DimSysGNodeUser {};

}  // namespace VOVERAD019
