/*
 * Drives the shared distance of a node with a dimension that fits the node's form in the library:
 * a unary one on the node itself, or one between its two lines. The node is therefore added first,
 * even when just the type of this bond is asked for. Value and rigidity are plain stored settings.
 */
#include "solver/dimsys/EqualDistanceValue.h"

#include "common/StringHelpers.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/geometry/GLine.h"

namespace VOVERAD019 {

EqualDistanceValue* EqualDistanceValue::Create(DimSys& dimSys, EqualDistanceNode* node) {
  return new EqualDistanceValue(dimSys, node);
}

EqualDistanceValue::EqualDistanceValue(DimSys& dimSys, EqualDistanceNode* node)
    : Bond(dimSys, {}), node_(node), value_(node->GetInitialValue()) {}

EqualDistanceValue::~EqualDistanceValue() = default;

// The type depends on the form that the node gets from the library, so asking may add the node
// although the method is const.
DimSysNodeType EqualDistanceValue::GetDimSysNodeType() const {
  // In the library it stays what it is, also when the node has left.
  if (!DoesQuaSenNodeExist()) node_->AddToQuaSen();
  return node_->GetSecondLine() ? DimSysNodeTypeDNode : DimSysNodeTypeRNode;
}

// A refused node ends the attempt, and this bond then stays out until it has been removed and
// added again.
bool EqualDistanceValue::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  if (!node_->AddToQuaSen()) return false;
  return SetQuaSenNode(node_->DoesQuaSenNodeExist()
                           ? GetDimSys().AddUnaryDimension(this, node_)
                           : GetDimSys().AddDimension(this, node_->GetFirstLine(), node_->GetSecondLine()));
}

bool EqualDistanceValue::IsConfigured() { return DoesQuaSenNodeExist() && node_->IsConfigured(); }

std::string EqualDistanceValue::ToString() const { return "EqualDistanceValue " + DoubleToString(value_); }

// This changes the stored value alone. The node keeps its initial value, and no call to the
// library is made here.
bool EqualDistanceValue::SetValue(double value) {
  value_ = value;
  return true;
}

bool EqualDistanceValue::GetValue(double& value) const {
  value = value_;
  return true;
}

bool EqualDistanceValue::SetRigid(bool rigid) {
  isRigid_ = rigid;
  return true;
}

bool EqualDistanceValue::GetRigid(bool& rigid) const {
  rigid = isRigid_;
  return true;
}

}  // namespace VOVERAD019
