#pragma once

#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {

class EqualDistanceNode;

// Two geometries are a shared distance apart.
class EqualDistanceConstraint : public Bond {
 public:
  // The distance of points and curves is measured in the plane, when one is given.
  static EqualDistanceConstraint* Create(DimSys& dimSys, EqualDistanceNode* node, GeometryBase* first,
                                         GeometryBase* second, GeometryBase* plane = nullptr);
  ~EqualDistanceConstraint() override;

  DimSysNodeType GetDimSysNodeType() const override { return DimSysNodeTypeDNode; }
  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetDType(DimSysDType& type) const override;

  bool SetHalfSpaceForGeom(int index, DimSysHalfSpace halfSpace);
  // Also of the node's two lines.
  DimSysHalfSpace GetHalfSpaceForGeom(const GeometryBase* geometry) const;

 private:
  EqualDistanceConstraint(DimSys& dimSys, EqualDistanceNode* node, std::vector<GNode*> nodes, GeometryBase* plane);

  EqualDistanceNode* node_;
  GeometryBase* plane_;
  std::vector<DimSysHalfSpace> halfSpaces_;  // none until one is set, then one for each geometry
};

}  // namespace VOVERAD019
