#include "solver/nodes/Set.h"

namespace VOVERAD019 {

Set::~Set() = default;

}  // namespace VOVERAD019
