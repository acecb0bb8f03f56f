/*
 * Registers each node with its dimension system for its whole life, and separately tracks its
 * handle in the library.
 */
#include "solver/dimsys/Node.h"

#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

Node::Node(DimSys& dimSys, void* quaSenNode)
    : dimSys_(dimSys), creationId_(dimSys.AddNode(this)), quaSenNode_(quaSenNode) {}

Node::~Node() { dimSys_.ForgetNode(*this); }

// Clearing the flag is what lets AddToQuaSen try again, also after a refusal that left no handle.
void Node::RemoveFromQuaSen() {
  if (quaSenNode_) dimSys_.Erase(this);
  quaSenNode_ = nullptr;
  isAddCalled_ = false;
}

bool Node::IsConfigured() { return false; }

void Node::BackupNodeData() {}

void Node::UpdateFromQuaSen() {}

void Node::RollToInitial() {}

std::string Node::ToString() const { return "Node"; }

}  // namespace VOVERAD019
