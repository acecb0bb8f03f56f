#include "solver/dimsys/EqualParameterConstraint.h"

namespace VOVERAD019 {

EqualParameterConstraint::~EqualParameterConstraint() = default;

}  // namespace VOVERAD019
