#include "solver/dimsys/PlanarAngleBond.h"

namespace VOVERAD019 {

PlanarAngleBond::~PlanarAngleBond() = default;

}  // namespace VOVERAD019
