#include "solver/nodes/RTConstraint.h"

namespace VOVERAD019 {

RTConstraint::~RTConstraint() = default;

}  // namespace VOVERAD019
