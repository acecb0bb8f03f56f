#include "solver/dimsys/Node.h"

#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

Node::Node(DimSys& dimSys, void* quaSenNode)
    : dimSys_(dimSys), creationId_(dimSys.AddNode(this)), quaSenNode_(quaSenNode) {}

Node::~Node() = default;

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

bool NodeTripleLessThan::operator()(const Key& a, const Key& b) const {
  const auto ids = [](const Key& key) {
    const auto id = [](const Node* node) { return node ? node->GetCreationId() : 0; };
    return std::tuple(id(std::get<0>(key)), id(std::get<1>(key)), id(std::get<2>(key)));
  };
  return ids(a) < ids(b);
}

bool NodeListsLessThan::operator()(const Key& a, const Key& b) const {
  const NodePtrLessThan isLess;
  if (std::get<0>(a) != std::get<0>(b)) return isLess(std::get<0>(a), std::get<0>(b));
  return std::tie(std::get<1>(a), std::get<2>(a)) < std::tie(std::get<1>(b), std::get<2>(b));
}

}  // namespace VOVERAD019
