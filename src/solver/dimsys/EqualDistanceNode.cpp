#include "solver/dimsys/EqualDistanceNode.h"

namespace VOVERAD019 {

EqualDistanceNode::~EqualDistanceNode() = default;

}  // namespace VOVERAD019
