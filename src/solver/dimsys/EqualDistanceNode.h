#pragma once

#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

class GLine;
class GeometryBase;

// One distance that several pairs of geometries share.
class EqualDistanceNode : public GNode {
 public:
  static EqualDistanceNode* Create(DimSys& dimSys, double value);
  ~EqualDistanceNode() override;

  bool AddToQuaSen() override;
  bool IsConfigured() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;

  double GetInitialValue() const { return value_; }
  double EnquireValueFromQuaSen() const;  // as the library has it now

  // Two parallel lines at the distance, for a dimension system that cannot hold it otherwise; null for others.
  GLine* GetFirstLine() const { return firstLine_; }
  GLine* GetSecondLine() const { return secondLine_; }

 private:
  EqualDistanceNode(DimSys& dimSys, double value);

  const double value_;
  GLine* firstLine_ = nullptr;  // fixed
  GLine* secondLine_ = nullptr;
};

}  // namespace VOVERAD019
