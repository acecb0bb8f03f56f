/*
 * Puts a dimension on a pattern node. The node has to enter the library first, and if that fails
 * the dimension stays out too. The length is stored for a whole spacing and turned into one step
 * on reading.
 */
#include "solver/nodes/PatternSpacing.h"

#include "solver/dimsys/DimSys.h"
#include "solver/nodes/PatternNode.h"

namespace VOVERAD019 {

PatternSpacing* PatternSpacing::Create(DimSys& dimSys, PatternNode* pattern, double spacing, int stepsPerSpacing) {
  return new PatternSpacing(dimSys, pattern, spacing, stepsPerSpacing);
}

PatternSpacing::PatternSpacing(DimSys& dimSys, PatternNode* pattern, double spacing, int stepsPerSpacing)
    : Bond(dimSys, {}), pattern_(pattern), spacing_(spacing), stepsPerSpacing_(stepsPerSpacing) {}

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

bool PatternSpacing::SetValue(double spacing) {
  spacing_ = spacing;
  return true;
}

bool PatternSpacing::GetValue(double& step) const {
  // A spacing of 10 that spans two steps reads as 5, so this does not give back what SetValue
  // took. The step count must not be zero.
  step = spacing_ / stepsPerSpacing_;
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
