#include "solver/nodes/LoopEdgeNode.h"

namespace VOVERAD019 {

LoopEdgeNode::~LoopEdgeNode() = default;

}  // namespace VOVERAD019
