#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class EqualDistanceNode;

// The dimension that drives a shared distance. It starts with the node's value, not rigid.
class EqualDistanceValue : public Bond {
 public:
  static EqualDistanceValue* Create(DimSys& dimSys, EqualDistanceNode* node);
  ~EqualDistanceValue() override;

  EqualDistanceNode* GetNode() const { return node_; }

  DimSysNodeType GetDimSysNodeType() const override;
  bool AddToQuaSen() override;
  bool IsConfigured() override;
  std::string ToString() const override;
  bool SetValue(double value) override;
  bool GetValue(double& value) const override;
  bool SetRigid(bool rigid) override;
  bool GetRigid(bool& rigid) const override;

 private:
  EqualDistanceValue(DimSys& dimSys, EqualDistanceNode* node);

  EqualDistanceNode* node_;
  double value_;
  bool isRigid_ = false;
};

}  // namespace VOVERAD019
