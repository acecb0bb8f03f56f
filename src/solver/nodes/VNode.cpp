/*
 * Gives the library a variable, free or bound to a bond, and reads its value back.
 */
#include "solver/nodes/VNode.h"

#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

VNode* VNode::Create(DimSys& dimSys) { return new VNode(dimSys, nullptr); }

VNode* VNode::Create(DimSys& dimSys, Bond* bond) { return bond ? new VNode(dimSys, bond) : nullptr; }

VNode::VNode(DimSys& dimSys, Bond* bond) : Node(dimSys), bond_(bond) {}

VNode::~VNode() = default;

bool VNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  // A null bond makes a free variable. Otherwise the bond has to be in the library by now, since
  // it is not added here.
  return SetQuaSenNode(GetDimSys().AddVariable(this, bond_));
}

bool VNode::GetValue(double& value) const {
  if (!DoesQuaSenNodeExist()) return false;
  value = GetDimSys().GetValue(this);
  return true;
}

}  // namespace VOVERAD019
