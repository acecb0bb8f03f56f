#pragma once

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// The curve at a distance from another node. It leaves the library with its base.
class GOffsetCurve : public GeometryBase {
 public:
  static GOffsetCurve* Create(DimSys& dimSys, GeometryBase* base, double offset, DimSysOffsetCurveSide side,
                              EntityClass entityClass, const Xform* x = nullptr);
  ~GOffsetCurve() override;

  bool AddToQuaSen() override;
  void BackupNodeData() override;  // every time
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool GetOffsetCurveData(GeometryBase** base, double* offset, DimSysOffsetCurveSide* side,
                          EntityClass* entityClass) const override;
  void ReplaceGeometryData(const GeometryData& data) override;
  bool SetBaseGeometry(GeometryBase* base) override;

 private:
  struct Offset {
    double distance;
    DimSysOffsetCurveSide side;
  };

  GOffsetCurve(DimSys& dimSys, GeometryBase* base, const Offset& offset, EntityClass entityClass, const Xform* x);

  GeometryBase* base_;
  const EntityClass entityClass_;  // of the curve that it stands for
  Offset offset_;
  Offset backup_;
};

}  // namespace VOVERAD019
