#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class DimSys;

// An object of the constraint library: a geometry, a dimension, a variable, an equation, a rule. Each kind is made by
// its static Create on one dimension system, which owns it to its end, in the library or out of it. Nodes are passed
// by pointer. They carry no debug texts beyond ToString.
class Node {
 public:
  virtual ~Node();
  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

  virtual DimSysNodeType GetDimSysNodeType() const = 0;

  // Puts the node into the library at the first call, with the nodes that it needs, and answers whether it is there.
  // One that was refused is not tried again until it has been removed.
  virtual bool AddToQuaSen() = 0;
  virtual void RemoveFromQuaSen();
  virtual bool IsConfigured();

  // Around a solve. The first backup since the last roll back counts.
  virtual void BackupNodeData();
  virtual void UpdateFromQuaSen();
  virtual void RollToInitial();

  virtual std::string ToString() const;

  bool DoesQuaSenNodeExist() const { return quaSenNode_ != nullptr; }
  void* GetQuaSenNode() const { return quaSenNode_; }
  void* DebugGetQuaSenNode() const { return quaSenNode_; }
  // Rises from 1 in the order of making.
  unsigned GetCreationId() const { return creationId_; }
  DimSys& GetDimSys() const { return dimSys_; }
  bool DebugGetAddToQuaSenCalled() const { return isAddCalled_; }

 protected:
  explicit Node(DimSys& dimSys, void* quaSenNode = nullptr);

  // The start of every AddToQuaSen: false when it was called before.
  bool CheckAndSetAddToQuaSenFlag() { return !std::exchange(isAddCalled_, true); }
  // Answers whether there is one now.
  bool SetQuaSenNode(void* node) { return (quaSenNode_ = node) != nullptr; }

 private:
  DimSys& dimSys_;
  const unsigned creationId_;
  bool isAddCalled_ = false;
  void* quaSenNode_;  // the library's handle
};

// None comes first, then the order of making.
struct NodePtrLessThan {
  bool operator()(const Node* a, const Node* b) const {
    if (!a || !b) return !a && b;
    return a->GetCreationId() < b->GetCreationId();
  }
};
struct NodeTripleLessThan {
  using Key = std::array<const Node*, 3>;
  bool operator()(const Key& a, const Key& b) const {
    return std::ranges::lexicographical_compare(a, b, NodePtrLessThan());
  }
};
// A node with two lists, which count as they are written.
struct NodeListsLessThan {
  using List = std::vector<std::uint64_t>;
  using Key = std::tuple<const Node*, List, List>;
  bool operator()(const Key& a, const Key& b) const {
    if (std::get<0>(a) != std::get<0>(b)) return NodePtrLessThan()(std::get<0>(a), std::get<0>(b));
    return std::tie(std::get<1>(a), std::get<2>(a)) < std::tie(std::get<1>(b), std::get<2>(b));
  }
};

}  // namespace VOVERAD019
