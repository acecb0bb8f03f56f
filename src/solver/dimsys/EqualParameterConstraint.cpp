/*
 * Makes two bonds meet at one parameter of a geometry by giving the geometry a parameter node in
 * each bond and setting the two nodes equal. The constraint adds and removes these nodes along
 * with itself.
 */
#include "solver/dimsys/EqualParameterConstraint.h"

#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/PNode.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// Both bonds must be non-null, since their geometries are searched. If one parameter node cannot
// be made, the other still belongs to the dimension system.
EqualParameterConstraint* EqualParameterConstraint::Create(DimSys& dimSys, GeometryBase* geometry, Bond* first,
                                                           Bond* second) {
  PNode* firstParameter = PNode::Create(dimSys, geometry, first);
  PNode* secondParameter = PNode::Create(dimSys, geometry, second);
  if (!firstParameter || !secondParameter) return nullptr;
  return new EqualParameterConstraint(dimSys, firstParameter, secondParameter);
}

EqualParameterConstraint::EqualParameterConstraint(DimSys& dimSys, PNode* first, PNode* second)
    : TypedBond(dimSys, DimSysDTypeEqualParameter, {first->GetPNodeGeom()}), first_(first), second_(second) {}

EqualParameterConstraint::~EqualParameterConstraint() = default;

// Each parameter node adds its own bond first, so the bonds are tried before the equality refers
// to their parameters.
bool EqualParameterConstraint::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  first_->AddToQuaSen();
  second_->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddDimension(this, first_, second_));
}

void EqualParameterConstraint::RemoveFromQuaSen() {
  first_->RemoveFromQuaSen();
  second_->RemoveFromQuaSen();
  TypedBond::RemoveFromQuaSen();
}

std::string EqualParameterConstraint::ToString() const { return "EqualParameterConstraint"; }

}  // namespace VOVERAD019
