#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class RTNode;

// The second geometry is the first one, moved by the transform of a node.
class RTConstraint : public Bond {
 public:
  // The flag: the constraint also says where the transform is. Its owner adds the transform node.
  static RTConstraint* Create(DimSys& dimSys, RTNode* transform, GNode* first, GNode* second, bool placesTransform);
  ~RTConstraint() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeDNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;

  bool PlacesTransform() const { return placesTransform_; }

  // The second geometry shows the first; when it cannot be driven, the first shows the second.
  bool SetCannotDriveGNode(GNode* node) override;
  GNode* GetCannotDriveGNode() const override { return cannotDrive_; }

 private:
  RTConstraint(DimSys& dimSys, RTNode* transform, GNode* first, GNode* second, bool placesTransform);

  RTNode* transform_;
  const bool placesTransform_;
  GNode* cannotDrive_ = nullptr;
};

}  // namespace VOVERAD019
