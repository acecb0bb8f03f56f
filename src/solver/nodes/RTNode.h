#pragma once

#include <optional>

#include "geometry/Xform.h"
#include "solver/dimsys/GNode.h"

namespace VOVERAD019 {

// A rigid transform that the library may change while it solves.
class RTNode : public GNode {
 public:
  static RTNode* Create(DimSys& dimSys, const Xform& initial);
  ~RTNode() override;

  bool AddToQuaSen() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool AddSupports() override;

  // As it stands now.
  KernelMatrix GetInitialXform() const { return xform_.ToKernelTransform(); }

 private:
  RTNode(DimSys& dimSys, const Xform& initial);

  Xform xform_;
  std::optional<Xform> backup_;  // from before the first update since the last roll back
};

}  // namespace VOVERAD019
