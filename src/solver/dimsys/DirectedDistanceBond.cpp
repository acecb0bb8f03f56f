#include "solver/dimsys/DirectedDistanceBond.h"

namespace VOVERAD019 {

DirectedDistanceBond::~DirectedDistanceBond() = default;

}  // namespace VOVERAD019
