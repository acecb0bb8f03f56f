#include "solver/nodes/PatternNode.h"

namespace VOVERAD019 {

PatternNode::~PatternNode() = default;

}  // namespace VOVERAD019
