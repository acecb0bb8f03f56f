#pragma once

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

class LoopNode;

// A whole loop as the geometry that bonds refer to.
class LoopGeometry : public GeometryBase {
 public:
  // The one that the loop has, or a new one.
  static LoopGeometry* Create(DimSys& dimSys, LoopNode* loop);
  ~LoopGeometry() override;

  bool AddToQuaSen() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool AddSupports() override;
  bool AddDirectConditions() override;
  void ReplaceGeometryData(const GeometryData& data) override;
  bool GetParameterForPosition(const Vec& position, double& u, double& v) const override;

  LoopNode* GetLoopNode() const { return loop_; }

 private:
  LoopGeometry(DimSys& dimSys, LoopNode* loop);

  LoopNode* loop_;
};

}  // namespace VOVERAD019
