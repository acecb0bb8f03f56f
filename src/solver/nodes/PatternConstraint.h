#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class PatternNode;

// The second geometry is a number of pattern steps away from the first.
class PatternConstraint : public Bond {
 public:
  // Null unless there are two geometries. The pattern node's maker adds it.
  static PatternConstraint* Create(DimSys& dimSys, PatternNode* pattern, int steps,
                                   const std::vector<GeometryBase*>& geometries);
  ~PatternConstraint() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeDNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;

  int GetSteps() const { return steps_; }
  DimSysPatternType GetPatternType() const;

 private:
  PatternConstraint(DimSys& dimSys, PatternNode* pattern, int steps, std::vector<GNode*> nodes);

  PatternNode* pattern_;
  const int steps_;
};

}  // namespace VOVERAD019
