#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class PatternNode;

// The dimension on a pattern's spacing, which may be several steps of its node.
class PatternSpacing : public Bond {
 public:
  static PatternSpacing* Create(DimSys& dimSys, PatternNode* pattern, double spacing, int stepsPerSpacing = 1);
  ~PatternSpacing() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeRNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;
  bool SetValue(double spacing) override;
  bool GetValue(double& step) const override;  // as the library reads it
  bool SetRigid(bool rigid) override;
  bool GetRigid(bool& rigid) const override;

 private:
  PatternSpacing(DimSys& dimSys, PatternNode* pattern, double spacing, int stepsPerSpacing);

  PatternNode* pattern_;
  double spacing_;
  const int stepsPerSpacing_;
  bool isRigid_ = true;
};

}  // namespace VOVERAD019
