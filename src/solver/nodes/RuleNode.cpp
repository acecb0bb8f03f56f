#include "solver/nodes/RuleNode.h"

namespace VOVERAD019 {

RuleNode::~RuleNode() = default;

}  // namespace VOVERAD019
