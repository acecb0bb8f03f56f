#include "solver/nodes/LoopNode.h"

namespace VOVERAD019 {

LoopNode::~LoopNode() = default;

}  // namespace VOVERAD019
