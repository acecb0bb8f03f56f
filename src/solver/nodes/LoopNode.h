#pragma once

#include <vector>

#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class LoopEdgeNode;
class LoopGeometry;

// A chain of profile edges in order.
class LoopNode : public Node {
 public:
  // Tells the edges their place in it.
  static LoopNode* Create(DimSys& dimSys, const std::vector<LoopEdgeNode*>& edges, bool isClosed);
  ~LoopNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeLoop; }
  bool AddToQuaSen() override;
  std::string ToString() const override;

  const std::vector<LoopEdgeNode*>& GetEdgeNodes() const { return edges_; }
  bool IsClosed() const { return isClosed_; }
  LoopGeometry* GetLoopGeometry() const { return geometry_; }
  void SetLoopGeometry(LoopGeometry* geometry) { geometry_ = geometry; }

 private:
  LoopNode(DimSys& dimSys, const std::vector<LoopEdgeNode*>& edges, bool isClosed);

  const std::vector<LoopEdgeNode*> edges_;
  const bool isClosed_;
  LoopGeometry* geometry_ = nullptr;  // none until it is asked for
};

}  // namespace VOVERAD019
