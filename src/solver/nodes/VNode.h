#pragma once

#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class Bond;

// A variable of the library's equations: free, or the value of a bond.
class VNode : public Node {
 public:
  static VNode* Create(DimSys& dimSys);
  // Null without a bond, which the caller adds first.
  static VNode* Create(DimSys& dimSys, Bond* bond);
  ~VNode() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeVNode; }
  bool AddToQuaSen() override;

  // False, and the value left alone, outside the library.
  bool GetValue(double& value) const;

 private:
  VNode(DimSys& dimSys, Bond* bond);

  Bond* bond_;  // null for a free one
};

}  // namespace VOVERAD019
