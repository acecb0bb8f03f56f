#include "solver/nodes/PatternSpacing.h"

#include "solver/dimsys/DimSys.h"
#include "solver/nodes/PatternNode.h"

namespace VOVERAD019 {

PatternSpacing* PatternSpacing::Create(DimSys& dimSys, PatternNode* pattern, double value) {
  return new PatternSpacing(dimSys, pattern, value);
}

PatternSpacing::PatternSpacing(DimSys& dimSys, PatternNode* pattern, double value)
    : Bond(dimSys, {}), pattern_(pattern), value_(value) {}

PatternSpacing::~PatternSpacing() = default;

bool PatternSpacing::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  return pattern_->AddToQuaSen() && SetQuaSenNode(GetDimSys().AddUnaryDimension(this, pattern_));
}

std::string PatternSpacing::ToString() const { return "PatternSpacing"; }

bool PatternSpacing::GetDType(DimSysDType& type) const {
  type = DimSysDTypePatternValue;
  return true;
}

bool PatternSpacing::SetValue(double value) {
  value_ = value;
  return true;
}

bool PatternSpacing::GetValue(double& value) const {
  value = value_;
  return true;
}

bool PatternSpacing::SetRigid(bool rigid) {
  isRigid_ = rigid;
  return true;
}

bool PatternSpacing::GetRigid(bool& rigid) const {
  rigid = isRigid_;
  return true;
}

}  // namespace VOVERAD019
