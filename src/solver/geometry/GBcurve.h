/*
 * Declares a solver node that owns its B-curve by value, with an optional second copy to roll back
 * to. The constructor is private, so nodes are made on the heap by the two factories, of which the
 * one for solver data converts it and then calls the other.
 */
#pragma once

#include <optional>

#include "geometry/BcurveDef.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// A B-curve of its own.
class GBcurve : public GeometryBase {
 public:
  static GBcurve* Create(DimSys& dimSys, const BcurveDef& definition, const Xform* x = nullptr,
                         void* quaSenNode = nullptr);
  static GBcurve* CreateFromDimSysData(DimSys& dimSys, const DimSysBcurveData& data, const Xform* x = nullptr);
  ~GBcurve() override;

  bool AddToQuaSen() override;
  void BackupNodeData() override;
  void UpdateFromQuaSen() override;
  void RollToInitial() override;
  std::string ToString() const override;
  bool GetGType(DimSysGType& type) const override;
  bool GetBcurveData(DimSysBcurveData& data, bool global) const override;
  void ReplaceGeometryData(const GeometryData& data) override;

  // By the library; false outside it.
  bool EvaluateAtParam(double parameter, int derivatives, std::vector<Vec>& values) const;

 private:
  GBcurve(DimSys& dimSys, const BcurveDef& definition, const Xform* x, void* quaSenNode);

  // In the part's coordinates; the transform is applied on the way out.
  BcurveDef definition_;
  // Set from the first backup until the next roll back.
  std::optional<BcurveDef> backup_;
};

}  // namespace VOVERAD019
