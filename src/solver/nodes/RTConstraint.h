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

 private:
  RTConstraint(DimSys& dimSys, RTNode* transform, GNode* first, GNode* second, bool placesTransform);

  RTNode* transform_;
  const bool placesTransform_;
};

}  // namespace VOVERAD019
