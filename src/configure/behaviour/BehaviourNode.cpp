/*
 * Stores a node's latest depth and keeps the greatest one so far.
 */
#include "configure/behaviour/BehaviourNode.h"

#include <algorithm>

namespace VOVERAD019 {

void BehaviourNode::SetMinDepthFromSeed(int depth) {
  depth_ = depth;
  greatestDepth_ = std::max(greatestDepth_, depth);
}

}  // namespace VOVERAD019
