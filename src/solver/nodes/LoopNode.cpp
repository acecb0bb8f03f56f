/*
 * Keeps profile edges in their order and adds them to the library as one loop.
 */
#include "solver/nodes/LoopNode.h"

#include "solver/dimsys/DimSys.h"
#include "solver/nodes/LoopEdgeNode.h"

namespace VOVERAD019 {

LoopNode* LoopNode::Create(DimSys& dimSys, const std::vector<LoopEdgeNode*>& edges, bool isClosed) {
  return new LoopNode(dimSys, edges, isClosed);
}

LoopNode::LoopNode(DimSys& dimSys, const std::vector<LoopEdgeNode*>& edges, bool isClosed)
    : Node(dimSys), edges_(edges), isClosed_(isClosed) {
  // Indices count from 0 in the order given. The edges must not be null, and SetLoop overwrites
  // any loop they had before.
  int index = 0;
  for (LoopEdgeNode* edge : edges_) edge->SetLoop(this, index++);
}

LoopNode::~LoopNode() = default;

bool LoopNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  return SetQuaSenNode(GetDimSys().AddLoopNode(this));
}

std::string LoopNode::ToString() const { return "LoopNode"; }

}  // namespace VOVERAD019
