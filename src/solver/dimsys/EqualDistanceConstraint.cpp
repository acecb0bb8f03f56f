#include "solver/dimsys/EqualDistanceConstraint.h"

namespace VOVERAD019 {

EqualDistanceConstraint::~EqualDistanceConstraint() = default;

}  // namespace VOVERAD019
