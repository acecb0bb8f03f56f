/*
 * Represents a shared distance in the library, either by a node of its own or, when the library
 * asks for it, by two parallel lines. Constraints and the driving value look at which of the two
 * forms exists, so this node has to be added before they build their dimensions.
 */
#include "solver/dimsys/EqualDistanceNode.h"

#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GLine.h"

namespace VOVERAD019 {

EqualDistanceNode* EqualDistanceNode::Create(DimSys& dimSys, double value) {
  return new EqualDistanceNode(dimSys, value);
}

EqualDistanceNode::EqualDistanceNode(DimSys& dimSys, double value) : GNode(dimSys), value_(value) {}

EqualDistanceNode::~EqualDistanceNode() = default;

// True can also mean that the lines stand in and there is no library handle. With a value of 5
// they run along Y through x = 0 and x = 5, and fixing the first leaves the second to carry the
// distance.
bool EqualDistanceNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist() || secondLine_;
  bool wantsLines = false;
  SetQuaSenNode(GetDimSys().AddEqualDistanceNode(this, wantsLines));
  if (!wantsLines) return DoesQuaSenNodeExist();
  if (!secondLine_) {
    firstLine_ = GLine::Create(GetDimSys(), Vec::Origin(), GetYAxisDir());
    secondLine_ = GLine::Create(GetDimSys(), {value_, 0, 0}, GetYAxisDir());
    firstLine_->AddToQuaSen();
    firstLine_->Fix(true);
    secondLine_->AddToQuaSen();
  }
  return true;
}

bool EqualDistanceNode::IsConfigured() {
  if (DoesQuaSenNodeExist()) return GNode::IsConfigured();
  return secondLine_ && firstLine_->IsConfigured() && secondLine_->IsConfigured();
}

std::string EqualDistanceNode::ToString() const { return "EqualDistanceNode"; }

bool EqualDistanceNode::GetGType(DimSysGType&) const { return false; }

// Until the node has either form the library has nothing to measure, so the initial value is
// given.
double EqualDistanceNode::EnquireValueFromQuaSen() const {
  const bool isInLibrary = DoesQuaSenNodeExist() || (firstLine_ && secondLine_);
  return isInLibrary ? GetDimSys().GetEqualDistanceValue(this) : value_;
}

}  // namespace VOVERAD019
