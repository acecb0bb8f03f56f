#include "solver/nodes/VNode.h"

namespace VOVERAD019 {

VNode::~VNode() = default;

}  // namespace VOVERAD019
