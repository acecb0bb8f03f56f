/*
 * Holds a transform that the library moves: solved changes pile up on the stored value, and a roll
 * back drops them together.
 */
#include "solver/nodes/RTNode.h"

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"

namespace VOVERAD019 {

RTNode* RTNode::Create(DimSys& dimSys, const Xform& initial) { return new RTNode(dimSys, initial); }

RTNode::RTNode(DimSys& dimSys, const Xform& initial) : GNode(dimSys), xform_(initial) {}

RTNode::~RTNode() = default;

bool RTNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  return SetQuaSenNode(GetDimSys().AddRelativeTransform(this));
}

void RTNode::UpdateFromQuaSen() {
  if (!backup_) backup_ = xform_;
  Xform change;
  // The library reports a change, not a new place, so it is composed with the transform so far.
  // Storing it alone would lose the starting position.
  if (DoesQuaSenNodeExist() && GetDimSys().GetTransform(this, change)) xform_ = Xform(change, xform_);
}

void RTNode::RollToInitial() {
  GNode::RollToInitial();
  if (backup_) xform_ = *backup_;
  backup_.reset();
}

std::string RTNode::ToString() const { return "RTNode"; }

bool RTNode::GetGType(DimSysGType&) const { return false; }

bool RTNode::AddSupports() {
  DimSysUserExtension* extension = GetDimSys().GetUserExtension();
  // Without an extension there is nothing to ask for, which counts as success.
  return !extension || extension->AddSupportsForRTNode(this);
}

}  // namespace VOVERAD019
