#pragma once

#include "solver/dimsys/TypedBond.h"

namespace VOVERAD019 {

// Two bonds act at the same point of a geometry.
class EqualParameterConstraint : public TypedBond {
 public:
  // Null for a geometry without parameters or one that is not in both bonds.
  static EqualParameterConstraint* Create(DimSys& dimSys, GeometryBase* geometry, Bond* first, Bond* second);
  ~EqualParameterConstraint() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeDNode; }
  bool AddToQuaSen() override;       // with both bonds
  void RemoveFromQuaSen() override;  // without them
  std::string ToString() const override;

 private:
  EqualParameterConstraint(DimSys& dimSys, PNode* first, PNode* second);

  PNode* first_;
  PNode* second_;
};

}  // namespace VOVERAD019
