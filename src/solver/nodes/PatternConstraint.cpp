#include "solver/nodes/PatternConstraint.h"

namespace VOVERAD019 {

PatternConstraint::~PatternConstraint() = default;

}  // namespace VOVERAD019
