/*
 * Makes a whole loop usable as one geometry, created on demand and kept by its LoopNode. Supports
 * come from the user extension, and parameters from the library once the node is there.
 */
#include "solver/nodes/LoopGeometry.h"

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUserExtension.h"
#include "solver/nodes/LoopNode.h"

namespace VOVERAD019 {

LoopGeometry* LoopGeometry::Create(DimSys& dimSys, LoopNode* loop) {
  // Asking twice for the same loop gives the same geometry.
  if (!loop->GetLoopGeometry()) loop->SetLoopGeometry(new LoopGeometry(dimSys, loop));
  return loop->GetLoopGeometry();
}

LoopGeometry::LoopGeometry(DimSys& dimSys, LoopNode* loop) : GeometryBase(dimSys, nullptr, nullptr), loop_(loop) {}

LoopGeometry::~LoopGeometry() = default;

bool LoopGeometry::AddToQuaSen() {
  // When the flag refuses, the result still tells whether the node exists.
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  return SetQuaSenNode(GetDimSys().AddLoopGeometry(this));
}

std::string LoopGeometry::ToString() const { return "LoopGeometry "; }

bool LoopGeometry::GetGType(DimSysGType& type) const {
  type = kLoopGType;
  return true;
}

bool LoopGeometry::AddSupports() {
  if (DimSysUserExtension* extension = GetDimSys().GetUserExtension()) extension->AddSupportsForLoopGeometry(this);
  return true;
}

bool LoopGeometry::AddDirectConditions() { return true; }

void LoopGeometry::ReplaceGeometryData(const GeometryData&) {}

bool LoopGeometry::GetParameterForPosition(const Vec& position, double& u, double& v) const {
  // A loop has one parameter, so v stays 0; both are set even when the answer is false.
  u = v = 0;
  return DoesQuaSenNodeExist() && GetDimSys().GetLoopParameterForPosition(this, position, u);
}

}  // namespace VOVERAD019
