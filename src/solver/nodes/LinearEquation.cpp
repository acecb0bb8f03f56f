#include "solver/nodes/LinearEquation.h"

namespace VOVERAD019 {

LinearEquation::~LinearEquation() = default;

}  // namespace VOVERAD019
