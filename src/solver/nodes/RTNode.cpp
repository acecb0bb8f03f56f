#include "solver/nodes/RTNode.h"

namespace VOVERAD019 {

RTNode::~RTNode() = default;

}  // namespace VOVERAD019
