#include "solver/dimsys/EqualDirectionBond.h"

namespace VOVERAD019 {

EqualDirectionBond::~EqualDirectionBond() = default;

}  // namespace VOVERAD019
