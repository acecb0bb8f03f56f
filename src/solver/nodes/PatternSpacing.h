#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class PatternNode;

// The dimension on a pattern's spacing.
class PatternSpacing : public Bond {
 public:
  static PatternSpacing* Create(DimSys& dimSys, PatternNode* pattern, double value);
  ~PatternSpacing() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeRNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;
  bool SetValue(double value) override;
  bool GetValue(double& value) const override;
  bool SetRigid(bool rigid) override;
  bool GetRigid(bool& rigid) const override;

 private:
  PatternSpacing(DimSys& dimSys, PatternNode* pattern, double value);

  PatternNode* pattern_;
  double value_;
  bool isRigid_ = true;
};

}  // namespace VOVERAD019
