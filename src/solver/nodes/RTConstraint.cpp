/*
 * Ties two geometries together through a transform node. Both geometries are added here, but the
 * transform is not: it has to be in the library before this constraint is.
 */
#include "solver/nodes/RTConstraint.h"

#include "solver/dimsys/DimSys.h"
#include "solver/nodes/RTNode.h"

namespace VOVERAD019 {

RTConstraint* RTConstraint::Create(DimSys& dimSys, RTNode* transform, GNode* first, GNode* second,
                                   bool placesTransform) {
  return new RTConstraint(dimSys, transform, first, second, placesTransform);
}

RTConstraint::RTConstraint(DimSys& dimSys, RTNode* transform, GNode* first, GNode* second, bool placesTransform)
    : Bond(dimSys, {first, second}), transform_(transform), placesTransform_(placesTransform) {}

RTConstraint::~RTConstraint() = default;

bool RTConstraint::AddToQuaSen() {
  if (!CheckAndSetAddToQuaSenFlag() || DoesQuaSenNodeExist()) return DoesQuaSenNodeExist();
  for (GNode* node : GetGNodes()) node->AddToQuaSen();
  return SetQuaSenNode(GetDimSys().AddDimension(this, GetGNodes()[0], GetGNodes()[1], transform_));
}

bool RTConstraint::SetCannotDriveGNode(GNode* node) {
  // The choice is open until the constraint enters the library, and just for the second geometry.
  // Null takes an earlier choice back and returns false, so false does not always mean that
  // nothing changed.
  if (DoesQuaSenNodeExist() || (node && node != GetGNodes()[1])) return false;
  cannotDrive_ = node;
  return node != nullptr;
}

std::string RTConstraint::ToString() const { return "RTConstraint"; }

bool RTConstraint::GetDType(DimSysDType& type) const {
  type = DimSysDTypeEqualRelativeTransform;
  return true;
}

}  // namespace VOVERAD019
