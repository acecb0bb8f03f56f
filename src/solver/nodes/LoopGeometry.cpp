#include "solver/nodes/LoopGeometry.h"

namespace VOVERAD019 {

LoopGeometry::~LoopGeometry() = default;

}  // namespace VOVERAD019
