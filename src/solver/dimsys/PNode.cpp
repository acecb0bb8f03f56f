#include "solver/dimsys/PNode.h"

#include <algorithm>

#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {
namespace {

bool HasParameters(const GeometryBase& geometry) {
  DimSysGType type;
  if (!geometry.GetGType(type)) return false;
  constexpr DimSysGType types[] = {
      DimSysGTypeSweepSurface, DimSysGTypeParametricSurface, DimSysGTypeParametricCurve, DimSysGTypeSplineCurve,
      DimSysGTypeEllipse,      DimSysGTypeSplineSurface,     DimSysGTypeConic,           kLoopGType};
  return std::ranges::count(types, type) > 0;
}

}  // namespace

PNode* PNode::Create(DimSys& dimSys, GeometryBase* geometry, Bond* bond) {
  if (!geometry || !HasParameters(*geometry) || std::ranges::count(bond->GetGeoms(), geometry) == 0) return nullptr;
  return new PNode(dimSys, geometry, bond);
}

PNode::PNode(DimSys& dimSys, GeometryBase* geometry, Bond* bond) : Node(dimSys), geometry_(geometry), bond_(bond) {}

PNode::~PNode() = default;

bool PNode::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  bond_->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddParameterNode(this, geometry_, bond_));
}

std::string PNode::ToString() const { return "PNode"; }

void PNode::Fix(bool fix) {
  if (DoesQuaSenNodeExist() && fix != IsFixed()) GetDimSys().Fix(this);
}

bool PNode::IsFixed() const {
  DimSysGNodeStatus status;
  return GetGStatus(status) && status == DimSysGNodeStatusFixed;
}

bool PNode::GetGStatus(DimSysGNodeStatus& status) const {
  status = DoesQuaSenNodeExist() ? GetDimSys().GetStatus(this) : DimSysGNodeStatusUnknown;
  return DoesQuaSenNodeExist();
}

}  // namespace VOVERAD019
