/*
 * Gives access to the parameter that a curve or surface has in one particular bond. A node is made
 * only for geometry types on a fixed list, and only if the geometry belongs to the bond. Once
 * added, it can be fixed and asked for its status through the library, much like a geometry node.
 */
#include "solver/dimsys/PNode.h"

#include <algorithm>

#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {
namespace {

// A geometry that reports no type is treated as having no parameters.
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

// The bond goes in first because the library is given the geometry and the bond together to make
// the parameter.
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

// The status value is the index into the texts, so their order must follow the enum. Status 1
// gives "FIXED", while a value past the last index, 10, or a node outside the library gives the
// first text. The padding keeps all texts equally long.
std::string PNode::GetAbbreviatedStatusString() const {
  constexpr const char* kTexts[] = {"UNK  ", "FIXED", "OVER ", "N_CON", "N_CON", "N_CON",
                                    "N_CON", "N_CHA", "WELL ", "UNDER", "W_B  "};
  DimSysGNodeStatus status;
  const bool isKnown = GetGStatus(status) && status >= 0 && static_cast<std::size_t>(status) < std::size(kTexts);
  return kTexts[isKnown ? status : 0];
}

}  // namespace VOVERAD019
